/*
 * Draws the answer rows of a question card and the controls that edit them. answerRows chooses
 * between list items, scored rows and lettered choices, and among the choices a vote gets picture
 * tools instead of the usual ones. Outside editing the rows are plain facts; in editing their
 * fields write straight into the question object that they are drawn from. An answer may be bare
 * text or a record with points, and answerField keeps the form it finds.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { listOf, readRecord, recordsOf, textOf } from '../../../core/common/read.ts';
import { kindOf, PICK_TYPES } from '../../../games/quiz/common/question-kinds.ts';
import { textField } from '../../../ui/web/editor/fields.ts';
import { fileButton } from '../../../ui/web/editor/file-drop.ts';
import { resolveMediaUrl } from '../../../ui/web/editor/server-media.ts';
import { setAnswerPicture } from '../../common/pictures.ts';
import {
  addAnswer,
  answerText,
  isScored,
  type Question,
  rearrangeAnswers,
  scoredAnswer,
  splitPoints,
} from '../../common/questions.ts';
import { drawing, state } from '../state.ts';
import { action, fact, numberField, orderTools, writeTo } from './controls.ts';
import { uploadToCard } from './media.ts';

/** Wiersze ma każdy rodzaj, w którym się wybiera, i oba z Party Quizu. */
const hasRows = (type: string) => !kindOf(type) || PICK_TYPES.includes(type);
/**
 * Answers of these types come with a picture. Their rows offer no reordering and no tick for the
 * right one, and addRow does not let the user add more.
 */
const VOTES = ['VOTE', 'VOTE_IMG'];

export function thumbnail(path: unknown): TemplateResult {
  // A path without an address still gives an element of the same class, so a row has its thumbnail
  // slot either way.
  const address = resolveMediaUrl(path);
  return address
    ? html`<img class="thumb" src=${address} alt="" loading="lazy">`
    : html`<span class="thumb"></span>`;
}

const rowTools = (question: Question, rows: readonly unknown[], place: number, what = 'odpowiedź') =>
  orderTools(rows.length, place, (order) => rearrangeAnswers(question, state.mode, order), what);

function answerField(question: Question, place: number) {
  // Rows are built only from entries of listOf(question.answers), so by this point answers is an
  // array.
  const answers = question.answers as unknown[];
  // Flags that run parallel to answers: the one at the same place highlights the field, and typing
  // in it clears that flag alone.
  const marks = question._ai?.answers;
  return textField({
    className: marks?.[place] ? 'ai-changed' : '',
    placeholder: `Odpowiedź ${place + 1}`,
    value: answerText(answers[place]),
    input: drawing((text) => {
      if (marks) marks[place] = false;
      // Bare text stays text, while a record keeps its points: 30 points for Ala remain 30 after
      // the text becomes Ola. The answer is read again on input, because the points field may have
      // replaced the record since the row was drawn.
      answers[place] = readRecord(answers[place]) ? { ...scoredAnswer(answers[place]), text } : text;
    }),
  });
}

function itemRows(question: Question) {
  const items = recordsOf(question.fastListItems);
  return items.map((item, place) => {
    if (!state.editing) return fact(item.question, item.answer);
    const field = (name: string, placeholder: string) =>
      textField({ className: '', placeholder, value: textOf(item[name]), input: writeTo(item, name) });
    return html`
      <div class="row">
        ${field('question', 'Pytanie')}${field('answer', 'Odpowiedź')}${rowTools(question, items, place, 'pozycję')}
      </div>`;
  });
}

function scoredRow(question: Question, place: number) {
  const answers = question.answers as unknown[];
  const { text, points } = scoredAnswer(answers[place]);
  if (!state.editing) return fact(text, `${points} pkt`);
  function input(typed: number | '') {
    // An emptied field arrives as an empty string and is stored as 0 points. Bare text becomes a
    // record here, as it needs somewhere to keep the points.
    answers[place] = { ...scoredAnswer(answers[place]), points: typed || 0 };
  }
  return html`
    <div class="row">
      ${answerField(question, place)}
      ${numberField({ label: 'pkt', value: points, input })}
      ${rowTools(question, answers, place)}
    </div>`;
}

function voteTools(question: Question, place: number) {
  // Only the first of the chosen files is used, and an empty choice does nothing.
  const take = ([file]: File[]) =>
    file &&
    uploadToCard(
      file,
      'image',
      (stored) => setAnswerPicture(question, place, stored, file),
      'Błąd uploadu zdjęcia.',
    );
  // Without a picture in answerImages, place 0 falls back to imageA and a later place to imageB.
  return html`
    ${thumbnail(listOf(question.answerImages)[place] || (place === 0 ? question.imageA : question.imageB))}
    ${answerField(question, place)}
    <span title="Zdjęcie z dysku">${fileButton({ label: '📂', accept: 'image/*', take })}</span>`;
}

function choiceRow(question: Question, place: number) {
  const answers = listOf(question.answers);
  // 65 is the character code of A, so place 0 gives A and place 3 gives D.
  const letter = String.fromCharCode(65 + place);
  // correct may be one index or a list of them: both 1 and [1, 3] mark place 1. When it is
  // undefined, no row is marked.
  const isRight = [question.correct].flat().includes(place);
  // The tick stores a single index, so a question with several right answers is left with just
  // this one. Being a function, the tools are built only when a row needs them.
  const choiceTools = () => html`
    ${answerField(question, place)}
    ${action('✓', () => Object.assign(question, { correct: place }), 'Poprawna')}
    ${rowTools(question, answers, place)}`;
  let content = fact(answerText(answers[place]), isRight ? 'OK' : undefined);
  if (state.editing)
    content = VOTES.includes(textOf(question.type)) ? voteTools(question, place) : choiceTools();
  return html`<div class="row ${isRight ? 'right' : ''}" data-answer=${letter}><b>${letter}</b>${content}</div>`;
}

export function answerRows(question: Question): TemplateResult | typeof nothing {
  if (!hasRows(textOf(question.type))) return nothing;
  const row = isScored(question, state.mode) ? scoredRow : choiceRow;
  // FAST_LIST keeps its entries in fastListItems and not in answers, so it goes past the row
  // builder chosen above.
  const rows =
    question.type === 'FAST_LIST'
      ? itemRows(question)
      : listOf(question.answers).map((_, place) => row(question, place));
  return rows.length > 0 ? html`<div class="rows">${rows}</div>` : nothing;
}

export function addRow(question: Question, type: string): TemplateResult {
  // Adding needs three things at once: editing switched on, a type that has rows, and a type that
  // is not a vote.
  const canAdd = state.editing && hasRows(type) && !VOTES.includes(type);
  const label = question.type === 'FAST_LIST' ? '+ Pozycja' : '+ Odpowiedź';
  return html`
    ${canAdd ? action(label, () => addAnswer(question, state.mode)) : nothing}
    ${isScored(question, state.mode) ? action('Rozdziel punkty', () => splitPoints(question)) : nothing}`;
}
