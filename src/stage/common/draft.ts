/*
 * Converts a presentation between its stored config and the editor's form state. draftOf opens a
 * config, syncLogoBouncerSlides carries a changed logo into the slides, and
 * buildPresentationConfig makes the config to save. Single slides take a similar trip through
 * formOf and appliedFields. Numbers stay as typed text on the way and are parsed and limited only
 * when written back.
 */
import { clamp } from '../../core/common/numbers.ts';
import { textOf } from '../../core/common/read.ts';
import {
  DEFAULT_LOGO,
  type PresentationConfig,
  type PresentationSlide,
  slidesOf,
  VIZ_INTERNAL_CYCLE_PRESETS,
  vizPresetOf,
} from './presentation.ts';

/** Prezentacja w edytorze: pola formularza stoją tak, jak je wpisano. */
export interface Draft {
  name: string;
  slides: PresentationSlide[];
  transition: string;
  loop: boolean;
  music: string;
  musicLoop: boolean;
  logo: string;
  imageSeconds: string;
  /** Plik z ostatniego odczytu albo zapisu; pola, których edytor nie pokazuje, wracają z niego na dysk. */
  stored: PresentationConfig;
}

export const TRANSITIONS = {
  none: 'Brak',
  fade: 'Fade',
  slide: 'Slide',
  convex: 'Convex',
  concave: 'Concave',
  zoom: 'Zoom',
};
const DEFAULT_LOGO_PATHS = [DEFAULT_LOGO, '/img/logo_tramvela_mini.png'];

export const EMPTY_DRAFT: Draft = {
  name: '',
  slides: [],
  transition: 'fade',
  loop: true,
  music: '',
  musicLoop: true,
  logo: '',
  imageSeconds: '0',
  stored: {},
};

/**
 * Zero counts as missing because of the ||, so '0' with a default of 8 gives 8. Text that does not
 * parse gives the default too, '12s' gives 12, and '500' with a top of 120 gives 120.
 */
const whole = (value: unknown, missing: number, least: number, most: number) =>
  clamp(Number.parseInt(textOf(value), 10) || missing, least, most);

export const globalImageSeconds = ({ imageSeconds }: Draft): number => whole(imageSeconds, 0, 0, 120);

/**
 * before is used only when the config names an unknown transition; the other fields come from the
 * config or fixed defaults. Both loop flags are on unless the config says false.
 */
export function draftOf(config: PresentationConfig, listName: string, before: Draft): Draft {
  const transition = textOf(config.transition) || 'fade';
  const seconds = config.globalImageDurationSec;
  return {
    name: textOf(config.name) || listName,
    slides: slidesOf(config),
    transition: Object.hasOwn(TRANSITIONS, transition) ? transition : before.transition,
    loop: config.loop !== false,
    music: textOf(config.backgroundMusic),
    musicLoop: config.backgroundMusicLoop !== false,
    logo: textOf(config.logo) || DEFAULT_LOGO,
    imageSeconds: String(typeof seconds === 'number' && seconds > 0 ? seconds : 0),
    stored: config,
  };
}

/** Pulsujące logo idzie za logo prezentacji, chyba że slajd ma własne. */
export function syncLogoBouncerSlides({ slides, logo, stored }: Draft): void {
  // A slide has no logo of its own if its src is blank, one of the stock paths, or the logo held
  // in stored. stored must therefore still be the old config when this runs.
  const following = ['', ...DEFAULT_LOGO_PATHS, textOf(stored.logo).trim()];
  // A blank logo changes nothing, so slides keep their current picture. Otherwise the slide
  // objects are changed in place.
  for (const slide of logo.trim() ? slides : []) {
    if (slide.type === 'logo-bouncer' && following.includes(textOf(slide.src).trim()))
      slide.src = logo.trim();
  }
}

/**
 * stored is spread first so that the edited fields win while unknown ones survive. Emptied fields
 * are set to undefined rather than left out, as otherwise the old stored value would show through.
 */
export const buildPresentationConfig = (draft: Draft, name: string): PresentationConfig => ({
  ...draft.stored,
  name,
  slides: draft.slides,
  transition: draft.transition,
  loop: draft.loop,
  backgroundMusic: draft.music.trim() || undefined,
  backgroundMusicLoop: draft.musicLoop,
  logo: draft.logo.trim() || undefined,
  globalImageDurationSec: globalImageSeconds(draft) || undefined,
});

/** Formularz slajdu; liczby są w nim tekstem, dopóki nie trafią do slajdu. */
export type SlideForm = { [K in keyof PresentationSlide]?: unknown };

/**
 * The slide is spread first and the defaults follow, so each listed field replaces the raw one. An
 * image without a duration opens at 8 seconds, other types at 0.
 */
export function formOf(slide: PresentationSlide, logo: string): SlideForm {
  const preset = vizPresetOf(slide);
  return {
    ...slide,
    size: slide.size || 'medium',
    animation: slide.animation || 'none',
    duration: slide.duration || (slide.type === 'image' ? 8 : 0),
    // Nieznany preset gra jako equalizer, więc tak też się otwiera.
    preset: VIZ_INTERNAL_CYCLE_PRESETS.includes(preset) ? preset : 'equalizer',
    vizOverlayClockSeconds: slide.vizOverlayClockSeconds !== false,
    vizOverlayCountdownMinutes: whole(slide.vizOverlayCountdownMinutes, 3, 1, 120),
    showSeconds: slide.showSeconds !== false,
    minutes: slide.minutes || 3,
    src: slide.type === 'logo-bouncer' ? slide.src || logo.trim() || DEFAULT_LOGO : slide.src,
  };
}

/** Co „Zastosuj” wpisuje do slajdu; `undefined` usuwa pole z pliku. */
export function appliedFields(form: SlideForm): PresentationSlide {
  const groupId = textOf(form.groupId).trim() || undefined;
  const src = textOf(form.src);
  // Here 0 is a valid result, unlike for images, where the same input turns into 8 seconds.
  const manualOrSeconds = whole(form.duration, 0, 0, 3600);
  switch (form.type) {
    case 'text':
      return {
        text: textOf(form.text),
        size: textOf(form.size),
        animation: textOf(form.animation),
        shadow: Boolean(form.shadow),
        groupId,
      };
    case 'image':
      return { src, groupId, caption: textOf(form.caption), duration: whole(form.duration, 8, 1, 120) };
    case 'video':
      return { src, groupId };
    // The still logo and the bouncing one exclude each other, and the bouncing one wins when both
    // are ticked.
    case 'visualization':
      return {
        preset: textOf(form.preset),
        duration: manualOrSeconds,
        vizGradient: textOf(form.vizGradient) || undefined,
        vizOverlayClock: Boolean(form.vizOverlayClock),
        vizOverlayClockSeconds: Boolean(form.vizOverlayClockSeconds),
        vizOverlayCountdown: Boolean(form.vizOverlayCountdown),
        vizOverlayCountdownMinutes: whole(form.vizOverlayCountdownMinutes, 3, 1, 120),
        vizOverlayDbmeter: Boolean(form.vizOverlayDbmeter),
        vizOverlayLogo: Boolean(form.vizOverlayLogo && !form.vizOverlayLogoBouncer),
        vizOverlayLogoBouncer: Boolean(form.vizOverlayLogoBouncer),
      };
    case 'clock':
      return { showSeconds: Boolean(form.showSeconds) };
    case 'countdown':
      return { minutes: whole(form.minutes, 3, 1, 120) };
    case 'logo-bouncer':
      return { src: src.trim() || undefined, duration: manualOrSeconds };
    // An unknown type yields no fields, so there is nothing to write over the slide.
    default:
      return {};
  }
}
