import {
  type Cell,
  cellKey,
  keptShips,
  readBoardSize,
  type ShipPlacement,
  type ShipsShotMap,
  shipAt,
} from '../../../ui/common/ships-board.ts';
import type { QuizQuestion } from '../../quiz/common/quiz-file.ts';

/** Pytanie o statki: cała sala strzela do jednej floty, każdy raz na turę. */

const POINTS_PER_MAST = 100;

export interface ShipsGame {
  questionId: string;
  boardSize: number;
  ships: ShipPlacement[];
  /** `players`: kto strzelił w pole w turze `turn`, w której padło pierwszy raz. */
  shots: ShipsShotMap<{ players: string[]; turn: number }>;
  currentTurn: number;
  playersShot: Set<string>;
  gameEnded: boolean;
}

export interface ShipsPlayerStats {
  nick: string;
  hits: number;
  misses: number;
}

/** Gra tak, jak idzie w `update_state`. */
export interface SentShipsGame extends Omit<ShipsGame, 'shots' | 'playersShot'> {
  shots: ShipsShotMap;
  playersShot: string[];
  playerStats: Record<string, ShipsPlayerStats>;
}

export interface ShipsGameUpdatePayload {
  questionId: string;
  /** Nasza strona gościa dostaje tylko pola, które doszły od poprzedniej wiadomości. */
  shots: ShipsShotMap;
  /** Dla stron bez praw gospodarza, gdy padło trafienie: tyle floty już widać. */
  ships?: ShipPlacement[];
  currentTurn: number;
  hasShotThisTurn: boolean;
  gameEnded: boolean;
  showStats?: boolean;
  showCorrect?: boolean;
}

export function newShipsGame({ id, boardSize, ships }: QuizQuestion): ShipsGame {
  const size = readBoardSize(boardSize);
  return {
    questionId: id,
    boardSize: size,
    ships: keptShips(ships, size),
    shots: {},
    currentTurn: 0,
    playersShot: new Set(),
    gameEnded: false,
  };
}

/**
 * Zapisuje strzał i oddaje zmiany punktów. Maszt trafiony w jednej turze przez kilku
 * dzieli się po równo, więc wcześniejsi strzelcy oddają część swoich.
 */
export function fireShot(game: ShipsGame, shooter: string, { row, col }: Cell): Map<string, number> {
  const key = cellKey(row, col);
  const shot = game.shots[key] ?? {
    hit: Boolean(shipAt(game.ships, key)),
    players: [],
    turn: game.currentTurn,
  };
  const changes = new Map<string, number>();
  game.playersShot.add(shooter);
  if (shot.turn !== game.currentTurn) return changes;

  const earlier = shot.players;
  game.shots[key] = { ...shot, players: [...earlier, shooter] };
  if (!shot.hit) return changes;
  const share = (among: number) => Math.floor(POINTS_PER_MAST / among);
  for (const id of earlier) changes.set(id, share(earlier.length + 1) - share(earlier.length));
  return changes.set(shooter, share(earlier.length + 1));
}

/** Telefon wrócił pod nowym numerem: bez tego strzeliłby drugi raz, a jego strzały zostałyby niczyje. */
export function handOver(game: ShipsGame, from: string, to: string): void {
  if (game.playersShot.delete(from)) game.playersShot.add(to);
  for (const shot of Object.values(game.shots)) {
    shot.players = shot.players.map((id) => (id === from ? to : id));
  }
}

export function sentGame(game: ShipsGame, nickOf: (id: string) => string | undefined): SentShipsGame {
  const playerStats: SentShipsGame['playerStats'] = {};
  for (const { hit, players } of Object.values(game.shots)) {
    for (const id of players) {
      playerStats[id] ??= { nick: nickOf(id) ?? 'Nieznany', hits: 0, misses: 0 };
      playerStats[id][hit ? 'hits' : 'misses']++;
    }
  }
  return { ...game, playersShot: [...game.playersShot], playerStats };
}

export function mostShotsFirst({ playerStats }: SentShipsGame): [string, ShipsPlayerStats][] {
  const total = ({ hits, misses }: ShipsPlayerStats) => hits + misses;
  return Object.entries(playerStats).sort(([, a], [, b]) => total(b) - total(a));
}

export const roundTitle = ({ currentTurn }: SentShipsGame, turnOver = false): string =>
  `Runda ${currentTurn + 1}${turnOver ? ' zakończona' : ''}`;

/** Pola stanu po wiadomości `ships_game_update`; nic, gdy mówi o innym pytaniu. */
export function afterUpdate(game: SentShipsGame | null | undefined, update: ShipsGameUpdatePayload) {
  if (game?.questionId !== update.questionId) return undefined;
  const { shots, ships = game.ships, currentTurn, gameEnded, showStats, showCorrect } = update;
  return {
    shipsGame: { ...game, ships, shots: { ...game.shots, ...shots }, currentTurn, gameEnded },
    ...(showStats !== undefined && { showStats, showCorrect }),
  };
}

interface ShipsShot extends Cell {
  questionId: string;
  /** Tura, w którą gość celował: spóźniony strzał nie liczy się w następnej. */
  about?: number;
  playerNick?: string;
  team?: string | null;
}

declare module '../../quiz/common/state.ts' {
  interface UpdateStatePayload {
    shipsGame?: SentShipsGame | null;
  }
}

declare module '../../../core/common/events.ts' {
  interface PageToServer {
    ships_shot: (shot: ShipsShot) => void;
    ships_next_turn: (game: { questionId: string }) => void;
    ships_end_game: (game: { questionId: string }) => void;
    admin_show_ships_stats: () => void;
    admin_show_ships_answer: () => void;
  }
  interface ServerToPage {
    ships_game_update: (update: ShipsGameUpdatePayload) => void;
  }
}
