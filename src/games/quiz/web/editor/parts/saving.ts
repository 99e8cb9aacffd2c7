import { parseJson, withoutJson } from '../../../../../core/common/json.ts';
import { textOfFile } from '../../../../../core/common/text-file.ts';
import type { Cards } from '../../../../../ui/web/editor/cards.ts';
import { stillUploading } from '../../../../../ui/web/editor/check-dialog.ts';
import { agreeWithoutUploads, createEditorDocument } from '../../../../../ui/web/editor/document.ts';
import { downloadJson } from '../../../../../ui/web/editor/download.ts';
import { downloadPackage } from '../../../../../ui/web/editor/packages.ts';
import { showEditorStatus as showStatus } from '../../../../../ui/web/editor/status.ts';

/** Quiz na stronie, tyle, ile obchodzi jego pliki. */
export interface SavedEditor<Quiz> {
  readonly form: { readonly filename: string };
  readonly cards: Cards;
  change(patch: { filename: string }): void;
  content(): Quiz;
  collectData(): Quiz | undefined;
  checked(action: 'save' | 'download', goOn: (quiz: Quiz) => void): void;
  /** Bez `filename` zostaje nazwa, która jest w polu. */
  processData(data: unknown, filename?: string): void;
}

export interface SavingOptions<Quiz> {
  editor: SavedEditor<Quiz>;
  pack(quiz: Quiz): Promise<Blob>;
  unpack(file: File): Promise<{ data: unknown; name?: string }>;
  /** Sam JSON nie ocali plików, które są tylko w pamięci strony. */
  holdsMediaOf?(quiz: Quiz): boolean;
}

/** Folder programu; edytor z dysku go nie ma, więc jego zapisem jest pobrany plik. */
export interface Folder {
  /** `undefined`, gdy pliku nie ma albo jest uszkodzony. */
  load(name: string): Promise<unknown>;
}

/** `name` ma tylko treść, która przynosi własną nazwę do pola. */
interface Content {
  data: unknown;
  name?: string;
}

/** Drogi quizu na stronę i z niej bez serwera: dysk, schowek i pakiety. */
export function createSaving<Quiz extends object>(
  { editor, pack, unpack, holdsMediaOf = () => false }: SavingOptions<Quiz>,
  folder?: Folder,
) {
  const opened = createEditorDocument<Content>({
    content: () => ({ data: editor.content() }),
    show: ({ data, name }) => editor.processData(data, name),
    async load(name) {
      const data = await folder?.load(name);
      if (!data) throw new Error(`Nie wczytano „${name}”: plik jest uszkodzony albo już go nie ma.`);
      return { data, name: withoutJson(name) };
    },
    isUploading: () => stillUploading(editor.cards.list).length > 0,
  });

  /** `false` także wtedy, gdy gospodarz się rozmyślił; o błędzie strona mówi sama. */
  const attempt = (work: () => Promise<unknown>, trouble = (error: Error) => error.message) =>
    work().then(
      (result) => result !== false,
      (error: Error) => {
        showStatus(trouble(error), 'error');
        return false;
      },
    );

  /** Edytor z dysku nie ma innego zapisu niż pobranie. */
  const download = (work: () => Promise<void>, isSave = !folder) =>
    void attempt(() => (isSave ? opened.save('', work) : agreeWithoutUploads().then(work)));

  /** Quiz spoza folderu nie dziedziczy pliku po poprzednim, więc jego zapis niczego nie przeniesie. */
  function takeImport(data: unknown, name?: string) {
    if (typeof data !== 'object' || data === null) throw new Error('to nie jest quiz');
    opened.replace({ data, name }, { unsaved: folder !== undefined });
  }

  return {
    opened,
    attempt,

    downloadQuiz: () =>
      editor.checked('download', (quiz) => {
        const work = async () => downloadJson(quiz, `${withoutJson(editor.form.filename)}.json`);
        download(work, !folder && !holdsMediaOf(quiz));
      }),

    downloadPackage: () =>
      editor.checked('download', (quiz) => {
        async function work() {
          const archive = await pack(quiz).catch(({ message }: Error) => {
            throw new Error(`Błąd pobierania pakietu: ${message}`);
          });
          const warning = downloadPackage(archive, editor.form.filename || 'quiz');
          if (warning) showStatus(warning, 'warning');
        }
        download(work);
      }),

    async loadFromFile(file: File) {
      await attempt(
        async () => {
          const data = parseJson(await textOfFile(file));
          if (await opened.mayDrop()) takeImport(data, withoutJson(file.name));
        },
        ({ message }) => `Błąd pliku: ${message}`,
      );
    },

    async loadFromPackage(file: File) {
      if (!(await opened.mayDrop())) return;
      await attempt(
        async () => {
          const { data, name } = await unpack(file);
          takeImport(data, name);
        },
        ({ message }) => `Błąd importu pakietu: ${message}`,
      );
    },

    loadFromPaste: async (text: string) =>
      text.trim() === '' ||
      attempt(
        async () => {
          const data: unknown = JSON.parse(text);
          if (await opened.mayDrop()) takeImport(data);
        },
        () => 'Błąd JSON',
      ),
  };
}
