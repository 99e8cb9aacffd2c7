/** „Napis 2.0”: kilka wierszy nad obrazem telewizora, z warstw albo z ruchomych liter. */

export const PRESETS = {
  fala: 'Fala',
  '3d': '3D flip',
  tecza: 'Tęcza',
  glitch: 'Glitch',
  bounce: 'Bounce',
  neon: 'Neon',
} as const;

/**
 * The name is quoted because it may contain spaces, and the fallback follows it: font('Oswald',
 * 'sans-serif') gives 'Oswald', sans-serif.
 */
const font = (name: string, fallback = 'cursive') => ({ name, family: `'${name}', ${fallback}` });

/** Pliki pamiętają numer pisma, więc kolejność jest stała. */
export const NAPIS2_FONTS = [
  font('Great Vibes'),
  font('Dancing Script'),
  font('Parisienne'),
  font('Sacramento'),
  font('Allura'),
  font('Tangerine', "'Tangerine PL', cursive"),
  font('Pinyon Script'),
  font('Alex Brush'),
  font('Pacifico'),
  font('Playfair Display', 'Georgia, serif'),
  font('Montserrat', 'sans-serif'),
  font('Oswald', 'sans-serif'),
  font('Bebas Neue', 'Impact, sans-serif'),
] as const;

export interface Napis2State {
  visible: boolean;
  text: string;
  color: string;
  /** Jednostka to 1,2 % krótszego boku ekranu. */
  fontSize: number;
  position: 'top' | 'center' | 'bottom';
  model: 'ztext' | 'splitting';
  preset: keyof typeof PRESETS;
  zDepth: number;
  zLayers: number;
  zPersp: number;
  zFade: boolean;
  zSwayX: number;
  zSwayY: number;
  zSpeed: number;
  spAmp: number;
  spSpeed: number;
  spStagger: number;
  /**
   * Position in NAPIS2_FONTS counted from 0, so 0 is Great Vibes and 12 is Bebas Neue. A new font
   * belongs at the end of that list, or saved numbers would point to other fonts.
   */
  fontIndex: number;
}

/**
 * Builds a new object on each call, so changing one state does not alter the next default. Size 9
 * means 9 × 1.2 = 10.8% of the shorter screen side.
 */
export const defaultNapis2 = (): Napis2State => ({
  visible: false,
  text: '',
  color: '#fff8d6',
  fontSize: 9,
  position: 'center',
  model: 'ztext',
  preset: 'fala',
  zDepth: 1,
  zLayers: 12,
  zPersp: 500,
  zFade: true,
  zSwayX: 12,
  zSwayY: 8,
  zSpeed: 0.45,
  spAmp: 18,
  spSpeed: 1.4,
  spStagger: 0.55,
  fontIndex: 0,
});
