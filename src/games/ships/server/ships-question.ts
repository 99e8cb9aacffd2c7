/*
 * Runs the ships question inside the quiz: it holds the current game, checks shots, hands out
 * points and moves the turns on. A shot passes the checks in the events, then goes through shoot,
 * which scores it and asks endTurnAfterAll whether the turn is over. When it is, statistics show
 * and a timer leads to performShipsQuizNextTurn, which the host can also trigger sooner. The game
 * variable and the one timer are shared by all connections, so whatever ends a turn, a game or the
 * question has to clear the timer.
 */
import type { EventFamily } from '../../../core/server/hub.ts';
import type { Frame } from '../../../core/server/room.ts';
import { type Cell, readCell, type ShipPlacement, veiledFleet } from '../../../ui/common/ships-board.ts';
import { change, type QuizPlayer, seatedPlayers } from '../../quiz/common/game.ts';
import { givePoints } from '../../quiz/common/points.ts';
import { isQuestionScene, showsResults } from '../../quiz/common/state.ts';
import type { Quiz } from '../../quiz/server/quiz.ts';
import { fireShot, handOver, newShipsGame, type ShipsGame, sentGame } from '../common/ships-game.ts';
import { createShipsNews, shipsOnPhones } from './ships-news.ts';

/**
 * Pause between the end of a turn, when statistics appear, and the automatic start of the next
 * one.
 */
export const SHIPS_QUIZ_AUTO_ADVANCE_MS = 2200;

export function createShipsQuestion(
  { io, onClose }: Frame,
  quiz: Quiz,
): { events: EventFamily; fleetForGuests(): ShipPlacement[] | undefined } {
  const { state, players } = quiz.game;
  let shipsGame: ShipsGame | null = null;
  let shipsQuizAutoAdvanceTimer: NodeJS.Timeout | undefined;
  // The news gets a function instead of the game itself, because open and close reassign the
  // variable.
  const news = createShipsNews(io, state, () => shipsGame);
  const clearShipsQuizAutoAdvanceTimer = () => clearTimeout(shipsQuizAutoAdvanceTimer);
  onClose(clearShipsQuizAutoAdvanceTimer);

  quiz.extend({
    questionType: 'SHIPS',
    open(question) {
      shipsGame = newShipsGame(question);
    },
    close() {
      clearShipsQuizAutoAdvanceTimer();
      shipsGame = null;
    },
    // W Party strzela prowadzący, do własnej planszy.
    stateFields: ({ scene }) =>
      scene === 'quiz' && shipsGame
        ? {
            shipsGame: sentGame(shipsGame, (id) => players.get(id)?.nick),
            ...(shipsGame.gameEnded && { questionDecided: true }),
          }
        : { shipsGame: null },
    playerJoined({ socketId }, movedFrom) {
      // Without movedFrom the player is not taking over an earlier connection, so there are no
      // shots to carry across.
      if (!shipsGame || !movedFrom) return;
      handOver(shipsGame, movedFrom, socketId);
      quiz.broadcastState();
    },
    stopWaiting() {
      // Once results are showing, the turn has already ended; ending it again would restart the
      // countdown.
      if (!shipsGame || shipsGame.gameEnded || showsResults(state)) return;
      if (endTurnAfterAll(shipsGame)) quiz.broadcastState();
    },
    ...shipsOnPhones,
  });

  // Yields the game only if the id matches the open question and the game has not ended. Late
  // messages and timers from an earlier question therefore get undefined and change nothing.
  const running = (questionId: unknown) =>
    shipsGame && shipsGame.questionId === questionId && !shipsGame.gameEnded ? shipsGame : undefined;

  /** Spóźniony strzał ani zegar nie ściągają telewizora z rankingu. */
  function markTurn(isOver: boolean, byHost = false) {
    change(quiz.game, { showStats: isOver, showCorrect: false });
    // A timer or a shot sets GAME only when a question scene is already on; the host's own command
    // sets it from any scene.
    if (byHost || isQuestionScene(state.type)) state.type = 'GAME';
  }

  function tellEveryone() {
    news.now();
    if (state.teamBattleMode) quiz.sendTeamScores();
    quiz.broadcastState();
  }

  // Opens the next turn: currentTurn rises from 0 to 1, say, and playersShot is emptied so
  // everybody may fire again, while the shots on the board stay. Returns false when the question
  // is no longer running.
  function performShipsQuizNextTurn(questionId: unknown, reason: 'auto' | 'admin'): boolean {
    const game = running(questionId);
    if (!game) return false;
    clearShipsQuizAutoAdvanceTimer();
    game.currentTurn++;
    game.playersShot.clear();
    markTurn(false, reason === 'admin');
    const rounds = `runda ${game.currentTurn} (było ${game.currentTurn - 1})`;
    console.log(`⚓ Następna tura statków (${reason}): ${rounds}, pytanie ${game.questionId}`);
    tellEveryone();
    return true;
  }

  // Ends the turn if every awaited player has fired or is eliminated, and tells the caller whether
  // it did. The caller still has to broadcast the state.
  function endTurnAfterAll(game: ShipsGame): boolean {
    const awaited = quiz.awaitedPlayers();
    const hasShot = ({ socketId, eliminated }: QuizPlayer) => eliminated || game.playersShot.has(socketId);
    // every() is true for an empty list, so without the length check a turn with nobody awaited
    // would end by itself.
    if (awaited.length === 0 || !awaited.every(hasShot)) return false;
    markTurn(true);
    clearShipsQuizAutoAdvanceTimer();
    const advance = () => performShipsQuizNextTurn(game.questionId, 'auto');
    shipsQuizAutoAdvanceTimer = setTimeout(advance, SHIPS_QUIZ_AUTO_ADVANCE_MS);
    news.now();
    return true;
  }

  // One shot can change the points of several players: three hits on the same mast in one turn
  // leave 33 each, so earlier shooters are updated too. That is why the loop visits all seated
  // players and not just the shooter.
  function shoot(game: ShipsGame, shooter: QuizPlayer, cell: Cell) {
    const changes = fireShot(game, shooter.socketId, cell);
    if (changes.size > 0) shooter.correctAnswersCount++;
    for (const player of seatedPlayers(quiz.game)) {
      const points = changes.get(player.socketId);
      if (points === undefined) continue;
      givePoints(quiz.game, player, points);
      quiz.sendPlayerScore(player);
    }
    // A finished turn has already sent its news at once inside endTurnAfterAll; otherwise the
    // update may wait.
    if (!endTurnAfterAll(game)) news.soon();
    quiz.sendTeamScores();
    quiz.broadcastState();
  }

  const fleetForGuests = () =>
    shipsGame
      ? state.showCorrect
        ? shipsGame.ships
        : veiledFleet(shipsGame.ships, shipsGame.shots)
      : undefined;

  const events: EventFamily = ({ on, onMove, id, socket }) => {
    on('ships_shot', ({ questionId, about, row, col }) => {
      const player = players.get(id);
      const game = running(questionId);
      if (!player || player.eliminated || !game) return false;
      // A shot may name the turn it was aimed in. One marked 0 that arrives during turn 1 is
      // refused, so it does not use up the new turn; a shot without the mark counts for the
      // current turn.
      if (about !== undefined && about !== game.currentTurn) return false;
      // W odsłoniętą flotę trafiłby każdy.
      if (state.showCorrect) return false;
      const cell = readCell(row, col, game.boardSize);
      // A cell off the board is refused before anything is recorded, so the player can still fire
      // properly in this turn. A second shot in the same turn is refused.
      if (!cell || game.playersShot.has(id)) return false;
      shoot(game, player, cell);
      news.toShooter(socket, game, cell);
      return true;
    });

    onMove('ships_next_turn', ({ questionId }) => {
      if (players.has(id)) console.log('❌ ships_next_turn - gracz nie jest adminem:', players.get(id)?.nick);
      else performShipsQuizNextTurn(questionId, 'admin');
    });
    onMove('ships_end_game', ({ questionId }) => {
      const game = running(questionId);
      if (!game || players.has(id)) return;
      clearShipsQuizAutoAdvanceTimer();
      // The game object stays, so the final board remains visible, but running() now refuses
      // further shots and turns.
      game.gameEnded = true;
      tellEveryone();
    });
    onMove('admin_show_ships_stats', () => {
      if (!shipsGame) {
        console.log('⚠️ admin_show_ships_stats - brak aktywnego pytania SHIPS');
        return;
      }
      markTurn(true, true);
      quiz.broadcastStateImmediate();
    });
    onMove('admin_show_ships_answer', () => {
      // The flags are changed on the game of the scene this socket steers, which is why scene.game
      // is used here and not quiz.game.
      const scene = quiz.steeredBy(socket);
      if (scene.game.state.activeQuestion?.type !== 'SHIPS') return;
      change(scene.game, { showCorrect: true, showStats: false });
      scene.bringBack();
      quiz.broadcastStateImmediate();
    });
  };

  return { events, fleetForGuests };
}
