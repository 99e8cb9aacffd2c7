/*
 * Keeps the style and the text of the show's logo and caption within their limits. Stored data
 * goes through sanitizeStyle, and patches are laid over the current style and put through the same
 * sanitizers, so both routes end in the same ranges. The styleTo functions then turn the result
 * into the channel-like state objects. Whether the caption shows is decided by DmxShowText, not by
 * its style.
 */
import { clamp } from '../../../core/common/numbers.ts';
import { readNumber, readRecord, type UnknownRecord } from '../../../core/common/read.ts';
import { type CaptionPosition, POSITIONS } from '../captions.ts';

/**
 * effectIndex is a position in this list, so reordering it changes what a saved number means. The
 * length also sets the upper limit, now 14.
 */
export const TEXT_EFFECTS = [
  { id: 'static', label: 'Statyczny' },
  { id: 'typewriter', label: 'Wpisywanie' },
  { id: 'pulse', label: 'Pulse' },
  { id: 'flash', label: 'Błysk' },
  { id: 'glitch', label: 'Glitch' },
  { id: 'wave', label: 'Fala' },
  { id: 'ripple', label: 'Falowanie' },
  { id: 'sparkle', label: 'Brokat' },
  { id: 'scroll', label: 'Przewijanie' },
  { id: 'crawl', label: 'Napisy pion' },
  { id: 'neon', label: 'Neon' },
  { id: 'flame', label: 'Płomień' },
  { id: 'float', label: 'Unos' },
  { id: 'shake', label: 'Shake' },
  { id: 'beatzoom', label: 'Beat zoom' },
] as const;

export interface LogoStyle {
  visible: boolean;
  dimmer: number;
  sizePct: number;
  backdropDim: number;
  colorHue: 0;
  bounce: false;
  effectIndex: 0;
}

export interface TextStyle {
  effectIndex: number;
  sizePct: number;
  color: number;
  shadow: number;
  bounce: boolean;
}

export interface DmxShowStyle {
  logo: LogoStyle;
  text: TextStyle;
}

export interface DmxShowText {
  text: string;
  visible: boolean;
  position: CaptionPosition;
  fontIndex: number;
}

export const NO_TEXT: DmxShowText = { text: '', visible: false, position: 'center', fontIndex: 0 };

/** Co nie jest liczbą, staje się dolną granicą. */
export const wholeBetween = (value: unknown, min: number, max: number): number =>
  clamp(Math.round(readNumber(value) ?? min), min, max);

/**
 * Truncates where wholeBetween rounds: 3.9 is font 3.
 */
export const readFontIndex = (value: unknown): number => clamp(Math.trunc(readNumber(value) ?? 0), 0, 12);

function sanitizeLogo(raw: UnknownRecord = {}): LogoStyle {
  // A boolean visible wins; without it, a dimmer above 8 counts as visible. The dimmer is then
  // rewritten to 255 or 0, so 100 comes out as 255.
  const visible = typeof raw.visible === 'boolean' ? raw.visible : wholeBetween(raw.dimmer, 0, 255) > 8;
  return {
    visible,
    dimmer: visible ? 255 : 0,
    sizePct: wholeBetween(raw.sizePct ?? 60, 10, 100),
    backdropDim: wholeBetween(raw.backdropDim ?? 40, 0, 100),
    colorHue: 0,
    bounce: false,
    effectIndex: 0,
  };
}

/**
 * A missing size becomes 35, but one that is present and not a number becomes the lower limit, 5.
 */
export const sanitizeText = (raw: UnknownRecord = {}): TextStyle => ({
  effectIndex: wholeBetween(raw.effectIndex, 0, TEXT_EFFECTS.length - 1),
  sizePct: wholeBetween(raw.sizePct ?? 35, 5, 100),
  color: wholeBetween(raw.color, 0, 255),
  shadow: wholeBetween(raw.shadow ?? 180, 0, 255),
  bounce: Boolean(raw.bounce),
});

export function sanitizeStyle(raw: unknown): DmxShowStyle {
  const { logo, text } = readRecord(raw) ?? {};
  return { logo: sanitizeLogo(readRecord(logo)), text: sanitizeText(readRecord(text)) };
}

export const defaultStyle = (): DmxShowStyle => sanitizeStyle({});

/**
 * Merging comes before sanitizing, so fields left out of the patch keep their values instead of
 * returning to defaults. A logo or text that isn't a record changes nothing.
 */
export const patchStyle = (current: DmxShowStyle, { logo, text }: UnknownRecord): DmxShowStyle => ({
  logo: sanitizeLogo({ ...current.logo, ...readRecord(logo) }),
  text: sanitizeText({ ...current.text, ...readRecord(text) }),
});

/**
 * Each field is checked by itself and a wrong type keeps the current value. The check on fontIndex
 * matters: readFontIndex alone would turn a missing number into font 0.
 */
export const patchText = (current: DmxShowText, patch: UnknownRecord): DmxShowText => ({
  text: typeof patch.text === 'string' ? patch.text.slice(0, 500) : current.text,
  visible: typeof patch.visible === 'boolean' ? patch.visible : current.visible,
  position: POSITIONS.find((each) => each === patch.position) ?? current.position,
  fontIndex: typeof patch.fontIndex === 'number' ? readFontIndex(patch.fontIndex) : current.fontIndex,
});

export const styleToLogoState = ({ logo }: DmxShowStyle) => ({
  dimmer: logo.dimmer,
  effect: 0,
  size: 0,
  sizePct: logo.sizePct,
  scale: 0,
  color: [0, 0, 0],
  backdropDim: logo.backdropDim,
  strobe: 0,
  bounce: false,
  effectIndex: 0,
  visible: logo.visible,
});

/**
 * Any effect other than the first gives 180, and the exact choice travels in effectIndex, which
 * the spread of text adds.
 */
export const styleToTextState = ({ text }: DmxShowStyle, content: DmxShowText) => ({
  dimmer: content.visible ? 255 : 0,
  effect: text.effectIndex ? 180 : 0,
  size: 0,
  font: 0,
  bouncer: text.bounce ? 128 : 0,
  ...text,
});
