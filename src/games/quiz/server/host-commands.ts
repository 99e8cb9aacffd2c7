/*
 * Turns the host panel's messages into changes of the quiz and sends the result to the room. Each
 * group of commands is attached to every connection and works on the same engine, so several
 * panels steer one shared game. A command usually stops or settles the running question, changes
 * the state and broadcasts it last. Some commands act on the scene the panel steers, which may be
 * Party, while the leaderboard, podium and closing screens belong to the main quiz.
 */
import { readFlag, readInteger, readNumber, readRecord, readText } from '../../../core/common/read.ts';
import { isLoopbackAddr } from '../../../core/server/access/operator.ts';
import type { EventFamily, PageConnection } from '../../../core/server/hub.ts';
import type { FirstSteps } from '../../../core/server/program/first-steps.ts';
import type { Volumes } from '../../../core/server/volumes.ts';
import type { IntroMusic } from '../common/events.ts';
import { change } from '../common/game.ts';
import { endPlayoff, startPlayoff } from '../common/playoff.ts';
import { calculateLeaderboard, podiumWinners } from '../common/results.ts';
import { type Engine, QUIZ_PANELS } from './engine.ts';
import { getQuizFiles } from './quiz-files.ts';

/** Polecenia prowadzącego; drużyny, kody i koniec gry stoją w `session.ts`. */
export const hostCommands =
  (engine: Engine, firstSteps: FirstSteps, volumes: Volumes): EventFamily =>
  (connection) => {
    panelArrives(engine, firstSteps, connection);
    questions(engine, connection);
    scenes(engine, connection);
    playoff(engine, connection);
    music(engine, volumes, connection);
  };

function panelArrives(engine: Engine, firstSteps: FirstSteps, { onHost, socket }: PageConnection) {
  onHost('admin_login', (panel) => {
    const isComputer = readRecord(panel)?.isComputer === true;
    socket.join(['admin_room', QUIZ_PANELS]);
    // The first step is marked only for a panel opened on another device: neither one that reports
    // itself as the computer nor one connecting over loopback counts.
    if (!isComputer && !isLoopbackAddr(socket.handshake.address)) firstSteps.markFirstStep('admin');
    // Extensions hear of the panel before the state goes out, so whatever they change here is
    // already in that broadcast.
    for (const extension of engine.extensions) extension.hostArrived?.();
    socket.emit('files_list', getQuizFiles(engine.core.places.quizzesDir));
    if (isComputer) socket.emit('admin_from_computer_confirmed');
    engine.broadcastStateImmediate();
  });
  onHost('quiz_set_bg_viz', engine.setBgViz);
}

function questions(engine: Engine, { onMove, socket }: PageConnection) {
  onMove('admin_load_quiz', (typed) => {
    const filename = readText(typed) ?? '';
    // If nothing is loaded, the panel gets an error and no state is broadcast.
    const quiz = engine.loadQuiz(filename);
    if (!quiz) {
      socket.emit('quiz_error', 'Plik jest pusty');
      return false;
    }
    socket.emit('quiz_loaded', { filename, questions: quiz.questions, options: quiz.options });
    engine.broadcastState();
  });
  onMove('admin_start_question', (wanted) => {
    const choice = readRecord(wanted);
    // Accepts a bare number or a record: 3 opens index 3 with one letter, { index: 5, letterCount:
    // 2 } opens index 5 with two. Any other letterCount means 1. Index 0 is valid, hence the
    // comparison with undefined below.
    const index = readInteger(choice ? choice.index : wanted);
    if (index !== undefined) engine.adminStartQuestionAtIndex(index, choice?.letterCount === 2 ? 2 : 1);
  });
  onMove('admin_start_letter_game', engine.startLetterGame);
}

/** Kody z imionami i ekran startowy leżą na wierzchu: telewizor zostałby na nich, a telefony miałyby już podium. */
const UNCOVERED = { showPlayersWithQR: false, showZarazZaczynamy: false };

/** Co telewizor i telefony pokazują między pytaniami i po nich. */
function scenes(engine: Engine, { onHost, onMove, id, socket }: PageConnection) {
  const { game, broadcastState, broadcastStateImmediate } = engine;
  const { state } = game;

  onMove('admin_show_stats', () => {
    // The scene depends on the panel that asks, so a quiz panel can close its own question while
    // Party is on the screen.
    const scene = engine.steeredBy(socket);
    scene.settle();
    change(scene.game, { showStats: true, type: 'GAME_STATS', timeLeft: 0 });
    broadcastStateImmediate();
  });
  onMove('admin_show_correct', () => {
    const scene = engine.steeredBy(socket);
    scene.settle();
    // This mark sits on the game, not in its state, so it is set separately from the change below.
    scene.game.correctWasShown = true;
    change(scene.game, { showCorrect: true, showStats: false });
    scene.bringBack();
    broadcastStateImmediate();
  });
  onMove('admin_show_leaderboard', () => {
    // The question is settled before the ranking is calculated, so the table is built from the
    // settled game.
    engine.settle();
    const leaderboard = calculateLeaderboard(game);
    change(game, { type: 'LEADERBOARD', showStats: false, showCorrect: false, leaderboard, ...UNCOVERED });
    broadcastStateImmediate();
  });
  onMove('admin_show_podium', () => {
    engine.settle();
    engine.music.silence();
    // Z rankingu telewizor wie, kto ma tyle punktów co trzeci, a na podium się nie zmieścił.
    const leaderboard = calculateLeaderboard(game);
    // podiumStep goes back to 0, so a podium shown again starts from the beginning. The winners
    // are calculated anew each time.
    change(game, { winners: podiumWinners(game), leaderboard, type: 'PODIUM', podiumStep: 0, ...UNCOVERED });
    broadcastStateImmediate();
  });
  onMove('admin_podium_step', (step) => {
    // A step that is not a number also returns the podium to 0.
    state.podiumStep = readNumber(step) ?? 0;
    broadcastStateImmediate();
  });
  onMove('admin_show_thanks', () => {
    // Players are kept by connection id, so a connection that has joined as a player cannot end
    // the evening with this command.
    if (game.players.has(id)) return;
    engine.music.silence();
    change(game, { type: 'THANKS', ...UNCOVERED });
    broadcastState();
  });
  onMove('admin_idle', () => {
    engine.settle();
    state.type = 'IDLE';
    broadcastState();
  });
  onMove('admin_intro', () => {
    // Unlike admin_idle, this stops only the timer and does not settle the question.
    engine.cancelQuestionTimer();
    state.type = 'INTRO';
    broadcastState();
  });
  onHost('admin_toggle_zaraz', (wanted) => {
    // An explicit flag sets the value and anything else flips it. Turning the start screen on
    // hides the codes, but turning it off does not bring them back.
    state.showZarazZaczynamy = readFlag(wanted) ?? !state.showZarazZaczynamy;
    if (state.showZarazZaczynamy) state.showPlayersWithQR = false;
    broadcastStateImmediate();
  });
  onHost('admin_toggle_send_images_to_phones', (wanted) => {
    state.sendImagesToPhones = readFlag(wanted) ?? !state.sendImagesToPhones;
    broadcastStateImmediate();
  });
}

function playoff(engine: Engine, { onMove }: PageConnection) {
  const { game, broadcastState } = engine;

  onMove('admin_start_playoff', (typed) => {
    engine.cancelQuestionTimer();
    const word = readText(typed)?.trim();
    if (!word) return;
    const authors = startPlayoff(game, word).submitters.map(({ nick }) => nick);
    console.log(
      `🎤 Dogrywka: „${word}”`,
      authors.length > 0 ? `(${authors.length}: ${authors.join(', ')})` : '',
    );
    broadcastState();
  });
  onMove('admin_end_playoff', () => {
    // No result means there was nothing to settle: no scores are sent, but the state still goes
    // out.
    const losers = endPlayoff(game);
    for (const player of losers ?? []) {
      // A loser may have left the room meanwhile. The points are lost all the same, and the log
      // only notes the absence.
      const gone = game.players.has(player.socketId) ? '' : ' (rozłączony)';
      console.log(`🎤 Dogrywka: ${player.nick}${gone} traci punkty, zostaje ${player.score}`);
      engine.sendPlayerScore(player);
    }
    if (losers) engine.sendTeamScores();
    broadcastState();
  });
}

function music(engine: Engine, volumes: Volumes, { onHost, onMove, socket }: PageConnection) {
  const { io } = engine.core;
  const { silence, stopAllMusic } = engine.music;

  onMove('admin_repeat_music', () => {
    // The question comes from the scene this panel steers, yet the sound command goes to every
    // connection.
    const question = engine.steeredBy(socket).game.state.activeQuestion;
    const isMusic = question?.type === 'MUSIC' || question?.type === 'M';
    if (!isMusic || !question.audio) return;
    silence();
    io.emit('admin_repeat_music', question.audio);
  });
  onHost('admin_play_intro_music', (typed) => {
    const wanted = readRecord(typed) ?? {};
    // An empty or unreadable choice falls back to volume 70 alone; a record with at least one
    // field is passed on as it came.
    const chosen = Object.keys(wanted).length > 0;
    silence();
    io.emit('admin_play_intro_music', chosen ? (wanted as unknown as IntroMusic) : { volume: 70 });
  });
  onHost('admin_stop_music', stopAllMusic);
  onHost('admin_set_master_volume', (percent) => {
    // The panel sends percent and the volume is kept as a fraction: 70 or „70” gives 0.7.
    volumes.setGamesVolume(Number.parseInt(String(percent), 10) / 100);
  });
}
