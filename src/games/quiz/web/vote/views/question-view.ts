/*
 * Draws the question screen and supplies the head and the elimination veil that the results screen
 * uses too. The answering controls come from phoneKind, chosen by the question, so this code
 * handles the parts around them: player line, clock, heading, picture and a status note. The note
 * depends on whether an answer exists and whether it is still waiting for the connection.
 */
import { html, nothing } from 'lit';
import type { QuizQuestion } from '../../../common/quiz-file.ts';
import { phoneKind } from '../kinds.ts';
import { ownPoints, type Phone, type PhoneView, type QuizState } from '../phone.ts';
import { heroPicture, questionPicture } from '../pictures.ts';
import { questionHeading } from './question-text.ts';

/**
 * The ring's fraction runs from 1 down to 0 and reaches 0 at one second left: with 30 seconds, 30
 * gives 29/29, 15 gives 14/29 and 1 gives 0. The inner maximum avoids dividing by zero when the
 * duration is 1.
 */
const clock = (left: number, duration = 30) => html`
  <div class="clock ${left <= 5 ? 'hurry' : ''}" id="timer-badge">
    <div class="timer" style="--left: ${Math.min(1, Math.max(0, left - 1) / Math.max(1, duration - 1))}"></div>
    <b class="figure" aria-label="Zostało sekund">${left}</b>
  </div>`;

export const playerLine = (me: Phone) => html`
  <header class="top"><b>${me.playerNick}</b><span class="kicker">${ownPoints(me)}</span></header>`;

/** Nazwisko i punkty, zegar, pytanie, obrazek: to samo nad odpowiedziami i nad wynikami. */
export function questionHead(question: QuizQuestion, state: QuizState, me: Phone) {
  const picture = question.type === 'HOT_OR_NOT' ? '' : questionPicture(question, state);
  return html`
    ${playerLine(me)}
    ${me.timeLeft === undefined ? nothing : clock(me.timeLeft, state.duration)}
    ${questionHeading(question.question || phoneKind(question).prompt || 'Pytanie...')}
    ${picture ? heroPicture(picture) : nothing}`;
}

/** Sieć mogła zniknąć jeszcze przed dotknięciem; po powrocie odpowiedź i tak idzie drugi raz. */
const isHeld = (me: Phone) => Boolean(me.answer) && (me.lost || me.answerWaits());

/**
 * The guest's own answer comes first, so its message stays even after the correct answer is shown
 * or time runs out. An undefined timeLeft means there is no clock, and then nothing is said about
 * time.
 */
function note(state: QuizState, me: Phone): string {
  if (me.answer) {
    return isHeld(me)
      ? 'Odpowiedź zapisana. Wyślę ją, gdy wróci połączenie.'
      : 'Odpowiedź wysłana. Patrz na ekran!';
  }
  if (state.showCorrect) return 'Patrz na ekran!';
  return me.timeLeft === 0 ? 'Czas minął. Patrz na ekran!' : '';
}

export const eliminated = html`
  <div class="veil" id="eliminated-overlay">
    <div class="card">
      <h2>💀 Jesteś wyeliminowany</h2>
      <p>Odpadasz do końca tego quizu.<br>Kibicuj dalej!</p>
    </div>
  </div>`;

export const questionView: PhoneView = {
  id: 'voting-screen',
  // This check is what lets draw treat activeQuestion as present.
  fits: ({ type, activeQuestion }) => type === 'GAME' && Boolean(activeQuestion),
  draw(state, me) {
    const question = state.activeQuestion as QuizQuestion;
    return html`
      ${questionHead(question, state, me)}
      ${phoneKind(question).input(question, state, me)}
      <p class="note ${isHeld(me) ? 'held' : ''}" role="status">${note(state, me)}</p>
      ${me.playerEliminated ? eliminated : nothing}`;
  },
};
