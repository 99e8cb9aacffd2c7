/*
 * Lays the team bar, the buzzer flash and the central X over whichever scene is on. Connection
 * events update the party state or start a timed layer, and redraws then read the module's shared
 * variables. The start step must run first, since it creates both layers and registers the
 * listeners. The Familiada scene reads the same central X state to draw the mark inside its own
 * board.
 */
import './overlay.css';
import { html, nothing } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { withIcons } from '../../../../ui/web/icons/with-icons.ts';
import { familiadaLedXSvg } from '../../../../ui/web/lamp-board/led-x.ts';
import { onceGone } from '../../../../ui/web/on-tv.ts';
import { createServerClock } from '../../../../ui/web/server-clock.ts';
import { type PassingLayer, passingLayer } from '../../../familiada/web/passing-layer.ts';
import type { Overlay, Tv } from '../../../quiz/web/screen/scene.ts';
import { type PartyTeam, partySides } from '../../common/state.ts';
import { applyPartyState, partyNow } from './party.ts';
import { playPartySounds } from './sounds.ts';

const CENTRE_X_MS = 3000;
const BUZZ_MS = 1700;
/** Te sceny same pokazują wynik. */
const OWN_SCORES = ['leaderboard', 'party-familiada', 'party-final'];

let centreX: PassingLayer | undefined;
let buzz: PassingLayer | undefined;
let buzzed: { team: PartyTeam } | undefined;
let scoresLeave: number | undefined;
/**
 * The score deadline is compared with this clock, which is synced from serverNow, so a TV with a
 * wrong local time can still hide the bar on time.
 */
const clock = createServerClock();

export const showsCentreX = (): boolean => centreX?.phase === 'on';

function start(tv: Tv) {
  const { connection, redraw } = tv;
  centreX = passingLayer(CENTRE_X_MS, 0, redraw);
  buzz = passingLayer(BUZZ_MS, 0, redraw);
  playPartySounds(tv);
  connection.on('party_state', (state) => {
    clock.sync(state.serverNow ?? Date.now());
    onceGone(() => applyPartyState(state, tv));
    // Each state brings its own deadline, so the redraw planned for the previous one is dropped.
    clearTimeout(scoresLeave);
    const left = state.teamScoresFlashUntil - clock.now();
    // With a deadline 3000 ms away, the redraw comes after 3020 ms. The extra 20 ms puts it past
    // the deadline, so teamBar then sees the flash as over.
    if (left > 0) scoresLeave = window.setTimeout(redraw, left + 20);
  });
  connection.on('party_fam_center_x_flash', centreX.show);
  connection.on('party_button_flash', (press) => {
    // The press object itself is the key in the view, so a second press by the same team builds a
    // new flash.
    buzzed = press;
    buzz?.show();
  });
}

function teamBar() {
  const party = partyNow();
  // Hidden scores still show until the flash deadline passes. The bar stays in the page either way
  // and only its class changes.
  const shown = !party.hideTeamScoresOnTv || clock.now() < party.teamScoresFlashUntil;
  const half = (team: PartyTeam) => {
    const { name, score } = party.teams[team];
    return html`
      <p data-party-team=${team}>
        <span id="party-team-${team}-name" style="--letters: ${name.length}">${name}</span>
        ${keyed(score, html`<b id="party-team-${team}-score" class="figure">${score}</b>`)}
      </p>`;
  };
  return html`<div id="party-team-bar" class=${shown ? '' : 'party-scores-hidden'}>${partySides(party).map(half)}</div>`;
}

const buzzerFlash = ({ team }: { team: PartyTeam }) =>
  html`<div class="party-buzz ${team}"><p>${withIcons('🔔')} ${partyNow().teams[team].name}</p></div>`;

/** Pasek drużyn i błyski nad każdą sceną. */
export const partyOverlay: Overlay = {
  name: 'party',
  start,
  view(_state, { party }) {
    if (!party) return nothing;
    // The scene name is read from the page body; if it is absent, the empty string matches no
    // exception and the bar is drawn.
    const scene = document.body.dataset.scene ?? '';
    return html`
      ${OWN_SCORES.includes(scene) ? nothing : teamBar()}
      ${buzzed && buzz?.phase === 'on' ? keyed(buzzed, buzzerFlash(buzzed)) : nothing}
      ${showsCentreX() && scene !== 'party-familiada' ? html`<div class="party-centre-x">${familiadaLedXSvg()}</div>` : nothing}`;
  },
};
