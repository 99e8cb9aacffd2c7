import { html, nothing } from 'lit';
import { fieldValue } from '../../../ui/web/dom.ts';
import { unlessInHand } from '../../../ui/web/field-in-hand.ts';
import { pickFiles } from '../../../ui/web/pick-files.ts';

export interface Slider {
  label: string;
  min: number;
  max: number;
  /** Miejsca po przecinku; wyznaczają też krok. */
  decimals?: number;
  step?: number;
  /** Gotowy zapis wartości. */
  text?: string;
  unit?: string;
  hint?: string;
}

export const slider = (
  { label, min, max, decimals = 0, step = 1 / 10 ** decimals, text, unit = '', hint }: Slider,
  value: number,
  move: (value: number) => void,
  release?: (value: number) => void,
) => html`
  <label class="slider" title=${hint ?? nothing}>
    <span>${label}</span><b class="figure">${(text ?? value.toFixed(decimals)).replace('.', ',')}${unit}</b>
    <input
      type="range" aria-label=${label} min=${min} max=${max} step=${step} .value=${unlessInHand(value)}
      @input=${(event: Event) => move(Number(fieldValue(event)))}
      @change=${(event: Event) => release?.(Number(fieldValue(event)))}>
  </label>`;

export const colorField = (label: string, color: string, choose: (color: string) => void) => html`
  <label class="color">
    ${label}<input type="color" .value=${unlessInHand(color)} @input=${(event: Event) => choose(fieldValue(event))}>
  </label>`;

export const choice = (label: string, chosen: boolean, press: () => void, swatch?: string) => html`
  <button type="button" class="button" aria-pressed=${chosen} @click=${press}>
    ${swatch ? html`<i style="background: ${swatch}"></i>` : nothing}${label}
  </button>`;

export async function pickLogoFile(): Promise<File | undefined> {
  const [file] = await pickFiles('image/jpeg,image/png,image/gif');
  if (!file || /^image\/(jpeg|png|gif)$/.test(file.type) || /\.(jpe?g|png|gif)$/i.test(file.name))
    return file;
  alert('Wybierz plik JPG, PNG albo GIF.');
  return undefined;
}
