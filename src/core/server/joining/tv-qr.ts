/*
 * Keeps the switches for the codes on the television and sends screens their state and images. A
 * switch changes the shared state first and is then broadcast, so the screens get toggles and
 * codes from the same state. Turning on the tunnel code may also start the tunnel; its result
 * comes back through tvQrTunnelDone, which ends the wait and, on failure, may switch the code off
 * again. The Wi‑Fi code is checked before it is turned on.
 */
import type { TvQrProblemPayload, TvQrState } from '../../common/joining.ts';
import { readRecord, readText } from '../../common/read.ts';
import type { Core, GameSocket } from '../core.ts';
import type { EventFamily } from '../hub.ts';
import type { JoinListeners, JoinState } from './join-state.ts';
import type { QrCodes } from './qr-codes.ts';
import type { WifiGuest } from './wifi-guest.ts';

export interface TvQr {
  /** Wysyła wszystkim przełączniki i kody na telewizor. */
  broadcastTvQr(): Promise<void>;
  /** Wysyła wszystkim same przełączniki. */
  sendToggles(): void;
  /** Wysyła wszystkim kod gry w sieci na sali albo wiadomość, że go nie ma. */
  sendLocalCode(): Promise<void>;
  /** Koniec czekania na tunel: działa (`ok`) albo `message` mówi, czemu nie. */
  tvQrTunnelDone(ok: boolean, message?: string): Promise<void>;
  events: EventFamily;
}

/** Trzy kody na telewizorze: sieć dla gości, gra w tej sieci i gra przez internet w telefonie. */
export function createTvQr(
  { io, network: lan }: Core,
  state: JoinState,
  codes: QrCodes,
  wifi: WifiGuest,
  otherRooms: JoinListeners,
  startTunnelFor: (asker: GameSocket) => void,
): TvQr {
  // The same object as in the shared state, which the tunnel clean-up also changes in place.
  // Replacing state.tvQr would cut this file off from those changes.
  const { tvQr } = state;

  // The password itself is not sent, just whether the network is complete: an empty password
  // counts when the type is nopass. The noNetwork field appears only when the address is
  // localhost.
  const tvQrPayload = (): TvQrState => ({
    show: { ...tvQr },
    ssid: wifi.network.ssid,
    hasPassword: wifi.network.password !== '' || wifi.network.type === 'nopass',
    tunnelRunning: state.tunnelProcess !== null && state.currentPinggyUrl !== null,
    tunnelStarting: state.tvQrTunnelStarting,
    ...(lan.ip === 'localhost' && { noNetwork: true }),
  });
  const sendToggles = () => void io.emit('tv_qr_state', tvQrPayload());

  // A hidden code and one not made yet look the same to the screens: an object with null fields.
  const wifiCode = () => (tvQr.wifi && state.wifiGuestQr) || { qrCode: null, ssid: null };

  async function sendLocalCode() {
    io.emit('qr_local_game', (await codes.shownLocalQr()) ?? { qrCode: null });
  }

  async function broadcastTvQr() {
    // The tunnel value from tvQr is overwritten on purpose by showTunnelQR, so the order of the
    // arguments matters.
    Object.assign(state.milionerzyAccessShow, tvQr, { tunnel: state.showTunnelQR });
    state.showLocalGameQR = tvQr.local;
    sendToggles();
    otherRooms.accessChanged();
    io.emit('qr_wifi', wifiCode());
    await sendLocalCode();
    const tunnelCode = await codes.tunnelQr();
    // Sent only while the code is switched on. Hiding it sends no null here; that message comes
    // from the tunnel clean-up.
    if (tunnelCode && tvQr.tunnel) io.emit('qr_code', tunnelCode.qrCode);
    otherRooms.codesChanged();
  }

  // Returns null when the code can be shown. Missing data is checked first, so the host learns
  // what to fill in before any attempt to draw.
  async function wifiProblem(): Promise<Omit<TvQrProblemPayload, 'key'> | null> {
    const { ssid, password, type } = wifi.network;
    if (!ssid) {
      return {
        code: 'no_wifi',
        message:
          'Nie ma jeszcze zapisanej sieci Wi‑Fi dla gości. Wpisz nazwę i hasło w Ustawieniach — zapiszą się raz dla wszystkich gier.',
      };
    }
    if (!password && type !== 'nopass') {
      return {
        code: 'no_password',
        message: `Sieć „${ssid}” nie ma zapisanego hasła. Dopisz je w Ustawieniach (albo wybierz „sieć bez hasła”).`,
      };
    }
    // An existing code is enough; otherwise one is made now, and only a failure of that is
    // reported.
    if (state.wifiGuestQr || (await wifi.refreshWifiGuestQr())) return null;
    return {
      code: 'wifi_qr',
      message: 'Nie udało się zrobić kodu sieci — sprawdź nazwę i hasło w Ustawieniach.',
    };
  }

  /** Schowany kod nie zatrzymuje tunelu: ktoś może już przez niego grać. */
  function tunnelChosen(asker: GameSocket) {
    // Nothing to start when the code was just hidden, when an address exists, even a pasted one,
    // or when a start is already awaited.
    if (!tvQr.tunnel || state.currentPinggyUrl || state.tvQrTunnelStarting) return;
    // Set before the start, so that its result is recognised as the one this button waits for.
    state.tvQrTunnelStarting = true;
    startTunnelFor(asker);
  }

  async function tvQrTunnelDone(ok: boolean, message?: string) {
    // Remembered before the flag is cleared, because the failure branch needs the old value.
    const wasWaiting = state.tvQrTunnelStarting;
    state.tvQrTunnelStarting = false;
    // A failure counts against the button only if it was still waiting. If an address was pasted
    // meanwhile, the wait is over and the code stays on.
    if (!ok && wasWaiting && tvQr.tunnel) {
      tvQr.tunnel = false;
      // The reason may carry up to 400 characters of client output, so it is cut to 220 for the
      // screen.
      const reason = (message || 'Sprawdź, czy komputer ma internet.').slice(0, 220);
      io.emit('tv_qr_problem', { key: 'tunnel', code: 'tunnel', message: `LTE nie ruszyło. ${reason}` });
    }
    await broadcastTvQr();
  }

  const events: EventFamily = ({ on, onHost, socket }) => {
    on('tv_qr_get', () => {
      socket.emit('tv_qr_state', tvQrPayload());
    });
    onHost('tv_qr_toggle', async ({ key, on: wanted }) => {
      if (key !== 'wifi' && key !== 'local' && key !== 'tunnel') return;
      // An explicit true or false wins; without one the switch flips, so a bare key of local turns
      // a hidden code on.
      const shown = typeof wanted === 'boolean' ? wanted : !tvQr[key];
      // Only turning the network code on can be refused; hiding it needs no check.
      const problem = key === 'wifi' && shown ? await wifiProblem() : null;
      if (problem) return void socket.emit('tv_qr_problem', { key, ...problem });
      tvQr[key] = shown;
      // Runs before the broadcast, so the state sent out already says that the tunnel is starting.
      if (key === 'tunnel') tunnelChosen(socket);
      await broadcastTvQr();
      // Sieć i tunel telefony pokazują bez względu na telewizor.
      if (key === 'local') await codes.sendPhoneCodes();
    });
    on('request_qr_wifi', () => {
      socket.emit('qr_wifi', wifiCode());
    });
    onHost('admin_generate_wifi_qr', async (typed) => {
      const network = readRecord(typed);
      // Accepts either a record with ssid, password and wifiType or the network name alone.
      const ssid = readText(network ? network.ssid : typed);
      // Trimming serves only this check; the name goes on with its spaces, since they can be part
      // of a network name.
      if (!ssid?.trim()) {
        socket.emit('wifi_qr_error', 'Nazwa sieci nie może być pusta');
        return;
      }
      const code = await codes.generateWiFiQR(ssid, readText(network?.password), readText(network?.wifiType));
      if (!code) {
        socket.emit('wifi_qr_error', 'Nie udało się wygenerować QR');
        return;
      }
      socket.emit('wifi_qr_generated', code.qr);
      io.emit('qr_wifi', code.qr);
      otherRooms.codesChanged();
    });
    onHost('admin_set_show_local_qr', async (on) => {
      // Anything other than a real true, including the text "true", hides the code.
      state.showLocalGameQR = on === true;
      console.log('📱 QR sieci lokalnej na ekranie:', state.showLocalGameQR ? 'tak' : 'nie');
      await sendLocalCode();
      otherRooms.codesChanged();
      await codes.sendPhoneCodes();
    });
  };

  return { broadcastTvQr, sendToggles, sendLocalCode, tvQrTunnelDone, events };
}
