/*
 * Keeps the limits of the caption settings and turns an untrusted patch into a complete state.
 * Each field is checked alone, so one bad value falls back to the previous state without spoiling
 * the rest.
 */
import { clamp } from '../../core/common/numbers.ts';
import { readNumber, readRecord } from '../../core/common/read.ts';
import { defaultNapis2, type Napis2State, PRESETS } from '../../ui/common/napis2.ts';

export const POSITIONS = ['top', 'center', 'bottom'] as const;
export type CaptionPosition = (typeof POSITIONS)[number];
export const MODELS = ['ztext', 'splitting'] as const;
export const PRESET_KEYS = Object.keys(PRESETS) as readonly Napis2State['preset'][];

/** Najmniej, najwięcej i krok suwaka. */
export const RANGES = {
  fontSize: [4, 16, 0.5],
  zDepth: [0.2, 3, 0.1],
  zLayers: [4, 24, 1],
  zPersp: [200, 1400, 20],
  zSwayX: [0, 35, 1],
  zSwayY: [0, 30, 1],
  zSpeed: [0.05, 2, 0.05],
  spAmp: [0, 48, 1],
  spSpeed: [0.2, 4, 0.1],
  spStagger: [0.1, 1.4, 0.05],
  fontIndex: [0, 12, 1],
} as const;
export type CaptionFigure = keyof typeof RANGES;
const WHOLE: readonly CaptionFigure[] = ['zLayers', 'zPersp', 'fontIndex'];

/** Niewidoczny znak na końcu: prawdziwi Ania i Tomek też mogą pokazać swoje imiona. */
export const SAMPLE_TEXT = 'Ania & Tomek\u200b';

/**
 * Works on a copy, so prev stays unchanged. Without prev the gaps are filled from the defaults.
 */
export function sanitizeNapis2(patch: unknown, prev: Napis2State = defaultNapis2()): Napis2State {
  const given = readRecord(patch) ?? {};
  const next = { ...prev };
  if (typeof given.visible === 'boolean') next.visible = given.visible;
  if (typeof given.zFade === 'boolean') next.zFade = given.zFade;
  // Carriage returns go before the cut, so they do not use up the 400 characters.
  if (typeof given.text === 'string') next.text = given.text.replace(/\r/g, '').slice(0, 400);
  if (typeof given.color === 'string' && /^#[\da-f]{6}$/i.test(given.color)) next.color = given.color;
  next.position = POSITIONS.find((each) => each === given.position) ?? prev.position;
  next.model = MODELS.find((each) => each === given.model) ?? prev.model;
  next.preset = PRESET_KEYS.find((each) => each === given.preset) ?? prev.preset;
  for (const field of Object.keys(RANGES) as CaptionFigure[]) {
    const [low, high] = RANGES[field];
    // The fallback is clamped too, so an out-of-range number in prev is also pulled in. A fontSize
    // of 99 becomes 16. The slider step is not enforced.
    const number = clamp(readNumber(given[field]) ?? prev[field], low, high);
    // The limits of these fields are whole, so rounding after the clamp cannot leave the range:
    // zLayers 4.6 gives 5.
    next[field] = WHOLE.includes(field) ? Math.round(number) : number;
  }
  return next;
}

/**
 * Missing style fields come back as defaults, not as gaps.
 */
export function napis2StyleOnly(state: unknown): Omit<Napis2State, 'text'> {
  const { text: _, ...style } = sanitizeNapis2(state);
  return style;
}
