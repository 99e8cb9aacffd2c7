/*
 * Holds the tablet's three game views: answering, result and waiting. They are plain functions of
 * the state and keep nothing themselves; taps and renaming go back through callbacks. The question
 * and result views share `buttons`, so the choices keep the same order and markup when the answer
 * is revealed.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { linkButton } from '../../../../ui/web/tablet/team-tablet.ts';
import { POINTS_OK } from '../../common/game.ts';
import { type DekadyMePayload, isFinished, secondsLeft } from '../../common/views.ts';

/**
 * Leaving out `tap` disables all the choices; the result view relies on this.
 */
const buttons = (
  options: readonly string[],
  look: (label: string) => string,
  tap?: (label: string) => void,
) => html`
  <div class="choices">
    ${options.map((label) => html`<button type="button" class="choice ${look(label)}" ?disabled=${!tap} @click=${() => tap?.(label)}>${label}</button>`)}
  </div>`;

function clock(state: DekadyMePayload, serverNow: number) {
  if (state.music) return html`<p class="clock notes">♪ ♫ ♪</p>`;
  // Rounding up means 2.1 seconds left reads as 3, and zero appears only when no time remains. The
  // alarm look starts when 3 is displayed.
  const seconds = Math.ceil(secondsLeft(state, serverNow));
  return html`<p class="clock figure ${seconds <= 3 ? 'alarm' : ''}">${seconds}</p>`;
}

function heading({ phase, music }: DekadyMePayload, choice: string | undefined) {
  // A choice is checked before the closed phase, so a team that answered in time still sees its
  // answer instead of the time-out notice.
  if (choice) return html`<h1>Wybrane: ${choice}</h1>`;
  if (phase === 'closed') return html`<h1 class="alarm">Czas minął</h1>`;
  const line = music
    ? 'Słuchajcie! Możecie odpowiadać już teraz — czas ruszy po muzyce.'
    : 'Jeden dotyk — potem nie można zmienić.';
  return html`<h1>Z której dekady?</h1><p class="note">${line}</p>`;
}

export function questionView(
  state: DekadyMePayload,
  choice: string | undefined,
  serverNow: number,
  tap: (label: string) => void,
): TemplateResult {
  // One choice closes the buttons, even while the question is still running for other teams.
  const open = state.phase === 'question' && !choice;
  return html`
    ${clock(state, serverNow)}
    <div class="heading">${heading(state, choice)}</div>
    ${buttons(state.options, (label) => (label === choice ? 'chosen' : ''), open ? tap : undefined)}
    <p class="note last">${choice ? 'Czekamy na pozostałe drużyny…' : nothing}</p>`;
}

export function revealView({ me, teams, correct, songTitle, options }: DekadyMePayload): TemplateResult {
  // The points come from this team's row in the list; without a matching row the gain is 0.
  const gain = teams.find(({ id }) => id === me?.id)?.gain ?? 0;
  // Without the null check, a null answer would equal a null `correct` and be praised.
  const right = correct !== null && me?.answer === correct;
  // A gain above the normal points means a bonus was added: if `POINTS_OK` is 10, a gain of 11
  // adds the fastest-team note.
  const praise = `✓ Dobrze! +${gain} pkt${gain > POINTS_OK ? ' ⚡ najszybsi!' : ''}`;
  const miss = me?.answer ? '✗ Niestety' : 'Bez odpowiedzi';
  // The correct label is tested first, so a team's own right answer is marked right; only a
  // differing answer is marked wrong, and other labels stay plain.
  const look = (label: string) => (label === correct ? 'right' : label === me?.answer ? 'wrong' : '');
  return html`
    <p class="verdict ${right ? 'ok' : 'alarm'}">${right ? praise : miss}</p>
    <p ?hidden=${!correct}>Prawidłowo: <b>${correct}</b>${songTitle ? ` · ${songTitle}` : nothing}</p>
    ${buttons(options, look)}`;
}

/**
 * Serves both before a game and after it, with the rename link in either case.
 */
export const waitingView = (state: DekadyMePayload, rename: () => void): TemplateResult => html`
  <div class="record"></div>
  ${
    isFinished(state)
      ? html`<h1>🏆 Koniec gry</h1><p>Wasz wynik: <b class="verdict wait">${state.me?.score} pkt</b></p>`
      : html`<h1>Gotowi!</h1><p class="note">Gdy zagra muzyka, pojawią się tu przyciski z dekadami.</p>`
  }
  ${linkButton('Zmień nazwę', rename)}`;
