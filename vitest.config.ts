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
          // The processor may be busy with more: a test that was given up would go on beside the next ones.
          testTimeout: 120_000,
          hookTimeout: 120_000,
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
          // Pages of several browsers share the processor, which may be busy with more: what is waited for comes, if late.
          testTimeout: 300_000,
          hookTimeout: 300_000,
          expect: { poll: { timeout: 90_000 } },
          // Each has a browser of several processes beside it.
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
