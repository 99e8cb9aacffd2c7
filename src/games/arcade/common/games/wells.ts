/*
 * Keeps the rules of one well of falling blocks: steering, turning, landing and clearing rows.
 * Piece cells are absolute grid positions with y growing downwards, so a move shifts a copy, tests
 * it with hits and keeps it if nothing is in the way. The caller runs steerPiece with the elapsed
 * time and dropOnce whenever a row is due. dropOnce also locks a landed piece and brings in the
 * next one, after which the caller should look at alive.
 */
import { pick } from '../../../../core/common/chance.ts';
import { type Point, times } from '../kit/field.ts';
import type { Stage } from '../kit/game.ts';
import { cellCentre, type GridPlace } from '../kit/grid.ts';
import type { RetroPadState } from '../kit/pads.ts';

export const COLS = 9;
export const ROWS = 16;

/** Barwa u góry i u dołu cegiełki. */
export type Shades = readonly [string, string];

export interface Piece {
  c: Shades;
  b: readonly Point[];
}

export type WellGrid = (Shades | undefined)[][];

export interface Well {
  grid: WellGrid;
  piece: Piece;
  /** Czas zebrany na następny rząd w dół. */
  drop: number;
  moveWait: number;
  /** Skasowane rzędy. */
  score: number;
  alive: boolean;
  /**
   * The button as it was on the previous call, so holding it turns the piece once.
   */
  prevFire: boolean;
  /** Przesunięcie tylko dla oka: w kolumnach i w rzędach. */
  hx: number;
  fy: number;
  /** Gdzie studnia stoi, żeby iskry sypały się z właściwego rzędu. */
  place: GridPlace;
}

/**
 * Slashes separate rows and # marks a cell: '.#/.#/##' becomes (1,0), (1,1), (0,2) and (1,2).
 */
const piece = (picture: string, ...c: Shades): Piece => ({
  c,
  b: picture.split('/').flatMap((row, y) => [...row].flatMap((mark, x) => (mark === '#' ? { x, y } : []))),
});

export const PIECES: readonly Piece[] = [
  piece('##/##', '#f6d365', '#fda085'),
  piece('####', '#89f7fe', '#66a6ff'),
  piece('#./#./##', '#f6a6ff', '#b06bff'),
  piece('.#/.#/##', '#84fab0', '#8fd3f4'),
  piece('.##/##.', '#ff9a9e', '#fecfef'),
  piece('###/.#.', '#a18cd1', '#fbc2eb'),
  piece('##./.##', '#fddb92', '#d1fdff'),
];

/**
 * Sideways shifts tried after a turn, the smallest first, so a piece by a wall moves no further
 * than it must.
 */
const KICKS = [0, 1, -1, 2, -2];
/**
 * Builds a fresh array per call. Rows must not be shared, because lock writes into them in place.
 */
const emptyRow = () => times<Shades | undefined>(COLS, () => undefined);

export const shifted = (cells: readonly Point[], dx: number, dy: number): Point[] =>
  cells.map(({ x, y }) => ({ x: x + dx, y: y + dy }));

/**
 * Rows above the top read as undefined and count as free, so a piece may stick out there; the
 * sides and the floor still block.
 */
export const hits = (grid: WellGrid, cells: readonly Point[]): boolean =>
  cells.some(({ x, y }) => x < 0 || x >= COLS || y >= ROWS || grid[y]?.[x] !== undefined);

export const canFall = ({ grid, piece }: Well): boolean => !hits(grid, shifted(piece.b, 0, 1));

function spawn({ chance }: Stage): Piece {
  const { c, b } = pick(PIECES, chance);
  // A new object with new cells, since steering later assigns to piece.b and must not alter the
  // templates in PIECES.
  return { c, b: shifted(b, 3, 0) };
}

export const newWell = (place: GridPlace, stage: Stage): Well => ({
  grid: times(ROWS, emptyRow),
  piece: spawn(stage),
  drop: 0,
  moveWait: 0,
  score: 0,
  alive: true,
  prevFire: false,
  hx: 0,
  fy: 0,
  place,
});

/**
 * Turns a quarter about the mean of the cells and rounds back to the grid. A flat bar on columns 3
 * to 6 of row 0 has its centre at 4.5, 0 and becomes column 5, rows -1 to 2. A square lands on its
 * own cells.
 */
export function turnBlocks(cells: readonly Point[]): Point[] {
  const cx = cells.reduce((sum, { x }) => sum + x, 0) / cells.length;
  const cy = cells.reduce((sum, { y }) => sum + y, 0) / cells.length;
  return cells.map(({ x, y }) => ({
    x: Math.floor(cx - (y - cy) + 0.5),
    y: Math.floor(cy + (x - cx) + 0.5),
  }));
}

function rotate(well: Well, { sfx }: Stage) {
  const turned = turnBlocks(well.piece.b);
  const fitting = KICKS.map((kick) => shifted(turned, kick, 0)).find((cells) => !hits(well.grid, cells));
  // When no shift fits, the piece keeps its old position.
  if (!fitting) return;
  well.piece.b = fitting;
  sfx.play('rotate');
}

/** Ruch w bok i obrót. Spadaniem rządzi gra, bo automat i turniej mają inne tempo. */
export function steerPiece(well: Well, dt: number, pad: RetroPadState, stage: Stage): void {
  well.hx -= well.hx * Math.min(1, 14 * dt);
  well.moveWait -= dt;
  if (well.moveWait <= 0 && (pad.left || pad.right)) {
    const way = pad.left ? -1 : 1;
    const moved = shifted(well.piece.b, way, 0);
    if (!hits(well.grid, moved)) {
      well.piece.b = moved;
      // Cancels the jump for the eye: the piece is offset back to its old column, and the easing
      // above brings it to the new one.
      well.hx -= way;
      stage.sfx.play('move');
    }
    // Set even when the way is blocked, so a held direction is tried ten times a second at most.
    // Left wins if both are held.
    well.moveWait = 0.1;
  }
  if (pad.fire && !well.prevFire) rotate(well, stage);
  well.prevFire = pad.fire;
}

function lock(well: Well, { sfx, fx }: Stage) {
  // Cells above the top have no row and are dropped. splice swaps one cell in place and leaves the
  // row's length unchanged.
  for (const { x, y } of well.piece.b) well.grid[y]?.splice(x, 1, well.piece.c);
  const kept = well.grid.filter((row, y) => {
    if (row.includes(undefined)) return true;
    // y is still the row's index before removal, so the sparks fly from where the row stood.
    for (const [x, shades] of row.entries())
      fx.burst(cellCentre(well.place, { x, y }), shades?.[0] ?? '#fff', 6, 420, 9);
    return false;
  });
  const cleared = ROWS - kept.length;
  // Puts back as many empty rows on top as were cleared, so the grid keeps its 16 rows: clearing 2
  // leaves 14 and adds 2.
  well.grid = [...times(cleared, emptyRow), ...kept];
  well.score += cleared;
  sfx.play(cleared ? 'line' : 'place');
  fx.shake(0.06 + 0.12 * cleared);
}

/** Rząd w dół; `false`, gdy klocek osiadł i wszedł następny (albo się nie zmieścił). */
export function dropOnce(well: Well, stage: Stage): boolean {
  well.fy = 0;
  if (canFall(well)) {
    well.piece.b = shifted(well.piece.b, 0, 1);
    return true;
  }
  lock(well, stage);
  well.hx = 0;
  well.piece = spawn(stage);
  // Tested after full rows are gone, so a clearing that frees the top saves the game.
  if (hits(well.grid, well.piece.b)) {
    well.alive = false;
    stage.sfx.play('crash');
    stage.fx.shake(0.5);
  }
  return false;
}
