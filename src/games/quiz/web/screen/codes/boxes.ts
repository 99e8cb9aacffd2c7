import type { JoinCodes, TvState } from '../scene.ts';
import type { JoinCode } from './join-codes.ts';

const ANY_NETWORK = 'Zeskanuj aby połączyć';
const TUNNEL_BOX = 'qr-box-tunnel';

/** Kody na ekranie powitalnym. Kod bez obrazu jeszcze nie przyszedł albo serwer go wycofał. */
export function introCodes(state: TvState, codes: JoinCodes): JoinCode[] {
  const tunnelShows = state.tunnelUrl && state.showTunnelQR !== false;
  return boxes(state, codes, codes.wifiName || ANY_NETWORK, !!tunnelShows);
}

/** Ekran „Dołącz do gry” pokazuje kod tunelu także wtedy, gdy powitalny go nie pokazuje. */
export function playersCodes(state: TvState, codes: JoinCodes): JoinCode[] {
  return boxes(state, codes, ANY_NETWORK, !!state.tunnelUrl);
}

function boxes(state: TvState, codes: JoinCodes, network: string, tunnelShows: boolean): JoinCode[] {
  const shown: JoinCode[] = [];
  if (state.hasWifi && codes.wifi)
    shown.push({ id: 'qr-box-wifi', title: 'SIEĆ Wi-Fi', image: codes.wifi, hint: network });
  if (state.showLocalGameQR && codes.local)
    shown.push({
      id: 'qr-box-local',
      title: 'GRA (Wi‑Fi)',
      image: codes.local,
      hint: 'Zeskanuj – sieć lokalna',
    });
  if (tunnelShows && codes.tunnel)
    shown.push({
      id: TUNNEL_BOX,
      title: 'GRA (LTE)',
      image: codes.tunnel,
      hint: 'Alternatywa – sieć komórkowa',
      instead: shown.length > 0,
    });
  // Numery mówią o kolejności, więc liczą tylko kody, które widać, a samotny nie ma żadnego.
  return shown.length > 1 ? shown.map((code, place) => ({ ...code, step: place + 1 })) : shown;
}

/** Adres do wpisania, gdy telefon nie ma skanera. Prowadzi tam, gdzie kod tunelu, więc znika razem z nim. */
export const shortAddress = ({ shortUrl }: TvState, shown: readonly JoinCode[]): string =>
  shortUrl && shown.some(({ id }) => id === TUNNEL_BOX) ? shortUrl.replace(/^https?:\/\//, '') : '';
