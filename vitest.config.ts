import { defineConfig } from 'vitest/config';
import { bundledTests } from './scripts/bundledTests/plugin.ts';

export default defineConfig({
  test: {
    projects: [
      {
        plugins: [bundledTests()],
        test: {
          name: 'unit',
          include: ['**/*.test.ts'],
          exclude: ['node_modules', 'dist', 'tests/browser'],
          testTimeout: 20_000,
          hookTimeout: 60_000,
          // A thread starts sooner than a process.
          pool: 'threads',
          sequence: { groupOrder: 0 },
        },
      },
      {
        plugins: [bundledTests()],
        test: {
          name: 'browser',
          include: ['tests/browser/**/*.test.ts'],
          globalSetup: ['tests/browser/serve.ts'],
          testTimeout: 60_000,
          hookTimeout: 60_000,
          // Pages of several browsers share the processor.
          expect: { poll: { timeout: 15_000 } },
          // Each has a browser of several processes beside it: with more of them, keys come before the page is ready for them.
          maxWorkers: '65%',
          // The files that a process tests share its browser.
          isolate: false,
          sequence: { groupOrder: 1 },
        },
      },
    ],
    benchmark: { include: ['**/*.bench.ts'], exclude: ['node_modules', 'dist'] },
  },
});
