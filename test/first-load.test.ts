import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

/** Tyle plików naraz przeglądarka pobiera z jednego adresu; siódmy czeka całą drogę przez Wi-Fi dłużej. */
const AT_ONCE = 6;

const scriptsOf = (page: string) =>
  new Set(readFileSync(`build/pages/${page}`, 'utf8').match(/\/assets\/[\w.-]+\.js/g));

test('gość, który wchodzi pierwszy raz, nie czeka na skrypty w kolejce: drobne łączy `SMALL_PIECES`', () => {
  const hub = scriptsOf('gra.html');
  const quiz = [...scriptsOf('vote.html')].filter((script) => !hub.has(script));
  expect(hub.size).toBeLessThanOrEqual(AT_ONCE);
  expect(quiz.length).toBeLessThanOrEqual(AT_ONCE);
});
