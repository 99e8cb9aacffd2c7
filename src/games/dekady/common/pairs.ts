/*
 * Turns a flat list of music tiles into question and answer pairs, and those into answer buttons.
 * A tile naming a decade, in its display name or else its file name, is an answer; the others wait
 * as questions. If no tile names a decade, tiles are paired by position and carry no year.
 */
import { textOf } from '../../../core/common/read.ts';
import type { MusicTrack } from '../../../music/common/tracks.ts';

/** Fragment piosenki i nagrana do niego odpowiedź. */
export interface DekadyPair {
  q: MusicTrack;
  a: MusicTrack;
  label: string;
  year: number | null;
}

const WHOLE_NAME = /^(?:dekad[ayo]?|lata)? *['’]?(\d0|(?:19|20)\d0) *(?:te|- ?te|-?ych|['’]?s)?$/i;
/** Własna granica słowa, bo dla `\b` polska litera już nią jest. */
const INSIDE_NAME = /(?:^|[^\p{L}\d])lata *['’]?(\d{4}|\d\d)(?!\d)/iu;

export const nameOf = ({ displayName }: MusicTrack): string => textOf(displayName).trim();

export function decadeLabel(tileName: unknown): { label: string; year: number } | undefined {
  const name = textOf(tileName)
    .replace(/\.(mp3|wav|m4a|ogg|vdjsample)$/i, '')
    .replace(/[_\s]+/g, ' ')
    .trim();
  const digits = (WHOLE_NAME.exec(name) ?? INSIDE_NAME.exec(name))?.[1];
  // A two-digit or four-digit number must end in 0, so 85 is refused rather than rounded to a
  // decade.
  if (!digits?.endsWith('0')) return undefined;
  const number = Number(digits);
  // Decides the century of two-digit names: 30 to 90 fall in the 1900s, while 00, 10 and 20 fall
  // in the 2000s.
  const century = number >= 30 ? 1900 : 2000;
  const year = number >= 1000 ? number : century + number;
  // The 2000s keep four digits, so 1920 reads „Lata 20” and 2020 reads „Lata 2020” without
  // clashing.
  return { label: `Lata ${year >= 2000 ? year : year % 100}`, year };
}

const decadeOf = (tile: MusicTrack) =>
  decadeLabel(tile.displayName) ?? decadeLabel(tile.audio.split('/').pop());

function plainPairs(tiles: readonly MusicTrack[]): DekadyPair[] {
  return tiles.flatMap((a, place) => {
    const q = tiles[place - 1];
    return q && place % 2 === 1
      ? [{ q, a, label: nameOf(a) || `Odpowiedź ${(place + 1) / 2}`, year: null }]
      : [];
  });
}

/** Odpowiedź bierze najstarsze czekające pytanie, więc kafelki mogą iść na przemian albo w dwóch blokach. */
export function buildPairs(tracks: readonly MusicTrack[]): DekadyPair[] {
  // Tiles without sound go first; otherwise they would shift the places that `plainPairs` counts.
  const tiles = tracks.filter(({ audio }) => audio);
  if (!tiles.some(decadeOf)) return plainPairs(tiles);
  const waiting: MusicTrack[] = [];
  const pairs: DekadyPair[] = [];
  for (const tile of tiles) {
    const decade = decadeOf(tile);
    // A decade with no question waiting is skipped, as is a question that never meets a decade.
    const q = decade && waiting.shift();
    if (!decade) waiting.push(tile);
    else if (q) pairs.push({ q, a: tile, ...decade });
  }
  return pairs;
}

export function optionsFor(pairs: readonly DekadyPair[]): string[] {
  // Pairs without years compare as equal, and the stable sort leaves them in game order.
  const inTimeOrder = [...pairs].sort((a, b) => (a.year === null || b.year === null ? 0 : a.year - b.year));
  return [...new Set(inTimeOrder.map(({ label }) => label))];
}
