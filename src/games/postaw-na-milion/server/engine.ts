/*
 * Runs one game on the server: it holds the current game object, the betting clock and a short
 * delayed close, and decides which requests fit the present phase. Apart from restart, phase
 * changes go through advance, which stops the timers, applies a step from the shared rules, starts
 * the clock if a timed question is open, and publishes. Steps that need questions pass through
 * deal first, which supplies the set and the randomness. Bets and readiness change a player in
 * place, publish, and then test whether betting can end early. restart replaces the game object
 * without publishing, so its caller has to broadcast.
 */
import { cleanPlayerName } from '../../../core/common/lobby.ts';
import { readInteger } from '../../../core/common/read.ts';
import { newPlayerId } from '../../../core/server/tablets/lobby.ts';
import { createGameClock, type GameClock } from '../../../core/server/views/game-clock.ts';
import { validBets } from '../common/bets.ts';
import {
  type Dealer,
  everyoneIsReady,
  finish,
  freshGame,
  lock,
  newPlayer,
  next,
  type PnmGameState,
  type PnmPlayer,
  reopenBets,
  reveal,
  SECONDS,
  start,
  takeBets,
  useQuestion,
} from '../common/game.ts';
import type { PnmSets } from './sets.ts';

/** Zakład wysłany w ostatniej chwili jest jeszcze w drodze. */
const GRACE_MS = 300;
/** Prowadzący rozkłada cudze pieniądze i może się pomylić właśnie przy ostatnim pliku. */
const HOST_SLIP_MS = 4000;

/** Zdanie dla tego, kto prosił; polecenie nie w porę przepada bez słowa. */
export type Refusal = string | undefined;

export interface Engine {
  readonly game: PnmGameState;
  readonly clock: GameClock;
  /** Kiedy minie czas na zakłady; 0, gdy zegar nie idzie. */
  readonly deadline: number;
  /** Porzuca grę z graczami; ustawienia zostają. Niczego nie rozsyła. */
  restart(phase: 'idle' | 'lobby'): void;
  addHostTeam(name: unknown): Refusal;
  start(): Refusal;
  pick(index: unknown): void;
  /** `false` znaczy, że na zakład było za późno. */
  bet(player: PnmPlayer | undefined, bets: unknown): Refusal | false;
  ready(player: PnmPlayer | undefined, on: boolean): boolean;
  /** Na kogoś, kto wyszedł, zakłady już nie czekają. */
  stopWaiting(): void;
  lock(): void;
  reopen(): void;
  reveal(): void;
  next(): void;
  end(): void;
  remove(id: string): void;
  configure(seconds: unknown, categories: unknown): void;
}

export function createEngine(
  sets: Pick<PnmSets, 'ensureSet'>,
  isAwaited: (id: string) => boolean,
  publish: () => void,
): Engine {
  let game = freshGame('idle', { seconds: 60, categories: true });
  const clock = createGameClock();
  let closing: NodeJS.Timeout | undefined;

  const isBetting = (player: PnmPlayer) => game.phase === 'question' && player.status === 'playing';

  function stopTimers() {
    clock.stop();
    clearTimeout(closing);
  }

  /** Każda zmiana fazy idzie tędy, więc stary zegar nigdy nie zamknie nowego pytania. */
  function advance(step: (game: PnmGameState) => void) {
    stopTimers();
    step(game);
    // With 30 seconds the clock runs 30 * 1000 + 300 = 30,300 ms. At 0 seconds no clock starts,
    // and the question waits for readiness or for the host.
    if (game.phase === 'question' && game.seconds > 0) clock.start(game.seconds * 1000 + GRACE_MS, lockBets);
    publish();
  }

  function deal(step: (game: PnmGameState, dealer: Dealer) => void) {
    const set = sets.ensureSet();
    // Without a set the step is dropped and nothing is published. start checks for a set
    // beforehand so that it can answer with a sentence instead.
    if (set) advance(() => step(game, { set, chance: Math.random }));
  }

  function lockBets() {
    // The clock, the delayed close and the host can all end up here; whichever comes second finds
    // another phase and does nothing.
    if (game.phase === 'question') advance(lock);
  }

  function closeWhenReady() {
    // A pending close is dropped on a new bet, ready tap or removal, and set again if everyone is
    // still ready. This is how a correction by the host within 4 seconds keeps betting open.
    clearTimeout(closing);
    if (game.phase !== 'question' || !everyoneIsReady(game, isAwaited)) return;
    // A host team that is already out has nothing left to misplace, so it adds no delay.
    if (game.players.some(({ host, status }) => host && status === 'playing'))
      closing = setTimeout(lockBets, HOST_SLIP_MS);
    else lockBets();
  }

  return {
    get game() {
      return game;
    },
    clock,
    get deadline() {
      // Callers get the time without the 300 ms of grace; the clamp turns the negative result of a
      // stopped clock into 0.
      return Math.max(0, clock.deadline - GRACE_MS);
    },
    restart(phase) {
      stopTimers();
      // The old game is passed in as the source of the settings that survive.
      game = freshGame(phase, game);
    },
    addHostTeam(name) {
      if (game.phase !== 'lobby') return;
      if (game.players.some(({ host }) => host)) return 'Drużyna prowadzącego już jest';
      game.players.push(newPlayer({ id: newPlayerId(), name: cleanPlayerName(name) || 'Drużyna' }, true));
      publish();
    },
    start() {
      if (game.phase !== 'lobby') return;
      if (!sets.ensureSet()) return 'Najpierw załaduj zestaw pytań';
      if (game.players.length === 0)
        return 'Nikt jeszcze nie dołączył — dodaj drużynę bez tabletu albo poczekaj na tablety';
      deal(start);
    },
    pick(index) {
      // The index is a position in the offer. Anything that is not an integer becomes -1, finds no
      // entry and is ignored.
      const entry = game.offer?.[readInteger(index) ?? -1];
      if (entry) deal((_, dealer) => useQuestion(game, entry.index, dealer));
    },
    bet(player, given) {
      if (!player || !isBetting(player)) return false;
      // The result is either a sentence or a checked table, so the string test tells refusal from
      // success. A refused table leaves the player's earlier bets as they were.
      const bets = validBets(given, player.bets.length, player.bundles);
      if (typeof bets !== 'string') takeBets(player, bets);
      publish();
      closeWhenReady();
      return typeof bets === 'string' ? bets : undefined;
    },
    ready(player, on) {
      if (!player || !isBetting(player)) return false;
      player.ready = on;
      publish();
      closeWhenReady();
      return true;
    },
    stopWaiting() {
      if (game.phase !== 'question') return;
      publish();
      closeWhenReady();
    },
    lock: lockBets,
    reopen() {
      if (game.phase === 'locked') advance(reopenBets);
    },
    reveal() {
      // From an open question this goes through locked to reveal in one call and publishes twice;
      // from locked this first step does nothing.
      lockBets();
      if (game.phase === 'locked') advance(reveal);
    },
    next() {
      if (game.phase === 'reveal') deal(next);
    },
    end() {
      if (game.active) advance(finish);
    },
    remove(id) {
      game.players = game.players.filter((player) => player.id !== id);
      publish();
      // The removed team may have been the last one the others were waiting for.
      closeWhenReady();
    },
    configure(seconds, categories) {
      // The value must be one of SECONDS, otherwise the old one stays. The ?? lets a matched 0
      // through, where || would throw it away.
      game.seconds = SECONDS.find((each) => each === readInteger(seconds)) ?? game.seconds;
      if (typeof categories === 'boolean') game.categories = categories;
      publish();
    },
  };
}
