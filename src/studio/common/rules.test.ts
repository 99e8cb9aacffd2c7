import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { listOf, readRecord, recordsOf } from '../../core/common/read.ts';
import { validateQuizData } from '../../games/quiz/common/quiz-check.ts';
import { requestedImageText } from './image-prompt.ts';
import { watchEdits, withPoints } from './merge.ts';
import { setPicture } from './pictures.ts';
import { rtfToPlain, xmlToPlain } from './plain-text.ts';
import { type Question, rearrangeAnswers } from './questions.ts';
import { quoteJob, withWantedCount } from './quote.ts';
import { extractJson, finishImport, sanitizeMilionerzy } from './reply.ts';
import { goldenCopyOf, saveCopyOf } from './save-copy.ts';
import { validateStudioQuestions } from './validation.ts';

const finish = (reply: unknown, asked: Parameters<typeof finishImport>[1]) =>
  finishImport({ model: 'AI', text: JSON.stringify(reply) }, asked);

test.each([
  ['prompt', 0, 0, 1],
  ['prompt', 40_000, 0, 1],
  ['prompt', 40_001, 0, 2],
  ['prompt', 120_000, 0, 3],
  ['prompt', 120_001, 0, 0],
  ['prompt', 0, 21, 2],
  ['test', 300_000, 0, 8],
  ['test', 1_000_000, 0, 20],
  ['image', 1_000_000, 0, 1],
] as const)('%s: %i znaków i %i pytań kosztuje %i', (kind, chars, count, cost) => {
  const questions = count ? Array(count).fill({}) : undefined;
  expect(quoteJob({ kind, sourceText: 'x'.repeat(chars), questions })).toMatchObject({ ok: cost > 0, cost });
});

test('zamówiona pula podnosi cenę', () => {
  const costs = ['100', '999', 'dużo'].map((count) => withWantedCount({ ok: true, cost: 2 }, count).cost);
  expect(costs).toEqual([5, 10, 2]);
});

test.each([
  ['Proszę [1]:\n```JSON\n{"a":1}\n```\n```json\n{"a":2}\n```', { a: 1 }],
  ['Oto {"a":"smutek :[ i \\" }"} koniec', { a: 'smutek :[ i " }' }],
  ['[{"a":1}]', [{ a: 1 }]],
  ['{"questions":[{"a":1}', undefined],
  ['Niestety nie umiem.', undefined],
])('JSON z odpowiedzi %j', (reply, value) => {
  expect(extractJson(reply)).toEqual(value);
});

test('pierwszy import odrzuca typy układane ręcznie', () => {
  const reply = [{ type: 'ships' }, { type: 'OPEN' }, 'proza', { type: 'HNC' }];
  expect(finish(reply, { mode: 'party', kind: 'first', currentQuestions: [] })).toMatchObject({
    questions: [{ type: 'OPEN' }],
    quizMeta: { disableTimePoints: true },
    notes: { suggestions: [expect.stringContaining('Typy SHIPS, HNC dodaj')] },
  });
});

test('po poprawce na czacie obrazki zostają przy swoich pytaniach', () => {
  const currentQuestions = [
    { question: 'A', media: 'a' },
    { id: 'b', question: 'B', media: 'b' },
    { question: 'C', media: 'c' },
  ];
  const pictures = (...questions: object[]) =>
    finish({ questions }, { mode: 'quiz', kind: 'refine', currentQuestions }).questions.map(
      ({ media }) => media,
    );
  expect(pictures({ id: 'b', question: 'Krócej' }, { question: 'C', media: '' })).toEqual(['b', 'c']);
  expect(pictures({ question: 'Nowe' }, { question: 'C' })).toEqual([undefined, 'c']);
  expect(pictures({ question: 'Inaczej' }, { question: 'C' }, { question: 'B' })).toEqual(['a', 'c', 'b']);
  expect(() => pictures()).toThrow('Otwarty zestaw zostaje');
});

test('korekta nie zmienia budowy zestawu', () => {
  const song = { id: 's', type: 'MUSIC', question: 'zolty', audio: 'a.mp3', correct: 2, level: 3 };
  const reply = {
    questions: [
      { id: 's', type: 'QUIZ', question: 'żółty', audio: '', level: 9 },
      {},
      { question: 'Nadmiar' },
    ],
  };
  const asked = { kind: 'test' as const, currentQuestions: [song, { question: 'Drugie' }] };
  expect(finish(reply, { ...asked, mode: 'quiz' }).questions).toMatchObject([
    { type: 'MUSIC', question: 'żółty', audio: 'a.mp3', correct: 2 },
    { question: 'Drugie' },
  ]);
  expect(finish(reply, { ...asked, mode: 'milionerzy' }).questions[0]).toMatchObject({
    correct: 2,
    level: 3,
  });
});

test('korekta bez jednego pytania niczego nie przesuwa', () => {
  const song = { question: 'Co to gra?', correct: 0 };
  const currentQuestions = [
    { id: 'a', question: 'Piersze', answers: ['x'], correct: 3 },
    { ...song, answers: ['Walc', 'Rock'] },
    { ...song, answers: ['Polka', 'Blues'] },
    { question: 'Trzecie', answers: ['jaz'], correct: 1 },
    { question: 'Ostanie', answers: ['y'], correct: 2 },
  ];
  const questions = [
    { ...song, answers: ['Polka', 'Blues'] },
    { question: 'Trzecie', answers: ['Jazz'], correct: 1 },
    { question: 'Ostatnie', answers: ['Y'], correct: 2 },
    { id: 'a', question: 'Pierwsze', answers: ['X'], correct: 3 },
  ];
  for (const mode of ['quiz', 'milionerzy'] as const) {
    const reply = { questions, notes: { language: ['Piersze → Pierwsze'] } };
    const reviewed = finish(reply, { mode, kind: 'test', currentQuestions });
    expect(
      reviewed.questions.map(({ question, answers, correct }) => [question, listOf(answers)[0], correct]),
    ).toEqual([
      ['Pierwsze', 'X', 3],
      ['Co to gra?', 'Walc', 0],
      ['Co to gra?', 'Polka', 0],
      ['Trzecie', 'Jazz', 1],
      ['Ostatnie', 'Y', 2],
    ]);
    expect(reviewed.notes.ambiguities).toEqual([expect.stringContaining('było 5, a z AI wróciło 4.')]);
  }
});

test('korekta w innej kolejności wraca na swoje miejsca po numerach', () => {
  const currentQuestions = [1, 2, 3, 4].map((id) => ({ id, question: `Pytanie ${id}`, correct: id - 1 }));
  const questions = ['4', 'obcy', '3', '1'].map((id) => ({ id, question: `Poprawione ${id}` }));
  const reviewed = finish({ questions }, { mode: 'milionerzy', kind: 'test', currentQuestions }).questions;
  expect(reviewed.map(({ question, correct }) => [question, correct])).toEqual([
    ['Poprawione 1', 0],
    ['Poprawione obcy', 1],
    ['Poprawione 3', 2],
    ['Poprawione 4', 3],
  ]);
});

test('korekta nie opróżnia tego, co model pominął albo oddał puste', () => {
  const own = { answers: ['a', 'b', 'c', 'd'], explanation: 'Ciekawostka', category: 'Para' };
  const currentQuestions = [{ ...own, question: 'Kot' }];
  for (const left of [{}, { answers: [], explanation: '', category: null }]) {
    const given = [{ ...left, question: 'Kto?' }];
    const { questions } = finish(given, { mode: 'milionerzy', kind: 'test', currentQuestions });
    expect(questions).toMatchObject([{ ...own, question: 'Kto?' }]);
  }
});

test('korekta zostawia ankiecie punkty, gdy odpowiedzi wróciły jako same teksty', () => {
  const survey = { answers: [{ text: 'ptak', points: 70 }] };
  expect(withPoints(survey, { answers: ['Ptak'] })).toEqual({ answers: [{ text: 'Ptak', points: 70 }] });
  const misspelt = { answers: [...survey.answers, { text: 'ptaak', points: 5 }] };
  expect(withPoints(misspelt, { answers: ['ptak', 'ptak'] })).toMatchObject({
    answers: [{ points: 70 }, { points: 5 }],
  });
});

test('po poprawce na czacie odpowiedzi ankiety mają swoje punkty', () => {
  const scored = (text: string, points: number) => ({ text, points });
  const answers = [scored('ptak', 70), scored('samolot', 20), scored('latawiec', 10)];
  const currentQuestions = [{ question: 'Q', answers }];
  const answersTo = (...given: unknown[]) =>
    finish([{ question: 'Q', answers: given }], { mode: 'familiada', kind: 'refine', currentQuestions })
      .questions[0]?.answers;
  expect(answersTo('Samolot', 'Ptak', 'Latawce', 'Balon')).toEqual([
    scored('Samolot', 20),
    scored('Ptak', 70),
    scored('Latawce', 10),
    'Balon',
  ]);
  expect(answersTo(scored('Samolot', 60), 'ptak')).toEqual([scored('Samolot', 60), scored('ptak', 70)]);
});

const CITIES = ['Kraków', 'B) Łeba', 'Hel', 'Ustka'];
test.each([
  ['c', CITIES, 2],
  ['2', CITIES, 2],
  ['łeba', CITIES, 1],
  ['C) Hel', CITIES, 2],
  ['2001', ['1998', '2001'], 1],
  ['4', CITIES, undefined],
  ['2', ['1', '2', '3', '4'], undefined],
  [2, ['1', '2', '3', '4'], 2],
  [[0, 2], CITIES, [0, 2]],
  ['1410', [], '1410'],
])('dobra odpowiedź %j z %j ma numer %j', (correct, answers, place) => {
  const reply = { questions: [{ question: 'Q', answers, correct }] };
  const placed = (mode: 'quiz' | 'milionerzy') =>
    finish(reply, { mode, kind: 'first', currentQuestions: [] }).questions[0]?.correct;
  expect(placed('quiz')).toEqual(place);
  if (typeof place === 'number') expect(placed('milionerzy')).toBe(place);
});

test('pytanie Milionerów ma zawsze cztery odpowiedzi i poziom z drabinki', () => {
  const given = {
    question: ' Q ',
    level: 15,
    correct: ' c',
    answers: ['A) x', { text: 'b. y' }, 'C.S. Lewis'],
  };
  expect(sanitizeMilionerzy([given, { question: ' ' }, null])).toMatchObject([
    { question: 'Q', level: 12, correct: 2, answers: ['x', 'y', 'C.S. Lewis', ''] },
  ]);
});

test.each([
  ['balony i napis „Sto lat”', 'Sto lat'],
  ['tort, napis: Witamy  gości.', 'Witamy gości'],
  ['z napisem o treści Basia i Tomek', 'Basia i Tomek'],
  ['bez napisu „Sto lat”', ''],
  ['okno napis Hej', 'Hej'],
  ['w stylu „retro”', ''],
])('napis z dopisku %j', (note, text) => {
  expect(requestedImageText(note)).toBe(text);
});

test('tekst z XML i RTF', () => {
  expect(xmlToPlain('<w:p>a<w:tab/>&amp;lt; &#x17C;</w:p><w:p>b<w:br/>c</w:p>')).toBe('a\t&lt; ż\nb\nc');
  expect(rtfToPlain("{\\rtf1{\\fonttbl Arial;}\\'b3\\u243?d\\u378\\'3f\\par \\{x\\}}")).toBe('łódź\n{x}');
  expect(rtfToPlain("{\\rtf1\\ansicpg1252 caf\\'e9 \\'a3}")).toBe('café £');
  expect(rtfToPlain('{\\rtf1 Stolica?\\\nWarszawa\\\r\nKrak\nów}')).toBe('Stolica?\nWarszawa\nKraków');
});

test.each([
  [[1, 2], 1],
  [[0, 1], -1],
  [[2, 1, 0], 0],
])('po ułożeniu odpowiedzi %j dobra ma numer %i', (order, correct) => {
  const question = { answers: ['a', 'b', 'dobra'], correct: 2 };
  rearrangeAnswers(question, 'quiz', order);
  expect(question.correct).toBe(correct);
});

test('nowy obrazek nie zostawia telefonom starej miniatury', () => {
  const question: Question = { image: 'stary', imageSmall: 'stara' };
  setPicture(question, 'media', { path: 'nowy', small: '' });
  expect(JSON.stringify(question)).not.toContain('star');
});

test.each([
  ['quiz', { type: 'LETTER', time: 0, speedrun: true }, { time: 45, speedrun: false }],
  ['quiz', { type: 'abcd', speedrun: 1, _ai: {} }, { time: 30, speedrun: true }],
  [
    'quiz',
    { type: 'WYBORCZY', photos: [{ url: 'u', desc: 'd' }, {}] },
    { photos: [{ url: 'u', label: 'd' }] },
  ],
  ['party', { type: 'QUIZ', media: 'm', points: 0 }, { time: 0, image: 'm' }],
] as const)('kopia do zapisu w trybie %s: %j', (mode, question, saved) => {
  expect(saveCopyOf(question, mode)).toMatchObject(saved);
  for (const field of ['_ai', 'points']) expect(saveCopyOf(question, mode)).not.toHaveProperty(field);
});

test.each([
  [{ answers: [{ text: 'Ser', points: 70 }] }, { type: 'FAMILIADA', answers: [{ text: 'Ser', points: 70 }] }],
  [
    { answers: ['Ser', 'Sos'], correct: 1 },
    { answers: ['Ser', 'Sos'], correct: 1 },
  ],
  [
    { type: 'VOTE', answers: ['Tak', 'Nie'] },
    { type: 'VOTE', answers: ['Tak', 'Nie'] },
  ],
])('z banku i złotej listy wchodzi do Party %j', (question, added) => {
  expect(goldenCopyOf(question, 'party')).toMatchObject(added);
});

test.each([
  [{ type: 'VOTE', answers: ['Tak'] }, ['Ankieta wymaga dwóch odpowiedzi (A/B).', 'Odpowiedź B jest pusta.']],
  [{ type: 'ESTIMATION', min: 10, max: '10 km' }, ['Min musi być mniejsze od Max.']],
  [{ type: 'ESTIMATION', min: '', max: 1, correctValue: 5 }, []],
  [{ type: 'HNC', photos: Array(6) }, ['Champion wymaga dokładnie 4, 8 albo 16 zdjęć (jest: 6).']],
  [{ answers: [] }, []],
])('uwagi do %j', (question, messages) => {
  const { errors, warnings } = validateStudioQuestions([{ question: 'Q', ...question }]);
  expect([...errors, ...warnings].map(({ message }) => message)).toEqual(messages);
});

function examplesIn(file: string) {
  const blocks = readFileSync(`public/${file}`, 'utf8').match(/```json[\s\S]*?```/g) ?? [];
  const questions = blocks
    .map(extractJson)
    .flatMap((example) => listOf(readRecord(example)?.questions ?? [example]));
  expect(questions.length).toBeGreaterThan(1);
  expect(recordsOf(questions)).toEqual(questions);
  return recordsOf(questions);
}

test('przykłady z instrukcji przechodzą nasze sprawdzenia', () => {
  const quiz = examplesIn('QUIZ_LLM_INSTRUKCJA.md');
  expect([...validateStudioQuestions(quiz).errors, ...validateQuizData({ questions: quiz }).errors]).toEqual(
    [],
  );
  const ladder = examplesIn('milionerzy/MILIONERZY_STUDIO_AI.md');
  expect(sanitizeMilionerzy(ladder)).toEqual(ladder);
});

test('poprawka z czatu nie cofa tego, co gospodarz zrobił, czekając na nią', () => {
  const [typed, untouched, removed] = [{ question: 'a' }, { question: 'b' }, { question: 'c' }];
  const withEditsKept = watchEdits([typed, untouched, removed]);
  typed.question = 'moje';
  const given = ['A?', 'B?', 'C?'].map((question) => ({ question }));
  const kept = withEditsKept([typed, untouched, { question: 'nowe' }], given);
  expect(kept.map(({ question }) => question)).toEqual(['moje', 'B?', 'nowe']);
});
