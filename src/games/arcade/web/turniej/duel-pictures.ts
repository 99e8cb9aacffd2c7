import { cellKey } from '../../common/duels/fleets.ts';
import type { BlocksDuel } from '../../common/duels/klocki.ts';
import { COURT, HALF_PADDLE, onCourt, type PaddleDuel, TO } from '../../common/duels/paletki.ts';
import { allCells, MAX_SHOTS, type ShipsDuel, shipsBanner } from '../../common/duels/statki.ts';
import type { SnakeBoard } from '../../common/games/snakes.ts';
import { PLACE } from '../../common/games/waz.ts';
import { COLS, ROWS } from '../../common/games/wells.ts';
import { W } from '../../common/kit/field.ts';
import { cellCentre } from '../../common/kit/grid.ts';
import { COLOR_OF, otherTeam, TEAMS, type Team, type Teams } from '../../common/tournament/teams.ts';
import { paintDeadSnakes, paintLawn, paintSnakes } from '../games/snake-board.ts';
import { paintWell } from '../games/well.ts';
import { write } from '../kit/lettering.ts';
import { box, type Ctx, circle, disc, glow, rect, round, stroke } from '../kit/paint.ts';

export const YELLOW = '#f1c40f';
const GROUND_OF: Teams<string> = { blue: '#142846eb', red: '#461614eb' };

function paintGameOver(ctx: Ctx, x: number, y: number, w: number, h: number) {
  box(ctx, x, y, w, h, 12, '#04060c9e');
  write(ctx, 'GAME OVER', x + w / 2, y + h / 2, { size: 64, color: YELLOW, outlined: true, max: 0.9 * w });
}

export function paintSnakeDuel(ctx: Ctx, board: SnakeBoard): void {
  paintLawn(ctx, PLACE);
  paintSnakes(ctx, board, PLACE);
  paintDeadSnakes(ctx, board, PLACE);
}

export function paintBlocksDuel(ctx: Ctx, { wells }: BlocksDuel): void {
  for (const team of TEAMS) {
    const { x, y, cell } = wells[team].place;
    paintWell(ctx, wells[team], GROUND_OF[team], COLOR_OF[team]);
    if (!wells[team].alive) paintGameOver(ctx, x - 8, y - 8, COLS * cell + 16, ROWS * cell + 16);
  }
}

function paintSea(ctx: Ctx, game: ShipsDuel, team: Team) {
  const side = game[team];
  const { x, y, cell } = side.place;
  const size = game.n * cell;
  const onTurn = !game.finished && game.turn === team;
  box(ctx, x - 14, y - 14, size + 28, size + 28, 16, GROUND_OF[team]);
  if (onTurn) {
    stroke(ctx, `${COLOR_OF[team]}44`, 24);
    stroke(ctx, COLOR_OF[team], 7);
  }
  for (const spot of allCells(game.n)) {
    const centre = cellCentre(side.place, spot);
    const square = (inset: number, color: string) =>
      box(
        ctx,
        centre.x - cell / 2 + inset,
        centre.y - cell / 2 + inset,
        cell - 2 * inset,
        cell - 2 * inset,
        6,
        color,
      );
    const shot = side.shots.get(cellKey(spot));
    square(2, '#ffffff14');
    if (shot === 'miss') disc(ctx, centre.x, centre.y, 0.14 * cell, '#ffffff88');
    if (shot === 'hit') {
      glow(ctx, centre.x, centre.y, cell, YELLOW);
      square(5, YELLOW);
    }
  }
  if (side.fired >= MAX_SHOTS) return paintGameOver(ctx, x - 8, y - 8, size + 16, size + 16);
  if (!onTurn) return;
  const aim = cellCentre(side.place, side);
  round(ctx, aim.x - cell / 2, aim.y - cell / 2, cell, cell, 8);
  stroke(ctx, COLOR_OF[team], 7);
  circle(ctx, aim.x, aim.y, 0.26 * cell);
  stroke(ctx, '#fff', 3);
}

export function paintShipsDuel(ctx: Ctx, game: ShipsDuel): void {
  for (const team of TEAMS) paintSea(ctx, game, team);
  const shotColor = game.pulse?.hit ? YELLOW : '#ecf0f1';
  const color = game.pulse ? shotColor : COLOR_OF[game.turn];
  write(ctx, shipsBanner(game), W / 2, game.blue.place.y - 70, { size: 54, color });
}

export function paintPaddleDuel(ctx: Ctx, { paddles, ball, points }: PaddleDuel): void {
  const { x, y, w, h } = COURT;
  box(ctx, x - 10, y - 10, w + 20, h + 20, 14, '#080c12eb');
  stroke(ctx, '#ffffff55', 4);
  for (let top = y; top < y + h; top += 22) rect(ctx, W / 2 - 1.5, top, 3, 10, '#ffffff38');
  for (const team of TEAMS) {
    const centre = onCourt({ x: team === 'blue' ? 0.0525 : 0.9475, y: paddles[team] });
    glow(ctx, centre.x, centre.y, 54, COLOR_OF[team], 120);
    box(
      ctx,
      centre.x - 0.0125 * w,
      centre.y - HALF_PADDLE * h,
      0.025 * w,
      2 * HALF_PADDLE * h,
      6,
      COLOR_OF[team],
    );
  }
  const spot = onCourt(ball);
  glow(ctx, spot.x, spot.y, 44, '#ffffff');
  disc(ctx, spot.x, spot.y, 0.014 * w, '#fff');
  for (const [side, team] of TEAMS.entries()) {
    if (points[otherTeam(team)] >= TO) paintGameOver(ctx, x + (side * w) / 2, y, w / 2, h);
  }
}
