// @ts-check
import { fileURLToPath } from 'node:url';
import { build } from 'vite';
import { copyResources } from './copy-resources.mjs';

// Builds the app into `dist/`: the host with the windows' bridge, then the pages, then the resources.

const appFolder = fileURLToPath(new URL('..', import.meta.url));
process.chdir(appFolder);

await build({ configFile: 'vite.host.config.ts', logLevel: 'warn' });
await build({ configFile: 'vite.config.ts', logLevel: 'warn' });
await build({ configFile: 'vite.config.ts', logLevel: 'warn', mode: 'playground' });
copyResources();
