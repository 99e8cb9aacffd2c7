import { counted } from '../../../core/common/polish.ts';
import { readList, readRecord, textOf } from '../../../core/common/read.ts';
import {
  type Cell,
  cellKey,
  isSunk,
  keptShips,
  readBoardSize,
  type ShipPlacement,
  type ShipsShotMap,
  shipAt,
  veiledFleet,
} from '../../../ui/common/ships-board.ts';

/** Statki Solo: strzela gospodarz, a trafienia wygrywają nagrody. */

export const CONFIG_ADDRESS = '/api/statki-solo/config';
export const AIM_WINDOW_SECONDS = 10;

export interface ShipsSoloConfig {
  boardSize: number;
  ships: ShipPlacement[];
  rewards: string[];
  /** `per_hit`, `per_ship`, `buciki` albo `buciki_2`; nieznany gra się jak pierwszy. */
  rewardMode: string;
  soundtrack: string;
  soundtrackLoop: boolean;
}

export interface SoloShot {
  hit: boolean;
  reward: string | null;
  shipSize: number | null;
}

export interface SoloAim {
  aimRow: number | null;
  aimCol: number | null;
  /** `pad`: palec wskazuje całe pole; `col` i `row`: najpierw kolumna, potem wiersz. */
  phase: string;
}

export interface ShipsSoloGame extends ShipsSoloConfig, SoloAim {
  questionId: 'standalone';
  shipsHitOrder: number[];
  totalHits: number;
  shots: ShipsShotMap<SoloShot>;
  lastShot: (Cell & SoloShot) | null;
  gameEnded: boolean;
}

/** Bez `hit` nikt nie strzelał: to gospodarz skończył grę. */
export interface SoloShotResult extends Partial<Cell & SoloShot> {
  questionId?: string;
  hitCount?: number;
  /** Dla stron bez praw gospodarza: tyle floty już widać. */
  ships?: ShipPlacement[];
  shots: ShipsSoloGame['shots'];
  gameEnded: boolean;
  phase?: string;
}

export const noAim = (): SoloAim => ({ aimRow: null, aimCol: null, phase: 'col' });

/** Plik leży tak, jak go przysłano, więc każdy czyta go tędy. Starsze mają nagrody pod kluczami. */
export function readSoloConfig(raw: unknown): ShipsSoloConfig {
  const { boardSize, ships, rewards, rewardMode, soundtrack, soundtrackLoop } = readRecord(raw) ?? {};
  const size = readBoardSize(boardSize);
  return {
    boardSize: size,
    ships: keptShips(ships, size),
    rewards: (readList(rewards) ?? Object.values(readRecord(rewards) ?? {}).filter(Boolean)).map(textOf),
    rewardMode: textOf(rewardMode) || 'per_hit',
    soundtrack: textOf(soundtrack),
    soundtrackLoop: soundtrackLoop !== false,
  };
}

export const newSoloGame = (config: unknown): ShipsSoloGame => ({
  questionId: 'standalone',
  ...readSoloConfig(config),
  shipsHitOrder: [],
  totalHits: 0,
  shots: {},
  ...noAim(),
  lastShot: null,
  gameEnded: false,
});

/** Gra dla stron bez praw gospodarza: bez floty i bez nagród, które jeszcze nie padły. */
export const veiledSoloGame = (game: ShipsSoloGame): ShipsSoloGame => ({
  ...game,
  ships: veiledFleet(game.ships, game.shots),
  rewards: [],
});

export const totalMasts = (ships: readonly ShipPlacement[]): number =>
  ships.reduce((sum, { size }) => sum + size, 0);

export const bottles = (count: number): string =>
  `${'🥃'.repeat(count)} ${counted(count, 'flaszka', 'flaszki', 'flaszek')}`;

/** Ile flaszek daje trafienie; zero, gdy gra się o nagrody z listy. */
function bottlesFor(mode: string, shipSize: number): number {
  if (mode === 'buciki') return shipSize;
  return mode === 'buciki_2' ? 1 : 0;
}

/** Co gracz zabiera ze sobą; flaszki w jednej sumie. */
export function wonPrizes({ shots, rewardMode }: Pick<ShipsSoloGame, 'shots' | 'rewardMode'>): string[] {
  const won = Object.values(shots).flatMap((shot) => (shot?.reward ? [shot] : []));
  const sum = won.reduce((total, { shipSize }) => total + bottlesFor(rewardMode, shipSize ?? 0), 0);
  return sum > 0 ? [counted(sum, 'flaszka', 'flaszki', 'flaszek')] : won.map(({ reward }) => reward ?? '');
}

function takeReward(game: ShipsSoloGame, ship: ShipPlacement): string | null {
  const count = bottlesFor(game.rewardMode, ship.size);
  if (count > 0) return `${bottles(count)}!`;
  if (game.rewardMode !== 'per_ship') return game.rewards[game.totalHits++] || null;
  const index = game.ships.indexOf(ship);
  if (game.shipsHitOrder.includes(index)) return null;
  return game.rewards[game.shipsHitOrder.push(index) - 1] || null;
}

/** Nic, gdy gra się skończyła albo w to pole już strzelano. */
export function fireSoloShot(game: ShipsSoloGame, { row, col }: Cell): SoloShotResult | undefined {
  const key = cellKey(row, col);
  if (game.gameEnded || game.shots[key]) return undefined;
  const ship = shipAt(game.ships, key);
  const shot = {
    hit: Boolean(ship),
    reward: ship ? takeReward(game, ship) : null,
    shipSize: ship?.size ?? null,
  };
  game.shots[key] = shot;
  game.lastShot = { row, col, ...shot };
  Object.assign(game, noAim());
  game.gameEnded = game.ships.every((each) => isSunk(each, game.shots));
  const hitCount = game.rewardMode === 'per_ship' ? game.shipsHitOrder.length : game.totalHits;
  return { ...game.lastShot, hitCount, shots: game.shots, gameEnded: game.gameEnded, phase: game.phase };
}

declare module '../../quiz/common/state.ts' {
  interface UpdateStatePayload {
    shipsSoloGame?: ShipsSoloGame | null;
  }
}

declare module '../../../core/common/events.ts' {
  interface PageToServer {
    ships_solo_init: (config: Partial<ShipsSoloConfig>) => void;
    ships_solo_aim: (aim: Partial<SoloAim> & { questionId?: string }) => void;
    ships_solo_shot: (shot: Cell & { questionId?: string }) => void;
    ships_solo_end: (nothing: Record<string, never>) => void;
    ships_solo_reset: () => void;
    ships_solo_volume: (level: { volume: number }) => void;
    ships_solo_get_state: () => void;
  }
  interface ServerToPage {
    ships_solo_state: (game: ShipsSoloGame | null) => void;
    ships_solo_aim_update: (aim: SoloAim) => void;
    ships_solo_timeout: () => void;
    ships_solo_shot_result: (result: SoloShotResult) => void;
    ships_solo_stop_music: () => void;
    /** Zapisano inną planszę; bez treści, bo słyszą to też goście. */
    ships_solo_config_saved: () => void;
  }
}
