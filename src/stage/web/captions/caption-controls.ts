/*
 * Builds the caption fields as four separate templates, so each page can lay them out in its own
 * way. Nothing is stored here: values are drawn from the given state, and an input calls `change`
 * with a patch of the fields it touches. The caller has to merge that patch and draw again.
 */
import { html, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { type Napis2State, PRESETS } from '../../../ui/common/napis2.ts';
import { fieldValue } from '../../../ui/web/dom.ts';
import { unlessInHand } from '../../../ui/web/field-in-hand.ts';
import { type CaptionFigure, MODELS, PRESET_KEYS, RANGES } from '../../common/captions.ts';
import { choice, slider } from '../phone/controls.ts';

export const MODEL_NAMES = { ztext: 'Napis 3D', splitting: 'Ruchome litery' };

/**
 * The type demands a label for each figure except the font index, which gets no slider here.
 */
const LABELS: Record<Exclude<CaptionFigure, 'fontIndex'>, string> = {
  fontSize: 'Rozmiar',
  zDepth: 'Głębokość',
  zLayers: 'Warstwy',
  zPersp: 'Perspektywa',
  zSwayX: 'Kołysanie X',
  zSwayY: 'Kołysanie Y',
  zSpeed: 'Prędkość',
  spAmp: 'Amplituda',
  spSpeed: 'Prędkość',
  spStagger: 'Przesunięcie',
};
type Slid = keyof typeof LABELS;

/**
 * Three fields are rounded to two decimals and lose one trailing zero: 0.50 reads 0.5, 1.00 reads
 * 1.0 and 0.25 stays whole. The others are printed as they are.
 */
function valueLabel(field: Slid, value: number): string {
  const exact = ['zDepth', 'zSpeed', 'spStagger'].includes(field);
  return exact ? value.toFixed(2).replace(/0$/, '') : String(value);
}

/** Pola napisu wspólne dla panelu na telefonie i strony pokazowej. */
export function captionControls(
  state: Napis2State,
  change: (patch: Partial<Napis2State>) => void,
  labels: Partial<typeof LABELS> = {},
): Record<'color' | 'size' | 'models' | 'settings', TemplateResult> {
  // A label given by the caller wins for its own field, and the rest keep the default.
  function figure(field: Slid) {
    const [min, max, step] = RANGES[field];
    const look = {
      label: labels[field] ?? LABELS[field],
      min,
      max,
      step,
      text: valueLabel(field, state[field]),
    };
    return slider(look, state[field], (value) => change({ [field]: value }));
  }

  const layered = () => html`
    <div class="sliders">${(['zDepth', 'zLayers', 'zPersp', 'zSwayX', 'zSwayY', 'zSpeed'] as const).map(figure)}</div>
    <label class="box">
      <input type="checkbox" .checked=${live(state.zFade)} @change=${() => change({ zFade: !state.zFade })}>Wygaszaj tylne warstwy
    </label>`;

  // A preset is sent together with its model, so the receiver never gets one without the other
  // from these buttons.
  const perCharacter = () => html`
    <div class="presets">
      ${PRESET_KEYS.map((preset) => choice(PRESETS[preset], state.preset === preset, () => change({ model: 'splitting', preset })))}
    </div>
    <div class="sliders">${(['spAmp', 'spSpeed', 'spStagger'] as const).map(figure)}</div>`;

  // Settings are built for the current model alone; anything other than `splitting` gets the
  // layered set.
  return {
    color: html`
      <label class="color">
        <input type="color" title="Kolor" .value=${unlessInHand(state.color)} @input=${(event: Event) => change({ color: fieldValue(event) })}>
      </label>`,
    size: figure('fontSize'),
    models: html`
      <div class="row">${MODELS.map((model) => choice(MODEL_NAMES[model], state.model === model, () => change({ model })))}</div>`,
    settings: state.model === 'splitting' ? perCharacter() : layered(),
  };
}
