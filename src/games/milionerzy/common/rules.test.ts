/*
 * Checks the quiz rules from reading a question set to formatting the money. The central test
 * plays one string of answers through both the solo and the tablet engine and expects the same
 * prize from each. The others cover rejected questions, drawing from a pool, lifelines, answer
 * times with the ranking, and amounts in words or digits. The solo engine returns new states while
 * the tablet engine changes its game in place, so the tests drive the two differently.
 */
import { expect, test } from 'vitest';
import { question, rightAt, twelve, wrongAt } from '../../../../test/milionerzy.ts';
import type { WrongMode } from './ladder.ts';
import { audienceVotes, milionerzyGenerateAudienceVotes, phoneHint } from './lifelines.ts';
import { formatMoney } from './money.ts';
import * as multi from './multi.ts';
import { milionerzyDrawFromPool, normalizeMilionerzySet, storedForm } from './set.ts';
import * as solo from './solo.ts';
import { getMilionerzyPublicState } from './solo-view.ts';

/**
 * By default each call starts with nothing used. Passing the same `used` set makes several calls
 * behave like consecutive games.
 */
const normalize = (raw: unknown, used = new Set<string>()) =>
  normalizeMilionerzySet(raw, (pool) => milionerzyDrawFromPool(pool, used));
const SET = normalize({ questions: twelve() });

// Each row breaks one question in a different way. Index 4 is just past the last answer, and the
// blank answer is trimmed away, which leaves three.
test.each([
  [{ correct: null }],
  [{ correct: '' }],
  [{ correct: true }],
  [{ correct: 4 }],
  [{ answers: ['a', 'b', 'c', ' '] }],
  [{ question: ' ' }],
])('pytanie z %j wypada z zestawu', (fault) => {
  const questions = [...twelve().slice(1), { ...question(1), ...fault }];
  expect(() => normalize({ questions })).toThrow('Zestaw musi mieć dokładnie 12 pytań (jest 11)');
});

// Two questions per level make 24 in all, so two draws of 12 must use up the pool without a
// repeat.
test('pula daje każde pytanie raz na obieg i wraca z pliku jako pula', () => {
  const used = new Set<string>();
  const pool = normalize({ description: 'opis', questions: [...twelve('A'), ...twelve('B')] }, used);
  // Going through `storedForm` and JSON checks that the saved whole pool is read back as a pool
  // and not as a ready game.
  const again = normalize(JSON.stringify(storedForm(pool)), used);
  expect(again).toMatchObject({ description: 'opis', pool: pool.pool });
  expect(new Set([...pool.questions, ...again.questions].map(({ id }) => id)).size).toBe(24);
  // All 24 ids are used by now, so this third draw only works if each level starts its round
  // again.
  expect(normalize(pool, used).questions.map(({ level }) => level)).toEqual(
    SET.questions.map(({ level }) => level),
  );
  // Four questions would normally be a short plain set. The mode makes them a pool, and level 5 is
  // the first one without a question.
  expect(() => normalize({ mode: 'pool', questions: twelve().slice(0, 4) })).toThrow('na poziom 5');
});

/** `answers`: plus to dobra odpowiedź, minus zła. */
const GAMES: [WrongMode, string, number, string, string][] = [
  ['end', '+-', 0, 'gameover', 'out'],
  ['end', '++-', 1000, 'gameover', 'out'],
  ['end', '++++++-', 1000, 'gameover', 'out'],
  ['end', '+++++++-', 40_000, 'gameover', 'out'],
  ['end', '++++++++++++', 1_000_000, 'victory', 'millionaire'],
  ['stay', '++++-+', 10_000, 'question', 'playing'],
  ['stay', '+-+++++++++-', 250_000, 'gameover', 'finished'],
  ['safe', '++++++++-+', 75_000, 'question', 'playing'],
  ['safe', '+++-+', 2000, 'question', 'playing'],
  ['safe', '+-+', 500, 'question', 'playing'],
];
const picks = (answers: string) =>
  [...answers].map((sign, index) => (sign === '+' ? rightAt : wrongAt)(index + 1));

test.each(GAMES)(
  'reguła %s, odpowiedzi %s: %i zł na fotelu i na tablecie',
  (rule, answers, prize, phase, status) => {
    let state = solo.showQuestion(solo.start(solo.load(SET, ''), '')) as solo.SoloState;
    const game = multi.newGame('lobby');
    const player = multi.newPlayer({ id: 'a', name: 'Ala' });
    game.players.push(player);
    multi.start(game, SET);
    multi.showQuestion(game);
    for (const index of picks(answers)) {
      // A refused command returns undefined, so the last valid state is kept. After a game over,
      // `nextQuestion` is refused and the final phase remains to be checked.
      state = solo.pickAnswer(state, index) ?? state;
      state = solo.milionerzyDoConfirmReveal(state, rule) ?? state;
      state = solo.nextQuestion(state, rule) ?? state;
      multi.showAnswers(game, 0);
      multi.pickAnswer(game, player, index, 0);
      // The only player has just answered, so this locks the question; `reveal` would refuse to
      // work without it.
      multi.lockIfAllPicked(game, () => true);
      multi.reveal(game, rule);
      multi.nextLevel(game);
    }
    // In '+-+++++++++-' under 'stay' there are ten right answers in twelve questions. Both engines
    // must give 250,000 and end the game without a win.
    expect(state).toMatchObject({ prize, phase });
    expect(player).toMatchObject({ prize, status });
  },
);

test('50:50 zabiera zły wybór, a nowa gra nie pamięta kół', () => {
  // Only the rung is moved to 6; `qNo` is still 1, so the first question is asked while the prize
  // is counted for rung 6.
  const asked: solo.SoloState = {
    ...solo.load(SET, ''),
    phase: 'confirm',
    currentLevel: 6,
    selectedAnswer: 0,
  };
  expect(solo.takeLifeline({ ...asked, phase: 'question' }, 'phone', 0, Math.random)).toBeUndefined();
  // A constant chance makes the hidden pair repeatable. It includes answer 0, which was picked, so
  // the pick must be cleared.
  const halved = solo.takeLifeline(asked, 'fiftyFifty', 0, () => 0.99) as solo.SoloState;
  expect(halved).toMatchObject({ hiddenAnswers: [0, 2], selectedAnswer: null });
  expect(solo.pickAnswer(halved, 2)).toBeUndefined();
  expect(solo.takeLifeline(halved, 'fiftyFifty', 0, Math.random)).toBeUndefined();

  // Walking away at rung 6 pays the 10,000 already won, and the public state must not give away
  // the answer or the explanation.
  const walked = getMilionerzyPublicState(solo.walkAway(halved) as solo.SoloState, 'end', 0);
  expect(walked).toMatchObject({ prize: 10_000, correctIndex: null, question: { explanation: '' } });
  // Uses a second lifeline so that `start` has a hint, a deadline and a used list to clear.
  const called = solo.takeLifeline(halved, 'phone', 0, Math.random) as solo.SoloState;
  expect(solo.start(called, '')).toMatchObject({ phoneHint: null, phoneUntil: 0, lifelinesUsed: [] });
});

test('głosy sumują się do stu, a usuniętych odpowiedzi nikt nie poleca', () => {
  for (let round = 0; round < 600; round++) {
    const asked = { correct: 1, hidden: round % 2 ? [0, 3] : [] };
    // Runs through question numbers 2 to 12 as the rounds go on, while odd rounds also hide two
    // answers.
    const number = (round % 11) + 2;
    for (const votes of [
      audienceVotes(asked, number, Math.random),
      milionerzyGenerateAudienceVotes(asked, Math.random),
    ]) {
      expect(votes.reduce((sum, percent) => sum + percent)).toBe(100);
      expect(
        votes.every((percent, index) => (asked.hidden.includes(index) ? percent === 0 : percent >= 0)),
      ).toBe(true);
    }
    expect(asked.hidden).not.toContain(phoneHint(asked, number, Math.random).index);
  }
});

test('przy równej kwocie wyżej jest szybszy, a kto nie odpowiedział, odpada', () => {
  const game = multi.newGame('lobby');
  game.players = ['wolny', 'śpiący', 'szybki'].map((name) => multi.newPlayer({ id: name, name }));
  multi.start(game, SET);
  multi.showQuestion(game);
  multi.showAnswers(game, 1000);
  for (const player of game.players) {
    if (player.id !== 'śpiący')
      multi.pickAnswer(game, player, rightAt(1), player.id === 'wolny' ? 9000 : 2000);
  }
  // The sleeping player is awaited and has no answer, so the automatic lock must hold off. The
  // next line forces it.
  expect(multi.lockIfAllPicked(game, () => true)).toBe(false);
  multi.goLocked(game);
  // Obudził się, zanim sala poznała odpowiedź, ale już nie wybrał; innym czas liczy się raz.
  multi.reopenFor(game, (id) => id === 'śpiący');
  // Succeeds only if `reopenFor` brought the phase back to 'answers'. The expected 1000 and 8000
  // then show that the second lock did not double the times.
  expect(multi.goLocked(game)).toBe(true);
  multi.reveal(game, 'end');
  multi.finish(game);
  expect(multi.ranking(game).map(({ name, status, totalTime }) => [name, status, totalTime])).toEqual([
    ['szybki', 'walked', 1000],
    ['wolny', 'walked', 8000],
    ['śpiący', 'out', 0],
  ]);
});

// Only whole millions are put into words, so 1,500,000 stays in digits even in that style. The
// digit groups are joined by no-break spaces.
test.each([
  [1_000_000, 'words', '1 MILION zł'],
  [2_000_000, 'words', '2 MLN zł'],
  [1_500_000, 'words', '1\u00a0500\u00a0000 zł'],
  [1_000_000, 'digits', '1\u00a0000\u00a0000 zł'],
] as const)('%i (%s) to %s', (amount, style, text) => expect(formatMoney(amount, '', style)).toBe(text));
