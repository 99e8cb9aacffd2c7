/*
 * Serves and saves the solo game's board and gives out the addresses and QR codes that open the
 * host's pad on a phone. The board is looked up in order: the host's own file, the one shipped
 * with the program, then an empty one. Addresses are worked out on each request, because the
 * tunnel can start or stop while the server runs.
 */
import { existsSync, readFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Router } from 'express';
import { parseJson } from '../../../core/common/json.ts';
import { readText } from '../../../core/common/read.ts';
import { answering, Refusal } from '../../../core/server/refusal.ts';
import type { Frame } from '../../../core/server/room.ts';
import { saveDocument, tellMark } from '../../../core/server/storage/documents.ts';
import type { Places } from '../../../core/server/storage/places.ts';
import { CONFIG_ADDRESS } from '../common/solo.ts';

const FILE = 'statki-solo-config.json';
const HOST_PAD = '/statki-solo/admin.html';
/**
 * Used when neither file exists, so the pad still receives a board of a valid shape, 8 by 8 and
 * without ships.
 */
const EMPTY = { boardSize: 8, ships: [], rewards: {}, soundtrack: '' };

/** Plansza z programu nie leży w danych, więc sprzątanie samo nie znalazłoby jej muzyki. */
export function builtInBoard({ appDir }: Places): unknown {
  // A missing file gives undefined, which lets readConfig fall through to EMPTY.
  const file = join(appDir, FILE);
  return existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : undefined;
}

/** Plansza gry solo i kody, którymi pad trafia na telefon gospodarza. */
export function registerRoutes({ io, places, network, joining, rights }: Frame): Router {
  const ownFile = join(places.dataDir, FILE);
  // Prefers https as soon as an https port is known; null means that there is only plain http.
  const localBase = () =>
    network.httpsPort === null
      ? `http://${network.ip}:${network.port}`
      : `https://${network.ip}:${network.httpsPort}`;
  // Empty while no tunnel is running. Taking the origin drops any path, so a page path can be
  // appended directly.
  const tunnelBase = () => joining.currentPinggyUrl && new URL(joining.currentPinggyUrl).origin;

  /** Zepsuty plik gospodarza to błąd: po cichu zagrałby cudzą planszą o cudze nagrody. */
  async function readConfig() {
    tellMark(ownFile);
    return existsSync(ownFile) ? parseJson(await readFile(ownFile, 'utf8')) : (builtInBoard(places) ?? EMPTY);
  }

  return Router()
    .get(CONFIG_ADDRESS, rights.hostOnly, answering(readConfig))
    .post(
      CONFIG_ADDRESS,
      answering(async ({ body = {} }) => {
        // The event goes out after the save has finished, so a screen that reloads on hearing it
        // reads the new board.
        await saveDocument(ownFile, JSON.stringify(body, null, 2));
        io.emit('ships_solo_config_saved');
        return { ok: true };
      }),
    )
    .get('/api/statki-solo/connection-info', (_req, res) => {
      res.json({ pinggyAvailable: Boolean(tunnelBase()), localUrl: localBase() + HOST_PAD });
    })
    .get(
      '/api/statki-solo/phone-qr',
      rights.hostOnly,
      answering(async ({ query }) => {
        const mode = readText(query.mode)?.toLowerCase();
        // Asking for the tunnel by name fails when there is none, so the host is not handed a
        // local address by mistake.
        if (mode === 'pinggy' && !tunnelBase()) throw new Refusal(400, 'Tunel Pinggy nie jest uruchomiony.');
        // 'local' gives the local address even with a tunnel running. With no mode the tunnel wins
        // if it exists, otherwise the local address is used.
        const base = (mode !== 'local' && tunnelBase()) || localBase();
        const url = base + (readText(query.path) || HOST_PAD);
        return { url, qrCode: await joining.draw(url, { width: 280, margin: 2 }) };
      }),
    );
}
