/*
 * Checks how the panel's quiz list follows server messages. Each table row feeds one message to
 * followServer, then compares chosen fields and the indexes still listed, which show whether
 * played questions were remembered or forgotten. The last test sends messages to one panel through
 * applyGameState; their order counts there, because lostQuiz depends on what came before.
 */
import { expect, test } from 'vitest';
import { applyGameState } from './game-state.ts';
import { type GameState, newPanel } from './panel.ts';
import { followServer, listedQuestions, loadedQuiz, type QuizList, startedQuestion } from './quiz-list.ts';

/**
 * Random ids make two calls with equal texts differ in id, so a row can recognise the same quiz by
 * its texts but not by its ids.
 */
const questions = (...texts: string[]) =>
  texts.map((question) => ({ id: `${question}-${Math.random()}`, type: 'QUIZ', question }));
const wedding = loadedQuiz('wesele', questions('a', 'b', 'c', 'd'));
/**
 * Starts questions 0, 1 and 2 in turn, so 2 is current and the list is [2, 3]: the current
 * question stays although it was already asked.
 */
const third = [0, 1, 2].reduce(startedQuestion, wedding);

test.each<[string, QuizList, GameState, Partial<QuizList>, number[]]>([
  ['zagrane pytania znikają', third, {}, { activeQuestionIndex: 2 }, [2, 3]],
  [
    'te same pytania z nowymi numerami po resecie to ten sam quiz',
    third,
    { type: 'LOGIN', loadStamp: 2, questions: questions('a', 'b', 'c', 'd') },
    { name: 'wesele', currentQuestionIndex: 2 },
    [2, 3],
  ],
  [
    'inny panel wczytał ten sam quiz od nowa',
    third,
    { type: 'INTRO', loadStamp: 2, questions: questions('a', 'b', 'c', 'd') },
    { name: 'wesele', currentQuestionIndex: -1 },
    [0, 1, 2, 3],
  ],
  [
    'inny panel wczytał inny quiz tej samej długości',
    third,
    { type: 'INTRO', quizTitle: 'PIĄTEK', questions: questions('a', 'b', 'x', 'd') },
    { name: 'PIĄTEK', currentQuestionIndex: -1 },
    [0, 1, 2, 3],
  ],
  [
    'odświeżony panel trafia na trwające pytanie',
    loadedQuiz('', []),
    { type: 'GAME_STATS', activeQuestionIndex: 1, questions: questions('a', 'b', 'c') },
    { currentQuestionIndex: 1 },
    [0, 1, 2],
  ],
  [
    'po pytaniu Party wraca lista bez zagranych',
    followServer(third, { type: 'GAME', activeQuestionIndex: 0, questions: questions('party') }),
    { type: 'IDLE', quizTitle: 'WESELE', activeQuestionIndex: 2, questions: questions('a', 'b', 'c', 'd') },
    { name: 'wesele', currentQuestionIndex: 2 },
    [2, 3],
  ],
  ['serwer ruszył od nowa bez quizu', third, { type: 'IDLE', questions: [] }, { questions: [] }, []],
  ['po pełnym resecie przychodzą tylko trzy pola', third, { type: 'LOGIN' }, { name: 'wesele' }, [2, 3]],
])('%s', (_what, quiz, state, expected, listed) => {
  const after = followServer(quiz, state);
  // Only the named fields are compared, so a row states just what its message should change or
  // preserve.
  expect(after).toMatchObject(expected);
  expect(listedQuestions(after)).toEqual(listed);
});

test('o grze, która ruszyła od nowa, panel mówi po restarcie serwera, a nie po samym Party', () => {
  const panel = newPanel('rozgrywka');
  function lostAfter(loadStamp: number, ...texts: string[]) {
    applyGameState(panel, { type: 'IDLE', loadStamp, questions: questions(...texts) });
    return panel.lostQuiz;
  }
  lostAfter(1);
  lostAfter(1, 'party');
  // The party question came under the same loadStamp, so going back to an empty list loses
  // nothing.
  expect(lostAfter(1)).toBeNull();
  lostAfter(2, 'a', 'b');
  lostAfter(2, 'party');
  // The stamp moves from 2 to 3 with no questions, and the quiz reported as lost is a, b, not the
  // party question that was on last.
  expect(lostAfter(3)).toMatchObject({ questions: [{ question: 'a' }, { question: 'b' }] });
});
