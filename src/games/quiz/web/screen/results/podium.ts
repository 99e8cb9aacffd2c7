import './podium.css';
import { html, nothing, svg } from 'lit';
import { withIcons } from '../../../../../ui/web/icons/with-icons.ts';
import { rightAnswers } from '../../../common/figures.ts';
import type { LeaderboardEntry, PodiumTeamEntry } from '../../../common/state.ts';
import type { Scene, Tv, TvState } from '../scene.ts';
import { podiumCountUp, showConfetti, startPodiumCanvasConfetti } from './celebration.ts';
import { nextStep, type PodiumStep } from './podium-steps.ts';
import { coversResults } from './showing.ts';
import { wholeScore } from './team-scores.ts';

type Place = 1 | 2 | 3;

/** Krok, który sala już świętowała. */
let currentPodiumStep: PodiumStep = 0;

const stepOf = ({ podiumStep, teamBattleMode }: TvState) =>
  nextStep(podiumStep, currentPodiumStep, !!teamBattleMode);

export const podiumScene: Scene = {
  name: 'podium',
  follow(state) {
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
  currentPodiumStep = step;
  if (step === 0) return;
  tv.sound.playSFX(`win_${step}`);
  showConfetti(step);
  if (step === 1) startPodiumCanvasConfetti();
  podiumCountUp(document.querySelector(`.podium .place-${step} .score`));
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
      ${state.teamBattleMode ? teamCards(winners as PodiumTeamEntry[], step) : columns(winners as LeaderboardEntry[], step)}
    </section>`;
}

/** Światło stoi na nowym miejscu i czeka już na następnym. */
const light = (place: Place, step: PodiumStep) =>
  step === 0 ? '' : place === step ? 'shows now' : place > step ? 'shows' : place === step - 1 ? 'next' : '';

const columns = (winners: readonly LeaderboardEntry[], step: PodiumStep) => html`
  <ol class="columns">
    ${([2, 1, 3] as const).map((place) => column(place, winners[place - 1], step))}
  </ol>`;

const column = (place: Place, winner: LeaderboardEntry | undefined, step: PodiumStep) => html`
  <li class="place-${place} ${light(place, step)}">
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

const teamCards = (winners: readonly PodiumTeamEntry[], step: PodiumStep) => html`
  <ol class="cards">
    ${teamCard('🥈 2. MIEJSCE', 2, winners[1], step)}
    ${teamCard('🥇 1. MIEJSCE', 1, winners[0], step)}
  </ol>`;

const teamCard = (title: string, place: Place, team: PodiumTeamEntry | undefined, step: PodiumStep) => html`
  <li class="place-${place} ${light(place, step)}">
    <h2>${withIcons(title)}</h2>
    <p class="nick ${nickSize(team?.name)}">${team?.name || '-'}</p>
    <p class="score figure">${wholeScore(team?.score)} pkt</p>
  </li>`;

const crown = html`
  <svg class="crown" viewBox="0 0 120 84" aria-hidden="true">
    ${svg`<path d="M20 62 10 24l27 17L60 10l23 31 27-17-10 38zm0 7h80v11H20z"></path>`}
    ${[10, 60, 110].map((x) => svg`<circle cx=${x} cy=${x === 60 ? 10 : 24} r="8"></circle>`)}
  </svg>`;
