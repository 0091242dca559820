// @ts-check
import { workerData } from 'node:worker_threads';
import { build } from 'vite';

// Adds the playground to the folder of pages that is handed over. It takes as long as all the rest of the app, so it is
// built in a thread of its own.

await build({
  configFile: 'vite.config.ts',
  logLevel: 'warn',
  mode: 'playground',
  build: { outDir: workerData, emptyOutDir: false },
});
