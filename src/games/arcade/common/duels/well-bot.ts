/*
 * Plays a well without a human. For each new piece it tries every turn and column on copies,
 * scores the stack that would result, then presses keys frame by frame until the piece matches the
 * best plan. The plan, the delay and the press toggle live in the closure, so each well needs its
 * own bot.
 */
import {
  COLS,
  hits,
  type Piece,
  ROWS,
  shifted,
  turnBlocks,
  type Well,
  type WellGrid,
} from '../games/wells.ts';
import { type Point, times } from '../kit/field.ts';
import { hold, RELEASED, type RetroPadState } from '../kit/pads.ts';

interface Plan {
  rotations: number;
  column: number;
}

const THINKING_SECONDS = 0.25;

const leftmost = (cells: readonly Point[]) => Math.min(...cells.map(({ x }) => x));

/** Pełne rzędy są dobre; wysoki stos, dziury i schody złe. */
function worth(grid: WellGrid, cells: readonly Point[]): number {
  // A fresh table of booleans, so marking the trial cells leaves the real grid alone.
  const filled = grid.map((row) => row.map(Boolean));
  for (const { x, y } of cells) filled[y]?.splice(x, 1, true);
  let score = 7.6 * filled.filter((row) => row.every(Boolean)).length;
  let neighbour: number | undefined;
  for (const column of times(COLS, (x) => filled.map((row) => row[x]))) {
    const height = column.includes(true) ? ROWS - column.indexOf(true) : 0;
    // A column 4 high with 3 cells filled has 1 hole and costs 0.51 * 4 + 3.6 = 5.64, before the
    // step to its neighbour. The first column has no neighbour and pays for no step.
    const holes = height - column.filter(Boolean).length;
    score -= 0.51 * height + 3.6 * holes + 0.18 * Math.abs(height - (neighbour ?? height));
    neighbour = height;
  }
  return score;
}

function planFor({ grid, piece }: Well): Plan {
  let best = { rotations: 0, column: 3, score: Number.NEGATIVE_INFINITY };
  let turned = piece.b;
  for (let rotations = 0; rotations < 4; rotations++) {
    for (let column = 0; column < COLS; column++) {
      let cells = shifted(turned, column - leftmost(turned), 0);
      if (hits(grid, cells)) continue;
      while (!hits(grid, shifted(cells, 0, 1))) cells = shifted(cells, 0, 1);
      // A resting place that sticks out above the top is refused. If every place is, the starting
      // plan of no turns and column 3 remains.
      if (cells.some(({ y }) => y < 0)) continue;
      const score = worth(grid, cells);
      // Strictly greater, so a tie keeps the plan with fewer turns, then the one further left.
      if (score > best.score) best = { rotations, column, score };
    }
    turned = turnBlocks(turned);
  }
  return best;
}

export type WellBot = (dt: number) => RetroPadState;

export function wellBot(well: Well): WellBot {
  let planned: Piece | undefined;
  let plan: Plan = { rotations: 0, column: 0 };
  let delay = 0;
  let even = false;

  return (dt) => {
    if (!well.alive) return RELEASED;
    // Compares the object, not the shape, so two equal pieces in a row each get their own plan.
    if (planned !== well.piece) {
      planned = well.piece;
      plan = planFor(well);
      delay = THINKING_SECONDS;
    }
    even = !even;
    delay -= dt;
    if (delay > 0) return RELEASED;
    if (plan.rotations > 0) {
      // Obraca tylko nowe wciśnięcie, więc co drugą klatkę bot puszcza ogień.
      if (even) plan.rotations--;
      return hold(even ? 'fire' : undefined);
    }
    // Measured on the live piece each frame, so a shift caused by turning is corrected before it
    // is pushed down.
    const offset = leftmost(well.piece.b) - plan.column;
    if (offset === 0) return hold('down');
    return hold(offset > 0 ? 'left' : 'right');
  };
}
