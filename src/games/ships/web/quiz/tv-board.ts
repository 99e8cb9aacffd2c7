import './tv-board.css';
import { html, nothing } from 'lit';
import { withIcons } from '../../../../ui/web/icons/with-icons.ts';
import type { AnswerPanel } from '../../../quiz/web/screen/question/panels.ts';
import type { TvState } from '../../../quiz/web/screen/scene.ts';
import { afterUpdate, roundTitle } from '../../common/ships-game.ts';
import { buildShipsFleetHtml } from '../sea/sea.ts';
import { hitTable, questionBoard } from './board.ts';

function renderShipsBoard({ shipsGame: game, showStats, showCorrect }: TvState) {
  if (!game) return html``;
  const banner = showStats ? '📊 RUNDA ZAKOŃCZONA' : '⚡ GRACZE STRZELAJĄ!';
  return html`
    <div class="ships-sea" style="--n: ${game.boardSize}">${questionBoard(game, { revealed: showCorrect })}</div>
    <div class="ships-column ${showStats ? 'turn-over' : ''}">
      <header>
        <h2>${roundTitle(game, showStats)}</h2>
        ${game.gameEnded ? nothing : html`<p>${withIcons(banner)}</p>`}
      </header>
      ${buildShipsFleetHtml(game.ships, game.shots)}
      ${hitTable(game, { hits: 'Traf.', empty: 'Brak strzałów' })}
    </div>`;
}

export const shipsPanel: AnswerPanel = {
  start(tv) {
    tv.connection.on('ships_game_update', (update) => {
      const fields = !tv.party && afterUpdate(tv.state.shipsGame, update);
      if (fields) tv.amend(fields);
    });
  },
  fits: ({ party }) => !party,
  layout: () => 'ships-mode',
  view: ({ state }) => renderShipsBoard(state),
};
