/**
 * Holds the settings of the spectrum picture, their defaults, and the lookups that turn two of
 * them into drawing data: a mode into bands per octave and a gradient name into a palette. Neither
 * lookup fails on an unknown value; they fall back to 6 bands and to the rainbow.
 */
export interface SpectrumOptions {
  /** 1–8: słupki od 1/24 oktawy do całej; 10: wypełniona fala. */
  mode: number;
  gradient: string;
  /** Prawy kanał, gdy `splitGradient`. */
  gradientRight: string;
  splitGradient: boolean;
  channelLayout: 'single' | 'dual-vertical';
  /** Różne od zera: basy pośrodku, wysokie tony po obu stronach. */
  mirror: number;
  radial: boolean;
  radialInvert: boolean;
  /** Obroty na minutę. */
  spinSpeed: number;
  ledBars: boolean;
  /** Każda dioda ma jedną barwę. */
  trueLeds: boolean;
  lumiBars: boolean;
  alphaBars: boolean;
  /**
   * Zero switches the reflection off. With 0.4 the baseline of the plot sits at 1.1 - 0.4 = 0.7 of
   * the canvas height.
   */
  reflexRatio: number;
  reflexAlpha: number;
  showPeaks: boolean;
  fillAlpha: number;
  /**
   * Measured against a plot 300 pixels high, so 2 on a 600-pixel plot strokes 4 pixels.
   */
  lineWidth: number;
  showBgColor: boolean;
  bgAlpha: number;
  smoothing: number;
}

export const BASE_SPECTRUM: SpectrumOptions = {
  mode: 2,
  gradient: 'rainbow',
  gradientRight: 'rainbow',
  splitGradient: false,
  channelLayout: 'single',
  mirror: 0,
  radial: false,
  radialInvert: false,
  spinSpeed: 0,
  ledBars: false,
  trueLeds: false,
  lumiBars: false,
  alphaBars: false,
  reflexRatio: 0,
  reflexAlpha: 0,
  showPeaks: false,
  fillAlpha: 1,
  lineWidth: 0,
  showBgColor: true,
  bgAlpha: 0.3,
  smoothing: 0.7,
};

export const GRAPH_MODE = 10;
/**
 * Mode 2 picks index 1 and gives 12. The wave mode, 10, lies past the end of the list and so gets
 * 6.
 */
export const bandsPerOctave = (mode: number): number => [24, 12, 8, 6, 4, 3, 2, 1][mode - 1] ?? 6;

export interface Palette {
  /** Od cichego do głośnego, a przy `across` od basów do wysokich. */
  colors: readonly string[];
  across?: true;
  /**
   * Tint laid over black behind the picture, with bgAlpha as its opacity.
   */
  ground: string;
}

const RAINBOW: Palette = {
  colors: ['#ff2d6f', '#ff7a2d', '#ffd53d', '#3dea8b', '#2dd4ff', '#4d6bff', '#c04dff'],
  across: true,
  ground: '#3a2470',
};

const PALETTES = new Map<string, Palette>([
  [
    'prism',
    { colors: ['#6a3dff', '#2d9bff', '#2df0c8', '#f4ec4a', '#ff8a2d', '#ff2d6f'], ground: '#2a2470' },
  ],
  [
    'classic',
    { colors: ['#12b85a', '#2fe07f', '#7dea3d', '#ffd53d', '#ff8a2d', '#ff3b30'], ground: '#0e3326' },
  ],
  ['orangered', { colors: ['#a8122a', '#ff4514', '#ff9a2d', '#ffe9a8'], ground: '#5c1c16' }],
  ['steelblue', { colors: ['#1c35c8', '#2d7bff', '#3dbcff', '#a8ecff'], ground: '#16305c' }],
]);

/**
 * The name 'rainbow' has no entry in the map and is served by the fallback.
 */
export const paletteOf = (name: string): Palette => PALETTES.get(name) ?? RAINBOW;
