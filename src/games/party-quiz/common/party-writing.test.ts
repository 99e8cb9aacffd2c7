import { expect, test } from 'vitest';
import type { UnknownRecord } from '../../../core/common/read.ts';
import type { Card } from '../../../ui/common/question-cards.ts';
import { cardOf } from '../../quiz/common/cards.ts';
import { placeInGolden, withStarToggled } from './golden-entries.ts';
import { validatePartyQuiz } from './party-check.ts';
import {
  collectOneQuestionCard,
  EMPTY_FORM,
  nameFor,
  readPartyForm,
  writePartyFile,
} from './party-writing.ts';

const resaved = (question: UnknownRecord, typed: Partial<Card> = {}) =>
  collectOneQuestionCard({ ...cardOf(String(question.type), { key: 'k' }, question), ...typed }, 'q');
const board = (...points: number[]) => ({
  type: 'FAMILIADA',
  question: 'Kto?',
  answers: points.map((value, place) => ({ text: `o${place}`, points: value })),
});

test.each<[string, UnknownRecord, Partial<Card>, UnknownRecord]>([
  [
    'piąta odpowiedź',
    { type: 'QUIZ', answers: [...'abcde'], correct: 4 },
    {},
    { answers: [...'abcde'], correct: 4 },
  ],
  ['zegar z quizu', { type: 'QUIZ', time: 30, speedrun: true }, {}, { time: 0, speedrun: false }],
  ['hasło litery', { type: 'LETTER', time: -1, password: 'miasto' }, {}, { time: 45, password: 'miasto' }],
  ['zakres do zera', { type: 'ESTIMATION', min: -30, max: 0 }, {}, { min: -30, max: 0 }],
  ['skasowane punkty', { type: 'OPEN', points: 7 }, { points: '' }, { points: undefined }],
  ['punkty za trafienie', { type: 'SHIPS' }, {}, { pointsPerHit: 5, points: undefined }],
  [
    'same teksty',
    { type: 'FAMILIADA', answers: ['ja'] },
    {},
    { answers: [{ text: 'ja', points: 0 }], media: undefined },
  ],
  [
    'remis w punktach',
    { type: 'FAMILIADA', answers: [...board(10, 45, 45).answers, { text: ' ', points: 5 }] },
    {},
    { answers: [1, 2, 0].map((place) => board(10, 45, 45).answers[place]) },
  ],
  [
    'puste pozycje',
    { type: 'FAST_LIST', fastListItems: [{ question: ' a ', note: 1 }, {}] },
    { bgMusic: ' ' },
    { fastListItems: [{ question: 'a', answer: '', note: 1 }], bgMusic: '/uploads/sfx/tlowyborcze.mp3' },
  ],
])('zapis karty: %s', (_name, question, typed, expected) => {
  const written = resaved(question, typed);
  for (const [field, value] of Object.entries(expected)) expect(written[field], field).toEqual(value);
});

test('pola pliku, których edytor nie pokazuje, wracają do niego, ale nie przechodzą na następny', () => {
  const file = {
    partySideList: true,
    partyMainList: true,
    defaultPoints: 3,
    author: 'Ola',
    welcome: { title: 'Hej', backgroundUrl: '/uploads/tlo.webp' },
    questions: [],
  };
  const { form } = readPartyForm(file, EMPTY_FORM);
  expect(writePartyFile(form, [], () => '')).toMatchObject(file);

  const next = writePartyFile(readPartyForm([], form).form, [], () => '');
  expect(JSON.stringify(next)).not.toMatch(/author|partySideList|partyMainList|backgroundUrl/);
  expect(next).toMatchObject({ defaultPoints: 3, welcome: { title: 'Hej' } });
});

test('pytania z zestawu Familiady, które nie mają rodzaju, nie stają się pytaniami ABCD', () => {
  const { type, ...question } = board(60, 40);
  const choice = { question: 'Co?', answers: ['a', 'b'] };
  const { questions } = readPartyForm([question, choice], EMPTY_FORM);
  expect(questions.map((read) => read.type)).toEqual([type, undefined]);
});

test.each([
  ['abc.json', true, 'SL - abc'],
  ['sl - abc', true, 'SL - abc'],
  ['sl - abc', false, 'abc'],
  [' ', true, ''],
])('nazwa „%s”, lista boczna: %s', (typed, isSideList, name) => {
  expect(nameFor(typed, isSideList)).toBe(name);
});

test.each<[UnknownRecord, string[], string[]]>([
  [board(60, 40), [], []],
  [board(), ['co najmniej 1 odpowiedzi'], []],
  [board(50, 30, 20, 0), [], ['1 odpowiedź z 0 pkt']],
  [board(50, 30, -5), ['ma ujemne punkty'], ['Suma punktów = 75']],
  [board(90, ...Array(10).fill(1)), [], ['ma 11 odpowiedzi']],
  [{ type: 'FAST_LIST', question: 'L', fastListItems: [{ answer: 'a' }] }, ['co najmniej jedno pytanie'], []],
  [{ type: 'FAST_LIST', question: 'L', fastListItems: [{ question: 'a' }] }, [], ['w 1 pozycji']],
])('uwagi przed zapisem %#', (question, errors, warnings) => {
  const like = (texts: string[]) => texts.map((text) => ({ message: expect.stringContaining(text) }));
  expect(validatePartyQuiz({ questions: [resaved(question)] })).toMatchObject({
    errors: like(errors),
    warnings: like(warnings),
  });
});

test('gwiazdka poznaje kartę na liście, a poprawione pytanie zastępuje stare', () => {
  const list = withStarToggled([], resaved({ ...board(60, 40), question: ' Kto? ', note: 1 }));
  expect(placeInGolden(list, resaved(board(60, 40)))).toBe(0);
  expect(withStarToggled(list, resaved(board(60, 40)))).toEqual([]);
  expect(withStarToggled(list, resaved(board(70, 30)))).toMatchObject([board(70, 30)]);

  const full = list.flatMap((entry) =>
    Array.from({ length: 20 }, (_, place) => ({ ...entry, question: `${place}` })),
  );
  expect(() => withStarToggled(full, board(100))).toThrow('max 20');
  expect(() => withStarToggled(list, { type: 'OPEN', question: 'Czemu?' })).toThrow('z odpowiedziami');
});
