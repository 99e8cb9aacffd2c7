/*
 * Summarises a question for the host before it is put on the board. `partyQuestionPanelPreview`
 * draws the heading and points, and `summary` picks the content by question kind. Long answer
 * lists are cut by `numbered`, which adds a closing line for what was left out.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { counted } from '../../../../core/common/polish.ts';
import { listOf, readRecord } from '../../../../core/common/read.ts';
import { PICK_TYPES } from '../../../quiz/common/question-kinds.ts';
import { kindOf, titleOf } from '../../common/live-question.ts';
import { fastItems, type PartyQuestion } from '../../common/party-file.ts';
import { answerText } from './plain-kinds.ts';

const MOST_CHOICES = 14;
const MOST_ROWS = 12;

/**
 * The `rest` line appears only when something was cut: 14 lines with a limit of 14 show no extra
 * row, while 15 show 14 rows and then `rest`.
 */
const numbered = (lines: string[], most: number, rest: string) => html`
  <ol>
    ${lines.slice(0, most).map((line, place) => html`<li>${place + 1}. ${line}</li>`)}
    ${lines.length > most ? html`<li>${rest}</li>` : nothing}
  </ol>`;

/**
 * Points are added only when they are a real number, so a missing or textual value leaves the bare
 * answer.
 */
function boardLine(answer: unknown) {
  const points = readRecord(answer)?.points;
  return typeof points === 'number' ? `${answerText(answer)} (${points} pkt)` : answerText(answer);
}

function summary(question: PartyQuestion & { password?: string; answer?: string }) {
  const type = kindOf(question);
  const answers = listOf(question.answers);
  // With 15 answers this shows 12 rows and "… +3". For short lists the difference is zero or
  // negative, but `numbered` then never prints it.
  if (type === 'FAMILIADA')
    return numbered(answers.map(boardLine), MOST_ROWS, `… +${answers.length - MOST_ROWS}`);
  if (type === 'SHIPS') return 'Statki — po uruchomieniu celuj kolumna → rząd (panel po lewej).';
  if (type === 'FAST_LIST')
    return html`Szybka lista — <b>${counted(fastItems(question).length, 'pozycja', 'pozycje', 'pozycji')}</b>.`;
  if (type === 'LETTER') {
    // `||` lets an empty password fall through to `answer`; with neither, the question is
    // described as a draw of letters.
    const word = question.password || question.answer;
    return word ? html`Literówka — hasło: <b>${word}</b>` : 'Litera: słowa na wylosowaną literę.';
  }
  if (!PICK_TYPES.includes(type)) return nothing;
  // Blank answers are removed before numbering, so the numbers here count visible choices, not
  // positions in the question.
  return html`
    ${numbered(answers.map(answerText).filter(Boolean), MOST_CHOICES, '…')}
    ${type === 'HOT_OR_NOT' ? '🔥 Na tablicy: dwa obrazy A/B — Party bez głosowania z telefonów.' : nothing}`;
}

export const partyQuestionPanelPreview = (question: PartyQuestion, points: number): TemplateResult => html`
  <div class="preview">
    <p class="muted small">${kindOf(question)} · ${points} pkt${question.type === 'MUSIC' && question.audio ? ' · 🎵 audio' : ''}</p>
    <h3>${titleOf(question)}</h3>
    <div class="small">${summary(question)}</div>
  </div>`;
