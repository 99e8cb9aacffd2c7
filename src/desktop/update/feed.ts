/*
 * Reads the release feed of the site and turns it into checked values: a version, an installer
 * address with its sum, and a file name. The reply is untyped JSON, so each field is tested before
 * use. A null means there is nothing to offer, while a malformed reply throws.
 */
import { readRecord, type UnknownRecord } from '../../core/common/read.ts';
import { getHttps } from './https.ts';

export interface PendingRelease {
  version: string;
  changelog: string;
  asset: { url: string; sha256: string };
}

export interface Machine {
  platform: NodeJS.Platform;
  arch: string;
}

const LARGEST_REPLY = 256 * 1024;

/** Najnowsze wydanie według strony twórcy; `null`: nie ma żadnego. */
export async function fetchFeed(site: string): Promise<UnknownRecord | null> {
  const reply = await getHttps(
    `${site}/api/quiz/update`,
    { Accept: 'application/json', 'Cache-Control': 'no-cache' },
    12_000,
  );
  if (reply.statusCode !== 200) {
    // The body is not read, so the reply is destroyed to free its connection.
    reply.destroy();
    if (reply.statusCode === 404) return null;
    throw new Error(`HTTP ${reply.statusCode}`);
  }
  const parts: Buffer[] = [];
  let size = 0;
  for await (const part of reply) {
    size += part.length;
    // Checked before the part is kept, so memory stays bounded even when no length was declared; a
    // 300,000-byte changelog passes 262,144 and throws.
    if (size > LARGEST_REPLY) throw new Error('za duża odpowiedź');
    parts.push(part);
  }
  const release = readRecord(JSON.parse(Buffer.concat(parts).toString('utf8')));
  if (!release) throw new Error('odpowiedź bez wydania');
  return release;
}

/** Numer trafia do nazwy pliku, więc nie może z niej wyjść. */
export function readVersion({ version }: UnknownRecord): string | null {
  if (!version || version === '0.0.0') return null;
  // No slash or backslash passes, so `9/../../../zly` throws, while `1.8.7-beta.2` is accepted.
  if (typeof version !== 'string' || !/^[0-9A-Za-z.-]+$/.test(version)) throw new Error('zły numer wersji');
  return version;
}

export function assetForPlatform(release: UnknownRecord, { platform, arch }: Machine) {
  const macOS = arch === 'arm64' ? release.macArm : release.macIntel;
  const asset = readRecord(platform === 'win32' ? release.windows : platform === 'darwin' ? macOS : null);
  return typeof asset?.url === 'string' ? { url: asset.url, sha256: String(asset.sha256 ?? '') } : null;
}

/**
 * Version 1.9.0 gives `Tramvela.Quiz.Setup.1.9.0.exe` on win32 and `Tramvela.Quiz-1.9.0-arm64.dmg`
 * on an arm64 Mac.
 */
export function installerAssetName(version: string, { platform, arch }: Machine): string {
  if (platform === 'win32') return `Tramvela.Quiz.Setup.${version}.exe`;
  return `Tramvela.Quiz-${version}${arch === 'arm64' ? '-arm64' : ''}.dmg`;
}
