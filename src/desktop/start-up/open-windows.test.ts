/*
 * Checks the retry rules for the editor and the television with fake timers and fake pages. A test
 * makes a page report failure or success, moves the clock past the two-second pause and counts the
 * loads and message boxes that follow.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ORIGIN, testShell } from '../../../test/shell.ts';
import { createEmitter } from '../runtime/events.ts';
import type { PageEvents } from '../runtime/runtime.ts';
import type { AllWindows } from '../windows/windows.ts';
import { createWindowWithRetry } from './open-windows.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function start() {
  const window = (address: string) => {
    const page = { ...createEmitter<PageEvents>(), address, load: vi.fn() };
    return {
      page,
      focus() {},
      fail: (aborted = false) => page.emit('load-failed', { reason: '', aborted, address }),
    };
  };
  const [editor, tv] = [window(`${ORIGIN}/start.html`), window(`${ORIGIN}/tv`)];
  const windows = {
    config: { loadWindowsConfig: () => ({}) },
    host: { closeLoadingWindow() {}, createEditorWindow: () => editor, hostWindowForDialogs: () => editor },
    screen: { ensureScreenRuntime() {}, current: () => tv, address: () => tv.page.address },
  };
  const { shell } = testShell();
  const messageBox = vi.spyOn(shell.runtime.system, 'messageBox').mockResolvedValue(0);
  createWindowWithRetry(shell, windows as unknown as AllWindows, () => {});
  return { editor, tv, messageBox };
}

test('wczytuje się od nowa tylko okno, któremu się nie udało, i tylko do pierwszego razu', () => {
  const { editor, tv } = start();
  // An aborted load is not counted, so only the television gets a retry.
  editor.fail(true);
  tv.fail();
  vi.advanceTimersByTime(2000);
  editor.page.emit('loaded', undefined);
  // Comes after a successful load and is therefore ignored, even ten seconds later.
  editor.fail();
  vi.advanceTimersByTime(10_000);
  expect(tv.page.load.mock.calls).toEqual([[`${ORIGIN}/tv`]]);
  expect(editor.page.load).not.toHaveBeenCalled();
});

test('serwer, który nie rusza: jedno okienko po trzydziestu próbach obu okien razem', () => {
  const { editor, tv, messageBox } = start();
  // Each round uses two of the 30 shared failures: the editor takes 1, 3, up to 29 and the
  // television 2, 4, up to 30. The 30th comes in round 15, before the editor's pending retry
  // fires, and that retry then does nothing, so the editor loads 14 times. The last five rounds
  // change nothing.
  for (let round = 0; round < 20; round++) {
    editor.fail();
    tv.fail();
    vi.advanceTimersByTime(2000);
  }
  expect(messageBox.mock.calls).toMatchObject([[{ message: 'Serwer nie wystartował w czasie.' }]]);
  expect(editor.page.load).toHaveBeenCalledTimes(14);
});
