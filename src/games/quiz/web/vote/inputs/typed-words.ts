/*
 * Draws the forms for questions answered by typing: one free text field, or one field for each
 * letter the phone holds. Both forms share `wordField` and `submitWords`. A keystroke lands in
 * `me.draft.texts` and asks for a redraw, which feeds the value back into the field. Submitting
 * reads the fields themselves, checks the words, and either passes them to `me.sendAnswer` or
 * leaves a message in `me.notice`.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { ref } from 'lit/directives/ref.js';
import { ProfanityFilter } from '../../../../../ui/common/profanity.ts';
import { fieldValue } from '../../../../../ui/web/dom.ts';
import type { QuizQuestion } from '../../../common/quiz-file.ts';
import { isOpen, type Phone, type QuizState } from '../phone.ts';
import { guardWords } from './guard-words.ts';
import { letterWordsProblem, letterWordValidationError } from './letter-words.ts';

const FORBIDDEN = '⚠️ Odpowiedź zawiera nieodpowiednie słowa. Zmień odpowiedź.';
const guardAnswer = guardWords('Niedozwolone słowo');

const inputsOf = (form: HTMLFormElement) => Array.from(form.querySelectorAll('input'));

/**
 * Fields are read in document order, so a word's position matches the index used in `me.letters`
 * and `me.draft.texts`. One blank field is enough to stop the whole submission, without any
 * message. `isOpen` is asked again here because the state may have changed since the form was
 * drawn.
 */
function submitWords(event: Event, state: QuizState, me: Phone) {
  event.preventDefault();
  const inputs = inputsOf(event.currentTarget as HTMLFormElement);
  const words = inputs.map((input) => input.value.trim());
  if (!isOpen(state, me) || !words.every(Boolean)) return;
  const problem = letterWordsProblem(words, me.letters);
  if (problem) {
    navigator.vibrate?.([200, 100, 200]);
    me.notice = problem;
  } else if (words.some(ProfanityFilter.containsProfanity)) {
    // Empty strings rather than an empty array: `??` in `wordField` accepts '' as a value, so the
    // field really goes blank instead of falling back to the prefilled letter.
    me.draft.texts = words.map(() => '');
    inputs[0]?.focus();
    me.notice = FORBIDDEN;
  } else {
    const [word = ''] = words;
    // Two words travel as an array, a single one as a bare string: ['kot'] is sent as 'kot'.
    // `givenWords` turns both shapes back into a list.
    me.sendAnswer({ text: words.length > 1 ? words : word });
  }
  me.redraw();
}

const givenWords = ({ answer }: Phone): string[] =>
  answer && 'text' in answer ? (Array.isArray(answer.text) ? answer.text : [answer.text]) : [];

interface WordField {
  id: string;
  index: number;
  start?: string;
  placeholder: string;
  caption?: string;
  letter?: string;
}

function wordField(
  { id, index, start = '', placeholder, caption, letter }: WordField,
  me: Phone,
  open: boolean,
) {
  // A sent answer wins over the draft, and the draft over the prefilled start. An emptied field
  // stays empty, since '' is not nullish.
  const value = givenWords(me)[index] ?? me.draft.texts[index] ?? start;
  const error = letter === undefined ? undefined : letterWordValidationError(value, letter);
  function typed(event: Event) {
    me.draft.texts[index] = fieldValue(event);
    me.redraw();
  }
  /** Enter w pierwszym z dwóch pól przechodzi do drugiego. */
  function next(event: KeyboardEvent) {
    const inputs = inputsOf((event.target as HTMLInputElement).form as HTMLFormElement);
    // In the last field there is no following input, so Enter keeps its default action and submits
    // the form.
    const following = inputs[index + 1];
    if (event.key !== 'Enter' || !following) return;
    event.preventDefault();
    following.focus();
  }
  // `live` compares with what the field holds now, not with the last rendered value, so text
  // changed directly in the DOM is still brought in line with `value`.
  return html`
    <label class="field">
      ${caption ?? nothing}
      <input id=${id} ${ref(guardAnswer)} maxlength="80" placeholder=${placeholder} autocomplete="off" autocorrect="off"
        spellcheck="false" enterkeyhint="send" aria-invalid=${error === 'charset' || error === 'prefix'}
        .value=${live(value)} ?readonly=${!open} @input=${typed} @keydown=${next}>
      <small class="blocked alarm"></small>
    </label>`;
}

export function openInput(_question: QuizQuestion, state: QuizState, me: Phone): TemplateResult {
  const open = isOpen(state, me);
  return html`
    <form class="answers typed ${open ? '' : 'closed'}" id="answers-grid" novalidate
      @submit=${(event: Event) => submitWords(event, state, me)}>
      ${wordField({ id: 'open-answer-input', index: 0, placeholder: 'Wpisz tekst' }, me, open)}
      <button class="button main" id="open-submit" ?disabled=${!open}>${me.answer ? 'Wysłano' : 'Wyślij'}</button>
    </form>`;
}

const lookAtScreen = html`<p class="state">Patrz na ekran!</p>`;

const waitForLetters = html`
  <div class="state">
    <h2>🔤 Oczekiwanie na litery...</h2>
    <p class="muted">Za chwilę otrzymasz literę(y), na którą(e) musisz wpisać wyraz</p>
  </div>`;

/** Kursor staje za literą, która już jest w polu. */
const focusFirst = (form?: Element) => {
  // The ref on the form runs before its fields are rendered, hence the wait for a frame. Keeping
  // this function at module level matters too: a new closure on each draw would make `ref` call it
  // again and throw the caret to the end while the guest types.
  requestAnimationFrame(() => {
    const input = form?.querySelector('input');
    if (!input || input.readOnly) return;
    input.focus();
    input.setSelectionRange(input.value.length, input.value.length);
  });
};

export function letterInput(_question: QuizQuestion, state: QuizState, me: Phone): TemplateResult {
  const { letters } = me;
  if (!state.letterGame) return lookAtScreen;
  if (letters.length === 0) return waitForLetters;
  const open = isOpen(state, me);
  const two = letters.length > 1;
  return html`
    <form class="answers typed ${open ? '' : 'closed'}" id="answers-grid" novalidate ${ref(focusFirst)}
      @submit=${(event: Event) => submitWords(event, state, me)}>
      ${letters.map((letter, index) =>
        wordField(
          {
            id: `letter-answer-input-${index + 1}`,
            index,
            letter,
            start: letter.toUpperCase(),
            placeholder: 'Dokończ wyraz…',
            caption: two ? ['Pierwszy wyraz', 'Drugi wyraz'][index] : undefined,
          },
          me,
          open,
        ),
      )}
      <p class="hint">${
        two
          ? 'W każdym polu pierwsza litera jest już wpisana — możesz ją zmienić lub usunąć.'
          : 'Pierwsza litera jest już w polu — dopisz resztę słowa. Możesz ją usunąć lub zmienić (mała / duża).'
      }</p>
      <button class="button main" id="letter-submit" ?disabled=${!open}>${me.answer ? 'Wysłano' : 'Wyślij'}</button>
    </form>`;
}
