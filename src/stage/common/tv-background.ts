/*
 * Chooses what the TV shows behind the questions, from the party state and the quiz settings
 * alone. An active party decides everything through behindParty; otherwise the quiz background is
 * used if it is switched on and has a name. The result is a tagged union, so a screen can branch
 * on `kind`.
 */
import type { PartyStatePayload } from '../../games/party-quiz/common/state.ts';
import type { QuizBgViz } from '../../games/quiz/common/state.ts';

export type PartyBackground = Pick<
  PartyStatePayload,
  | 'active'
  | 'currentIndex'
  | 'finalScreenVisible'
  | 'activePartyQuestionType'
  | 'fastBgName'
  | 'fastBgDim'
  | 'bgVizEnabled'
  | 'bgVizPresetIndex'
  | 'bgVizOpacity'
>;

/** `dim` i `opacity` w procentach. */
export type TvBackground =
  | { kind: 'none' }
  | { kind: 'milkdrop'; presetIndex: number; opacity: number }
  | { kind: 'presentation'; game: 'quiz' | 'party'; name: string; dim: number };

const NONE: TvBackground = { kind: 'none' };

function behindParty(party: PartyBackground): TvBackground {
  // An index below 0 means no question is up, and the final screen also ends the asking, so in
  // both cases the FAMILIADA rule does not apply.
  const asking = !party.finalScreenVisible && party.currentIndex >= 0;
  // Tablica z żarówek świeci tylko na czarnym.
  if (asking && party.activePartyQuestionType === 'FAMILIADA') return NONE;
  const name = party.fastBgName.trim();
  // A named background comes before the visualisation, even when that is enabled. A name made only
  // of spaces counts as none.
  if (name) return { kind: 'presentation', game: 'party', name, dim: party.fastBgDim };
  if (!party.bgVizEnabled) return NONE;
  return { kind: 'milkdrop', presetIndex: party.bgVizPresetIndex, opacity: party.bgVizOpacity };
}

/** Co leży za pytaniami. Póki trwa Party Quiz, wybór z quizu się nie liczy. */
export function tvBackground(party: PartyBackground | undefined, quiz: QuizBgViz | undefined): TvBackground {
  if (party?.active) return behindParty(party);
  // The optional chain covers trim as well, so a missing quiz gives undefined and ends in NONE.
  const name = quiz?.name.trim();
  return quiz?.enabled && name
    ? { kind: 'presentation', game: 'quiz', name, dim: 100 - quiz.visibility }
    : NONE;
}
