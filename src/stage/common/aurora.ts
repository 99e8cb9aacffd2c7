/**
 * Describes the named looks of the aurora background and finds one by name, with verdanta standing
 * in for an unknown name.
 */
export interface AuroraTheme {
  hue: readonly [number, number];
  tilt: number;
  thickness: number;
  floor: string;
  saturate?: number;
}

export const AURORA_THEMES = {
  verdanta: { hue: [85, 165], tilt: 22, thickness: 0.6, floor: '#030503', saturate: 1.35 },
  ice: { hue: [180, 225], tilt: -14, thickness: 0.7, floor: '#03060a' },
  ember: { hue: [18, 52], tilt: 18, thickness: 0.8, floor: '#0a0402' },
  violet: { hue: [250, 300], tilt: 30, thickness: 0.5, floor: '#060309' },
} as const satisfies Record<string, AuroraTheme>;

/**
 * Only own keys are compared, so even a name such as 'constructor' ends up at verdanta.
 */
export const auroraTheme = (name: string): AuroraTheme =>
  Object.entries<AuroraTheme>(AURORA_THEMES).find(([known]) => known === name)?.[1] ?? AURORA_THEMES.verdanta;
