/*
 * Draws the ships question on a player's phone and sends the shot. A tap goes to the server and is
 * drawn at once as an aimed cell; the hit or miss comes later with ships_game_update, which is
 * merged into the phone's state. The turn key, made of the question's start time and the turn
 * number, ties the tap and the vibration to one turn.
 */
import './phone-board.css';
import { html, nothing } from 'lit';
import { type Cell, cellKey } from '../../../../ui/common/ships-board.ts';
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

/**
 * The order matters, as several conditions can hold at once: a player who has fired must still
 * read that the game or the round is over, so those come first.
 */
function status(game: SentShipsGame, { showStats, showCorrect }: QuizState, fired: boolean) {
  if (game.gameEnded) return { look: 'wait', text: '🏁 Koniec gry' };
  if (showCorrect) return { look: 'wait', text: 'Patrz na ekran!' };
  if (showStats) return { look: 'wait', text: '📊 Runda zakończona' };
  if (fired) return { look: 'muted', text: '✓ Strzał oddany – czekaj na wyniki' };
  return { look: 'ok', text: '🎯 STRZELAJ! Wybierz pole na planszy' };
}

export function open(me: Phone): PhoneView['draw'] {
  const { connection } = me;
  const shot = me.createTap(
    'ships_shot',
    (cell: Cell) => {
      // The turn is read when the shot is sent and travels as 'about', so the server can refuse it
      // if the next turn has begun in the meantime.
      const { questionId = '', currentTurn } = me.currentGameState.shipsGame ?? {};
      return {
        questionId,
        about: currentTurn,
        ...cell,
        playerNick: me.playerNick,
        team: me.playerTeam ?? null,
      };
    },
    turnKey,
    { late: 'Ostatni strzał nie dotarł na czas.' },
  );
  /** Tura, w której telefon już zadrżał po trafieniu. */
  let felt = '';

  connection.on('ships_game_update', (update) => {
    const fields = afterUpdate(me.currentGameState.shipsGame, update);
    // Without a result there is nothing to merge, for instance because this phone has no ships
    // game to update.
    if (!fields) return;
    // The update says only whether this phone has fired, so the list is rebuilt with its own id or
    // left empty. The drawing code below then checks it as usual.
    fields.shipsGame.playersShot = update.hasShotThisTurn ? [connection.id ?? ''] : [];
    const turn = turnKey(me.currentGameState);
    // Vibrates once per turn, and only for the cell this phone chose. Later updates in the same
    // turn contain the same hit, so without 'felt' the phone would shake each time. Some browsers
    // have no vibrate, hence the optional call.
    if (shot.given && felt !== turn && update.shots[cellKey(shot.given.row, shot.given.col)]?.hit) {
      felt = turn;
      navigator.vibrate?.(120);
    }
    me.amend(fields);
  });

  // Redraws straight away, so the board stops taking taps before the server has answered.
  function fire(row: number, col: number) {
    shot.tap({ row, col });
    me.redraw();
  }

  return (state) => {
    const { showStats, showCorrect, activeQuestion } = state;
    // The cast relies on phone-entry, which picks this view only when a ships game exists.
    const game = state.shipsGame as SentShipsGame;
    // The local tap counts immediately; the server's list covers a phone that has fired but no
    // longer remembers its tap, for example after reloading the page.
    const fired = shot.given !== undefined || game.playersShot.includes(connection.id ?? '');
    // The server applies its own checks too; this just keeps the board from offering shots that
    // would be refused.
    const mayFire = !fired && !game.gameEnded && !showsResults(state);
    const { look, text } = status(game, state, fired);
    const board = questionBoard(game, {
      revealed: showCorrect,
      hitMark: showCorrect ? sizeInFlames : undefined,
      tap: mayFire ? fire : undefined,
      own: shot.given && cellKey(shot.given.row, shot.given.col),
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
