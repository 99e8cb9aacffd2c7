/*
 * Draws the podium and starts its fanfares, confetti and score count-up as places are uncovered.
 * Drawing and celebrating both take their step from stepOf, which weighs the incoming command
 * against the module-level currentPodiumStep. Of the two, only celebrate stores a new step, and
 * follow returns it to 0 once a state neither shows the podium nor briefly covers it. Players get
 * three columns, teams get two cards, and a draw between teams has its own layout.
 */
import './podium.css';
import { html, nothing, svg } from 'lit';
import { isDraw, sharedPlaces } from '../../../../../core/common/places.ts';
import { tiedWords } from '../../../../../ui/common/tied-words.ts';
import { withIcons } from '../../../../../ui/web/icons/with-icons.ts';
import { rightAnswers } from '../../../common/figures.ts';
import type { LeaderboardEntry, PodiumTeamEntry } from '../../../common/state.ts';
import type { Scene, Tv, TvState } from '../scene.ts';
import { podiumCountUp, showConfetti, startPodiumCanvasConfetti } from './celebration.ts';
import { nextStep, type PodiumStep } from './podium-steps.ts';
import { coversResults } from './showing.ts';
import { wholeScore } from './team-scores.ts';

/** Stopnie odsłaniają się od trzeciego; przy remisie stoi na nich ta sama liczba. */
type Stand = 1 | 2 | 3;

/** Dłuższego ranking nie przysyła, więc równych może być więcej. */
const FULL_RANKING = 10;

/** Krok, który sala już świętowała. */
let currentPodiumStep: PodiumStep = 0;

/**
 * Reads the remembered step without changing it, so a redraw gives the same picture: once
 * celebrate has stored 2, asking for 2 gives 2 again.
 */
const stepOf = ({ podiumStep, teamBattleMode }: TvState) =>
  nextStep(podiumStep, currentPodiumStep, !!teamBattleMode);

export const podiumScene: Scene = {
  name: 'podium',
  follow(state) {
    // The step survives a covering state such as INTRO, so returning to a podium at step 1 finds
    // nothing new and repeats no fanfare. Any other state clears it, and the next podium
    // celebrates afresh.
    if (state.type !== 'PODIUM' && !coversResults(state)) currentPodiumStep = 0;
  },
  fits: ({ type }) => type === 'PODIUM',
  view: podium,
  enter(state, tv, before) {
    if (before?.type !== 'PODIUM') tv.sound.stopAllAudio();
    tv.sound.playPodiumMusic();
    celebrate(state, tv);
  },
  update: celebrate,
};

function celebrate(state: TvState, tv: Tv): void {
  const step = stepOf(state);
  if (step === currentPodiumStep) return;
  // Stored before the return for step 0, so going back to the bare title lets later steps
  // celebrate again.
  currentPodiumStep = step;
  if (step === 0) return;
  tv.sound.playSFX(`win_${step}`);
  showConfetti(step);
  if (step === 1) startPodiumCanvasConfetti();
  // The score is looked up in the page by stand number, so the step must be drawn before this
  // runs. A column without a winner has no .score, and the lookup gives null.
  podiumCountUp(document.querySelector(`.podium [data-stand="${step}"] .score`));
}

function podium(state: TvState) {
  const step = stepOf(state);
  const winners = state.winners ?? [];
  return html`
    <section class="scene podium" id="podium" data-step=${step}>
      <header>
        <img class="logo" src="/img/logo_tramvela.png" alt="">
        <h1>${withIcons('🏆 PODIUM')}</h1>
      </header>
      ${step > 0 && !state.teamBattleMode ? equals(state, step) : nothing}
      ${state.teamBattleMode ? teamCards(winners as PodiumTeamEntry[], step) : columns(winners as LeaderboardEntry[], step)}
    </section>`;
}

/** Równych, którzy nie zmieścili się na podium, sala widzi razem ze zwycięzcą. */
function equals({ winners = [], leaderboard = [] }: TvState, step: PodiumStep) {
  // Only a tie with the last winner matters here: with winners at 300, 200 and 200, a fourth
  // player at 200 is named. Non-breaking spaces keep a nick whole when the line wraps.
  const last = winners[winners.length - 1]?.score;
  const nicks = leaderboard
    .slice(winners.length)
    .filter(({ score }) => score === last)
    .map(({ nick }) => nick.replaceAll(' ', '\u00a0'));
  if (nicks.length === 0) return nothing;
  // Three winners and seven equals fill all ten ranking entries, so more equals may have been cut
  // off and the text says so; with six the list is complete.
  const more = winners.length + nicks.length === FULL_RANKING ? ' m.in.' : '';
  return html`<p class="equals ${step === 1 ? 'shown' : ''}">${last} pkt mają też${more}: <b>${nicks.join(', ')}</b></p>`;
}

/** Światło stoi na nowym miejscu i czeka już na następnym. */
const light = (stand: Stand, step: PodiumStep) =>
  step === 0 ? '' : stand === step ? 'shows now' : stand > step ? 'shows' : stand === step - 1 ? 'next' : '';

function columns(winners: readonly LeaderboardEntry[], step: PodiumStep) {
  // The number and the crown follow the shared place, but the light follows the stand, so tied
  // winners are still uncovered one by one.
  const places = sharedPlaces(winners, ({ score }) => score);
  return html`
    <ol class="columns">
      ${([2, 1, 3] as const).map((stand) => column(stand, places[stand - 1] ?? stand, winners[stand - 1], step))}
    </ol>`;
}

const column = (stand: Stand, place: number, winner: LeaderboardEntry | undefined, step: PodiumStep) => html`
  <li class="place-${place} ${light(stand, step)}" data-stand=${stand}>
    <div class="beam"></div>
    <div class="column">
      <p class="nick ${nickSize(winner?.nick)}">${place === 1 ? crown : nothing}<span>${winner?.nick || '-'}</span></p>
      <div class="bar">
        <b class="figure">${place}</b>
        ${winner ? points(winner) : nothing}
      </div>
    </div>
  </li>`;

const points = (winner: LeaderboardEntry) => html`
  <p class="score figure">${winner.score ?? 0}<small>${rightAnswers(winner)}</small></p>`;

const nickSize = (nick = '') => (nick.length > 20 ? 'longer' : nick.length > 11 ? 'long' : '');

/** Przy remisie obie karty wchodzą razem: pierwsza sama wyglądałaby na przegraną. */
function teamCards(winners: readonly PodiumTeamEntry[], step: PodiumStep) {
  // Scores are rounded before they are compared: 100.4 and 99.6 both show as 100, so they count as
  // a draw and not as a win with equal numbers.
  if (isDraw(sharedPlaces(winners, ({ score }) => wholeScore(score)))) {
    const shows = step === 0 ? '' : 'shows now';
    return html`
      <ol class="cards draw">
        ${winners.map((team, index) => teamCard('REMIS', `place-1 ${shows}`, index + 1, team, winners))}
      </ol>`;
  }
  return html`
    <ol class="cards">
      ${teamCard('🥇 1. MIEJSCE', `place-1 ${light(1, step)}`, 1, winners[0])}
      ${teamCard('🥈 2. MIEJSCE', `place-2 ${light(2, step)}`, 2, winners[1])}
    </ol>`;
}

/** Równi mają jedno pismo, a w nim mieści się najdłuższe słowo i cała nazwa. */
function teamCard(
  title: string,
  look: string,
  stand: number,
  team: PodiumTeamEntry | undefined,
  equals: readonly (PodiumTeamEntry | undefined)[] = [team],
) {
  const score = `${wholeScore(team?.score)} pkt`;
  const names = equals.map((each) => tiedWords(each?.name));
  const longest = (texts: string[]) => Math.max(...texts.map(({ length }) => length));
  // The longest word limits the width, while a whole name wraps and fills an area, so its length
  // goes in as a square root: 25 characters give 5.
  const size = `--word: ${longest(names.flatMap((name) => name.split(' ')))}; --name: ${Math.sqrt(longest(names))}`;
  return html`
  <li class=${look} data-stand=${stand}>
    <h2>${withIcons(title)}</h2>
    <p class="nick" style=${size}>${tiedWords(team?.name) || '-'}</p>
    <p class="score figure" style="--letters: ${score.length}">${score}</p>
  </li>`;
}

const crown = html`
  <svg class="crown" viewBox="0 0 120 84" aria-hidden="true">
    ${svg`<path d="M20 62 10 24l27 17L60 10l23 31 27-17-10 38zm0 7h80v11H20z"></path>`}
    ${[10, 60, 110].map((x) => svg`<circle cx=${x} cy=${x === 60 ? 10 : 24} r="8"></circle>`)}
  </svg>`;
