/*
 * Writes a small settings file into a temporary folder and checks how a single line is read and
 * merged with the given environment.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { withEnvFile } from './env-file.ts';

const folder = mkdtempSync(join(tmpdir(), 'tramvela-env-'));
afterAll(() => rmSync(folder, { recursive: true }));

test.each([
  ['A="z cudzysłowem"', 'z cudzysłowem'],
  ["A='tylko otwarty", 'tylko otwarty'],
  ['A=x=y', 'x=y'],
  [' A = x \r', 'x'],
  ['#A=x', undefined],
  ['A', undefined],
])('wiersz %j daje %j', (line, value) => {
  const file = join(folder, '.env');
  writeFileSync(file, `\n${line}\nB=2`);
  // `A` starts empty, so the file may fill it, while `B` must stay `1` despite `B=2` in the file.
  expect(withEnvFile(file, { A: '', B: '1' })).toEqual({ A: value ?? '', B: '1' });
});

test('bez pliku zostaje środowisko', () => {
  expect(withEnvFile(join(folder, 'brak'), { A: '1' })).toEqual({ A: '1' });
});
