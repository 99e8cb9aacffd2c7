/*
 * Shows the tournament on the quiz TV and gives it sound. `enter` and `update` both lead to
 * `follow`, which compares the present moment with the last one that sounded and switches music,
 * effect and clock when they differ. That last moment and the clock timer live in module
 * variables, so `leave` clears them for the next visit.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { WYBORCZY_MUSIC } from '../../../../ui/common/question-cards.ts';
import { isQuestionScene } from '../../../quiz/common/state.ts';
import type { Scene, Tv, TvState } from '../../../quiz/web/screen/scene.ts';
import { type HncPhase, type HncState, roundName } from '../../common/hnc.ts';
import { celebrate, type TvWording, tournamentView, watchCoin } from './tv-views.ts';

const CLOCK_AFTER_MS = 1200;
const EFFECTS: Partial<Record<HncPhase, string>> = {
  voting: 'question_open',
  match_result: 'stats_show',
  round_complete: 'correct_answer',
  champion: 'win_1',
};

const WORDS: TvWording = {
  roundTitle: roundName,
  preparing: 'Przygotowanie: ',
  roundEnd: ({ completedRoundName, matchName }) => html`
    <p>${completedRoundName ? `Koniec: ${completedRoundName}` : 'KONIEC'}</p>
    <h2>${matchName}</h2>
    <p class="muted">Następna runda</p>`,
  tie: html`<h3>REMIS</h3>`,
};

let coin: () => TemplateResult | typeof nothing = () => nothing;
let sounded = '';
let clockStart: number | undefined;

function silence({ sound }: Tv) {
  clearTimeout(clockStart);
  sound.stopClock();
  sound.stopBackground();
}

/** Stany przychodzą co sekundę, a każda chwila turnieju brzmi raz. */
function follow({ hncState, activeQuestion }: TvState, tv: Tv) {
  const { phase, currentRound, currentMatch } = hncState as HncState;
  // Time left and the vote count are not part of this key, so a tick from 20 to 19 seconds keeps
  // it equal and restarts nothing.
  const moment = `${activeQuestion?.id} ${phase} ${currentRound} ${currentMatch}`;
  celebrate(phase === 'champion');
  if (moment === sounded) return;
  sounded = moment;
  // Comes before the new sounds, because a clock still waiting out its 1200 ms would otherwise
  // start in the next phase when voting ends early.
  silence(tv);
  const effect = EFFECTS[phase];
  if (effect) tv.sound.playSFX(effect);
  if (phase !== 'voting') return;
  tv.sound.playBackground(activeQuestion?.bgMusic || WYBORCZY_MUSIC);
  clockStart = window.setTimeout(tv.sound.playClock, CLOCK_AFTER_MS);
}

export const hncScene: Scene = {
  name: 'hnc',
  start(tv) {
    coin = watchCoin(tv.connection, tv.redraw);
    tv.connection.on('hnc_state', (hncState) => tv.state.hncState && tv.amend({ hncState }));
  },
  fits: ({ type, hncState }) => isQuestionScene(type) && Boolean(hncState),
  view: ({ hncState }) => html`${tournamentView(hncState as HncState, WORDS)}${coin()}`,
  enter(state, tv) {
    tv.sound.stopAllAudio();
    tv.sound.stopShipsBG();
    follow(state, tv);
  },
  update: follow,
  leave(tv) {
    // Without this, coming back at the same moment would count as already played and stay silent.
    sounded = '';
    silence(tv);
    celebrate(false);
  },
};
