/*
 * Checks how the phone's state follows the server's states, by calling `follow` and its helpers
 * directly with plain objects. `after` feeds a list of states through `follow` one by one, each
 * result being the start of the next, so a test can describe a whole sequence. Connection 'nowe'
 * is the phone under test, and 'stare' stands for its connection before the network broke.
 */
import { expect, test } from 'vitest';
import type { QuizQuestion } from '../../common/quiz-file.ts';
import { follow, runningClock, teamsAreGone } from './follow.ts';
import { type PhonePageState, type QuizState, startingState } from './phone.ts';

const letterQuestion: QuizQuestion = { id: 'l', type: 'LETTER', question: 'Zwierzę?' };
/**
 * Letters are keyed by connection id, so the same hand can be placed under the old or the new
 * connection.
 */
const letters = (playerLetters: Record<string, string[]>): QuizState => ({
  type: 'GAME',
  loadStamp: 1,
  activeQuestion: letterQuestion,
  letterGame: { questionId: 'l', letterCount: 1, gameStarted: true, playerLetters },
});

function after(
  states: QuizState[],
  start: Partial<PhonePageState> = {},
  connectionId = 'nowe',
): PhonePageState {
  // This phone has given no answer, so secrecy of the score plays no part in tests that use
  // `after`.
  const here = { connectionId, given: () => undefined };
  return states.reduce<PhonePageState>((me, next) => follow(me, next, here), {
    ...startingState(),
    ...start,
  });
}

test('po zerwanej sieci litery i wpisane słowo czekają, aż serwer pozna gracza na nowym połączeniu', () => {
  const draft = { question: '1 l', texts: ['kot'] };
  const back = { draft, letters: ['K'], known: false };
  // There is no `eliminatedMap` entry for 'nowe' yet, so the player is not known and the missing
  // letters must not wipe the old ones.
  expect(after([letters({ stare: ['K'] })], back)).toMatchObject({ letters: ['K'], draft });
  // A false entry is enough to make the player known. The letters are again K, so the typed word
  // survives.
  const known = { ...letters({ nowe: ['K'] }), eliminatedMap: { nowe: false } };
  expect(after([letters({ stare: ['K'] }), known], back)).toMatchObject({
    known: true,
    letters: ['K'],
    draft,
  });
  // Another letter was dealt, so the word typed for K is dropped.
  const dealtAgain = { ...letters({ nowe: ['P'] }), eliminatedMap: { nowe: false } };
  expect(after([dealtAgain], back)).toMatchObject({ letters: ['P'], draft: { texts: [] } });
});

test('stan bez własnego ekranu zostawia poprzedni, a wybór drużyny tylko temu, kto ją ma', () => {
  const game = letters({});
  // A GAME or GAME_STATS state without a question has nothing to draw, just like LOGIN, so the
  // very same earlier object must remain.
  for (const blank of [{ type: 'LOGIN' }, { type: 'GAME' }, { type: 'GAME_STATS' }] as QuizState[]) {
    expect(after([game, blank]).currentGameState).toBe(game);
  }
  const choosing: QuizState = { type: 'TEAM_SELECTION' };
  expect(after([game, choosing]).currentGameState).toBe(choosing);
  expect(after([game, choosing], { playerTeam: 'A' }).currentGameState).toBe(game);
});

test('wyeliminowany traci punkty, a zegar stoi w statkach i po pokazaniu odpowiedzi', () => {
  // `followScore` runs last and copies `newScore` into `playerScore`, so the 300 stays away only
  // because elimination zeroes both.
  const out = after([{ eliminatedMap: { nowe: true } }], { playerScore: 300, joining: true });
  expect(out).toMatchObject({ playerScore: 0, playerEliminated: true, joining: false });

  const running: QuizState = { ...letters({}), questionStartTime: 5, timeLeft: 12 };
  // The key joins the question and its start time, so a restart of the same question gives a new
  // key.
  expect(runningClock(running)).toEqual({ key: 'l 5', left: 12 });
  expect(runningClock({ ...running, showCorrect: true })).toBeUndefined();
  expect(runningClock({ ...running, activeQuestion: { ...letterQuestion, type: 'SHIPS' } })).toBeUndefined();
});

test('nowe punkty pokazują się dopiero z dobrą odpowiedzią, a po głosowaniu z wynikiem, także po odświeżeniu strony', () => {
  const answered = { connectionId: 'nowe', given: () => ({ index: 1 }) };
  const running: QuizState = { type: 'GAME', activeQuestion: { id: 'p', type: 'QUIZ', question: '' } };
  const me = { ...startingState(), playerScore: 100, newScore: 300 };
  const during = follow(me, running, answered);
  expect(during.playerScore).toBe(100);
  // With no earlier score on the phone, the 300 must stay hidden too, or it would betray that the
  // answer was right.
  expect(follow({ ...startingState(), newScore: 300 }, running, answered).playerScore).toBeUndefined();
  const votes: QuizState = { ...running, type: 'GAME_STATS', showStats: true };
  // Statistics alone do not release the points while the answer is still marked secret; without
  // that mark the 300 appears.
  expect(follow(during, { ...votes, answerIsSecret: true }, answered).playerScore).toBe(100);
  expect(follow(during, votes, answered).playerScore).toBe(300);
});

test('drużyna znika z telefonu tylko razem z nazwami drużyn', () => {
  // Team B is nameless throughout, so a single named team is enough to count as named.
  const teams = (name: string) => ({ A: { name, score: 0 }, B: { name: '', score: 0 } });
  const named = { teamBattleMode: true, teams: teams('Goście') };
  expect(teamsAreGone(named, { teamBattleMode: true, teams: teams('') })).toBe(true);
  expect(teamsAreGone(named, named)).toBe(false);
  // No names were there before, so nothing has vanished.
  expect(teamsAreGone({}, { teamBattleMode: true, teams: teams('') })).toBe(false);
});
