/*
 * Checks the light cues at two levels. The controller is tested with a fake clock and a recorder
 * in place of the console, comparing the exact list of notes sent. The MIDI helper is tested with
 * real processes, using small shell scripts as compiler and helper.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { temporaryFolder } from '../../../../test/folder.ts';
import { type CueController, createCueController } from './cue-controller.ts';
import { createWolfmixMidi } from './wolfmix-midi.ts';

// The helper test polls real processes, so it must not inherit a fake clock from the table above
// it.
afterEach(() => void vi.useRealTimers());

type Step = (cues: CueController) => void;
const base: Step = (cues) => cues.wolfmixFamiliadaBase();
const blue: Step = (cues) => cues.flash('familiada', 'blue');
const jingle: Step = (cues) => cues.flash('party', 'jingle');
const wait = (ms: number) => () => vi.advanceTimersByTime(ms);
const map =
  (id: string, mode: string): Step =>
  (cues) =>
    cues.midiMapSend(id, mode);

// A note appearing twice was lit and then put out. In the second row 64 goes out for the flash, 60
// goes on and off, and 64 returns at 3000 ms. In the third the second flash starts at 2000, so
// 2999 ms later 65 is still lit; a timer left from the first flash would have ended it sooner.
test.for<[string, Step[], number[]]>([
  ['drugie wejście Familiady nie gasi światła gry', [base, base], [64]],
  ['po błysku wraca światło gry', [base, blue, wait(3000)], [64, 64, 60, 60, 64]],
  ['nowy błysk liczy czas od nowa', [blue, wait(2000), jingle, wait(2999)], [60, 60, 65]],
  ['inny widok odwołuje powrót', [blue, (cues) => cues.lightsOut(), wait(3000)], [60, 60]],
  [
    'test światła gry w czasie błysku',
    [blue, map('fam-base', 'test'), map('party-base', 'test'), wait(3000)],
    [60, 60, 64, 64],
  ],
  ['nauka wysyła jedną nutę i ją pamięta', [base, map('fam-red', 'learn'), wait(3000), base], [64, 62, 62]],
  ['nieznany efekt albo tryb', [map('brak', 'test'), map('fam-red', 'brak')], []],
])('%s', ([, steps, notes]) => {
  vi.useFakeTimers();
  const sent: number[] = [];
  const cues = createCueController((note) => sent.push(note));
  for (const step of steps) step(cues);
  expect(sent).toEqual(notes);
});

test('pomocnik buduje się raz, dostaje nuty po kolei i wstaje po upadku', async () => {
  const folder = temporaryFolder();
  // The last folder entry is the log that both scripts append to, so its lines show the order of
  // building and playing.
  const [source, binary, compiler, log] = ['source', 'binary', 'compiler', 'log'].map((name) =>
    join(folder, name),
  ) as [string, string, string, string];
  // Zastępczy pomocnik kończy się po trzech wierszach.
  writeFileSync(source, `#!/bin/sh\nfor n in 1 2 3; do read line || exit; echo "$line" >> ${log}; done\n`);
  // The script copies its fourth argument to its third, so the test also fixes the order in which
  // the source and the output are passed.
  writeFileSync(compiler, `#!/bin/sh\necho budowa >> ${log}; cp "$4" "$3"; chmod +x "$3"\n`, { mode: 0o755 });
  // The first compiler does not exist, so success also proves that the next one on the list is
  // tried.
  const setup = { source, binary, compilers: [join(folder, 'brak'), compiler] };
  // On another platform the answer is false, although the setup could be built.
  expect(await createWolfmixMidi({ ...setup, platform: 'linux' }).ensure()).toBe(false);

  const midi = createWolfmixMidi({ ...setup, platform: 'darwin' });
  onTestFinished(midi.close);
  const heard = () => (existsSync(log) ? readFileSync(log, 'utf8').trim().split('\n') : []);
  // The build is not awaited, so the notes are sent before the helper is up and must still arrive
  // in order. One `budowa` in the log shows that the calls shared a single build.
  void midi.ensure();
  for (const note of [60, 62, 60]) midi.noteOn(note);
  await expect.poll(heard).toEqual(['budowa', '60 1 126', '62 1 126', '60 1 127']);
  function afterAnotherNote() {
    // The helper has exited after its three lines, and a note sent before a new one is running may
    // be lost. So each poll sends again, until the fifth log entry appears.
    midi.noteOff(64);
    return heard()[4];
  }
  await expect.poll(afterAnotherNote, { interval: 200 }).toBe('64 1 0');
});
