import type { LoudnessStatus } from '../../core/common/mastered.ts';
import { recordsOf, textOf, type UnknownRecord } from '../../core/common/read.ts';
import { DEFAULT_NAME, isNumberedBank, randomLetters } from './names.ts';
import { DEFAULT_COLOR, type MusicTrack } from './tracks.ts';

export interface MusicGame {
  id: string;
  name: string;
  icon: string;
  screenGraphic: string;
  tracks: MusicTrack[];
}

export interface MusicGamesReply {
  games: MusicGame[];
  activeId: string | null;
  loudness: LoudnessStatus;
}

/** Lista Vavedor erera albo Deziz oruduzi, z której można zrobić grę. */
export interface LegacyList {
  engine: 'spiewaj' | 'bitwa';
  name: string;
  screenGraphic: string;
  banks: { name: string; tracks: MusicTrack[] }[];
}

/** Tak zaczyna się odmowa serwera, po której strona studia pozwala zacząć od nowa. */
export const DAMAGED = 'Plik z grami muzycznymi jest uszkodzony.';
export const GAME_ICON = '🎤';
export const LONGEST_NAME = 60;
export const LONGEST_ICON = 8;

export const LEGACY_ENGINES = {
  spiewaj: { name: 'Vavedor erera', icon: GAME_ICON, label: '🎤 Śpiewaj' },
  bitwa: { name: 'Deziz oruduzi', icon: '🎙️', label: '🎙️ Bitwa' },
} as const;

const musicGameId = () => `g${Date.now().toString(36)}${randomLetters(5)}`;

const cleanTrack = (track: UnknownRecord): MusicTrack => ({
  id: textOf(track.id) || musicGameId(),
  audio: textOf(track.audio),
  displayName: textOf(track.displayName),
  color: textOf(track.color) || DEFAULT_COLOR,
  ...(track.normalizedGain !== undefined && { normalizedGain: track.normalizedGain }),
});

export const cleanMusicGame = (game: UnknownRecord): MusicGame => ({
  id: textOf(game.id) || musicGameId(),
  name: (textOf(game.name) || 'Gra').slice(0, LONGEST_NAME),
  icon: (textOf(game.icon) || GAME_ICON).slice(0, LONGEST_ICON),
  screenGraphic: textOf(game.screenGraphic),
  tracks: recordsOf(game.tracks)
    .map(cleanTrack)
    .filter(({ audio }) => audio),
});

export const musicTracksSignature = (tracks: readonly MusicTrack[]): string =>
  tracks
    .map(({ audio }) => audio)
    .filter(Boolean)
    .sort()
    .join('\n');

const spaced = (name: string) => name.replace(/[_-]+/g, ' ');

export function legacyMusicGameName(list: LegacyList, bank: string, index: number, total: number): string {
  if (bank.trim() && !isNumberedBank(bank.trim())) return bank.trim();
  const own = spaced(list.name).trim();
  const base = own && own !== DEFAULT_NAME ? own : LEGACY_ENGINES[list.engine].name;
  return base.charAt(0).toUpperCase() + base.slice(1) + (total > 1 ? ` ${index + 1}` : '');
}

/** Import ze strony liczy także puste banki, żeby numer zgadzał się z tym, co gospodarz widzi. */
export function importedGameName({ engine, name, banks }: LegacyList, index: number): string {
  const own = banks[index]?.name ?? '';
  if (own && !isNumberedBank(own)) return own;
  const base = name === DEFAULT_NAME ? LEGACY_ENGINES[engine].name : spaced(name);
  return banks.length > 1 ? `${base} ${index + 1}` : base;
}

/** Każdy bank z utworami staje się grą, chyba że jest już gra o tej nazwie i tych samych plikach. */
export function addLegacyMusicGames(games: readonly MusicGame[], lists: readonly LegacyList[]): MusicGame[] {
  const keyOf = ({ name, tracks }: MusicGame) => `${name.toLowerCase()}|${musicTracksSignature(tracks)}`;
  const seen = new Set(games.map(keyOf));
  const all = [...games];
  for (const list of lists) {
    const used = list.banks.filter(({ tracks }) => tracks.length > 0);
    for (const [index, { name, tracks }] of used.entries()) {
      const game = cleanMusicGame({
        name: legacyMusicGameName(list, name, index, used.length),
        icon: LEGACY_ENGINES[list.engine].icon,
        screenGraphic: list.screenGraphic,
        tracks,
      });
      if (game.tracks.length === 0 || seen.has(keyOf(game))) continue;
      seen.add(keyOf(game));
      all.push(game);
    }
  }
  return all;
}
