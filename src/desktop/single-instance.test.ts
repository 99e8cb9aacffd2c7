/*
 * Checks how a running copy reacts when the program is started again, and how the macOS copy
 * notices another version on disk. The tests drive a test shell: they emit its events by hand and
 * read back the boxes shown, the window calls and the way the program ended. The host window is
 * made anew before each test, and real timers and globals come back after it.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { PATIENCE } from '../../test/patience.ts';
import { type TestShellOptions, testShell, testWindow } from '../../test/shell.ts';
import { cmpVer } from './common/versions.ts';
import { watchDiskVersion } from './mac/disk-version.ts';
import { takeSingleInstance } from './single-instance.ts';

/**
 * Has to be a file that exists and differs from `/program/tramvela`, or the switch question is
 * skipped.
 */
const NEWER = process.execPath;
let host: ReturnType<typeof testWindow>;
const windows = { hostWindowForDialogs: () => host.window };

beforeEach(() => {
  host = testWindow();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

async function running(answer?: TestShellOptions['answer']) {
  const test = testShell({
    answer,
    program: { executable: '/program/tramvela', lockSingleInstance: async () => true },
  });
  await takeSingleInstance(test.shell, windows);
  return {
    ...test,
    startAgain: (version: string, execPath = NEWER) =>
      test.emit('second-instance', { data: { version, execPath }, commandLine: [] }),
  };
}

test.each([
  ['ta sama', '1.8.7', NEWER],
  ['starsza', '1.8.6', NEWER],
  ['nowsza, której już nie ma', '1.9.0', '/nie/ma/programu'],
  ['nowsza o tym samym pliku', '1.9.0', '/program/tramvela'],
])('drugi start, wersja %s: okno wychodzi na wierzch bez pytań', async (_what, version, execPath) => {
  const { startAgain, boxes } = await running();
  startAgain(version, execPath);
  // Can be read straight after the event, because the handler restores and focuses before its
  // first await.
  expect(host.calls).toEqual(['restore', 'focus']);
  expect(boxes).toEqual([]);
});

test('nowsza wersja pyta raz naraz i przełącza, gdy gospodarz chce', async () => {
  const answers = ['Zostań przy 1.8.7', 'Przełącz na 1.9.0'];
  const { startAgain, boxes, endings } = await running(() => answers.shift() as string);
  startAgain('1.9.0');
  // Arrives while the first question is still open, so it raises no second box.
  startAgain('1.9.0');
  expect(boxes).toHaveLength(1);
  // The flag for an open question drops only once the first answer is handled, so the start is
  // repeated until it gets through.
  await vi.waitFor(() => {
    startAgain('1.9.0');
    expect(boxes).toHaveLength(2);
  }, PATIENCE);
  await expect.poll(() => endings).toEqual([{ executable: NEWER, args: [] }, 'exit 0']);
});

test('na macOS program zauważa, że na dysku jest już inna wersja', async () => {
  const bundle = mkdtempSync(join(tmpdir(), 'tramvela-app-'));
  const executable = join(bundle, 'Contents', 'MacOS', 'Tramvela');
  mkdirSync(join(bundle, 'Contents', 'MacOS'), { recursive: true });
  writeFileSync(
    join(bundle, 'Contents', 'Info.plist'),
    '<dict>\n<key>CFBundleShortVersionString</key>\n\t<string> 1.9.0 </string></dict>',
  );
  vi.useFakeTimers();
  // Inherits the rest from the real process and overrides only `platform`.
  vi.stubGlobal('process', Object.create(process, { platform: { value: 'darwin' } }));
  const { shell, boxes, emit } = testShell({ answer: () => 'Później', program: { executable } });
  watchDiskVersion(shell, windows);

  await vi.advanceTimersByTimeAsync(15 * 60_000);
  expect(boxes.map(({ message }) => message)).toEqual([
    'Zainstalowana jest wersja 1.9.0, a działa jeszcze 1.8.7.',
  ]);
  // Three activations follow the first box, yet the total must end at three, so one of them has to
  // pass without a question.
  for (const pause of [0, 5000, 15_000]) {
    await vi.advanceTimersByTimeAsync(pause);
    emit('activated', undefined);
  }
  expect(boxes).toHaveLength(3);
  rmSync(bundle, { recursive: true });
});

// Parts compare as numbers, not as text, so 1.8.10 beats 1.8.9; a missing fourth part equals 0.
test.each([
  ['1.8.10', '1.8.9', 1],
  ['1.8.7-beta.2', '1.8.7', 1],
  ['1.8.7', '1.8.7.0', 0],
  ['', '0.1', -1],
])('wersja %s wobec %s', (a, b, sign) => {
  expect(Math.sign(cmpVer(a, b))).toBe(sign);
});
