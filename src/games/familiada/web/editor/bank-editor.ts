/*
 * Holds the form and the cards of the editor page and carries the bank between them and the
 * server. The `bank` document works in both directions: `show` fills the cards with questions and
 * `content` reads them back. Actions that talk to the server are wrapped in `reporting`, so a
 * failed request ends as a status message. `counted` and `gameOn` pass results from the document's
 * callbacks to the messages shown afterwards.
 */
import type { GoldenListPrefs } from '../../../../core/common/golden-list.ts';
import { withoutJson } from '../../../../core/common/json.ts';
import { countedQuestions } from '../../../../core/common/polish.ts';
import { byId } from '../../../../ui/web/dom.ts';
import { agreesTo } from '../../../../ui/web/editor/ask.ts';
import { createCardList } from '../../../../ui/web/editor/card-list.ts';
import { scrollToCard } from '../../../../ui/web/editor/cards.ts';
import { createEditorDocument } from '../../../../ui/web/editor/document.ts';
import { showEditorStatus as showStatus } from '../../../../ui/web/editor/status.ts';
import { requestJson } from '../../../../ui/web/requests.ts';
import { type FamiliadaBank, isBank, isGoldenFile } from '../../common/bank.ts';
import {
  type CardError,
  cardOf,
  type QuestionCard,
  questionOf,
  validateBeforeSave,
} from '../../common/cards.ts';
import { createGoldenPanel } from './golden-panel.ts';

const API = '/api/familiada';
/** Pytania bez własnego pliku zmazałby z tablicy pierwszy wczytany zestaw. */
const NAMELESS = 'Bez nazwy';

export interface EditorForm {
  files: readonly string[];
  chosen: string;
  filename: string;
  isEditingGoldenList: boolean;
  goldenInPanel: boolean;
  errors: readonly CardError[];
}

interface Saved {
  count: number;
  filename?: string;
  /** Trwa gra na innych pytaniach. */
  waits?: true;
}

/** Bank na stronie i jego droga z serwera i na serwer. Z pustą nazwą wczytują się pytania, z których się teraz gra. */
export function createBankEditor(redraw: () => void) {
  const form: EditorForm = {
    files: [],
    chosen: '',
    filename: '',
    isEditingGoldenList: false,
    goldenInPanel: true,
    errors: [],
  };
  const cards = createCardList<QuestionCard>(redraw);
  const golden = createGoldenPanel(redraw);
  let counted = 0;
  let gameOn = false;

  function change(fields: Partial<EditorForm>) {
    Object.assign(form, fields);
    redraw();
  }

  const bank = createEditorDocument<FamiliadaBank>({
    content: () => cards.list.map(questionOf),
    // An empty bank gets one blank card to type in, while `counted` stays 0. Old errors are
    // cleared because they point at places in the previous list.
    show(questions) {
      counted = questions.length;
      form.errors = [];
      cards.replaceAll(questions.length > 0 ? questions.map(cardOf) : [cardOf()]);
    },
    // An empty name adds nothing to the address, while `moja baza.json` adds
    // `?file=moja%20baza.json`.
    load: (name) =>
      requestJson(`${API}/data${name && `?file=${encodeURIComponent(name)}`}`, {}, 'Błąd ładowania'),
    async save(filename, data) {
      const body = { filename, data };
      const saved = await requestJson<Saved>(`${API}/save`, { method: 'POST', body }, 'Błąd zapisu');
      counted = saved.count;
      gameOn = saved.waits === true;
      return saved.filename;
    },
  });

  // The returned function takes no arguments, so it can serve as a click handler without the event
  // reaching `work`.
  const reporting = (work: () => Promise<void>) => () =>
    work().catch((error: Error) => showStatus(`Błąd: ${error.message}`, 'error'));

  // Catches its own error and keeps the old list, so a failure here does not hide that the save or
  // deletion before it succeeded.
  async function refreshFilesList() {
    try {
      change({ files: (await requestJson<string[]>(`${API}/files`)).filter(isBank) });
    } catch (error) {
      console.error('Błąd listy plików:', error);
    }
  }

  async function loadFromServer() {
    // Both values are taken before the wait: the choice may change during loading, and the golden
    // flag is overwritten below.
    const { chosen: name, isEditingGoldenList: wasGolden } = form;
    if (!(await bank.open(name))) return;
    change({
      filename: name ? withoutJson(name) : form.filename,
      isEditingGoldenList: isGoldenFile(name),
    });
    showStatus(`Wczytano ${countedQuestions(counted)}`, 'success');
    if (wasGolden) await golden.loadGoldenList();
  }

  async function saveToServer() {
    // Errors go into the form first, because the redraw fills the window and marks the cards that
    // the next steps open and scroll to.
    change({ errors: validateBeforeSave(cards.list) });
    if (form.errors.length > 0) {
      byId<HTMLDialogElement>('errors-window').showModal();
      showStatus('Popraw błędy przed zapisem', 'error');
      scrollToCard(document.querySelector('.validation-error'));
      return;
    }
    // A name of `zabawy/letnie` is saved as `zabawyletnie.json`; one made only of slashes or
    // spaces becomes `Bez nazwy.json`.
    const typed = withoutJson(form.filename.replace(/[/\\]/g, '').trim()) || NAMELESS;
    if (!(await bank.save(`${typed}.json`))) return;
    const later = gameOn
      ? '. Trwająca gra zostaje przy swoich: żeby zagrać tymi, wybierz plik w panelu i naciśnij „Załaduj”'
      : '';
    showStatus(`Zapisano ${countedQuestions(counted)}${later}`, 'success');
    // The list is refreshed before the choice, so that a newly created file already has its
    // option.
    await refreshFilesList();
    change({ chosen: bank.name });
    if (isGoldenFile(`${typed}.json`)) await golden.loadGoldenList();
  }

  async function deleteFile() {
    // Read once, so the file named in the question is the one deleted, even if the choice changes
    // meanwhile.
    const name = form.chosen;
    if (!name || !(await agreesTo('Usuń', `Usunąć plik ${name}?`))) return;
    await requestJson(`${API}/file/${encodeURIComponent(name)}`, { method: 'DELETE' }, 'Błąd usuwania');
    if (bank.name === name) bank.forget();
    await refreshFilesList();
    change({ chosen: '' });
    showStatus('Usunięto plik', 'success');
  }

  // Without an argument it only reads the setting, with one it also saves it. Either way the box
  // shows the server's answer, and after an error it keeps the previous value.
  async function askPrefs(familiada?: boolean) {
    const asked = familiada === undefined ? {} : { method: 'POST', body: { familiada } };
    change({
      goldenInPanel: (await requestJson<GoldenListPrefs>('/api/golden-list-prefs', asked)).familiada,
    });
  }

  return {
    form: form as Readonly<EditorForm>,
    cards,
    golden,
    change,
    loadFromServer: reporting(loadFromServer),
    saveToServer: reporting(saveToServer),
    deleteFile: reporting(deleteFile),
    switchGoldenInPanel: (on: boolean) => reporting(() => askPrefs(on))(),

    /** `false`: gospodarz woli zostać przy swoich pytaniach. */
    async takeImport(questions: FamiliadaBank, name = form.filename) {
      // Consent comes before any change, so a refusal leaves the cards and the file name
      // untouched.
      if (!(await bank.mayDrop())) return false;
      bank.replace(questions, { unsaved: true });
      change({ filename: name });
      return true;
    },

    start: reporting(async () => {
      // The four loads run side by side; if one of them rejects, the others still carry on.
      await Promise.all([refreshFilesList(), askPrefs(), loadFromServer(), golden.loadGoldenList()]);
    }),
  };
}
