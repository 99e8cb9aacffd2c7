/*
 * Guards the path from file to editor cards and back. `loadAndSave` runs the whole round trip
 * through `readQuiz`, `cardOf` and `writeQuiz`, while `write` builds one card, changes some of its
 * fields and writes only that question. The main promise tested is that saving without edits loses
 * nothing, including fields and kinds the editor does not know. The rest covers defaults for bad
 * input, replaced pictures, older data shapes and the end screen.
 */
import { expect, test } from 'vitest';
import type { Card } from '../../../ui/common/question-cards.ts';
import { cardOf } from './cards.ts';
import { readQuiz } from './quiz-reading.ts';
import { writeQuestion, writeQuiz } from './quiz-writing.ts';

/**
 * `loaded` plays the question from the file and `change` the edits made on the card afterwards;
 * the fixed id `nowe` keeps the result predictable.
 */
const write = (type: string, change: Partial<Card> = {}, loaded = {}, photoGames = true) =>
  writeQuestion({ ...cardOf(type, { key: 'k', photoGames }, loaded), ...change }, 'nowe');

/** Wczytuje plik i zapisuje go bez żadnej zmiany. */
function loadAndSave(file: object, photoGames = true) {
  const quiz = readQuiz(file);
  // A question without a type is loaded as QUIZ, and the whole record goes into the card so that
  // its unseen fields can return on writing.
  const cards = quiz.questions.map((question, index) =>
    cardOf(String(question.type || 'QUIZ'), { key: `${index}`, photoGames }, question),
  );
  // Fixed time and randomness make the id predictable: 0.5 in base 36 is `0.i`, and dropping the
  // first two characters leaves `i`, hence `q_5_i`.
  return writeQuiz({ ...quiz, cards }, 5, () => 0.5);
}

const common = { id: 'x', question: 'Kto?', time: 20, speedrun: false, elimination: true };
/**
 * For kinds without the speedrun and elimination boxes, which are written with both flags off; a
 * true value here would not survive the round trip.
 */
const plain = { ...common, elimination: false };
const picture = { media: '/uploads/a.webp', image: '/uploads/a.webp', imageSmall: '/uploads/a-thumb.webp' };
const song = { media: '/uploads/a.mp3', audio: '/uploads/a.mp3' };
/**
 * Rows must already have the form the writer produces, since they are compared field by field.
 * Several carry something a card cannot show, such as `kadr` on a photo, `points` of a foreign
 * kind or a sixth answer. The ship at column 5 with size 5 ends at column 9, the last one on a
 * board of 10, so it must be kept.
 */
const FILES: [string, object][] = [
  ['QUIZ', { ...common, type: 'QUIZ', answers: ['a', ' b ', '', 'd'], ...picture, correct: [1, 3] }],
  ['MUSIC', { ...common, type: 'MUSIC', answers: ['a', 'b', 'c', 'd', 'e'], ...song, correct: 4 }],
  [
    'MUSIC z okładką',
    {
      ...common,
      type: 'MUSIC',
      answers: ['a', '', '', '', ''],
      ...picture,
      audio: '/uploads/a.mp3',
      correct: 0,
    },
  ],
  [
    'VOTE',
    {
      ...common,
      type: 'VOTE',
      answers: ['Tak', 'Nie'],
      ...picture,
      mediaSmall: '/uploads/m.webp',
      answerImages: ['/uploads/x.webp', ''],
      correct: -1,
    },
  ],
  ['VOTE_IMG', { ...common, type: 'VOTE_IMG', answers: ['<b>"A"&', 'B'], ...picture, correct: [0, 1] }],
  [
    'HOT_OR_NOT',
    {
      ...common,
      type: 'HOT_OR_NOT',
      answers: ['A', 'B'],
      media: '',
      imageA: '/a',
      imageB: '/b',
      imageSmallA: '/as',
      imageSmallB: '/bs',
      correct: [0, 1],
    },
  ],
  [
    'ESTIMATION',
    { ...common, type: 'ESTIMATION', answers: [], ...picture, correctValue: 0, min: -3.5, max: 0 },
  ],
  ['OPEN', { ...common, type: 'OPEN', answers: [], media: '', image: '', imageSmall: '' }],
  ['LETTER', { ...plain, type: 'LETTER', answers: [], media: '', correct: -1 }],
  [
    'SHIPS',
    {
      ...plain,
      type: 'SHIPS',
      time: 0,
      answers: [],
      media: '',
      boardSize: 10,
      ships: [{ row: 9, col: 5, size: 5, vertical: false }],
    },
  ],
  [
    'WYBORCZY',
    {
      ...plain,
      type: 'WYBORCZY',
      answers: [],
      bgMusic: '/uploads/t.mp3',
      photos: [{ url: '/uploads/p.webp', label: 'Basia', kadr: 3 }],
      correct: -1,
    },
  ],
  [
    'HNC',
    { ...plain, type: 'HNC', answers: [], photos: [{ url: '/uploads/p.webp', desc: '' }], correct: -1 },
  ],
  [
    'rodzaj z Party',
    {
      ...common,
      type: 'FAST_LIST',
      points: 30,
      fastListItems: [{ text: 'kot' }],
      answers: ['kot'],
      media: '/uploads/p.webp',
      correct: 2,
    },
  ],
  [
    'pytanie z szóstą odpowiedzią',
    { ...common, type: 'QUIZ', answers: ['1', '2', '3', '4', '5', '6'], ...picture, correct: 5 },
  ],
];

// The extra fields at the top level, in `options` and in `thanksScreen` check that `rest` survives
// reading and writing too.
test.each(FILES)('%s wraca do pliku taki, jaki przyszedł', (_name, question) => {
  const file = {
    disableTimePoints: true,
    questions: [question],
    thanksScreen: { text: null, image: '/uploads/k.webp', kolor: 'złoty' },
    options: { tasuj: true },
    autor: 'Basia',
  };
  const { questions, ...quiz } = loadAndSave(file);
  const { questions: _, ...original } = file;
  expect(quiz).toEqual(original);
  // The id is the one field expected to change, because saving gives the question a new one.
  expect(questions).toEqual([{ ...question, id: 'q_5_i' }]);
});

// The card is built with `photoGames` off, so photos and music can come back only from the loaded
// question.
test('edytor bez serwera nie gubi zdjęć, których nie pokazuje', () => {
  const photos = [{ url: '/uploads/p.webp', label: 'Basia' }];
  const [question] = loadAndSave(
    { questions: [{ type: 'WYBORCZY', photos, bgMusic: '/m.mp3' }] },
    false,
  ).questions;
  expect(question).toMatchObject({ type: 'WYBORCZY', photos, bgMusic: '/m.mp3' });
});

// Typed values and what they become. Time is cut to a whole number, so `12.7` gives 12, while
// text, an empty field or 0 falls back to the default of the kind; -5 is kept. One correct answer
// is written as a number, several as a sorted list, none as -1. For an estimation an empty maximum
// becomes 100 but a typed 0 stays 0. The vertical ship of size 2 in row 7 would need row 8,
// outside a board of 8, so it is dropped.
test.each<[string, Partial<Card>, object]>([
  ['QUIZ', { time: '12.7', correct: [] }, { time: 12, correct: -1 }],
  ['QUIZ', { time: 'zaraz', correct: [2] }, { time: 30, correct: 2 }],
  ['QUIZ', { time: '-5', correct: [3, 1] }, { time: -5, correct: [1, 3] }],
  ['LETTER', { time: '0', speedrun: true }, { time: 45, speedrun: false, correct: -1 }],
  ['HNC', { time: '' }, { time: 15, photos: [] }],
  ['VOTE', {}, { answers: ['Tak', 'Nie'], correct: -1 }],
  ['HOT_OR_NOT', { both: true, correct: [0] }, { answers: ['Opcja A', 'Opcja B'], correct: [0, 1] }],
  ['ESTIMATION', { correctValue: '', min: '-3.5', max: '' }, { correctValue: 0, min: -3.5, max: 100 }],
  ['ESTIMATION', { max: '0' }, { max: 0 }],
  ['WYBORCZY', { bgMusic: ' ', photos: [{ key: 'a', url: '', text: 'nikt' }] }, { bgMusic: '', photos: [] }],
  ['SHIPS', { ships: [{ row: 7, col: 0, size: 2, vertical: true }] }, { time: 0, boardSize: 8, ships: [] }],
])('karta %s z %o', (type, card, expected) => {
  // Compares only the fields named in the row, so the others may differ unnoticed.
  expect(write(type, card)).toMatchObject(expected);
});

test('nowy obrazek zabiera ze sobą wszystkie ślady starego', () => {
  const loaded = { ...picture, mediaSmall: '/uploads/stara.webp' };
  // The new picture has no thumbnail, so any small image left in the result would belong to the
  // old one.
  const media = { path: '/uploads/b.webp', small: '', preview: '' };
  const question = write('QUIZ', { media }, loaded);
  expect(question).toMatchObject({ media: media.path, image: media.path, imageSmall: '' });
  // `mediaSmall` has no place on the card and would otherwise be carried over from the file.
  expect(question.mediaSmall).toBeUndefined();
});

// Accepts a bare list as a quiz. The flag inside `options` may be any truthy value, but the
// top-level one must be exactly `true`, so 1 counts in the first place and not in the second.
// Entries that are not records are dropped from the list.
test.each([
  [[{ question: 'a' }], { disableTimePoints: false, thanksText: '' }],
  [{ questions: [], options: { disableTimePoints: 1 } }, { disableTimePoints: true }],
  [{ questions: [], disableTimePoints: 1 }, { disableTimePoints: false }],
  [5, { questions: [] }],
  [{ questions: [null, 'x', { question: 'a' }] }, { questions: [{ question: 'a' }] }],
])('czyta %o', (data, expected) => {
  expect(readQuiz(data)).toMatchObject(expected);
});

test('pusty ekran końcowy to jego brak, sam obrazek wystarcza', () => {
  // Spaces count as empty after trimming, and the empty `rest` has no end-screen fields that would
  // keep the screen alive.
  const form = { cards: [], disableTimePoints: false, thanksText: '  ', thanksImage: '', rest: {} };
  expect(writeQuiz(form, 0, () => 0).thanksScreen).toBeNull();
  const withPicture = writeQuiz({ ...form, thanksImage: ' /a.webp ' }, 0, () => 0);
  expect(withPicture.thanksScreen).toEqual({ text: null, image: '/a.webp' });
});
