/*
 * Runs the question screen, from incoming state to markup, sounds and timer. Each state first
 * passes through follow, which refreshes the module's variables, and view then builds a moment
 * from them and lets the chosen panel draw the answers. After entering or updating, settle records
 * the question as seen and starts its sounds and ticking. Player counts and votes may also arrive
 * between states and cause a redraw by themselves.
 */
import { isQuestionScene, showsResults } from '../../../common/state.ts';
import './question.css';
import { html, nothing } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import type { AnswerStats } from '../../../common/state.ts';
import type { Scene, Tv, TvState } from '../scene.ts';
import { battleBar } from './battle-bar.ts';
import { questionHeader } from './header.ts';
import { heroImage, heroSource } from './hero.ts';
import { inPlayoff, isVote, type Moment, questionKey } from './moment.ts';
import { panelFor, startPanels } from './panels.ts';
import { playQuestionSounds } from './sounds.ts';
import { runTimer, stopTimer, syncCountdown } from './timer.ts';

/** Ostatnie pytanie, które sala widziała; ranking po drodze go nie zmienia. */
let seen: string | undefined;
/** Pytanie, które weszło na ekran i nie zeszło. */
let entered: { key: string; entrance: boolean } | undefined;
/**
 * Keeps the last known count, because a state may come without one.
 */
let players: number | undefined;
/** Głosy z ostatniej chwili, szybsze niż cały stan. */
let freshStats: AnswerStats | undefined;
/**
 * Guards the vote listener, so stats arriving when the question is not a vote are ignored.
 */
let voting = false;

function momentOf(state: TvState, tv: Tv): Moment {
  const key = questionKey(state);
  const results = showsResults(state);
  // Decided once per question and then kept. Settle sets seen to this key, so working it out again
  // on the next redraw would drop the entrance classes halfway through the animation.
  if (entered?.key !== key) entered = { key, entrance: !!state.activeQuestion && key !== seen && !results };
  return {
    state,
    question: state.activeQuestion ?? undefined,
    party: tv.party,
    results,
    entrance: entered.entrance,
  };
}

export const questionScene: Scene = {
  name: 'question',
  start(tv) {
    const { connection, redraw } = tv;
    startPanels(tv);
    connection.on('users_count', (count) => {
      players = count;
      redraw();
    });
    connection.on('stats_update', (stats) => {
      if (!voting) return;
      freshStats = stats;
      redraw();
    });
  },
  follow(state) {
    players = state.playersCount ?? players;
    // A full state replaces the quick votes. Left in place, they would go on covering the stats
    // that came with it.
    freshStats = undefined;
    voting = isVote(state.activeQuestion ?? undefined);
    syncCountdown(state);
    // Pytanie, które wraca po cudzej planszy, wchodzi od nowa.
    if (state.activeQuestion ? questionKey(state) !== seen : state.scene === 'party') seen = undefined;
  },
  fits: ({ type }) => isQuestionScene(type),
  // A new key makes Lit build the whole section anew instead of patching the old question's
  // elements.
  view: (state, tv) => html`${keyed(questionKey(state), questionView(momentOf(state, tv)))}`,
  enter: settle,
  update: settle,
  leave(tv) {
    // Coming back to the screen decides the entrance again.
    entered = undefined;
    stopTimer(tv);
  },
};

function settle(state: TvState, tv: Tv, before: TvState | undefined): void {
  const key = questionKey(state);
  // Must be read before seen is overwritten on the next line, or no question would ever count as
  // new.
  const isNew = key !== seen;
  seen = key;
  playQuestionSounds(state, tv, before, isNew);
  runTimer(state, tv);
}

function questionView(moment: Moment) {
  const { state, question, party, results, entrance } = moment;
  const panel = panelFor(moment);
  const marks = `${state.showStats ? 'show-stats' : ''} ${state.showCorrect ? 'show-correct closed' : ''}`;
  // Przy wynikach te same udziały stoją na kartach.
  const bar =
    isVote(question) && !results && !inPlayoff(state) && !(party && question?.type === 'HOT_OR_NOT');
  const layout = panel.layout(moment);
  // The extra room is given only when the panel calls itself low and there is no hero image to
  // fill the space.
  const roomy = panel.low?.(moment) && !heroSource(moment);
  return html`
    <section id="main-content" class="tv ${roomy ? 'roomy' : ''} ${entrance ? 'new-question-pulse' : ''}">
      ${questionHeader(moment, players)}
      <main id="content-area">
        ${heroImage(moment)}
        <div id="quiz-grid" class="${layout} ${marks} ${entrance ? 'run-animation' : ''}">
          ${panel.view(moment)}
        </div>
        ${bar ? battleBar(freshStats ?? state.stats ?? {}) : nothing}
      </main>
    </section>`;
}
