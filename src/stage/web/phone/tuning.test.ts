/*
 * Plays both panel and server against the slider tuning on fake timers: the tests feed in echoes
 * by hand and step the clock past the 80 ms of quiet or the one-second wait.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTuning } from './tuning.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('spóźnione echo nie cofa suwaka, a cudza zmiana innego pola wchodzi', () => {
  const send = vi.fn();
  const tuning = createTuning({ speed: 1, tilt: 0 }, 80, send, () => {});
  for (const speed of [2, 3]) tuning.change({ speed });
  vi.advanceTimersByTime(80);
  tuning.change({ speed: 4 });
  // Speed 3 was already overtaken by 4, so only tilt comes in, and it leaves with the next send.
  tuning.heard({ speed: 3, tilt: 9 });
  vi.advanceTimersByTime(80);
  expect(send.mock.calls.flat()).toEqual([
    { speed: 3, tilt: 0 },
    { speed: 4, tilt: 9 },
  ]);
  tuning.heard({ speed: 4, tilt: 9 });
  tuning.heard({ speed: 1, tilt: 9 });
  expect(tuning.values.speed).toBe(1);
});

test('zapis czeka na echo ostatniej zmiany, ale nie dłużej niż sekundę', async () => {
  const tuning = createTuning({ speed: 1 }, 80, vi.fn(), vi.fn());
  const saved = vi.fn();
  tuning.change({ speed: 2 });
  void tuning.flush().then(saved);
  tuning.heard({ speed: 1 });
  await vi.advanceTimersByTimeAsync(500);
  expect(saved).not.toHaveBeenCalled();
  tuning.heard({ speed: 2 });
  // Nothing echoes this second flush, so it resolves only when the full 1000 ms are up: 999 is
  // still too early.
  void tuning.flush().then(saved);
  await vi.advanceTimersByTimeAsync(999);
  expect(saved).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(1);
  expect(saved).toHaveBeenCalledTimes(2);
});
