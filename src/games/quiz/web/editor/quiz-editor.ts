import type { UnknownRecord } from '../../../../core/common/read.ts';
import { type Cards, createCards } from '../../../../ui/web/editor/cards.ts';
import {
  type CheckDialog,
  createCheckDialog,
  stillUploading,
} from '../../../../ui/web/editor/check-dialog.ts';
import { followUpload } from '../../../../ui/web/editor/document.ts';
import type { MediaStore } from '../../../../ui/web/editor/media-store.ts';
import { showEditorStatus as showStatus } from '../../../../ui/web/editor/status.ts';
import { cardOf } from '../../common/cards.ts';
import { validateQuizData } from '../../common/quiz-check.ts';
import type { QuizFile } from '../../common/quiz-file.ts';
import { readQuiz } from '../../common/quiz-reading.ts';
import { writeQuiz } from '../../common/quiz-writing.ts';

/** Tym różnią się oba edytory: gdzie trzymają media. */
export interface QuizStorage {
  readonly photoGames: boolean;
  readonly media: MediaStore;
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

export interface QuizEditor {
  readonly form: EditorForm;
  readonly cards: Cards;
  readonly check: CheckDialog;
  readonly storage: QuizStorage;
  change(patch: Partial<EditorForm>): void;
  /** Treść strony bez numerów pytań. */
  content(): QuizFile;
  /** Quiz w takiej postaci, w jakiej trafia do pliku; bez nazwy pliku nie ma czego zapisać. */
  collectData(): QuizFile | undefined;
  /** Sprawdza quiz i, jeśli człowiek chce iść dalej, oddaje go zebranego na nowo. */
  checked(action: 'save' | 'download', goOn: (quiz: QuizFile) => void): void;
  /** Bez `filename` zostaje nazwa, która jest w polu. */
  processData(data: unknown, filename?: string): void;
  handleThanksImageUpload(file: File): Promise<void>;
}

/** Edytor quizu bez widoku: stan strony i wszystko, co można z nim zrobić. */
export function createQuizEditor(storage: QuizStorage, redraw: () => void): QuizEditor {
  const { photoGames, media } = storage;
  const cards = createCards({
    store: media,
    redraw,
    newCard: (type, key, question) => cardOf(type, { key, photoGames }, question),
  });
  const check = createCheckDialog(redraw);
  let form = EMPTY_FORM;

  const content = (now = 0, random = () => 0) => writeQuiz({ ...form, cards: cards.list }, now, random);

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

  function processData(data: unknown, filename = form.filename) {
    const { questions, ...rest } = readQuiz(data);
    form = { filename, ...rest, thanksPreview: rest.thanksImage };
    cards.replaceAll(questions);
  }

  return {
    get form() {
      return form;
    },
    cards,
    check,
    storage,
    change,
    content,
    collectData,
    checked,
    processData,

    async handleThanksImageUpload(file) {
      const { rest } = form;
      try {
        const { path } = await followUpload(media.keepThanks(file));
        // Spóźniony obrazek nie wchodzi do quizu otwartego po nim.
        if (rest === form.rest) change({ thanksImage: path, thanksPreview: path });
      } catch (error) {
        console.error('Obrazek ekranu końcowego:', error);
        showStatus((error as Error).message, 'error');
      }
    },
  };
}
