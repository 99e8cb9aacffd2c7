/*
 * Turns settings of unknown shape into complete, bounded display settings for the guest gallery
 * and the photo booth. Each normalizer lays the input over the current settings and then checks
 * every field, so a partial change keeps the rest. Results are built field by field, which leaves
 * unknown keys behind.
 */
import { clamp } from '../../core/common/numbers.ts';
import { readRecord } from '../../core/common/read.ts';

/**
 * The first name is also what oneOf falls back to, so reordering the list changes the fallback.
 * The same goes for MORPHS.
 */
export const TRANSITIONS = ['fade', 'slide-left', 'slide-up'] as const;
export type Transition = (typeof TRANSITIONS)[number];

export const MORPHS = ['blur-scale', 'crossfade', 'zoom'] as const;
export type Morph = (typeof MORPHS)[number];

export interface GuestPhotosDisplaySettings {
  slideSec: number;
  betweenSec: number;
  transition: Transition;
}

export const DEFAULT_DISPLAY: GuestPhotosDisplaySettings = { slideSec: 5, betweenSec: 1, transition: 'fade' };

export const DEFAULT_CONTENT_FILTERS = {
  classicPhoto: true,
  classicTemplate: true,
  aiPhoto: true,
  aiResult: true,
  aiTemplate: true,
};
/**
 * Derived from the defaults: a flag added there joins this type and the loop in
 * normalizeContentFilters.
 */
export type BoothContentFilters = typeof DEFAULT_CONTENT_FILTERS;

export interface BoothDisplaySettings {
  classicSec: number;
  classicTransition: Transition;
  aiRawSec: number;
  aiMorphSec: number;
  aiMorphType: Morph;
  aiResultSec: number;
  betweenSec: number;
  betweenTransition: Transition;
  contentFilters: BoothContentFilters;
}

export const DEFAULT_DISPLAY_SETTINGS: BoothDisplaySettings = {
  classicSec: 5,
  classicTransition: 'fade',
  aiRawSec: 2,
  aiMorphSec: 1,
  aiMorphType: 'blur-scale',
  aiResultSec: 5,
  betweenSec: 1,
  betweenTransition: 'fade',
  contentFilters: DEFAULT_CONTENT_FILTERS,
};

/**
 * parseInt reads leading digits, so "12 s" gives 12 and 2.9 gives 2. Objects, arrays and null are
 * ruled out first, as an array like [7] would otherwise be read as 7. Numbers out of range are
 * clamped, so 0 becomes 1 by default; only unreadable input takes the fallback.
 */
function seconds(value: unknown, fallback: number, least = 1, most = 120): number {
  const number = typeof value === 'object' ? Number.NaN : Number.parseInt(String(value), 10);
  return Number.isNaN(number) ? fallback : clamp(number, least, most);
}

/**
 * The tuple type demands at least one name, so names[0] exists.
 */
const oneOf = <T>(names: readonly [T, ...T[]], value: unknown): T =>
  names.find((name) => name === value) ?? names[0];

/** Pole, którego nie podano, zostaje; pole bez sensu wraca do wartości domyślnej. */
export function normalizeDisplaySettings(
  input: unknown,
  current = DEFAULT_DISPLAY,
): GuestPhotosDisplaySettings {
  // A key that is present but undefined still overrides current, and then ends up at the default.
  const wanted = { ...current, ...readRecord(input) };
  return {
    slideSec: seconds(wanted.slideSec, DEFAULT_DISPLAY.slideSec),
    betweenSec: seconds(wanted.betweenSec, DEFAULT_DISPLAY.betweenSec, 0, 30),
    transition: oneOf(TRANSITIONS, wanted.transition),
  };
}

export function normalizeContentFilters(
  input: unknown,
  current = DEFAULT_CONTENT_FILTERS,
): BoothContentFilters {
  const wanted = { ...current, ...readRecord(input) };
  // A copy, because the loop below writes into it and the shared defaults must stay as they are.
  const filters = { ...DEFAULT_CONTENT_FILTERS };
  // Goes through the known flags only. Anything except a literal false, including 0 and undefined,
  // leaves a flag on.
  for (const flag of Object.keys(filters) as (keyof BoothContentFilters)[])
    filters[flag] = wanted[flag] !== false;
  return filters;
}

export function normalizeBoothSettings(
  input: unknown,
  current = DEFAULT_DISPLAY_SETTINGS,
): BoothDisplaySettings {
  // The spread is shallow: an input of { contentFilters: { aiTemplate: false } } replaces the
  // whole filter object here. That is why current.contentFilters is passed on separately below;
  // without it the other flags would return to their defaults.
  const wanted = { ...current, ...readRecord(input) };
  const defaults = DEFAULT_DISPLAY_SETTINGS;
  return {
    classicSec: seconds(wanted.classicSec, defaults.classicSec),
    classicTransition: oneOf(TRANSITIONS, wanted.classicTransition),
    aiRawSec: seconds(wanted.aiRawSec, defaults.aiRawSec),
    aiMorphSec: seconds(wanted.aiMorphSec, defaults.aiMorphSec),
    aiMorphType: oneOf(MORPHS, wanted.aiMorphType),
    aiResultSec: seconds(wanted.aiResultSec, defaults.aiResultSec),
    betweenSec: seconds(wanted.betweenSec, defaults.betweenSec),
    betweenTransition: oneOf(TRANSITIONS, wanted.betweenTransition),
    contentFilters: normalizeContentFilters(wanted.contentFilters, current.contentFilters),
  };
}
