/*
 * Draws noughts and crosses: the grid, the cursor, the marks, the winning line and the message
 * above the board. Marks and the winning line animate by age, the game clock minus the moment
 * stored in the game, so no animation state is kept here. The attract screen reuses paintMark with
 * ages made from the wall clock.
 */
import { clamp } from '../../../../core/common/numbers.ts';
import { cellOf, isDecided, type Kolko, namesOf, PLACE } from '../../common/games/kolko.ts';
import { mix, type Point, TAU, W } from '../../common/kit/field.ts';
import { cellCentre } from '../../common/kit/grid.ts';
import { type Side, TEAM_COLORS } from '../../common/kit/sides.ts';
import type { Pictures } from '../kit/kit.ts';
import { scoreLine, write } from '../kit/lettering.ts';
import { box, type Ctx, faded, glow, gridLines, line, pool, stroke } from '../kit/paint.ts';

const YELLOW = '#facc15';
const SIGNS = ['✕', '◯'];
const RADIUS = 0.3 * PLACE.cell;
const centreOf = (cell: number) => cellCentre(PLACE, cellOf(cell));

/**
 * Draws the first part of a segment. Zero or less draws nothing and anything above 1 counts as
 * complete, so callers can pass raw time ratios.
 */
function growingLine(ctx: Ctx, from: Point, to: Point, part: number, color: string, width: number) {
  if (part <= 0) return;
  const grown = Math.min(1, part);
  line(ctx, [from.x, from.y, mix(from.x, to.x, grown), mix(from.y, to.y, grown)], color, width);
}

function paintMark(ctx: Ctx, { x, y }: Point, side: Side, age: number) {
  // A negative age means the mark has not started yet; the attract screen relies on this to
  // stagger its row.
  if (age < 0) return;
  const color = TEAM_COLORS[side];
  faded(ctx, 0.5, () => glow(ctx, x, y, 120, color));
  if (side === 1) {
    ctx.beginPath();
    // The ring starts at the top and closes in 0.26 s: at 0.13 s the end angle is a quarter turn,
    // which is the bottom, so half is drawn.
    ctx.arc(x, y, RADIUS, -TAU / 4, TAU * (clamp(age / 0.26, 0, 1) - 0.25));
    return stroke(ctx, color, 20);
  }
  // The strokes follow each other, 0.13 s apiece. At 0.195 s the first has part 1.5 and is
  // complete, while the second has 0.5 and is half drawn.
  for (const [order, reach] of [RADIUS, -RADIUS].entries()) {
    growingLine(
      ctx,
      { x: x - reach, y: y - RADIUS },
      { x: x + reach, y: y + RADIUS },
      age / 0.13 - order,
      color,
      20,
    );
  }
}

function message(game: Kolko, two: boolean): string {
  const { over, turn, starter } = game;
  const names = namesOf(two);
  // A finished round takes precedence over the draw for the first move and over whose turn it is.
  if (over) {
    if (over.winner === undefined) return 'Remis';
    if (!two && over.winner === 0) return isDecided(game) ? 'Wygrywasz mecz!' : 'Wygrywasz rundę!';
    return `${isDecided(game) ? 'Mecz' : 'Rundę'} wygrywa ${names[over.winner]}!`;
  }
  if (game.drawMessage > 0) return `Losowanie: zaczyna ${names[starter].toUpperCase()}!`;
  return !two && turn === 1 ? 'Komputer myśli…' : `Ruch: ${names[turn]} (${SIGNS[turn]})`;
}

export const kolkoPictures: Pictures<Kolko> = {
  sky: ['#0b1024', '#05060d'],
  title: ({ two }) => ({
    name: 'KÓŁKO I KRZYŻYK',
    color: '#818cf8',
    line: `${two ? 'Dwóch graczy' : 'Ty kontra komputer'} · do 3 wygranych · naciśnij X`,
  }),

  scenery(ctx) {
    pool(ctx, W / 2, 520, 800, '#6366f1', 0.35);
    gridLines(ctx, 40, '#6366f11a');
  },

  attract(ctx, now) {
    for (const [index, side] of ([0, 1, 0, 1, 0] as const).entries()) {
      // The row replays every 6 s, each mark 0.4 s after the previous one, so the fifth appears at
      // 1.6 s.
      paintMark(ctx, { x: 400 + 200 * index, y: 720 }, side, ((now / 1000) % 6) - 0.4 * index);
    }
  },

  draw(ctx, game, { two }, now) {
    const { x, y, cell } = PLACE;
    const { board, turn, over, clock, wins } = game;
    for (const along of [cell, 2 * cell]) {
      line(ctx, [x + along, y + 10, x + along, y + 3 * cell - 10], '#a5b4fc', 11);
      line(ctx, [x + 10, y + along, x + 3 * cell - 10, y + along], '#a5b4fc', 11);
    }
    // The cursor is hidden once the round is over and, in a solo game, during the computer's turn.
    if (!over && (two || turn === 0)) {
      const cursor = game.cursor[turn];
      box(
        ctx,
        x + cursor.x * cell + 16,
        y + cursor.y * cell + 16,
        cell - 32,
        cell - 32,
        18,
        `${TEAM_COLORS[turn]}26`,
      );
      // Strokes the outline left by box just above, so nothing may start another path between
      // them. Its opacity pulses between 0.55 and 1.
      faded(ctx, 0.775 + 0.225 * Math.sin(now / 160), () => stroke(ctx, TEAM_COLORS[turn], 7));
    }
    for (const [index, side] of board.entries()) {
      if (side !== undefined) paintMark(ctx, centreOf(index), side, clock - (game.markedAt[index] ?? 0));
    }
    // Joining the first and third cells of the line is enough to cross all three.
    if (over?.line)
      growingLine(ctx, centreOf(over.line[0]), centreOf(over.line[2]), (clock - over.at) / 0.35, YELLOW, 18);

    const [blue, red] = namesOf(two);
    scoreLine(ctx, [`${blue} ✕  ${wins[0]}`, `${wins[1]}  ◯ ${red}`], TEAM_COLORS, 88, 64);
    write(ctx, message(game, two), W / 2, 172, { size: 48, color: over ? YELLOW : TEAM_COLORS[turn] });
  },
};
