/*
 * Drives the crash recovery with a fake page and fake time: tests emit the page events by hand and
 * count the calls to `load`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createEmitter } from '../runtime/events.ts';
import type { AppWindow, PageEvents } from '../runtime/runtime.ts';
import { reloadAfterCrash } from './reload-after-crash.ts';

const TV = 'http://127.0.0.1:3000/tv';

// The fake clock covers Date as well as timers, so the calm minute passes without waiting.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function watch() {
  const page = { ...createEmitter<PageEvents>(), address: TV, load: vi.fn() };
  reloadAfterCrash({ ...createEmitter(), page } as unknown as AppWindow, () => {}, TV);
  return page;
}

test('strona, która pada raz za razem, dostaje pięć prób, a po spokojnej minucie następne', () => {
  const page = watch();
  // Ten seconds cover even the longest pause, so the first five crashes each cause a load.
  // 'loaded' does not reset the attempt count, and crashes six to eight get nothing.
  for (let crash = 0; crash < 8; crash++) {
    page.emit('gone', {});
    vi.advanceTimersByTime(10_000);
    page.emit('loaded', undefined);
  }
  expect(page.load).toHaveBeenCalledTimes(5);

  vi.advanceTimersByTime(60_000);
  page.emit('gone', {});
  vi.advanceTimersByTime(300);
  expect(page.load).toHaveBeenCalledTimes(6);
});

test('kurtyna to jeszcze nie powrót, a nieudany powrót to następna próba', () => {
  const page = watch();
  const fail = () => page.emit('load-failed', { reason: '', aborted: false, address: TV });
  fail();
  vi.advanceTimersByTime(10_000);
  expect(page.load).not.toHaveBeenCalled();

  page.emit('gone', {});
  // A loaded page at another address is not a recovery, so the retry due at 300 ms still runs; its
  // failure leads to the second one, 1000 ms later.
  page.address = 'data:text/html,';
  page.emit('loaded', undefined);
  vi.advanceTimersByTime(300);
  fail();
  vi.advanceTimersByTime(1000);
  expect(page.load.mock.calls).toEqual([[TV], [TV]]);
});
