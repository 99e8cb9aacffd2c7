/*
 * Previews the caption on a page of its own, without a connection. One state object feeds both the
 * mounted caption and the form: `change` merges a patch, applies the full state to the caption and
 * then renders the page around it.
 */
import { html, render } from 'lit';
import { defaultNapis2, type Napis2State } from '../../../ui/common/napis2.ts';
import '../../../ui/web/admin-key.ts';
import { mount } from '../../../ui/web/captions/napis2.ts';
import { fieldValue } from '../../../ui/web/dom.ts';
import { SAMPLE_TEXT } from '../../common/captions.ts';
import { captionControls, MODEL_NAMES } from '../captions/caption-controls.ts';

const LABELS = {
  zDepth: 'Głębokość (em)',
  zSwayX: 'Kołysanie X (°)',
  zSwayY: 'Kołysanie Y (°)',
  spStagger: 'Przesunięcie liter',
};

/**
 * Made once and placed in every draw, so lit keeps the same element and the contents managed by
 * `mount`.
 */
const layer = document.createElement('div');
const caption = mount(layer);
const state = { ...defaultNapis2(), visible: true, text: SAMPLE_TEXT };

function change(patch: Partial<Napis2State> = {}) {
  caption.apply(Object.assign(state, patch));
  const { color, size, models, settings } = captionControls(state, change, LABELS);
  const detail = state.model === 'splitting' ? state.preset : 'kołysanie (bez kursora)';
  // The text box is bound to a constant, so lit sets its value on the first draw and later draws
  // leave the typed text alone.
  render(
    html`
      <main><p class="muted small">TV · ${MODEL_NAMES[state.model]} · ${detail}</p>${layer}</main>
      <section class="napis2-sheet controls">
        <div class="head"><h1>Napisy — demo</h1>${models}</div>
        <div class="bar">
          <div class="field"><textarea rows="1" aria-label="Tekst" .value=${SAMPLE_TEXT} @input=${(event: Event) => change({ text: fieldValue(event) })}></textarea></div>
          ${color}${size}
        </div>
        ${settings}
      </section>`,
    document.body,
  );
}

change();
