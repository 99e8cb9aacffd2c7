import { withoutJson } from '../../../../../core/common/json.ts';
import { askName } from '../../../../../ui/web/editor/ask.ts';
import { sendAsCopy } from '../../../../../ui/web/requests.ts';
import { uploadsNamedIn } from '../../../common/quiz-uploads.ts';
import type { FilesPanel } from './files-panel.ts';
import { createSaving, type Folder, type SavingOptions } from './saving.ts';
import { mayStartAnew, showCleared } from './server-parts.ts';

export interface SentQuiz<Quiz> {
  filename: string;
  content: Quiz;
  isCopy: boolean;
  /** Plik, z którego jest quiz na stronie. */
  previous: string | undefined;
}

interface ServerFolder<Quiz> extends Folder {
  files: FilesPanel;
  /** Nazwa, pod którą trafi na dysk to, co wpisano. */
  fileName(typed: string): string;
  save(file: SentQuiz<Quiz>): Promise<string | undefined>;
}

/** To samo z folderem programu. */
export function createServerSaving<Quiz extends object>(
  options: SavingOptions<Quiz>,
  { files, fileName, load, save }: ServerFolder<Quiz>,
) {
  const { editor } = options;
  const saving = createSaving(options, { load });
  const { opened } = saving;

  const store = (filename: string, content: Quiz, isCopy: boolean) =>
    saving.attempt(() =>
      opened.save(filename, () => {
        if (isCopy) sendAsCopy();
        return save({ filename, content, isCopy, previous: opened.name });
      }),
    );

  return {
    ...saving,

    /** Czy bez tego pliku quiz na stronie zapisałby się niecały, gdy zniknie plik wybrany z listy. */
    needs: (upload: string) =>
      (opened.unsaved || fileName(editor.form.filename) !== withoutJson(files.chosen)) &&
      uploadsNamedIn(editor.content()).includes(upload),

    async loadFromServer() {
      if (files.chosen) await saving.attempt(() => opened.open(files.chosen));
    },

    async newQuiz() {
      if (!(await mayStartAnew(editor.cards))) return;
      opened.replace({ data: [], name: '' });
      showCleared(files);
    },

    saveToServer: () =>
      editor.checked('save', (quiz) => void store(fileName(editor.form.filename), quiz, false)),

    async saveAsNew() {
      if (!editor.collectData()) return;
      const typed = await askName('Podaj nazwę dla nowego pliku:', `${editor.form.filename} - kopia`);
      if (!typed) return;
      const filename = fileName(typed);
      // Nazwa zmienia się dopiero z gotową kopią: inaczej następny zapis przeniósłby oryginał.
      editor.checked('save', async (quiz) => {
        if (await store(filename, quiz, true)) editor.change({ filename });
      });
    },
  };
}
