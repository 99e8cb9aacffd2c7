/*
 * Shows the quizzes saved on the server and runs the dialog that deletes one. State lives in
 * closure variables, and the methods that change it call `redraw` afterwards. Deleting goes in
 * steps: opening the dialog asks for related files, the answer or a timeout enables the button,
 * confirming sends the request, and the status reply closes the dialog or lets the user try again.
 * Requests only report whether they were sent; the answers come in later through the `take...`
 * methods and `setNames`.
 */
import { html, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { byId, fieldValue } from '../../../../../ui/web/dom.ts';
import { agreesTo } from '../../../../../ui/web/editor/ask.ts';
import { showEditorStatus as showStatus } from '../../../../../ui/web/editor/status.ts';

/**
 * Every list may be absent. `takeRelated` uses `files` when `safeFiles` is missing, and treats
 * other gaps as empty lists.
 */
export interface RelatedFiles {
  files?: readonly string[];
  safeFiles?: readonly string[];
  sharedFiles?: readonly string[];
}

export interface FilesPanelOptions {
  /** Każde pytanie idzie do serwera; `false`, gdy nie ma z nim połączenia. */
  askFiles(): boolean;
  askRelated(name: string): boolean;
  remove(name: string, deleteRelated: boolean): boolean;
  /** Czy niezapisany quiz na stronie straciłby ten plik. */
  needs(upload: string): boolean;
  redraw(): void;
}

/** Lista plików na serwerze i okno usuwania. */
export interface FilesPanel {
  /**
   * Empty when no file is selected.
   */
  readonly chosen: string;
  choose(name: string): void;
  setNames(names: readonly string[]): void;
  openDeleteModal(): void;
  takeRelated(related: RelatedFiles): void;
  takeDeleteStatus(status: { success: boolean; message: string }): void;
  listView(): TemplateResult;
  dialogView(): TemplateResult;
}

/**
 * The delete button works only in `ready`, which prevents confirming before the check ends or
 * sending the deletion twice.
 */
type DeleteStep = 'checking' | 'ready' | 'deleting';

const BUTTON: Record<DeleteStep, string> = {
  checking: '⏳ Sprawdzanie...',
  ready: '🗑️ Usuń',
  deleting: '⏳ Usuwanie...',
};
/**
 * The longest time the dialog stays in `checking` when no list of related files arrives.
 */
const WAIT_MS = 5000;

export function createFilesPanel(options: FilesPanelOptions): FilesPanel {
  const { redraw } = options;
  let names: readonly string[] = [];
  let chosen = '';
  // Not reset when the dialog opens, so the last chosen option stays selected for the next
  // deletion.
  let deleteRelated = true;
  /** `null`, dopóki serwer nie podał plików quizu. */
  let safe: readonly string[] | null = null;
  let shared: readonly string[] = [];
  let step: DeleteStep = 'ready';
  let waiting: ReturnType<typeof setTimeout> | undefined;

  // Looked up on each use, because the element does not exist until the view has been rendered.
  const dialog = () => byId<HTMLDialogElement>('deleteModal');

  // Ends the check, called by the reply or by the timer. After a timeout `safe` is still null, so
  // the dialog shows a warning but deletion is possible.
  function becomeReady() {
    clearTimeout(waiting);
    step = 'ready';
    redraw();
  }

  // An empty array is truthy, so it means "known, and there are none", while null means the list
  // has not arrived.
  function whyNoFiles() {
    if (safe) return 'Brak powiązanych plików multimedialnych';
    return step === 'checking'
      ? '⏳ Ładowanie listy plików...'
      : '⚠️ Nie można pobrać listy plików. Możesz kontynuować usuwanie.';
  }

  async function confirmDelete() {
    if (!chosen) {
      showStatus('Błąd: Nie wybrano pliku!', 'error');
      return;
    }
    const question = 'Niezapisany quiz na stronie potrzebuje tych plików. Usunąć je mimo to?';
    // Asks again only if media is to be deleted, the list is known and the unsaved quiz needs at
    // least one of the files. With `safe` still null there is nothing to compare, so no question
    // appears. Refusing closes the dialog and sends nothing.
    if (deleteRelated && safe?.some(options.needs) && !(await agreesTo('Usuń wszystko', question)))
      return dialog().close();
    // A timer still pending would set the step back to `ready` during the deletion and enable the
    // button again.
    clearTimeout(waiting);
    // When sending fails the step does not change, so the button stays usable for another try.
    if (!options.remove(chosen, deleteRelated)) {
      showStatus('Brak połączenia z programem – nic nie usunięto.', 'error');
      return;
    }
    step = 'deleting';
    redraw();
  }

  const panel: FilesPanel = {
    // A getter, so readers get the current choice; a plain property would keep the initial empty
    // string.
    get chosen() {
      return chosen;
    },
    choose(name) {
      chosen = name;
      redraw();
    },
    setNames(list) {
      names = list;
      // A selection missing from the new list is cleared: with `a` chosen, the list [`b`] leaves
      // nothing selected.
      if (!list.includes(chosen)) chosen = '';
      redraw();
    },
    openDeleteModal() {
      // Clears the lists of the previously opened quiz, which would otherwise show under the new
      // name until the reply comes.
      [safe, shared, step] = [null, [], 'checking'];
      redraw();
      dialog().showModal();
      // The returned value is not needed: if nothing was sent, the timer below still ends the
      // wait.
      options.askRelated(chosen);
      // A timer left from an earlier opening would cut this check short.
      clearTimeout(waiting);
      waiting = setTimeout(becomeReady, WAIT_MS);
    },
    // `{ files: ['x'] }` makes `safe` equal to ['x'], while an empty reply makes it [], which is
    // shown as "no related files" rather than as a failed check.
    takeRelated({ files = [], safeFiles = files, sharedFiles = [] }) {
      safe = safeFiles;
      shared = sharedFiles;
      becomeReady();
    },
    takeDeleteStatus({ success, message }) {
      step = 'ready';
      // Only success refreshes the list, closes the dialog and clears the choice. After a failure
      // the dialog stays open with the same file.
      if (success) {
        options.askFiles();
        dialog().close();
        chosen = '';
      }
      redraw();
      setTimeout(() => showStatus(message, success ? 'success' : 'error'), 100);
    },
    // `live` compares with the select's actual value. The user changes that value directly, so a
    // comparison with the last rendered one could miss a needed reset.
    listView: () => html`
      <select id="server-files-list" aria-label="Pliki zapisane na dysku" .value=${live(chosen)}
        @change=${(event: Event) => panel.choose(fieldValue(event))}>
        <option value="">-- Wybierz plik --</option>
        ${names.map((name) => html`<option value=${name} ?selected=${name === chosen}>${name}</option>`)}
      </select>`,
    // The dialog is part of every draw and stays hidden until `showModal`, so its contents can
    // update while it is open.
    dialogView: () => html`
      <dialog id="deleteModal" aria-labelledby="delete-title">
        <h2 id="delete-title">🗑️ Usuwanie quizu</h2>
        <p>Wybierz opcję usuwania dla pliku: <b id="delete-filename">${chosen}</b></p>
        <div class="help">
          <b>Znalezione powiązane pliki:</b>
          <p>Do usunięcia razem z quizem:</p>
          <ul id="delete-files-list">
            ${safe?.length ? safe.map((name) => html`<li class="ok">✓ ${name}</li>`) : html`<li class="muted">${whyNoFiles()}</li>`}
          </ul>
          <div id="delete-shared-section" ?hidden=${shared.length === 0}>
            <p>🛡️ Chronione – używane przez inne quizy (NIE zostaną usunięte):</p>
            <ul id="delete-shared-list">${shared.map((name) => html`<li>${name}</li>`)}</ul>
          </div>
        </div>
        ${option(true, 'all', 'Usuń wszystko', 'Usuń plik JSON + wszystkie powiązane pliki graficzne, dźwiękowe i miniatury')}
        ${option(false, 'json-only', 'Usuń tylko plik JSON', 'Zachowaj wszystkie pliki graficzne i dźwiękowe')}
        <div class="dialog-buttons">
          <button type="button" class="button" @click=${() => dialog().close()}>Anuluj</button>
          <button type="button" class="button danger" id="delete-confirm-btn" ?disabled=${step !== 'ready'}
            @click=${confirmDelete}>${BUTTON[step]}</button>
        </div>
      </dialog>`,
  };

  // Two radio buttons share one boolean: each is checked when its `withMedia` equals
  // `deleteRelated`. Being a constant, it must be set before `dialogView` first runs, which holds
  // because the panel is returned after it.
  const option = (withMedia: boolean, value: string, title: string, text: string) => html`
    <label class="box">
      <input type="radio" name="delete-option" value=${value} .checked=${live(deleteRelated === withMedia)}
        @change=${() => {
          deleteRelated = withMedia;
          redraw();
        }}>
      <span><b>${title}</b><br><small>${text}</small></span>
    </label>`;

  return panel;
}
