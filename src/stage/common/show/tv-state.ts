/*
 * Defines the state sent to the TV screen and builds it in two stages. A source first yields a
 * StageLook holding raw levels, here from the console's channels through buildTvState.
 * mergeOverlayIntoState then adds the logo, the text and the overlay, which do not depend on the
 * source.
 */
import { type DmxBlock, readBlock } from './lighting-config.ts';
import { type DmxShowStyle, type DmxShowText, styleToLogoState, styleToTextState } from './overlay-style.ts';

/** Surowe poziomy 0–255; co znaczą, wie dopiero ekran. */
export interface VizState {
  dimmer: number;
  shutter: number;
  brightness: number;
  preset: number;
  preset2: number;
  blend?: number;
  speed: number;
  color1: number[];
  color2: number[];
  effect: number;
}

export interface DmxLogoOverlay {
  id: string;
  url: string;
  number: string;
  numberFontIndex: number;
  sizePct: number;
}

/** To, co daje źródło: konsola, symulator albo scena z banku. */
export interface StageLook {
  live: boolean;
  ts: number;
  viz: VizState;
  simulated?: boolean;
  fromBank?: boolean;
  bankSceneId?: string | null;
  bankSceneName?: string;
}

/**
 * The logo and text types are taken from the functions that build them, so a change in those
 * functions reaches users of this state at compile time.
 */
export interface DmxTvState extends StageLook {
  logoUrl: string;
  logo: ReturnType<typeof styleToLogoState>;
  text: ReturnType<typeof styleToTextState>;
  show: { master: number; scene: number; presentation: number };
  logoOverlay: DmxLogoOverlay;
}

/**
 * Spreading this object copies its arrays by reference, so looks built from it share the same
 * color2. Replace the array in a look; never change it in place.
 */
export const DARK_VIZ: VizState = {
  dimmer: 0,
  shutter: 0,
  brightness: 180,
  preset: 0,
  preset2: 0,
  speed: 128,
  color1: [0, 0, 0],
  color2: [0, 0, 0],
  effect: 0,
};

export function buildTvState(dmx: ArrayLike<number>, block: DmxBlock, now: number): StageLook {
  // Channels that the block lacks count as 0. What remains in `color` is used only for color1;
  // brightness and speed keep the DARK_VIZ values, 180 and 128.
  const { dimmer = 0, shutter = 0, preset = 0, preset2 = 0, effect = 0, ...color } = readBlock(dmx, block);
  const color1 = [color.color1R ?? 0, color.color1G ?? 0, color.color1B ?? 0];
  const viz = { ...DARK_VIZ, dimmer, shutter, preset, preset2, blend: 0, color1, effect };
  return { live: true, ts: now, viz };
}

export const mergeOverlayIntoState = (
  look: StageLook,
  style: DmxShowStyle,
  content: DmxShowText,
  logoOverlay: DmxLogoOverlay,
): DmxTvState => ({
  ...look,
  logo: styleToLogoState(style),
  text: styleToTextState(style, content),
  show: { master: 255, scene: 0, presentation: 0 },
  logoOverlay,
  logoUrl: logoOverlay.url,
});
