import type { TvQrShow, WifiQr } from '../../common/joining.ts';
import type { TunnelClient } from './tunnel-client.ts';

/** Wszystko, co serwer pamięta o drodze gości do gry. Żyje do restartu. */
export interface JoinState {
  /** Publiczny adres tunelu, bez ścieżki; także wklejony ręcznie. */
  currentPinggyUrl: string | null;
  currentShortUrl: string | null;
  currentSessionCode: string | null;
  /** Działający klient tunelu; adres wklejony ręcznie go nie ma. */
  tunnelProcess: TunnelClient | null;

  /** Kody włączone przez gospodarza na telewizorze. */
  tvQr: TvQrShow;
  /** Przycisk LTE czeka na tunel. */
  tvQrTunnelStarting: boolean;
  showLocalGameQR: boolean;
  readonly hasWifi: boolean;
  readonly showTunnelQR: boolean;

  /** Sieć z ostatnio zrobionego kodu Wi-Fi. */
  currentWiFiSSID: string | null;
  /** Kod zapisanej sieci dla gości. */
  wifiGuestQr: WifiQr | null;

  /** Ten sam kod i te same przełączniki dla ekranów gier z tabletami; te gry też je ustawiają. */
  milionerzyWifi: WifiQr | null;
  milionerzyAccessShow: TvQrShow;

  /** Czy telefony pokazują kody do przekazania dalej; odpowiedź wstawia quiz. */
  phoneCodesWanted: () => boolean;
}

export function createJoinState(): JoinState {
  const state: JoinState = {
    currentPinggyUrl: null,
    currentShortUrl: null,
    currentSessionCode: null,
    tunnelProcess: null,
    tvQr: { wifi: false, local: false, tunnel: false },
    tvQrTunnelStarting: false,
    showLocalGameQR: false,
    get hasWifi() {
      return state.tvQr.wifi && state.wifiGuestQr !== null;
    },
    get showTunnelQR() {
      return state.tvQr.tunnel && !state.tvQrTunnelStarting;
    },
    currentWiFiSSID: null,
    wifiGuestQr: null,
    milionerzyWifi: null,
    milionerzyAccessShow: { wifi: false, local: false, tunnel: false },
    phoneCodesWanted: () => false,
  };
  return state;
}

/** Inne pokoje, które po zmianie wysyłają swoje wiadomości. */
export interface JoinListeners {
  /** Tablety i ekrany ich gier mają dostać nowe wejście do gry. */
  accessChanged(): void;
  /** Kody poszły do wszystkich; teraz kolej na stan quizu. */
  codesChanged(): void;
}
