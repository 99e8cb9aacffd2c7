/*
 * Checks where the log lands, how a line is written and when a start empties it. Each test gets
 * its own temporary home folder, removed afterwards.
 */
import { mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openLog } from './log.ts';

let home: string;
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'tramvela-dziennik-'));
});
afterEach(() => rmSync(home, { recursive: true }));

/**
 * The script folder is expected not to exist, so on Linux the search for a writable place falls
 * through to the home folder.
 */
const open = (platform: NodeJS.Platform, executable = '/nie/ma/main.js') =>
  openLog({ platform, home, executable, scriptDir: '/nie/ma' });

test('gdy w folderze programu nie da się pisać, dziennik leży w domowym i zostawia wskazówkę', () => {
  const { logFile, logToFile } = open('linux');
  logToFile('hej');
  expect(readFileSync(logFile, 'utf8')).toMatch(/^\d{4}-\S+Z hej\n$/);
  expect(readFileSync(join(home, 'TRAMVELA-LOG-LOCATION.txt'), 'utf8')).toContain(`Logi w: ${logFile}\n`);
});

test('na macOS kopia pod inną nazwą ma własny dziennik', () => {
  const { logFile } = open('darwin', '/Applications/Beta.app/Contents/MacOS/program');
  expect(logFile).toBe(join(home, 'Library/Logs/Beta/tramvela-quiz.log'));
});

// The limit itself still fits: 5 * 1024 * 1024 = 5,242,880 bytes stay, one byte more is set aside.
// The first open supplies the path, the second does the check.
test.each([
  [5_242_880, 5_242_880],
  [5_242_881, 0],
])('dziennik o %i bajtach ma po starcie %i', (before, after) => {
  writeFileSync(open('linux').logFile, Buffer.alloc(before));
  expect(statSync(open('linux').logFile).size).toBe(after);
});
