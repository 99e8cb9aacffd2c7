/*
 * Checks the question banks, joke list and song lists under `public/` against the rules a fair
 * game needs. Helpers read a file, pass it through the loader of its game and hand plain question
 * lists to the tests, so a file the loader rejects fails as well. Most checks collect the
 * offenders and compare them with an empty list, which makes a failure print the bad entries
 * themselves.
 */
import { readFileSync } from 'node:fs';
import { runInNewContext } from 'node:vm';
import { expect, test } from 'vitest';
import {
  normalizeFamiliadaQuestion,
  parseFamiliadaQuestionsFromJsonString,
} from '../src/games/familiada/common/bank.ts';
import { readQuestionList } from '../src/games/milionerzy/common/couple.ts';
import { normalizeMilionerzySet, storedForm } from '../src/games/milionerzy/common/set.ts';
import { playableSet } from '../src/games/postaw-na-milion/common/set.ts';
import { readProposal } from '../src/music/common/vote/ballots.ts';

const read = (file: string) => readFileSync(new URL(`../public/${file}`, import.meta.url), 'utf8');
const json = (file: string) => JSON.parse(read(file));
/**
 * Returns each later occurrence of a text, ignoring case: `['A', 'b', 'a']` gives `['a']`, and a
 * list without duplicates gives `[]`.
 */
const repeats = (texts: string[]) =>
  texts.map((text) => text.toLowerCase()).filter((text, place, all) => all.indexOf(text) !== place);

/**
 * Counts how often each value occurs, ordered by value: `[2, 1, 2]` has kinds 1 and 2 and gives
 * `[1, 2]`. A value that is absent leaves no zero, it makes the result shorter.
 */
function tally(values: number[]): number[] {
  const kinds = [...new Set(values)].sort((one, other) => one - other);
  return kinds.map((kind) => values.filter((value) => value === kind).length);
}

/**
 * Points must add up to 100 and may stay level but not rise: `[50, 30, 20]` passes, `[30, 50, 20]`
 * does not. An empty list throws, because `reduce` has no starting value.
 */
const fallsToHundred = (points: number[]) =>
  points.reduce((sum, value) => sum + value) === 100 &&
  points.every((value, place) => place === 0 || value <= (points[place - 1] as number));

const bank = (name: string) =>
  parseFamiliadaQuestionsFromJsonString(read(`familiada/${name}.json`)).map(normalizeFamiliadaQuestion);
const milionerzy = (name: string) =>
  storedForm(normalizeMilionerzySet(read(`milionerzy/${name}.json`), () => [])).questions;
const pnm = (name: string) =>
  playableSet(json(`postaw-na-milion/zestawy/postaw-na-milion-${name}.json`), name).questions;

test('bank uniwersalny ma w obu plikach te same pytania i punkty, inne pytania niż małe banki', () => {
  expect(json('familiada/universal-bank.json')).toEqual(json('familiada/Bank-universalny-konwertowany.json'));
  const scored = bank('universal-bank');
  expect(scored).toHaveLength(275);
  const rows = scored.map(({ answers }) => answers.map(({ points }) => points));
  expect(rows.filter((points) => !fallsToHundred(points))).toEqual([]);
  // Gdy plansze płacą tak samo, po dwóch rundach sala zna wartość każdego wiersza.
  expect(repeats(rows.map(String)).length).toBeLessThan(10);
  // Answers are compared within one question; two questions may share an answer.
  expect(scored.flatMap(({ answers }) => repeats(answers.map(({ text }) => text)))).toEqual([]);
  const small = ['Astronomia', 'Tramvela', 'dla dzieci', 'klasyczne'].map((name) => `Pytania ${name}`);
  const all = [...scored, ...[...small, 'data', 'familiada-golden'].flatMap(bank)];
  expect(repeats(all.map(({ question }) => question))).toEqual([]);
});

test.each([
  ['milionerzy-pula-100', milionerzy, [9, 9, 9, 9, 8, 8, 8, 8, 8, 8, 8, 8]],
  ['test_pula', milionerzy, Array(12).fill(2)],
  ['100', pnm, [16, 15, 14, 13, 12, 11, 10, 9]],
  ['przyklad', pnm, Array(8).fill(3)],
])('zestaw %s ma pełne poziomy i dobre odpowiedzi równo od A do D', (name, load, levels) => {
  const questions = load(name);
  expect(tally(questions.map(({ level }) => level))).toEqual(levels);
  // Each correct position must occur equally often, so 100 questions need 25 for each of the four.
  // A count that four does not divide can't pass.
  expect(tally(questions.map(({ correct }) => correct))).toEqual(Array(4).fill(questions.length / 4));
  expect(questions.filter(({ answers }) => new Set(answers).size !== 4)).toEqual([]);
});

test('teleturnieje nie powtarzają pytań, a Milionerzy także ich identyfikatorów', () => {
  const ladder = ['milionerzy-demo', 'milionerzy-pula-100', 'test_pula'].flatMap(milionerzy);
  const all = [...ladder, ...['100', 'przyklad'].flatMap(pnm)];
  expect(repeats(ladder.map(({ id }) => id))).toEqual([]);
  expect(repeats(all.map(({ question }) => question))).toEqual([]);
});

function jokes(): string[] {
  // The script runs in its own context but shares this `window` object, so what it puts there can
  // be read afterwards.
  const window = { SUCHARY_DATA: [] as { text: string }[] };
  runInNewContext(read('familiada/suchary.js'), { window });
  return window.SUCHARY_DATA.map(({ text }) => text);
}

/**
 * Entries whose title or artist comes out empty are dropped, so they lower the count the test
 * expects.
 */
const songs = (name: string) => () =>
  (json(`party-hits/party-hits-${name}.json`) as unknown[])
    .map(readProposal)
    .filter(({ title, artist }) => title && artist)
    .map(({ title }) => title);

test.each([
  ['suchary', 136, jokes],
  ['ON / ONA', 35, () => [...readQuestionList(json('milionerzy/on-ona/pytania.json')).questions]],
  ['przeboje weselne', 100, songs('wedding')],
  ['przeboje na osiemnastkę', 100, songs('birthday18')],
  ['przeboje zapasowe', 100, songs('seed')],
])('%s: %i pozycji bez powtórek', (_name, count, load) => {
  expect(load()).toHaveLength(count);
  expect(repeats(load())).toEqual([]);
});
