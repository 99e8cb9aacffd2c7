import { aroundList, clamp } from '../../core/common/numbers.ts';
import { listOf, readRecord, textOf, type UnknownRecord } from '../../core/common/read.ts';
import type { VizSettings } from './backgrounds.ts';

/** Plik prezentacji. Nikt go nie sprawdza przy zapisie, więc każde pole czyta się z wartością domyślną. */
export interface PresentationConfig {
  name?: string;
  slides?: PresentationSlide[];
  transition?: string;
  loop?: boolean;
  backgroundMusic?: string;
  backgroundMusicLoop?: boolean;
  logo?: string;
  globalImageDurationSec?: number;
  vizSettings?: VizSettings;
  /** Styl napisu, bez jego treści. */
  napis2?: object;
}

export interface PresentationSlide {
  type?: string;
  groupId?: string;
  text?: string;
  size?: string;
  animation?: string;
  shadow?: boolean;
  src?: string;
  caption?: string;
  duration?: number;
  preset?: string;
  vizGradient?: string;
  milkdropPreset?: string;
  vizOverlayClock?: boolean;
  vizOverlayClockSeconds?: boolean;
  vizOverlayCountdown?: boolean;
  vizOverlayCountdownMinutes?: number;
  vizOverlayDbmeter?: boolean;
  vizOverlayLogo?: boolean;
  vizOverlayLogoBouncer?: boolean;
  vizOverlayLogoSrc?: string;
  deruzede?: UnknownRecord;
  fluidBg?: UnknownRecord;
  showSeconds?: boolean;
  minutes?: number;
}

export const DEFAULT_LOGO = '/img/logo_tramvela.png';
export const DEFAULT_SLIDE_DURATION = 8000;
const HOUR = 3_600_000;

export const ANALYSER_LOOKS = [
  'equalizer',
  'equalizer-mirror',
  'spectrum',
  'led',
  'reflex',
  'lumi',
  'radial',
  'prism',
  'graph',
  'dual',
] as const;
export type AnalyserLook = (typeof ANALYSER_LOOKS)[number];
/** Tła, które da się zapisać jako osobną prezentację. */
export const BACKGROUND_KINDS: readonly string[] = ['deruzede', 'fluid-bg', 'milkdrop'];
export const VIZ_INTERNAL_CYCLE_PRESETS: readonly string[] = [...BACKGROUND_KINDS, ...ANALYSER_LOOKS];

export const readPresentation = (value: unknown): PresentationConfig | undefined => readRecord(value);

/** Wpis, który nie jest slajdem, zostaje na swoim miejscu jako slajd nieznanego typu. */
export const slidesOf = (config: PresentationConfig | null | undefined): PresentationSlide[] =>
  listOf(config?.slides).map((slide) => readRecord(slide) ?? {});

export const slideAt = (config: PresentationConfig | null | undefined, index: number) =>
  aroundList(slidesOf(config), index);

export function normalizePrezVizPreset(preset: unknown): string {
  const name = textOf(preset).trim().toLowerCase().replaceAll('_', '-') || 'equalizer';
  return name === 'fluidbg' || name === 'fluid' ? 'fluid-bg' : name;
}

/** Pusty dla wszystkiego, co nie jest wizualizacją. */
export const vizPresetOf = (slide: PresentationSlide | undefined): string =>
  slide?.type === 'visualization' ? normalizePrezVizPreset(slide.preset) : '';

/** Na takim slajdzie „dalej” i „wstecz” zmieniają wygląd wizualizacji, nie slajd. */
export const isVisualizationCyclingSlide = (slide: PresentationSlide | undefined): boolean =>
  slide?.type === 'visualization' && VIZ_INTERNAL_CYCLE_PRESETS.includes(textOf(slide.preset).toLowerCase());

/** Ile milisekund slajd stoi, gdy prezentacja gra. Tę samą tabelę liczą telewizor, serwer i panel. */
export function getSlideDuration(config: PresentationConfig, slide: PresentationSlide | undefined): number {
  const own = typeof slide?.duration === 'number' ? slide.duration : undefined;
  switch (slide?.type) {
    case 'image': {
      const shared = config.globalImageDurationSec;
      const seconds = typeof shared === 'number' && shared > 0 ? shared : own;
      return seconds === undefined ? DEFAULT_SLIDE_DURATION : clamp(seconds, 1, 120) * 1000;
    }
    case 'visualization':
    case 'logo-bouncer':
      return own !== undefined && own > 0 ? own * 1000 : HOUR;
    case 'countdown':
    case 'video':
      return 24 * HOUR;
    default:
      return DEFAULT_SLIDE_DURATION;
  }
}

export function serverPath(address: unknown): string {
  const path = textOf(address);
  return path.startsWith('/') ? path : `/${path}`;
}

/** `version` każe pobrać od nowa logo podmienione pod tą samą nazwą. */
export function resolveLogoUrl(address: unknown, version: number): string {
  const path = serverPath(textOf(address).trim() || DEFAULT_LOGO);
  return `${path}${path.includes('?') ? '&' : '?'}v=${version}`;
}
