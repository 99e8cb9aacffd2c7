/*
 * Shows the join codes together with the players' floating nicknames. `playersQr` draws an empty
 * container, and `drawn` fills it after each render that brings a new state or enters the scene;
 * leaving stops the nicknames.
 */
import './waiting.css';
import { html, nothing } from 'lit';
import { playersCodes } from '../codes/boxes.ts';
import { stopFloatingNicks, updateFloatingNicks } from '../codes/floating-nicks.ts';
import { joinCodes } from '../codes/join-codes.ts';
import type { Scene, Tv, TvState } from '../scene.ts';
import { hushOnPause } from './pause.ts';

const drawn = (state: TvState, tv: Tv, before: TvState | undefined) => {
  hushOnPause(state, tv, before);
  // Needs the container from `playersQr` on the page, which holds because `enter` and `update` run
  // after rendering.
  updateFloatingNicks(document.getElementById('players-qr-float-container'), state.playerNicks);
};

export const playersQrScene: Scene = {
  name: 'players-qr',
  fits: (state) => !!state.showPlayersWithQR,
  view: playersQr,
  enter: drawn,
  update: drawn,
  leave: stopFloatingNicks,
};

function playersQr(state: TvState, tv: Tv) {
  const codes = playersCodes(state, tv.codes);
  // The number of codes picks the class: none gives `no-codes`, two give `two-codes`, and three or
  // more fall outside the list and add no class.
  return html`
    <section class="scene players-qr ${['no-codes', 'one-code', 'two-codes'][codes.length] ?? ''}" id="players-qr-screen">
      <header>
        <img class="logo" src="/img/logo_tramvela.png" alt="">
        <h1>Dołącz do gry</h1>
        ${codes.length ? nothing : html`<p class="muted">Prowadzący zaraz pokaże kod do zeskanowania</p>`}
      </header>
      ${codes.length ? joinCodes(codes) : nothing}
      <div class="float-nicks" id="players-qr-float-container"></div>
    </section>`;
}
