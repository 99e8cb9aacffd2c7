/*
 * Draws the ships question on the television: the board on one side, the round, the fleet and the
 * best shooters on the other. Updates between full states are merged through afterUpdate, so new
 * shots appear without waiting for the whole state. In party mode this panel neither fits nor
 * takes updates.
 */
import './tv-board.css';
import { html, nothing } from 'lit';
import { isSunk } from '../../../../ui/common/ships-board.ts';
import { withIcons } from '../../../../ui/web/icons/with-icons.ts';
import type { AnswerPanel } from '../../../quiz/web/screen/question/panels.ts';
import type { TvState } from '../../../quiz/web/screen/scene.ts';
import { afterUpdate, roundTitle, type SentShipsGame } from '../../common/ships-game.ts';
import { buildShipsFleetHtml } from '../sea/sea.ts';
import { questionBoard } from './board.ts';

const BEST = 5;

/** Przy pełnej sali liczą się najlepsi, z całym nickiem i jedną liczbą. */
function bestShots({ playerStats }: SentShipsGame) {
  const players = Object.values(playerStats);
  const best = players
    .filter(({ hits }) => hits > 0)
    .sort((a, b) => b.hits - a.hits || a.misses - b.misses)
    .slice(0, BEST);
  const none = players.length ? 'Na razie same pudła' : 'Brak strzałów';
  return html`
    <section class="best-shots">
      <h2>${withIcons('📊 Statystyki trafień')}</h2>
      ${best.length ? nothing : html`<p class="muted">${none}</p>`}
      <ol>${best.map(({ nick, hits }) => html`<li><span>${nick}</span> <b class="figure">${hits}</b></li>`)}</ol>
    </section>`;
}

function renderShipsBoard({ shipsGame: game, showStats, showCorrect }: TvState) {
  if (!game) return html``;
  // The length check matters because every() is true for an empty list, and a board without known
  // ships would announce a sunken fleet.
  const allSunk = game.ships.length > 0 && game.ships.every((ship) => isSunk(ship, game.shots));
  const turn = showStats ? '📊 RUNDA ZAKOŃCZONA' : '⚡ GRACZE STRZELAJĄ!';
  // The board gets neither tap nor own cell, so it only displays. The line about the turn
  // disappears once the game has ended or the fleet is uncovered.
  return html`
    <div class="ships-sea" style="--n: ${game.boardSize}">${questionBoard(game, { revealed: showCorrect })}</div>
    <div class="ships-column ${showStats ? 'turn-over' : ''}">
      <header>
        <h2>${roundTitle(game, showStats)}</h2>
        ${game.gameEnded || showCorrect ? nothing : html`<p>${withIcons(allSunk ? '🏆 FLOTA ZATOPIONA!' : turn)}</p>`}
      </header>
      ${buildShipsFleetHtml(game.ships, game.shots)}
      ${bestShots(game)}
    </div>`;
}

export const shipsPanel: AnswerPanel = {
  start(tv) {
    tv.connection.on('ships_game_update', (update) => {
      // In party mode this gives false, and afterUpdate may find nothing to merge; in both cases
      // the state stays as it was.
      const fields = !tv.party && afterUpdate(tv.state.shipsGame, update);
      if (fields) tv.amend(fields);
    });
  },
  fits: ({ party }) => !party,
  layout: () => 'ships-mode',
  view: ({ state }) => renderShipsBoard(state),
};
