/*
 * Turns leaderboard and podium states into what the phone reveals, step by step. `follow` compares
 * the state before with the new one and hands it to the ranking or the podium part. The ranking
 * part remembers the last revealed places and the last scheduled list, so it can count how far
 * each player moved and ignore a repeated list.
 */
import type { LeaderboardEntry } from '../../common/state.ts';
import type { Phone, QuizState } from './phone.ts';

/** Ranking na telefonach czeka, aż odsłoni go telewizor. */
const REVEAL_MS = 3000;

/** Kroki finału, które dzieją się raz: odsłonięcie rankingu i kolejnych miejsc podium. */
export function createFinale(me: Phone) {
  let places = new Map<string, number>();
  let scheduled = '';

  function followRanking(entered: boolean, list: readonly LeaderboardEntry[]) {
    const mine = list.find(({ nick }) => nick === me.playerNick);
    if (mine) me.playerScore = me.newScore = mine.score;
    const content = JSON.stringify(list);
    // Entering the leaderboard always hides the old ranking and schedules a new one; later states
    // do so only when the list has changed.
    if (entered) me.ranking = undefined;
    else if (content === scheduled) return;
    scheduled = content;
    setTimeout(() => {
      // `rise` is the old place minus the new one: from index 3 to index 1 gives 2. A nick without
      // an earlier place gets 0.
      me.ranking = list.map((entry, place) => ({
        ...entry,
        rise: (places.get(entry.nick) ?? place) - place,
      }));
      places = new Map(list.map(({ nick }, place) => [nick, place]));
      me.redraw();
    }, REVEAL_MS);
  }

  function followPodium({ podiumStep: step = 0, teamBattleMode, winners = [] }: QuizState) {
    const { revealed, waiting } = me.podium;
    if (step === 0) {
      me.podium = { revealed: [], waiting: true };
      return;
    }
    // In a team battle step 1 reveals places 1 and 2 together.
    const shown = !teamBattleMode ? [step] : step === 1 ? [1, 2] : step === 2 ? [2] : [];
    me.podium = {
      revealed: [...new Set([...revealed, ...shown])],
      waiting: waiting && teamBattleMode === true && step === 1,
    };
    const mine = winners.find((winner) => 'nick' in winner && winner.nick === me.playerNick);
    if (mine && !teamBattleMode) me.playerScore = me.newScore = mine.score;
  }

  return {
    follow(before: QuizState, state: QuizState) {
      if (state.type === 'PODIUM') followPodium(state);
      if (state.type === 'LEADERBOARD' && !state.teamBattleMode) {
        followRanking(before.type !== 'LEADERBOARD', state.leaderboard ?? []);
      }
    },
  };
}
