import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    include: ['src/**/*.test.ts', 'test/**/*.test.ts', 'tools/**/*.test.ts'],
    testTimeout: 20_000,
    hookTimeout: 30_000,
    // Testy stawiają prawdziwe serwery i przeglądarki: więcej naraz tylko by na siebie czekało.
    maxWorkers: 6,
    env: { TRAMVELA_APP_PATH: import.meta.dirname },
  },
});
