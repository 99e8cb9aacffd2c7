import type { Connection } from '../../../../ui/web/connection.ts';
import type { FilesPanel } from '../../../../ui/web/editor/files-panel.ts';
import type { EditorFileContent } from '../../common/editor-events.ts';
import type { QuizFile } from '../../common/quiz-file.ts';
import { quizFileName } from '../../common/quiz-name.ts';
import type { QuizEditor } from './quiz-editor.ts';

/** Serwer zrywa połączenie, które przysłało więcej. */
const MESSAGE_LIMIT = 2_000_000;
const ANSWER_MS = 10_000;
const NOT_CONFIRMED = 'Program nie potwierdził zapisu. Zapisz jeszcze raz albo pobierz plik.';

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
  /** Zapisy, na które serwer jeszcze nie odpowiedział, od najstarszego. */
  const sent: { name: string; quiz: number; fingerprint: string }[] = [];
  let waiting: ReturnType<typeof setTimeout> | undefined;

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
    editor.change({ filename: filename.replace('.json', '') });
    opened = { name: filename, quiz: editor.replaced };
    editor.markSaved();
  }

  const exists = (name: string) => files.names.some((other) => other.toLowerCase() === name.toLowerCase());

  /** `false`: quiz nie poszedł na serwer, a człowiek już wie dlaczego. */
  function send(typed: string, content: QuizFile, isCopy: boolean): boolean {
    const name = quizFileName(typed) ?? '';
    const isOpened = !isCopy && name === opened?.name && editor.replaced === opened.quiz;
    if (!isOpened && exists(name) && !confirm(`Quiz „${name}” już istnieje. Zastąpić go tym z tej strony?`)) {
      return false;
    }
    const file = { filename: typed, content };
    const size = new TextEncoder().encode(JSON.stringify(file)).length;
    if (size > MESSAGE_LIMIT - 1000) {
      showStatus('Nie zapisano: quiz jest za duży (ponad 2 MB tekstu). Pobierz go jako plik .json.', 'error');
      return false;
    }
    if (!connection.send('editor_save_file', file)) {
      showStatus('Nie zapisano: brak połączenia z programem. Spróbuj za chwilę albo pobierz plik.', 'error');
      return false;
    }
    sent.push({ name, quiz: editor.replaced, fingerprint: editor.fingerprint() });
    clearTimeout(waiting);
    waiting = setTimeout(() => showStatus(NOT_CONFIRMED, 'error'), ANSWER_MS);
    return true;
  }

  connection.on('editor_file_content', takeContent);
  connection.on('editor_save_status', ({ success, message }) => {
    const answered = sent.shift();
    if (sent.length === 0) clearTimeout(waiting);
    if (success && answered) {
      opened = answered;
      editor.markSaved(answered.fingerprint);
    }
    showStatus(message, success ? 'success' : 'error');
  });
  connection.onLost(() => {
    clearTimeout(waiting);
    if (sent.splice(0).length > 0) showStatus(NOT_CONFIRMED, 'error');
  });

  return {
    loadFromServer,

    newQuiz() {
      const { list } = editor.cards;
      const question = 'Czy na pewno chcesz zacząć nowy quiz? Niezapisane zmiany zostaną utracone.';
      if (list.length > 0 && !confirm(question)) return;
      editor.clear();
      files.choose('');
      scrollTo({ top: 0, behavior: 'smooth' });
      document.querySelector('main')?.scrollTo({ top: 0, behavior: 'smooth' });
      showStatus('Nowy quiz — edytor wyczyszczony', 'success');
    },

    saveToServer: () => editor.checked('save', (quiz) => void send(editor.form.filename, quiz, false)),

    saveAsNew() {
      if (!editor.collectData()) return;
      const proposed = `${editor.form.filename} - kopia`;
      const name = prompt('Podaj nazwę dla nowego pliku:', proposed)?.trim();
      if (!name) return;
      editor.change({ filename: name });
      editor.checked('save', (quiz) => {
        if (send(name, quiz, true)) showStatus(`✅ Zapisano jako: ${name}`, 'success');
      });
    },
  };
}
