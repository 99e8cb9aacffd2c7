/*
 * Builds the settings panels for two animated backgrounds. Each panel is a plain function of the
 * current values: it keeps no state, and each control reports a partial object through change with
 * just the fields it affects. The slider tables are keyed by setting name, so one helper can both
 * read the value and build the patch. Theme and preset buttons send several fields at once.
 */
import { html, nothing } from 'lit';
import { checkBox, selectField } from '../../../ui/web/editor/fields.ts';
import { AURORA_THEMES, auroraTheme } from '../../common/aurora.ts';
import type { AuroraBackgroundSettings, FluidBackgroundSettings } from '../../common/backgrounds.ts';
import { COLOR_FIELDS, defaultsForPreset, FIELD_OPTIONS, FLUID_PRESETS } from '../../common/fluid-tune.ts';
import { choice, colorField, type Slider, slider } from './controls.ts';
import type { Tuning } from './tuning.ts';

/**
 * Each key must be the name of a numeric setting, because it is used both to look up the value and
 * as the field sent back.
 */
const AURORA_SLIDERS = {
  curtains: { label: 'Kurtyny', min: 4, max: 48 },
  hueLow: { label: 'Odcień min (°)', min: 0, max: 360 },
  hueHigh: { label: 'Odcień max (°)', min: 0, max: 360 },
  thickness: { label: 'Grubość', min: 0.1, max: 2, decimals: 2 },
  brightness: { label: 'Jasność', min: 0, max: 3, decimals: 2 },
  speed: { label: 'Prędkość', min: 0, max: 4, decimals: 2 },
  blur: { label: 'Rozmycie', min: 0, max: 6, decimals: 2 },
  tilt: { label: 'Położenie (tilt °)', min: -45, max: 45 },
  saturate: { label: 'Nasycenie', min: 0, max: 3, decimals: 2 },
  fps: { label: 'FPS', min: 10, max: 60 },
};

/**
 * Kept apart from the motion sliders because the dim colour field is shown between the two groups.
 */
const FLUID_VEIL = {
  blur: { label: 'Blur (px)', min: 0, max: 80 },
  dim: { label: 'Dim (0–1)', min: 0, max: 1, decimals: 2 },
};

const FLUID_MOTION = {
  speed: { label: 'Prędkość animacji', min: 0.02, max: 1.5, decimals: 2, hint: '0.02–1.50' },
  zoom: { label: 'Zoom (skala)', min: 0.25, max: 4, decimals: 2 },
  warp: { label: 'Złożoność ruchu', min: 0, max: 14, decimals: 1 },
  grain: { label: 'Ziarno / tekstura', min: 0, max: 0.2, decimals: 3 },
};

/**
 * Only these presets get a swatch button; the select field below them offers the full
 * FLUID_PRESETS list.
 */
const FLUID_CHIPS = ['mist', 'ember', 'dusk', 'glow', 'aurora', 'deep', 'shore'];

/**
 * Rows appear in the order of the table's keys. Moving the slider of key blur to 12 sends a patch
 * holding only blur: 12.
 */
const sliders = <T>({ values, change }: Tuning<T>, table: Partial<Record<keyof T, Slider>>) =>
  Object.entries(table).map(([key, look]) =>
    slider(look as Slider, Number(values[key as keyof T]), (value) => change({ [key]: value } as Partial<T>)),
  );

export function auroraPanel(tuning: Tuning<AuroraBackgroundSettings>) {
  const { values, change } = tuning;
  function themeButton(themePreset: string) {
    // A theme without its own saturation gets 1, so choosing it also replaces a value set by an
    // earlier theme. The hue pair is taken out because the settings store it as two separate
    // fields.
    const { hue, saturate = 1, ...theme } = auroraTheme(themePreset);
    const [hueLow, hueHigh] = hue;
    const swatch = `linear-gradient(90deg, hsl(${hueLow} 80% 50%), hsl(${hueHigh} 80% 50%))`;
    // The patch carries the theme's name along with its values, and that name is what marks the
    // button as chosen on the next render.
    const choose = () => change({ ...theme, themePreset, hueLow, hueHigh, saturate });
    return choice(themePreset, values.themePreset === themePreset, choose, swatch);
  }
  return html`
    <section id="prez-deruzede-panel">
      <h2>Deruzede — tło prezentacji</h2>
      <p class="muted small">Motyw</p>
      <div class="swatches">${Object.keys(AURORA_THEMES).map(themeButton)}</div>
      <div class="sliders">${sliders(tuning, AURORA_SLIDERS)}</div>
      ${colorField('Kolor tła', values.floor, (floor) => change({ floor }))}
    </section>`;
}

/** „dusk” i „shore” mają wzór spoza listy; bez własnej pozycji lista pokazywałaby przy nich pierwszy. */
function patternOptions(current: number): [string, string][] {
  const offered = FIELD_OPTIONS.map(({ id, label }): [string, string] => [String(id), label]);
  const isOffered = FIELD_OPTIONS.some(({ id }) => id === current);
  // An unlisted pattern is put first under its own number, so the select has an entry matching the
  // current value. Once a listed pattern is chosen, the extra entry is gone.
  return isOffered ? offered : [[String(current), '— z presetu —'], ...offered];
}

export function fluidPanel(tuning: Tuning<FluidBackgroundSettings>) {
  const { values, change } = tuning;
  function applyFluidPresetTune(name: string) {
    // The preset's useCustomColors is taken out and never sent, so choosing a preset cannot flip
    // the user's checkbox.
    const { useCustomColors, color1, color2, color3, color4, ...motion } = defaultsForPreset(name);
    // With own colours switched on, the patch leaves out the four colours and the user's choice
    // survives; otherwise the preset's colours are sent along with the rest.
    change(values.useCustomColors ? motion : { ...motion, color1, color2, color3, color4 });
  }
  function chip(name: string) {
    const { color2, color3, color4 } = defaultsForPreset(name);
    const swatch = `linear-gradient(90deg, ${color2}, ${color3}, ${color4})`;
    return choice(name, values.fluidPreset === name, () => applyFluidPresetTune(name), swatch);
  }
  const ownColors = COLOR_FIELDS.map((key, place) =>
    colorField(String(place + 1), values[key], (color) => change({ [key]: color, useCustomColors: true })),
  );
  return html`
    <section id="prez-fluid-bg-panel">
      <h2>Fluid-bg — tło prezentacji</h2>
      <p class="muted small">Paleta: <b>presety</b> poniżej. Ruch i kolory: <b>suwaki</b> — działają na żywo na TV.</p>
      <div class="swatches">${FLUID_CHIPS.map(chip)}</div>
      ${selectField({
        label: 'Preset (paleta kolorów)',
        options: FLUID_PRESETS.map((name) => [name, name]),
        value: values.fluidPreset,
        choose: applyFluidPresetTune,
      })}
      <div class="sliders">${sliders(tuning, FLUID_VEIL)}</div>
      ${colorField('Kolor dim', values.dimColor, (dimColor) => change({ dimColor }))}
      <div class="sliders">${sliders(tuning, FLUID_MOTION)}</div>
      ${selectField({
        label: 'Typ wzoru',
        options: patternOptions(values.field),
        value: String(values.field),
        choose: (id) => change({ field: Number(id) }),
      })}
      ${checkBox('Własne 4 kolory (zamiast presetu)', {
        checked: values.useCustomColors,
        toggle: (useCustomColors) => change({ useCustomColors }),
      })}
      ${values.useCustomColors ? html`<div class="swatches">${ownColors}</div>` : nothing}
    </section>`;
}
