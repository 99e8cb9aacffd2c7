import './phone-board.css';
import { html, nothing } from 'lit';
import { cellKey } from '../../../../ui/common/ships-board.ts';
import { showsResults } from '../../../quiz/common/state.ts';
import type { Phone, PhoneView, QuizState } from '../../../quiz/web/vote/phone.ts';
import { questionHeading } from '../../../quiz/web/vote/views/question-text.ts';
import { eliminated, playerLine } from '../../../quiz/web/vote/views/question-view.ts';
import { afterUpdate, roundTitle, type SentShipsGame } from '../../common/ships-game.ts';
import { buildShipsFleetHtml } from '../sea/sea.ts';
import { hitTable, questionBoard, sizeInFlames } from './board.ts';

/** To samo pytanie otwarte drugi raz też zaczyna się od pierwszej tury. */
const turnKey = ({ questionStartTime, shipsGame }: QuizState) =>
  `${questionStartTime} ${shipsGame?.currentTurn}`;

function status(game: SentShipsGame, { showStats, showCorrect }: QuizState, fired: boolean) {
  if (game.gameEnded) return { look: 'wait', text: '🏁 Koniec gry' };
  if (showCorrect) return { look: 'wait', text: 'Patrz na ekran!' };
  if (showStats) return { look: 'wait', text: '📊 Runda zakończona' };
  if (fired) return { look: 'muted', text: '✓ Strzał oddany – czekaj na wyniki' };
  return { look: 'ok', text: '🎯 STRZELAJ! Wybierz pole na planszy' };
}

export function open(me: Phone): PhoneView['draw'] {
  const { connection } = me;
  let sent: { turn: string; from: string | undefined; cell: string; again(): void; felt?: true } | undefined;

  connection.on('ships_game_update', (update) => {
    const fields = afterUpdate(me.currentGameState.shipsGame, update);
    if (!fields) return;
    fields.shipsGame.playersShot = update.hasShotThisTurn ? [connection.id ?? ''] : [];
    if (sent && !sent.felt && update.shots[sent.cell]?.hit) {
      sent.felt = true;
      navigator.vibrate?.(120);
    }
    me.amend(fields);
  });

  function sendShipsShot(game: SentShipsGame, row: number, col: number) {
    const { questionId, currentTurn } = game;
    const cell = cellKey(row, col);
    const { playerNick, playerTeam: team = null } = me;
    const shot = { questionId, about: currentTurn, row, col, playerNick, team };
    if (!me.known || !connection.send('ships_shot', shot)) return;
    const again = () => sendShipsShot(game, row, col);
    sent = { turn: turnKey(me.currentGameState), from: connection.id, cell, again };
    me.redraw();
  }

  return (state) => {
    const { showStats, showCorrect, activeQuestion } = state;
    const game = state.shipsGame as SentShipsGame;
    const own = sent?.turn === turnKey(state) ? sent : undefined;
    // Cudza wiadomość mogła wyjść, zanim mój strzał doszedł. Serwerowi wierzę dopiero po powrocie do gry.
    const trusted = own !== undefined && (own.from === connection.id || !me.known || me.lost);
    const fired = trusted || game.playersShot.includes(connection.id ?? '');
    const mayFire = !fired && !game.gameEnded && !showsResults(state);
    // Strzał przepadł razem z połączeniem, a tura jeszcze trwa.
    if (own && mayFire) queueMicrotask(own.again);
    const { look, text } = status(game, state, fired);
    const board = questionBoard(game, {
      revealed: showCorrect,
      hitMark: showCorrect ? sizeInFlames : undefined,
      tap: mayFire ? (row, col) => sendShipsShot(game, row, col) : undefined,
      own: fired ? own?.cell : undefined,
    });
    return html`
      ${playerLine(me)}
      ${questionHeading(activeQuestion?.question || '⚓ Statki')}
      <div class="ships-turn">
        <h2 class=${showStats ? 'wait' : ''}>${roundTitle(game, showStats)}</h2>
        <p id="ships-status-${game.questionId}" class=${look} role="status">${text}</p>
      </div>
      <div id="ships-board-container-${game.questionId}" class="ships-board ${showCorrect ? 'ships-flames' : ''}">${board}</div>
      <div id="ships-stats-container-${game.questionId}" class="card">
        ${buildShipsFleetHtml(game.ships, game.shots)}
        ${hitTable(game, { hits: 'Trafienia', empty: 'Brak trafień' }, connection.id)}
      </div>
      ${me.playerEliminated ? eliminated : nothing}`;
  };
}
