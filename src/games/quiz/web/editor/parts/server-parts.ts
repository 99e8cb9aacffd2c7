import { html, type TemplateResult } from 'lit';
import { agreesTo } from '../../../../../ui/web/editor/ask.ts';
import type { Cards } from '../../../../../ui/web/editor/cards.ts';
import { hasUploads } from '../../../../../ui/web/editor/document.ts';
import { showEditorStatus as showStatus } from '../../../../../ui/web/editor/status.ts';
import { uploadsNamedIn } from '../../../common/quiz-uploads.ts';
import type { FilesPanel } from './files-panel.ts';
import { createOrphansPanel } from './orphans.ts';
import { createPhotoLists } from './photo-lists.ts';

/** Kawałki edytora, który trzyma quizy i pliki na serwerze. */

export interface SaveCommands {
  saveToServer(): void;
  saveAsNew(): void;
  downloadQuiz(): void;
  downloadPackage(): void;
}

export const filesView = (
  files: FilesPanel,
  saving: { loadFromServer(): void; newQuiz(): void },
): TemplateResult => html`
  <h2>📂 Pliki zapisane na dysku (folder aplikacji):</h2>
  ${files.listView()}
  <div class="quick">
    <button type="button" class="button" ?disabled=${!files.chosen} @click=${saving.loadFromServer}>📥 Wczytaj</button>
    <button type="button" class="button" id="delete-btn" ?disabled=${!files.chosen} @click=${files.openDeleteModal}>
      🗑️ Usuń
    </button>
    <button type="button" class="button wide" title="Wyczyść edytor i zacznij nowy quiz" @click=${saving.newQuiz}>
      ✚ NOWY
    </button>
  </div>`;

export const saveCommands = (saving: SaveCommands): TemplateResult => html`
  <button type="button" class="button main" @click=${saving.saveToServer}>💾 Zapisz na dysku</button>
  <button type="button" class="button" @click=${saving.saveAsNew}>📋 Zapisz jako NOWY</button>
  <button type="button" class="button" @click=${saving.downloadQuiz}>💾 Pobierz Plik (.json)</button>
  <button type="button" class="button" @click=${saving.downloadPackage}>📦 Pobierz Pakiet (JSON + pliki)</button>
  <small>Zapisz jako NOWY — pyta o nową nazwę i zapisuje kopię nie nadpisując oryginału</small>`;

export const lostBanner = (isLost: boolean): TemplateResult => html`
  <p class="banner" role="alert" ?hidden=${!isLost}>
    Brak połączenia z programem. Pisz dalej i nie zamykaj tej strony: zapiszesz, gdy wróci.
  </p>`;

/** Oba narzędzia usuwają pliki z dysku, więc omijają to, co wymienia niezapisany quiz na stronie. */
export function createUploadTools(editor: { cards: Cards; content(): object }, redraw: () => void) {
  const namesOnPage = () => uploadsNamedIn(editor.content());
  return {
    photoLists: createPhotoLists({
      cards: editor.cards,
      countUses: (name) => namesOnPage().filter((used) => used === name).length,
    }),
    uploads: createOrphansPanel({ redraw, usedHere: () => new Set(namesOnPage()) }),
  };
}

/** `false`: człowiek woli zostać przy swoich kartach. */
export const mayStartAnew = async ({ list }: Cards): Promise<boolean> =>
  (list.length === 0 && !hasUploads()) ||
  agreesTo('Zacznij nowy', 'Czy na pewno chcesz zacząć nowy quiz? Niezapisane zmiany zostaną utracone.');

export function showCleared(files: FilesPanel): void {
  files.choose('');
  scrollTo({ top: 0, behavior: 'smooth' });
  document.querySelector('main')?.scrollTo({ top: 0, behavior: 'smooth' });
  showStatus('Nowy quiz — edytor wyczyszczony', 'success');
}
