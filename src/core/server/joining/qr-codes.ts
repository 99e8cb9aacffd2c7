import type { LinkQr, PhoneQrCodesPayload, WifiQr } from '../../common/joining.ts';
import type { Core } from '../core.ts';
import { loggedText } from '../diagnostics/mask.ts';
import type { JoinState } from './join-state.ts';
import { createQrImages, type DrawQr } from './qr-images.ts';
import { wifiString, withoutPassword } from './wifi-code.ts';

const WIFI_CODE = { width: 300, margin: 4, errorCorrectionLevel: 'H' } as const;
const TABLET_GAMES_CODE = { width: 360, margin: 1 };

/** Tekst kodu ma w sobie hasło, więc stoi obok tego, co wolno wysłać. */
export interface WifiJoinQr {
  qr: WifiQr;
  wifiString: string;
}

/** Żaden z kodów nie rzuca błędu: `null` znaczy, że obraz się nie udał. */
export interface QrCodes {
  draw: DrawQr;
  localGameUrl(): string;
  /** Kod `/gra`: przez tunel, gdy jest, a bez niego w sieci na sali. */
  generateGameQR(): Promise<LinkQr | null>;
  /** Kod tunelu, o ile tunel nadal jest, gdy obraz jest gotowy. */
  tunnelQr(): Promise<LinkQr | null>;
  /** Kod `/gra` w sieci na sali, także gdy jest tunel. */
  generateLocalGameQR(): Promise<LinkQr | null>;
  /** Ten sam kod, o ile gospodarz nadal go pokazuje, gdy obraz jest gotowy. */
  shownLocalQr(): Promise<LinkQr | null>;
  generateWiFiQR(ssid: string, password?: string, wifiType?: string): Promise<WifiJoinQr | null>;
  /** Sieć, którą podał ktokolwiek: telefony dalej pokazują nazwę poprzedniej. */
  drawWifiQr(asking: string, ssid: string, password?: string, wifiType?: string): Promise<WifiJoinQr | null>;
  /** Kod w rozmiarze ekranów gier z tabletami. */
  milionerzyQr(text: string | null): Promise<string | null>;
  phoneQrCodes(): Promise<PhoneQrCodesPayload>;
  /** Wysyła kody na telefony, jeśli gospodarz je tam włączył. */
  sendPhoneCodes(): Promise<void>;
}

export function createQrCodes({ io, network }: Core, state: JoinState): QrCodes {
  const draw = createQrImages();
  /** Każdy adres ma swoją kolejkę: ani kody gry, ani cudzy plakat nie czekają za sieciami, które ktoś wymyśla. */
  const drawForAnyone = new Map<string, DrawQr>();
  const localGameUrl = () => `http://${network.ip}:${network.port}/gra`;
  const tunnelGameUrl = () => state.currentPinggyUrl && `${state.currentPinggyUrl}/gra`;

  async function linkQr(url: string, kind: string): Promise<LinkQr | null> {
    try {
      return { qrCode: await draw(url), url };
    } catch (error) {
      console.error(`❌ Błąd generowania QR ${kind}:`, (error as Error).message);
      return null;
    }
  }
  /** Zanim obraz powstanie, adres może się zmienić albo zniknąć z ekranu. */
  async function upToDate(address: () => string | null, kind: string): Promise<LinkQr | null> {
    for (let url = address(); url; url = address()) {
      const code = await linkQr(url, kind);
      if (!code || url === address()) return code;
    }
    return null;
  }
  const generateGameQR = () => upToDate(() => tunnelGameUrl() ?? localGameUrl(), 'do gry');
  const tunnelQr = () => upToDate(tunnelGameUrl, 'do gry');
  const generateLocalGameQR = () => upToDate(localGameUrl, 'lokalnego');

  async function shownLocalQr() {
    const code = state.showLocalGameQR ? await generateLocalGameQR() : null;
    return state.showLocalGameQR ? code : null;
  }

  async function wifiQr(
    drawing: DrawQr,
    ssid: string,
    password?: string,
    wifiType?: string,
  ): Promise<WifiJoinQr | null> {
    const hasPassword = Boolean(password?.trim());
    const kind = wifiType ? `(typ: ${wifiType})` : '';
    console.log(
      '📶 Generuję QR dla sieci:',
      loggedText(ssid),
      hasPassword ? '(z hasłem)' : '(bez hasła)',
      kind,
    );
    const text = wifiString(ssid, password, wifiType);
    console.log('📶 Wygenerowany string WiFi QR:', withoutPassword(text));
    try {
      return { qr: { qrCode: await drawing(text, WIFI_CODE), ssid, hasPassword }, wifiString: text };
    } catch (error) {
      console.error('❌ Błąd generowania QR WiFi:', (error as Error).message);
      return null;
    }
  }

  async function generateWiFiQR(ssid: string, password?: string, wifiType?: string) {
    const code = await wifiQr(draw, ssid, password, wifiType);
    if (code) state.currentWiFiSSID = ssid;
    return code;
  }

  const milionerzyQr = async (text: string | null) =>
    text ? draw(text, TABLET_GAMES_CODE).catch(() => null) : null;

  async function phoneQrCodes(): Promise<PhoneQrCodesPayload> {
    const [localGameQR, tunnelQR] = await Promise.all([shownLocalQr(), tunnelQr()]);
    return {
      wifiQR: state.wifiGuestQr,
      wifiSSID: state.currentWiFiSSID,
      localGameQR,
      tunnelQR,
      gameQR: tunnelQR ?? localGameQR,
    };
  }

  async function sendPhoneCodes() {
    const codes = await phoneQrCodes();
    if (state.phoneCodesWanted()) io.emit('qr_codes_on_phones', codes);
  }

  return {
    draw,
    localGameUrl,
    generateGameQR,
    tunnelQr,
    generateLocalGameQR,
    shownLocalQr,
    generateWiFiQR,
    drawWifiQr(asking, ...network) {
      const drawing = drawForAnyone.get(asking) ?? createQrImages(100);
      drawForAnyone.set(asking, drawing);
      return wifiQr(drawing, ...network);
    },
    milionerzyQr,
    phoneQrCodes,
    sendPhoneCodes,
  };
}
