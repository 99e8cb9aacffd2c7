/*
 * Checks when a save goes through, when it is refused with a conflict, and which old contents
 * reach the bin. Each test plays one or more pages saving the same real file: the mark returned by
 * one save serves as the basis of a later one. The bin is a mock that collects file contents, so
 * the tests can tell exactly what was discarded.
 */
import { readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '../../../../test/folder.ts';
import { type FileTrip, NO_FILE, type SaveBasis } from '../../common/file-marks.ts';
import {
  amendDocument,
  holdDocument,
  markInUse,
  markOfFile,
  renameDocument,
  saveDocument,
  withTrip,
} from './documents.ts';

/**
 * `vi.mock` is moved above the imports, so the array it uses has to be hoisted with it.
 */
const inBin = vi.hoisted(() => [] as string[]);
vi.mock('trash', () => ({
  default: async (paths: string[]) => {
    for (const path of paths) {
      // Read before the rename, because the tests compare contents, not paths.
      inBin.push(readFileSync(path, 'utf8'));
      renameSync(path, `${path}.kosz`);
    }
  },
}));

let file: string;
beforeEach(() => {
  file = join(temporaryFolder(), 'wesele.json');
  inBin.length = 0;
});

const stored = () => readFileSync(file, 'utf8');

/** Zapis strony; oddaje to, co serwer powiedział jej o pliku. */
async function save(text: string, basis?: SaveBasis) {
  const trip: FileTrip = { basis };
  // A refusal is swallowed only if it is a 409; what the page learns, the conflict included, is
  // left in `trip.stored`.
  await withTrip(trip, () => saveDocument(file, text)).catch((error) => expect(error.status).toBe(409));
  return trip.stored;
}

test('cudzy zapis ustępuje dopiero za zgodą i trafia do Kosza, a własny nie', async () => {
  const mine = await save('moje', { mark: NO_FILE });
  const other = await save('cudze', { mark: NO_FILE });
  expect([other?.conflict, stored()]).toEqual(['taken', 'moje']);
  // Carries the mark from the refusal together with `replaces`: the mark lets the save through,
  // and `replaces` sends `moje` to the bin.
  const agreed = await save('cudze', { mark: other?.mark ?? '', replaces: true });
  expect([agreed?.conflict, stored(), inBin]).toEqual([undefined, 'cudze', ['moje']]);
  expect(await save('moje 2', mine)).toMatchObject({ conflict: 'outdated' });
  // The basis is now the page's own last save, without `replaces`, so `cudze` is overwritten and
  // the bin still holds only `moje`.
  await save('cudze 2', agreed);
  expect([stored(), inBin]).toEqual(['cudze 2', ['moje']]);
});

test('z dwóch zapisów naraz przechodzi jeden, a powtórzony ten sam nie pyta', async () => {
  // The queue runs them in order: `a` creates the file, `b` finds foreign content, and the second
  // `a` matches what is already there, so its basis is not checked.
  const replies = await Promise.all(['a', 'b', 'a'].map((text) => save(text, { mark: NO_FILE })));
  expect(replies.map((reply) => reply?.conflict)).toEqual([undefined, 'taken', undefined]);
  expect(stored()).toBe('a');
});

test('o własny zapis, którego potwierdzenie przepadło, strona nie pyta', async () => {
  const mine = { mark: NO_FILE, by: 'moja strona' };
  await save('moje', mine);
  // Still sends the old mark, as if the first reply was lost. It passes because the first save was
  // remembered under `by` and the opening mark.
  await save('moje 2', mine);
  const lost = await save('cudze', { mark: NO_FILE, by: 'druga strona' });
  expect([lost?.conflict, stored(), inBin]).toEqual(['taken', 'moje 2', []]);
  // `opened` keeps the original starting point while `mark` moves on, so this save is remembered
  // under the key that the next one, with only `NO_FILE`, will look up.
  await save('cudze', { mark: lost?.mark ?? '', opened: NO_FILE, replaces: true, by: 'druga strona' });
  await save('cudze 2', { mark: NO_FILE, by: 'druga strona' });
  expect(await save('moje 3', mine)).toMatchObject({ conflict: 'taken' });
  expect([stored(), inBin]).toEqual(['cudze 2', ['moje 2']]);
});

test('plik, którego przy otwarciu jeszcze nie było, nazywa się zmieniony, a nie zajęty', async () => {
  // Unlike a bare `NO_FILE`, this mark names the path as well, and the matching path turns `taken`
  // into `outdated`.
  const opened = { mark: markOfFile(file) };
  await save('moje', opened);
  expect(await save('cudze', opened)).toMatchObject({ conflict: 'outdated' });
});

test('kto nie mówi, od czego zaczął, zapisuje od razu, a stary plik idzie do Kosza', async () => {
  writeFileSync(file, 'stary');
  await saveDocument(file, 'nowy');
  expect([stored(), inBin]).toEqual(['nowy', ['stary']]);
});

test('ręczna poprawka pliku, którego treść program ma w pamięci, nie ginie', async () => {
  writeFileSync(file, 'wczytane');
  holdDocument(file);
  writeFileSync(file, 'poprawka');
  // Gives the mark of `wczytane`, the content held in memory, although `poprawka` is already on
  // disk.
  const opened = { mark: markInUse(file) };
  expect(await save('moje', opened)).toMatchObject({ conflict: 'outdated' });
  // The amendment bins the manual edit and links the held mark to the new content, so the same
  // `opened` is accepted below.
  await amendDocument(file, 'wybrany bank');
  expect(inBin).toEqual(['poprawka']);
  expect(await save('moje', opened)).toEqual({ mark: markInUse(file) });
});

test('poprawka programu i nowa nazwa pliku nie każą stronie pytać', async () => {
  const opened = await save('moje', { mark: NO_FILE });
  await amendDocument(file, 'moje i głośność');
  // Going back to earlier content and forward again would close the chain of marks into a loop;
  // `succeed` drops the link leading out of the new mark, so the search for the newest one ends.
  await amendDocument(file, 'moje');
  await amendDocument(file, 'moje i głośność');
  const renamed = join(temporaryFolder(), 'poprawiny.json');
  await renameDocument(file, renamed, async () => renameSync(file, renamed));
  file = renamed;
  // `opened` is followed through the amendments and then through the rename to a mark with a
  // different path.
  expect(await save('moje 2', opened)).toEqual({ mark: markOfFile(file) });
  expect(inBin).toEqual([]);
});
