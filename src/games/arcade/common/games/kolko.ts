/*
 * Plays noughts and crosses up to three won rounds, between two people or against a computer on
 * side 1. Update either counts down after a finished round, moves the cursor of the side whose
 * turn it is, or lets the computer move once its thinking time has passed. Both kinds of move end
 * in place, which marks the cell, then passes the turn or closes the round. The computer searches
 * the whole game tree, while the demo bot follows simple rules and steers the cursor through a
 * pad.
 */
import { between, type Chance, pick } from '../../../../core/common/chance.ts';
import { countDown, H, type Point, times, W } from '../kit/field.ts';
import { drawStarter, endMatch, type RetroGameApi, type RetroGameOptions, setScores } from '../kit/game.ts';
import { cellCentre, type GridPlace, keyTowards } from '../kit/grid.ts';
import { across, downward, firstHeld, type RetroPadState, type Tapper, tapper } from '../kit/pads.ts';
import { type Pair, rivalOf, type Side, SOLO_NAMES, TEAM_COLORS } from '../kit/sides.ts';

export type Board = readonly (Side | undefined)[];
type Line = readonly [number, number, number];

export interface Kolko {
  board: Board;
  turn: Side;
  starter: Side;
  wins: Pair<number>;
  cursor: Pair<Point>;
  clock: number;
  /**
   * Clock time of each mark, indexed by cell like the board.
   */
  markedAt: number[];
  computerAt: number;
  /** Ile jeszcze stoi napis o losowaniu. */
  drawMessage: number;
  /**
   * Set while a finished round is on show; a draw has neither winner nor line.
   */
  over?: { at: number; winner?: Side; line?: Line };
  bot: { tap: Tapper; board?: Board; target: number; wait: number };
}

export const WIN_AT = 3;
export const PLACE: GridPlace = { x: W / 2 - 297, y: 0.58 * H - 297, cell: 198 };
const CELLS = times(9, (index) => index);
const LINES: readonly Line[] = [
  [0, 1, 2],
  [3, 4, 5],
  [6, 7, 8],
  [0, 3, 6],
  [1, 4, 7],
  [2, 5, 8],
  [0, 4, 8],
  [2, 4, 6],
];
const MARK_TONES = [
  { f: 523, f1: 784 },
  { f: 392, f1: 262 },
];

export const namesOf = (two: boolean): Pair<string> => (two ? ['Niebieski', 'Czerwony'] : SOLO_NAMES);
export const cellOf = (index: number): Point => ({ x: index % 3, y: Math.floor(index / 3) });
export const isDecided = ({ wins }: Kolko): boolean => Math.max(...wins) >= WIN_AT;
const freeCells = (board: Board) => CELLS.filter((cell) => board[cell] === undefined);
const marked = (board: Board, cell: number, side: Side) =>
  board.map((mark, at) => (at === cell ? side : mark));

/**
 * Undefined means play goes on, and an empty object means a full board without a line. Lines are
 * checked first, so a ninth mark that completes one still wins.
 */
function winnerOf(board: Board): { winner?: Side; line?: Line } | undefined {
  const line = LINES.find(
    ([a, b, c]) => board[a] !== undefined && board[a] === board[b] && board[a] === board[c],
  );
  if (line) return { winner: board[line[0]], line };
  return board.includes(undefined) ? undefined : {};
}

/** Pełne drzewo pustej planszy to pół miliona pozycji, a różnych jest sześć tysięcy. */
const solved = new Map<string, number>();

/** Wartość pozycji dla komputera. */
function minimax(board: Board, who: Side): number {
  const result = winnerOf(board);
  if (result) return result.winner === undefined ? 0 : result.winner === 1 ? 10 : -10;
  // The side's digit followed by the cells joined with commas. Empty cells leave nothing between
  // the commas, so different positions keep different keys.
  const key = `${who}${board}`;
  let value = solved.get(key);
  if (value === undefined) {
    const values = freeCells(board).map((cell) => minimax(marked(board, cell, who), rivalOf(who)));
    value = who === 1 ? Math.max(...values) : Math.min(...values);
    solved.set(key, value);
  }
  return value;
}

/**
 * Needs at least one free cell. Apart from the blind moves, it rates each cell by the position
 * after its own mark with side 0 to reply, and picks at random among equals so that games vary.
 */
export function cpuMove(board: Board, chance: Chance): number {
  const free = freeCells(board);
  // Czasem na oślep, żeby dało się z nim wygrać.
  if (chance() < 0.22) return pick(free, chance);
  const value = (cell: number) => minimax(marked(board, cell, 1), 0);
  const best = Math.max(...free.map(value));
  return pick(
    free.filter((cell) => value(cell) === best),
    chance,
  );
}

function place(game: Kolko, cell: number, api: RetroGameApi) {
  const { turn, clock } = game;
  // The board is replaced, not changed in place: the demo bot compares references to notice a new
  // position, and the search can share boards freely.
  game.board = marked(game.board, cell, turn);
  game.markedAt[cell] = clock;
  api.sfx.tone({ ...MARK_TONES[turn], dur: 0.12, vol: 0.35 });
  api.fx.ring(cellCentre(PLACE, cellOf(cell)), TEAM_COLORS[turn]);
  const result = winnerOf(game.board);
  if (!result) {
    game.turn = rivalOf(turn);
    game.computerAt = clock + between(0.55, 0.95, api.chance);
    return;
  }
  game.over = { at: clock, ...result };
  // The opening move alternates after each finished round, draws included, whoever won.
  game.starter = rivalOf(game.starter);
  if (!result.line) return api.sfx.play('draw');
  // Only the side that has just moved can complete a line, so turn is the winner here.
  game.wins[turn]++;
  setScores(api, game.wins);
  for (const won of result.line) api.fx.burst(cellCentre(PLACE, cellOf(won)), '#facc15', 26, 520, 8);
  api.fx.shake(0.3);
  if (!isDecided(game)) api.sfx.play(!api.two && turn === 1 ? 'lose' : 'line');
}

function playerTurn(game: Kolko, pressed: RetroPadState, api: RetroGameApi) {
  const cursor = game.cursor[game.turn];
  // Adding 3 keeps the remainder from going negative: left from column 0 gives (0 − 1 + 3) % 3 =
  // 2, the far edge.
  cursor.x = (cursor.x + across(pressed) + 3) % 3;
  cursor.y = (cursor.y + downward(pressed) + 3) % 3;
  if (firstHeld(pressed)) api.sfx.play('move');
  if (!pressed.fire) return;
  const cell = cursor.y * 3 + cursor.x;
  if (game.board[cell] === undefined) place(game, cell, api);
  else api.sfx.play('wall');
}

/**
 * Assigned over the running game, so wins, cursors and clock survive. The explicit undefined for
 * over is needed to clear the old result, and computerAt 0 lets the computer open without a pause.
 */
const newRound = (turn: Side) => ({
  board: CELLS.map(() => undefined),
  turn,
  over: undefined,
  computerAt: 0,
  markedAt: [],
});

function demoTarget({ board, turn }: Kolko, chance: Chance): number {
  const free = freeCells(board);
  const winning = (side: Side) => free.find((cell) => winnerOf(marked(board, cell, side))?.winner === side);
  // Completing its own line comes before blocking the rival's.
  const forced = winning(turn) ?? winning(rivalOf(turn));
  if (forced !== undefined) return forced;
  if (free.includes(4) && chance() < 0.8) return 4;
  const corners = free.filter((cell) => [0, 2, 6, 8].includes(cell));
  return pick(corners.length && chance() < 0.7 ? corners : free, chance);
}

export const kolko: RetroGameOptions<Kolko> = {
  id: 'kolko',
  reset(api) {
    api.versus = true;
    const starter = drawStarter(api);
    return {
      ...newRound(starter),
      starter,
      wins: [0, 0],
      cursor: [cellOf(4), cellOf(4)],
      clock: 0,
      drawMessage: api.two ? 2.5 : 0,
      bot: { tap: tapper(0.24), target: 4, wait: 0 },
    };
  },

  update(game, dt, { rising, secondPad }, api) {
    game.clock += dt;
    game.drawMessage = countDown(game.drawMessage, dt);
    if (game.over) {
      const since = game.clock - game.over.at;
      if (!isDecided(game) && since > 2) Object.assign(game, newRound(game.starter));
      else if (since > 2.2) endMatch(api, game.wins);
    } else if (api.two || game.turn === 0) {
      // With a single pad both players take turns on pad 0.
      playerTurn(game, rising[secondPad ? game.turn : 0], api);
    } else if (game.clock >= game.computerAt) {
      const cell = cpuMove(game.board, api.chance);
      game.cursor[1] = cellOf(cell);
      place(game, cell, api);
    }
  },

  bot(game, dt, { chance }) {
    const { bot, board, turn } = game;
    if (game.over || game.drawMessage > 0) return {};
    // A changed board means a new turn, so the target is chosen once per move and followed by half
    // a second of rest.
    if (bot.board !== board) Object.assign(bot, { board, target: demoTarget(game, chance), wait: 0.5 });
    bot.wait -= dt;
    const pad = bot.tap(dt, bot.wait > 0 ? undefined : keyTowards(game.cursor[turn], cellOf(bot.target)));
    return turn === 0 ? { p1: pad } : { p2: pad };
  },

  idleHud: ({ two }) =>
    `Kółko i krzyżyk · ${two ? '2 graczy, każdy swoim padem albo na zmianę jednym' : 'grasz z komputerem'} · do 3 wygranych`,
  hud({ wins }, { two }) {
    const [blue, red] = namesOf(two);
    return `Strzałki — wybór pola · X — postaw znak · ${blue} ${wins[0]} : ${wins[1]} ${red}`;
  },
};
