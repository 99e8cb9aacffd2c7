import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    include: ['src/**/*.test.ts', 'test/**/*.test.ts', 'tools/**/*.test.ts'],
    testTimeout: 60_000,
    hookTimeout: 60_000,
    // Testy stawiają prawdziwe serwery i przeglądarki: więcej naraz tylko by na siebie czekało.
    maxWorkers: 4,
    env: { TRAMVELA_APP_PATH: import.meta.dirname },
  },
});
