/** Kody, którymi goście i gospodarz trafiają do gry. */

/** Obraz kodu i adres, do którego prowadzi. */
export interface LinkQr {
  qrCode: string;
  url: string;
}

/** Kod sieci Wi-Fi. Hasło jest tylko w obrazie, nigdy obok niego. */
export interface WifiQr {
  qrCode: string;
  ssid: string;
  hasPassword: boolean;
}

/** Kody do przekazania dalej, na telefonach gości. */
export interface PhoneQrCodesPayload {
  wifiQR: WifiQr | null;
  wifiSSID: string | null;
  localGameQR: LinkQr | null;
  tunnelQR: LinkQr | null;
  gameQR: LinkQr | null;
}

/** Kod panelu na telefonie gospodarza, z adresem zapasowym i certyfikatem. */
export interface AdminPwaQrInfo {
  qrCode: string;
  certUrl: string | null;
  certQr: string | null;
  localCa: boolean;
  url: string;
  protocol: 'https' | 'http';
  httpsAvailable: boolean;
  httpsUrl: string | null;
  httpUrl: string;
  certExpired: boolean;
}

export type TvQrKey = 'wifi' | 'local' | 'tunnel';
/** Które kody widać na telewizorze. */
export type TvQrShow = Record<TvQrKey, boolean>;

export interface TvQrState {
  show: TvQrShow;
  ssid: string;
  hasPassword: boolean;
  tunnelRunning: boolean;
  tunnelStarting: boolean;
  /** Komputer nie jest w żadnej sieci, więc kod gry w Wi-Fi nikogo nie wpuści. */
  noNetwork?: true;
}

export interface TvQrProblemPayload {
  key: TvQrKey;
  code: 'no_wifi' | 'no_password' | 'wifi_qr' | 'tunnel';
  message: string;
}

export const WIFI_TYPES = ['WPA2', 'WPA', 'WEP', 'nopass'] as const;
export type WifiType = (typeof WIFI_TYPES)[number];

/** Sieć dla gości, zapisana raz dla wszystkich gier. */
export interface WifiSettingsPayload {
  ssid: string;
  password: string;
  type: WifiType;
}

export type WifiSettingsSavedPayload =
  { ok: boolean; ssid: string; qr: string | null; error: string } | { ok: false; error: string };

export interface TunnelStartedPayload {
  tunnelUrl: string;
  /** Tych dwóch nie ma w odpowiedzi na prośbę o tunel, który już działa. */
  shortUrl?: string | null;
  sessionCode?: string;
}

export interface TunnelErrorPayload {
  message: string;
  logPath: string;
}

declare module './events.ts' {
  interface PageToServer {
    request_qr: () => void;
    request_qr_local: () => void;
    request_qr_wifi: () => void;
    request_qr_admin: () => void;
    request_qr_admin_pwa: () => void;
    tv_qr_get: () => void;
    /** `on`: pokazać albo schować; bez tego na odwrót, niż jest. */
    tv_qr_toggle: (toggle: { key: TvQrKey; on?: boolean }) => void;
    wifi_settings_get: () => void;
    wifi_settings_save: (network: WifiSettingsPayload) => void;
    admin_generate_wifi_qr: (
      network: string | { ssid: string; password?: string; wifiType?: string },
    ) => void;
    admin_set_show_local_qr: (on: boolean) => void;
    admin_start_tunnel: () => void;
    admin_stop_tunnel: () => void;
    admin_set_pinggy_url: (address: string) => void;
  }
  interface ServerToPage {
    qr_code: (image: string | null) => void;
    qr_local_game: (code: LinkQr | { qrCode: null }) => void;
    qr_wifi: (code: WifiQr | { qrCode: null; ssid: null }) => void;
    qr_admin: (code: LinkQr) => void;
    qr_admin_pwa: (code: AdminPwaQrInfo) => void;
    qr_codes_on_phones: (codes: PhoneQrCodesPayload) => void;
    tv_qr_state: (state: TvQrState) => void;
    tv_qr_problem: (problem: TvQrProblemPayload) => void;
    wifi_settings: (network: WifiSettingsPayload) => void;
    wifi_settings_saved: (result: WifiSettingsSavedPayload) => void;
    wifi_qr_generated: (code: WifiQr) => void;
    wifi_qr_error: (message: string) => void;
    tunnel_started: (tunnel: TunnelStartedPayload) => void;
    tunnel_error: (error: TunnelErrorPayload) => void;
    tunnel_stopped: () => void;
    pinggy_url_set: (tunnel: { tunnelUrl: string | null }) => void;
  }
}
