/*
 * Checks when the automatic reveal comes once both answers are in, using fake timers moved by
 * hand.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { ask, freshState, joinTeam } from '../common/game.ts';
import { createAutoReveal } from './auto-reveal.ts';

afterEach(() => vi.useRealTimers());

function bothAnswer(teamOnline: boolean) {
  // Fake time must be on before maybeAuto, which reads the clock and starts the timer.
  vi.useFakeTimers();
  const game = freshState([]);
  const auto = createAutoReveal(game, () => teamOnline, vi.fn());
  joinTeam(game, 'x', 'Ciocie');
  ask(game, { id: 'a', type: 'kto', q: 'Kto?', cat: '', def: false });
  game.answers = { groom: 'bride', bride: 'bride' };
  auto.maybeAuto();
  const phaseAfter = (ms: number) => {
    vi.advanceTimersByTime(ms);
    return game.phase;
  };
  return { game, auto, phaseAfter };
}

test.each([
  [false, 1400],
  [true, 15_000],
])('drużyna w sieci: %s, odkrycie po %s ms', (online, ms) => {
  const { phaseAfter } = bothAnswer(online);
  // One millisecond before the limit the question is still open.
  expect([phaseAfter(ms - 1), phaseAfter(1)]).toEqual(['question', 'reveal']);
});

test('ostatni zakład skraca czekanie i daje punkt', () => {
  const { game, auto, phaseAfter } = bothAnswer(true);
  // The only team has now bet, so the wait drops from 15 s to 1400 ms. The couple agrees, which
  // makes 'same' worth a point.
  game.bets.t1 = 'same';
  auto.maybeAuto();
  expect(phaseAfter(1400)).toBe('reveal');
  expect(game.teams[0]?.score).toBe(1);
});

test('skasowana odpowiedź wstrzymuje odkrycie i zegar', () => {
  const { game, phaseAfter } = bothAnswer(true);
  game.answers.bride = null;
  // The timer still fires, but with an answer missing it just clears the deadline.
  expect([phaseAfter(60_000), game.asked, game.betDeadline]).toEqual(['question', 0, 0]);
});
