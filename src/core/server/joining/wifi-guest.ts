/*
 * Keeps the one guest network in memory and on disk, and turns it into the QR pictures held in the
 * shared `JoinState`. Saving runs in a fixed order: tidy the typed values, refuse an unusable
 * network, switch the memory over, make the code, write the file, answer the host, and finally
 * call `onSaved`. The code can be requested again at any time through `refreshWifiGuestQr`, so two
 * runs may overlap.
 */
import { join } from 'node:path';
import { WIFI_TYPES, type WifiQr, type WifiSettingsPayload, type WifiType } from '../../common/joining.ts';
import { readRecord, textOf, type UnknownRecord } from '../../common/read.ts';
import type { Core } from '../core.ts';
import type { EventFamily } from '../hub.ts';
import { readJson, writeJson } from '../storage/json-file.ts';
import type { JoinState } from './join-state.ts';
import type { QrCodes } from './qr-codes.ts';

export interface WifiGuest {
  readonly network: WifiSettingsPayload;
  /** Robi kod zapisanej sieci od nowa; `null`, gdy sieci nie ma albo kod się nie udał. */
  refreshWifiGuestQr(): Promise<WifiQr | null>;
  events: EventFamily;
}

const NO_NETWORK: WifiSettingsPayload = { ssid: '', password: '', type: 'WPA2' };

const asType = (value: unknown): WifiType => WIFI_TYPES.find((type) => type === value) ?? 'WPA2';

/**
 * Without a text `ssid` the whole record is refused and `NO_NETWORK` applies; a missing password
 * or unknown type does not discard the name.
 */
const acceptSaved = (value: unknown): WifiSettingsPayload | undefined => {
  const saved = readRecord(value);
  if (typeof saved?.ssid !== 'string') return undefined;
  return {
    ssid: saved.ssid.slice(0, 64),
    password: textOf(saved.password).slice(0, 128),
    type: asType(saved.type),
  };
};

/** Sieć wpisana w ustawieniach. */
function typedNetwork(typed: UnknownRecord): WifiSettingsPayload {
  const type = asType(typed.type);
  return {
    ssid: textOf(typed.ssid).trim().slice(0, 64),
    password: type === 'nopass' ? '' : textOf(typed.password).slice(0, 128),
    type,
  };
}

/** Czemu z taką siecią nikt się nie połączy; pusty tekst znaczy, że jest dobra. */
function networkProblem({ ssid, password, type }: WifiSettingsPayload): string {
  if (!ssid) return 'Wpisz nazwę sieci Wi‑Fi.';
  // Must come before the password checks, because `typedNetwork` has already emptied the password
  // of an open network.
  if (type === 'nopass') return '';
  if (!password) return 'Wpisz hasło albo wybierz „sieć bez hasła”.';
  // Seven characters are refused for WPA2 but pass for WEP, which is exempt from this minimum.
  if (type !== 'WEP' && password.length < 8) {
    return 'Hasło sieci WPA/WPA2 ma co najmniej 8 znaków — sprawdź, czy jest dobrze przepisane.';
  }
  return '';
}

/** Sieć, do której wpuszczamy gości: wpisana raz, dla wszystkich gier. */
export function createWifiGuest(
  { places }: Core,
  state: JoinState,
  codes: QrCodes,
  onSaved: () => Promise<void>,
): WifiGuest {
  const file = join(places.dataDir, 'wifi-goscie.json');
  let wifiGuest = readJson(file, acceptSaved) ?? NO_NETWORK;
  // Runs only after this function has returned, so the caller gets its `WifiGuest` before the
  // first code is ready.
  setImmediate(refreshWifiGuestQr);

  async function refreshWifiGuestQr(): Promise<WifiQr | null> {
    // The comparison after the awaits is by identity: every accepted save builds a new object, so
    // even retyping the same values makes an older run stale.
    const network = wifiGuest;
    const { ssid, password, type } = network;
    const code = ssid ? await codes.generateWiFiQR(ssid, type === 'nopass' ? '' : password, type) : null;
    const qr = code?.qr ?? null;
    const tabletImage = code && (await codes.milionerzyQr(code.wifiString));
    // W tym czasie gospodarz mógł zapisać inną sieć: jej kod jest nowszy.
    if (network === wifiGuest) {
      // Both fields change together; a failed code sets both to null, while a missing tablet
      // picture falls back to the ordinary one.
      state.wifiGuestQr = qr;
      state.milionerzyWifi = qr && { ...qr, qrCode: tabletImage ?? qr.qrCode };
    }
    return qr;
  }

  const events: EventFamily = ({ onHost, socket }) => {
    onHost('wifi_settings_get', () => {
      socket.emit('wifi_settings', wifiGuest);
    });
    onHost('wifi_settings_save', async (typed) => {
      const network = typedNetwork(typed);
      const problem = networkProblem(network);
      if (problem) {
        socket.emit('wifi_settings_saved', { ok: false, error: problem });
        return;
      }
      wifiGuest = network;
      // Kod przed zapisem: bez miejsca na dysku telewizor też ma wpuszczać do nowej sieci.
      const code = await refreshWifiGuestQr();
      try {
        await writeJson(file, network, { ownerOnly: true });
      } catch (error) {
        // Only the file is behind now: the new network stays in memory and in the codes until
        // restart, and `onSaved` is not called.
        const reason = (error as Error).message;
        socket.emit('wifi_settings_saved', { ok: false, error: `Nie udało się zapisać: ${reason}` });
        return;
      }
      // `ok: false` here does not mean that the save failed: the file is already written, only the
      // code is missing.
      socket.emit('wifi_settings_saved', {
        ok: code !== null,
        ssid: network.ssid,
        qr: state.milionerzyWifi?.qrCode ?? null,
        error: code ? '' : 'Zapisano, ale kod QR się nie zrobił.',
      });
      await onSaved();
    });
  };

  return {
    // A getter, because saving replaces the object; a plain property would keep showing the
    // network from startup.
    get network() {
      return wifiGuest;
    },
    refreshWifiGuestQr,
    events,
  };
}
