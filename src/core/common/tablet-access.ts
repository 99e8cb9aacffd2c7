import type { TvQrKey, TvQrShow, WifiQr } from './joining.ts';

/** Adres `/gra` i jego kod; `null`, gdy obraz się nie udał. */
export interface AccessLink {
  url: string;
  qr: string | null;
}

/** Wejście dla gości na ekranach gier z tabletami. */
export interface MilionerzyAccessPayload {
  local: AccessLink;
  tunnel: AccessLink | null;
  tunnelRunning: boolean;
  wifi: WifiQr | null;
  show: TvQrShow;
}

export interface AccessCard {
  key: TvQrKey;
  label: string;
  qr: string;
}

/** Kody włączone przez gospodarza, w kolejności skanowania. */
export function accessCards(access: MilionerzyAccessPayload | undefined): AccessCard[] {
  if (!access) return [];
  const cards: AccessCard[] = [
    { key: 'wifi', label: '1. Sieć Wi-Fi', qr: access.wifi?.qrCode ?? '' },
    { key: 'local', label: '2. Gra w Wi-Fi', qr: access.local.qr ?? '' },
    { key: 'tunnel', label: '3. LTE – sieć komórkowa', qr: access.tunnel?.qr ?? '' },
  ];
  return cards.filter(({ key, qr }) => qr && access.show[key]);
}

declare module './events.ts' {
  interface PageToServer {
    milionerzy_access_show: (code: { key: TvQrKey; on: boolean }) => void;
    milionerzy_wifi_qr: (network: { ssid: string; password?: string; wifiType?: string }) => void;
  }
  interface ServerToPage {
    milionerzy_wifi_error: (text: string) => void;
  }
}
