import type { Tv } from '../../../quiz/web/screen/scene.ts';
import '../../common/events.ts';
import { DEFAULT_PREFS } from '../../common/screen-prefs.ts';
import { buildPartyStatePayload, newPartyState, type PartyStatePayload } from '../../common/state.ts';

let last = buildPartyStatePayload(newPartyState(DEFAULT_PREFS), false, null);

/** Ostatni stan Party Quizu; sceny rysują z niego i ze stanu quizu. */
export const partyNow = (): PartyStatePayload => last;

export function applyPartyState(next: PartyStatePayload, tv: Tv): void {
  // Runda znika ze stanu chwilę przed tym, jak quiz zdejmie jej planszę.
  const kept = next.active ? last : next;
  // Wspólna ramka telewizora nie znika między quizem a Party, więc jej muzyka nie ucichłaby sama.
  if (next.active !== last.active) hush(tv);
  last = {
    ...next,
    familiadaRound: next.familiadaRound ?? kept.familiadaRound,
    shipsRound: next.shipsRound ?? kept.shipsRound,
  };
  document.body.classList.toggle('party-active', next.active);
  tv.redraw();
}

/** Plansza Party zaczyna się w ciszy. */
export function hush({ sound }: Tv): void {
  sound.stopAllAudio();
  sound.stopShipsBG();
}
