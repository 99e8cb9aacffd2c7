import { withoutJson } from '../../../../core/common/json.ts';
import type { Connection } from '../../../../ui/web/connection.ts';
import type { EditorFileContent } from '../../common/editor-events.ts';
import type { QuizFile } from '../../common/quiz-file.ts';
import { quizFileName } from '../../common/quiz-name.ts';
import type { FilesPanel } from './parts/files-panel.ts';
import { askCopyName, mayStartAnew, showCleared } from './parts/server-parts.ts';
import { createSocketSaves } from './parts/socket-saves.ts';
import type { QuizEditor } from './quiz-editor.ts';

export interface ServerSavingOptions {
  editor: QuizEditor;
  files: FilesPanel;
  connection: Connection;
}

/** Wczytywanie i zapis quizów w folderze programu. Nic nie znika i nic się nie nadpisuje bez pytania. */
export function createServerSaving({ editor, files, connection }: ServerSavingOptions) {
  const { showStatus } = editor.storage;
  /** Plik, z którego jest quiz na stronie: tylko jego zapis nie pyta o zgodę. */
  let opened: { name: string; quiz: number } | undefined;
  const saves = createSocketSaves(connection, showStatus);

  function loadFromServer() {
    if (!files.chosen || !editor.mayReplace()) return;
    if (!connection.send('editor_load_file', files.chosen)) {
      showStatus('Brak połączenia z programem – nie wczytano quizu.', 'error');
    }
  }

  function takeContent(quiz: EditorFileContent) {
    const { filename, questions, options, thanksScreen, rest } = quiz;
    if (questions.length === 0 && options.disableTimePoints === undefined) {
      showStatus(`Nie wczytano „${filename}”: plik jest uszkodzony albo już go nie ma.`, 'error');
      return;
    }
    editor.processData({ ...rest, ...options, questions, thanksScreen });
    editor.change({ filename: withoutJson(filename) });
    opened = { name: filename, quiz: editor.replaced };
    editor.markSaved();
  }

  const exists = (name: string) => files.names.some((other) => other.toLowerCase() === name.toLowerCase());

  async function send(typed: string, content: QuizFile, isCopy: boolean) {
    const name = quizFileName(typed) ?? '';
    const isOpened = !isCopy && name === opened?.name && editor.replaced === opened.quiz;
    if (!isOpened && exists(name) && !confirm(`Quiz „${name}” już istnieje. Zastąpić go tym z tej strony?`))
      return;
    const file = { filename: typed, content };
    const [quiz, fingerprint] = [editor.replaced, editor.fingerprint()];
    try {
      await saves.send(file, () => connection.send('editor_save_file', file), isCopy);
      opened = { name, quiz };
      editor.markSaved(fingerprint);
    } catch (error) {
      showStatus((error as Error).message, 'error');
    }
  }

  connection.on('editor_file_content', takeContent);
  connection.on('editor_save_status', saves.takeStatus);

  return {
    loadFromServer,

    newQuiz() {
      if (!mayStartAnew(editor.cards)) return;
      editor.clear();
      showCleared(files);
    },

    saveToServer: () => editor.checked('save', (quiz) => void send(editor.form.filename, quiz, false)),

    saveAsNew() {
      if (!editor.collectData()) return;
      const name = askCopyName(editor.form.filename);
      if (!name) return;
      editor.change({ filename: name });
      editor.checked('save', (quiz) => void send(name, quiz, true));
    },
  };
}
