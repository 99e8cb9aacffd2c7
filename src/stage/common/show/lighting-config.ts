/*
 * Holds the layout of the television's channels and turns it into reads and writes on a DMX
 * buffer. normalizeConfig builds a usable configuration from defaults and whatever was stored. Its
 * block then serves both ways: readBlock takes named values out of a buffer, and
 * slidersToDmxBuffer makes a buffer from simulator sliders. Both go through channelIndex, so they
 * agree on where a channel lies.
 */
import { clamp } from '../../../core/common/numbers.ts';
import { readRecord, textOf, type UnknownRecord } from '../../../core/common/read.ts';

export const EVENT_LOGO = '/img/prezentacje/event-logo.png';

/** Kanały telewizora, w kolejności suwaków symulatora. */
export const VIZ_CHANNELS = [
  'dimmer',
  'shutter',
  'preset',
  'preset2',
  'color1R',
  'color1G',
  'color1B',
  'effect',
] as const;
export const VIZ_CHANNEL_COUNT = VIZ_CHANNELS.length;
export const UNIVERSE_SIZE = 512;

export interface DmxBlock {
  label: string;
  baseAddress: number;
  channels: Record<string, number>;
}

export interface LightingTvConfig {
  version: 2;
  enabled: boolean;
  /** `universe`, które nie jest liczbą, wpuszcza wszystkie. */
  artnet: { port: number; universe: unknown; bindAddress: string };
  blocks: { viz: DmxBlock };
  logoUrl: string;
  notes: string;
  startAddress: number;
}

/** Liczba z początkowych cyfr: „12ch” to 12. */
export const leadingInteger = (value: unknown): number => Number.parseInt(textOf(value), 10) || 0;

/**
 * The eight channels must fit below the end of the universe, so the highest start is 512 - 8 + 1 =
 * 505. Unreadable input gives 1.
 */
export const clampVizStartAddress = (start: unknown): number =>
  clamp(leadingInteger(start), 1, UNIVERSE_SIZE - VIZ_CHANNEL_COUNT + 1);

export function normalizeConfig(base: LightingTvConfig, stored: UnknownRecord): LightingTvConfig {
  const storedViz = readRecord(readRecord(stored.blocks)?.viz);
  // Pierwsza wersja miała inny układ kanałów; zostaje z niej tylko adres.
  const kept = stored.version === 2 ? storedViz : undefined;
  const { viz } = base.blocks;
  const baseAddress = clampVizStartAddress(storedViz?.baseAddress ?? viz.baseAddress);
  const channels = { ...viz.channels, ...(readRecord(kept?.channels) as DmxBlock['channels']) };
  // The order of the spreads matters: stored values cover the defaults, and the fields listed
  // after them win over both. startAddress repeats the clamped address so that the two agree.
  return {
    ...base,
    ...stored,
    version: 2,
    artnet: { ...base.artnet, ...readRecord(stored.artnet) },
    blocks: { viz: { ...viz, ...kept, baseAddress, channels } },
    logoUrl: EVENT_LOGO,
    startAddress: baseAddress,
  };
}

/**
 * Addresses count from 1 and offsets from 0: base address 10 with offset 2 is index 11.
 */
const channelIndex = (baseAddress: number, offset: number) =>
  Math.trunc(baseAddress) - 1 + Math.trunc(offset);

/**
 * An index outside the buffer reads as 0, so a short frame looks like channels turned down.
 */
export const readChannel = (dmx: ArrayLike<number>, baseAddress: number, offset: number): number =>
  dmx[channelIndex(baseAddress, offset)] ?? 0;

export const readBlock = (dmx: ArrayLike<number>, block: DmxBlock): Record<string, number> =>
  Object.fromEntries(
    Object.entries(block.channels).map(([name, offset]) => [
      name,
      readChannel(dmx, block.baseAddress, offset),
    ]),
  );

export function slidersToDmxBuffer(sliders: readonly unknown[], block: DmxBlock): Uint8Array {
  const dmx = new Uint8Array(UNIVERSE_SIZE);
  VIZ_CHANNELS.forEach((name, place) => {
    // Zapis poza tablicą bajtów po prostu przepada.
    const index = channelIndex(block.baseAddress, block.channels[name] ?? place);
    // Clamping comes before the write because a byte array wraps: 256 would be stored as 0.
    dmx[index] = clamp(leadingInteger(sliders[place]), 0, 255);
  });
  return dmx;
}
