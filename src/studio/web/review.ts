import { html, nothing, type TemplateResult } from 'lit';
import { counted } from '../../core/common/polish.ts';
import type { AiImportEnvelope } from '../../ui/common/ai-import.ts';
import { spinner } from '../../ui/web/editor/ai-parts.ts';
import { refilled, withPoints } from '../common/merge.ts';
import { questionsForSave, saveCopyOf } from '../common/save-copy.ts';
import { reviewMarks } from '../common/validation.ts';
import { addBubble, renderNotes } from './conversation.ts';
import { accepted, postImport, whileBusy } from './requests.ts';
import { redraw, renderCards, sayError, state } from './state.ts';

let panel: { waiting?: true; failure?: string; summary?: string; reply?: AiImportEnvelope } | undefined;

async function reviewSet(): Promise<string> {
  const { mode } = state;
  const asked = [...state.questions];
  const snapshot = structuredClone(questionsForSave(state));
  const request = postImport({ mode, review: '1', currentQuestions: JSON.stringify(snapshot) });
  const reply = await accepted<AiImportEnvelope>(request, 'Błąd modelu');

  // To, co gospodarz zdążył w tym czasie zmienić, jest nowsze niż poprawka.
  state.questions = state.questions.map((question) => {
    const place = asked.indexOf(question);
    const sent = snapshot[place];
    if (!sent || question._imgBusy) return question;
    if (JSON.stringify(saveCopyOf(question, state.mode)) !== JSON.stringify(sent)) return question;
    const reviewed = withPoints(question, reply.questions[place] ?? sent);
    return refilled(question, { ...reviewed, _ai: reviewMarks(sent, reviewed) });
  });
  const fixes = reply.notes.language.length;
  const summary = fixes
    ? `Test AI: ${counted(fixes, 'poprawka', 'poprawki', 'poprawek')} (białe ramki).`
    : `Test AI: bez zmian tekstu${reply.model ? ` · ${reply.model}` : ''}`;
  Object.assign(state, { editing: true, notes: reply });
  panel = { summary, reply };
  renderCards();
  addBubble('model', summary);
  return summary;
}

async function review() {
  if (state.questions.length === 0) return sayError('Najpierw dodaj albo wczytaj pytania.');
  panel = { waiting: true };
  const failure = await whileBusy('Test AI: sprawdzam pisownię…', 'Test AI nie wyszedł.', reviewSet);
  if (failure) panel = { failure };
  redraw();
}

export const reviewButton = (): TemplateResult => html`
  <button type="button" class="button" ?disabled=${state.busy} @click=${review}>
    ${panel?.waiting ? html`${spinner}Czekam na AI…` : 'Test AI'}
  </button>`;

function panelContent({ waiting, failure, summary, reply }: NonNullable<typeof panel>) {
  if (waiting) return html`<p>${spinner}Sprawdzam pisownię i treść…</p>`;
  if (failure) return html`<p class="alarm">${failure}</p>`;
  const notes = renderNotes(reply);
  return html`
    <p><b>${summary}</b></p>
    ${notes === nothing ? html`<p class="muted">Brak dodatkowych uwag od modelu.</p>` : notes}`;
}

export const reviewPanel = () =>
  panel
    ? html`<section class="card review" aria-label="Wynik testu">${panelContent(panel)}</section>`
    : nothing;
