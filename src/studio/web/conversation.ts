import { html, nothing, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { withoutJson } from '../../core/common/json.ts';
import { countedQuestions } from '../../core/common/polish.ts';
import type { UnknownRecord } from '../../core/common/read.ts';
import { textOfFile } from '../../core/common/text-file.ts';
import type { AiImportEnvelope, Turn } from '../../ui/common/ai-import.ts';
import { fieldValue } from '../../ui/web/dom.ts';
import { agreesToReply, noteBlocks, spinner } from '../../ui/web/editor/ai-parts.ts';
import { dropFiles } from '../../ui/web/editor/file-drop.ts';
import { pickFiles } from '../../ui/web/pick-files.ts';
import { watchEdits } from '../common/merge.ts';
import { library } from './panels/library.ts';
import { accepted, postImport, whileBusy } from './requests.ts';
import { opened, redraw, renderCards, say, sayError, startConversation, state } from './state.ts';

const DOCUMENTS =
  '.xml,.json,.txt,.md,.csv,.pdf,.docx,.doc,.odt,.rtf,.xls,.xlsx,text/*,application/json,application/xml,application/pdf';
const READ_BY_SERVER = /\.(docx?|odt|xlsx?|rtf)$/i;

const documentName = (file: File | undefined) => file?.name.replace(/\.[^.]*$/, '') ?? '';

/** Nowy zestaw nie leży jeszcze w żadnym pliku, a już na pewno nie w pliku poprzedniego. */
function leaveSavedFile() {
  const isTyped = state.name && state.name !== withoutJson(opened.name ?? '');
  if (!isTyped) state.name = documentName(state.file);
  opened.forget();
  library.chosen = '';
}

/** Dokument, którego tekst stoi już w polu: wysłany obok niego podwoiłby i tekst, i cenę. */
let inBox: File | undefined;

async function attach([file]: File[]) {
  if (!file) return;
  const isRead =
    /\.pdf$/i.test(file.name) || file.type === 'application/pdf' || READ_BY_SERVER.test(file.name);
  let text = '';
  try {
    if (!isRead) text = await textOfFile(file);
  } catch (error) {
    return sayError(`${(error as Error).message} Wrzuć JSON, XML, TXT, CSV, PDF albo Word.`);
  }
  const isNamedAfterOther = !opened.name && state.name === documentName(state.file);
  if (!state.name || isNamedAfterOther) state.name = documentName(file);
  Object.assign(state, { file, fileName: file.name, sourceText: '' });
  if (/\.pdf$/i.test(file.name) || file.type === 'application/pdf') {
    return say('PDF — tekst wyciągnie serwer przy Załaduj.');
  }
  if (READ_BY_SERVER.test(file.name)) return say('Plik Word/arkusz — tekst wyciągnie serwer przy Załaduj.');
  state.sourceText = text;
  inBox = file;
  redraw();
}

export function addBubble(role: Turn['role'], text: string): void {
  state.thread.push({ role, text });
  redraw();
  const thread = document.querySelector('.thread');
  thread?.scrollTo({ top: thread.scrollHeight });
}

const partySettings = () => JSON.stringify([state.partyMeta, state.defaultPoints]);

const changedSince = (old: UnknownRecord, now: UnknownRecord) =>
  Object.fromEntries(
    Object.entries(now).filter(([field, value]) => JSON.stringify(value) !== JSON.stringify(old[field])),
  );

function converse(message: string, isFirst: boolean) {
  const { mode, file, fileName, history } = state;
  const asked = [...state.questions];
  const oldSettings = partySettings();
  const oldMeta = structuredClone(state.quizMeta);
  const sourceText = state.sourceText.trim();
  const withEditsKept = watchEdits(state.questions);
  const request = postImport({
    mode,
    sourceText,
    fileName,
    history: JSON.stringify(history),
    currentQuestions: JSON.stringify(state.questions),
    ...(file && !(file === inBox && sourceText) && { file }),
  });
  return whileBusy(message, 'Nie udało się połączyć z modelem.', async () => {
    const reply = await accepted<AiImportEnvelope>(request, 'Błąd modelu');
    if (history !== state.history)
      return 'Odpowiedź AI dotyczyła poprzedniego zestawu, więc ten zostaje bez zmian.';
    const { questions, quizMeta, notes, askUser, model, extractedText } = reply;
    // Poproszony o jedno pytanie, model potrafi oddać tylko to jedno.
    const few = `AI oddało tylko ${countedQuestions(questions.length)} z ${asked.length}. Zastąpić cały zestaw?`;
    if (!isFirst && questions.length * 2 < asked.length && !(await agreesToReply(few))) {
      const refused = 'Zestaw zostaje taki, jaki jest.';
      history.push({ role: 'model', text: refused });
      addBubble('model', refused);
      return refused;
    }
    // Model nie widzi ustawień zestawu, więc nie może cofnąć tych, które gospodarz wpisał do tego.
    const isSameSet = !isFirst || asked.length === 0;
    Object.assign(state, {
      questions: isFirst
        ? [...questions, ...state.questions.filter((card) => !asked.includes(card))]
        : withEditsKept(state.questions, questions),
      quizMeta: { ...quizMeta, ...(isSameSet ? state.quizMeta : changedSince(oldMeta, state.quizMeta)) },
      notes: reply,
      // Nowy zestaw nie wita poprzednich gospodarzy, tylko tych, których wpisano, gdy model myślał.
      ...(!isSameSet && partySettings() === oldSettings && { partyMeta: null, defaultPoints: 10 }),
    });
    if (isFirst) leaveSavedFile();
    if (isFirst && extractedText?.trim() && file === state.file) {
      if (state.sourceText.trim() === sourceText) state.sourceText = extractedText;
      inBox = file;
    }
    const summary =
      askUser.join(' ') || `Gotowe: ${countedQuestions(questions.length)}${model ? ` · ${model}` : ''}`;
    history.push({ role: 'model', text: JSON.stringify({ notes, askUser, n: questions.length }) });
    renderCards();
    addBubble('model', summary);
    return summary;
  });
}

async function load() {
  if (!state.sourceText.trim() && !state.file) {
    return sayError('Wklej tekst albo wrzuć plik (JSON, XML, TXT, CSV, PDF, Word).');
  }
  if (!(await opened.mayDrop())) return;
  startConversation();
  void converse('Składam pytania…', true);
}

function followUp(event: SubmitEvent) {
  event.preventDefault();
  const form = event.currentTarget as HTMLFormElement;
  const text = String(new FormData(form).get('message')).trim();
  if (state.busy || !text) return;
  form.reset();
  state.history.push({ role: 'user', text });
  addBubble('user', text);
  void converse('Doprecyzowuję…', false);
}

export const renderNotes = (reply: AiImportEnvelope | undefined) =>
  noteBlocks([
    ['Model pyta o treść', reply?.askUser, 'asks'],
    ['Poprawki językowe', reply?.notes.language],
    ['Typy pytań', reply?.notes.types],
    ['Niejasności', reply?.notes.ambiguities],
    ['Sugestie', reply?.notes.suggestions],
  ]);

const drop = dropFiles('*', attach);

function typed(event: Event) {
  state.sourceText = fieldValue(event);
}

export function conversationView(): TemplateResult {
  const { file, busy, status, thread, questions } = state;
  const notes = renderNotes(state.notes);
  return html`
    <section class="card source" aria-label="Źródło">
      <button type="button" class="drop-zone" @click=${async () => attach(await pickFiles(DOCUMENTS))}
        @dragover=${drop.over} @dragleave=${drop.leave} @drop=${drop.drop}>
        <b>Upuść plik albo kliknij</b>
        <small>JSON, XML, TXT, CSV, PDF, Word (.docx), OpenDocument</small>
      </button>
      ${file ? html`<p class="badge attached">${file.name} · ${Math.round(file.size / 1024)} kB</p>` : nothing}
      <textarea rows="4" aria-label="Źródło pytań" .value=${live(state.sourceText)} @input=${typed}
        placeholder="Albo wklej tutaj dowolny tekst: kartka z pytaniami, XML, JSON…"></textarea>
      <button type="button" class="button ${questions.length || state.aiMissing ? '' : 'main'}" ?disabled=${busy} @click=${load}>
        Załaduj przez AI
      </button>
      <p id="status" class=${status.isError ? 'alarm' : ''} role="status" ?hidden=${!status.text}>
        ${busy ? spinner : nothing}${status.text}
      </p>
    </section>
    <section class="card notes" aria-label="Uwagi AI" ?hidden=${notes === nothing}>${notes}</section>
    <section class="card chat" aria-label="Czat">
      <div class="thread" role="log" ?hidden=${thread.length === 0}>
        ${thread.map(({ role, text }) => html`<p class="bubble ${role}">${text}</p>`)}
      </div>
      <form @submit=${followUp}>
        <input name="message" autocomplete="off" aria-label="Wiadomość do AI"
          placeholder="Dopracuj otwarte pytania, np. skróć pyt. 2 albo popraw odpowiedzi…">
        <button class="button">Wyślij</button>
      </form>
    </section>`;
}
