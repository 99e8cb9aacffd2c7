import {
  listOf,
  readInteger,
  readRecord,
  recordsOf,
  textOf,
  type UnknownRecord,
} from '../../core/common/read.ts';
import { DEFAULT_NAME, isNumberedBank } from './names.ts';
import type { Playable } from './play.ts';
import { DEFAULT_COLOR, type MusicTrack, type TrackListConfig } from './tracks.ts';

export interface MusicTile extends Playable {
  id: string;
  color: string;
  label: string;
  /** Emoji albo adres obrazka. */
  image: string;
}

export interface TileBank {
  id: string;
  name: string;
  tiles: MusicTile[];
}

export interface KolvatorBank {
  id: string;
  name: string;
  type: 'kolvator';
  tracks: MusicTrack[];
}

export interface SamplerConfig {
  tileCount: number;
  banks: TileBank[];
}

/** Banki kafelków, a za nimi banki Kolvatora. */
export interface SamplerPhoneView {
  tileCount: number;
  banks: (TileBank | KolvatorBank)[];
}

export interface OrvessaConfig {
  tileCount: number;
  tiles: MusicTile[];
  screenGraphic: string;
}

export const TILE_COUNT = 8;
export const PLAIN_BANK = 'Kafelki';
const KOLVATOR_BANK = '__kolvator__';

export const isPicture = (image: string): boolean => /^(\/|http)/.test(image);

export const readTile = (tile: UnknownRecord, position: number): MusicTile => ({
  ...tile,
  id: textOf(tile.id) || `t${position}`,
  color: textOf(tile.color) || DEFAULT_COLOR,
  label: textOf(tile.label),
  image: textOf(tile.image),
  audio: textOf(tile.audio),
  volume: tile.volume ?? 100,
  loop: tile.loop ?? false,
  ...{ isBackground: tile.isBackground ?? false, fadeOut: tile.fadeOut ?? false },
});

/** Dokładnie `count` kafelków: nadmiar odpada, a brakujące są puste. */
export const readTiles = (tiles: unknown, count: number): MusicTile[] =>
  Array.from({ length: count }, (_, position) =>
    readTile(readRecord(listOf(tiles)[position]) ?? {}, position),
  );

export function readOrvessaConfig(value: unknown): OrvessaConfig {
  const { tiles, screenGraphic } = readRecord(value) ?? {};
  return { tileCount: TILE_COUNT, tiles: readTiles(tiles, TILE_COUNT), screenGraphic: textOf(screenGraphic) };
}

/** Zestaw z pliku; bank bez własnej nazwy nazywa się jak zestaw. */
export function readSamplerSet(value: unknown, setName: string): SamplerConfig {
  const set = readRecord(value) ?? {};
  const tileCount = readInteger(set.tileCount) || TILE_COUNT;
  const stored = recordsOf(set.banks);
  if (stored.length === 0) stored.push({ name: PLAIN_BANK, tiles: set.tiles });
  const banks = stored.map((bank, index) => {
    const own = textOf(bank.name);
    const borrowed = stored.length > 1 ? `${setName} ${index + 1}` : setName;
    const name = own && !isNumberedBank(own) ? own : borrowed;
    return { id: `b${index + 1}`, name, tiles: readTiles(bank.tiles, tileCount) };
  });
  return { tileCount, banks };
}

/** Zestaw z edytora w postaci, w jakiej trafia do pliku; `undefined`, gdy to nie zestaw. */
export function savableSet(value: unknown): UnknownRecord | undefined {
  const set = readRecord(value);
  if (typeof set?.tileCount !== 'number') return undefined;
  if (listOf(set.banks).length > 0) return set;
  if (!Array.isArray(set.tiles)) return undefined;
  return { tileCount: set.tileCount, banks: [{ id: 'b1', name: PLAIN_BANK, tiles: set.tiles }] };
}

export const isGenericOvraSamplerBankName = (name: string): boolean =>
  /^(kafelki)?$/i.test(name.trim()) || isNumberedBank(name.trim());

/** Większość banków nazywa się „Kafelki”, a rząd takich samych zakładek nic by nie mówił. */
export function mergedOvraSamplerBankDisplayName(
  setName: string,
  innerIndex: number,
  innerTotal: number,
  ownName: string,
): string {
  if (!isGenericOvraSamplerBankName(ownName)) return ownName.trim();
  const label = setName.replace(/_/g, ' ').trim() || 'Bank';
  return innerTotal > 1 ? `${label} ${innerIndex + 1}` : label;
}

/** Zestaw, którego nie ma, zostawia po sobie bank pustych kafelków. */
export function buildOvraSamplerConfigFromBankAssignments(
  assignments: readonly unknown[],
  setOf: (name: string) => SamplerConfig | undefined,
): SamplerConfig {
  const banks = assignments.flatMap((entry) => {
    const setName = textOf(entry).trim() || DEFAULT_NAME;
    const own = (setOf(setName) ?? readSamplerSet({}, setName)).banks;
    return own.map(({ name, tiles }, index) => ({
      name: mergedOvraSamplerBankDisplayName(setName, index, own.length, name),
      tiles,
    }));
  });
  return { tileCount: TILE_COUNT, banks: banks.map((bank, index) => ({ id: `b${index + 1}`, ...bank })) };
}

export const samplerBanks = ({ banks }: SamplerPhoneView): TileBank[] =>
  banks.filter((bank): bank is TileBank => !('type' in bank));

export function buildOvraSamplerStateForPhone(
  config: SamplerConfig,
  dance: TrackListConfig,
): SamplerPhoneView {
  const lists = dance.banks?.map((bank, index) => ({ ...bank, id: bank.id || String(index) })) ?? [
    { id: '', name: '', tracks: dance.tracks ?? [] },
  ];
  const danceBanks = lists.map(
    ({ id, name, tracks }): KolvatorBank => ({
      id: KOLVATOR_BANK + id,
      name: `🎵 ${name || 'Kolvator'}`,
      type: 'kolvator',
      tracks: tracks.filter(({ audio }) => audio),
    }),
  );
  return { ...config, banks: [...config.banks, ...danceBanks.filter(({ tracks }) => tracks.length > 0)] };
}

/** Ten sam kafelek może stać w kilku bankach. */
export const tileKey = (bankIndex: number | null, tileId: string): string => `${bankIndex}:${tileId}`;
