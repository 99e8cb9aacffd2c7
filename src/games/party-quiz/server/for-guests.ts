/*
 * Defines the reduced copies of party events that guests receive in place of the full ones.
 * Host-only lists are withheld, while round data keeps its shape and loses whatever is still
 * hidden. The helpers return new objects or the untouched original, so the host's data is never
 * altered.
 */
import { type GuestCopies, notForGuests } from '../../../core/server/access/who-gets-what.ts';
import { veiledFleet } from '../../../ui/common/ships-board.ts';
import { COVERED } from '../../familiada/common/round.ts';
import type { PartyQuestion } from '../common/party-file.ts';
import type { PartyFamiliadaRound, PartyFastListRound, PartyShipsRound } from '../common/state.ts';

/**
 * Covered answers are swapped one for one, so the number and order of rows stay visible.
 */
const board = <Round extends Pick<PartyFamiliadaRound, 'answers'>>(round: Round): Round => ({
  ...round,
  answers: round.answers.map((answer) => (answer.revealed ? answer : { ...COVERED, revealed: false })),
});

const fastList = (round: PartyFastListRound) => (round.showAnswer ? round : { ...round, answer: '' });

const sea = (round: PartyShipsRound) =>
  round.showAll ? round : { ...round, ships: veiledFleet(round.ships, round.shots) };

/** Telewizor bez praw gospodarza dostaje z każdej rundy tyle, ile właśnie pokazuje. */
export const partyForGuests: GuestCopies = {
  party_golden_list: notForGuests,
  party_golden_updated: notForGuests,
  party_side_lists: notForGuests,
  party_familiada_round: board,
  // A null round passes through && unchanged. The side question is dropped whole, as it would
  // carry its answers along.
  party_state: ({ familiadaRound, fastListRound, shipsRound, ...state }) => ({
    ...state,
    familiadaRound: familiadaRound && board(familiadaRound),
    fastListRound: fastListRound && fastList(fastListRound),
    shipsRound: shipsRound && sea(shipsRound),
    sideQuestion: null,
  }),
  // Works on a shallow copy and replaces whole fields, leaving the full state intact for the host.
  update_state(full) {
    const { activeQuestion, partyFastList } = full;
    const state = { ...full };
    if (activeQuestion?.type === 'FAMILIADA' || activeQuestion?.type === 'FAST_LIST')
      state.activeQuestion = { ...activeQuestion, answers: [], fastListItems: [] } as PartyQuestion;
    if (partyFastList) state.partyFastList = fastList(partyFastList);
    return state;
  },
};
