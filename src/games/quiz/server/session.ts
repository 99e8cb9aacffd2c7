/*
 * Gives the host control over a whole quiz game: naming teams, showing codes on phones, a full
 * reset, the end of the game and the clearing of a quiz that nobody plays any more. The functions
 * share the `state` and `players` of the engine's game, change them in place and then ask the
 * engine to send the result out. Order matters throughout: the question timer stops before the
 * question is closed, and players get their last message before they are forgotten, because
 * afterwards there is no list of them to go through.
 */
import { readFlag, readText } from '../../../core/common/read.ts';
import type { GameSocket } from '../../../core/server/core.ts';
import type { EventFamily } from '../../../core/server/hub.ts';
import type { Joining } from '../../../core/server/joining/joining.ts';
import type { GameModes } from '../../../core/server/views/game-mode.ts';
import {
  change,
  forgetAbsent,
  hasPoints,
  noTeams,
  seatedPlayers,
  stampLoad,
  startFromZero,
} from '../common/game.ts';
import { isQuestionScene } from '../common/state.ts';
import type { Engine } from './engine.ts';

/** Router wstaje nawet kilka minut, a razem z gośćmi znika wtedy telefon prowadzącego. */
export const ABANDONED_AFTER_MS = 15 * 60_000;

export interface Session {
  /** Nowa strona trafia na quiz, którego od dawna nikt nie gra: telewizor nie może utknąć w pytaniu. */
  resetOrphanedGameState: EventFamily;
  /** Drużyny, kody na telefonach, reset i koniec gry. */
  events: EventFamily;
}

export function createSession(engine: Engine, joining: Joining, gameModes: GameModes): Session {
  const { core, game, extensions, broadcastState, broadcastStateImmediate } = engine;
  const { io } = core;
  const { state, players } = game;
  // Passed as a function, so the flag is read at the moment joining asks for it, not when the
  // session is created.
  joining.phoneCodesWanted = () => state.showQROnPhones;

  // Attendance goes first, because the list of seated players comes from the game that the next
  // two lines empty.
  function forgetPlayers() {
    for (const player of seatedPlayers(game)) engine.attendance.forget(player);
    players.clear();
    forgetAbsent(game);
  }

  // Both names must still hold text after trimming; otherwise the asker alone gets an error and
  // the game stays as it was. Accepted names start both teams at 0 and take the team away from the
  // players, so a second call in mid-game wipes team scores and choices.
  function setTeams(asker: GameSocket, names: { teamA?: unknown; teamB?: unknown }) {
    const teamA = readText(names.teamA)?.trim();
    const teamB = readText(names.teamB)?.trim();
    if (!teamA || !teamB) {
      asker.emit('team_mode_error', { message: 'Nieprawidłowe nazwy drużyn' });
      return;
    }
    state.teamBattleMode = true;
    state.teams = { A: { name: teamA, score: 0 }, B: { name: teamB, score: 0 } };
    for (const player of players.values()) player.team = null;
    io.emit('team_mode_reset', { teamA, teamB });
    // Keys of `players` are socket ids, and a player whose socket is gone is skipped.
    // TEAM_SELECTION travels in this message as an override; the stored `state.type` does not
    // change.
    for (const id of players.keys()) {
      const socket = io.sockets.sockets.get(id);
      if (socket) engine.emitStateToSocket(socket, { type: 'TEAM_SELECTION', teamBattleMode: true });
    }
    broadcastState();
    asker.emit('team_mode_activated', { teamA, teamB });
  }

  // Shared by the full reset and the clearing of an abandoned quiz. The timer is cancelled first
  // so that it cannot go off for a question already closed. The question list and the players
  // stay, and the caller decides about them.
  function dropQuestion() {
    engine.cancelQuestionTimer();
    engine.closeQuestion(null);
    stampLoad(game, Date.now());
    change(game, { type: 'IDLE', leaderboard: [], winners: [], podiumStep: 0, teams: noTeams() });
  }

  // Keeps the questions but none of the players. Phones are sent back to LOGIN without being
  // disconnected, which is the main difference from `endGame`.
  function resetGame() {
    console.log('🔄 PEŁNY RESET GRY - resetowanie wszystkiego...');
    dropQuestion();
    state.teamBattleMode = false;
    // Has to run before `forgetPlayers`, which empties the map this loop reads.
    for (const player of players.values()) {
      startFromZero(player);
      player.team = null;
      io.to(player.socketId).emit('update_state', {
        type: 'LOGIN',
        quizTitle: state.quizTitle,
        teamBattleMode: false,
      });
    }
    const now = Date.now();
    // Answers are stored under question ids, so new ids keep an old answer from counting for the
    // same question in the next game. An id looks like `q_1700000000000_k3x9a`: the time is common
    // to the whole list and the random tail of up to five characters tells questions apart.
    state.questions = state.questions.map((question) => ({
      ...question,
      id: `q_${now}_${Math.random().toString(36).slice(2, 7)}`,
    }));
    forgetPlayers();
    for (const extension of extensions) extension.reset?.();
    io.emit('game_reset');
    io.emit('team_mode_reset', { teamA: '', teamB: '' });
    // LOGIN belongs to this message alone; the stored type is still the IDLE set by
    // `dropQuestion`.
    engine.emitStateToAll({ type: 'LOGIN', teamBattleMode: false });
    engine.updateUsersCount();
    console.log('✅ Pełny reset gry zakończony');
  }

  // Ends the evening but keeps the loaded questions, so the same quiz can be played again.
  // `askedQuestions` is emptied for that reason.
  async function endGame(asker: GameSocket) {
    console.log('⛔ KONIEC GRY – muzyka, tunel, rozłączenie telefonów');
    engine.music.stopAllMusic();
    engine.cancelQuestionTimer();
    // A tunnel that fails to stop is logged and the rest goes on, so the phones are still
    // disconnected. Other events may run during this wait, which is why the players are listed
    // after it.
    await joining.stopTunnel(asker).catch((error: Error) => console.warn('⚠️ Tunel:', error.message));
    // The ids are copied first, since disconnecting a phone can change the map while the loop is
    // running.
    for (const id of [...players.keys()]) {
      const phone = io.sockets.sockets.get(id);
      // Pożegnanie zamiast ostatniego pytania, które zostałoby na rozłączonym telefonie.
      phone?.emit('update_state', { type: 'THANKS', thanksScreen: state.thanksScreen });
      phone?.disconnect();
    }
    forgetPlayers();
    // Telefony zapominają odpowiedzi: następna gra może zadać im te same pytania.
    stampLoad(game, Date.now());
    // Po pytaniu panel i kafelek poznają trwającą grę, a odpowiedź, która była w drodze, liczyłaby się w następnej.
    engine.closeQuestion(null);
    change(game, {
      type: 'IDLE',
      askedQuestions: [],
      showZarazZaczynamy: false,
      showPlayersWithQR: false,
    });
    broadcastStateImmediate();
    engine.updateUsersCount();
    console.log('✅ Koniec gry – telefony rozłączone');
  }

  const resetOrphanedGameState: EventFamily = () => {
    if (!isQuestionScene(state.type) || state.questions.length === 0) return;
    // One player, some points or a recent departure is enough to keep the question. With an empty,
    // pointless game, 14 minutes since `lastLeftAt` change nothing, while 15 minutes or more let
    // the clearing go on.
    if (players.size > 0 || hasPoints(game) || Date.now() - game.lastLeftAt < ABANDONED_AFTER_MS) return;
    // Goście poszli za telewizorem i wrócą z nim do tego pytania.
    if (seatedPlayers(game).some(engine.attendance.isAwaited)) return;
    // Gospodarz przy panelu sprawdza quiz bez gości, a Party gra się bez telefonów.
    if (io.sockets.adapter.rooms.has('admin_room') || gameModes.gameMode === 'party') return;
    console.log('🧹 Porzucona gra bez graczy – quiz wraca na początek');
    dropQuestion();
    // Unlike the full reset, this drops the question list too, so a quiz has to be loaded again
    // before the next game.
    change(game, { questions: [], askedQuestions: [] });
    broadcastState();
  };

  const events: EventFamily = ({ on, onHost, onMove, onLeave, isOperator, id, socket }) => {
    onLeave(() => {
      if (isOperator) game.lastLeftAt = Date.now();
    });
    const sendCodes = async () => {
      socket.emit('qr_codes_on_phones', await joining.phoneQrCodes());
    };
    onMove('admin_set_teams', (names) => setTeams(socket, names));
    onHost('admin_toggle_show_players_with_qr', async (wanted) => {
      // A readable flag sets the value directly; without one the current value is flipped. The
      // same rule serves the other toggle below.
      state.showPlayersWithQR = readFlag(wanted) ?? !state.showPlayersWithQR;
      broadcastStateImmediate();
      if (state.showPlayersWithQR) await sendCodes();
    });
    onHost('admin_toggle_show_qr_on_phones', async (wanted) => {
      state.showQROnPhones = readFlag(wanted) ?? !state.showQROnPhones;
      broadcastState();
      if (!state.showQROnPhones) {
        socket.emit('show_qr_on_phones_disabled');
        io.emit('show_qr_on_phones_disabled');
        return;
      }
      // Waiting for the images lets other events in, so the flag has to be read again afterwards.
      const codes = await joining.phoneQrCodes();
      // Zanim obrazy powstały, gospodarz mógł je wyłączyć.
      if (!state.showQROnPhones) return;
      socket.emit('show_qr_on_phones_enabled', codes);
      io.emit('qr_codes_on_phones', codes);
    });
    on('request_qr_codes_on_phones', async () => {
      // With both flags off the request gets no reply.
      if (state.showQROnPhones || state.showPlayersWithQR) await sendCodes();
    });
    onMove('admin_reset_game', resetGame);
    onMove('admin_end_game_session', () => endGame(socket));
    // A socket that sits in the game as a player cannot end it with this event; the call simply
    // does nothing.
    onMove('admin_end_game', () => {
      if (!players.has(id)) return endGame(socket);
    });
  };

  return { resetOrphanedGameState, events };
}
