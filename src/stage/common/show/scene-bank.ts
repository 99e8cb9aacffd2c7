/*
 * Turns the stored show bank into typed settings and carries scenes between that bank and the TV
 * state. Stored data enters through readBank, which repairs the logo and style fields but passes
 * scene contents and playback numbers on unchecked; sceneToTvState, styleFromScene and dueScene
 * bound those when they use them. sceneFromTvState goes the other way and writes the field names
 * that the two scene readers look up. The module keeps no state and reads no clock, so callers
 * pass in `now`.
 */
import { listOf, readNumber, readRecord, textOf, type UnknownRecord } from '../../../core/common/read.ts';
import { EVENT_LOGO, leadingInteger } from './lighting-config.ts';
import {
  type DmxShowStyle,
  readFontIndex,
  sanitizeStyle,
  sanitizeText,
  type TextStyle,
  wholeBetween,
} from './overlay-style.ts';
import { DARK_VIZ, type DmxTvState, type StageLook } from './tv-state.ts';

export const BANK_FILE = 'dmx-show-bank.json';
export const MAX_SCENES = 200;

export const LOGO_GRAPHICS: ReadonlyMap<string, string> = new Map(
  ['18', '30', '40', '50', 'heart'].map((id) => [id, `/img/dmx-logos/${id}.svg`]),
);

/** Sceny z pliku zostają takie, jakie były, więc ich liczby sprawdza się dopiero przy użyciu. */
export interface DmxShowScene {
  id?: string;
  name?: string;
  createdAt?: number;
  viz?: UnknownRecord;
  logo?: UnknownRecord;
  text?: UnknownRecord;
}

export interface BankPlayback {
  enabled: boolean;
  intervalSec: number;
  index: number;
}

export interface DmxShowBank {
  scenes: DmxShowScene[];
  playback: BankPlayback;
  logoGraphic: string;
  customLogoUrl: string;
  logoNumber: string;
  logoNumberFontIndex: number;
  liveStyle: DmxShowStyle;
}

export const isValidLogoGraphic = (id: unknown): id is string =>
  typeof id === 'string' && (['default', 'custom', 'number'].includes(id) || LOGO_GRAPHICS.has(id));

/**
 * The `s` flag lets the dot match line breaks too, so everything after the first question mark
 * goes, even in a text of several lines.
 */
export const stripQuery = (url: string): string => url.replace(/\?.*/s, '').trim();

/**
 * The query is cut before the checks, so `/uploads/a.png?v=3` becomes `/uploads/a.png`. A path
 * outside `/uploads/`, or one containing `..`, gives an empty string, which shownGraphic and
 * getDmxShowLogoBaseUrl treat as no custom logo.
 */
export function sanitizeCustomLogoUrl(url: unknown): string {
  const path = stripQuery(textOf(url));
  return path.startsWith('/uploads/') && !path.includes('..') ? path.slice(0, 240) : '';
}

export const readLogoNumber = (typed: unknown): string => textOf(typed).replace(/\D/g, '').slice(0, 6);

/**
 * The cut to MAX_SCENES comes before the filter, so broken entries among the first 200 still use
 * up places. Spreading the stored playback over the defaults fills in absent keys only; a stored
 * value of the wrong type passes through. Without a liveStyle, the logo size comes from the
 * top-level logoSizePct.
 */
export const readBank = (stored: UnknownRecord): DmxShowBank => ({
  scenes: listOf(stored.scenes).slice(0, MAX_SCENES).filter(readRecord) as DmxShowScene[],
  playback: { enabled: false, intervalSec: 60, index: 0, ...readRecord(stored.playback) },
  logoGraphic: isValidLogoGraphic(stored.logoGraphic) ? stored.logoGraphic : 'default',
  customLogoUrl: sanitizeCustomLogoUrl(stored.customLogoUrl),
  logoNumber: readLogoNumber(stored.logoNumber),
  logoNumberFontIndex: readFontIndex(stored.logoNumberFontIndex),
  liveStyle: sanitizeStyle(stored.liveStyle ?? { logo: { sizePct: stored.logoSizePct } }),
});

export const defaultBank = (): DmxShowBank => readBank({ logoNumberFontIndex: 12 });

/** Samego numeru nikt nie rysuje, więc zastępuje go obrazek. */
export function shownGraphic({ logoGraphic, customLogoUrl }: DmxShowBank): string {
  if (logoGraphic !== 'number') return logoGraphic;
  return customLogoUrl ? 'custom' : 'default';
}

/**
 * A `custom` graphic with no URL is not in LOGO_GRAPHICS, so it falls through to the presentation
 * logo and, if that is empty, to EVENT_LOGO.
 */
export function getDmxShowLogoBaseUrl(
  graphic: string,
  presentationLogo: string,
  customLogoUrl: string,
): string {
  if (graphic === 'custom' && customLogoUrl) return customLogoUrl;
  return LOGO_GRAPHICS.get(graphic) ?? (stripQuery(presentationLogo) || EVENT_LOGO);
}

/**
 * The effect level is saved as washOpacity, and sceneToTvState reads it back under that name, so
 * rename both together. The salt keeps apart ids made in the same millisecond.
 */
export function sceneFromTvState({ viz, logo, text }: DmxTvState, name: string, now: number, salt: string) {
  const { dimmer, shutter, preset, preset2, color1, effect } = viz;
  return {
    id: `s${now.toString(36)}${salt}`,
    name: name.slice(0, 80),
    createdAt: now,
    viz: { dimmer, shutter, preset, preset2, color1, washOpacity: effect },
    logo: {
      dimmer: logo.dimmer,
      sizePct: logo.sizePct,
      colorHue: logo.color[0] ?? 0,
      bounce: logo.bounce,
      effectIndex: logo.effectIndex,
    },
    text: { ...sanitizeText(text) },
  } satisfies DmxShowScene;
}

/**
 * Scenes carry no brightness, speed or second colour, so these come from DARK_VIZ. A scene without
 * a dimmer counts as fully lit, 255, and color1 is rebuilt with exactly three places whatever
 * length was stored.
 */
export function sceneToTvState({ id, name, viz }: DmxShowScene, now: number): StageLook {
  const level = (value: unknown) => wholeBetween(value, 0, 255);
  return {
    live: false,
    fromBank: true,
    simulated: true,
    bankSceneId: id ?? null,
    bankSceneName: name ?? '',
    ts: now,
    viz: {
      ...DARK_VIZ,
      dimmer: level(viz?.dimmer ?? 255),
      shutter: level(viz?.shutter),
      preset: level(viz?.preset),
      preset2: level(viz?.preset2),
      color1: [0, 1, 2].map((place) => level(listOf(viz?.color1)[place])),
      effect: level(viz?.washOpacity),
    },
  };
}

/** Starsze sceny trzymały efekt i rozmiar jako poziomy kanałów. */
export const styleFromScene = ({ text }: DmxShowScene): TextStyle =>
  sanitizeText({
    ...text,
    effectIndex: text?.effectIndex ?? Math.floor((readNumber(text?.effect) ?? 0) / 17),
    sizePct: text?.sizePct ?? ((readNumber(text?.size) ?? 90) / 255) * 100,
  });

/** Którą scenę pora pokazać; nic, gdy jeszcze żadnej. `lastAt` 0: rotacja dopiero rusza. */
export function dueScene({ scenes, playback }: DmxShowBank, lastAt: number, now: number): number | undefined {
  const count = scenes.length;
  if (!playback.enabled || !count) return undefined;
  // The second remainder brings negative indexes into range: with 3 scenes, -1 gives 2, and 7
  // gives 1.
  const index = ((leadingInteger(playback.index) % count) + count) % count;
  if (!lastAt) return index;
  // Zero or an unreadable interval means 60 seconds, while 1 is raised to the minimum of 5.
  const intervalMs = Math.max(5, leadingInteger(playback.intervalSec) || 60) * 1000;
  return now - lastAt >= intervalMs ? (index + 1) % count : undefined;
}
