/*
 * Draws the question on a partner's tablet with the input that fits its type: two people, a list
 * or a number pad. It keeps no state: the typed text and the sent value come in with the input
 * object, and taps go back through its two callbacks. Once an answer has been sent or confirmed,
 * the input is locked and a note is added below.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { partnerOf } from '../../common/answers.ts';
import { KEYS, pressKey } from '../../common/keypad.ts';
import type { AskedQuestion, Player } from '../../common/views.ts';
import { choice, note } from './pieces.ts';

export interface AnswerInput {
  question: AskedQuestion;
  me: Player;
  partnerAnswered: boolean;
  typed: string;
  /**
   * The value this tablet has sent, or undefined if there is none. It lets the choice show at
   * once, before the server confirms it.
   */
  sent: string | number | undefined;
  type(typed: string): void;
  answer(value: string | number): void;
}

/**
 * The check against undefined matters: the first item of a list is sent as 0, which a plain truth
 * test would take for no answer.
 */
const isLocked = ({ me, sent }: AnswerInput) => me.answered || sent !== undefined;

/** Po potwierdzeniu liczy się etykieta z serwera, bo odpowiedź mógł zmienić prowadzący. */
const option = (input: AnswerInput, label: string, value: string | number) => ({
  label,
  chosen: input.me.answered ? input.me.answer === label : input.sent === value,
  off: isLocked(input),
  press: () => input.answer(value),
});

/**
 * The values are relative to the tablet's owner, "me" or "partner", and do not name a role.
 */
function who(input: AnswerInput) {
  const { role, name, partner, partnerName } = input.me;
  return html`
    <div class="choices two">
      ${choice({ ...option(input, 'JA', 'me'), small: name, role })}
      ${choice({ ...option(input, partner, 'partner'), small: partnerName, role: partnerOf(role) })}
    </div>`;
}

/**
 * Sends the position in the list, not the text. More than 6 answers switch the layout, so 7 is the
 * first count with "many".
 */
function list(input: AnswerInput) {
  const options = input.question.opts ?? [];
  return html`
    <div class="choices ${options.length > 6 ? 'many' : ''}">
      ${options.map((label, index) => choice(option(input, label, index)))}
    </div>`;
}

function keypad(input: AnswerInput) {
  const { me, typed, sent, question, type, answer } = input;
  // The confirmed answer comes first, then the sent value, then the text being typed. A confirmed
  // "42 cm" is cut at the space to "42", since the unit is shown beside it.
  const shown = me.answer?.split(' ')[0] ?? sent ?? typed;
  const display = html`<p class="display figure"><span class=${shown ? '' : 'muted'}>${shown || '0'}</span> <small>${question.unit}</small></p>`;
  // After locking only the number remains; the keys and the confirm button are not drawn.
  if (isLocked(input)) return display;
  return html`
    <div class="number">
      ${display}
      <div class="choices keys">${KEYS.map((key) => choice({ label: key, press: () => type(pressKey(typed, key)) }))}</div>
      <button type="button" class="button main" ?disabled=${!typed} @click=${() => answer(typed)}>Zatwierdź</button>
    </div>`;
}

/**
 * Every question type needs an entry here, because answerUI calls the result without checking it.
 */
const INPUTS = { kto: who, wybor: list, liczba: keypad };

export const answerUI = (input: AnswerInput): TemplateResult => html`
  <h1>${input.question.q}</h1>
  ${INPUTS[input.question.type](input)}
  ${isLocked(input) ? note(`✓ Zapisane. ${input.partnerAnswered ? 'Patrz na ekran!' : `Czekamy na ${input.me.partnerName}…`}`) : nothing}`;
