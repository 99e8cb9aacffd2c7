import { availableParallelism } from 'node:os';
import { defineConfig } from 'vitest/config';
import { PATIENCE } from './test/patience.ts';

/** Zajmują stałe porty programu albo cały procesor, więc idą po kolei i dopiero po pozostałych. */
const WHOLE_PROGRAM = ['test/program.test.ts', 'test/desktop.test.ts', 'test/evening.test.ts'];

export default defineConfig({
  test: {
    silent: 'passed-only',
    testTimeout: 300_000,
    hookTimeout: 120_000,
    expect: { poll: PATIENCE },
    // Testy stawiają prawdziwe serwery i przeglądarki: część rdzeni zostaje dla nich.
    maxWorkers: Math.max(2, Math.round(availableParallelism() * 0.6)),
    globalSetup: 'test/certificates.ts',
    env: { TRAMVELA_APP_PATH: import.meta.dirname },
    projects: [
      {
        extends: true,
        test: {
          name: 'pokoje',
          include: ['src/**/*.test.ts', 'test/**/*.test.ts', 'tools/**/*.test.{ts,js}'],
          exclude: WHOLE_PROGRAM,
        },
      },
      {
        extends: true,
        test: {
          name: 'program',
          include: WHOLE_PROGRAM,
          fileParallelism: false,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
