/*
 * Checks both ways out for the host's files: one call to the bin for all of them, or permanent
 * deletion when the bin rejects. The bin is a mock, while the files and links are real.
 */
import { mkdirSync, readdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '../../../../test/folder.ts';
import { moveUserPathsToTrash } from './recycle-bin.ts';

/**
 * `vi.mock` is moved above the imports, so the function its factory returns has to be hoisted too.
 */
const trash = vi.hoisted(() => vi.fn());
vi.mock('trash', () => ({ default: trash }));

let folder: string;
beforeEach(() => {
  folder = temporaryFolder();
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
});

test('wszystkie istniejące pliki trafiają do Kosza naraz, z gwiazdką w nazwie dosłownie', async () => {
  const paths = ['a*.json', 'b.json'].map((name) => join(folder, name));
  for (const path of paths) writeFileSync(path, '{}');
  trash.mockResolvedValueOnce(undefined);
  // The missing file and the empty path fail `lstat`, so they are dropped before the bin is
  // called.
  await moveUserPathsToTrash([...paths, join(folder, 'brak.json'), '']);
  expect(trash).toHaveBeenCalledExactlyOnceWith(paths, { glob: false });
});

test('bez Kosza usuwa na stałe: folder z zawartością, a z dowiązania tylko je samo', async () => {
  mkdirSync(join(folder, 'pokaz'));
  writeFileSync(join(folder, 'pokaz', 'slajd.png'), '');
  writeFileSync(join(folder, 'cel.json'), '{}');
  // `lstat` and `rm` act on the link itself, which is why `cel.json` survives.
  symlinkSync(join(folder, 'cel.json'), join(folder, 'link.json'));
  trash.mockRejectedValueOnce(new Error('brak Kosza'));
  await moveUserPathsToTrash([join(folder, 'pokaz'), join(folder, 'link.json')]);
  expect(readdirSync(folder)).toEqual(['cel.json']);
});
