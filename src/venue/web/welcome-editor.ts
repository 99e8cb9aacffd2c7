/*
 * Draws the welcome screen's form into the document body and sends the edited screen to the server
 * over a live connection. Everything visible comes from four module variables, so whatever changes
 * one of them calls draw() afterwards, except typing in the text field, which only stores the
 * letters. A choice of size, colour, position, logo or picture is sent at once together with the
 * current text, while text alone waits for the button. Messages from the server go through
 * loadWelcome() into the editor document, whose show callback replaces the form and redraws.
 */
import { WEBSOCKET_FIRST } from '../../ui/web/connection.ts';
import { fieldValue } from '../../ui/web/dom.ts';
import { sayError } from '../../ui/web/editor/status.ts';
import { formOf, requestJson } from '../../ui/web/requests.ts';
import '../../ui/web/client-diagnostics.ts';
import { html, render } from 'lit';
import { live } from 'lit/directives/live.js';
import type { ScreenMode } from '../../core/common/views.ts';
import { connect } from '../../ui/web/connection.ts';
import { createEditorDocument } from '../../ui/web/editor/document.ts';
import { fileButton } from '../../ui/web/editor/file-drop.ts';
import { requireShownPicture } from '../../ui/web/editor/on-tv.ts';
import { emptyWelcome, type FontSize, type TextPosition, type WelcomeScreenData } from '../common/welcome.ts';

const SIZES: readonly [FontSize, string][] = [
  ['small', 'Mały'],
  ['medium', 'Średni'],
  ['large', 'Duży'],
];
const POSITIONS: readonly [TextPosition, string][] = [
  ['top', '↑ Góra'],
  ['center', '↕ Środek'],
  ['bottom', '↓ Dół'],
];
const LINK = {
  wait: 'Łączenie...',
  ok: 'Połączono',
  alarm: 'Brak połączenia',
};

/**
 * Edits assign a new object instead of changing this one, because it starts as the shared
 * emptyWelcome.
 */
let form: WelcomeScreenData = emptyWelcome;
let link: keyof typeof LINK = 'wait';
let uploading = false;
/**
 * Starts true, so the hint about the TV showing something else stays hidden until a message gives
 * the real mode.
 */
let onTv = true;

const connection = connect(WEBSOCKET_FIRST);

/** Plikiem jest tu sam ekran na telewizorze. */
const screen = createEditorDocument<WelcomeScreenData>({
  content: () => form,
  show(welcome) {
    form = welcome;
    draw();
  },
  // There is nothing to fetch here; the real content arrives later in screen_state.
  load: async () => form,
  async save() {
    const { text, imageUrl, logoVisible, textPosition, fontSize, textColor } = form;
    // Only the message is trimmed. The form keeps the raw text, so a space or new line just typed
    // does not vanish from the field.
    const isSent = connection.send('welcome_update', {
      text: text.trim(),
      imageUrl: imageUrl.trim(),
      logoVisible,
      textPosition,
      fontSize,
      textColor,
    });
    // Throwing turns an unsent message into a failed save, which emitWelcome() shows as a lost
    // connection.
    if (!isSent) throw new Error('brak połączenia');
  },
});

/** Wpisany tekst, którego jeszcze nie ma na ekranie, zostaje w polu. */
function loadWelcome(welcome: WelcomeScreenData) {
  // With unsaved text, only the text is kept and the other fields still follow the server: if
  // "Wesele" is typed here and a large font arrives, the field keeps "Wesele" and the size becomes
  // large. Fields absent from the message fall back to emptyWelcome.
  const { unsaved } = screen;
  screen.replace({ ...emptyWelcome, ...welcome, ...(unsaved && { text: form.text }) }, { unsaved });
}

const emitWelcome = () => screen.save('').catch(() => showLink('alarm'));

/**
 * Sends the whole form, so text typed but not yet applied goes to the screen along with the
 * choice.
 */
function choose(change: Partial<WelcomeScreenData>) {
  form = { ...form, ...change };
  draw();
  void emitWelcome();
}

/**
 * Uses the first file and ignores the rest; an empty list changes nothing.
 */
async function takePicture([file]: File[]) {
  if (!file) return;
  uploading = true;
  draw();
  try {
    const sent = { method: 'POST', body: formOf({ file }) };
    const { filepath } = await requestJson<{ filepath: string }>('/upload', sent, 'Nie udało się wgrać');
    // Has to come before choose(): if it rejects, the form keeps its former picture and nothing is
    // sent.
    await requireShownPicture(filepath);
    choose({ imageUrl: filepath });
  } catch (error) {
    sayError(`Błąd: ${(error as Error).message}`);
  } finally {
    uploading = false;
    draw();
  }
}

/** Pole koloru rozumie tylko sześć cyfr, a ekran także krótszy zapis i przezroczystość. */
function sixDigits(colour: string): string {
  // Short forms are doubled digit by digit, then cut to six: #fa38 becomes ffaa3388 and ends as
  // #ffaa33.
  const digits = colour.slice(1);
  const full = digits.length < 6 ? [...digits].map((digit) => digit + digit).join('') : digits;
  return `#${full.slice(0, 6)}`;
}

/**
 * live() compares with what the field holds now, not with the last drawn value. Typing does not
 * redraw, so without it a server text equal to the last drawn one would leave the typed letters in
 * place.
 */
const words = () => html`
  <section class="card words">
    <h2>Tekst</h2>
    <label class="field">
      Tekst powitalny, np. „Wesele Basi i Tomka” (Enter zaczyna nową linię)
      <textarea
        rows="4"
        placeholder="Opcjonalnie – Enter = nowa linia"
        .value=${live(form.text)}
        @input=${(event: Event) => {
          form = { ...form, text: fieldValue(event) };
        }}
      ></textarea>
    </label>
    <div class="pair">
      <label class="field">
        Rozmiar czcionki:
        <select
          .value=${live(form.fontSize)}
          @change=${(event: Event) => choose({ fontSize: fieldValue(event) as FontSize })}
        >
          ${SIZES.map(([size, name]) => html`<option value=${size} ?selected=${size === form.fontSize}>${name}</option>`)}
        </select>
      </label>
      <label class="field">
        Kolor tekstu:
        <input
          type="color"
          .value=${live(sixDigits(form.textColor))}
          @change=${(event: Event) => choose({ textColor: fieldValue(event) })}
        >
      </label>
    </div>
  </section>`;

const place = () => html`
  <section class="card">
    <h2>Pozycja napisów</h2>
    <div class="positions">
      ${POSITIONS.map(
        ([textPosition, name]) => html`
          <button
            type="button" class="button"
            aria-pressed=${textPosition === form.textPosition}
            @click=${() => choose({ textPosition })}
          >${name}</button>`,
      )}
    </div>
  </section>`;

const pictures = () => html`
  <section class="card">
    <h2>Grafika</h2>
    <label class="tick">
      <input
        type="checkbox"
        .checked=${live(form.logoVisible)}
        @change=${({ currentTarget }: Event) => choose({ logoVisible: (currentTarget as HTMLInputElement).checked })}
      >
      Logo Tramvela widoczne w rogu
    </label>
    <fieldset class="picture" ?disabled=${uploading}>
      <span>Obrazek tła (opcjonalnie)</span>
      ${fileButton({
        label: uploading ? '⏳ Wgrywanie...' : '📁 Wybierz plik',
        accept: 'image/*',
        take: takePicture,
      })}
    </fieldset>
    <img class="preview" src=${form.imageUrl} alt="Wybrany obrazek" ?hidden=${form.imageUrl === ''}>
  </section>`;

function draw() {
  render(
    html`
      <header>
        <a class="button" href="/start.html">Zamknij</a>
        <h1>👋 Edytor ekranu powitalnego</h1>
        <p class="push status ${link}" role="status">${LINK[link]}</p>
      </header>
      <main>${words()}${place()}${pictures()}</main>
      <footer>
        <button type="button" class="button main" ?disabled=${link !== 'ok'} @click=${emitWelcome}>
          Zastosuj na ekranie
        </button>
        <a class="button" href="/screen-controller.html" target="_blank">🖥️ Otwórz ekran główny</a>
        <p class="elsewhere small muted" ?hidden=${onTv}>
          Telewizor pokazuje teraz co innego. Ten ekran włączysz przyciskiem „👋 Powitanie” w panelu quizu.
        </p>
        <p class="elsewhere small muted">Program pamięta ten ekran do zamknięcia. Na sali ustaw go po uruchomieniu.</p>
      </footer>`,
    document.body,
  );
}

function showLink(now: keyof typeof LINK) {
  link = now;
  draw();
}

function followTv({ mode }: { mode: ScreenMode }) {
  onTv = mode === 'welcome';
  draw();
}

connection.onConnect(() => {
  connection.send('admin_join');
  showLink('ok');
});
connection.onLost(() => showLink('alarm'));
connection.on('screen_state', (state) => {
  if (state.welcome) loadWelcome(state.welcome);
  followTv(state);
});
connection.on('screen_switch', followTv);
// originId is taken out so that it does not end up in the form.
connection.on('welcome_update', ({ originId, ...welcome }) => {
  // Własna zmiana już tu jest, a spóźnione echo zabrałoby litery dopisane po niej.
  if (originId !== connection.id && !welcome.partyMode) loadWelcome(welcome);
});
// Shows the form and the waiting status before any message has come.
draw();
