/*
 * Translates raw channel levels and percentages into the look of the show text: effect, colour,
 * size, shadow, glitter and movement on the beat. Most of it is plain mapping from a number to a
 * value or a CSS string. Movement is the exception: nextMotion takes the previous BeatMotion and
 * one BeatFrame and returns the next motion, so the caller starts from AT_REST and feeds the
 * result back in frame by frame.
 */
import { clamp } from '../../../core/common/numbers.ts';
import { type DmxShowText, TEXT_EFFECTS } from './overlay-style.ts';

export type TextEffect = (typeof TEXT_EFFECTS)[number]['id'];

/** Po szesnaście poziomów kanału na efekt; ostatni bierze resztę. */
export const EFFECT_BANDS = TEXT_EFFECTS.map(({ id }, index) => ({
  id,
  max: index === TEXT_EFFECTS.length - 1 ? 255 : 16 * index + 15,
}));

/**
 * Bands are ordered by their upper end, so the first match is the right one: 15 gives the first
 * effect and 16 the second.
 */
export const effectFromChannel = (value: number): TextEffect =>
  EFFECT_BANDS.find(({ max }) => clamp(value, 0, 255) <= max)?.id ?? 'static';

/**
 * Zero means white rather than a hue. The scale ends at 359, not 360, so the top level does not
 * come round to the same red as hue 0; 128 gives 180.
 */
export const colorFromChannel = (value: number): string =>
  value > 0 ? `hsl(${Math.round((Math.min(value, 255) / 255) * 359)}, 92%, 62%)` : '#ffffff';

/** Co ile uderzeń napis podskakuje. */
export function bounceIntervalFromChannel(value: number): number {
  if (value <= 0) return 0;
  if (value <= 50) return 4;
  return value <= 100 ? 2 : 1;
}

/**
 * The pieces meet at their borders, 1.22 at level 50 and 1.32 at 100, so moving a fader across
 * them does not make the size jump. From 200 upwards the result stays at 1.46.
 */
export function bouncerScaleMax(value: number): number {
  if (value <= 0) return 1;
  if (value <= 50) return 1.1 + (0.12 * value) / 50;
  if (value <= 100) return 1.22 + (0.1 * (value - 50)) / 50;
  return Math.min(1.46, 1.32 + (0.14 * (value - 100)) / 100);
}

/**
 * Level 0 still casts a shadow, 4 px down with 8 px of blur; 255 gives 40 px and 80 px. The other
 * two layers have no offset and form a halo.
 */
export function shadowFromChannel(value: number): string {
  const s = value / 255;
  const blur = 8 + 72 * s;
  const black = (opacity: number) => `rgba(0, 0, 0, ${opacity.toFixed(2)})`;
  return [
    `0 ${(4 + 36 * s).toFixed(1)}px ${blur.toFixed(1)}px ${black(0.5 + 0.5 * s)}`,
    `0 0 ${Math.round(1.6 * blur)}px ${black(0.35 + 0.55 * s)}`,
    `0 0 ${Math.round(12 + 40 * s)}px ${black(0.25 + 0.5 * s)}`,
  ].join(', ');
}

/**
 * Centred text uses the percentage directly. Elsewhere 5 to 100 percent is stretched over 10 to 58
 * vw and 6 to 20 vh, so 52.5 gives 34vw and 13vh.
 */
export function textSize(sizePct: number, position: DmxShowText['position']): string {
  if (position === 'center') return `min(${sizePct}vw, ${sizePct}vh)`;
  const t = clamp((sizePct - 5) / 95, 0, 1);
  return `min(${(10 + 48 * t).toFixed(2)}vw, ${(6 + 14 * t).toFixed(2)}vh)`;
}

/** Pierwsze `count` znaków; końce wierszy się nie liczą. */
export function typedText(text: string, count: number): string {
  // Spreading the text splits it by code points, so an emoji made of two code units is not cut in
  // half. For `ab`, a line break and `cd`, a count of 3 keeps the break and `c`; a count of 2
  // drops the break as well.
  let left = count;
  return [...text].filter((sign) => (sign === '\n' ? left > 0 : left-- > 0)).join('');
}

/** Ten sam napis ma zawsze ten sam brokat, więc kolejne ramki nim nie migają. */
export function sparkles(text: string, effect: number) {
  let state = [...`${text}${effect}`].reduce(
    (hash, sign) => (Math.imul(31, hash) + sign.charCodeAt(0)) | 0,
    0,
  );
  function between(low: number, high: number) {
    // The mask keeps the state non-negative, so the remainder below stays within 0 to 999 and the
    // upper bound is never reached. That is why the index into the three kinds cannot run past the
    // end.
    state = (Math.imul(state, 1103515245) + 12345) & 0x7fffffff;
    return low + ((state % 1000) / 1000) * (high - low);
  }
  // There are 14 sparkles at effect 0 and 48 at 255. The fields draw from one sequence in the
  // order written, so reordering them changes the whole pattern.
  return Array.from({ length: 14 + Math.round((34 * effect) / 255) }, () => ({
    top: between(5, 95),
    left: between(4, 96),
    delay: between(0, 4),
    duration: between(0.7, 3.1),
    size: between(2, 8),
    kind: ['dot', 'flare', 'star'][Math.floor(between(0, 3))],
  }));
}

export interface BeatMotion {
  seed: number;
  zoom: number;
  flash: number;
  burst: number;
  x: number;
  y: number;
}

export const AT_REST: BeatMotion = { seed: 0, zoom: 1, flash: 1, burst: 0, x: 0, y: 0 };

export interface BeatFrame {
  id: TextEffect;
  effect: number;
  bouncing: boolean;
  isBeat: boolean;
  now: number;
}

const JITTER_PX: Partial<Record<TextEffect, number>> = { glitch: 6, shake: 4 };
export const jitters = (id: TextEffect): boolean => id in JITTER_PX;
/**
 * Moves a value towards 1 and keeps the given share of its distance: 1.22 with 0.82 kept becomes
 * 1.1804.
 */
const relax = (value: number, kept: number) => kept * value + 1 - kept;

export function nextMotion(last: BeatMotion, { id, effect, bouncing, isBeat, now }: BeatFrame): BeatMotion {
  // An effect level of 0 counts as 180 here, so an unset level still moves visibly.
  const strength = (effect || 180) / 255;
  const seed = (last.seed + 1) % 1000;
  const next = { ...last, seed, zoom: relax(last.zoom, 0.92), flash: relax(last.flash, 0.92) };
  const peak = id === 'beatzoom' ? 1 + 0.35 * strength : 1.22;
  // Both zoom and flash relax from `last`, not from the values already relaxed above, so the
  // faster 0.82 replaces the 0.92 and does not add to it.
  if (id === 'beatzoom' || bouncing) next.zoom = isBeat ? peak : relax(last.zoom, 0.82);
  // Full-strength glitch swings up to 6 px sideways and 3.6 px vertically. Without jitter the
  // reach is 0 and any leftover offset shrinks by a fifth per frame.
  const reach = (JITTER_PX[id] ?? 0) * strength;
  next.x = reach ? Math.sin(now * 0.05 + seed) * reach : 0.8 * last.x;
  next.y = reach ? Math.cos(now * 0.07 + seed) * reach * 0.6 : 0.8 * last.y;
  if (id === 'flash') next.flash = isBeat ? 1.35 : relax(last.flash, 0.82);
  if (id === 'sparkle' && isBeat) Object.assign(next, { burst: 1, flash: 1.15 });
  return next;
}
