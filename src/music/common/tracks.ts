import { listOf, readList, readNumber, readRecord, recordsOf, textOf } from '../../core/common/read.ts';
import { displayNameFromAudioPath } from './names.ts';
import type { Playable } from './play.ts';

export interface MusicTrack extends Playable {
  id: string;
  displayName?: string;
  color?: string;
}

export interface TrackBank {
  id: string;
  name: string;
  tracks: MusicTrack[];
  icon?: string;
}

export interface TrackListConfig {
  banks?: TrackBank[];
  /** Dawny zapis: jeden bank bez nazwy. */
  tracks?: MusicTrack[];
  screenGraphic?: string;
  /** Tylko w pamięci: lista jest grą ze studia. */
  musicGameId?: string;
}

export const DEFAULT_COLOR = '#3498db';

export const RGB_16: readonly string[] = [
  ...['#000000', '#ffffff', '#808080', '#c0c0c0', '#800000', '#ff0000', '#800080', '#ff00ff'],
  ...['#008000', '#00ff00', '#808000', '#ffff00', '#000080', '#0000ff', '#008080', '#00ffff'],
];

/** Pola, których nie znamy, zostają, jakie były. */
export const readTracks = (tracks: unknown): MusicTrack[] =>
  recordsOf(tracks).map((track) => ({ ...track, id: textOf(track.id), audio: textOf(track.audio) }));

export function readTrackList(value: unknown): TrackListConfig {
  const { musicGameId: _, ...list } = readRecord(value) ?? {};
  if (!readList(list.banks)) return { ...list, banks: undefined, tracks: readTracks(list.tracks) };
  const banks = recordsOf(list.banks).map((bank) => ({
    ...bank,
    id: textOf(bank.id),
    name: textOf(bank.name),
    tracks: readTracks(bank.tracks),
  }));
  return { ...list, banks };
}

export const isSavableList = (value: unknown): boolean => {
  const { tracks, banks } = readRecord(value) ?? {};
  return Array.isArray(tracks) || listOf(banks).length > 0;
};

export const iterMusicGameTracks = ({ banks, tracks }: TrackListConfig): MusicTrack[] =>
  banks ? banks.flatMap((bank) => bank.tracks) : (tracks ?? []);

/** Zawsze co najmniej jeden bank. */
export const banksOf = ({ banks, tracks }: TrackListConfig, firstName: string): TrackBank[] =>
  banks?.length ? banks : [{ id: 'b1', name: firstName, tracks: tracks ?? [] }];

export const clampIndex = (index: unknown, count: number): number =>
  Math.max(0, Math.min(count - 1, Math.floor(readNumber(index) ?? 0)));

export const clampMusicGameBankIndex = ({ banks }: TrackListConfig, index: unknown): number =>
  clampIndex(index, banks?.length ?? 0);

export const trackLabel = ({ displayName, audio }: MusicTrack): string =>
  displayName || displayNameFromAudioPath(audio);

export function playableTrack(tracks: readonly MusicTrack[], id: string): MusicTrack | undefined {
  const track = id ? tracks.find((one) => one.id === id) : undefined;
  return track?.audio ? track : undefined;
}
