/*
 * Picks a sound by looking for words in tile labels and file names, then in the names of uploaded
 * files.
 */
import { readdirSync } from 'node:fs';
import { musicGamePlayUrl } from '../../../core/common/play-address.ts';
import { textOf } from '../../../core/common/read.ts';

/**
 * ł has no decomposition in NFD, so it is replaced separately. 'Trudne_Sprawy.MP3' becomes 'trudne
 * sprawy.mp3'.
 */
const fold = (text: unknown) =>
  textOf(text)
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replaceAll('ł', 'l')
    .replace(/[_-]+/g, ' ');

/**
 * A missing or unreadable folder counts as empty.
 */
function soundsIn(folder: string): string[] {
  try {
    return readdirSync(folder, { withFileTypes: true })
      .filter((entry) => !entry.isDirectory() && /\.(mp3|m4a|wav|ogg)$/i.test(entry.name))
      .map(({ name }) => name);
  } catch {
    return [];
  }
}

/** Słowa idą od najlepszego, małymi literami i bez ogonków. Każdy kafelek wygrywa z luźnym plikiem. */
export function findSamplerSoundUrl(
  words: readonly string[],
  tiles: readonly { label?: string; audio: string }[],
  uploadFolders: readonly string[],
): string | undefined {
  // All tiles are tried for one word before the next word gets a turn, so word order beats tile
  // order.
  for (const word of words) {
    const tile = tiles.find(({ label, audio }) =>
      [label, audio.split(/[\\/]/).pop()].some((name) => fold(name).includes(word)),
    );
    if (tile) return musicGamePlayUrl(tile.audio);
  }
  // Here the order of folders and files decides, and any word will do.
  const file = uploadFolders
    .flatMap(soundsIn)
    .find((name) => words.some((word) => fold(name).includes(word)));
  return file && `/uploads/${encodeURIComponent(file)}`;
}
