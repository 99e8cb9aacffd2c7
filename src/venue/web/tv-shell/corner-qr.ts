/*
 * Shows or hides the small voting code in the corner of the TV. Vote state arrives as pushed
 * messages and as a status request on connecting, and both go through `follow`. The caller has to
 * call syncPhCornerQr when the view changes, because `mode` is only read there.
 */
import type { ScreenMode } from '../../../core/common/views.ts';
import type { PartyHitsShellState } from '../../../music/common/vote/state.ts';
import type { Connection } from '../../../ui/web/connection.ts';
import { followCode } from '../../../ui/web/linked-code.ts';
import { getJson } from '../../../ui/web/requests.ts';

const PH_MINI_MODES: readonly ScreenMode[] = ['prezentacja', 'guest-photos', 'booth-live'];

export interface CornerQr {
  syncPhCornerQr(): void;
}

/** Mały kod głosowania na przebój: w rogu widoków, na które sala tylko patrzy. */
export function showCornerQr(connection: Connection, card: HTMLElement, mode: () => ScreenMode): CornerQr {
  const picture = card.querySelector('img') as HTMLImageElement;
  let on = false;
  let code = '';

  function syncPhCornerQr() {
    // All three must hold: voting wants the code, a picture has arrived, and the view is listed.
    card.hidden = !(on && code && PH_MINI_MODES.includes(mode()));
    if (!card.hidden && picture.src !== code) picture.src = code;
  }

  const followVoteUrl = followCode('/api/party-hits/qr', 'voteQr', (fresh) => {
    code = fresh;
    syncPhCornerQr();
  });

  function follow({ showMiniQr, voteUrl }: Partial<PartyHitsShellState>) {
    on = Boolean(showMiniQr);
    // The address is followed only while the code is wanted; a missing `showMiniQr` counts as off.
    if (on) followVoteUrl(voteUrl);
    syncPhCornerQr();
  }

  // Bez odpowiedzi róg zostaje, jaki był, do następnej zmiany głosowania.
  const ask = () => getJson<PartyHitsShellState>('/api/party-hits/status').then(follow, console.warn);
  connection.on('party_hits_state', follow);
  connection.onConnect(ask);
  return { syncPhCornerQr };
}
