/*
 * Builds the lit templates for slides, choosing the content by slide type and wrapping it in a
 * numbered section. Nothing here starts or loads a medium: clocks, meters and countdowns come as
 * bare faces, and the deck and other screen code bring them to life later.
 */
import { html, nothing } from 'lit';
import { textOf } from '../../../core/common/read.ts';
import { tiedWords } from '../../../ui/common/tied-words.ts';
import { DEFAULT_LOGO, type PresentationSlide } from '../../common/presentation.ts';
import { countdownFace } from './countdown.ts';
import { clockFace, logoFace, meterFace } from './gauges.ts';
import { visualisationBlock } from './visualisation.ts';

/** Adres logo: własnego, a bez niego tego z prezentacji. */
export type LogoUrl = (own?: string) => string;

/**
 * Already active, because with no slides there is no reveal to give it that class.
 */
export const emptyStage = () => html`
  <section class="slide active waiting lamps">
    <img src=${DEFAULT_LOGO} alt="">
    <p>Wybierz prezentację w panelu admina.</p>
    <small>Panel → Prezentacja → Załaduj</small>
  </section>`;

const LOGO_STANDS_STILL = html`<b>Brak dostępu do mikrofonu</b> – logo nie pulsuje.<br><br>Udziel uprawnień do mikrofonu.
  Wizualizacja używa wbudowanego mikrofonu (BlackHole jest pomijany).`;

/**
 * Text without a size is set as medium.
 */
const text = ({ text, size, animation, shadow }: PresentationSlide) =>
  html`<p class="words" data-size=${textOf(size) || 'medium'} data-animation=${textOf(animation)} ?data-shadow=${shadow}>${tiedWords(textOf(text))}</p>`;

/**
 * The bouncing logo wins when both kinds are switched on, so two never appear together.
 */
function logoOverlay(slide: PresentationSlide, logoUrl: LogoUrl) {
  const src = logoUrl(slide.vizOverlayLogoSrc);
  if (slide.vizOverlayLogoBouncer) return logoFace(src);
  return slide.vizOverlayLogo ? html`<div class="logo"><img alt="Logo" src=${src}></div>` : nothing;
}

/**
 * Overlays are independent of each other and follow the visualisation block in the markup. Their
 * faces are the small versions of those used for whole slides.
 */
const visualisation = (slide: PresentationSlide, logoUrl: LogoUrl) => html`
  ${visualisationBlock()}
  ${logoOverlay(slide, logoUrl)}
  ${slide.vizOverlayClock ? clockFace('small') : nothing}
  ${slide.vizOverlayCountdown ? countdownFace('small') : nothing}
  ${slide.vizOverlayDbmeter ? meterFace('small', 'Brak mikrofonu') : nothing}`;

/** Zdjęcia i filmy dostają adres dopiero, gdy zbliża się ich kolej. */
function content(slide: PresentationSlide, logoUrl: LogoUrl) {
  // An unknown type still gets a frame with a message. Dropping it would shift the later frames
  // away from their slide indexes.
  switch (slide.type) {
    case 'text':
      return text(slide);
    case 'image':
      return html`<img class="medium" alt=""><p class="caption">${textOf(slide.caption)}</p>`;
    case 'video':
      return html`<video class="medium" preload="metadata" muted playsinline disablepictureinpicture></video>`;
    case 'visualization':
      return visualisation(slide, logoUrl);
    case 'clock':
      return clockFace('big');
    case 'dbmeter':
      return meterFace('big', 'Brak dostępu do mikrofonu');
    case 'countdown':
      return countdownFace('big');
    case 'logo-bouncer':
      return logoFace(logoUrl(slide.src), LOGO_STANDS_STILL);
    default:
      return html`<p class="words">Nieznany typ</p>`;
  }
}

/**
 * The index is the slide's position in the list, the same number by which the deck finds the frame
 * among the stage's children.
 */
export const renderSlide = (slide: PresentationSlide, index: number, logoUrl: LogoUrl) =>
  html`<section class="slide" data-index=${index} data-type=${textOf(slide.type)}>${content(slide, logoUrl)}</section>`;
