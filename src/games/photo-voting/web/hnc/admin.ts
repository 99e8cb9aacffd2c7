/*
 * Draws the host's tournament panel from the latest `hnc_state` and sends button presses back as
 * events. Nothing is advanced locally: a press only sends, and the view changes when the server's
 * next state arrives. The one local draft is the setup form, created once so that its contents
 * survive redraws.
 */
import '../../../../ui/web/host-frame.ts';
import { html, nothing, render } from 'lit';
import { countedVotes } from '../../../../core/common/polish.ts';
import { connect } from '../../../../ui/web/connection.ts';
import { fractionName, type HncPhase, type HncSide, type HncState, matchNumber } from '../../common/hnc.ts';
import { picture } from '../picture.ts';
import { createSetup } from './admin-setup.ts';
import { bracket } from './bracket.ts';

/**
 * Phases that show a match, each with the one event that moves it on. The keys also type
 * matchSection's `phase`.
 */
const STEPS = {
  ready: { badge: 'Oczekiwanie', label: '▶ START GŁOSOWANIA', event: 'hnc_start_match' },
  voting: { badge: 'Trwa głosowanie', label: '⏹ Zakończ', event: 'hnc_force_end' },
  tiebreak: { badge: 'REMIS – Rzut monetą', label: '🎲 RZUT MONETĄ', event: 'hnc_coin_flip' },
  match_result: { badge: 'Wynik meczu', label: '➡ NASTĘPNY', event: 'hnc_advance' },
} as const satisfies Partial<Record<HncPhase, object>>;

const connection = connect();
/**
 * createSetup only stores `draw`. Calling it at this point would fail, because `state` is declared
 * below.
 */
const setup = createSetup(connection, draw);
let state: HncState | undefined;

function contender({ match, phase }: HncState, side: HncSide) {
  const photo = match?.[`photo${side}`];
  // Until voting ends a dash stands in for the votes, so the panel does not give away who leads.
  const counted = phase === 'match_result' || phase === 'tiebreak';
  return html`
    <figure data-answer=${side} class=${photo?.id === match?.winner?.id ? 'won' : ''}>
      ${picture(photo?.url)}
      <figcaption><b>${side}</b> ${photo?.desc}</figcaption>
      <p class="muted">${counted ? countedVotes(match?.[`votes${side}`] ?? 0) : '–'}</p>
    </figure>`;
}

function matchSection(now: HncState, phase: keyof typeof STEPS) {
  const { badge, label, event } = STEPS[phase];
  // Rounds count from 0: with 3 rounds, the result of round 2 is the final, and the button then
  // announces the champion.
  const crowns = phase === 'match_result' && now.currentRound === now.totalRounds - 1;
  return html`
    <section class="card">
      <div class="row">
        <h2>${now.matchName} · Mecz ${matchNumber(now)}</h2>
        <span class="badge ${phase}">${badge}</span>
        <span class="push">Zagłosowało: ${now.votedCount}/${now.voterCount}</span>
        <b class="figure wait seconds" ?hidden=${phase !== 'voting'}>${now.timeLeft}s</b>
      </div>
      <div class="contenders">${contender(now, 'A')}${contender(now, 'B')}</div>
      <progress max=${now.voterCount || 1} value=${now.votedCount}></progress>
      <button class="button main step" @click=${() => connection.send(event)}>${crowns ? '🏆 Wyłoń mistrza' : label}</button>
    </section>`;
}

/**
 * By now `matchName` already names the coming round; the finished one is in `completedRoundName`.
 */
const roundEnd = ({ completedRoundName, matchName }: HncState) => html`
  <section class="card">
    <h2>✅ KONIEC ${completedRoundName ?? 'RUNDY'}</h2>
    <p>Następna runda: ${matchName}</p>
    <button class="button main step" @click=${() => connection.send('hnc_next_round')}>🏁 Rozpocznij ${matchName}</button>
  </section>`;

/**
 * Ruling out the other phases narrows `phase` to the keys of STEPS, so a phase added to HncPhase
 * will not compile here until it is handled.
 */
function sections(now: HncState) {
  const { phase } = now;
  if (phase === 'setup') return setup();
  const running =
    phase === 'round_complete' ? roundEnd(now) : phase === 'champion' ? nothing : matchSection(now, phase);
  return html`${running}<section class="card"><h2>🏟️ Drabinka</h2>${bracket(now, fractionName, '?')}</section>`;
}

/**
 * Before the first state there is only the loading line. The banner needs a state as well, so a
 * lost connection leaves the last known view in place with the warning below it.
 */
function draw() {
  render(
    html`
      <header class="row">
        <h1>🏆 Hot or Not Champion</h1>
        <b class="wait" ?hidden=${state?.phase !== 'champion'}>🏆 MISTRZ WYŁONIONY</b>
        <button class="button danger push" @click=${() => confirm('Reset?') && connection.send('hnc_reset')}>🔄 Reset turnieju</button>
      </header>
      ${state ? sections(state) : html`<p class="state loading">Łączę z serwerem…</p>`}
      <p class="banner" ?hidden=${connection.connected || !state}>Brak połączenia z serwerem.</p>`,
    document.body,
  );
}

connection.on('hnc_state', (next) => {
  state = next;
  draw();
});
// Joining is tied to the connect callback, not to page load, because the message needs an open
// connection.
connection.onConnect(() => connection.send('hnc_join_admin'));
connection.onLost(draw);
draw();
