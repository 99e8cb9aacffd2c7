/*
 * Counts down the seconds of a question and keeps the clock sound going. The countdown is synced
 * from the state before drawing, the badge reads it while drawing, and an interval then asks for a
 * redraw whenever the visible second changes. Badge and sound are decided separately, since party
 * mode may tick without showing a badge.
 */
import { html, nothing } from 'lit';
import { createCountdown } from '../../../../../ui/web/countdown.ts';
import { showsResults } from '../../../common/state.ts';
import type { Tv, TvState } from '../scene.ts';
import { inPlayoff, type Moment, questionKey } from './moment.ts';

/** Odznaka z sekundami i tykanie pod pytaniem. */

const TICK_MS = 50;
const HURRY_SECONDS = 5;
const countdown = createCountdown();
/**
 * Rounded up, so 0.2 seconds left still shows 1 and zero appears only when the time is really
 * over.
 */
const secondsLeft = () => Math.ceil(countdown.left());

function badgeRuns(state: TvState): boolean {
  const question = state.activeQuestion;
  if (!question || state.type !== 'GAME' || inPlayoff(state) || showsResults(state)) return false;
  if (question.type === 'SHIPS' || (question.type === 'LETTER' && !state.letterGame?.gameStarted))
    return false;
  // Missing times turn into NaN, which fails the comparison, so a state without them shows no
  // badge.
  return !state.quizOptions?.disableTimePoints && Number(state.timeLeft) > 0 && Number(state.duration) > 0;
}

const PARTY_TICKS = ['QUIZ', 'OPEN', 'LETTER', 'ESTIMATION'];
/** Party Quiz nie odlicza, ale też gra z tykaniem w tle. */
const partyTicks = (state: TvState) =>
  state.type === 'GAME' && !showsResults(state) && PARTY_TICKS.includes(state.activeQuestion?.type ?? '');

/** Przed rysowaniem, żeby odznaka od razu pokazała właściwą sekundę. */
export function syncCountdown(state: TvState): void {
  // The start time is part of the key, so the same question asked again is a different countdown.
  if (badgeRuns(state))
    countdown.sync(`${questionKey(state)} ${state.questionStartTime}`, Number(state.timeLeft));
}

export function timerBadge({ state }: Moment) {
  if (!badgeRuns(state)) return nothing;
  const seconds = secondsLeft();
  const hurry = seconds <= HURRY_SECONDS;
  // The part of the time still left: 5 seconds out of 20 gives 0.25.
  const share = seconds / Number(state.duration);
  return html`
    <div id="timer-badge" class="timer figure ${hurry ? 'hurry' : ''} ${hurry && seconds ? 'timer-urgent' : ''}"
      style="--left: ${share}">
      <span id="time-left" class="${hurry ? 'warning' : ''} ${seconds > 99 ? 'long' : ''}">${seconds}</span>
    </div>`;
}

/**
 * The one running interval; runTimer clears it before starting another, so two never tick
 * together.
 */
let ticking: ReturnType<typeof setInterval> | undefined;

export function stopTimer(tv: Tv): void {
  clearInterval(ticking);
  tv.sound.stopClock();
}

/** Zegar zaczyna tykać, gdy skończy się efekt otwarcia; pytanie z własnym dźwiękiem nie tyka. */
export function runTimer(state: TvState, tv: Tv): void {
  clearInterval(ticking);
  const badge = badgeRuns(state);
  const clock = !state.activeQuestion?.audio && (badge || (tv.party && partyTicks(state)));
  if (!clock) tv.sound.stopClock();
  if (!badge && !clock) return;
  // Remembers the second last drawn. The check runs every 50 ms, but the screen is redrawn only
  // when this number changes.
  let drawn = secondsLeft();
  const tick = () => {
    const seconds = secondsLeft();
    if (badge && seconds !== drawn) {
      drawn = seconds;
      tv.redraw();
    }
    // At zero the badge's interval ends itself after the last redraw. Until then the clock waits
    // for any sound effect to finish.
    if (badge && seconds === 0) clearInterval(ticking);
    else if (clock && !tv.sound.playingSFX) tv.sound.playClock();
  };
  ticking = setInterval(tick, TICK_MS);
}
