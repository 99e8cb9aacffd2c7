/*
 * Paints a falling-block well: ground, grid, settled bricks, then the moving piece. Bricks are
 * drawn once per shade set and scaled to the cell afterwards.
 */
import { COLS, canFall, ROWS, type Shades, type Well } from '../../common/games/wells.ts';
import { blend, box, type Ctx, gridLines, sprite, stroke } from '../kit/paint.ts';

/**
 * Keyed by object identity, so equal shades in a new array would get another canvas.
 */
const bricks = new Map<Shades, HTMLCanvasElement>();

export function brickOf(shades: Shades): HTMLCanvasElement {
  const brick =
    bricks.get(shades) ??
    sprite(64, 64, (ctx) => {
      box(ctx, 3, 3, 58, 58, 10, blend(ctx, 3, 61, ...shades));
      box(ctx, 10, 8, 44, 9, 5, '#ffffff66');
    });
  bricks.set(shades, brick);
  return brick;
}

export function paintWell(ctx: Ctx, well: Well, ground: string, edge: string): void {
  const { x, y, cell } = well.place;
  const paintBrick = (shades: Shades, column: number, row: number) =>
    row >= -1 && ctx.drawImage(brickOf(shades), x + column * cell, y + row * cell, cell, cell);

  box(ctx, x - 14, y - 14, COLS * cell + 28, ROWS * cell + 28, 18, ground);
  stroke(ctx, edge, 4);
  gridLines(ctx, cell, '#ffffff12', [x, y, COLS * cell, ROWS * cell]);
  for (const [row, cells] of well.grid.entries()) {
    for (const [column, shades] of cells.entries()) if (shades) paintBrick(shades, column, row);
  }
  if (!well.alive) return;
  // The fractional drop applies only while the piece can fall; otherwise a resting piece would be
  // drawn sunk into what holds it.
  const lowered = canFall(well) ? well.fy : 0;
  for (const block of well.piece.b) paintBrick(well.piece.c, block.x + well.hx, block.y + lowered);
}
