/*
 * Loads the console guard afresh over a fake console, whose log and warn share one mock, and then
 * breaks writing by a throwing call or by an error event on stdout.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

const write = vi.fn();

async function loadGuard() {
  vi.resetModules();
  return import('./safe-stdio.ts');
}

beforeEach(async () => {
  write.mockReset();
  vi.stubGlobal('console', { log: write, warn: write });
  // This mark is global and outlives a module reset; left in place, it would make the next load
  // wrap nothing.
  vi.stubGlobal('__tramvelaSafeStdio', undefined);
  await loadGuard();
});
afterEach(() => vi.unstubAllGlobals());

const failure = (code: string) => Object.assign(new Error(code), { code });

test('po zerwaniu terminala konsola milknie, a program działa', () => {
  write.mockImplementation(() => {
    throw failure('EIO');
  });
  console.log('pierwszy');
  console.warn('drugi');
  // The first write throws EIO and marks the console broken, so the second does not reach the
  // mock.
  expect(write).toHaveBeenCalledTimes(1);
});

test('zerwanie zgłoszone przez strumień nie kończy programu', () => {
  process.stdout.emit('error', failure('EPIPE'));
  console.log('cisza');
  expect(write).not.toHaveBeenCalled();
});

test('inny błąd zapisu nie ucisza konsoli', () => {
  write.mockImplementationOnce(() => {
    throw failure('ERR_INNY');
  });
  console.log('pierwszy');
  console.log('drugi');
  expect(write).toHaveBeenLastCalledWith('drugi');
});

test('wczytany drugi raz niczego nie owija ponownie', async () => {
  const { log } = console;
  await loadGuard();
  expect(console.log).toBe(log);
});
