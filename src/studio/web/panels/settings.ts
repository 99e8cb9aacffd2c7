import { html, nothing, type TemplateResult } from 'lit';
import { readRecord, textOf } from '../../../core/common/read.ts';
import { followUpload } from '../../../ui/web/editor/document.ts';
import { checkBox, textField } from '../../../ui/web/editor/fields.ts';
import { audioRow, numberField } from '../cards/controls.ts';
import { drawPicture, uploadStudioFile } from '../cards/media.ts';
import { imageFigure } from '../cards/picture-slot.ts';
import { whileBusy } from '../requests.ts';
import { drawing, redraw, sayError, state } from '../state.ts';

/** Klucz ustawienia: `q.` quiz albo `p.` Party, potem ekran i pole, np. `p.welcome.title`. */

const SCREENS: Record<string, string> = { thanks: 'thanksScreen', welcome: 'welcome' };
const SET_BUSY = new Map<string, { busy?: boolean; open?: boolean; hint: string }>();

function metaTarget(key: string): [record: Record<string, unknown>, property: string] {
  const [game, part = '', property] = key.split('.');
  if (game === 'p') state.partyMeta ??= {};
  const meta = (game === 'p' && state.partyMeta) || state.quizMeta;
  const screen = SCREENS[part];
  if (!screen || !property) return [meta, part];
  if (!readRecord(meta[screen])) meta[screen] = {};
  return [meta[screen] as Record<string, unknown>, property];
}

function metaGet(key: string): unknown {
  const [record, property] = metaTarget(key);
  return record[property];
}

/** Cel ustala się od razu: plik, który dojdzie po wczytaniu innego zestawu, nie trafi do niego. */
function metaSet(key: string): (value: unknown) => void {
  const [record, property] = metaTarget(key);
  return drawing((value) => {
    record[property] = value;
  });
}

function upload(key: string, file: File, kind: 'image' | 'audio') {
  const store = metaSet(key);
  void whileBusy('Wysyłam plik…', 'Błąd uploadu.', async () => {
    store((await followUpload(uploadStudioFile(file, kind))).path);
    return 'Plik dodany.';
  });
}

const setText = (key: string, label: string, placeholder: string) => html`
  <label class="field">
    ${label}
    ${textField({ className: '', value: textOf(metaGet(key)), label, placeholder, input: metaSet(key) })}
  </label>`;

const setAudio = (key: string, label: string) =>
  audioRow({
    label,
    path: textOf(metaGet(key)),
    placeholder: 'plik mp3 (opcjonalnie)',
    input: metaSet(key),
    take: (file) => upload(key, file, 'audio'),
  });

function setImage(key: string, label: string, ai?: { field: string; titleKey: string }) {
  const row = SET_BUSY.get(key) ?? { hint: '' };
  SET_BUSY.set(key, row);

  async function generate({ field, titleKey }: NonNullable<typeof ai>) {
    const question = textOf(metaGet(titleKey)).trim() || state.name.trim();
    const hint = row.hint.trim();
    if (!question && !hint)
      return sayError('Wpisz napis albo opis dla AI (ikona klawiatury), o czym ma być grafika.');
    const store = metaSet(key);
    Object.assign(row, { busy: true, open: false });
    await whileBusy('Generuję grafikę…', 'Nie udało się wygenerować grafiki.', async () => {
      const { picture, receipt } = await drawPicture({ question, hint, type: '', field });
      store(picture.path);
      return `Grafika gotowa${receipt}`;
    });
    row.busy = false;
    redraw();
  }

  return imageFigure({
    kind: 'screen',
    label,
    path: textOf(metaGet(key)),
    busy: row.busy === true,
    clear: () => metaSet(key)(''),
    take: (file) => upload(key, file, 'image'),
    ai: ai && {
      disabled: row.busy === true,
      open: row.open === true,
      hint: row.hint,
      toggle: () => Object.assign(row, { open: !row.open }),
      setHint: (hint) => Object.assign(row, { hint }),
      generate: () => generate(ai),
    },
  });
}

const quizSettings = () => html`
  <h3>Punktacja</h3>
  ${checkBox('Szybsza odpowiedź = więcej punktów', {
    checked: metaGet('q.disableTimePoints') !== true,
    toggle: (ticked) => metaSet('q.disableTimePoints')(!ticked),
  })}
  <p class="muted small">Wyłącz, jeśli za dobrą odpowiedź ma być zawsze tyle samo punktów.</p>
  <h3>Ekran podziękowania (na koniec)</h3>
  ${setText('q.thanks.text', 'Napis', 'np. Dziękujemy za wspólną zabawę!')}
  ${setImage('q.thanks.image', 'Grafika', { field: 'thanks', titleKey: 'q.thanks.text' })}`;

const partySettings = () => html`
  <h3>Ekran powitalny</h3>
  ${setText('p.welcome.title', 'Tytuł', 'np. Basia i Tomek')}
  ${setText('p.welcome.subtitle', 'Podtytuł', 'np. ZARAZ ZACZYNAMY')}
  ${setImage('p.welcome.backgroundUrl', 'Tło ekranu powitalnego', { field: 'welcome', titleKey: 'p.welcome.title' })}
  ${setImage('p.welcome.logoUrl', 'Logo (środek ekranu i tablica wyników)')}
  ${setAudio('p.welcome.introMusicUrl', 'Muzyka na start')}
  <h3>Ekran podziękowania</h3>
  ${setText('p.thanks.text', 'Napis', 'np. Dziękujemy, że byliście z nami!')}
  ${setImage('p.thanks.image', 'Grafika', { field: 'thanks', titleKey: 'p.thanks.text' })}
  <h3>W panelu admina</h3>
  ${checkBox('Pokaż ten zestaw na liście bocznej (szybki wybór w trakcie gry)', {
    checked: Boolean(metaGet('p.partySideList')),
    toggle: metaSet('p.partySideList'),
  })}
  ${metaGet('p.partySideList') ? setText('p.sideListLabel', 'Nazwa na liście', 'np. Test wiedzy o parze młodej') : nothing}
  <label class="inline">
    Domyślne punkty
    ${numberField({
      label: 'Domyślne punkty',
      value: state.defaultPoints || 10,
      range: [1, 1000],
      input: (defaultPoints) => Object.assign(state, { defaultPoints }),
    })}
  </label>`;

function summary(): string {
  if (state.mode === 'quiz')
    return metaGet('q.disableTimePoints') === true ? 'stałe punkty' : 'punkty za czas';
  return [metaGet('p.welcome.title'), metaGet('p.partySideList') && 'lista boczna']
    .filter(Boolean)
    .join(' · ');
}

export function renderSettings(): TemplateResult | typeof nothing {
  if (state.mode === 'familiada') return nothing;
  return html`
    <details class="card fold settings">
      <summary>Ustawienia zestawu <small>${summary()}</small></summary>
      ${state.mode === 'quiz' ? quizSettings() : partySettings()}
    </details>`;
}
