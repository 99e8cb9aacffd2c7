import { html, nothing } from 'lit';
import { live } from 'lit/directives/live.js';
import { textOf } from '../../../core/common/read.ts';
import { fieldValue } from '../../../ui/web/dom.ts';
import { checkBox, selectField } from '../../../ui/web/editor/fields.ts';
import type { SlideForm } from '../../common/draft.ts';
import { ANALYSER_LOOKS, type PresentationSlide } from '../../common/presentation.ts';
import type { PresentationEditor } from './presentation-editor.ts';
import { PRESETS } from './slide-labels.ts';

const PRESET_GROUPS = {
  '— Spokojne tło (bez mikrofonu) —': ['deruzede', 'fluid-bg'],
  '— Equalizery —': ANALYSER_LOOKS.slice(0, 6),
  '— Zaawansowane —': ANALYSER_LOOKS.slice(6),
  '— Milkdrop (DMX / duvadoa) —': ['milkdrop'],
};

const GRADIENTS = {
  '': 'Domyślna dla presetu',
  rainbow: 'Rainbow (tęcza)',
  prism: 'Prism',
  classic: 'Classic (zielony/żółty/czerwony)',
  orangered: 'Orange Red',
  steelblue: 'Steel Blue',
};

const HINTS: Record<string, string> = {
  'fluid-bg':
    'Ustawienia Fluid-bg (preset, blur, dim) są w PWA → Prezentacja → Fluid-bg i działają na żywo na TV.',
  deruzede: 'Ustawienia Deruzede są w PWA → Prezentacja → Deruzede.',
};

const OR_BY_HAND = 'Czas wyświetlania (sekundy, 0 = tylko ręcznie)';

function fieldsOf(form: SlideForm, change: (fields: SlideForm) => void) {
  const typed = (key: keyof SlideForm) => (event: Event) => change({ [key]: fieldValue(event) });
  const value = (key: keyof SlideForm) => live(textOf(form[key]));
  return {
    typed,
    value,
    text: (key: keyof SlideForm, label: string, placeholder = '') =>
      html`<label class="field">${label}<input placeholder=${placeholder} .value=${value(key)} @input=${typed(key)}></label>`,
    number: (key: keyof SlideForm, label: string, min: number, max: number) =>
      html`<label class="field">${label}<input type="number" min=${min} max=${max} .value=${value(key)} @input=${typed(key)}></label>`,
    list: (key: keyof SlideForm, label: string, options: Record<string, string>) =>
      selectField({
        label,
        options: Object.entries(options),
        value: textOf(form[key]),
        choose: (chosen) => change({ [key]: chosen }),
      }),
    box: (key: keyof SlideForm, label: string) =>
      checkBox(label, { checked: Boolean(form[key]), toggle: (checked) => change({ [key]: checked }) }),
  };
}
type Fields = ReturnType<typeof fieldsOf>;

const note = (text: unknown) => html`<small class="wide">${text}</small>`;

function visualisationForm(form: SlideForm, { typed, number, list, box }: Fields) {
  const preset = textOf(form.preset);
  const option = (name: string) =>
    html`<option value=${name} .selected=${live(name === preset)}>${PRESETS.get(name)?.[2]}</option>`;
  return html`
    <label class="field wide">Preset
      <select @change=${typed('preset')}>
        ${Object.entries(PRESET_GROUPS).map(([label, names]) => html`<optgroup label=${label}>${names.map(option)}</optgroup>`)}
      </select>
    </label>
    ${ANALYSER_LOOKS.some((look) => look === preset) ? list('vizGradient', 'Kolorystyka (gradient)', GRADIENTS) : nothing}
    ${number('duration', OR_BY_HAND, 0, 3600)}
    ${HINTS[preset] ? note(HINTS[preset]) : nothing}
    <h3 class="wide">Nakładki na wizualizację</h3>
    <div class="wide boxes">
      ${box('vizOverlayClock', 'Zegar')}
      ${form.vizOverlayClock ? box('vizOverlayClockSeconds', 'Pokaż sekundy') : nothing}
      ${box('vizOverlayCountdown', 'Odliczanie')}
      ${form.vizOverlayCountdown ? number('vizOverlayCountdownMinutes', 'Czas (minuty)', 1, 120) : nothing}
      ${box('vizOverlayDbmeter', 'dB-mierz')}
      ${box('vizOverlayLogo', 'Logo (statyczne)')}
      ${box('vizOverlayLogoBouncer', 'Logo Bouncer (pulsuje w rytm muzyki)')}
    </div>
    ${note(html`Logo bierze się z pola „Plik logo” u góry edytora. Źródło audio: mikrofon. Milkdrop: 500+ presetów – strzałki lub klik.
      <a href="/poradniki/wizualizacja-dj.html" target="_blank">📖 Instrukcja BlackHole dla DJ-a</a>`)}`;
}

function controls(editor: PresentationEditor, slide: PresentationSlide, form: SlideForm) {
  const fields = fieldsOf(form, editor.changeForm);
  const { text, number, list, box, typed, value } = fields;
  const busy = editor.state.uploading.has('form');
  const source = (label: string, placeholder: string, button: string) => html`
    <div class="wide with-button">
      ${text('src', label, placeholder)}
      <button type="button" class="button" ?disabled=${busy} @click=${() => editor.uploadIntoForm(slide)}>${busy ? '⏳ Wgrywanie...' : button}</button>
    </div>`;
  const group = (placeholder: string) => text('groupId', 'Grupa (opcjonalnie)', placeholder);

  switch (slide.type) {
    case 'text':
      return html`
        <label class="field wide">Tekst<textarea rows="3" .value=${value('text')} @input=${typed('text')}></textarea></label>
        ${group('np. Wesele')}
        ${list('size', 'Wielkość', { small: 'Mała', medium: 'Średnia', large: 'Duża' })}
        ${list('animation', 'Animacja', { none: 'Brak', fade: 'Fade', slide: 'Slide', pulse: 'Pulse' })}
        ${box('shadow', 'Cień')}`;
    case 'image':
      return html`
        ${source('Źródło', '/uploads/obraz.jpg', '📁 Wybierz pliki')}
        ${group('np. Wesele – slajdy z tą samą nazwą tworzą stos')}
        ${number('duration', 'Czas wyświetlania (sekundy)', 1, 120)}
        <div class="wide">${text('caption', 'Podpis')}</div>`;
    case 'video':
      return html`
        ${source('Źródło', '/uploads/film.mp4', '📁 Wybierz pliki')}
        <div class="wide">${group('np. Klipy – slajdy z tą samą nazwą tworzą stos')}</div>`;
    case 'visualization':
      return visualisationForm(form, fields);
    case 'clock':
      return box('showSeconds', 'Pokaż sekundy');
    case 'dbmeter':
      return note('Źródło: mikrofon. Bez uprawnień decybelomierz się nie wyświetli.');
    case 'countdown':
      return html`
        ${number('minutes', 'Czas odliczania (minuty)', 1, 120)}
        ${note('Odliczanie startuje po naciśnięciu Play w panelu prezentacji.')}`;
    case 'logo-bouncer':
      return html`
        ${source('Logo (PNG bez tła najlepiej)', 'Puste = logo z ustawień', '📁 Wybierz plik')}
        ${number('duration', OR_BY_HAND, 0, 3600)}
        ${note('Puste pole = używa logo z ustawień powyżej. Logo pulsuje w rytm basu z mikrofonu.')}`;
    default:
      return nothing;
  }
}

export const slideForm = (editor: PresentationEditor, slide: PresentationSlide, form: SlideForm) => html`
  <section class="slide-form" aria-label="Edycja slajdu">
    <h2 class="wide">Edycja slajdu</h2>
    ${controls(editor, slide, form)}
    <button type="button" class="button main wide" @click=${editor.applyForm}>Zastosuj</button>
  </section>`;
