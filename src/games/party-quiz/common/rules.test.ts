import { expect, test } from 'vitest';
import { pickRandomPartyLetter } from './letters.ts';
import {
  normalizePartyQuizGoldenList,
  partySideListIdFromFilename,
  withShippedFastItems,
} from './side-lists.ts';

test.each([() => 0, () => 0.999999, Math.random])(
  'litera nie wraca w sześciu losowaniach z rzędu',
  (chance) => {
    let recent: string[] = [];
    for (let draw = 1; draw <= 300; draw++) {
      recent = pickRandomPartyLetter(recent, chance);
      expect(new Set(recent.slice(-6)).size).toBe(Math.min(6, draw));
    }
    expect(recent.join('')).toMatch(/^[A-PR-UWZ]{24}$/);
  },
);

test('nazwy list bocznych dają różne identyfikatory', () => {
  expect(partySideListIdFromFilename('SL - Młodzi i ślub.json')).toBe('sl-m-odzi-i-slub');
  expect(partySideListIdFromFilename('Golden.JSON', ['golden', 'golden-2'])).toBe('golden-2-2');
});

test('złota lista bierze tablice, szybkie listy oraz całe pytania ABCD i ankiety A/B, każde pytanie raz', () => {
  const list = normalizePartyQuizGoldenList([
    { type: 'OPEN', question: 'Kto?', answers: Array(12).fill('ja'), id: 'x' },
    { question: ' KTO? ', answers: ['ty'] },
    { type: 'QUIZ', question: 'Stolica Peru?', answers: ['Lima', 'Quito'], correct: 0, points: 20 },
    { type: 'VOTE', question: 'Kawa czy herbata?', answers: ['Kawa', 'Herbata'], correct: -1 },
    { type: 'fast_list', question: 'Pusta', fastListItems: [{ question: ' ', answer: 'a' }] },
    { type: 'fast_list', question: 'Stolice', id: 's', fastListItems: [{ question: 'Peru' }] },
  ]);
  expect(list[1]).toMatchObject({ type: 'QUIZ', answers: ['Lima', 'Quito'], correct: 0, points: 20 });
  expect(list.map(({ type, answers, id }) => [type, answers?.length, id])).toEqual([
    ['FAMILIADA', 10, undefined],
    ['QUIZ', 2, undefined],
    ['VOTE', 2, undefined],
    ['FAST_LIST', 0, 's'],
  ]);
});

test('wbudowane pozycje dochodzą na koniec listy gospodarza, bez powtórek', () => {
  const list = (...prompts: string[]) => [
    { type: 'FAST_LIST', fastListItems: prompts.map((question) => ({ question, answer: '' })) },
  ];
  expect(withShippedFastItems(list('Moja', 'ZOŁW'), list('Żółw', 'Nowa', 'nowa'))).toEqual(
    list('Moja', 'ZOŁW', 'Nowa'),
  );
});
