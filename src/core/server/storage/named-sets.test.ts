/*
 * Runs named sets against folders on a real disk, with one built-in set and a bin that refuses
 * every request. The tests follow a set through saving, shadowing, renaming, media lookup and
 * removal, then check which names are accepted. Each test that needs a store opens its own, so
 * none depends on sets saved by another.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { temporaryFolder } from '../../../../test/folder.ts';
import { createDevSync } from './dev-sync.ts';
import { createNamedSets, isSetName, setFileName } from './named-sets.ts';
import { settlePlaces } from './places.ts';

// With the bin refusing, removal falls back to permanent deletion, and nothing from these tests
// lands in the real bin.
vi.mock('trash', () => ({ default: () => Promise.reject(new Error('bez Kosza')) }));

function openSets() {
  const publicDir = temporaryFolder();
  mkdirSync(join(publicDir, 'gra'));
  writeFileSync(join(publicDir, 'gra', 'Demo.json'), '"wbudowany"');
  const places = { ...settlePlaces({ TRAMVELA_DATA_DIR: temporaryFolder() }), publicDir, projectDir: null };
  mkdirSync(places.uploadsDir);
  const devSync = createDevSync(places, async () => {});
  return createNamedSets({ places, devSync, liveContent: () => [] }, { folder: 'gra', builtIn: 'gra' });
}

test('zapis gospodarza zasłania wbudowany zestaw, a usunięty go odsłania', async () => {
  const sets = openSets();
  // Removal looks only in the data folder, so a set that is merely built in gives `false` and
  // stays.
  expect(await sets.remove('Demo.json')).toBe(false);
  await sets.save('Demo.json', 'poprawiony');
  expect([sets.list(), sets.load('demo.JSON')]).toEqual([['Demo.json'], 'poprawiony']);
  expect(await sets.remove('Demo.json')).toBe(true);
  expect(sets.load('Demo.json')).toBe('wbudowany');
});

test('zmiana nazwy nie niszczy innego zestawu, a wspólne zdjęcie nie jest do usunięcia', async () => {
  const sets = openSets();
  await sets.save('a.json', ['/uploads/moje.webp', '/uploads/wspolne.webp']);
  await sets.save('b.json', ['/uploads/wspolne.webp']);
  // `b.json` exists with a different inode than `a.json`, so the rename is refused before anything
  // moves.
  await expect(sets.rename('a.json', 'b.json')).rejects.toThrow();
  await sets.rename('a.json', 'c.json');
  const { safeFiles, sharedFiles } = await sets.media('c.json');
  expect(safeFiles).toContain('moje.webp');
  expect(sharedFiles).toContain('wspolne.webp');
  expect(safeFiles).not.toContain('wspolne.webp');
});

test('bez Kosza zastąpiony zestaw zostaje obok nowego', async () => {
  const sets = openSets();
  await sets.save('Wesele.json', 'Ola');
  await sets.save('Wesele.json', 'Jan');
  const contents = sets.list().map((name) => sets.load(name));
  expect(contents.sort()).toEqual(['Jan', 'Ola', 'wbudowany']);
  expect(sets.list().join()).toMatch(/Wesele \(zastąpiony \d+\)\.json/);
});

test('nazwa nie wychodzi poza folder', async () => {
  expect(['../x', 'a/b', 'a\\b', ' ', '.json', 7].map((name) => setFileName(name)).filter(Boolean)).toEqual(
    [],
  );
  expect(setFileName(' Wesele.JSON ')).toBe('Wesele.json');
  expect(['win32', 'linux'].map((system) => setFileName('Kto zna Anię?', system))).toEqual([
    'Kto zna Anię.json',
    'Kto zna Anię?.json',
  ]);
  expect(['win32', 'linux'].map((system) => isSetName('Runda 1: wesele.json', system))).toEqual([
    false,
    true,
  ]);
  // The name is checked inside an async function, so the error arrives as a rejection, not a
  // synchronous throw.
  await expect(openSets().save('../x.json', 1)).rejects.toThrow();
});

test('o za długiej nazwie gospodarz dowiaduje się po polsku', async () => {
  // The name check sets no length limit, so the refusal comes from the disk: 200 two-byte letters
  // plus `.json` make 405 bytes in UTF-8, over the usual 255.
  const save = openSets().save(`${'ż'.repeat(200)}.json`, 1);
  await expect(save).rejects.toThrow('Nazwa jest za długa');
});
