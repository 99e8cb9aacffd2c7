/*
 * Draws the alien invasion: marching invaders, the saucer, shields, shots, bombs, cannons, and the
 * wave, score and lives on top. Game positions are fractions of the screen and are scaled by W and
 * H here or through onField. Invaders come from bitmaps that are painted once to small canvases
 * and then reused, while the drifting stars depend only on the clock and their depth.
 */
import {
  CANNON_Y,
  COLORS,
  inPlay,
  KIND_COLORS,
  type Najezdzcy,
  type NajezdzcyCannon,
  onField,
  UFO_Y,
} from '../../common/games/najezdzcy.ts';
import { H, W } from '../../common/kit/field.ts';
import { TEAM_NAMES } from '../../common/kit/sides.ts';
import type { Pictures } from '../kit/kit.ts';
import { write } from '../kit/lettering.ts';
import {
  blinks,
  box,
  type Ctx,
  circle,
  disc,
  fill,
  glow,
  line,
  pool,
  posed,
  rect,
  shape,
  sprite,
} from '../kit/paint.ts';
import { scatterStars, wrapped } from './space.ts';

/** Dwie klatki każdego rodzaju: osiem wierszy po bajcie. */
const BITMAPS = [
  ['24183C5AFFBDA524', '2499BDDBFF3C2442'],
  ['183C7EDBFF245AA5', '183C7EDBFF5A8142'],
  ['3C7EFFDBFF66C366', '3C7EFFDBFF3C663C'],
];
const SIZE = { w: 0.04 * W, h: 0.048 * H };
const STARS = scatterStars(80);
/**
 * Finished pictures keyed by bitmap text. The colour is painted in, so two kinds must not share a
 * bitmap, or the second would show up in the colour of the first.
 */
const sprites = new Map<string, HTMLCanvasElement>();

function paintInvader(ctx: Ctx, kind: 0 | 1 | 2, frame: number, x: number, y: number) {
  const bitmap = BITMAPS[kind]?.[frame] ?? '';
  const picture =
    sprites.get(bitmap) ??
    sprite(96, 96, (own) => {
      // Two hex digits make one row of eight pixels; at 12 px each, eight rows and columns fill
      // the 96 px canvas.
      for (const [row, byte] of (bitmap.match(/../g) ?? []).entries()) {
        for (let column = 0; column < 8; column++) {
          // The highest bit is the leftmost pixel: column 0 tests 128, column 7 tests 1.
          if (Number.parseInt(byte, 16) & (128 >> column))
            rect(own, 12 * column, 12 * row, 12, 12, KIND_COLORS[kind]);
        }
      }
    });
  sprites.set(bitmap, picture);
  ctx.drawImage(picture, x, y, SIZE.w, SIZE.h);
}

function paintStars(ctx: Ctx, now: number) {
  // Depth multiplies the speed, so stars with a larger depth fall faster, and wrapped brings them
  // back within the screen height.
  for (const { x, y, depth } of STARS)
    rect(ctx, x, wrapped(y + depth * 0.045 * now, H), 2.5, 2.5, '#ffffff80');
}

function paintCannon(ctx: Ctx, color: string) {
  glow(ctx, 0, 0, 70, color);
  box(ctx, -4, -42, 8, 26, 3, '#fff');
  shape(ctx, [0, -32, 38, 19, -38, 19], color);
  disc(ctx, 0, 2, 8, '#05031a');
}

function paintUfo(ctx: Ctx) {
  glow(ctx, 0, 0, 90, '#f87171', 50);
  disc(ctx, 0, -9, 18, '#fecaca');
  circle(ctx, 0, 3, 48, 13);
  fill(ctx, '#f87171');
  for (const x of [-26, 0, 26]) disc(ctx, x, 5, 4, '#fef08a');
}

/**
 * Icons run from x in the direction of way, 1 to the right and -1 to the left, with centres 16, 56
 * and 96 px away for three lives.
 */
function paintLives(ctx: Ctx, { lives, i }: NajezdzcyCannon, x: number, y: number, way: number) {
  for (let life = 0; life < lives; life++) {
    posed(ctx, { x: x + way * (16 + 40 * life), y }, () => shape(ctx, [0, -14, 16, 12, -16, 12], COLORS[i]));
  }
}

export const najezdzcyPictures: Pictures<Najezdzcy> = {
  sky: ['#05031a', '#000004'],
  title: ({ two }) => ({
    name: 'NAJEŹDŹCY',
    color: '#4ade80',
    line: `${two ? 'Niebiescy kontra czerwoni' : 'Obroń Ziemię · ← → i X'} · naciśnij X`,
  }),

  scenery(ctx) {
    pool(ctx, 300, 60, 800, '#683ab0', 0.45);
    pool(ctx, W / 2, H + 420, 1000, '#16a34a', 0.6);
  },

  attract(ctx, now) {
    paintStars(ctx, now);
    for (const kind of [0, 1, 2] as const) {
      posed(ctx, { x: W / 2 - 264 + 200 * kind, y: 660, scale: 2 }, () =>
        paintInvader(ctx, kind, Number(blinks(now, 500)), 0, 0),
      );
    }
  },

  draw(ctx, game, { two }, now) {
    paintStars(ctx, now);
    // The frame follows the parity of the step counter, so the legs move with the march and not
    // with the clock.
    for (const { kind, x, y } of game.aliens) paintInvader(ctx, kind, game.stepN % 2, x * W, y * H);
    if (game.ufo) posed(ctx, onField(game.ufo.x, UFO_Y), () => paintUfo(ctx));
    for (const { x, y, hp } of game.shields) {
      // The offsets are about half the width and height, which centres the block on its position.
      // A block on its last hit point turns dark.
      rect(ctx, (x - 0.0047) * W, (y - 0.0072) * H, 0.0094 * W, 0.0145 * H, hp > 1 ? '#4ade80' : '#166534');
    }
    for (const { x, y, who } of game.shots) {
      glow(ctx, x * W, y * H - 10, 22, COLORS[who.i], 38);
      // In a solo game shots are white, as colour is needed only to tell two shooters apart.
      rect(ctx, x * W - 3, y * H - 22, 6, 26, two ? COLORS[who.i] : '#fff');
    }
    // The zigzag flips sideways as the game clock runs, which makes the bombs flicker like
    // lightning.
    const kink = blinks(game.clock, 1 / 12) ? 6 : -6;
    for (const { x, y } of game.bombs) {
      posed(ctx, onField(x, y), () => line(ctx, [0, -26, kink, -18, -kink, -9, 0, -1], '#facc15', 5));
    }
    for (const ship of game.ships) {
      // Once the invaders have landed, no cannon is drawn, even one still in play.
      if (inPlay(ship) && !game.landed)
        posed(ctx, onField(ship.x, CANNON_Y), () => paintCannon(ctx, COLORS[ship.i]));
    }
    rect(ctx, 0, 0.955 * H, W, 4, '#4ade80');
  },

  overlay(ctx, { ships, wave }, { two }) {
    // Waves are counted from zero but shown from one.
    write(ctx, `Fala ${wave + 1}`, W / 2, 52, { size: 42 });
    for (const ship of ships) {
      const [x, way, align] = ship.i === 0 ? ([70, 1, 'left'] as const) : ([W - 70, -1, 'right'] as const);
      if (!two) {
        write(ctx, `Punkty ${ship.score}`, x, 52, { size: 48, align });
        // With one player the opposite corner is free, so the lives go there and grow inwards;
        // with two they sit under each score.
        paintLives(ctx, ship, W - x, 52, -1);
        continue;
      }
      const color = COLORS[ship.i];
      write(ctx, `${TEAM_NAMES[ship.i]} ${ship.score}`, x, 52, { size: 48, align, color });
      paintLives(ctx, ship, x, 104, way);
      if (ship.lives === 0) write(ctx, 'KONIEC', x, 104, { size: 34, align, color });
    }
  },
};
