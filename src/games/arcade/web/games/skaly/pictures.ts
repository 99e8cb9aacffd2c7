/*
 * Composes the asteroid screens: the title, the playfield and the score overlay. The title and the
 * playfield share one star field, which lives at module level and is moved in place by paintStars,
 * together with the time of its last call. Rocks on the title are instead placed afresh from the
 * clock, so their originals never change. The bodies themselves come from the drawing functions
 * next door, called in layer order.
 */
import { between, pick } from '../../../../../core/common/chance.ts';
import { makeRock } from '../../../common/games/skaly/rocks.ts';
import { isOut, POWER, type Ship, type Skaly, TIMED } from '../../../common/games/skaly/world.ts';
import { H, times, W } from '../../../common/kit/field.ts';
import { TEAM_COLORS, TEAM_NAMES } from '../../../common/kit/sides.ts';
import type { Pictures } from '../../kit/kit.ts';
import { shout, sixDigits, write } from '../../kit/lettering.ts';
import { ALARM, type Ctx, disc, glow, PAPER, pool, posed, rect } from '../../kit/paint.ts';
import { scatterStars, wrapped } from '../space.ts';
import { drawBullet, drawItem, drawRock, drawShip, drawUfo, paintHull } from './bodies.ts';

const NEBULAE = ['#6d28d9', '#1d4ed8', '#be185d', '#0e7490', '#7e22ce'];
const STARS = scatterStars(220);
const TITLE_ROCKS = times(8, () =>
  makeRock({ x: between(0, W), y: between(0, H) }, pick([1, 2, 3] as const), 0.7, Math.random),
);
let drawnAt = 0;

/** Samotnemu statkowi gwiazdy uciekają spod dziobu. */
function paintStars(ctx: Ctx, now: number, ship?: Ship) {
  // Scales the drift by elapsed milliseconds, capped at 50 so that the first frame or a long pause
  // causes no leap. At the cap pull is 0.0015, so a ship at vx = 400 shifts a star of depth 1 by
  // 0.6.
  const pull = (0.03 * Math.min(50, now - drawnAt)) / 1000;
  drawnAt = now;
  for (const star of STARS) {
    const { depth } = star;
    if (ship?.alive) {
      // Multiplying by depth makes near stars move faster than far ones, and wrapping brings them
      // back on the opposite side.
      star.x = wrapped(star.x - ship.vx * pull * depth, W);
      star.y = wrapped(star.y - ship.vy * pull * depth, H);
    }
    const size = depth > 0.75 ? 3 : 1.8;
    // A star of depth 1 twinkles between 0.5 and 0.85, one of depth 0.15 between about 0.2 and
    // 0.26. The depth term in the sine puts them out of step.
    ctx.globalAlpha = 0.15 + 0.7 * depth * (0.75 + 0.25 * Math.sin(now / 600 + 900 * depth));
    rect(ctx, star.x, star.y, size, size, '#fff');
  }
  // Without this reset, everything painted afterwards would keep the last star's transparency.
  ctx.globalAlpha = 1;
}

function paintStanding(ctx: Ctx, ship: Ship, two: boolean) {
  // Everything is anchored at the outer edge and grows inwards, so one layout serves both sides.
  const [edge, inwards, align] = ship.i === 0 ? ([70, 1, 'left'] as const) : ([W - 70, -1, 'right'] as const);
  write(ctx, sixDigits(ship.score), edge, 66, { size: 60, align, color: two ? TEAM_COLORS[ship.i] : PAPER });
  for (let life = 0; life < Math.min(8, ship.lives); life++) {
    // The hull faces right by itself; a quarter turn back points its nose up. At most eight icons
    // are drawn.
    posed(ctx, { x: edge + inwards * (16 + 40 * life), y: 124, angle: -Math.PI / 2, scale: 0.65 }, () =>
      paintHull(ctx, ship.i),
    );
  }
  if (two && isOut(ship))
    write(ctx, `KONIEC — ${TEAM_NAMES[ship.i].toUpperCase()}`, edge, 124, { size: 32, align, color: ALARM });
  let x = edge;
  for (const power of TIMED.filter((each) => ship.alive && ship[each] > 0)) {
    const text = `${POWER[power].name} ${Math.ceil(ship[power])} s`;
    write(ctx, text, x, 172, { size: 26, align, color: POWER[power].color });
    // Each label starts after the measured width of the previous one plus 24. The width depends on
    // the context's font, so measuring must follow write.
    x += inwards * (ctx.measureText(text).width + 24);
  }
  // A combo of 2.7 shows as ×2 at size 46; below 2 nothing appears.
  const factor = Math.floor(ship.combo);
  if (factor >= 2) write(ctx, `×${factor}`, edge, 222, { size: 36 + 5 * factor, align, color: '#facc15' });
}

export const skalyPictures: Pictures<Skaly> = {
  sky: ['#02030a', '#02030a'],
  title: () => ({
    name: 'ASTEROIDY',
    color: '#38bdf8',
    note: 'Kamień 20/50/100 · lód rozpada się na 3 · metal ×3 pkt i 3 trafienia · kryształ = bonus',
  }),

  scenery(ctx) {
    for (const [index, color] of NEBULAE.entries()) {
      pool(ctx, ((index + 0.5) * W) / NEBULAE.length, index % 2 ? 680 : 240, between(380, 620), color, 0.4);
    }
  },

  attract(ctx, now) {
    const time = now / 1000;
    paintStars(ctx, now);
    for (const rock of TITLE_ROCKS) {
      drawRock(ctx, {
        ...rock,
        x: wrapped(rock.x + rock.vx * time, W),
        y: wrapped(rock.y + rock.vy * time, H),
        rot: rock.vr * time,
      });
    }
  },

  draw(ctx, { ships, rocks, items, bullets, ufoShots, ufo }, { two }, now) {
    // Only a single player's ship drags the stars; with two they stay put and just twinkle.
    paintStars(ctx, now, two ? undefined : ships[0]);
    for (const rock of rocks) drawRock(ctx, rock);
    for (const item of items) drawItem(ctx, item);
    for (const bullet of bullets) drawBullet(ctx, bullet);
    for (const { x, y } of ufoShots) {
      glow(ctx, x, y, 26, '#f472b6');
      disc(ctx, x, y, 7, '#fbcfe8');
    }
    if (ufo) drawUfo(ctx, ufo, now);
    for (const ship of ships) drawShip(ctx, ship, now);
  },

  overlay(ctx, { ships, wave }, { two }) {
    for (const ship of ships) paintStanding(ctx, ship, two);
    // Waves count from zero, so wave 0 reads as 1. With one player the right-hand corner is free
    // for it.
    write(ctx, `FALA ${wave + 1}`, two ? W / 2 : W - 70, 66, {
      size: 38,
      color: '#ffffffbf',
      align: two ? 'center' : 'right',
    });
    if (ships.every(isOut)) shout(ctx, 'KONIEC GRY', H / 2, 120, ALARM);
  },
};
