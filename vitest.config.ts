import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'unit',
          include: ['{src,ui,ui_android,page,desktop,world,scripts}/**/*.test.ts'],
          testTimeout: 30_000,
        },
      },
      {
        test: {
          name: 'roads',
          include: ['test/**/*.test.ts'],
          testTimeout: 360_000,
          hookTimeout: 180_000,
          // A page on a busy machine takes its time.
          expect: { poll: { timeout: 60_000 } },
          maxWorkers: 7,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
