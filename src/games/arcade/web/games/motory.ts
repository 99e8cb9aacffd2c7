/*
 * Draws the light-cycle duel: the arena, two bikes with their trails, the score and the
 * announcements. The game moves in whole cells, so during the race the progress of the current
 * step pushes each head forward between them. Trails are reduced to their corners before drawing,
 * and the overlay picks its text from phase, count and winner.
 */
import {
  type Bike,
  COLORS,
  COLS,
  type Motory,
  namesOf,
  PLACE,
  ROWS,
  WIN_AT,
} from '../../common/games/motory.ts';
import { W } from '../../common/kit/field.ts';
import { cellCentre, stepFrom } from '../../common/kit/grid.ts';
import type { Pictures } from '../kit/kit.ts';
import { scoreLine, shout } from '../kit/lettering.ts';
import { box, type Ctx, disc, glow, gridLines, line, PAPER, pool, stroke } from '../kit/paint.ts';

const MIDDLE = PLACE.y + (ROWS * PLACE.cell) / 2;

/** `lead` to ułamek kratki, o który motor wyprzedza ostatni krok: bez niego jechałby skokami. */
function paintBike(ctx: Ctx, { trail, at, way, queued, alive }: Bike, color: string, lead: number) {
  const corners = trail.filter((_, index) => {
    const [before, after] = [trail[index - 1], trail[index + 1]];
    // Keeps both ends and every turn. In (2,5), (3,5), (4,5), (4,6) the second cell goes, as its
    // neighbours share y, while (4,5) stays because its neighbours differ on both axes.
    return !before || !after || (before.x !== after.x && before.y !== after.y);
  });
  // A queued turn wins over the current way, so the head already leans where the rider asked to
  // go.
  const head = cellCentre(PLACE, stepFrom(at, queued ?? way, lead));
  const points = [...corners.map((cell) => cellCentre(PLACE, cell)), head].flatMap(({ x, y }) => [x, y]);
  line(ctx, points, `${color}38`, 1.15 * PLACE.cell);
  // Strokes the path just laid by line a second time, narrower and opaque, which gives a bright
  // core inside the faint halo.
  stroke(ctx, color, 0.55 * PLACE.cell);
  // A crashed bike keeps its trail but loses its head.
  if (!alive) return;
  glow(ctx, head.x, head.y, 48, color);
  disc(ctx, head.x, head.y, 0.6 * PLACE.cell, '#fff');
}

export const motoryPictures: Pictures<Motory> = {
  sky: ['#050816', '#02030a'],
  title: ({ two }) => ({
    name: 'ŚWIETLNE MOTORY',
    color: COLORS[0],
    line: two ? 'Dwóch graczy · do 3 wygranych · naciśnij X' : 'Ty kontra komputer · naciśnij X',
  }),

  scenery(ctx) {
    pool(ctx, 150, MIDDLE, 700, COLORS[0], 0.35);
    pool(ctx, W - 150, MIDDLE, 700, COLORS[1], 0.35);
  },

  attract(ctx, now) {
    for (const [side, color] of COLORS.entries()) {
      const y = 690 + 70 * side;
      // Each head travels 1080 px and starts again; the second is 400 px out of step and mirrored,
      // so it rides from the right.
      const head = 260 + ((now / 2 + 400 * side) % 1080);
      const x = side === 0 ? head : W - head;
      const start = side === 0 ? 200 : W - 200;
      glow(ctx, x, y, 60, color);
      line(ctx, [start, y, x, y], color, 14);
      disc(ctx, x, y, 16, '#fff');
    }
  },

  board(ctx) {
    const arena: [number, number, number, number] = [PLACE.x, PLACE.y, COLS * PLACE.cell, ROWS * PLACE.cell];
    box(ctx, ...arena, 4, '#030614cc');
    stroke(ctx, '#38bdf833', 16);
    stroke(ctx, '#38bdf8', 4);
    gridLines(ctx, 2 * PLACE.cell, '#22d3ee22', arena);
  },

  draw(ctx, { bikes, phase, progress }) {
    // Outside the race the heads rest exactly on their cells.
    const lead = phase === 'race' ? progress : 0;
    paintBike(ctx, bikes[0], COLORS[0], lead);
    paintBike(ctx, bikes[1], COLORS[1], lead);
  },

  overlay(ctx, { phase, time, count = 3, wins, winner }, { two }) {
    const names = namesOf(two);
    scoreLine(ctx, [`${names[0]}  ${wins[0]}`, `${wins[1]}  ${names[1]}`], COLORS, 66);
    // Count 0 is falsy and becomes START, while a missing count falls back to 3. The remainder
    // restarts the time passed to shout every 0.7 s.
    if (phase === 'count') shout(ctx, count ? String(count) : 'START', MIDDLE, 200, PAPER, time % 0.7);
    if (phase !== 'over') return;
    // A draw has no winner, so it must be handled before winner is used as an index below.
    if (winner === undefined) shout(ctx, 'Zderzenie — remis', MIDDLE, 110, PAPER, time);
    else
      shout(
        ctx,
        `${wins[winner] >= WIN_AT ? 'Mecz' : 'Runda'}: ${names[winner]}`,
        MIDDLE,
        110,
        COLORS[winner],
        time,
      );
  },
};
