/*
 * Puts the question editor page together: the file panel, the main list, the universal bank, the
 * golden list and the dialogs. The data and the server requests belong to `editor`; here its form
 * and cards are read on each draw and the controls are wired to its methods. `redraw` renders the
 * whole page again, and lit changes only what differs. The first draw comes before
 * `editor.start()`, so the page is visible while the files are loading.
 */
import '../../../ui/web/admin-key.ts';
import { html, nothing, render } from 'lit';
import { live } from 'lit/directives/live.js';
import { repeat } from 'lit/directives/repeat.js';
import { fieldValue } from '../../../ui/web/dom.ts';
import { scrollToCard } from '../../../ui/web/editor/cards.ts';
import { checkBox } from '../../../ui/web/editor/fields.ts';
import { keepPageOnDrop } from '../../../ui/web/editor/file-drop.ts';
import { fold } from '../../../ui/web/editor/fold.ts';
import { showEditorStatus } from '../../../ui/web/editor/status.ts';
import { bankLabel, isGoldenFile } from '../common/bank.ts';
import { cardOf } from '../common/cards.ts';
import { createBankEditor } from './editor/bank-editor.ts';
import { cardView } from './editor/card-view.ts';
import { createImporters } from './editor/importers.ts';
import { createUniversalBank } from './editor/universal-bank.ts';

/**
 * `redraw` is hoisted, so it can be handed over before its definition, but it must not run until
 * the constants below exist: it reads `header`, `importers` and `universalBank`, and reading them
 * too early throws.
 */
const editor = createBankEditor(redraw);
const { form, cards, golden } = editor;
const importers = createImporters(editor.takeImport);
const universalBank = createUniversalBank({
  removedKey: 'familiada-universal-removed',
  hint: 'Kliknij Dodaj, aby przenieść pytanie do listy głównej (z automatycznym rozkładem punktów). Usuń – usuwa z banku.',
  add(entry) {
    cards.add(cardOf(entry));
    showEditorStatus('Dodano pytanie do listy głównej', 'success');
  },
  removed: () => showEditorStatus('Usunięto z banku uniwersalnego', 'success'),
  redraw,
});

/**
 * Looking up the last child straight after `add` relies on the new card being drawn by then.
 * `preventScroll` keeps the focus from jumping across the scrolling that `scrollToCard` has
 * started.
 */
function addQuestion() {
  cards.add(cardOf());
  const added = document.querySelector('#questions > :last-of-type');
  scrollToCard(added);
  added?.querySelector('input')?.focus({ preventScroll: true });
}

const header = html`
  <header class="top">
    <div>
      <h1>✏️ Edytor pytań Familiady</h1>
      <p class="muted">Lista pytań z odpowiedziami i punktami — buzzery, drużyny, pula na tablicy.</p>
    </div>
    <a class="push small" href="/familiada/FAMILIADA_LLM_INSTRUKCJA.md" download>🤖 Instrukcja dla AI (ChatGPT, Claude…) — pobierz .md</a>
    <a class="button" href="/start.html">Zamknij</a>
  </header>`;

/**
 * Picking an option changes the select behind lit's back, so `live` compares with the element
 * itself and not with the value drawn last. Deleting is blocked for an empty choice and for the
 * golden file; loading stays available with nothing chosen, because an empty name also means
 * something to `loadFromServer`.
 */
const files = () => html`
  <h2>📂 Pliki zapisane na dysku (folder aplikacji):</h2>
  <select aria-label="Plik" @change=${(event: Event) => editor.change({ chosen: fieldValue(event) })}>
    <option value="" .selected=${form.chosen === ''}>-- Wybierz plik --</option>
    ${form.files.map((name) => html`<option value=${name} .selected=${live(name === form.chosen)}>${bankLabel(name)}</option>`)}
  </select>
  <div class="quick">
    <button type="button" class="button" @click=${editor.loadFromServer}>📥 Wczytaj</button>
    <button type="button" class="button" ?disabled=${!form.chosen || isGoldenFile(form.chosen)} @click=${editor.deleteFile}>🗑️ Usuń</button>
  </div>
  ${importers.buttons}
  ${checkBox('Złota lista w panelu admina', { checked: form.goldenInPanel, toggle: editor.switchGoldenInPanel })}
  <p class="muted small">
    Wyłącz, jeśli nie używasz dodatkowych pytań podczas duvadoy. Blok złotej listy znika z pilota — pytania zostają w edytorze.
  </p>`;

/**
 * Cards are matched by `key`, so a moved question takes its inputs and focus along; matching by
 * place would hand them to its neighbour. Numbers start from 1: an error with `qNum` 3 marks the
 * card at index 2. The star disappears while the golden list itself is being edited.
 */
const mainList = () => html`
  <h2>📋 Lista główna (pytania z pliku, np. Astronomia)</h2>
  <p class="muted small">
    ${
      form.isEditingGoldenList
        ? 'Edytujesz złotą listę. Zmiany zapisuj przyciskiem „Zapisz” poniżej.'
        : 'Wybierz plik powyżej i wczytaj. Przy każdym pytaniu: ⭐ DODAJ PYTANIE DO ZŁOTEJ LISTY – zapisuje je na złotej liście (na dole).'
    }
  </p>
  <div id="questions">
    ${repeat(
      cards.list,
      ({ key }) => key,
      (card, place) =>
        cardView(cards, card, {
          title: `Pytanie ${place + 1}`,
          removeLabel: 'Usuń',
          autoHint: 'Rozdziel 100 pkt: 1. najwięcej, 2. mniej, itd.',
          star: form.isEditingGoldenList ? nothing : golden.star(card),
          flagged: form.errors.some(({ qNum }) => qNum === place + 1),
        }),
    )}
  </div>`;

/**
 * Always on the page but closed; `saveToServer` finds it by its id and opens it. The `dialog`
 * method makes the button close the window without sending anything.
 */
const errorsWindow = () => html`
  <dialog id="errors-window">
    <h2>⚠️ Błędy przed zapisem</h2>
    <p>Popraw poniższe błędy:</p>
    <ul class="findings errors">${form.errors.map(({ msg }) => html`<li>${msg}</li>`)}</ul>
    <form method="dialog" class="dialog-buttons"><button class="button main">Zamknij</button></form>
  </dialog>`;

/**
 * The golden panel is left out while the golden file is in the main list, so the same questions
 * are not shown for editing in two places.
 */
function redraw() {
  render(
    html`
      ${header}
      <aside>
        <section class="card name">
          <label class="field">
            Nazwa pliku (np. familiada_wesela)
            <input autocomplete="off" placeholder="np. familiada_wesela" .value=${live(form.filename)}
              @input=${(event: Event) => editor.change({ filename: fieldValue(event) })}>
          </label>
        </section>
        ${fold('📂 Pliki: wczytaj, importuj, usuń', files())}
      </aside>
      <main>
        ${mainList()}${universalBank()}${form.isEditingGoldenList ? nothing : golden.view()}
        <footer class="commands">
          <button type="button" class="button main" @click=${editor.saveToServer}>💾 Zapisz</button>
          <button type="button" class="button" @click=${addQuestion}>➕ DODAJ PYTANIE</button>
        </footer>
      </main>
      ${importers.dialog}${errorsWindow()}`,
    document.body,
  );
}

keepPageOnDrop();
redraw();
// The promise can be dropped, because `start` reports its own errors in the status.
void editor.start();
