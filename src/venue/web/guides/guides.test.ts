/*
 * Checks the guides against the program's source text, read once from `src` when the module loads.
 * Links to guides must match an address in `GUIDES`, and button names quoted in guides must occur
 * literally in some source outside them.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { GUIDES } from '../../common/guides.ts';

/**
 * Test files are left out, so a name quoted in a test cannot count as one the program uses.
 */
const sources = readdirSync('src', { recursive: true, encoding: 'utf8' })
  .filter((file) => /\.(ts|html)$/.test(file) && !file.endsWith('.test.ts'))
  .map((file) => ({ file, text: readFileSync(join('src', file), 'utf8') }));
const isGuide = ({ file }: { file: string }) => file.startsWith(join('venue', 'web', 'guides'));
const found = (among: typeof sources, pattern: RegExp) =>
  among.flatMap(({ text }) => [...text.matchAll(pattern)].map(([, match = '']) => match));

// Także te, które widać dopiero w rozwiniętym menu albo formularzu.
test('każdy link do poradnika prowadzi do poradnika', () => {
  // The match stops at `#`, so `/poradniki/x#y` is compared as `/poradniki/x`.
  const links = found(sources, /["'](\/poradniki\/[^"'#]*)/g);
  // Without this, a pattern that matched nothing would let the next check pass on an empty list.
  expect(links).not.toEqual([]);
  expect(links.filter((link) => !GUIDES.some(({ address }) => address === link))).toEqual([]);
});

test('poradniki nazywają przyciski tak jak program', () => {
  const program = sources.filter((source) => !isGuide(source));
  // Plus przed rodzajem pytania Studio dokłada samo.
  const names = found(sources.filter(isGuide), /<kbd>(?:\+ )?(.*?)<\/kbd>/gs);
  expect(names).not.toEqual([]);
  expect(names.filter((name) => !program.some(({ text }) => text.includes(name)))).toEqual([]);
});
