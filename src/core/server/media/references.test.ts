/*
 * Checks which library files count as in use, working on real files in a temporary folder made
 * anew for each test. Most tests write library files and JSON with save, then ask
 * getAllFilesReferencedByQuizzes through referenced, which reports no live content, so the answer
 * comes from disk alone. The first test feeds text straight to the address scan.
 */
import { mkdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { temporaryFolder } from '../../../../test/folder.ts';
import { type Places, settlePlaces } from '../storage/places.ts';
import { _addUploadRefsFromText, getAllFilesReferencedByQuizzes } from './references.ts';

let folder: string;
let places: Places;
beforeEach(() => {
  folder = temporaryFolder();
  places = settlePlaces({
    TRAMVELA_APP_PATH: join(folder, 'program'),
    TRAMVELA_DATA_DIR: join(folder, 'dane'),
  });
});

const referenced = (except?: string) =>
  getAllFilesReferencedByQuizzes({ places, liveContent: () => [] }, except);

/**
 * Strings are written as they are, which lets a test store broken JSON or its own escapes; other
 * values are serialized.
 */
function save(path: string, content: unknown = '') {
  const file = join(places.dataDir, path);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, typeof content === 'string' ? content : JSON.stringify(content));
}

test('tekst wymienia pliki w kolejności, razem z miniaturami', () => {
  const text = JSON.stringify({
    question: 'Zobacz http://192.168.1.5:3000/uploads/1718-x.webp?v=2, potem /uploads/../tajne.txt',
    media: '/uploads/Moja piosenka, cz. 2.mp3',
    tile: { file: 'gong.MP3' },
    other: { file: 'notatki.txt' },
  });
  // The scan for bare addresses stops at a space or comma, hence the extra Moja; the scan for
  // quoted addresses then finds the whole name. The path with two dots is dropped, notatki.txt has
  // no media extension, and names from a file field get no thumbnail.
  const references = new Set<string>();
  _addUploadRefsFromText(text, references);
  expect([...references]).toEqual([
    '1718-x.webp',
    '1718-x-thumb.webp',
    'Moja',
    'Moja-thumb.webp',
    'Moja piosenka, cz. 2.mp3',
    'Moja piosenka, cz. 2-thumb.webp',
    'gong.MP3',
  ]);
});

// Files are searched as text and never parsed, so object keys and a copy cut off halfway count
// too.
test.each([
  ['adres w quizie', 'quizzes/Wesele.JSON', { media: '/uploads/PLIK' }],
  ['pełny adres w treści', 'party-quizzes/a.json', { question: 'patrz http://x:3000/uploads/PLIK?v=1!' }],
  ['sama nazwa', 'familiada-data.json', { image: 'PLIK' }],
  ['ścieżka bez ukośnika', 'music-games.json', [{ tracks: [{ audio: 'uploads/PLIK' }] }]],
  ['adres odtwarzania', 'dmx-show-bank.json', { url: '/api/audio/stream?path=KODOWANY' }],
  ['ścieżka z Windows', 'kolvator-configs/a.json', { audio: 'C:\\Dane\\uploads\\PLIK' }],
  ['nazwa jako klucz', 'glosnosc.json', { PLIK: 1.2 }],
  ['styl strony', 'prezentacje/gleboko/b.json', { css: "background:url('/uploads/PLIK')" }],
  ['kopia odłożona obok', 'quizzes/c.json.uszkodzony-17', '{"media": "/uploads/PLIK", "urwane'],
])('sprzątanie widzi, że plik jest w użyciu: %s', async (_, path, content) => {
  const names = ['1718-kot.webp', 'Żółta łódź, cz. 2 (O’Neil) 100%.mp3', 'prezentacje/pokaz/tło.png'];
  // Each pass overwrites the same JSON, so only the current name is mentioned while earlier
  // library files stay on disk.
  for (const name of names) {
    save(`uploads/${name}`);
    const text = typeof content === 'string' ? content : JSON.stringify(content);
    save(path, text.replace('PLIK', name).replace('KODOWANY', encodeURIComponent(name)));
    expect(await referenced()).toContain(name);
  }
});

test('inny zapis polskich liter i wielkości to dalej ten sam plik', async () => {
  // Both spellings are compared in NFC and lower case after the JSON escapes are resolved, but the
  // result keeps the name as the disk lists it.
  save('uploads/Żółw.png'.normalize('NFD'));
  save('quizzes/a.json', '{"image": "\\u017b\\u00f3\\u0142w.PNG"}');
  expect(await referenced()).toContain('Żółw.png'.normalize('NFD'));
});

test('nie chroni plików, których nic nie wymienia, ani tych z pominiętego quizu', async () => {
  for (const name of ['kot.webp', 'kot-thumb.webp', 'pies.webp', 'sfx/gong.mp3', 'sfx/podjum.mp3']) {
    save(`uploads/${name}`);
  }
  // Built-in sounds count as used without being mentioned, so podjum.mp3 is kept and gong.mp3,
  // present only in the library, is not.
  mkdirSync(join(places.publicDir, 'uploads', 'sfx'), { recursive: true });
  writeFileSync(join(places.publicDir, 'uploads', 'sfx', 'podjum.mp3'), '');
  // The index lists files without using them; if it were scanned, kot.webp and gong.mp3 would look
  // used.
  save('uploads/.hash-index.json', { aa: 'kot.webp', bb: 'sfx/gong.mp3' });
  // Neither value protects kot.webp: the thumbnail is a different name, and the hyphen before kot
  // in 1718-kot.webp shows that a longer name is going on.
  save('quizzes/a.json', { image: '/uploads/kot-thumb.webp', media: '/uploads/1718-kot.webp' });
  save('quizzes/usuwany.json', { image: 'pies.webp' });
  const used = await referenced(join(places.quizzesDir, 'usuwany.json'));
  expect(used).toContain('kot-thumb.webp');
  expect(used).toContain('sfx/podjum.mp3');
  for (const unused of ['kot.webp', 'pies.webp', 'sfx/gong.mp3']) expect(used).not.toContain(unused);
});

test('folder quizów może być skrótem, a skrót może zataczać koło', async () => {
  save('uploads/kot.webp');
  mkdirSync(join(folder, 'chmura'));
  writeFileSync(join(folder, 'chmura', 'a.json'), '"kot.webp"');
  // The quiz is reachable only through this link, and the next link leads back to the data folder.
  // The walk ends because it remembers the real path of each folder it enters.
  symlinkSync(join(folder, 'chmura'), places.quizzesDir);
  symlinkSync(places.dataDir, join(folder, 'chmura', 'wstecz'));
  expect(await referenced()).toContain('kot.webp');
});
