/*
 * Gives the host's panel its ships view: the board with the number of shots, the commands and a
 * suggestion of which one to press next. Everything is read from the broadcast state, and pressing
 * a button just sends an event; the panel changes when the server answers with a new state. The
 * server checks the question id again, so a command for a question that is no longer open does
 * nothing.
 */
import './host-board.css';
import { html, nothing } from 'lit';
import type { QuestionKind, QuestionView } from '../../../../host/web/admin/question-kinds.ts';
import { isSunk } from '../../../../ui/common/ships-board.ts';
import { roundTitle } from '../../common/ships-game.ts';
import { hitTable, questionBoard, sizeInFlames } from './board.ts';

const TURN_HINT =
  'Domyślnie następna tura włącza się automatycznie (~2 s po strzałach wszystkich graczy). Klik — przyśpieszenie lub gdy ktoś zwleka ze strzałem.';

/**
 * Before the reveal each hit shows a plain flame; afterwards the ship's length is added, for
 * example 3🔥. The table appears when the turn's statistics are on.
 */
function answers({ state }: QuestionView) {
  const { shipsGame: game, showStats, showCorrect, playersCount } = state;
  if (!game) return nothing;
  return html`
    <div class="ships-control ${showCorrect ? 'ships-flames' : ''}">
      <h2>⚓ Plansza rozgrywki</h2>
      <p class="muted">
        ${game.gameEnded ? '🏁 Koniec gry' : `${roundTitle(game)} · strzały: ${game.playersShot.length} z ${playersCount}`}
      </p>
      ${questionBoard(game, { revealed: showCorrect, hitMark: showCorrect ? sizeInFlames : () => '🔥' })}
      ${showStats ? hitTable(game, { hits: 'Traf.', empty: 'Brak trafień' }) : nothing}
    </div>`;
}

/** Każda tura to nowe znaczenie: serwer zaczyna ją też sam, a spóźnione stuknięcie zabrałoby ją sali. */
const turnKey = ({ shipsGame }: QuestionView['state']) => `turn${shipsGame?.currentTurn}`;

function shipsCommands({ state, commands: { send } }: QuestionView) {
  // Po resecie lista panelu ma stare numery pytań.
  const game = { questionId: state.activeQuestion?.id ?? '' };
  // Turns and ending need a running game, while the reveal stays available after the game has
  // ended.
  const off = !state.shipsGame || state.shipsGame.gameEnded;
  // Cancelling the question sends nothing, since ending the game cannot be undone by a later turn.
  const end = () => confirm('Czy na pewno chcesz zakończyć grę w statki?') && send('ships_end_game', game);
  return [
    {
      key: turnKey(state),
      label: '⏭️ Następna tura',
      hint: TURN_HINT,
      off,
      press: () => send('ships_next_turn', game),
    },
    { key: 'end', label: '🏁 Koniec', off, press: end },
    { key: 'reveal', label: '⚓ Pokaż statki', press: () => send('admin_show_ships_answer') },
  ];
}

/**
 * Returns the key of the command the host most probably needs. During play that is the next turn,
 * or the end once every ship is sunk. After the end it is the reveal if some ship is still afloat
 * and the game is on screen; in the remaining cases it is 'next', which is not one of the commands
 * above.
 */
function likely({ state }: QuestionView) {
  const { shipsGame: game, showCorrect, type } = state;
  if (!game) return turnKey(state);
  const allSunk = game.ships.every((ship) => isSunk(ship, game.shots));
  if (!game.gameEnded && !showCorrect) return allSunk ? 'end' : turnKey(state);
  return showCorrect || allSunk || type !== 'GAME' ? 'next' : 'reveal';
}

export const shipsKind: Partial<QuestionKind> = {
  answers,
  commands: shipsCommands,
  likely,
  // The general 'answer' entry is hidden here, as uncovering the fleet has its own 'reveal'
  // command.
  hides: () => ['answer'],
  showStats: ({ commands }) => commands.send('admin_show_ships_stats'),
};
