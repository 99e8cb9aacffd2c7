import { withoutJson } from '../../../../core/common/json.ts';
import type { UnknownRecord } from '../../../../core/common/read.ts';
import { textOfFile } from '../../../../core/common/text-file.ts';
import { type Cards, createCards } from '../../../../ui/web/editor/cards.ts';
import {
  type CheckDialog,
  createCheckDialog,
  stillUploading,
} from '../../../../ui/web/editor/check-dialog.ts';
import { download, downloadJson } from '../../../../ui/web/editor/download.ts';
import type { MediaStore } from '../../../../ui/web/editor/media-store.ts';
import type { ShowStatus } from '../../../../ui/web/editor/status.ts';
import { cardOf } from '../../common/cards.ts';
import { validateQuizData } from '../../common/quiz-check.ts';
import type { QuizFile } from '../../common/quiz-file.ts';
import { readQuiz } from '../../common/quiz-reading.ts';
import { writeQuiz } from '../../common/quiz-writing.ts';

/** Tym różnią się oba edytory: skąd mają pliki i jak mówią do człowieka. */
export interface QuizStorage {
  readonly photoGames: boolean;
  /** Quiz zapisuje się na serwerze; wczytany z dysku laptopa jeszcze tam nie jest. */
  readonly savesOnServer: boolean;
  readonly media: MediaStore;
  readonly showStatus: ShowStatus;
  /** Pliki tego quizu są tylko w pamięci strony, więc sam JSON ich nie ocali. */
  holdsMediaOf?(quiz: QuizFile): boolean;
  exportPackage(quiz: QuizFile): Promise<Blob>;
  /** `name`: pod jaką nazwą pokazać quiz; bez niej zostaje ta, która jest. */
  importPackage(file: File): Promise<{ data: unknown; name?: string }>;
}

/** Pola edytora poza kartami pytań. */
export interface EditorForm {
  filename: string;
  disableTimePoints: boolean;
  thanksText: string;
  thanksImage: string;
  thanksPreview: string;
  /** Pola pliku, których edytor nie pokazuje. */
  rest: UnknownRecord;
}

const EMPTY_FORM: EditorForm = {
  filename: '',
  disableTimePoints: false,
  thanksText: '',
  thanksImage: '',
  thanksPreview: '',
  rest: {},
};

const LOSE_CHANGES = 'Masz niezapisane zmiany. Wczytać inny quiz i je utracić?';

export interface QuizEditor {
  readonly form: EditorForm;
  readonly cards: Cards;
  readonly check: CheckDialog;
  readonly storage: QuizStorage;
  /** Rośnie z każdym quizem, który zajął miejsce poprzedniego. */
  readonly replaced: number;
  change(patch: Partial<EditorForm>): void;
  /** Treść strony bez numerów pytań. */
  content(): QuizFile;
  /** Quiz w takiej postaci, w jakiej trafia do pliku; bez nazwy pliku nie ma czego zapisać. */
  collectData(): QuizFile | undefined;
  /** Sprawdza quiz i, jeśli człowiek chce iść dalej, oddaje go zebranego na nowo. */
  checked(action: 'save' | 'download', goOn: (quiz: QuizFile) => void): void;
  processData(data: unknown): void;
  clear(): void;
  /** Pyta tylko wtedy, gdy jest co stracić. */
  mayReplace(): boolean;
  /** Znak obecnej treści; po zapisie oddaje się go `markSaved`. */
  fingerprint(): string;
  markSaved(fingerprint?: string): void;
  handleThanksImageUpload(file: File): Promise<void>;
  downloadQuiz(): void;
  downloadPackage(): void;
  loadFromPackage(file: File): Promise<void>;
  loadFromFile(file: File): Promise<void>;
  loadFromPaste(text: string): boolean;
}

/** Edytor quizu bez widoku: stan strony i wszystko, co można z nim zrobić. */
export function createQuizEditor(storage: QuizStorage, redraw: () => void): QuizEditor {
  const { photoGames, media, showStatus } = storage;
  const cards = createCards({
    store: media,
    showStatus,
    redraw,
    newCard: (type, key, question) => cardOf(type, { key, photoGames }, question),
  });
  const check = createCheckDialog(redraw);
  let form = EMPTY_FORM;
  let replaced = 0;

  const content = (now = 0, random = () => 0) => writeQuiz({ ...form, cards: cards.list }, now, random);
  const fingerprint = () => JSON.stringify(content());
  let saved = fingerprint();

  function change(patch: Partial<EditorForm>) {
    form = { ...form, ...patch };
    redraw();
  }

  function collectData() {
    if (form.filename.trim() !== '') return content(Date.now(), Math.random);
    showStatus('Podaj nazwę pliku!', 'error');
    document.getElementById('filename')?.focus();
    return undefined;
  }

  function checked(action: 'save' | 'download', goOn: (quiz: QuizFile) => void) {
    const quiz = collectData();
    if (!quiz) return;
    const confirmed = () => {
      const fresh = collectData();
      if (fresh) goOn(fresh);
    };
    const { errors, warnings } = validateQuizData(quiz, { photoGames });
    check.showValidationModal(
      { errors: [...stillUploading(cards.list), ...errors], warnings },
      action === 'save' ? confirmed : null,
      action === 'download' ? confirmed : null,
    );
  }

  function processData(data: unknown) {
    const { questions, ...rest } = readQuiz(data);
    form = { ...form, ...rest, thanksPreview: rest.thanksImage };
    replaced++;
    cards.replaceAll(questions);
  }

  const mayReplace = () => fingerprint() === saved || confirm(LOSE_CHANGES);
  const markSaved = (content = fingerprint()) => {
    saved = content;
  };

  // Zamknięta karta przeglądarki zabrałaby godzinę pracy.
  addEventListener('beforeunload', (event) => {
    if (fingerprint() !== saved) event.preventDefault();
  });

  return {
    get form() {
      return form;
    },
    cards,
    check,
    storage,
    get replaced() {
      return replaced;
    },
    change,
    content,
    collectData,
    checked,
    processData,
    clear() {
      form = EMPTY_FORM;
      replaced++;
      cards.replaceAll([]);
      markSaved();
    },
    mayReplace,
    fingerprint,
    markSaved,

    async handleThanksImageUpload(file) {
      try {
        const { path } = await media.keepThanks(file);
        change({ thanksImage: path, thanksPreview: path });
      } catch (error) {
        console.error('Obrazek ekranu końcowego:', error);
        showStatus((error as Error).message, 'error');
      }
    },

    downloadQuiz: () =>
      checked('download', (quiz) => {
        downloadJson(quiz, `${form.filename}.json`);
        if (!storage.holdsMediaOf?.(quiz)) markSaved();
      }),

    downloadPackage: () =>
      checked('download', async (quiz) => {
        const packed = fingerprint();
        try {
          download(await storage.exportPackage(quiz), `${form.filename || 'quiz'}-pakiet.zip`);
          markSaved(packed);
        } catch (error) {
          showStatus(`Błąd pobierania pakietu: ${(error as Error).message}`, 'error');
        }
      }),

    async loadFromPackage(file) {
      if (!mayReplace()) return;
      try {
        const { data, name } = await storage.importPackage(file);
        processData(data);
        if (name !== undefined) change({ filename: name });
        if (!storage.savesOnServer) markSaved();
      } catch (error) {
        showStatus(`Błąd importu pakietu: ${(error as Error).message}`, 'error');
      }
    },

    async loadFromFile(file) {
      if (!mayReplace()) return;
      change({ filename: withoutJson(file.name) });
      try {
        processData(JSON.parse(await textOfFile(file)));
        if (!storage.savesOnServer) markSaved();
      } catch {
        showStatus('Błąd pliku', 'error');
      }
    },

    loadFromPaste(text) {
      if (text === '') return true;
      try {
        const data: unknown = JSON.parse(text);
        if (!mayReplace()) return false;
        processData(data);
        return true;
      } catch {
        showStatus('Błąd JSON', 'error');
        return false;
      }
    },
  };
}
