import { html, nothing, type TemplateResult } from 'lit';
import { guard } from 'lit/directives/guard.js';
import { live } from 'lit/directives/live.js';
import { repeat } from 'lit/directives/repeat.js';
import { fieldValue } from '../../../../ui/web/dom.ts';
import { scrollToCard } from '../../../../ui/web/editor/cards.ts';
import { checkBox } from '../../../../ui/web/editor/fields.ts';
import { fileButton } from '../../../../ui/web/editor/file-drop.ts';
import { fold } from '../../../../ui/web/editor/fold.ts';
import type { PhotoLists } from '../../../../ui/web/editor/photo-lists.ts';
import { questionCard } from './question-card.ts';
import type { QuizEditor } from './quiz-editor.ts';

/** To, co jest tylko w jednym z edytorów. */
export interface EditorParts {
  header: TemplateResult;
  /** Pliki na serwerze. */
  files?: () => TemplateResult;
  photoLists?: PhotoLists;
  uploads?: () => TemplateResult;
  commands: TemplateResult;
  dialogs?: () => TemplateResult;
}

const ADD_BUTTONS = [
  ['QUIZ', 'QUIZ (Wielokrotny)'],
  ['VOTE', 'Głosowanie'],
  ['MUSIC', 'Muzyka'],
  ['VOTE_IMG', 'Foto Głos'],
  ['HOT_OR_NOT', 'HOT OR NOT'],
  ['ESTIMATION', 'Szacowanie'],
  ['OPEN', 'Pytanie otwarte'],
  ['LETTER', '🔤 Pytanie z literą'],
  ['SHIPS', '⚓ Statki'],
] as const;
const PHOTO_BUTTONS = [
  ['WYBORCZY', '👑 Wyborczy'],
  ['HNC', '🏆 Hot or Not Champ.'],
] as const;

const LEGEND = {
  Speedrun: 'punkty tylko dla 10 pierwszych (1000→100)',
  Eliminacja: 'zła odpowiedź = odpadasz, wynik zerowany',
  Szacowanie: 'gracze wpisują liczbę, wygrywa najbliższy',
  'Hot or Not': 'dwa obrazki, wybór A lub B',
  Quiz: 'pytanie z poprawną odpowiedzią (wielokrotny wybór)',
  Głosowanie: 'wybór A lub B (bez poprawnej odpowiedzi)',
  'Foto głos': 'głosowanie z obrazkiem',
  'Pytanie otwarte': 'chmura słów, dogrywka TAK/NIE (bez punktów)',
  'Pytanie z literą': 'gracze wpisują wyraz na przypisaną literę, chmura słów, dogrywka TAK/NIE',
  Muzyka: 'pytanie z dźwiękiem',
  Statki: 'gra w statki, strzały po kolei, trafienie = 100 pkt',
};

export function editorPage(editor: QuizEditor, parts: EditorParts): TemplateResult {
  return html`
    <header class="top">${parts.header}</header>
    <aside>
      ${nameField(editor)}
      ${fold('📂 Pliki: wczytaj, importuj, usuń', filesPanel(editor, parts))}
      ${fold('⚙️ Opcje gry i ekran końcowy', settings(editor))}
    </aside>
    <main>
      ${questions(editor, parts)}
      ${addButtons(editor)}
      ${legend}
      ${parts.uploads?.() ?? nothing}
      <footer class="commands">${parts.commands}</footer>
    </main>
    ${pasteDialog(editor)}${editor.check.view()}${parts.dialogs?.() ?? nothing}`;
}

const nameField = (editor: QuizEditor) => html`
  <section class="card name">
    <label class="field">
      Nazwa pliku (ID)
      <input id="filename" autocomplete="off" placeholder="np. quiz_muzyczny" .value=${live(editor.form.filename)}
        @input=${(event: Event) => editor.change({ filename: fieldValue(event) })}>
    </label>
  </section>`;

const filesPanel = (editor: QuizEditor, { files }: EditorParts) => html`
    ${files?.() ?? nothing}
    <h2>Szybkie akcje:</h2>
    <div class="quick">
      <button type="button" class="button" @click=${openPasteModal}>📋 Wklej JSON</button>
      ${fileButton({
        id: 'file-input',
        label: '📂 Z dysku',
        accept: '.json',
        take: ([file]) => file && void editor.loadFromFile(file),
      })}
      ${fileButton({
        id: 'package-input',
        label: '📦 Importuj pakiet (ZIP)',
        accept: '.zip',
        className: 'wide',
        take: ([file]) => file && void editor.loadFromPackage(file),
      })}
    </div>`;

function settings(editor: QuizEditor) {
  const { disableTimePoints, thanksText, thanksImage, thanksPreview } = editor.form;
  const preview = editor.storage.media.previewAddress(thanksPreview);
  return html`
      ${checkBox('🚫 Wyłącz punkty za czas (tylko poprawność)', {
        id: 'disableTimePoints',
        checked: disableTimePoints,
        toggle: (checked) => editor.change({ disableTimePoints: checked }),
      })}
      <h2>🎉 Ekran końcowy (opcjonalny)</h2>
      <p class="small muted">
        Pusty ekran pokaże domyślny tekst „Dziękuję za udział w zabawie” z tytułem quizu.
      </p>
      <label class="field">
        Tekst podziękowania:
        <textarea id="thanks-text" rows="3" .value=${live(thanksText)}
          placeholder="np. Dziękujemy za udział w quizie! Do zobaczenia następnym razem!"
          @input=${(event: Event) => editor.change({ thanksText: fieldValue(event) })}></textarea>
      </label>
      <b class="media-label">Obrazek (opcjonalny):</b>
      <div class="media-path">
        <input id="thanks-image" aria-label="Obrazek ekranu końcowego" autocomplete="off"
          placeholder="/uploads/obrazek.webp" .value=${live(thanksImage)}
          @input=${(event: Event) => editor.change({ thanksImage: fieldValue(event) })}
          @change=${(event: Event) => editor.change({ thanksPreview: fieldValue(event) })}>
        ${fileButton({
          id: 'thanks-image-file',
          label: '📁 Wybierz',
          accept: 'image/*',
          take: ([file]) => file && void editor.handleThanksImageUpload(file),
        })}
      </div>
      <div id="thanks-image-preview">${preview ? html`<img src=${preview} alt="Podgląd">` : nothing}</div>`;
}

function questions(editor: QuizEditor, { photoLists }: EditorParts) {
  const { list } = editor.cards;
  const { flagged } = editor.check;
  return html`
    <div id="questions-container">
      ${repeat(
        list,
        ({ key }) => key,
        (card, index) =>
          // Przy dwustu pytaniach każda litera rysuje tylko swoją kartę.
          guard([card, index, index === flagged], () =>
            questionCard(card, { editor, photoLists, number: index + 1, flagged: index === flagged }),
          ),
      )}
    </div>
    ${
      list.length === 0
        ? html`
          <div class="state">
            <h2>Od czego zaczynamy?</h2>
            <p class="muted">Wybierz rodzaj pierwszego pytania. Kolejność zmienisz później strzałkami.</p>
          </div>`
        : nothing
    }`;
}

function addButtons(editor: QuizEditor) {
  const buttons = [...ADD_BUTTONS, ...(editor.storage.photoGames ? PHOTO_BUTTONS : [])];
  const add = (type: string) => {
    const card = document.getElementById(`card-${editor.cards.addQuestion(type)}`);
    scrollToCard(card);
    card?.querySelector<HTMLElement>('.q-text')?.focus({ preventScroll: true });
  };
  return html`
    <div class="add">
      ${buttons.map(
        ([type, label]) =>
          html`<button type="button" class="button" @click=${() => add(type)}>${label}</button>`,
      )}
    </div>`;
}

const legend = html`
  <details class="legend" open>
    <summary>📋 Legenda typów pytań</summary>
    <ul>${Object.entries(LEGEND).map(([term, text]) => html`<li><b>${term}</b> – ${text}</li>`)}</ul>
  </details>`;

const pasteModal = () => document.getElementById('pasteModal') as HTMLDialogElement;
const pasteArea = () => document.getElementById('pasteArea') as HTMLTextAreaElement;

function openPasteModal() {
  pasteArea().value = '';
  pasteModal().showModal();
}

const pasteDialog = (editor: QuizEditor) => html`
  <dialog id="pasteModal" aria-labelledby="paste-title">
    <h2 id="paste-title">Wklej kod JSON</h2>
    <p>
      Wklej treść pliku JSON. Dla quizu z obrazkami/audio użyj „Importuj pakiet” – wgraj plik .zip (quiz + pliki).
    </p>
    <textarea id="pasteArea" aria-label="Kod JSON" rows="12" spellcheck="false"></textarea>
    <div class="dialog-buttons">
      <button type="button" class="button" @click=${() => pasteModal().close()}>Anuluj</button>
      <button type="button" class="button main"
        @click=${() => editor.loadFromPaste(pasteArea().value) && pasteModal().close()}>Załaduj</button>
    </div>
  </dialog>`;
