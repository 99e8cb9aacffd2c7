/*
 * Checks the shared rules without a server: awarding points, applying board updates, automatic
 * points, normalising imported banks, parsing plain text and validating before a save. Most cases
 * are tables of input and expected result. The board test chains its states instead, so a later
 * expectation there depends on the earlier updates.
 */
import { expect, test } from 'vitest';
import { getAutoPoints } from './auto-points.ts';
import { normalizeFamiliadaImportArray, normalizeFamiliadaQuestionsList, shownQuestion } from './bank.ts';
import { validateBeforeSave } from './cards.ts';
import type { FamiliadaBoardUpdate } from './events.ts';
import { type BoardState, changed, NO_SCORES, type Team, withAward } from './round.ts';
import { parseTextFamiliada } from './text-import.ts';

// Each row lists awards in order and the final score. In the first, team 1 holds 60 when team 2 is
// given 30: the remembered 60 is taken away, not 30, so the result is 0:30 rather than 30:30.
test.each<[string, [Team, number][], string]>([
  [
    'przeniesienie zabiera zapamiętaną kwotę',
    [
      [1, 60],
      [2, 30],
    ],
    '0:30',
  ],
  [
    'ta sama drużyna cofa, choćby zerem',
    [
      [1, 40],
      [1, 0],
    ],
    '0:0',
  ],
  [
    'zero niczego nie przenosi',
    [
      [1, 40],
      [2, 0],
    ],
    '40:0',
  ],
  [
    'po cofnięciu przyznaje się od nowa',
    [
      [2, 30],
      [2, 30],
      [2, 90],
    ],
    '0:90',
  ],
])('%s', (_name, awards, result) => {
  const { t1, t2 } = awards.reduce((scores, [team, points]) => withAward(scores, team, points), NO_SCORES);
  expect(`${t1}:${t2}`).toBe(result);
});

test('tablica gościa poznaje odpowiedź, gdy ją zapala, a spóźnione i zdublowane zmiany niczego nie psują', () => {
  const names = { team1: 'A', team2: 'B' };
  // Folds the updates over the board from left to right, just as a client receiving them one after
  // another would.
  const apply = (board: BoardState, ...updates: FamiliadaBoardUpdate[]) => updates.reduce(changed, board);
  const covered = {
    question: 'Kto?',
    answers: [
      { text: '', points: 0 },
      { text: '', points: 0 },
    ],
  };
  const reveal = (index: number, text: string, points: number) =>
    ({ type: 'REVEAL', index, answer: { text, points }, ...names }) as const;
  // Starts from roundAwarded: true on purpose. NEW_ROUND has to clear it, or the reveal below
  // would add nothing to the pot and 30 would stay 0.
  const open = apply({ roundAwarded: true }, { type: 'NEW_ROUND', data: covered, ...names });
  const lit = apply(open, reveal(2, 'Wujek', 30), { type: 'ERROR', team: 1, count: 1, ...names });
  expect(lit.round).toMatchObject({ revealed: [2], pot: 30, marks: [{ team: 1, count: 1 }] });
  expect(lit.round?.question.answers).toEqual([
    { text: '', points: 0 },
    { text: 'Wujek', points: 30 },
  ]);

  // Row 2 is already lit, row 9 does not exist on a board of two answers, and team 1 already has
  // mark 1, so none of the three may change the round.
  const again = apply(lit, reveal(2, 'Wujek', 30), reveal(9, 'Nikt', 5), {
    type: 'ERROR',
    team: 1,
    count: 1,
    ...names,
  });
  // toBe compares identity: an update without effect must hand back the very same round object,
  // even though REVEAL first builds a copy with the answer filled in.
  expect(again.round).toBe(lit.round);
  // Once points are awarded, row 1 is still revealed, after row 2, but its 40 stays out of the
  // pot.
  expect(apply({ ...lit, roundAwarded: true }, reveal(1, 'Ciocia', 40)).round).toMatchObject({
    revealed: [2, 1],
    pot: 30,
  });
  // With no open round a reveal is ignored; it must not create one.
  expect(apply({ roundAwarded: false }, reveal(1, 'Ciocia', 40)).round).toBeUndefined();
});

// The lists for 11 and 13 answers both sum to 100. The one for 13 has just twelve entries, so
// callers need their own value for the thirteenth row.
test.each([
  [0, []],
  [1, [100]],
  [11, [23, 18, 15, 12, 10, 8, 5, 4, 3, 1, 1]],
  [13, [22, 18, 15, 12, 10, 8, 5, 4, 3, 1, 1, 1]],
])('punkty poza tabelą dla %i odpowiedzi', (count, points) => {
  expect(getAutoPoints(count)).toEqual(points);
});

test('bank z błędami daje się pokazać, a wiersze zostają na swoich miejscach', () => {
  const answers = [
    { text: ' a ', points: 12.9 },
    null,
    'sam tekst',
    { text: 'b', points: '15' },
    { text: 'c', points: -3 },
  ];
  // Faulty entries become empty or zero rows instead of being dropped, because row numbers are
  // positions: without the null row, 'b' would move from row 4 to row 3.
  const [stored] = normalizeFamiliadaImportArray({ items: [{ question: ' Co? ', answers }] });
  expect(shownQuestion(stored).answers.map(({ text, points }) => `${text}=${points}`)).toEqual([
    'a=12',
    '=0',
    'sam tekst=0',
    'b=15',
    'c=0',
  ]);
  // The first three of the 25 questions have no answers. They must be dropped before the limit of
  // 20 is applied, which leaves 3 to 22; cutting first would leave 17 questions.
  const many = Array.from({ length: 25 }, (_, place) => ({
    question: `${place}`,
    answers: place < 3 ? [] : ['x'],
  }));
  expect(normalizeFamiliadaQuestionsList(many).map(({ question }) => Number(question))).toEqual(
    [...Array(20).keys()].map((place) => place + 3),
  );
});

// Unpriced answers take the automatic value of their own place: with four answers, 'szary' in
// second place gets 30 and 'róż' in fourth gets 10, whatever the priced rows hold.
test.each([
  [
    'wstęp\nPytanie 1: Kolor\n- biało-czerwony - 50\n• szary\n3. złoty — 7\nróż',
    ['Kolor: biało-czerwony 50, szary 30, złoty 7, róż 10'],
  ],
  ['Kto?\nA może ja?\nGdzie?\ntu', ['Kto?: A może ja? 100', 'Gdzie?: tu 100']],
  ['1. Raz\n2. Dwa', ['Raz:  40', 'Dwa:  40']],
  ['nic tu nie ma', []],
])('pytania z tekstu: %j', (text, wanted) => {
  const told = parseTextFamiliada(text).map(
    ({ question, answers }) =>
      `${question}: ${answers.map((answer) => `${answer.text} ${answer.points}`).join(', ')}`,
  );
  expect(told).toEqual(wanted);
});

// Errors come in question order. A blank question without answers reports both faults, '7.9'
// passes, while '-5' and an empty points field are each invalid.
test('zapis zatrzymują braki, a ułamek punktu nie', () => {
  const answers = [
    { text: '', points: '7.9' },
    { text: 'a', points: '-5' },
    { text: 'b', points: '' },
  ];
  const errors = validateBeforeSave([
    { question: ' ', answers: [] },
    { question: 'Co?', answers },
  ]);
  expect(errors.map(({ type }) => type)).toEqual([
    'empty_question',
    'no_answers',
    'empty_answer',
    'invalid_points',
    'invalid_points',
  ]);
});
