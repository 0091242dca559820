// @ts-check
import { fileURLToPath } from 'node:url';
import { build } from 'vite';
import { copyResources } from './copy-resources.mjs';

// Builds the app into `dist/`: the host with the windows' bridge, then the pages, then the resources.

const appFolder = fileURLToPath(new URL('..', import.meta.url));
process.chdir(appFolder);

for (const config of ['vite.host.config.ts', 'vite.config.ts']) {
  await build({ configFile: config, logLevel: 'warn' });
}
copyResources();
