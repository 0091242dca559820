import { defineConfig } from 'vitest/config';
import { pageScript } from './build/page-script.ts';

const tests = [
  'packages/*/src/**/*.test.{ts,tsx}',
  'apps/desktop/{src,lint-rules,scripts}/**/*.test.{ts,tsx}',
];

const running = {
  globalSetup: 'apps/desktop/e2e/build-once.ts',
  testTimeout: 120_000,
  hookTimeout: 60_000,
};

export default defineConfig({
  plugins: [pageScript()],
  test: {
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          include: tests,
          setupFiles: 'packages/test-kit/src/own-home.ts',
          testTimeout: 60_000,
          hookTimeout: 60_000,
        },
      },
      { extends: true, test: { name: 'journeys', include: ['apps/desktop/e2e/**/*.test.ts'], ...running } },
      {
        extends: true,
        test: {
          name: 'benches',
          include: ['{apps,packages}/**/*.bench.ts'],
          fileParallelism: false,
          ...running,
        },
      },
    ],
  },
});
