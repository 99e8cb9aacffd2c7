import type { AiImportEnvelope, Turn } from '../../ui/common/ai-import.ts';
import { createEditorDocument } from '../../ui/web/editor/document.ts';
import { ensureAnswers } from '../common/questions.ts';
import { studioSnapshot, type WorkingSet } from '../common/save-copy.ts';

interface State extends WorkingSet {
  file: File | undefined;
  fileName: string;
  sourceText: string;
  name: string;
  /** Nowa lista znaczy nowy zestaw: po tym poznaje się spóźnioną odpowiedź. */
  history: Turn[];
  thread: Turn[];
  notes: AiImportEnvelope | undefined;
  editing: boolean;
  busy: boolean;
  /** Bez modelu złoto prowadzi do edycji ręcznej. */
  aiMissing: boolean;
  status: { text: string; isError: boolean };
  tokens: number | undefined;
}

export const state: State = {
  mode: 'familiada',
  questions: [],
  quizMeta: {},
  partyMeta: null,
  defaultPoints: 10,
  file: undefined,
  fileName: '',
  sourceText: '',
  name: '',
  history: [],
  thread: [],
  notes: undefined,
  editing: false,
  busy: false,
  aiMissing: false,
  status: { text: '', isError: false },
  tokens: undefined,
};

let drawPage = () => {};
export function drawWith(draw: () => void): void {
  drawPage = draw;
}
export const redraw = (): void => drawPage();

/** Obsługa pola albo przycisku, po której strona rysuje się od nowa. */
export const drawing =
  <Args extends unknown[]>(change: (...args: Args) => unknown) =>
  (...args: Args): void => {
    change(...args);
    redraw();
  };

/** Po każdej zmianie poza samym pisaniem. */
export function renderCards(): void {
  for (const question of state.questions) ensureAnswers(question, state.mode);
  redraw();
}

export function say(text: string, isError = false): void {
  state.status = { text, isError };
  redraw();
}

export const sayError = (text: string): void => say(text, true);

export function startConversation(): void {
  state.history = [];
  state.thread = [];
}

/** Zestaw na stronie; wczytuje go i zapisuje `panels/library.ts` i `saving.ts`. */
export const opened = createEditorDocument<string>({
  content: () => (state.questions.length > 0 ? studioSnapshot(state) : ''),
  show: redraw,
  load: async () => '',
  takenQuestion:
    'Taki zestaw już istnieje. Nadpisać go tym, co masz teraz w Studio? Stary plik trafi do Kosza.',
});
