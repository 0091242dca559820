import { dirname } from 'node:path';
import { fileURLToPath } from 'node:url';
import { loadShellEnv } from './shell-env.ts';

// Modules read the environment as soon as they are loaded, so all the others wait for this one.

const appFolder = dirname(dirname(fileURLToPath(import.meta.url)));
const note = loadShellEnv();
const { startHost } = await import('./host.ts');
await startHost(appFolder, note);
