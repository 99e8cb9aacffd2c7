/*
 * Draws the number question as a slider and a text field that mirror each other, and sends the
 * confirmed number. Both inputs go through `put`, which copies the value to the other control and
 * keeps the raw text in the phone's draft, so a redraw shows what was typed. Submitting reads that
 * draft, not the controls. Limits are applied in stages: the upper one while typing, the lower one
 * on leaving the field, and both again before sending.
 */
import { html, type TemplateResult } from 'lit';
import type { QuizQuestion } from '../../common/quiz-file.ts';
import { isOpen, type Phone, type QuizState } from './phone.ts';

export interface Range {
  min: number;
  max: number;
}

const finite = (value: unknown, otherwise: number) => {
  // `Number` turns null and the empty string into 0, which would pass for a real limit, so both
  // are sent to the fallback.
  const number = value === null || value === '' ? Number.NaN : Number(value);
  return Number.isFinite(number) ? number : otherwise;
};

export const estimationRange = ({ min, max }: QuizQuestion): Range => ({
  min: finite(min, 0),
  max: finite(max, 100),
});

/**
 * Long ranges get about 200 steps: 0 to 1000 moves by 5, while 0 to 250 still moves by 1.
 */
const sliderStep = ({ min, max }: Range) =>
  max - min <= 200 ? 1 : Math.max(1, Math.floor((max - min) / 200));

/** Polska klawiatura ma przecinek, a nie kropkę. */
export const readNumber = (text: string): number | undefined => {
  // Only the first comma is replaced: "3,5" becomes 3.5, but "1,2,3" is no number and gives
  // undefined.
  const typed = text.trim().replace(',', '.');
  const number = typed === '' ? Number.NaN : Number(typed);
  return Number.isFinite(number) ? number : undefined;
};

const fields = (event: Event) => {
  const form = (event.target as HTMLInputElement).form as HTMLFormElement;
  // Relies on the slider standing before the number field in the form's markup.
  const [slider, number] = Array.from(form.elements) as [HTMLInputElement, HTMLInputElement];
  return { slider, number };
};

export function estimationInput(question: QuizQuestion, state: QuizState, me: Phone): TemplateResult {
  const range = estimationRange(question);
  const { min, max } = range;
  const { texts } = me.draft;
  // Losowy początek: środek podpowiadałby odpowiedź.
  texts[0] ??= String(Math.round(min + Math.random() * (max - min)));
  // An answer already given wins over the draft, so the controls show what was sent.
  const given = me.answer && 'value' in me.answer ? String(me.answer.value) : undefined;
  const value = given ?? texts[0];
  const open = isOpen(state, me);

  function put(event: Event, next: number | undefined) {
    const { slider, number } = fields(event);
    // The text is rewritten only when it means another number, so "12," stays while the player
    // goes on to type decimals.
    if (next !== undefined && readNumber(number.value) !== next) number.value = String(next);
    if (next !== undefined && event.target !== slider) slider.value = String(next);
    texts[0] = number.value;
  }
  /** Przy pisaniu pilnuje tylko góry: „1” to dopiero początek roku 1984. */
  const typed = (event: Event) => {
    const number = readNumber(fields(event).number.value);
    put(event, number !== undefined && number > max ? max : number);
  };
  // Runs on `change`, when the number is complete, and lifts it to `min` if it is too low. Text
  // that is no number passes through unchanged.
  const left = (event: Event) => {
    const number = readNumber(fields(event).number.value);
    put(event, number !== undefined && number < min ? min : number);
  };
  function confirm(event: Event) {
    event.preventDefault();
    const number = readNumber(texts[0] ?? '');
    // The draft may still hold text that is no number or lies below `min`, and the question may
    // have closed since the last drawing, so everything is checked again here.
    if (isOpen(state, me) && number !== undefined && number >= min && number <= max)
      me.sendAnswer({ value: number });
  }

  return html`
    <form class="answers typed ${open ? '' : 'closed'}" id="answers-grid" novalidate @submit=${confirm}>
      <div class="slide">
        <input type="range" id="estimation-slider" min=${min} max=${max} step=${sliderStep(range)} .value=${value}
          aria-label="Suwak" ?disabled=${!open} @input=${(event: Event) => put(event, Number(fields(event).slider.value))}>
        <span class="muted">${min}</span><span class="muted">${max}</span>
      </div>
      <input class="number figure" id="estimation-number" inputmode=${min < 0 ? 'text' : 'decimal'} autocomplete="off"
        aria-label="Twoja liczba" enterkeyhint="done" .value=${value} ?readonly=${!open} @input=${typed} @change=${left}>
      <button class="button main" id="estimation-submit" ?disabled=${!open}>${me.answer ? 'Wysłano' : 'Potwierdź'}</button>
    </form>`;
}
