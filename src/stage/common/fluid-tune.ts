/*
 * Translates between slider settings and the comma-separated number string that describes a fluid
 * background. Presets are stored as such strings; paramsFromPreset reads one into settings, and
 * buildHash lays changed settings over a preset to make a new string. resolveFluidDisplayState
 * sits on top and decides whether a manual string or the sliders give the final look. AT ties both
 * directions together, so a wrong position there would break reading and writing alike.
 */
import { clamp } from '../../core/common/numbers.ts';

/** Płynne tło bierze cały wygląd z jednego ciągu liczb; gospodarz stroi je kilkoma suwakami. Tu jest przekład. */

export const PRESET_HASHES: Readonly<Record<string, string>> = {
  mist: '#p=0.12,0.9,2,0.02,1,10,0,8,21,0,0,1,0,0,0,0,0,0,0,0,724242,1712176,3820139,8229045',
  ember: '#p=0.14,0.85,2.5,0.02,1,10,0,8,33,0,0,1,0,0,13,0,0,0,0,0,919817,2757648,9320994,13926988',
  dusk: '#p=0.1,1,2,0.02,1,10,0,8,48,0,0,1,0,0,14,0,0,0,0,0,657951,2759242,6963097,12162524',
  ink: '#p=0.12,0.8,3,0.03,1,10,0,8,18,0,0,1,0,0,10,0,0,0,0,0,657930,1579032,3421236,7237230',
  glow: '#p=0.15,0.9,2.5,0.02,1,10,0,8,60,0,0,1,0,0,13,0,0,0,0,0,397594,734272,1277301,8375743',
  aurora: '#p=0.12,1.1,2.5,0.02,1,10,0,8,30,0,0,1,0,0,17,0,0,0,0,0,330002,730676,1732452,7652011',
  deep: '#p=0.15,0.9,2,0.02,1,10,0,8,52,0,0,1,0,0,1,0,0,0,0,0,329485,725542,1715550,4878289',
  paper: '#p=0.1,0.9,2,0.03,1,10,0,8,24,0,0,1,0,0,0,0,0,0,0,0,16250093,15525334,14208181,12168080',
  lilac: '#p=0.12,0.85,2.5,0.02,1,10,0,8,41,0,0,1,0,0,13,0,0,0,0,0,16315900,15459063,13481706,10912984',
  shore: '#p=0.1,1,2,0.02,1,10,0,8,27,0,0,1,0,0,14,0,0,0,0,0,15988985,14675697,11130076,6269112',
};
export const FLUID_PRESETS: readonly string[] = Object.keys(PRESET_HASHES);

export const FIELD_OPTIONS = [
  { id: 0, label: 'Szum (mgła)' },
  { id: 1, label: 'Przepływ' },
  { id: 2, label: 'Komórki' },
  { id: 3, label: 'Gyroid' },
  { id: 10, label: 'Dym' },
  { id: 11, label: 'Kryształ' },
  { id: 13, label: 'Poświata (bloom)' },
  { id: 15, label: 'Marmur' },
  { id: 17, label: 'Kurtyna' },
  { id: 22, label: 'Topografia' },
  { id: 23, label: 'Wiry (eddy)' },
] as const;

/** Miejsca w ciągu. */
export const AT = {
  speed: 0,
  zoom: 1,
  warp: 2,
  grain: 3,
  palette: 7,
  seed: 8,
  field: 14,
  colors: 20,
} as const;
/**
 * buildHash writes this number when own colours are on, and paramsFromPreset takes it as the sign
 * that they are.
 */
const OWN_PALETTE = 8;
export const COLOR_FIELDS = ['color1', 'color2', 'color3', 'color4'] as const;

export interface FluidTuning {
  fluidPreset: string;
  speed: number;
  zoom: number;
  warp: number;
  grain: number;
  field: number;
  useCustomColors: boolean;
  color1: string;
  color2: string;
  color3: string;
  color4: string;
}

export type FluidRecord = Partial<FluidTuning> & {
  hash?: string;
  useManualHash?: boolean;
  manualHash?: string;
  hashManual?: string;
};

/**
 * Accepts a full string, text with '#p=' somewhere inside, or a bare list with 'p=' or '#' before
 * it. Nothing is dropped: an unreadable piece becomes NaN so that later numbers keep their
 * positions, and empty text gives one NaN.
 */
export function parseHashNumbers(hash = ''): number[] {
  const text = hash.trim();
  const start = text.indexOf('#p=');
  const list = start >= 0 ? text.slice(start + 3) : text.replace(/^(p=|#)/, '');
  return list.split(',').map((piece) => Number.parseFloat(piece));
}

/**
 * Each call parses afresh, so buildHash may overwrite the array without harming the preset.
 */
export const presetNumbers = (name = ''): number[] =>
  parseHashNumbers(PRESET_HASHES[FLUID_PRESETS.includes(name) ? name : 'mist']);

/**
 * toFixed limits the digits and Number removes the trailing zeros, so 0.30000000000000004 is
 * written as 0.3.
 */
const toHash = (numbers: readonly number[]) => `#p=${numbers.map((n) => Number(n.toFixed(3))).join(',')}`;

export function hexToFluidInt(color = ''): number {
  const digits = color.replace('#', '').trim();
  const full = digits.length === 3 ? digits.replace(/./g, '$&$&') : digits;
  return /^[0-9a-f]{6}$/i.test(full) ? Number.parseInt(full, 16) : 0;
}

/**
 * NaN becomes 0 and the rest is held within 24 bits. The padding matters for small values: 255
 * gives '#0000ff', not '#ff'.
 */
export function fluidIntToHex(value = 0): string {
  const whole = clamp(Math.trunc(value) || 0, 0, 0xffffff);
  return `#${whole.toString(16).padStart(6, '0')}`;
}

/**
 * Only the numbers fall back to mist; fluidPreset keeps the name it was given unless that is
 * empty.
 */
export function paramsFromPreset(name = ''): FluidTuning {
  const numbers = presetNumbers(name);
  const at = (place: number) => numbers[place] ?? 0;
  return {
    fluidPreset: name || 'mist',
    speed: at(AT.speed),
    zoom: at(AT.zoom),
    warp: at(AT.warp),
    grain: at(AT.grain),
    field: Math.round(at(AT.field)),
    useCustomColors: at(AT.palette) === OWN_PALETTE,
    color1: fluidIntToHex(at(AT.colors)),
    color2: fluidIntToHex(at(AT.colors + 1)),
    color3: fluidIntToHex(at(AT.colors + 2)),
    color4: fluidIntToHex(at(AT.colors + 3)),
  };
}
export const defaultsForPreset = (name?: string): FluidTuning => paramsFromPreset(name || 'mist');

const pattern = (field: number, last: number) => clamp(Math.round(field), 0, last);

export function buildHash(record: FluidRecord): string {
  const numbers = presetNumbers(record.fluidPreset);
  for (const key of ['speed', 'zoom', 'warp', 'grain'] as const) {
    // Only null and undefined leave the preset's number in place, so a slider set to 0 still
    // counts.
    if (record[key] != null) numbers[AT[key]] = Number(record[key]);
  }
  if (record.field != null) numbers[AT.field] = pattern(record.field, 23);
  if (record.useCustomColors) {
    numbers[AT.palette] = OWN_PALETTE;
    // Exactly four numbers are replaced, keeping the string's length. A missing colour becomes 0.
    numbers.splice(AT.colors, 4, ...COLOR_FIELDS.map((key) => hexToFluidInt(record[key])));
  }
  return toHash(numbers);
}

/**
 * A filled manualHash or hashManual wins even when useManualHash is off. The flag only decides
 * whether hash counts as manual.
 */
const manualString = ({ manualHash, hashManual, useManualHash, hash }: FluidRecord): string =>
  (manualHash || hashManual || '').trim() || (useManualHash ? (hash ?? '').trim() : '');

/** Karty w laptopach z Windows nie dają rady dużym wzorom. */
const WINDOWS_CAP = { zoom: 1.25, warp: 2.5, field: 6 } as const;

function clampFluidForWindows(record: FluidRecord): FluidRecord {
  const manual = manualString(record);
  const numbers = parseHashNumbers(manual);
  const capped = { ...record };
  for (const key of ['zoom', 'warp', 'field'] as const) {
    // With a manual string the values come from it, not from the sliders. Warp 5 in the string
    // becomes 2.5 in both places.
    const value = manual ? numbers[AT[key]] : record[key];
    // An absent value is skipped, which leaves it to the preset in buildHash.
    if (value == null) continue;
    capped[key] = Math.min(value, WINDOWS_CAP[key]);
    numbers[AT[key]] = capped[key];
  }
  // The capped string moves to hash and the manual fields are cleared, so the uncapped original
  // cannot win again in resolveFluidDisplayState.
  if (manual)
    return { ...capped, manualHash: '', hashManual: '', useManualHash: false, hash: toHash(numbers) };
  return capped.field == null ? capped : { ...capped, field: pattern(capped.field, WINDOWS_CAP.field) };
}

export function resolveFluidDisplayState(
  state: FluidRecord | undefined,
  onWindows = false,
): FluidRecord & { hash: string; fluidPreset: string } {
  if (!state) return { hash: '', fluidPreset: 'mist' };
  const record = onWindows ? clampFluidForWindows(state) : state;
  const withHash = (hash: string) => ({ ...record, hash, fluidPreset: record.fluidPreset || 'mist' });
  const manual = manualString(record);
  if (manual) return withHash(manual.startsWith('#') ? manual : `#${manual}`);
  // Picks up the string that the Windows step has just put into hash, instead of rebuilding it
  // from the sliders.
  if (onWindows && record.hash?.startsWith('#p=')) return withHash(record.hash);
  return withHash(buildHash(record));
}
