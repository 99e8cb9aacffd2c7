/*
 * Runs the Hot or Not tournament from the quiz host's panel. The answers slot draws the current
 * match, the vote progress and the bracket from `hncState`, while the command slot turns the phase
 * into the buttons that move the tournament on through `send`. Fresh states come back as
 * `hnc_state` and are merged into the game. The module-level `warned` flag links an attempt to go
 * to the next question with the veil drawn over the panel.
 */
import '../quiz-control.css';
import { html, nothing } from 'lit';
import type { Command, QuestionKind, QuestionView } from '../../../../host/web/admin/question-kinds.ts';
import { askFirst } from '../../../../ui/web/ask-first.ts';
import {
  championOf,
  fractionName,
  type HncPhase,
  type HncSide,
  type HncState,
  matchNumber,
  mayShuffle,
} from '../../common/hnc.ts';
import { picture } from '../picture.ts';
import { bracket } from './bracket.ts';

/**
 * `round_complete` has no label here, so the panel falls back to a line with both round names,
 * such as "Koniec: Półfinał → Finał".
 */
const PHASES: Partial<Record<HncPhase, string>> = {
  setup: 'Przygotowanie',
  ready: 'Gotowy do startu',
  voting: 'Głosowanie',
  tiebreak: 'REMIS – rzut monetą',
  match_result: 'Wynik meczu',
  champion: 'MISTRZ TURNIEJU!',
};

let warned = false;

/**
 * The flag is set before `change` is called, so a redraw that follows already sees the new value.
 */
function warn({ commands }: QuestionView, shown: boolean) {
  warned = shown;
  commands.change({});
}

const warning = (view: QuestionView) => html`
  <div class="veil" role="alertdialog" aria-label="UWAGA">
    <section class="card">
      <h2>⚠️ UWAGA</h2>
      <h3>ROZGRYWKA JESZCZE TRWA</h3>
      <p>Poczekaj na wyłonienie mistrza turnieju,<br>zanim przejdziesz do następnego pytania.</p>
      <button class="button" title="Zamknij" @click=${() => warn(view, false)}>✕</button>
    </section>
  </div>`;

function contender({ match, phase }: HncState, side: HncSide) {
  const photo = match?.[`photo${side}`];
  const won = phase === 'match_result' && photo?.id === match?.winner?.id;
  return html`<figure class=${won ? 'wait' : ''}>${picture(photo?.url)}<figcaption>${photo?.desc || side}</figcaption></figure>`;
}

function progress(state: HncState) {
  const { phase, votedCount, voterCount, timeLeft } = state;
  if (phase === 'champion') {
    const name = championOf(state)?.desc;
    return html`<b class="wait">${name ? `🏆 Mistrz: ${name}` : 'Turniej zakończony!'}</b>`;
  }
  if (phase !== 'voting') return nothing;
  // The clock disappears at 0, while the vote count stays until the phase changes.
  return html`<span>Zagłosowało: ${votedCount}/${voterCount}</span><b class="wait" ?hidden=${timeLeft <= 0}>⏱ ${timeLeft}s</b>`;
}

function updateHncPanel(view: QuestionView) {
  const state = view.state.hncState;
  if (!state) return nothing;
  const { phase, matchName, completedRoundName } = state;
  return html`
    <div class="photo-control">
      <p class="line">
        <b>${PHASES[phase] ?? `Koniec: ${completedRoundName} → ${matchName}`}</b>
        <span class="muted">${matchName ? `${matchName} · Mecz ${matchNumber(state)}` : '—'}</span>
      </p>
      <div class="pair">${contender(state, 'A')}<b>VS</b>${contender(state, 'B')}</div>
      <p class="line">${progress(state)}</p>
      <h2>🏆 Hot or Not Champion</h2>
      ${bracket(state, (left) => fractionName(left, ''), '—')}
    </div>
    ${warned ? warning(view) : nothing}`;
}

function hncCommands({ state: { hncState }, commands: { send, nextQuestion } }: QuestionView): Command[] {
  if (!hncState) return [];
  // Bez głosów zwycięzcę wskazałaby moneta.
  const end = () => send('hnc_force_end');
  // With 3 votes the button sends `hnc_force_end` straight away; with 0 the same call is handed to
  // `askFirst`.
  const endVoting =
    hncState.votedCount > 0 ? end : askFirst('Nikt jeszcze nie zagłosował. Zakończyć głosowanie?', end);
  const step = (label: string, press: () => void) => ({ key: hncState.phase, label, press });
  const shuffle = { key: 'shuffle', label: '🔀 RANDOM', press: () => send('hnc_shuffle') };
  // `Record` makes the compiler demand an entry for a newly added phase. Building the table sends
  // nothing, because the sends sit inside the press functions.
  const byPhase: Record<HncPhase, Command[]> = {
    setup: [],
    ready: [
      step('▶ START GŁOSOWANIA', () => send('hnc_start_match')),
      ...(mayShuffle(hncState) ? [shuffle] : []),
    ],
    voting: [step('⏹ Zakończ głosowanie', endVoting)],
    tiebreak: [step('🎲 Rzut monetą (losowy)', () => send('hnc_coin_flip'))],
    match_result: [step('➡ Dalej', () => send('hnc_advance'))],
    round_complete: [step(`🏁 Rozpocznij: ${hncState.matchName}`, () => send('hnc_next_round'))],
    champion: [step('▶ Następne pytanie quizu', nextQuestion)],
  };
  return byPhase[hncState.phase];
}

export const hncKind: Partial<QuestionKind> = {
  answers: updateHncPanel,
  commands: hncCommands,
  hides: () => ['stats', 'answer', 'ranking'],
  holdsNext(view) {
    // Turniej zresetowany z osobnego panelu nie wyłoni już mistrza.
    const phase = view.state.hncState?.phase ?? 'setup';
    // Setting the flag on both outcomes also clears a warning left from an earlier try: `voting`
    // holds and warns, `champion` lets go. A missing `hncState` counts as `setup`, so it does not
    // hold.
    warn(view, phase !== 'champion' && phase !== 'setup');
    return warned;
  },
  start(connection, game) {
    // Ignored unless the quiz state already holds a tournament, so this message cannot bring one
    // into the game.
    connection.on('hnc_state', (hncState) => game.state().hncState && game.amend({ hncState }));
  },
};
