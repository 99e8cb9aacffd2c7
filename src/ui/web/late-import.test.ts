/*
 * Checks with fake time and scripted replies that a module is loaded only after its file has
 * arrived whole.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { lateImport } from './late-import.ts';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('moduł czeka na cały plik, choć ten najpierw doszedł pusty, a potem utknął w przerwie', async () => {
  vi.useFakeTimers();
  const replies = [
    () => Promise.resolve(new Response('')),
    (signal: AbortSignal) => new Promise((_, failed) => signal.addEventListener('abort', failed)),
    () => Promise.resolve(new Response('export {}')),
  ];
  vi.stubGlobal('fetch', (_address: string, { signal }: { signal: AbortSignal }) =>
    replies.shift()?.(signal),
  );
  const load = vi.fn(async () => 'moduł');
  const loaded = lateImport(load, ['assets/statki.js']);
  // The empty reply costs a 2 s pause, the stuck one 16 s and another pause, so the third request
  // goes out at 20 s.
  await vi.advanceTimersByTimeAsync(15_000);
  expect(load).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await loaded).toBe('moduł');
});
