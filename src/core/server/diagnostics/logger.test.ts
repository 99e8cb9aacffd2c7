/*
 * Checks which environment variables make debug print.
 */
import { afterEach, expect, test, vi } from 'vitest';

afterEach(() => {
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

test.each([
  [{ TRAMVELA_DEBUG: '1' }, 1],
  [{ DEBUG: '1' }, 1],
  [{ NODE_ENV: 'development' }, 1],
  [{}, 0],
])('debug przy %o pisze %i raz', async (env, times) => {
  for (const [name, value] of Object.entries({ TRAMVELA_DEBUG: '', DEBUG: '', NODE_ENV: '', ...env })) {
    vi.stubEnv(name, value);
  }
  // The switch is read once, at load, so each row needs a fresh import after its variables are
  // set.
  vi.resetModules();
  const { debug } = await import('./logger.ts');
  const log = vi.spyOn(console, 'log').mockReturnValue();
  debug('stan', 1);
  expect(log).toHaveBeenCalledTimes(times);
});
