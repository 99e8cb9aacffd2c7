import '../tv-stage.css';
import './tv-views.css';
import { html, nothing, type TemplateResult } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { tiedWords } from '../../../../ui/common/tied-words.ts';
import { withIcons } from '../../../../ui/web/icons/with-icons.ts';
import {
  startPodiumCanvasConfetti,
  stopCanvasConfetti,
} from '../../../quiz/web/screen/results/celebration.ts';
import { average, type PlaceReveal, type RankedPhoto, sharedPlace } from '../../common/wyborczy.ts';
import { picture } from '../picture.ts';

const SILVER = ['#d5d9ea', '#aab0c8', '#8a90a8', '#fff'];
const BRONZE = ['#e0965a', '#b9703a', '#8c5226', '#fff'];

export const ratedPhoto = (url: string, caption: string): unknown => keyed(url, picture(url, caption));

export const interlude = (sign: string, title: string, line: string): TemplateResult => html`
  <section class="photo-stage interlude"><b>${withIcons(sign)}</b><h1>${withIcons(title)}</h1><p class="muted">${line}</p></section>`;

/** `scale` stoi za średnią, np. „ / 10”. */
export const revealView = (reveal: PlaceReveal, badge: string, scale = ''): unknown =>
  keyed(
    reveal,
    html`
      <section class="photo-stage reveal" data-place=${reveal.place}>
        <h1>${withIcons(badge)}</h1>
        ${picture(reveal.url, reveal.label)}
        <p class="caption">${tiedWords(reveal.label)} <b>${reveal.avg === undefined ? nothing : `★ ${average(reveal.avg)}${scale}`}</b></p>
      </section>`,
  );

export function celebratePlace({ place, confetti }: PlaceReveal): void {
  if (!confetti) stopCanvasConfetti();
  else if (place === 1) startPodiumCanvasConfetti({ ms: 10_000 });
  else
    startPodiumCanvasConfetti({
      ms: 5000,
      ...(place === 2 ? { count: 120, colours: SILVER } : { count: 80, colours: BRONZE }),
    });
}

/** `order`: miejsca od lewej; na stopniach stoją tylko ocenione zdjęcia. */
export function fullPodium(
  ranking: readonly RankedPhoto[],
  order: readonly number[],
  scale = '',
): TemplateResult {
  function slot(step: number) {
    const photo = ranking[step - 1];
    if (!photo) return nothing;
    const place = sharedPlace(ranking, step);
    return html`
      <li data-place=${place}>
        ${picture(photo.url, photo.label)}
        <p class="caption">${tiedWords(photo.label)}</p>
        <b>★ ${average(photo.avg)}${scale}</b>
        <span class="block figure">${place}</span>
      </li>`;
  }
  const steps = ranking.length > 2 ? order : [1, 2];
  return html`<section class="photo-stage"><h1>${withIcons('🏆 Podium')}</h1><ol class="photo-podium">${steps.map(slot)}</ol></section>`;
}
