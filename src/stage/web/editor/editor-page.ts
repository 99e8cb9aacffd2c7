/*
 * Draws the whole presentation editor from one editor object. Sections read `editor.state`, and
 * their controls call the editor's methods or hand `change` a patch, so no state is kept here and
 * the page shows what the state held at the last draw. Slides form a list keyed by object, and the
 * open one shows its form inside its own row.
 */
import { html, nothing } from 'lit';
import { live } from 'lit/directives/live.js';
import { repeat } from 'lit/directives/repeat.js';
import { fieldValue } from '../../../ui/web/dom.ts';
import { checkBox, selectField } from '../../../ui/web/editor/fields.ts';
import { fold } from '../../../ui/web/editor/fold.ts';
import { sayError } from '../../../ui/web/editor/status.ts';
import { TRANSITIONS } from '../../common/draft.ts';
import { DEFAULT_LOGO, type PresentationSlide, serverPath } from '../../common/presentation.ts';
import { nameOptions } from '../files.ts';
import type { PresentationEditor } from './presentation-editor.ts';
import { slideForm } from './slide-form.ts';
import { describeSlide } from './slide-labels.ts';

/**
 * An empty title becomes `nothing`, which leaves the attribute out.
 */
const button = (label: string, press: () => void, { title = '', look = '', off = false } = {}) =>
  html`<button type="button" class="button ${look}" title=${title || nothing} ?disabled=${off} @click=${press}>${label}</button>`;

/**
 * `live` compares the state with what the input holds now, not with the last rendered value. Text
 * set from elsewhere, for instance by loading a presentation, therefore replaces what was typed.
 */
const field = (
  id: string,
  label: string,
  placeholder: string,
  value: string,
  type: (value: string) => void,
) => html`
  <label class="field">${label}
    <input id=${id} autocomplete="off" placeholder=${placeholder} .value=${live(value)} @input=${(event: Event) => type(fieldValue(event))}>
  </label>`;

/**
 * Editor methods are passed here as bare functions, and the sections below unpack them from the
 * object, so they have to work without `this`. The save button loses its main look while a slide
 * form is open. Sections declared further down as constants are fine here, because they are read
 * only when the page is drawn.
 */
export const editorPage = (editor: PresentationEditor) => html`
  <header class="top">
    <h1>📽️ Edytor prezentacji</h1>
    <nav>
      <a class="button quiet" href="/admin-pwa.html" target="_blank" title="Opcjonalny panel admin (Quiz, Familiada itd.)">💻 Panel admin</a>
      <a class="button" href="/start.html">Zamknij</a>
    </nav>
  </header>
  <aside>
    ${files(editor)}
    ${fold('🖼 Logo (nakładki LOGO, LOGO BOUNCER, slajd Logo Bouncer)', logo(editor))}
    ${fold('🎵 Tło muzyczne', music(editor))}
    ${fold('Przejścia', transitions(editor))}
    ${fold('⏱ Odtwarzanie slajdów (zdjęcia)', timing(editor))}
  </aside>
  <main>
    <h2>Slajdy</h2>
    ${slideList(editor)}
    ${addButtons(editor)}
    <small class="groups">💡 Grupa – slajdy z tą samą nazwą grupy tworzą stos (np. zdjęcia pionowe). Każdy wypełnia ekran. Next/Prev przechodzą po kolei.</small>
    <footer class="commands">
      ${button('💾 Zapisz', editor.save, { look: editor.state.open ? '' : 'main' })}
      ${button('💾 Zapisz jako', editor.saveAs)}
      ${button('🗑 Usuń', editor.deletePresentation, { look: 'danger' })}
    </footer>
  </main>`;

function files({ state, change, loadPresentation }: PresentationEditor) {
  // Picking a name in the list loads it at once. The button loads the chosen name again, which
  // brings back the stored version, and reports an error when nothing is chosen.
  const load = () =>
    state.chosen ? loadPresentation(state.chosen) : sayError('Wybierz prezentację z listy');
  const options = nameOptions('— Wybierz istniejącą —', state.names);
  return html`
    <section class="card name">
      ${field('preset-name', 'Nazwa', 'Nazwa prezentacji (np. Prezentacja 1)', state.name, (name) => change({ name }))}
      <div class="with-button">
        ${selectField({ label: 'Otwórz', options, value: state.chosen, choose: loadPresentation })}
        ${button('📂 Załaduj', load)}
      </div>
    </section>`;
}

/**
 * The placeholder is also the path a new Logo Bouncer slide gets when this field is blank.
 */
const logo = ({ state, setLogo, chooseLogo }: PresentationEditor) => html`
  ${field('preset-logo', 'Plik logo (PNG bez tła najlepiej)', DEFAULT_LOGO, state.logo, setLogo)}
  ${button('📁 Wybierz plik', chooseLogo)}
  <p><small>Zmiana logo aktualizuje nakładki LOGO i LOGO BOUNCER oraz Milkdrop (Logo Bouncer na wizualizacji). Po zapisie ekran TV
    odświeży się automatycznie. Dla nowego wesela: wgraj plik lub ustaw ścieżkę /uploads/prezentacje/nazwa/logo.png.</small></p>`;

const music = ({ state, change, chooseMusic }: PresentationEditor) => html`
  ${field('preset-bg-music', 'Plik audio (opcjonalnie)', '/uploads/muzyka.mp3 lub URL', state.music, (music) => change({ music }))}
  <div class="boxes">
    ${button('📁 Wybierz plik', chooseMusic)}
    ${checkBox('Odtwarzaj w pętli', { id: 'preset-bg-loop', checked: state.musicLoop, toggle: (musicLoop) => change({ musicLoop }) })}
  </div>`;

/**
 * `live` keeps the radios on the stored transition even after the browser has switched them
 * itself. A stored value that is not in the table leaves them all unchecked.
 */
const transitions = ({ state, change }: PresentationEditor) => html`
  <div class="boxes">
    ${Object.entries(TRANSITIONS).map(
      ([transition, label]) => html`
        <label class="box">
          <input type="radio" name="transition" value=${transition} .checked=${live(state.transition === transition)} @change=${() => change({ transition })}>${label}
        </label>`,
    )}
  </div>`;

/**
 * The seconds stay text as typed, so an empty field is a possible state; `min` and `max` bound the
 * arrows, not the typing. Typing changes the shared time only, while writing it into the slides is
 * left to the button.
 */
const timing = ({ state, change, applyImageTime }: PresentationEditor) => html`
  <label class="field">Globalny czas wyświetlania zdjęć (sekundy)
    <input id="preset-global-img-dur" type="number" min="0" max="120" .value=${live(state.imageSeconds)}
      @input=${(event: Event) => change({ imageSeconds: fieldValue(event) })}>
  </label>
  <p><small>0 — każde zdjęcie ma swój czas (edycja slajdu). 1–120 — na ekranie wszystkie zdjęcia pokazują się przez tyle sekund
    (automatyczne przejście dalej), niezależnie od wartości w edycji pojedynczego zdjęcia.</small></p>
  ${button('🖼 Ustaw ten czas we wszystkich zdjęciach', applyImageTime, { title: 'Wpisuje ten czas do każdego slajdu ze zdjęciem w tym pliku' })}
  ${checkBox(
    'Pętla slajdów — po ostatnim slajdzie wraca do pierwszego (gdy wyłączone, autoodtwarzanie zatrzyma się na końcu)',
    {
      id: 'preset-slides-loop',
      checked: state.loop,
      toggle: (loop) => change({ loop }),
    },
  )}`;

function slideRow(editor: PresentationEditor, slide: PresentationSlide, index: number) {
  const { open } = editor.state;
  const [thumbnail, description] = describeSlide(slide);
  // Holds the path itself, and only for an image slide that has one. Other slides, and images
  // still without a file, show the thumbnail from their description.
  const picture = slide.type === 'image' && slide.src;
  // Moving goes by position, while editing and removing go by the slide object. The form appears
  // under the row whose object is the open one, so replacing a slide with an equal copy would make
  // its form disappear.
  return html`
    <li>
      <div class="slide-row">
        <span class="thumb">${picture ? html`<img alt="" loading="lazy" decoding="async" src=${serverPath(picture)}>` : thumbnail}</span>
        <p><small>${index + 1} · ${slide.type}</small>${description}</p>
        ${button('↑', () => editor.moveSlide(index, -1), { title: 'Wyżej' })}
        ${button('↓', () => editor.moveSlide(index, 1), { title: 'Niżej' })}
        ${button('✏️', () => editor.openSlide(slide), { title: 'Edytuj' })}
        ${button('🗑', () => editor.removeSlide(slide), { title: 'Usuń slajd' })}
      </div>
      ${open?.slide === slide ? slideForm(editor, slide, open.form) : nothing}
    </li>`;
}

/**
 * Keyed by the slide object, so a moved row takes its elements along, an open form included. Keys
 * must be unique, which means the same object may not stand in the list twice.
 */
const slideList = (editor: PresentationEditor) =>
  editor.state.slides.length
    ? html`<ol class="slides">${repeat(
        editor.state.slides,
        (slide) => slide,
        (slide, index) => slideRow(editor, slide, index),
      )}</ol>`
    : html`<p class="state muted">Dodaj pierwszy slajd albo otwórz istniejącą prezentację.</p>`;

function addButtons(editor: PresentationEditor) {
  const { uploading, logo } = editor.state;
  // Each kind locks its own button: while images are being uploaded, the film button stays usable.
  const upload = (kind: string, label: string, press: () => void) =>
    button(uploading.has(kind) ? '⏳ Wgrywanie...' : label, press, { off: uploading.has(kind) });
  function opening(label: string, title: string, slide: PresentationSlide) {
    function add() {
      // The slide passed in is made once per draw, so two presses before the next draw would put
      // the same object in the list twice. A fresh copy gives each press its own key.
      const added = { ...slide };
      editor.addSlide(added);
      // Opens the very object that was added, since the row finds its form by identity.
      editor.openSlide(added);
    }
    return button(label, add, { title });
  }
  const viz = (preset: string) => ({ type: 'visualization', preset });
  // Each button carries the starting values of its slide, such as 3 minutes for a countdown. The
  // Logo Bouncer takes the logo path as it stands at this draw, trimmed, and a field with only
  // spaces gives the default logo.
  return html`
    <div class="add-slide">
      ${opening('➕ Napis', '', { type: 'text', text: 'Nowy napis', size: 'medium', animation: 'fade', shadow: true })}
      ${upload('image', 'DODAJ ZDJECIA', editor.addImages)}
      ${upload('video', '➕ Film', editor.addVideos)}
      ${opening('➕ Wizualizacja', 'Wizualizacja audio (mikrofon/BlackHole) – equalizer reagujący na muzykę na żywo', viz('equalizer'))}
      ${opening('✨ Deruzede', 'Spokojna poświata aurory (bez mikrofonu) — ustawienia w PWA → Prezentacja → Deruzede', viz('deruzede'))}
      ${opening('🌊 Fluid-bg', 'Płynne tło (bez mikrofonu) — ustawienia w panelu na telefonie → Prezentacje → Fluid-bg', viz('fluid-bg'))}
      ${opening('🕐 Zegar', 'Duży zegar cyfrowy – aktualny czas systemowy', { type: 'clock', showSeconds: true })}
      ${opening('📊 dB', 'Decybelomierz – poziom dźwięku z mikrofonu', { type: 'dbmeter' })}
      ${opening('⏱ Odliczanie', 'Odliczanie – ustaw czas, po Play leci do zera', { type: 'countdown', minutes: 3 })}
      ${opening(
        '🎵 Logo Bouncer',
        'Logo Bouncer – logo pulsuje w rytm basu z mikrofonu (warstwa na wizualizacji)',
        {
          type: 'logo-bouncer',
          src: logo.trim() || DEFAULT_LOGO,
        },
      )}
    </div>`;
}
