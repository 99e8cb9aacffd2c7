/*
 * Starts the portable editor, which works without a server. The page store stands in for the
 * server's media storage, the editor works on top of it, and saving packs the quiz and its files
 * for download. A change in the editor calls `redraw`, which renders the whole page into the body.
 */
import { html, render } from 'lit';
import '../../../../ui/web/admin-key.ts';
import { keepPageOnDrop } from '../../../../ui/web/editor/file-drop.ts';
import { type EditorParts, editorPage } from './editor-page.ts';
import { createPageStore } from './page-store.ts';
import { createSaving } from './parts/saving.ts';
import { createQuizEditor } from './quiz-editor.ts';

const store = createPageStore();
/**
 * `redraw` is hoisted, so it can be passed here, but it reads `parts` and may run only once that
 * constant is set below. Without photo games the page offers no kinds that need them.
 */
const editor = createQuizEditor({ photoGames: false, media: store }, redraw);
const saving = createSaving({
  editor,
  pack: store.exportPackage,
  unpack: store.importPackage,
  holdsMediaOf: store.holdsMediaOf,
});

const parts: EditorParts = {
  imports: saving,
  header: html`
    <div>
      <h1>🎛️ Edytor Quizów – wersja przenośna</h1>
      <p class="muted">Działa offline. Eksportuj pakiet ZIP i prześlij go do Tramvela Quiz.</p>
    </div>`,
  commands: html`
    <button type="button" class="button main" @click=${saving.downloadPackage}>
      📦 Pobierz Pakiet (ZIP – JSON + pliki)
    </button>
    <button type="button" class="button" @click=${saving.downloadQuiz}>💾 Pobierz Plik (.json)</button>`,
};

function redraw() {
  render(editorPage(editor, parts), document.body);
}

keepPageOnDrop();
redraw();
