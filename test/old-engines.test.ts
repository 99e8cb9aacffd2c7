import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { KINDS } from '../src/games/quiz/common/question-kinds.ts';
import { guestPages, sitemap } from '../src/sitemap.ts';
import { tvPages } from '../src/venue/common/tv-pages.ts';

const PAGES = 'build/pages';

/**
 * Nowsze niż Chrome 81 albo iOS 15, albo niedostępne bez HTTPS; składnię obniża już budowa stron.
 * `...at(x)` to nie metoda, tylko funkcja o skróconej nazwie.
 */
const MISSING_IN_SCRIPTS: readonly RegExp[] = [
  /(?<!\.\.)\.(?:at|replaceAll|replaceChildren|findLast|findLastIndex|toSorted|toReversed|toSpliced|showModal)\(/g,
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

/** Smart TV z 2021 roku. Style mogą tam wyglądać gorzej, ale skrypt, który stanie, to czarny ekran. */
const MISSING_ON_TV: readonly RegExp[] = [
  /(?<!\.\.)\.(?:at|findLast|findLastIndex|toSorted|toReversed|toSpliced|roundRect)\(/g,
  /\b(?:Object\.(?:hasOwn|groupBy)|Promise\.withResolvers|AbortSignal\.(?:timeout|any)|structuredClone)\b/g,
  // Płótno; tak samo nazywają się metody socket.io i emulatora.
  /(?<!\b(?:this|backoff))\.reset\(\)/g,
];
const screens = [
  '/screen-controller.html',
  ...tvPages.map(({ address }) => address.replace(/\?.*/, '')),
  ...Object.keys(sitemap).filter((address) => /^\/zazov-uvozi\/(?!admin)/.test(address)),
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
function problemsOf(pages: readonly string[], scripts: readonly RegExp[], styles: readonly RegExp[] = []) {
  const files = [...new Set(pages.flatMap(filesOf))];
  expect(files.filter((file) => file.endsWith('.js'))).not.toEqual([]);
  return files.flatMap((file) => {
    const text = read(file);
    const missing = [...(file.endsWith('.css') ? [] : scripts), ...(file.endsWith('.js') ? [] : styles)];
    return missing.flatMap((feature) => Array.from(text.matchAll(feature), ([found]) => `${file}: ${found}`));
  });
}

test.each(Object.keys(guestPages))('%s używa tylko tego, co mają Chrome 81 i iOS 15', (page) => {
  expect(problemsOf([page], MISSING_IN_SCRIPTS, MISSING_IN_STYLES)).toEqual([]);
});

test('strony telewizora działają też w smart TV z 2021 roku', () => {
  expect(problemsOf(screens, MISSING_ON_TV)).toEqual([]);
});

test('telefony gości nie pobierają opisów rodzajów pytań', () => {
  const carriers = (page: string) =>
    filesOf(page).filter(
      (file) => file.endsWith('.js') && read(file).includes(KINDS.ESTIMATION.legend ?? ''),
    );
  expect(carriers('/admin.html')).toHaveLength(1);
  expect(carriers('/vote.html')).toEqual([]);
});
