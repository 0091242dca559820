import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vitest/config';

/** What needs minutes, root rights and a system of its own. `docs/releases.md` says how to run it. */
export default defineConfig({
  root: fileURLToPath(new URL('.', import.meta.url)),
  test: {
    include: ['*.trial.ts'],
    expect: { poll: { timeout: 120_000, interval: 200 } },
    testTimeout: 600_000,
    hookTimeout: 3_600_000,
  },
});
