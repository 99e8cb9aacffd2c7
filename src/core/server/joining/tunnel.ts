/*
 * Opens and closes the one tunnel through which phones outside the local network reach the game. A
 * start finds the client program, tries UDP and then TCP, stores the registered client in the
 * shared state and announces its address, short link and session code. The stored client doubles
 * as a token: work that resumes after a wait compares it with its own client and gives up if they
 * differ. Stopping, and a client that ends by itself, go through the same clean-up. A pasted
 * address changes the shared address without touching the client.
 */
import { join } from 'node:path';
import type { Core, GameSocket } from '../core.ts';
import type { EventFamily } from '../hub.ts';
import type { JoinListeners, JoinState } from './join-state.ts';
import { outsideServices } from './outside-services.ts';
import type { QrCodes } from './qr-codes.ts';
import { generateSessionCode, registerSession, shortenUrl } from './short-link.ts';
import { normalizePinggyUrl, pastedTunnelUrl } from './tunnel-address.ts';
import { type Attempt, runCf, type TunnelClient, type TunnelProtocol } from './tunnel-client.ts';
import { openTunnelLog } from './tunnel-log.ts';
import { findTunnelClient } from './tunnel-program.ts';
import type { TvQr } from './tv-qr.ts';

/** Ile najdłużej czekamy na innych, w milisekundach. */
export const TUNNEL_TIMEOUTS = { auto: 25_000, http2: 45_000, shortener: 6000 };
export type TunnelTimeouts = typeof TUNNEL_TIMEOUTS;

/** Wszyscy, którzy pokazują wejście przez tunel. */
const TUNNEL_ROOMS = [
  'admin_room',
  'ovra_sampler_screen',
  'spiewaj_dalej_screen',
  'bitwa_wokalna_screen',
  'kolvator_screen',
  'orvessa_screen',
];

export interface Tunnel {
  /**
   * Resolves even when the start fails, since the failure is reported by events. It also resolves
   * at once, without an event, when another start is in progress.
   */
  startTunnelFor(asker: GameSocket): Promise<void>;
  /** Jedyne zatrzymanie tunelu; `asker` dostaje potwierdzenie. */
  stopTunnel(asker?: GameSocket): Promise<void>;
  events: EventFamily;
}

/** Droga do gry dla telefonów spoza sieci na sali. Tunel jest najwyżej jeden. */
export function createTunnel(
  core: Core,
  state: JoinState,
  codes: QrCodes,
  tvQr: TvQr,
  otherRooms: JoinListeners,
  timeouts: TunnelTimeouts,
): Tunnel {
  const { io, env, places, network } = core;
  const { shorteners, joinPage } = outsideServices(env);
  const { path: logPath, appendTunnelLog } = openTunnelLog(join(places.dataDir, 'tunnel.log'));
  // One signal serves each attempt, so closing the server ends a client that is still connecting
  // as well as one already registered.
  const closing = new AbortController();
  // Covers the time when a client is being started but state.tunnelProcess is still null. Without
  // it a second click would launch a second client.
  let starting = false;

  core.onClose(() => {
    // Cleared before the abort, so that the end of the client no longer matches the state and
    // triggers no clean-up or messages during closing.
    state.tunnelProcess = null;
    closing.abort();
  });

  async function startTunnelFor(asker: GameSocket) {
    if (state.tunnelProcess) {
      if (state.currentPinggyUrl) asker.emit('tunnel_started', { tunnelUrl: state.currentPinggyUrl });
      // Gospodarz wyczyścił adres, ale klient działa dalej.
      else await goPublic(state.tunnelProcess, asker);
      return;
    }
    if (starting) return;
    starting = true;
    let client: TunnelClient;
    try {
      client = await connect();
    } catch (error) {
      // Closing the server makes the pending attempt reject; that is no failure to show the host.
      if (!closing.signal.aborted) await emitTunnelError(asker, error as Error);
      return;
    } finally {
      // There is no await between this and storing the client below, so no other request can slip
      // in between the two guards.
      starting = false;
    }
    state.tunnelProcess = client;
    void client.ended.then(async () => {
      // After stopTunnel or closing, the state no longer holds this client, so the clean-up does
      // not run twice and cannot wipe a newer tunnel.
      if (state.tunnelProcess === client)
        await forgetTunnel(() => io.to('admin_room').emit('tunnel_stopped'));
    });
    await goPublic(client, asker);
  }

  /** Odrzuca z powodem, który zobaczy gospodarz. */
  async function connect(): Promise<TunnelClient> {
    appendTunnelLog(`=== tunnel start ${new Date().toISOString()} ===`);
    appendTunnelLog('Cloudflare Tunnel start');
    const program = findTunnelClient(env, places);
    appendTunnelLog(`cloudflared binary: ${program}`);

    // A client that is silent or exits leads to the second attempt. One that cannot be launched,
    // or gives a refused address, rejects and ends the start here.
    const first = await attempt(program, 'auto');
    if (first.result === 'registered') return first.client;
    const reason =
      first.result === 'silent'
        ? `Brak połączenia po ${timeouts.auto / 1000} s (auto)`
        : `cloudflared zakończył się (kod ${first.code}, auto)`;
    appendTunnelLog(`${reason} — druga próba po TCP (http2)`);

    // With the default limits the host may wait up to 25 + 45 = 70 seconds before seeing an error.
    const second = await attempt(program, 'http2');
    if (second.result === 'registered') return second.client;
    throw new Error(
      second.result === 'silent'
        ? 'Tunel nie połączył się z Cloudflare (próbowano UDP i TCP). Router albo operator może blokować port 7844 — sprawdź, czy komputer ma internet, i spróbuj jeszcze raz.'
        : `Cloudflare zakończył się (kod ${second.code}). ${second.output.replace(/\r\n/g, '\n').slice(-400)}`,
    );
  }

  async function attempt(program: string, protocol: TunnelProtocol): Promise<Attempt> {
    const outcome = await runCf({
      program,
      protocol,
      port: network.port,
      limitMs: timeouts[protocol],
      log: appendTunnelLog,
      closing: closing.signal,
    }).catch((error: Error) => {
      throw new Error(`Błąd cloudflared: ${error.message}`);
    });
    if (outcome.result !== 'registered') return outcome;
    const { client } = outcome;
    const address = normalizePinggyUrl(client.address);
    // The copy works because stop and ended do not depend on this. From here on the copy is the
    // object whose identity is compared.
    if (address) return { result: 'registered', client: { ...client, address } };
    // This client never reaches the state, so stopTunnel could not end it later.
    client.stop();
    throw new Error(`Tunel zwrócił nieprawidłowy adres: ${client.address}`);
  }

  /** Tunel działa: daje gościom jego adres, krótki link i kod sesji. */
  async function goPublic(client: TunnelClient, asker: GameSocket) {
    const { address } = client;
    const gameUrl = `${address}/gra`;
    const sessionCode = generateSessionCode();
    // Set before the first await, so a click during the wait for the short link gets the address
    // instead of repeating this work.
    state.currentPinggyUrl = address;
    state.currentSessionCode = sessionCode;
    console.log('🌐 Tunel Cloudflare (1 klik):', address);
    appendTunnelLog(`Cloudflare Tunnel URL: ${address}`);

    // Two shorteners are asked in turn, so with the default limit this may take about 12 seconds.
    const shortUrl = await shortenUrl(gameUrl, shorteners, timeouts.shortener);
    // Przez te sekundy gospodarz mógł zatrzymać tunel albo skończyć grę.
    if (state.tunnelProcess !== client) return;
    // Written after the check, because an earlier write could bring back a link that a stop has
    // just cleared.
    state.currentShortUrl = shortUrl;
    console.log('🌐 Kod sesji:', sessionCode, 'krótki link:', shortUrl ?? '(brak)');
    // Not awaited: the request has no time limit of its own and must not hold up the announcement.
    // It handles its own errors.
    if (joinPage) void registerSession(joinPage, sessionCode, gameUrl);

    const code = await codes.tunnelQr();
    // Making the code is another wait, so the tunnel may have been stopped again.
    if (state.tunnelProcess !== client) return;
    if (code) io.emit('qr_code', code.qrCode);
    // The asker is added by id in case they are in none of the rooms; a socket matched more than
    // once still gets the message once.
    io.to([asker.id, ...TUNNEL_ROOMS]).emit('tunnel_started', { tunnelUrl: address, shortUrl, sessionCode });
    await tvQr.tvQrTunnelDone(true);
    await codes.sendPhoneCodes();
  }

  async function emitTunnelError(asker: GameSocket, error: Error) {
    const message = error.message || 'Błąd tunelu.';
    appendTunnelLog(`${new Date().toISOString()} ${message}`);
    io.to([asker.id, 'admin_room']).emit('tunnel_error', { message, logPath });
    await tvQr.tvQrTunnelDone(false, message);
  }

  async function stopTunnel(asker?: GameSocket) {
    // Sends the signal without waiting for the exit. The state is cleared right after, before the
    // end of the client can be noticed.
    state.tunnelProcess?.stop();
    console.log('🌐 Tunel zatrzymany.');
    await forgetTunnel(() => asker?.emit('tunnel_stopped'));
  }

  async function forgetTunnel(confirm: () => void) {
    // All fields are cleared before the first await, so a start waiting in goPublic sees the
    // change as soon as it resumes.
    state.tunnelProcess = null;
    state.currentPinggyUrl = null;
    state.currentShortUrl = null;
    state.currentSessionCode = null;
    state.tvQr.tunnel = false;
    state.tvQrTunnelStarting = false;
    io.emit('qr_code', null);
    confirm();
    await tvQr.broadcastTvQr();
    await codes.sendPhoneCodes();
  }

  /** Tunel otwarty poza programem; pusty adres go wyłącza. */
  async function usePastedAddress(typed: unknown, asker: GameSocket) {
    // Text that is no usable address gives null, just like an empty one, and so clears the current
    // address.
    const tunnelUrl = pastedTunnelUrl(typed);
    state.currentPinggyUrl = tunnelUrl;
    console.log('🌐 Tunel Pinggy (ręczny URL):', tunnelUrl ?? '(wyłączony)');
    const code = await codes.generateGameQR();
    if (code) io.emit('qr_code', code.qrCode);
    otherRooms.codesChanged();
    asker.emit('pinggy_url_set', { tunnelUrl });
    otherRooms.accessChanged();
    await codes.sendPhoneCodes();
    // Przycisk LTE czekał na klienta, a adres już jest.
    if (state.currentPinggyUrl && state.tvQrTunnelStarting) await tvQr.tvQrTunnelDone(true);
  }

  const events: EventFamily = ({ onHost, socket }) => {
    onHost('admin_start_tunnel', () => startTunnelFor(socket));
    onHost('admin_stop_tunnel', () => stopTunnel(socket));
    onHost('admin_set_pinggy_url', (address) => usePastedAddress(address, socket));
  };

  return { startTunnelFor, stopTunnel, events };
}
