/*
 * Builds the full `update_state` message and decides who gets it and when. The game on screen, the
 * settings of the quiz, the joining details and the fields of extensions are merged into one
 * payload. Panels in `admin_room` receive it through a short throttle, while the TV and phones
 * wait for a quiet moment. A full emit skips both waits and cancels whatever they still held.
 * Payloads are built at the moment of sending, so a delayed message carries the newest state.
 */
import { join } from 'node:path';
import { readRecord, type UnknownRecord } from '../../../core/common/read.ts';
import { afterQuiet, atMostEvery } from '../../../core/server/broadcast.ts';
import type { Core, GameSocket } from '../../../core/server/core.ts';
import type { Joining } from '../../../core/server/joining/joining.ts';
import { readJson, writeJson } from '../../../core/server/storage/json-file.ts';
import type { GameModes } from '../../../core/server/views/game-mode.ts';
import { estimationStats, openCloud } from '../common/audience.ts';
import { applyBgVizPatch, noBgViz } from '../common/bg-viz.ts';
import { hasPoints, isOut, type QuizGame, secondsSinceStart, sharedSettings } from '../common/game.ts';
import { PHONE_PAGE } from '../common/phone-state.ts';
import { estimationTarget, teamSizes } from '../common/points.ts';
import { kindOf } from '../common/question-kinds.ts';
import type { UpdateStatePayload } from '../common/state.ts';
import type { QuizExtension } from './extension.ts';
import { createPhones, PHONES_ROOM } from './phones.ts';

type Overrides = Partial<UpdateStatePayload>;

/** Panele dostają zmiany od razu, ale fala odpowiedzi to dla nich najwyżej 20 stanów na sekundę. */
export const HOST_GAP_MS = 50;

/** Pełna sala; zmyśleni gracze przychodzą po niej i obciążaliby tylko telefon gospodarza. */
const MOST_NICKS = 500;

export interface StateMessage {
  /** Panele od razu, reszta po chwili spokoju. */
  broadcastState(): void;
  /**
   * In the familiada and milionerzy modes this reaches the panels alone, and through their usual
   * throttle.
   */
  broadcastStateImmediate(): void;
  /** Jak wyżej, ale w każdym trybie gry; `overrides` należą do stanu quizu. */
  emitStateToAll(overrides?: Overrides): void;
  /**
   * Here `overrides` apply to whatever scene is on screen, unlike in `emitStateToAll`.
   */
  emitStateToSocket(socket: GameSocket, overrides?: Overrides): void;
  /**
   * Changes the given fields, starts writing them to disk and sends the state out at once.
   */
  setBgViz(patch: UnknownRecord): void;
}

export function createStateMessage(
  { io, env, places }: Core,
  quiz: QuizGame,
  gameOnScreen: () => QuizGame,
  extensions: readonly QuizExtension[],
  joining: Joining,
  gameModes: GameModes,
): StateMessage {
  const prefsFile = join(places.dataDir, 'quiz-screen-prefs.json');
  const quizBgViz = noBgViz();
  // When the file yields no `bgViz` record, an empty patch is applied to the values from
  // `noBgViz`.
  applyBgVizPatch(quizBgViz, readRecord(readRecord(readJson(prefsFile))?.bgViz) ?? {});
  // One trailing slash is cut, because `/dolacz` is appended later and would otherwise follow a
  // double slash.
  const publicAddress = env.RENDER_EXTERNAL_URL?.replace(/\/$/, '');
  // An unset or unreadable value becomes NaN and falls back to 250. So does `0`, because `||`
  // treats it as empty; `400` gives 400 ms.
  const quietMs = Number.parseInt(env.TRAMVELA_BROADCAST_DEBOUNCE_MS ?? '', 10) || 250;

  // By default this describes the game on screen, but panels may ask for the quiz itself while
  // another scene is shown. Players, score flags and the question come from `game`; team sizes and
  // shared settings come from `quiz` in both cases.
  function getStateForBroadcast(game = gameOnScreen()): UpdateStatePayload {
    const { scene, players } = game;
    // A shallow copy, so adding fields does not touch the stored state. The shared settings come
    // second and win over fields of the same name.
    const state = { ...game.state, ...sharedSettings(quiz) };
    const question = state.activeQuestion;
    const asksFor = kindOf(question?.type)?.asksFor;
    const showsWords = state.showStats && asksFor === 'words';
    // Estimates appear with the statistics or with the correct answer, while the word cloud needs
    // the statistics. Without an active question the condition is falsy and both estimation fields
    // are null.
    const showsEstimates = question && (state.showStats || state.showCorrect) && asksFor === 'number';
    const message: UpdateStatePayload = {
      ...state,
      scene,
      timeLeft: secondsLeft(game, Date.now()),
      // Czas, który czeka, strony widzą jako zegar jeszcze nieruszony.
      questionStartTime: game.unseenSince === null ? state.questionStartTime : null,
      teams: state.teamBattleMode ? teamsWithSizes(quiz) : state.teams,

      openCloud: showsWords ? openCloud(game) : null,
      estimationCorrectValue: showsEstimates ? estimationTarget(question) : null,
      estimationStats: showsEstimates ? estimationStats(game) : null,

      playersCount: players.size,
      hasPoints: hasPoints(game),
      answeredCount: question
        ? [...players.values()].filter(({ answers }) => answers.has(question.id)).length
        : 0,
      playerNicks: [...players.values()].slice(0, MOST_NICKS).map(({ nick }) => nick),
      eliminatedMap: eliminatedMap(game),

      hasWifi: joining.hasWifi,
      showTunnelQR: joining.showTunnelQR,
      showLocalGameQR: joining.showLocalGameQR,
      showAdminQR: !hostIsHere(),
      tunnelUrl: joining.currentPinggyUrl,
      shortUrl: joining.currentShortUrl,
      sessionCode: joining.currentSessionCode,
      renderDolaczUrl: publicAddress ? `${publicAddress}/dolacz` : null,
      localGameUrl: joining.localGameUrl(),
      adminUrl: joining.adminUrl(),

      quizBgViz: { ...quizBgViz },
    };
    // Extensions read the message before any of their fields are merged, so one cannot rely on
    // what another adds. If two return the same field, the later one wins; an extension without
    // `stateFields` adds nothing.
    return Object.assign(message, ...extensions.map((extension) => extension.stateFields?.(message)));
  }

  // Socket.IO keeps a room only while somebody is in it, so the existence of the room tells
  // whether a panel is connected.
  const hostIsHere = () => io.sockets.adapter.rooms.has('admin_room');

  /** Telefonom nicki są niepotrzebne, a przy pełnej sali dużo ważą. */
  function getPhoneState(full: UpdateStatePayload): Partial<UpdateStatePayload> {
    if (full.showPlayersWithQR) return full;
    // Makes a new object instead of deleting the field, because the same `full` may also go to
    // others who need the nicks.
    const { playerNicks, ...rest } = full;
    return rest;
  }
  // In the party mode the nicks stay in the message; elsewhere they are left out unless
  // `showPlayersWithQR` is on.
  const stateForNonAdmin = (full: UpdateStatePayload) =>
    gameModes.gameMode === 'party' ? full : getPhoneState(full);

  const phones = createPhones(io, extensions);
  /** Telewizor i każdy, kto się nie przedstawił. */
  const sendToScreens = (full: UpdateStatePayload) =>
    io.except(['admin_room', PHONES_ROOM]).emit('update_state', stateForNonAdmin(full));

  /** Panel quizu prowadzi go także wtedy, gdy na ekranie stoi Party. */
  function sendToHosts(hosts: { emit: GameSocket['emit'] }, shown: UpdateStatePayload, overrides: Overrides) {
    // With Party on screen the panels get two messages: first the quiz, with the overrides, then
    // the scene that is shown. In other scenes there is one message.
    if (shown.scene === 'party') hosts.emit('update_state', { ...getStateForBroadcast(quiz), ...overrides });
    hosts.emit('update_state', shown);
  }

  // With no panel connected the payload is not even built.
  const toHosts = atMostEvery(HOST_GAP_MS, () => {
    if (hostIsHere()) sendToHosts(io.to('admin_room'), getStateForBroadcast(), {});
  });
  // One payload serves both the screens and the phones, so they are told about the same moment of
  // the game.
  const toOthers = afterQuiet(quietMs, () => {
    const full = getStateForBroadcast();
    sendToScreens(full);
    phones.sendWhereChanged(full);
  });

  /** Te gry rysują na telewizorze własny stan, a panel quizu i pod nimi ma widzieć, co zrobił. */
  const otherGameRules = () => gameModes.gameMode === 'familiada' || gameModes.gameMode === 'milionerzy';

  // Other game modes draw their own state on the TV, so there only the panels are notified.
  function broadcastState() {
    toHosts.request();
    if (!otherGameRules()) toOthers.request();
  }

  // Waiting sends are cancelled first. Otherwise they would go out right after this message with a
  // plain state and undo the overrides on the screens.
  function emitStateToAll(overrides: Overrides = {}) {
    toHosts.cancel();
    toOthers.cancel();
    const full = getStateForBroadcast();
    // Overrides describe the quiz, so in the party scene they must not leak into the shown state;
    // `sendToHosts` puts them into the separate quiz message instead.
    if (full.scene === 'quiz') Object.assign(full, overrides);
    if (hostIsHere()) sendToHosts(io.to('admin_room'), full, overrides);
    sendToScreens(full);
    phones.sendToAll(full);
  }

  // The recipient decides the shape: a phone goes through `phones`, a panel gets the full state,
  // and anyone else gets what the TV gets. The overrides are already merged in, hence the empty
  // object passed to `sendToHosts`.
  function emitStateToSocket(socket: GameSocket, overrides: Overrides = {}) {
    const full = { ...getStateForBroadcast(), ...overrides };
    if (socket.data.page === PHONE_PAGE) phones.sendTo(socket, full);
    else if (socket.rooms.has('admin_room')) sendToHosts(socket, full, {});
    else socket.emit('update_state', stateForNonAdmin(full));
  }

  // The state goes out without waiting for the disk. A failed write leaves a warning in the log,
  // and the new settings still work until the server stops.
  function setBgViz(patch: UnknownRecord) {
    applyBgVizPatch(quizBgViz, patch);
    writeJson(prefsFile, { bgViz: quizBgViz }).catch((error: Error) =>
      console.warn('⚠️ quiz-screen-prefs.json:', error.message),
    );
    emitStateToAll();
  }

  return {
    broadcastState,
    broadcastStateImmediate: () => (otherGameRules() ? toHosts.request() : emitStateToAll()),
    emitStateToAll,
    emitStateToSocket,
    setBgViz,
  };
}

/** Strona liczy od tego dalej sama, więc kończy razem z serwerem. */
function secondsLeft(game: QuizGame, now: number): number {
  // The stored `timeLeft` is returned as it is when the time is up or the clock has not started.
  // Otherwise the rest is counted from the start: with a duration of 20, after 7 seconds it is 13,
  // and after 25 seconds it is 0, not -5.
  const { state } = game;
  if (state.timeLeft <= 0 || state.questionStartTime === null) return state.timeLeft;
  return Math.max(0, state.duration - secondsSinceStart(game, now));
}

/** Powstaje dwa razy dla każdego wchodzącego; `Object.fromEntries` jest przy pełnej sali kilka razy wolniejsze. */
function eliminatedMap(game: QuizGame): Record<string, boolean> {
  // An object without a prototype, so an id that matches a built-in name such as `constructor` is
  // an ordinary key.
  const map: Record<string, boolean> = Object.create(null);
  for (const [id, player] of game.players) map[id] = isOut(game, player);
  return map;
}

/**
 * Sizes are added to copies and the stored teams stay without them. They are counted anew from the
 * current players at each call, so they cannot drift from the real teams.
 */
function teamsWithSizes(game: QuizGame): UpdateStatePayload['teams'] {
  const { A, B } = game.state.teams;
  const sizes = teamSizes(game.players.values());
  return { A: { ...A, playerCount: sizes.A }, B: { ...B, playerCount: sizes.B } };
}
