import { html, noChange, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { withComma } from '../../../../../core/common/polish.ts';
import { readNumber } from '../../../../../core/common/read.ts';
import { fieldValue } from '../../../../../ui/web/dom.ts';
import { estimationRange, type Range } from '../../../common/estimation-axis.ts';
import type { QuizQuestion } from '../../../common/quiz-file.ts';
import { isOpen, type Phone, type QuizState } from '../phone.ts';

const sliderStep = ({ min, max }: Range) =>
  max - min <= 200 ? 1 : Math.max(1, Math.floor((max - min) / 200));

/** Polska klawiatura ma przecinek, a nie kropkę. */
const typedNumber = (text: string) => readNumber(text.replace(',', '.'));

/** Enter tylko chowa klawiaturę: liczbę zatwierdza przycisk. */
function leaveOnEnter({ key, target }: KeyboardEvent) {
  if (key === 'Enter') (target as HTMLElement).blur();
}

export function estimationInput(question: QuizQuestion, state: QuizState, me: Phone): TemplateResult {
  const range = estimationRange(question);
  const { min, max } = range;
  const { texts } = me.draft;
  // Losowy początek: środek podpowiadałby odpowiedź.
  texts[0] ??= withComma(Math.round(min + Math.random() * (max - min)));
  const text = me.answer && 'value' in me.answer ? withComma(me.answer.value) : texts[0];
  const value = typedNumber(text);
  const open = isOpen(state, me);

  /** Tekst w granicach zostaje, jak go wpisano: „12,” nie gubi przecinka. */
  function put(typed: string, lowest: number, highest: number) {
    const number = typedNumber(typed);
    const fits = number === undefined || (number >= lowest && number <= highest);
    texts[0] = fits ? typed : withComma(number < lowest ? lowest : highest);
    me.redraw();
  }
  /** Dalsze cyfry oddalają liczbę od zera, więc „1” to dopiero początek roku 1984. */
  const typing = (event: Event) => put(fieldValue(event), Math.min(min, 0), Math.max(max, 0));
  /** Pole, które znika gościowi spod palców, zgłasza zmianę w środku rysowania, a drugie naraz kończy się błędem. */
  function settled(event: Event) {
    const typed = fieldValue(event);
    queueMicrotask(() => put(typed, min, max));
  }

  function confirm() {
    if (value === undefined) return;
    // iPhone nie zabiera polu kursora, gdy palec trafia w przycisk.
    if (value < min || value > max) put(text, min, max);
    else me.sendAnswer({ value });
  }

  return html`
    <div class="answers typed ${open ? '' : 'closed'}" id="answers-grid">
      <div class="slide">
        <input type="range" id="estimation-slider" min=${min} max=${max} step=${sliderStep(range)}
          .value=${value ?? noChange} aria-label="Suwak" ?disabled=${!open} @input=${settled}>
        <span class="muted">${withComma(min)}</span><span class="muted">${withComma(max)}</span>
      </div>
      <input class="number figure" id="estimation-number" inputmode=${min < 0 ? 'text' : 'decimal'} autocomplete="off"
        aria-label="Twoja liczba" enterkeyhint="done" .value=${live(text)} ?readonly=${!open}
        @input=${typing} @change=${settled} @keydown=${leaveOnEnter}>
      <button class="button main" id="estimation-submit" ?disabled=${!open} @click=${confirm}
        >${me.answer ? 'Wysłano' : 'Potwierdź'}</button>
    </div>`;
}
