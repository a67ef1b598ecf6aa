import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    // What has not changed is not translated again.
    experimental: { fsModuleCache: true },
    projects: [
      {
        test: {
          name: 'unit',
          include: ['**/*.test.ts'],
          exclude: ['node_modules', 'dist', 'tests/browser'],
          testTimeout: 20_000,
          sequence: { groupOrder: 0 },
        },
      },
      {
        test: {
          name: 'browser',
          include: ['tests/browser/**/*.test.ts'],
          globalSetup: ['tests/browser/serve.ts'],
          testTimeout: 60_000,
          hookTimeout: 60_000,
          // Pages of several browsers share the processor.
          expect: { poll: { timeout: 15_000 } },
          maxWorkers: '75%',
          sequence: { groupOrder: 1 },
        },
      },
    ],
    benchmark: { include: ['**/*.bench.ts'], exclude: ['node_modules', 'dist'] },
  },
});
