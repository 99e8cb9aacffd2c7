import type { TemplateResult } from 'lit';
import { parseJson, withoutJson } from '../../../../core/common/json.ts';
import { countedQuestions } from '../../../../core/common/polish.ts';
import { readRecord, type UnknownRecord } from '../../../../core/common/read.ts';
import { textOfFile } from '../../../../core/common/text-file.ts';
import type { AiImportEnvelope, Turn } from '../../../common/ai-import.ts';
import {
  clean,
  type DraftQuestion,
  type DraftSet,
  emptiestLevel,
  problems,
  saveProblem,
} from '../../../common/level-set.ts';
import { getJson, requestJson } from '../../requests.ts';
import { agreesTo, ask } from '../ask.ts';
import { createEditorDocument } from '../document.ts';
import type { AiKind } from './set-ai.ts';

/** Czym zestaw jednej gry różni się od drugiego. */
export interface SetKind {
  game: 'Milionerzy' | 'Postaw na milion';
  /** Pod tym adresem są `/files`, `/data` i `/save`. */
  api: string;
  /** Początek numerów nowych pytań. */
  idPrefix: string;
  topLevel: number;
  levelTitle: string;
  levelOption(level: number): string;
  levelNote(level: number): string | TemplateResult;
  /** Jak gra korzysta z pytań. */
  rules?: TemplateResult;
  /** Upuszczony plik, także sama lista pytań, otwiera się bez nazwy i czeka na zapis. */
  importsDropped?: boolean;
  /** Odpowiedź `/files` jako pozycje listy; zapis zestawu `builtIn` tworzy kopię. */
  listed(reply: unknown): { file: string; label: string; builtIn?: boolean }[];
  read(file: UnknownRecord, newId: () => string): DraftSet;
  write(set: DraftSet): object;
  fileName(title: string): string;
  countLine(questions: readonly DraftQuestion[]): TemplateResult;
  savedText(filename: string): string;
  ai: AiKind;
  /** Własne pola gry na karcie pytania. */
  cardFields?(question: DraftQuestion, changed: () => void): TemplateResult;
}

export interface SetEditorState {
  set: DraftSet;
  /** Bez `.json`; pusta, dopóki zestaw nie ma pliku. */
  filename: string;
  library: ReturnType<SetKind['listed']>;
  status: { text: string; look: '' | 'ok' | 'alarm' };
  /** Czerwona ramka nie miga przy pisaniu: liczy się ją po wyjściu z karty. */
  faulty: Set<DraftQuestion>;
  /** Rozmowa z AI o tym zestawie; każdy otwarty dostaje nową. */
  conversation: { history: Turn[]; notes?: AiImportEnvelope };
}

export type SetEditor = ReturnType<typeof createSetEditor>;

const emptySet = (): DraftSet => ({ title: '', questions: [], more: {} });

const UNREACHABLE = 'Brak połączenia z Tramvela Quiz.';

export function createSetEditor(kind: SetKind, redraw: () => void) {
  const state: SetEditorState = {
    set: emptySet(),
    filename: '',
    library: [],
    status: { text: '', look: '' },
    faulty: new Set(),
    conversation: { history: [] },
  };
  let uid = 1;
  /** Tytuł, pod którym zestaw leży w swoim pliku. */
  let storedTitle = '';
  const newId = () => `${kind.idPrefix}_${Date.now().toString(36)}${uid++}`;

  const file = createEditorDocument<DraftSet>({
    content: () => state.set,
    show(set) {
      state.set = set;
      storedTitle = set.title;
      state.conversation = { history: [] };
      arrange();
    },
    async load(name) {
      const address = `${kind.api}/data?file=${encodeURIComponent(name)}`;
      const stored = readRecord(await requestJson(address, {}, 'Błąd', UNREACHABLE));
      if (!stored) throw new Error('Błąd');
      return kind.read(stored, newId);
    },
    async save(filename, set) {
      const sent = { method: 'POST', body: { filename, data: kind.write(set) } };
      return (await requestJson<{ filename: string }>(`${kind.api}/save`, sent, 'Błąd zapisu', UNREACHABLE))
        .filename;
    },
    dropQuestion: 'Masz niezapisane zmiany. Otworzyć inny zestaw?',
  });

  function say(text: string, look: SetEditorState['status']['look']) {
    state.status = { text, look };
    redraw();
  }
  const failed = ({ message }: Error) => say(message, 'alarm');

  /** Po każdej zmianie poza samym pisaniem. */
  function arrange() {
    state.set.questions.sort((a, b) => a.level - b.level);
    state.faulty = new Set(state.set.questions.filter(problems));
    redraw();
  }

  async function refreshLib() {
    // Bez odpowiedzi zostaje poprzednia lista.
    state.library = await getJson(`${kind.api}/files`)
      .then(kind.listed)
      .catch(() => state.library);
    redraw();
  }

  function opened(name: string) {
    state.filename = withoutJson(name);
    say(`Otwarto: ${countedQuestions(state.set.questions.length)}.`, 'ok');
  }

  async function open(name: string) {
    if (!(await file.open(name).catch(failed))) return redraw();
    if (!state.library.some((entry) => entry.file === name && entry.builtIn)) return opened(name);
    leaveFile();
    say(
      `Otwarto wbudowany zestaw (${countedQuestions(state.set.questions.length)}). Zapis utworzy Twoją kopię.`,
      'ok',
    );
  }

  /** Zestaw na stronie nie jest już tym z pliku, więc zapis nie może go zastąpić bez pytania. */
  function leaveFile() {
    file.forget();
    state.filename = '';
  }

  /** `false`: to nie jest plik zestawu. */
  async function setFile(dropped: File): Promise<boolean> {
    if (!/\.json$/i.test(dropped.name)) return false;
    let content: unknown;
    try {
      content = parseJson(await textOfFile(dropped));
    } catch (error) {
      failed(error as Error);
      return true;
    }
    const set = readRecord(kind.importsDropped && Array.isArray(content) ? { questions: content } : content);
    if (!set?.questions && !set?.pool) return false;
    if (!(await file.mayDrop())) return true;
    file.replace(kind.read(set, newId), { unsaved: kind.importsDropped === true });
    opened(kind.importsDropped ? '' : dropped.name);
    return true;
  }

  /** Zeszłoroczny zestaw otwarty jako wzór ma zostać; bez odpowiedzi nic się nie zapisuje. */
  async function chooseFile({ title }: DraftSet): Promise<string | undefined> {
    const [own, named] = [state.filename, kind.fileName(title)];
    // Nazwa pliku urywa długi tytuł, więc różne zestawy dostałyby tę samą.
    const isCut = Math.max(title.length, storedTitle.length) > 50;
    if (!file.name || title.trim() === storedTitle.trim() || (named === own && !isCut)) return own || named;
    const taken = [own, ...state.library.map((entry) => withoutJson(entry.file))];
    let fresh = named;
    for (let number = 2; isCut && taken.includes(fresh); number++) fresh = `${named}_${number}`;
    const answer = await ask(
      `Zestaw ma nowy tytuł. Zapisać go osobno i zostawić „${own}”?`,
      'Zapisz osobno',
      'Zastąp stary',
    );
    return answer && (answer === 'Zastąp stary' ? own : fresh);
  }

  async function save() {
    arrange();
    const problem = saveProblem(state.set.questions, kind.topLevel);
    if (problem) return say(problem, 'alarm');
    const { set } = state;
    const wanted = await chooseFile(set);
    if (!wanted || !(await file.save(wanted).catch(failed))) return;
    if (set === state.set && file.name) {
      storedTitle = set.title;
      state.filename = withoutJson(file.name);
      say(kind.savedText(file.name), 'ok');
    }
    await refreshLib();
  }

  function add(): DraftQuestion {
    const question = clean(
      { level: emptiestLevel(state.set.questions, kind.topLevel) },
      kind.topLevel,
      newId,
    );
    state.set.questions.push(question);
    arrange();
    return question;
  }

  async function remove(question: DraftQuestion) {
    if (!(await agreesTo('Usuń', 'Usunąć to pytanie?'))) return;
    state.set.questions = state.set.questions.filter((other) => other !== question);
    arrange();
  }

  async function startNew() {
    const question = 'Zacząć nowy zestaw? Obecna lista zniknie (zapisane pliki zostają).';
    if (state.set.questions.length && !(await agreesTo('Zacznij nowy', question))) return;
    state.filename = '';
    file.replace(emptySet());
    say('', '');
  }

  return {
    kind,
    state,
    file,
    say,
    redraw,
    newId,
    arrange,
    refreshLib,
    open,
    setFile,
    leaveFile,
    save,
    add,
    remove,
    startNew,
  };
}
