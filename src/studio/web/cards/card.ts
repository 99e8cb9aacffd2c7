import { html, nothing, type TemplateResult } from 'lit';
import { guard } from 'lit/directives/guard.js';
import { live } from 'lit/directives/live.js';
import { textOf } from '../../../core/common/read.ts';
import { kindOf, type QuestionType } from '../../../games/quiz/common/question-kinds.ts';
import { fieldValue } from '../../../ui/web/dom.ts';
import { checkBox, textField } from '../../../ui/web/editor/fields.ts';
import {
  blankQuestion,
  defaultQuestionPoints,
  defaultTime,
  effectiveType,
  hasQuestionPoints,
  modeTypes,
  type Question,
  questionText,
} from '../../common/questions.ts';
import { isStarred, star } from '../panels/golden.ts';
import { renderCards, state } from '../state.ts';
import { addRow, answerRows } from './answers.ts';
import { championHtml, shipsEditorHtml, wyborczyHtml } from './by-hand.ts';
import { fact, markedField, numberField, orderTools, writeTo } from './controls.ts';
import { mediaRow, questionImageBlock } from './media.ts';

const ESTIMATION_FIELDS = { correctValue: 'wartość', min: 'min', max: 'max' };

function typeSelect(question: Question, place: number, type: string) {
  function retype(event: Event) {
    state.questions[place] = {
      ...blankQuestion(state.mode, fieldValue(event)),
      question: questionText(question),
    };
    renderCards();
  }
  return html`
    <select aria-label="Typ pytania" @change=${retype}>
      ${modeTypes(state.mode).map(
        ([code, label]) => html`<option value=${code} .selected=${live(code === type)}>${label}</option>`,
      )}
    </select>`;
}

function topRow(question: Question, place: number, type: string) {
  const { mode, editing, questions } = state;
  function keep(order: readonly number[]) {
    state.questions = order.map((each) => state.questions[each] as Question);
  }
  return html`
    <header>
      <b class="place">#${place + 1}</b>
      ${editing && mode !== 'familiada' ? typeSelect(question, place, type) : html`<span class="badge">${type}</span>`}
      <span class="push">${mode === 'familiada' || type === 'FAMILIADA' ? star(question) : nothing}</span>
      ${editing ? orderTools(questions.length, place, keep, 'pytanie') : nothing}
    </header>`;
}

function wording(question: Question) {
  if (!state.editing) return html`<h3>${questionText(question) || '—'}</h3>`;
  const { className, input } = markedField(question, 'question');
  return html`
    <div class="question">
      <textarea class=${className} rows="1" aria-label="Treść pytania" placeholder="Treść pytania"
        .value=${live(questionText(question))} @input=${(event: Event) => input(fieldValue(event))}></textarea>
    </div>`;
}

function estimation(question: Question) {
  const { correctValue, min, max } = question;
  if (!state.editing) return fact(`Wartość ${textOf(correctValue)}`, `${textOf(min)}–${textOf(max)}`);
  const fields = Object.entries(ESTIMATION_FIELDS).map(
    ([field, label]) => html`
      <label class="inline">${label} ${numberField({ label, value: question[field], input: writeTo(question, field) })}</label>`,
  );
  return html`<div class="options">${fields}</div>`;
}

function expectedAnswer(question: Question) {
  const { type } = question;
  const value = textOf(question.answer);
  if (!state.editing) return value && type !== 'FAST_LIST' ? fact(value) : nothing;
  if (type !== 'OPEN' && type !== 'LETTER') return nothing;
  const placeholder = type === 'LETTER' ? 'Litera / oczekiwane' : 'Oczekiwana odpowiedź (opcjonalnie)';
  return textField({ ...markedField(question, 'answer'), value, placeholder });
}

/** Pod odpowiedziami. */
const OWN_ROWS: Readonly<Record<QuestionType, (question: Question, place: number) => unknown>> = {
  QUIZ: expectedAnswer,
  MUSIC: expectedAnswer,
  VOTE: expectedAnswer,
  VOTE_IMG: expectedAnswer,
  HOT_OR_NOT: expectedAnswer,
  ESTIMATION: estimation,
  OPEN: expectedAnswer,
  LETTER: expectedAnswer,
  SHIPS: shipsEditorHtml,
  WYBORCZY: wyborczyHtml,
  HNC: championHtml,
};
const ownRows = new Map<unknown, (question: Question, place: number) => unknown>(Object.entries(OWN_ROWS));

const pointsWithoutOwn = (type: string) =>
  (state.mode === 'party' && type !== 'FAST_LIST' && state.defaultPoints) ||
  defaultQuestionPoints(type, state.mode);

const pointsRow = (question: Question, type: string) => html`
  <label class="inline">
    Punkty za to pytanie
    ${numberField({
      label: 'Punkty za to pytanie',
      value: question.points,
      placeholder: pointsWithoutOwn(type),
      range: [1, 1000],
      input: writeTo(question, 'points'),
    })}
  </label>`;

function optionsRow(question: Question, type: string) {
  const flag = (field: string, label: string, title: string) =>
    checkBox(label, { title, checked: Boolean(question[field]), toggle: writeTo(question, field) });
  const flags = () => html`
    ${flag('speedrun', 'Speedrun', 'Liczy się kolejność: najszybszy dostaje najwięcej')}
    ${flag('elimination', 'Eliminacja', 'Kto odpowie źle, odpada z gry')}`;
  const value = textOf(question.time) || defaultTime(type);
  return html`
    <label class="inline">
      ⏱ Czas ${numberField({ label: 'Czas', value, range: [5, 600], input: writeTo(question, 'time') })}
      s${kindOf(type)?.card.photoText ? ' (na zdjęcie / pojedynek)' : ''}
    </label>
    ${kindOf(type)?.asksFor === 'choice' ? flags() : nothing}`;
}

function cardView(question: Question, place: number, flagged: boolean): TemplateResult {
  const { mode, editing } = state;
  const type = effectiveType(question, mode);
  return html`
    <article class="card question-card ${question._ai ? 'ai-changed' : ''} ${flagged ? 'validation-error' : ''}">
      ${topRow(question, place, type)}
      ${wording(question)}
      ${questionImageBlock(question, type)}
      ${answerRows(question)}
      ${(ownRows.get(question.type) ?? expectedAnswer)(question, place)}
      ${editing && type === 'MUSIC' ? mediaRow(question, 'audio', 'Muzyka', 'plik audio / ścieżka') : nothing}
      <div class="options">
        ${addRow(question, type)}
        ${hasQuestionPoints(type) ? pointsRow(question, type) : nothing}
        ${editing && mode === 'quiz' && type !== 'SHIPS' ? optionsRow(question, type) : nothing}
      </div>
    </article>`;
}

/** Z dwustu kart przy pisaniu rysuje się tylko ta jedna. Plansza statków zależy też od wyboru masztów, więc zawsze. */
export function questionCard(question: Question, place: number, flagged: boolean): unknown {
  const view = () => cardView(question, place, flagged);
  if (question.type === 'SHIPS') return view();
  // `renderCards` daje każdemu pytaniu nową listę odpowiedzi i tak odświeża wszystkie karty.
  return guard(
    [question.answers, JSON.stringify(question), isStarred(question), flagged, state.defaultPoints],
    view,
  );
}
