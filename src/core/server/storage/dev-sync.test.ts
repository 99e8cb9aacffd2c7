/*
 * Runs the mirror on real files in a temporary folder, with the project as a subfolder of it, and
 * checks three things: changes reach the project, nothing outside it is touched, and errors end as
 * warnings. The bin is replaced by a function that deletes the file and records the call.
 */
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '../../../../test/folder.ts';
import { createDevSync } from './dev-sync.ts';
import { settlePlaces } from './places.ts';

let folder: string;
let projectDir: string;
const trash = vi.fn(async (path: string) => rmSync(path));

beforeEach(() => {
  folder = temporaryFolder();
  projectDir = join(folder, 'projekt');
  mkdirSync(projectDir);
  // Lies beside the project, not in it: it is the source to copy from and also the file that the
  // escaping paths aim at.
  writeFileSync(join(folder, 'quiz.json'), 'zapisany');
  // `trash` is shared by the tests, so its recorded calls must be cleared for the later call
  // checks to hold.
  trash.mockClear();
  for (const name of ['log', 'warn'] as const) vi.spyOn(console, name).mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
});

/**
 * By itself this leaves the mirror off; tests that need it on lay `projectDir` over the result.
 */
const places = () => settlePlaces({ TRAMVELA_APP_PATH: projectDir, TRAMVELA_DATA_DIR: folder });

test('zapisy, nowe nazwy i usunięcia wracają do projektu', async () => {
  const sync = createDevSync({ ...places(), projectDir }, trash);
  sync.devSyncWrite('public/quizzes/a.json', join(folder, 'quiz.json'));
  sync.devSyncRename('public/quizzes/a.json', 'public/quizzes/b.json');
  const mirrored = join(projectDir, 'public/quizzes/b.json');
  expect(readFileSync(mirrored, 'utf8')).toBe('zapisany');
  sync.devSyncWriteData('public/quizzes/b.json', 'żółw');
  expect(readFileSync(mirrored, 'utf8')).toBe('żółw');
  await sync.devSyncDelete('public/quizzes/b.json');
  expect(trash).toHaveBeenCalledExactlyOnceWith(mirrored);
});

test('poza projektem i w gotowym programie nic się nie zmienia', async () => {
  const on = createDevSync({ ...places(), projectDir }, trash);
  // Starts inside `public` but climbs two levels, which ends at `quiz.json` next to the project.
  on.devSyncWriteData('public/../../quiz.json', 'podmieniony');
  on.devSyncRename('../quiz.json', 'public/quiz.json');
  await on.devSyncDelete('../quiz.json');
  // An empty path resolves to the project folder itself, which must not go to the bin.
  await on.devSyncDelete('');

  const off = createDevSync(places(), trash);
  off.devSyncWriteData('public/quizzes/a.json', 'zapisany');

  expect(trash).not.toHaveBeenCalled();
  expect(readFileSync(join(folder, 'quiz.json'), 'utf8')).toBe('zapisany');
  expect(existsSync(join(projectDir, 'public'))).toBe(false);
});

test('błąd lustra nie dochodzi do wołającego', () => {
  const sync = createDevSync({ ...places(), projectDir }, trash);
  // The source does not exist, so the failure comes from reading it, before anything is written.
  sync.devSyncWrite('public/a.json', join(folder, 'brak.json'));
  expect(console.warn).toHaveBeenCalledWith('⚠️ Dev-sync write error:', expect.stringContaining('ENOENT'));
});
