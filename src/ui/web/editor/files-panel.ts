import { html, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import type { ShowStatus } from './status.ts';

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
  showStatus: ShowStatus;
  redraw(): void;
}

/** Lista plików na serwerze i okno usuwania. */
export interface FilesPanel {
  readonly chosen: string;
  readonly names: readonly string[];
  choose(name: string): void;
  setNames(names: readonly string[]): void;
  openDeleteModal(): void;
  takeRelated(related: RelatedFiles): void;
  takeDeleteStatus(status: { success: boolean; message: string }): void;
  listView(): TemplateResult;
  dialogView(): TemplateResult;
}

const LOADING = '⏳ Ładowanie listy plików...';
const NO_LIST = '⚠️ Nie można pobrać listy plików. Możesz kontynuować usuwanie.';
const READY = '🗑️ Usuń';
const WAIT_MS = 5000;

export function createFilesPanel(options: FilesPanelOptions): FilesPanel {
  const { showStatus, redraw } = options;
  let names: readonly string[] = [];
  let chosen = '';
  let deleteRelated = true;
  /** Lista plików quizu albo zdanie zamiast niej. */
  let safe: readonly string[] | string = LOADING;
  let shared: readonly string[] = [];
  let button = READY;
  let waiting: ReturnType<typeof setTimeout> | undefined;

  const dialog = () => document.getElementById('deleteModal') as HTMLDialogElement;

  function becomeReady() {
    clearTimeout(waiting);
    if (safe === LOADING) safe = NO_LIST;
    button = READY;
    redraw();
  }

  function confirmDelete() {
    if (!chosen) {
      showStatus('Błąd: Nie wybrano pliku!', 'error');
      return;
    }
    clearTimeout(waiting);
    if (!options.remove(chosen, deleteRelated)) {
      showStatus('Brak połączenia z programem – nic nie usunięto.', 'error');
      return;
    }
    button = '⏳ Usuwanie...';
    redraw();
  }

  const panel: FilesPanel = {
    get chosen() {
      return chosen;
    },
    get names() {
      return names;
    },
    choose(name) {
      chosen = name;
      redraw();
    },
    setNames(list) {
      names = list;
      if (!list.includes(chosen)) chosen = '';
      redraw();
    },
    openDeleteModal() {
      [safe, shared, button] = [LOADING, [], '⏳ Sprawdzanie...'];
      redraw();
      dialog().showModal();
      options.askRelated(chosen);
      clearTimeout(waiting);
      waiting = setTimeout(becomeReady, WAIT_MS);
    },
    takeRelated({ files = [], safeFiles = files, sharedFiles = [] }) {
      safe = safeFiles.length > 0 ? safeFiles : 'Brak powiązanych plików multimedialnych';
      shared = sharedFiles;
      becomeReady();
    },
    takeDeleteStatus({ success, message }) {
      button = READY;
      if (success) {
        options.askFiles();
        dialog().close();
        chosen = '';
      }
      redraw();
      setTimeout(() => showStatus(message, success ? 'success' : 'error'), 100);
    },
    listView: () => html`
      <select id="server-files-list" aria-label="Pliki zapisane na dysku" .value=${live(chosen)}
        @change=${({ currentTarget }: Event) => panel.choose((currentTarget as HTMLSelectElement).value)}>
        <option value="">-- Wybierz plik --</option>
        ${names.map((name) => html`<option value=${name} ?selected=${name === chosen}>${name}</option>`)}
      </select>`,
    dialogView: () => html`
      <dialog id="deleteModal" aria-labelledby="delete-title">
        <h2 id="delete-title">🗑️ Usuwanie quizu</h2>
        <p>Wybierz opcję usuwania dla pliku: <b id="delete-filename">${chosen}</b></p>
        <div class="help">
          <b>Znalezione powiązane pliki:</b>
          <p>Do usunięcia razem z quizem:</p>
          <ul id="delete-files-list">
            ${typeof safe === 'string' ? html`<li class="muted">${safe}</li>` : safe.map((name) => html`<li class="ok">✓ ${name}</li>`)}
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
          <button type="button" class="button danger" id="delete-confirm-btn" ?disabled=${button !== READY}
            @click=${confirmDelete}>${button}</button>
        </div>
      </dialog>`,
  };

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
