import { defineConfig } from 'vitest/config';
import { pageScript } from './build/page-script.ts';

const tests = [
  'packages/*/src/**/*.test.{ts,tsx}',
  'apps/desktop/{src,lint-rules,scripts}/**/*.test.{ts,tsx}',
];

export default defineConfig({
  plugins: [pageScript()],
  test: {
    projects: [
      { extends: true, test: { name: 'unit', include: tests } },
      {
        extends: true,
        test: {
          name: 'journeys',
          include: ['apps/desktop/e2e/**/*.test.ts'],
          testTimeout: 60_000,
          hookTimeout: 60_000,
        },
      },
    ],
  },
});
