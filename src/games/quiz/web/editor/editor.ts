/*
 * Connects the quiz editor page to the server over one live connection. The editor, the file panel
 * and the saving logic are built here and given to each other as callbacks, and one `redraw`
 * renders them together. Requests leave through `connection.send`; the replies come back as
 * separate events, which the handlers at the bottom pass to `files` or `socketFiles`. Because the
 * pieces refer to constants declared further down, the first draw has to wait until all of them
 * exist.
 */
import '../../../../ui/web/client-diagnostics.ts';
import { html, render } from 'lit';
import type { SaveBasis } from '../../../../core/common/file-marks.ts';
import { withoutJson } from '../../../../core/common/json.ts';
import { connect } from '../../../../ui/web/connection.ts';
import { keepPageOnDrop } from '../../../../ui/web/editor/file-drop.ts';
import { exportPackage, importPackage } from '../../../../ui/web/editor/packages.ts';
import { createServerMedia } from '../../../../ui/web/editor/server-media.ts';
import { registerPageCache } from '../../../../ui/web/service-worker.ts';
import { createFilesPanel } from './parts/files-panel.ts';
import { createUploadTools, filesView, lostBanner, saveCommands } from './parts/server-parts.ts';
import '../../common/editor-events.ts';
import type { QuizFile } from '../../common/quiz-file.ts';
import { quizFileName } from '../../common/quiz-name.ts';
import { type EditorParts, editorPage } from './editor-page.ts';
import { createServerSaving } from './parts/server-saving.ts';
import { createSocketFiles } from './parts/socket-files.ts';
import { createQuizEditor } from './quiz-editor.ts';

const connection = connect();
let isLost = false;

/**
 * `redraw` can be passed here because function declarations are hoisted, but it reads `editor` and
 * `parts`, so calling it before both are initialised would throw.
 */
const editor = createQuizEditor({ photoGames: true, media: createServerMedia() }, redraw);

const files = createFilesPanel({
  askFiles: () => connection.send('editor_get_files'),
  askRelated: (name) => connection.send('editor_get_related_files', name),
  remove: (filename, deleteRelated) => connection.send('editor_delete_file', { filename, deleteRelated }),
  // The arrow function delays reading `saving`, which is declared below; passing `saving.needs`
  // directly would throw a ReferenceError.
  needs: (upload) => saving.needs(upload),
  redraw,
});

const socketFiles = createSocketFiles(connection);
const saving = createServerSaving<QuizFile>(
  {
    editor,
    pack: exportPackage,
    unpack: async (file) => ({ data: await importPackage(file) }),
  },
  {
    files,
    // A typed name for which `quizFileName` gives null or undefined becomes an empty string, so
    // `withoutJson` still gets a string.
    fileName: (typed) => withoutJson(quizFileName(typed) ?? ''),
    // The send is passed as a callback, so `socketFiles` makes the request itself. The answer
    // arrives later through `editor_file_content`.
    load: (name) => socketFiles.load(name, () => connection.send('editor_load_file', name)),
    async save({ filename, content }) {
      const file = { filename, content };
      // Filename and content stay the same however often `emit` is called; only `basis` can differ
      // between calls.
      const emit = (basis?: SaveBasis) => connection.send('editor_save_file', { ...file, basis });
      // The name reported back is the one the save resolves with, not the one asked for.
      return (await socketFiles.save(file, emit)).filename;
    },
  },
);

const { photoLists, uploads } = createUploadTools(editor, redraw);

const header = html`
  <div>
    <h1>🎛️ Zaawansowany Edytor Quizów (Auto-Optymalizacja)</h1>
    <p class="muted">Quiz klasyczny — goście odpowiadają z telefonów (ABCD, głosowanie, muzyka, szacowanie…).</p>
  </div>
  <a class="push small" href="/QUIZ_LLM_INSTRUKCJA.md" download>🤖 Instrukcja dla AI (ChatGPT, Claude…) — pobierz .md</a>
  <a class="button" href="/start.html">Zamknij</a>`;

const parts: EditorParts = {
  imports: saving,
  header,
  // A function, so the list is built anew on each draw, while `header` is a constant template.
  files: () => filesView(files, saving),
  photoLists,
  uploads,
  commands: saveCommands(saving),
  dialogs: () => html`${files.dialogView()}${lostBanner(isLost)}`,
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
// These methods are passed without their object, so they must not use `this`; the panel keeps its
// state in closure variables for that reason to hold.
connection.on('editor_files_list', files.setNames);
connection.on('editor_related_files', files.takeRelated);
connection.on('editor_delete_status', files.takeDeleteStatus);
connection.on('editor_save_status', socketFiles.takeStatus);
connection.on('editor_file_content', ({ filename, questions, options, thanksScreen, rest, stored }) => {
  // A reply with no questions still counts as a quiz if `disableTimePoints` is set, even to false.
  // With no questions and no such option, `quiz` is undefined.
  const isRead = questions.length > 0 || options.disableTimePoints !== undefined;
  // Later spreads win: `options` override equal keys in `rest`, and `questions` and `thanksScreen`
  // override both.
  const quiz = isRead ? { ...rest, ...options, questions, thanksScreen } : undefined;
  socketFiles.takeContent(filename, quiz, stored);
});

keepPageOnDrop();
registerPageCache();
redraw();
