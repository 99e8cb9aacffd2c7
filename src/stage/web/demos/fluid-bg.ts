/*
 * Shows a fluid background element behind a panel of its settings. The settings live in one
 * object; a control passes its new field to `change`, which merges it and renders both the element
 * and the panel from the same values. That keeps the sliders in step with the picture.
 */
import { html, nothing, render } from 'lit';
import { live } from 'lit/directives/live.js';
import { FLUID_PRESETS } from '../../common/fluid-tune.ts';
import '../../../ui/web/admin-key.ts';
import { fieldValue } from '../../../ui/web/dom.ts';
import { selectField } from '../../../ui/web/editor/fields.ts';
import '../effects/fluid.ts';
import { colorField, slider } from '../phone/controls.ts';

const PRESETS = FLUID_PRESETS.map((name): [string, string] => [
  name,
  name === 'paper' ? 'paper (jasny)' : name,
]);
const look = { preset: 'mist', blur: 20, dim: 0.35, dimColor: '#000000', hash: '' };

function change(fields: Partial<typeof look> = {}) {
  // `Object.assign` returns the shared object after the merge, so the values unpacked here are
  // already the new ones.
  const { preset, blur, dim, dimColor, hash } = Object.assign(look, fields);
  // The element gets either a preset or a hash, and `nothing` removes the other attribute. The
  // hash is given one leading sign whether or not it was typed: `p=1` and `#p=1` both become
  // `#p=1`. Choosing a preset clears the hash, which would otherwise keep overriding the choice.
  // The text box reports on `change`, so a half-typed hash is not applied.
  render(
    html`
      <fluid-bg
        fixed preset=${hash ? nothing : preset} hash=${hash ? hash.replace(/^#?/, '#') : nothing}
        blur=${blur} dim=${dim.toFixed(2)} dim-color=${dimColor}></fluid-bg>
      <main class="card controls">
        <h1>Co można ustawić w płynnym tle</h1>
        <p class="muted">Bez hasha: gotowe presety, rozmycie oraz ściemnienie i jego kolor. Pełną władzę nad kolorami i prędkością daje hash.</p>
        ${selectField({ label: 'Preset (spokojne tła)', options: PRESETS, value: preset, choose: (preset) => change({ preset, hash: '' }) })}
        ${slider({ label: 'Blur (px)', min: 0, max: 80 }, blur, (blur) => change({ blur }))}
        ${slider({ label: 'Dim (0–1)', min: 0, max: 1, decimals: 2 }, dim, (dim) => change({ dim }))}
        ${colorField('Dim color', dimColor, (dimColor) => change({ dimColor }))}
        <label class="field">Hash Fluid (nadpisuje preset — kolory, prędkość, „ruch”)
          <textarea
            placeholder="#p=0.4,1.9,8,0.03,1,10,0,4,60,0,0,1.7778,0,0,2" .value=${live(hash)}
            @change=${(event: Event) => change({ hash: fieldValue(event).trim() })}></textarea>
        </label>
        <p class="muted small">URL: ${location.href}</p>
      </main>`,
    document.body,
  );
}

change();
