import type { ScreenMode } from '../../../core/common/views.ts';
import type { Connection } from '../../../ui/web/connection.ts';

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
    card.hidden = !(on && code && PH_MINI_MODES.includes(mode()));
    if (!card.hidden && picture.src !== code) picture.src = code;
  }

  async function follow(state: { showMiniQr?: boolean } | undefined) {
    if (!state) return;
    on = Boolean(state.showMiniQr);
    if (on && !code) code = (await ask<{ voteQr?: string }>('/api/party-hits/qr'))?.voteQr ?? '';
    syncPhCornerQr();
  }

  connection.on('party_hits_state', follow);
  void ask<{ showMiniQr?: boolean }>('/api/party-hits/status').then(follow);
  return { syncPhCornerQr };
}

/** Bez odpowiedzi róg zostaje pusty; następna zmiana głosowania spróbuje znowu. */
async function ask<T>(address: string): Promise<T | undefined> {
  try {
    const response = await fetch(address, { cache: 'no-store' });
    return response.ok ? await response.json() : undefined;
  } catch {
    return undefined;
  }
}
