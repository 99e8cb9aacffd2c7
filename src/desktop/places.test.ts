/*
 * Follows one temporary Linux home as quizzes appear in its two possible data folders.
 */
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../test/folder.ts';
import { userDataFolder } from './places.ts';

test('quizy zapisane tylko w folderze samego serwera są widoczne także w oknach', () => {
  const home = temporaryFolder();
  const folder = (name: string) => join(home, '.config', name);
  const chosen = () => userDataFolder({ platform: 'linux', home, env: {} });
  expect(chosen()).toBe(folder('ventorix'));
  mkdirSync(join(folder('Tramvela Quiz'), 'quizzes'), { recursive: true });
  // An own folder without quizzes does not win; only the subfolder created below switches the
  // choice back.
  mkdirSync(folder('ventorix'));
  expect(chosen()).toBe(folder('Tramvela Quiz'));
  mkdirSync(join(folder('ventorix'), 'quizzes'));
  expect(chosen()).toBe(folder('ventorix'));
});
