/*
 * Helpers for sound tests: they generate tones with ffmpeg, call the server's JSON API, read and
 * write files in its data folder, and build banks and tile sets from short maps.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { TestServer } from './server.ts';

/** Ton o podanym szczycie w dB, w formacie według rozszerzenia. */
export function makeTone(path: string, { peakDb = -6, seconds = 1, hertz = 440 } = {}): string {
  mkdirSync(dirname(path), { recursive: true });
  // Decibels become a linear amplitude: -6 dB gives 10^(-6/20), about 0.5 of full scale.
  const source = `aevalsrc=${10 ** (peakDb / 20)}*sin(2*PI*${hertz}*t):d=${seconds}:s=48000`;
  // The `file:` prefix keeps ffmpeg from reading a colon in the path as a protocol, and `-y`
  // overwrites an existing file instead of asking.
  execFileSync('ffmpeg', ['-loglevel', 'error', '-y', '-f', 'lavfi', '-i', source, `file:${path}`]);
  return path;
}

/** Żądanie gospodarza; odmowa wraca tak samo jak zgoda. */
export async function call(server: Pick<TestServer, 'url'>, method: string, path: string, body?: object) {
  const headers = { 'Content-Type': 'application/json' };
  const reply = await fetch(server.url + path, { method, headers, body: body && JSON.stringify(body) });
  // Doesn't throw on an error status, so tests can compare refusals directly. The reply must be
  // JSON; an empty body makes the parse throw.
  return { status: reply.status, ...JSON.parse(await reply.text()) };
}

export const storedJson = ({ dataDir }: TestServer, file: string) =>
  JSON.parse(readFileSync(join(dataDir, file), 'utf8'));

export function storeFile(dataDir: string, file: string, content: object | string): void {
  mkdirSync(dirname(join(dataDir, file)), { recursive: true });
  // A string is written as it is, which lets a test store deliberately broken JSON.
  writeFileSync(join(dataDir, file), typeof content === 'string' ? content : JSON.stringify(content));
}

/** Lista z banków podanych jako `{ numer utworu: plik }`. */
export const listOfBanks = (...banks: Record<string, string>[]) => ({
  banks: banks.map((tracks, index) => ({
    id: `b${index}`,
    name: `Bank ${index + 1}`,
    tracks: Object.entries(tracks).map(([id, audio]) => ({ id, audio, displayName: id })),
  })),
});

/** Zestaw z kafelków podanych jako `{ opis: plik }`. */
export const setOfTiles = (tiles: Record<string, string>) => ({
  tileCount: 8,
  tiles: Object.entries(tiles).map(([label, audio], index) => ({
    id: `t${index}`,
    label,
    audio,
    image: '🎉',
  })),
});
