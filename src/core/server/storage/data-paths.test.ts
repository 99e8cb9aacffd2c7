/*
 * Checks the default, overridden and former data folders for three systems on one machine, by
 * passing a made-up computer instead of reading the real one. The expected paths use forward
 * slashes even for `win32`, because `join` follows the system running the tests, not the
 * `platform` field.
 */
import { expect, test } from 'vitest';
import { getDefaultDataDir, getLegacyUserDataRoots, resolveDataDir } from './data-paths.ts';

const linux = { platform: 'linux', home: '/home/ola', env: {} } as const;

test.each([
  [linux, '/home/ola/.config/Tramvela Quiz'],
  [{ ...linux, platform: 'darwin' as const }, '/home/ola/Library/Application Support/Tramvela Quiz'],
  [{ ...linux, platform: 'win32' as const }, '/home/ola/Tramvela Quiz'],
  [{ ...linux, platform: 'win32' as const, env: { APPDATA: '/roaming' } }, '/roaming/Tramvela Quiz'],
])('folder danych: %o', (computer, folder) => {
  expect(getDefaultDataDir(computer)).toBe(folder);
});

test('TRAMVELA_DATA_DIR ma pierwszeństwo, ale nie puste', () => {
  // The override comes back exactly as given, with its leading dot and trailing slash.
  expect(resolveDataDir({ ...linux, env: { TRAMVELA_DATA_DIR: './dane/' } })).toBe('./dane/');
  expect(resolveDataDir({ ...linux, env: { TRAMVELA_DATA_DIR: '' } })).toBe(getDefaultDataDir(linux));
});

test('dawne foldery danych', () => {
  // Four names under two roots give eight folders.
  expect(getLegacyUserDataRoots(linux)).toHaveLength(8);
  expect(getLegacyUserDataRoots(linux).slice(0, 3)).toEqual([
    '/home/ola/.config/ventorix',
    '/home/ola/.local/share/ventorix',
    '/home/ola/.config/VenTorix',
  ]);
  expect(getLegacyUserDataRoots({ ...linux, platform: 'darwin' }).slice(-3)).toEqual([
    '/home/ola/Library/Application Support/Tramvela Quiz Beta',
    '/home/ola/Documents/VenTorix/public',
    '/home/ola/Documents/VenTorix',
  ]);
  // Roots change faster than names, so index 1 is still the first name, now under the local root.
  expect(getLegacyUserDataRoots({ ...linux, platform: 'win32' })[1]).toBe('/home/ola/AppData/Local/ventorix');
});
