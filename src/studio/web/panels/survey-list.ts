import { html, nothing, type TemplateResult } from 'lit';
import type { UnknownRecord } from '../../../core/common/read.ts';
import { questionKey, questionText, toScoredQuestion } from '../../common/questions.ts';
import { goldenCopyOf, keepsKind } from '../../common/save-copy.ts';
import { drawing, renderCards, say, state } from '../state.ts';

/** Wspólne dla złotej listy i banku: pytanie rozwinięte w jednym jest rozwinięte i w drugim. */
const openKeys = new Set<string>();

const togglePreview = drawing((key: string) => openKeys.delete(key) || openKeys.add(key));

function addQuestionToCurrentList(entry: UnknownRecord) {
  if (!questionKey(entry)) return;
  if (state.questions.some((question) => questionKey(question) === questionKey(entry))) {
    return say('To pytanie już jest na liście.');
  }
  state.questions.push(goldenCopyOf(entry, state.mode));
  state.editing = true;
  renderCards();
  say(`Dodano do listy: ${questionText(entry).trim()}`);
}

export function surveyRow(entry: UnknownRecord, label: string, press: () => void): TemplateResult {
  const key = questionKey(entry);
  const { question, answers } = toScoredQuestion(entry, state.mode);
  const hasPoints = !keepsKind(entry, state.mode);
  const preview = answers.map(
    ({ text, points }) =>
      html`<p class="fact"><span>${text}</span> ${hasPoints ? html`<b>${points} pkt</b>` : nothing}</p>`,
  );
  return html`
    <li class="survey">
      <button type="button" class="title" aria-expanded=${openKeys.has(key)} @click=${() => togglePreview(key)}>
        ${question}
      </button>
      ${openKeys.has(key) ? html`<div class="rows">${preview}</div>` : nothing}
      <button type="button" class="button" @click=${() => addQuestionToCurrentList(entry)}>Dodaj do listy</button>
      <button type="button" class="button quiet" @click=${press}>${label}</button>
    </li>`;
}
