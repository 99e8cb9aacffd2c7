/*
 * Checks which input the shared microphone opens and when it closes, against a fake navigator
 * whose device list and permission each test sets. The fake logs opened tracks, so one list of
 * labels and states shows both the choice and the number of openings.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createMicrophone } from './microphone.ts';

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

/** Komputer z takimi wejściami; pierwsze jest domyślne, a nazwy widać dopiero po zgodzie. */
function computer(labels: string[], granted: boolean) {
  const opened: { label: string; readyState: string }[] = [];
  const mediaDevices = {
    enumerateDevices: async () =>
      labels.map((label) => ({ kind: 'audioinput', deviceId: label, label: granted ? label : '' })),
    async getUserMedia({ audio }: { audio: { deviceId?: { exact: string } } }) {
      // Permission lasts from here on, so a device list read after this call shows labels, as
      // openUnseen relies on.
      granted = true;
      const label = audio.deviceId?.exact ?? labels[0] ?? '';
      const stop = () => Object.assign(track, { readyState: 'ended' });
      const track = {
        label,
        readyState: 'live',
        stop: () => void stop(),
        getSettings: () => ({ deviceId: label }),
      };
      opened.push(track);
      return { getTracks: () => [track], getAudioTracks: () => [track] };
    },
  };
  vi.stubGlobal('navigator', { mediaDevices });
  return () => opened.map(({ label, readyState }) => `${label}: ${readyState}`);
}

test.each([
  [['Rane One', 'USB', 'MacBook'], true, ['MacBook: live']],
  [['Rane One', 'USB'], false, ['Rane One: ended', 'USB: live']],
  [['MacBook', 'USB'], false, ['MacBook: live']],
  [['Rane One', 'BlackHole'], true, []],
])('z wejść %j (zgoda: %s) otwiera %j, raz dla wszystkich', async (labels, granted, expected) => {
  const opened = computer(labels, granted);
  const microphone = createMicrophone();
  // Two overlapping calls must share one attempt; a second opening would show as an extra entry.
  await Promise.all([microphone.acquire(), microphone.acquire()]);
  await microphone.acquire();
  expect(opened()).toEqual(expected);
});

test('zamyka się po ostatnim udziale i po zatrzymaniu, które wyprzedziło zgodę', async () => {
  vi.useFakeTimers();
  const opened = computer(['MacBook'], true);
  const microphone = createMicrophone();
  const [first, second] = await Promise.all([microphone.acquire(), microphone.acquire()]);
  first?.release();
  // A repeated release must not count as the second share's.
  first?.release();
  expect(opened()).toEqual(['MacBook: live']);
  second?.release();

  const late = microphone.acquire();
  microphone.stopAll();
  expect(await late).toBeUndefined();
  // The late stream is stopped from a timer, which fake timers hold until this call.
  vi.runAllTimers();
  expect(opened()).toEqual(['MacBook: ended', 'MacBook: ended']);
});
