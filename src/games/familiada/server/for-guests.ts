/*
 * Rewrites Familiada messages for recipients without host rights. Bank updates are withheld, a
 * round picture is covered except for its revealed answers, and a new round goes out covered; a
 * later `REVEAL` then carries the one answer it uncovers. Other board updates pass unchanged.
 */
import { type GuestCopies, notForGuests } from '../../../core/server/access/who-gets-what.ts';
import { shownQuestion } from '../common/bank.ts';
import { withCovered } from '../common/round.ts';
import type { FamiliadaGame } from './game.ts';

/** Tablica bez praw gospodarza poznaje każdą odpowiedź dopiero wtedy, gdy ma ją zapalić. */
export const familiadaForGuests = (game: FamiliadaGame): GuestCopies => ({
  familiada_data_updated: notForGuests,
  familiada_golden_updated: notForGuests,
  familiada_round(picture) {
    if (picture.shows !== 'round') return picture;
    const { round } = picture;
    return { ...picture, round: { ...round, question: withCovered(round.question, round.revealed) } };
  },
  board_update(update) {
    if (update.type === 'NEW_ROUND') return { ...update, data: withCovered(shownQuestion(update.data)) };
    const picture = game.picture();
    if (update.type !== 'REVEAL' || picture?.shows !== 'round') return update;
    // Rows count from 1 and the array from 0, so `index` 3 picks `answers[2]`.
    return { ...update, answer: picture.round.question.answers[update.index - 1] };
  },
});
