import { type MasteredKind, MUSIC_NORM_TARGET_LUFS } from '../../../src/core/common/mastered.ts';
import type { Band } from '../band.ts';
import type { Piece } from '../piece.ts';

/** Nagranie z podpisem, pod którym stoi na liście albo na kafelku. */
export interface Titled extends Piece {
  title: string;
}

const plain = (title: string) =>
  title
    .toLowerCase()
    .replaceAll('ł', 'l')
    .replace(/ \(.*/, '')
    .normalize('NFD')
    .replace(/[^a-z0-9_ -]/g, '')
    .replace(/[ -]+/g, '-');

/** Od razu w głośności gier muzycznych, więc program nie musi robić wyrównanej kopii. */
export function mastered(
  kind: MasteredKind,
  title: string,
  play: () => Band,
  hall = 1.5,
  name = title,
): Titled {
  const file = `tramvela-${kind}-${plain(name)}`;
  return { file, title, play, hall, loudness: MUSIC_NORM_TARGET_LUFS, kilobits: 96 };
}
