import { clamp } from '../../core/common/numbers.ts';
import { readRecord, readText, type UnknownRecord } from '../../core/common/read.ts';
import { COLOR_FIELDS, FLUID_PRESETS, type FluidTuning, paramsFromPreset } from './fluid-tune.ts';

export interface AuroraBackgroundSettings {
  themePreset: string;
  curtains: number;
  hueLow: number;
  hueHigh: number;
  thickness: number;
  brightness: number;
  speed: number;
  blur: number;
  tilt: number;
  floor: string;
  dither: boolean;
  fps: number;
  saturate: number;
}

export interface FluidBackgroundSettings extends FluidTuning {
  hash: string;
  blur: number;
  dim: number;
  dimColor: string;
  useManualHash: boolean;
  manualHash: string;
}

export interface MilkdropSettings {
  presetName: string;
}

export interface VizSettings {
  deruzede?: AuroraBackgroundSettings;
  fluidBg?: FluidBackgroundSettings;
  milkdrop?: MilkdropSettings;
}

export const DEFAULT_AURORA: AuroraBackgroundSettings = {
  themePreset: 'verdanta',
  curtains: 16,
  hueLow: 85,
  hueHigh: 165,
  thickness: 0.6,
  brightness: 1,
  speed: 1,
  blur: 1.5,
  tilt: 22,
  floor: '#030503',
  dither: true,
  fps: 30,
  saturate: 1,
};

export const DEFAULT_FLUID: FluidBackgroundSettings = {
  ...paramsFromPreset('mist'),
  useCustomColors: false,
  hash: '',
  blur: 20,
  dim: 0.35,
  dimColor: '#000000',
  useManualHash: false,
  manualHash: '',
};

type Ranges = Readonly<Record<string, readonly [number, number]>>;

const AURORA_RANGES: Ranges = {
  curtains: [4, 48],
  hueLow: [0, 360],
  hueHigh: [0, 360],
  thickness: [0.1, 2],
  brightness: [0, 3],
  speed: [0, 4],
  blur: [0, 6],
  tilt: [-45, 45],
  fps: [10, 60],
  saturate: [0, 3],
};

const FLUID_RANGES: Ranges = {
  blur: [0, 120],
  dim: [0, 1],
  speed: [0.02, 2.5],
  zoom: [0.25, 4],
  warp: [0, 14],
  grain: [0, 0.2],
  field: [0, 23],
};

function numbers(patch: UnknownRecord, ranges: Ranges): Record<string, number> {
  const taken: Record<string, number> = {};
  for (const [key, [low, high]] of Object.entries(ranges)) {
    const value = readRecord(patch[key]) ? Number.NaN : Number(patch[key]);
    if (Number.isFinite(value)) taken[key] = clamp(value, low, high);
  }
  return taken;
}

const isColor = (value: unknown) => typeof value === 'string' && /^#[0-9a-f]{6}$/i.test(value);
const colors = (patch: UnknownRecord, keys: readonly string[]) =>
  Object.fromEntries(keys.filter((key) => isColor(patch[key])).map((key) => [key, patch[key]]));

export function mergeAurora(current: AuroraBackgroundSettings, change: unknown): AuroraBackgroundSettings {
  const patch = readRecord(change) ?? {};
  return {
    ...current,
    themePreset: readText(patch.themePreset, 32) || current.themePreset,
    dither: patch.dither === undefined ? current.dither : Boolean(patch.dither),
    ...numbers(patch, AURORA_RANGES),
    ...colors(patch, ['floor']),
  };
}

function manualString({ useManualHash, manualHash, hash }: UnknownRecord) {
  const using = (text: string) => ({ useManualHash: true, manualHash: text.trim().slice(0, 512) });
  if (useManualHash === true && typeof manualHash === 'string') return using(manualHash);
  if (useManualHash === false) return { useManualHash, manualHash: '' };
  return typeof hash === 'string' && hash.trim() ? using(hash) : {};
}

export function mergeFluid(current: FluidBackgroundSettings, change: unknown): FluidBackgroundSettings {
  const patch = Object.fromEntries(
    Object.entries(readRecord(change) ?? {}).filter(([, value]) => value !== null),
  );
  const merged = {
    ...current,
    fluidPreset: FLUID_PRESETS.find((name) => name === patch.fluidPreset) ?? current.fluidPreset,
    ...manualString(patch),
    ...numbers(patch, FLUID_RANGES),
    ...colors(patch, ['dimColor', ...COLOR_FIELDS]),
    ...(typeof patch.useCustomColors === 'boolean' && { useCustomColors: patch.useCustomColors }),
  };
  return { ...merged, field: Math.round(merged.field), hash: '' };
}
