/*
 * Runs the start-up copying of built-in content on real files in a temporary folder. A test puts
 * files into the program's public folder, creates the data folders, starts the copying, then
 * checks what landed on disk and what reached the console. `folder` and `places` are set anew
 * before each test, so nothing carries over.
 */
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '../../../../test/folder.ts';
import { type Places, settlePlaces } from './places.ts';
import { createDataFolders, readAppVersion, seedBuiltInContent } from './seeding.ts';

let folder: string;
let places: Places;

beforeEach(() => {
  folder = temporaryFolder();
  places = settlePlaces({
    TRAMVELA_APP_PATH: join(folder, 'program'),
    TRAMVELA_DATA_DIR: join(folder, 'dane'),
  });
  for (const name of ['log', 'warn'] as const) vi.spyOn(console, name).mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
});

/**
 * Strings go through `JSON.stringify` too, so 'z programu' lands on disk with its quotes.
 */
function ship(file: string, content: unknown = {}) {
  const path = join(places.publicDir, file);
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, JSON.stringify(content));
}
const inData = (file: string) => existsSync(join(places.dataDir, file));

function start(version?: string) {
  createDataFolders(places);
  seedBuiltInContent(places, version);
}

test('pierwszy start kopiuje wbudowaną treść i media gier muzycznych', () => {
  // `createDataFolders` does not make some of these folders, such as `kolvator-configs`, so
  // copying must also work where the target folder is absent.
  const shipped = [
    'quizzes/Pokaz.JSON',
    'familiada/lista.json',
    'milionerzy/zestaw.json',
    'party-quizzes/party.json',
    'razaviv-izora-configs/bank.json',
    'razaviv-izora-last.json',
    'deziz-oruduzi-configs/bitwa.json',
    'kolvator-configs/lista.json',
    'prezentacje/pokaz.json',
    'ovra-sampler-bank-assignment.json',
  ];
  for (const file of shipped) ship(file);
  // Both spellings, with and without the leading slash, count as own media, even deep inside
  // `banks`. The full web address does not, so `obcy.mp3` stays behind although the program has
  // it.
  ship('ovra-sampler-configs/Orvessa.json', {
    screenGraphic: 'uploads/tlo.webp',
    banks: [{ tiles: [{ audio: '/uploads/hit.mp3' }, { audio: 'https://example.com/uploads/obcy.mp3' }] }],
  });
  const skipped = ['familiada/Familiada-Golden.json', 'quizzes/notatki.txt', 'uploads/obcy.mp3'];
  for (const file of ['uploads/tlo.webp', 'uploads/hit.mp3', ...skipped]) ship(file);

  start();

  const copied = [...shipped, 'ovra-sampler-configs/Orvessa.json', 'uploads/tlo.webp', 'uploads/hit.mp3'];
  expect([...copied, ...skipped].filter(inData)).toEqual(copied);
  expect(console.warn).not.toHaveBeenCalled();
});

test('zmieniony quiz zostaje gospodarza, a usunięty wraca', () => {
  ship('quizzes/a.json', 'z programu');
  ship('quizzes/b.json');
  start();
  writeFileSync(join(places.quizzesDir, 'a.json'), 'gospodarza');
  rmSync(join(places.quizzesDir, 'b.json'));
  // A new version number must not overwrite `a.json`: an existing target is skipped whatever its
  // content.
  start('2.0.0');
  expect(readFileSync(join(places.quizzesDir, 'a.json'), 'utf8')).toBe('gospodarza');
  expect(inData('quizzes/b.json')).toBe(true);
});

// `prezentacje` comes after both folders in the copying order. A `party-quizzes` failure only
// warns, so the presentation still arrives; a `quizzes` failure ends the whole run before it.
test.each([
  ['party-quizzes', '   ⚠️ Party Quiz – nie skopiowano', true],
  ['quizzes', '   ⚠️ Nie udało się skopiować plików z aplikacji:', false],
])('nieudana kopia w %s', (blocked, warning, goesOn) => {
  ship(`${blocked}/a.json`);
  ship('prezentacje/pokaz.json');
  createDataFolders(places);
  rmSync(join(places.dataDir, blocked), { recursive: true });
  // Calling `start` here would throw in `createDataFolders`, because a plain file blocks the
  // folder.
  writeFileSync(join(places.dataDir, blocked), 'plik w miejscu folderu');
  seedBuiltInContent(places, '1.0.0');
  expect(vi.mocked(console.warn).mock.calls.map(([text]) => text)).toEqual([warning]);
  expect(inData('prezentacje/pokaz.json')).toBe(goesOn);
});

test('wersja programu jest zapisywana i ogłaszana raz', () => {
  mkdirSync(places.appDir);
  writeFileSync(join(places.appDir, 'package.json'), '{"version":" 1.2.0 "}');
  const version = readAppVersion(places);
  start(version);
  start(version);
  expect(readFileSync(join(places.dataDir, '.configs-synced-version'), 'utf8')).toBe('1.2.0');
  // The second start finds the same stamp and returns before logging.
  expect(console.log).toHaveBeenCalledExactlyOnceWith(
    '   📋 Nowa wersja aplikacji:',
    '1.2.0',
    expect.anything(),
  );

  // Cut-off JSON reads as no version at all, not as an error.
  writeFileSync(join(places.appDir, 'package.json'), '{"version":');
  expect(readAppVersion(places)).toBeUndefined();
});

test('folder danych, którego nie da się utworzyć, zatrzymuje start', () => {
  writeFileSync(places.dataDir, '');
  expect(() => createDataFolders(places)).toThrow(/Nie można utworzyć folderu danych/);
});
