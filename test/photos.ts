/*
 * Prepares a data folder with known songs, starts a test server on it and gives a test short ways
 * to talk to it as a host or as a guest. The requests go through ask, which reads the shared
 * server variable at call time, so they keep working after restart replaces the server. Guest
 * uploads and votes add the forwarding header and a token built from the guest's number.
 */
import { join } from 'node:path';
import sharp from 'sharp';
import { onTestFinished } from 'vitest';
import { writeJsonSync } from '../src/core/server/storage/json-file.ts';
import { temporaryFolder } from './folder.ts';
import { startTestServer } from './server.ts';

/** Z tym nagłówkiem żądanie z tego komputera jest żądaniem gościa. */
export const AS_GUEST = { 'X-Forwarded-For': '192.168.1.50' };

/**
 * Guest 7 gets gosc000000000007.
 */
export const tokenOf = (guest: number): string => `gosc${String(guest).padStart(12, '0')}`;

/**
 * Orientation is only a tag in the metadata; the stored pixels stay width by height.
 */
export const photo = (width = 400, height = 300, orientation = 1): Promise<Buffer> =>
  sharp({ create: { width, height, channels: 3, background: '#c86428' } })
    .withMetadata({ orientation })
    .jpeg()
    .toBuffer();

/** Serwer, który można zrestartować w połowie testu, z listą dwudziestu utworów. */
export async function openParty(options: Parameters<typeof startTestServer>[0] = {}) {
  const dataDir = options.dataDir ?? temporaryFolder();
  // Gives s001 with title letter A through s020 with letter T.
  const songs = Array.from({ length: 20 }, (_, place) => ({
    id: `s${String(place + 1).padStart(3, '0')}`,
    title: `Utwór ${String.fromCharCode(65 + place)}`,
    artist: 'Kapela',
  }));
  writeJsonSync(join(dataDir, 'party-hits', 'meta.json'), { songs });
  // Inaczej otwarcie panelu puściłoby ffmpeg na wszystkie wbudowane utwory.
  writeJsonSync(join(dataDir, 'music-games.json'), { legacyImport: 2, games: [] });
  let server = await startTestServer({ ...options, dataDir });
  // The variable is read when the test ends, so the server from the last restart is the one
  // closed.
  onTestFinished(() => server.close());

  async function ask(path: string, request: RequestInit) {
    // Połączenie podtrzymane sprzed restartu byłoby martwe.
    const headers = { Connection: 'close', ...request.headers };
    // The merged headers must come after the spread, or request.headers would replace them and
    // drop Connection: close.
    const response = await fetch(`${server.url}/api/${path}`, { ...request, headers });
    // biome-ignore lint/suspicious/noExplicitAny: test czyta odpowiedź tak, jak przyszła
    return { status: response.status, ...((await response.json()) as any) };
  }
  const post = (path: string, body: object = {}, headers = {}) =>
    ask(path, {
      method: 'POST',
      body: JSON.stringify(body),
      headers: { 'Content-Type': 'application/json', ...headers },
    });

  return {
    dataDir,
    // A plain property would still hold the first server after a restart.
    get server() {
      return server;
    },
    get: (path: string, headers = {}) => ask(path, { headers }),
    post,
    upload(guest: number, files: readonly (readonly [name: string, bytes: Uint8Array])[]) {
      const body = new FormData();
      body.append('guestToken', tokenOf(guest));
      for (const [name, bytes] of files) body.append('photos', new Blob([Buffer.from(bytes)]), name);
      // No Content-Type here: fetch has to write it itself together with the multipart boundary.
      return ask('guest-photos/upload', { method: 'POST', body, headers: AS_GUEST });
    },
    vote: (guest: number, ids: readonly string[], more: object = {}) =>
      post('party-hits/vote', { guestToken: tokenOf(guest), ids, ...more }, AS_GUEST),
    // The callback runs while no server is up and is not awaited, so it must be synchronous. The
    // old port is reused.
    async restart(meanwhile?: () => void) {
      await server.close({ keepData: true });
      meanwhile?.();
      server = await startTestServer({ ...options, dataDir, port: server.port });
    },
  };
}

export type Party = Awaited<ReturnType<typeof openParty>>;
