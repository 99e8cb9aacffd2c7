/*
 * Keeps the state of one party quiz being edited and turns it into file content. Form fields live
 * in an immutable form object, the questions in cards, and both are combined by writePartyFile
 * when content, collectData or checked asks for a quiz. Edits and finished uploads go through
 * change, which swaps the form and redraws. Loading runs the other way: processData reads raw data
 * into a new form and a new set of cards.
 */
import { type Cards, createCards } from '../../../../ui/web/editor/cards.ts';
import {
  type CheckDialog,
  createCheckDialog,
  stillUploading,
} from '../../../../ui/web/editor/check-dialog.ts';
import { followUpload } from '../../../../ui/web/editor/document.ts';
import type { MediaStore } from '../../../../ui/web/editor/media-store.ts';
import { reasonOr } from '../../../../ui/web/editor/on-tv.ts';
import { createServerMedia, sendUpload } from '../../../../ui/web/editor/server-media.ts';
import { showEditorStatus as showStatus } from '../../../../ui/web/editor/status.ts';
import { cardOf } from '../../../quiz/common/cards.ts';
import { validatePartyQuiz } from '../../common/party-check.ts';
import { cleanPartyFilename, isPartyGoldenFile } from '../../common/party-file.ts';
import {
  EMPTY_FORM,
  nameFor,
  type PartyForm,
  type PartyQuizFile,
  readPartyForm,
  writePartyFile,
} from '../../common/party-writing.ts';

/** Quiz na stronie: pola, karty i to, co się z nich zbiera. Skąd przyszedł i dokąd idzie, wie `saving.ts`. */
export interface PartyEditor {
  readonly form: PartyForm;
  readonly cards: Cards;
  readonly check: CheckDialog;
  readonly media: MediaStore;
  change(patch: Partial<PartyForm>): void;
  /** Treść strony bez numerów pytań. */
  content(): PartyQuizFile;
  /** Quiz, jaki trafia do pliku; bez nazwy nie ma czego zapisać. */
  collectData(): PartyQuizFile | undefined;
  /** Sprawdza quiz i, jeśli człowiek chce iść dalej, oddaje go zebranego na nowo. */
  checked(action: 'save' | 'download', goOn: (quiz: PartyQuizFile) => void): void;
  /** Bez `filename` zostaje nazwa, która jest w polu. */
  processData(data: unknown, filename?: string): void;
  syncSideListFilenameField(isSideList?: boolean): void;
  isEditingPartyGoldenFile(): boolean;
  handleWelcomeLogoUpload(file: File): Promise<void>;
  handleWelcomeMusicUpload(file: File): Promise<void>;
  handleThanksImageUpload(file: File): Promise<void>;
}

/**
 * Joins the time in milliseconds with up to five base-36 characters, so ids made within the same
 * millisecond still very probably differ.
 */
export const newQuestionId = (): string => `q_${Date.now()}_${Math.random().toString(36).slice(2, 7)}`;

export function createPartyEditor(redraw: () => void): PartyEditor {
  const media = createServerMedia();
  const cards = createCards({
    store: media,
    redraw,
    newCard: (type, key, question) => cardOf(type, { key }, question),
  });
  const check = createCheckDialog(redraw);
  // Replaced by a new object on change, not mutated, so a form read earlier stays a stable
  // snapshot.
  let form = EMPTY_FORM;

  function change(patch: Partial<PartyForm>) {
    form = { ...form, ...patch };
    redraw();
  }

  // Without an argument it reapplies the current choice, which brings a freshly typed filename in
  // line with it. With one, the list kind and the name change together in a single redraw.
  const syncSideListFilenameField = (isSideList = form.isSideList) =>
    change({ isSideList, filename: nameFor(form.filename, isSideList) });

  function collectData() {
    // Runs first because nameFor may alter the name, and the empty test below must see the name
    // that will be written.
    syncSideListFilenameField();
    if (form.filename !== '') return writePartyFile(form, cards.list, newQuestionId);
    showStatus('Podaj nazwę pliku!', 'error');
    document.getElementById('filename')?.focus();
    return undefined;
  }

  async function upload(file: File, trouble: string, take: (path: string) => void) {
    // Remembered by reference. The change function carries the same rest object into the new form,
    // so typing in other fields during an upload does not cause the path to be dropped.
    const { rest } = form;
    try {
      const { path } = await followUpload(sendUpload(file, file.name));
      // Spóźniony plik nie wchodzi do zestawu otwartego po nim.
      if (rest === form.rest) take(path);
    } catch (error) {
      console.error(`${trouble}:`, error);
      showStatus(reasonOr(trouble, error), 'error');
    }
  }

  return {
    get form() {
      return form;
    },
    cards,
    check,
    media,
    change,
    // Random ids could make two readings of an unchanged page differ, so a constant empty id is
    // used here.
    content: () => writePartyFile(form, cards.list, () => ''),
    collectData,
    checked(action, goOn) {
      const quiz = collectData();
      if (!quiz) return;
      const { errors, warnings } = validatePartyQuiz(quiz);
      // Files still uploading are listed as errors, ahead of those found by the validator.
      const findings = { errors: [...stillUploading(cards.list), ...errors], warnings };
      // Built again on confirmation because the form and cards may have changed while the dialog
      // was open.
      const confirmed = () => goOn(writePartyFile(form, cards.list, newQuestionId));
      // The position of the callback tells the dialog which action is being confirmed; the other
      // one is null.
      if (action === 'save') check.showValidationModal(findings, confirmed, null);
      else check.showValidationModal(findings, null, confirmed);
    },
    processData(data, filename = form.filename) {
      const read = readPartyForm(data, { ...form, filename });
      // Set before the cards are replaced, so a redraw started by replaceAll would already see the
      // new form.
      form = read.form;
      cards.replaceAll(read.questions);
    },
    syncSideListFilenameField,
    isEditingPartyGoldenFile: () => isPartyGoldenFile(cleanPartyFilename(form.filename)),
    handleWelcomeLogoUpload: (file) =>
      upload(file, 'Błąd wgrywania logo', (path) => change({ logoUrl: path, logoPreview: path })),
    handleWelcomeMusicUpload: (file) =>
      upload(file, 'Błąd wgrywania muzyki', (introMusicUrl) => {
        change({ introMusicUrl });
        showStatus('Wgrano muzykę powitalną', 'success');
      }),
    handleThanksImageUpload: (file) =>
      upload(file, 'Błąd podczas przesyłania obrazka', (path) =>
        change({ thanksImage: path, thanksPreview: path }),
      ),
  };
}
