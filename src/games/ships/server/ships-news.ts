/*
 * Sends shots to open pages as `ships_game_update`, in full to screens and in small portions to
 * phones. `soon` asks two throttled senders, each with its own gap, while `now` bypasses them and
 * `toShooter` answers a single phone. The last part shapes the full quiz state for phones: shared
 * fields first, then extras worked out for each one.
 */
import { atMostEvery } from '../../../core/server/broadcast.ts';
import type { GameIo, GameSocket } from '../../../core/server/core.ts';
import { type Cell, cellKey, type ShipsShotMap } from '../../../ui/common/ships-board.ts';
import type { QuizGameState } from '../../quiz/common/game.ts';
import { PHONE_PAGE } from '../../quiz/common/phone-state.ts';
import type { QuizExtension } from '../../quiz/server/extension.ts';
import { mostShotsFirst, type ShipsGame } from '../common/ships-game.ts';

const SCREEN_GAP_MS = 200;
/** Cudze strzały mogą na telefonie chwilę poczekać. */
const PHONE_GAP_MS = 2000;
const PHONE_TABLE_ROWS = 5;

const onlyHits = (shots: [string, { hit: boolean }][]): ShipsShotMap =>
  Object.fromEntries(shots.map(([key, { hit }]) => [key, { hit }]));

/** Wiadomości `ships_game_update`. Mapa strzałów z numerami połączeń rośnie z salą, więc telefony jej nie dostają. */
export function createShipsNews(io: GameIo, state: QuizGameState, current: () => ShipsGame | null) {
  // How many shots of each game phones were already told about. A new game object starts from
  // zero, and the entry does not keep a finished game in memory.
  const toldPhones = new WeakMap<ShipsGame, number>();

  function tell(socket: GameSocket, game: ShipsGame, shots: ShipsShotMap) {
    const { questionId, currentTurn, gameEnded } = game;
    // After the end the flags are left out, and `afterUpdate` then leaves the page's own values
    // untouched.
    const flags = gameEnded ? {} : { showStats: state.showStats, showCorrect: state.showCorrect };
    const hasShotThisTurn = !gameEnded && game.playersShot.has(socket.id);
    socket.emit('ships_game_update', {
      questionId,
      shots,
      currentTurn,
      hasShotThisTurn,
      gameEnded,
      ...flags,
    });
  }

  function send(game: ShipsGame, shots: ShipsShotMap, toPhones: boolean) {
    for (const socket of io.sockets.sockets.values()) {
      // One comparison serves both groups: `toPhones` true picks phones, false picks everything
      // else.
      if ((socket.data.page === PHONE_PAGE) === toPhones) tell(socket, game, shots);
    }
  }

  function tellScreens() {
    const game = current();
    if (game) send(game, game.shots, false);
  }

  function tellPhones() {
    const game = current();
    if (!game) return;
    const shots = Object.entries(game.shots);
    // With 3 shots told and 5 on the map, only the last 2 go out. This relies on new shots landing
    // at the end; another shooter in a known field rewrites its entry without moving it.
    send(game, onlyHits(shots.slice(toldPhones.get(game) ?? 0)), true);
    // The count belongs to the game, not to a phone, so one that joins later does not get earlier
    // shots from here.
    toldPhones.set(game, shots.length);
  }

  const gathered = [atMostEvery(SCREEN_GAP_MS, tellScreens), atMostEvery(PHONE_GAP_MS, tellPhones)];
  return {
    /** Telefon nie zna floty, więc o własnym strzale dowiaduje się od razu. */
    toShooter(socket: GameSocket, game: ShipsGame, { row, col }: Cell) {
      // The same shot goes out again with the next portion for phones; pages merge by field, so
      // the repeat changes nothing.
      const own = Object.entries(game.shots).filter(([key]) => key === cellKey(row, col));
      if (socket.data.page === PHONE_PAGE) tell(socket, game, onlyHits(own));
    },
    soon() {
      for (const news of gathered) news.request();
    },
    now() {
      // Waiting sends are dropped first, or they would repeat the same news a moment later.
      for (const news of gathered) news.cancel();
      tellScreens();
      tellPhones();
    },
  };
}

/** Telefon dostaje czoło tabeli i własny wiersz; cały stan idzie do niego raz na turę, na jej początku. */
export const shipsOnPhones: Pick<QuizExtension, 'phoneFields' | 'phoneExtras'> = {
  // Shots, shooters and statistics are emptied here because `phoneExtras` supplies them, cut down
  // for each phone.
  phoneFields({ shipsGame, activeQuestion }) {
    if (activeQuestion?.type !== 'SHIPS') return {};
    return {
      showStats: false,
      activeQuestion: { ...activeQuestion, ships: undefined },
      shipsGame: shipsGame && { ...shipsGame, shots: {}, playersShot: [], playerStats: {} },
    };
  },
  // The hits, leaders and set of shooters are worked out once; the returned function runs per
  // phone and only picks from them.
  phoneExtras({ shipsGame, showStats }) {
    if (!shipsGame) return undefined;
    const shots = onlyHits(Object.entries(shipsGame.shots));
    const leaders = Object.fromEntries(mostShotsFirst(shipsGame).slice(0, PHONE_TABLE_ROWS));
    const fired = new Set(shipsGame.playersShot);
    return (id) => {
      const own = shipsGame.playerStats[id];
      // A guest already among the leaders keeps one row, since the key is the same; others make it
      // six at most.
      const playerStats = own ? { ...leaders, [id]: own } : leaders;
      return {
        showStats,
        shipsGame: { ...shipsGame, shots, playersShot: fired.has(id) ? [id] : [], playerStats },
      };
    };
  },
};
