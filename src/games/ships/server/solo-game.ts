/*
 * Runs the host's solo game for prizes, played in steps: start, aim at a column and then a row,
 * shoot, end or reset. The game is one variable shared by all connections, so every change is sent
 * to everyone, while the aiming timer belongs to the connection that aimed. A shot or an expired
 * window closes the aiming.
 */
import { readNumber, readText } from '../../../core/common/read.ts';
import type { EventFamily } from '../../../core/server/hub.ts';
import type { Frame } from '../../../core/server/room.ts';
import { readCell } from '../../../ui/common/ships-board.ts';
import type { Quiz } from '../../quiz/server/quiz.ts';
import { AIM_WINDOW_SECONDS, fireSoloShot, newSoloGame, noAim, type ShipsSoloGame } from '../common/solo.ts';

/**
 * A number sets the line, null clears it, and anything else, such as a missing field, keeps the
 * previous value. A message with aimCol 2 alone therefore leaves aimRow alone.
 */
const aimLine = (sent: unknown, kept: number | null) =>
  sent === null || typeof sent === 'number' ? sent : kept;

export function createSoloGame(
  { io, volumes }: Frame,
  quiz: Quiz,
): { events: EventFamily; current(): ShipsSoloGame | null } {
  let shipsSoloGame: ShipsSoloGame | null = null;
  quiz.extend({
    stateFields: () => ({ shipsSoloGame }),
    // The same key is set to undefined for phones, because the solo game holds the positions of
    // the ships.
    phoneFields: () => ({ shipsSoloGame: undefined }),
  });

  // A message without an id means the current game; an id from another game gives null, so old
  // messages change nothing.
  const gameOf = (questionId: unknown) =>
    !questionId || questionId === shipsSoloGame?.questionId ? shipsSoloGame : null;

  function replaceGame(game: ShipsSoloGame | null) {
    shipsSoloGame = game;
    io.emit('ships_solo_state', game);
  }

  // Runs when the window for choosing a row has passed: the aim goes back to its starting values
  // and all screens hear of it. The game may have been reset in the meantime, hence the check.
  function lapseAim() {
    if (!shipsSoloGame) return;
    Object.assign(shipsSoloGame, noAim());
    io.emit('ships_solo_timeout');
    io.emit('ships_solo_aim_update', noAim());
  }

  const events: EventFamily = ({ on, onHost, onMove, socket }) => {
    // Declared inside the connection handler, so each connection stops and starts its own
    // countdown.
    let shipsSoloAimTimer: NodeJS.Timeout | undefined;
    const clearShipsSoloAimTimer = () => clearTimeout(shipsSoloAimTimer);

    on('ships_solo_get_state', () => {
      socket.emit('ships_solo_state', shipsSoloGame);
    });
    onMove('ships_solo_init', (config) => replaceGame(newSoloGame(config)));
    onHost('ships_solo_aim', (aim) => {
      const game = gameOf(aim.questionId);
      if (!game) return;
      game.aimRow = aimLine(aim.aimRow, game.aimRow);
      game.aimCol = aimLine(aim.aimCol, game.aimCol);
      game.phase = readText(aim.phase) || game.phase;
      io.emit('ships_solo_aim_update', { aimRow: game.aimRow, aimCol: game.aimCol, phase: game.phase });
      // Every accepted aim stops the old countdown, and only one that sends the phase 'row' starts
      // a new one. Choosing a column therefore has no time limit. With unref the pending timer
      // does not keep the process alive.
      clearShipsSoloAimTimer();
      if (aim.phase === 'row') shipsSoloAimTimer = setTimeout(lapseAim, AIM_WINDOW_SECONDS * 1000).unref();
    });
    onMove('ships_solo_shot', ({ questionId, row, col }) => {
      // Stopped first, so the countdown cannot clear the aim after the shot has been fired.
      clearShipsSoloAimTimer();
      const game = gameOf(questionId);
      const cell = game && readCell(row, col, game.boardSize);
      const result = game && cell && fireSoloShot(game, cell);
      // Covers a wrong id, a cell off the board and a shot that fireSoloShot turns down; none of
      // them is announced.
      if (!result) return;
      io.emit('ships_solo_shot_result', { questionId: readText(questionId), ...result });
      quiz.broadcastState();
    });
    onMove('ships_solo_end', () => {
      clearShipsSoloAimTimer();
      if (!shipsSoloGame) return;
      // Ending keeps the game and its shots on show, whereas a reset removes it and sends null.
      shipsSoloGame.gameEnded = true;
      const { questionId, shots } = shipsSoloGame;
      io.emit('ships_solo_stop_music');
      io.emit('ships_solo_shot_result', { questionId, shots, gameEnded: true });
      quiz.broadcastState();
    });
    onMove('ships_solo_reset', () => {
      clearShipsSoloAimTimer();
      replaceGame(null);
    });
    onHost('ships_solo_volume', ({ volume }) => {
      const level = readNumber(volume);
      // Accepts 0 to 1 inclusive. For anything else the current level is sent back, so a slider
      // that went out of range returns to the real value.
      if (level !== undefined && level >= 0 && level <= 1) volumes.setGamesVolume(level);
      else io.emit('ships_solo_volume', { volume: volumes.levels.games });
    });
  };

  return { events, current: () => shipsSoloGame };
}
