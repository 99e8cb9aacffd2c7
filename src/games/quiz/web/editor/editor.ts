import '../../../../ui/web/client-diagnostics.ts';
import { html, render } from 'lit';
import { uploadsNamedIn } from '../../../../ui/common/quiz-uploads.ts';
import { connect } from '../../../../ui/web/connection.ts';
import { keepPageOnDrop } from '../../../../ui/web/editor/file-drop.ts';
import { createFilesPanel } from '../../../../ui/web/editor/files-panel.ts';
import { createOrphansPanel } from '../../../../ui/web/editor/orphans.ts';
import { exportPackage, importPackage } from '../../../../ui/web/editor/packages.ts';
import { createPhotoLists } from '../../../../ui/web/editor/photo-lists.ts';
import { createServerMedia } from '../../../../ui/web/editor/server-media.ts';
import { showEditorStatus } from '../../../../ui/web/editor/status.ts';
import { registerPageCache } from '../../../../ui/web/service-worker.ts';
import '../../common/editor-events.ts';
import { type EditorParts, editorPage } from './editor-page.ts';
import { createQuizEditor } from './quiz-editor.ts';
import { createServerSaving } from './server-saving.ts';

const connection = connect();
let isLost = false;

const editor = createQuizEditor(
  {
    photoGames: true,
    savesOnServer: true,
    media: createServerMedia(showEditorStatus),
    showStatus: showEditorStatus,
    exportPackage,
    importPackage: async (file) => ({ data: await importPackage(file) }),
  },
  redraw,
);

const files = createFilesPanel({
  askFiles: () => connection.send('editor_get_files'),
  askRelated: (name) => connection.send('editor_get_related_files', name),
  remove: (filename, deleteRelated) => connection.send('editor_delete_file', { filename, deleteRelated }),
  showStatus: showEditorStatus,
  redraw,
});

const saving = createServerSaving({ editor, files, connection });

const namesOnPage = () => uploadsNamedIn(editor.content());

const photoLists = createPhotoLists({
  cards: editor.cards,
  showStatus: showEditorStatus,
  countUses: (name) => namesOnPage().filter((used) => used === name).length,
});

const uploads = createOrphansPanel({
  showStatus: showEditorStatus,
  redraw,
  usedHere: () => new Set(namesOnPage()),
});

const header = html`
  <div>
    <h1>🎛️ Zaawansowany Edytor Quizów (Auto-Optymalizacja)</h1>
    <p class="muted">Quiz klasyczny — goście odpowiadają z telefonów (ABCD, głosowanie, muzyka, szacowanie…).</p>
  </div>
  <a class="push small" href="/QUIZ_LLM_INSTRUKCJA.md" download>🤖 Instrukcja dla AI (ChatGPT, Claude…) — pobierz .md</a>
  <a class="button" href="/start.html">Zamknij</a>`;

const filesView = () => html`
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

const commands = html`
  <button type="button" class="button main" @click=${saving.saveToServer}>💾 Zapisz na dysku</button>
  <button type="button" class="button" @click=${saving.saveAsNew}>📋 Zapisz jako NOWY</button>
  <button type="button" class="button" @click=${editor.downloadQuiz}>💾 Pobierz Plik (.json)</button>
  <button type="button" class="button" @click=${editor.downloadPackage}>📦 Pobierz Pakiet (JSON + pliki)</button>
  <small>Zapisz jako NOWY — pyta o nową nazwę i zapisuje kopię nie nadpisując oryginału</small>`;

const parts: EditorParts = {
  header,
  files: filesView,
  photoLists,
  uploads,
  commands,
  dialogs: () => html`
    ${files.dialogView()}
    <p class="banner" role="alert" ?hidden=${!isLost}>
      Brak połączenia z programem. Pisz dalej i nie zamykaj tej strony: zapiszesz, gdy wróci.
    </p>`,
};

function redraw() {
  render(editorPage(editor, parts), document.body);
}

connection.onConnect(() => {
  isLost = false;
  connection.send('editor_get_files');
  redraw();
});
connection.onLost(() => {
  isLost = true;
  redraw();
});
connection.on('editor_files_list', files.setNames);
connection.on('editor_related_files', files.takeRelated);
connection.on('editor_delete_status', files.takeDeleteStatus);

keepPageOnDrop();
registerPageCache();
redraw();
