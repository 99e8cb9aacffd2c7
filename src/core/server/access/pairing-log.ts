/*
 * Turns refused host commands, from sockets and from plain HTTP requests, into single lines of
 * text. Both paths collect their fields and hand them to the same writer, which shortens them,
 * adds the time and passes the line to the log file or to the console. The folder and the file
 * name are settled once, when the log is created.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { Request } from 'express';
import type { Env, GameSocket } from '../core.ts';
import { createGuestLog } from '../diagnostics/guest-log.ts';
import { loggedText } from '../diagnostics/mask.ts';
import { macLogFolder } from '../storage/data-paths.ts';

const LONGEST_FIELD = 160;

export interface PairingLog {
  logPairingReject(socket: GameSocket, event: string): void;
  logPairingRejectHttp(req: Request): void;
}

/** Odmowy poleceń gospodarza, żeby dało się sprawdzić, czemu telefon nie steruje. Nigdy z kluczem. */
export function createPairingLog(env: Env): PairingLog {
  const folder = macLogFolder();
  const append = createGuestLog(join(folder, 'tramvela-parowanie.log'));
  // Remembers sockets already reported, so a page that keeps sending commands leaves one line per
  // connection. The set is weak, so it does not hold closed sockets in memory.
  const logged = new WeakSet<GameSocket>();

  function write(fields: string[]) {
    const short = fields.map((field) => field.slice(0, LONGEST_FIELD));
    const line = `${new Date().toISOString()} ${short.join(' | ')}`;
    if (env.TRAMVELA_DATA_DIR || !existsSync(folder)) console.log(`🔒 ${line}`);
    // Dziennik jest tylko pomocą: gdy nie da się go pisać, odmowa i tak działa.
    else append(line).catch(() => {});
  }

  function logPairingReject(socket: GameSocket, event: string) {
    if (logged.has(socket)) return;
    logged.add(socket);
    const { headers, auth, address } = socket.handshake;
    // Of the key itself only the length is written: a 20-character key gives "jest (20 zn., nie
    // pasuje)".
    const key = typeof auth.adminKey === 'string' ? auth.adminKey : '';
    write([
      `odrzucono ${loggedText(event)}`,
      `klucz: ${key ? `jest (${key.length} zn., nie pasuje)` : 'brak'}`,
      `host: ${headers.host ?? ''}`,
      `origin: ${headers.origin ?? withoutQuery(headers.referer)}`,
      `adres: ${address}`,
      (headers['user-agent'] ?? '').replace(/\s+/g, ' '),
    ]);
  }

  function logPairingRejectHttp(req: Request) {
    write([
      `odrzucono HTTP ${req.method} ${req.path}`,
      `klucz: ${req.headers['x-tramvela-admin-key'] ? 'nie pasuje' : 'brak'}`,
      `host: ${req.headers.host ?? ''}`,
      `adres: ${req.socket.remoteAddress ?? ''}`,
    ]);
  }

  return { logPairingReject, logPairingRejectHttp };
}

/** W adresie strony, z której ktoś przyszedł, może stać klucz. */
const withoutQuery = (address: string | undefined) => (address ?? '').replace(/[?#].*$/s, '');
