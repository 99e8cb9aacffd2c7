import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { guestPages } from '../src/sitemap.ts';

const PAGES = 'build/pages';

/** Nowsze niż Chrome 81 albo iOS 15, albo niedostępne bez HTTPS; składnię obniża już budowa stron. */
const MISSING_IN_SCRIPTS: readonly RegExp[] = [
  /\.(?:at|replaceAll|replaceChildren|findLast|findLastIndex|toSorted|toReversed|toSpliced|showModal)\(/g,
  /\b(?:Object\.(?:hasOwn|groupBy)|Promise\.(?:any|withResolvers)|AbortSignal\.(?:timeout|any))\b/g,
  /\b(?:structuredClone|WeakRef|randomUUID|crypto\.subtle|navigator\.clipboard|serviceWorker)\b/g,
  /\?\?=|\|\|=|&&=|\(\?<[=!]/g,
];

/** `gap` działa tam tylko w siatce, więc style piszą `grid-gap`, a w rzędach marginesy. */
const MISSING_IN_STYLES: readonly RegExp[] = [
  /:(?:is|where|has)\(/g,
  /[{;](?:gap|row-gap|column-gap|aspect-ratio|inset|inset-block|inset-inline|translate|rotate|scale):/g,
  /\d(?:dvh|svh|lvh|dvw|svw|lvw|cqw|cqh)\b|color-mix\(|@container|@layer/g,
];

const read = (file: string) => readFileSync(join(PAGES, file), 'utf8');

/** Wszystko, co strona wczytuje sama i co doczytuje później. */
function filesOf(page: string): string[] {
  const found = new Set([page]);
  for (const file of found) {
    if (!/\.(?:html|js|css)$/.test(file)) continue;
    for (const [, name] of read(file).matchAll(/["'(/]([\w-]+\.(?:js|css))["')]/g))
      found.add(`assets/${name}`);
  }
  return [...found];
}

/** Strona może mieć w sobie i skrypt, i style. */
const missingIn = (file: string) => [
  ...(file.endsWith('.css') ? [] : MISSING_IN_SCRIPTS),
  ...(file.endsWith('.js') ? [] : MISSING_IN_STYLES),
];

test.each(Object.keys(guestPages))('%s używa tylko tego, co mają Chrome 81 i iOS 15', (page) => {
  const files = filesOf(page);
  expect(files.filter((file) => file.endsWith('.js'))).not.toEqual([]);
  const problems = files.flatMap((file) => {
    const text = read(file);
    return missingIn(file).flatMap((feature) =>
      Array.from(text.matchAll(feature), ([found]) => `${file}: ${found}`),
    );
  });
  expect(problems).toEqual([]);
});
