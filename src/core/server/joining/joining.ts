/*
 * Joins the parts of the guests' way into the game around one `JoinState`: code drawing, panel
 * codes, guest Wi-Fi, TV codes and the tunnel. The parts get the same state object, and that
 * object, extended with methods, is also what the caller receives, so a change made on either side
 * is seen on the other. A new network address renews the codes in a fixed order, and each new
 * connection gets its handlers first and then the current codes.
 */
import type { Router } from 'express';
import type { Core, GameSocket } from '../core.ts';
import type { EventFamily } from '../hub.ts';
import { guarded } from '../hub.ts';
import { createJoinState, type JoinListeners, type JoinState } from './join-state.ts';
import { type CertStatus, createPanelCodes, type PanelCodes } from './panel-codes.ts';
import { createQrCodes, type QrCodes } from './qr-codes.ts';
import { createTunnel, TUNNEL_TIMEOUTS, type TunnelTimeouts } from './tunnel.ts';
import { createTvQr } from './tv-qr.ts';
import { createWifiGuest } from './wifi-guest.ts';

/** Droga gości do gry: co o niej wiadomo (`JoinState`), jej kody (`QrCodes`) i to, co niżej. */
export interface Joining extends JoinState, QrCodes {
  adminUrl: PanelCodes['adminUrl'];
  generateAdminQR: PanelCodes['generateAdminQR'];
  generateAdminPWAQR: PanelCodes['generateAdminPWAQR'];
  /** Jedyne zatrzymanie tunelu, także na koniec gry; `asker` dostaje `tunnel_stopped`. */
  stopTunnel(asker?: GameSocket): Promise<void>;
  /** Kody albo tunel się zmieniły i poszły już do wszystkich: teraz quiz wysyła od razu swój stan. */
  onChange(listener: () => void): void;
  /** Zmieniło się wejście dla tabletów. Woła się przed kodami, więc także przed `onChange`. */
  onAccessChange(listener: () => void): void;
  events: EventFamily;
  routes: Router;
}

export function createJoining(
  core: Core,
  certs: CertStatus,
  timeouts: TunnelTimeouts = TUNNEL_TIMEOUTS,
): Joining {
  const { io } = core;
  const state = createJoinState();
  const onChange: (() => void)[] = [];
  const onAccessChange: (() => void)[] = [];
  // The lists are read at the time of the call, so listeners added after the parts were created
  // are heard too.
  const otherRooms: JoinListeners = {
    codesChanged: () => tell(onChange),
    accessChanged: () => tell(onAccessChange),
  };

  const codes = createQrCodes(core, state);
  const panels = createPanelCodes(core, certs, codes.draw);
  // `tvQr` is created only below, so this callback must not run before `createJoining` gets there;
  // reading the constant earlier would throw.
  const wifi = createWifiGuest(core, state, codes, async () => {
    await tvQr.broadcastTvQr();
    await codes.sendPhoneCodes();
  });
  // The TV codes start the tunnel and the tunnel needs the TV codes. The arrow function breaks
  // this circle by reading `tunnel` only when somebody asks for it.
  const tvQr = createTvQr(core, state, codes, wifi, otherRooms, (asker) => tunnel.startTunnelFor(asker));
  const tunnel = createTunnel(core, state, codes, tvQr, otherRooms, timeouts);

  // The steps wait for one another: clients get the panel and local codes first, then the tablets
  // are told, then the quiz, and the phone codes go last.
  core.network.onAddressChange(async () => {
    tvQr.sendToggles();
    await panels.sendAdminQr(io);
    await tvQr.sendLocalCode();
    otherRooms.accessChanged();
    otherRooms.codesChanged();
    await codes.sendPhoneCodes();
  });

  const events: EventFamily = async (connection) => {
    const { on, socket } = connection;
    // Without a tunnel, or when drawing fails, nothing is sent.
    const sendTunnelCode = async () => {
      const code = await codes.tunnelQr();
      if (code) socket.emit('qr_code', code.qrCode);
    };
    on('request_qr', sendTunnelCode);
    // An explicit question gets an answer even when the code is hidden: `qrCode: null` lets the
    // screen clear an old image.
    on('request_qr_local', async () => {
      socket.emit('qr_local_game', (await codes.shownLocalQr()) ?? { qrCode: null });
    });
    // Handlers are attached before the first `await`. Drawing takes a moment, and a request sent
    // in that time would otherwise find no handler.
    panels.events(connection);
    tvQr.events(connection);
    wifi.events(connection);
    tunnel.events(connection);

    await sendTunnelCode();
    const localCode = await codes.shownLocalQr();
    if (localCode) socket.emit('qr_local_game', localCode);
    await panels.sendAdminQr(socket);
  };

  // Must write into `state` itself. Spreading it into a new object would freeze `hasWifi` and
  // `showTunnelQR` at their initial values and cut the caller off from later changes.
  return Object.assign(state, codes, {
    adminUrl: panels.adminUrl,
    generateAdminQR: panels.generateAdminQR,
    generateAdminPWAQR: panels.generateAdminPWAQR,
    stopTunnel: tunnel.stopTunnel,
    // There is no way to remove a listener, so register once and not per connection.
    onChange: (listener: () => void) => onChange.push(listener),
    onAccessChange: (listener: () => void) => onAccessChange.push(listener),
    events,
    routes: panels.routes,
  });
}

/** Błąd w cudzym pokoju nie może zatrzymać kodów ani tunelu. */
function tell(listeners: readonly (() => void)[]): void {
  for (const listener of listeners) guarded('zmiany kodów', listener);
}
