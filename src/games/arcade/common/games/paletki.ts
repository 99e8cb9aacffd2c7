/*
 * Plays a two-paddle ball match on a court measured in fractions, which `onField` scales up for
 * effects. Each `update` moves both paddles first, because a ball waiting to be served sticks to
 * the left one. Once served, the ball moves, turns at the walls, is tested against both paddles
 * and only then checked for leaving the court. A point returns the game to serving or ends the
 * match.
 */
import { between } from '../../../../core/common/chance.ts';
import { clamp } from '../../../../core/common/numbers.ts';
import { H, type Moving, move, type Point, W } from '../kit/field.ts';
import type { RetroGameApi, RetroGameOptions } from '../kit/game.ts';
import { downward } from '../kit/pads.ts';
import type { Pair, Side } from '../kit/sides.ts';

/** Kort w ułamkach pola: od 0 do 1 w obie strony. */
export interface Paletki {
  paddles: Pair<number>;
  ball: Moving;
  trail: Point[];
  serving: boolean;
}

export const PADDLE_X: Pair<number> = [0.08, 0.92];
export const TRAIL = 12;
const REACH = 0.16;
const PADDLE_SPEED = 0.9;
const WIN_AT = 7;

export const onField = ({ x, y }: Point): Point => ({ x: x * W, y: y * H });

function bounce({ ball, paddles }: Paletki, side: Side, { sfx, fx }: RetroGameApi) {
  const away = side === 0 ? 1 : -1;
  const offset = ball.y - paddles[side];
  // A hit needs the ball past the paddle's line and within reach. On the left, x 0.07 gives (0.07
  // - 0.08) * 1 = -0.01, so it counts.
  if ((ball.x - PADDLE_X[side]) * away >= 0 || Math.abs(offset) >= REACH) return;
  ball.x = PADDLE_X[side];
  // The sign comes from the side, so a hit sends the ball away from the paddle whatever its
  // direction was. A vx of -0.48 becomes 0.51.
  ball.vx = away * (Math.abs(ball.vx) + 0.03);
  ball.vy += 1.4 * offset;
  sfx.play('bounce');
  fx.burst(onField(ball), '#d6ffe8', 12, 380);
  fx.ring(onField(ball), '#3ddc84');
  fx.shake(0.1);
}

function scorePoint(game: Paletki, api: RetroGameApi) {
  const won = game.ball.x > 1;
  if (won) api.add(1);
  else api.theirs++;
  api.sfx.play(won ? 'pickup' : 'lose');
  api.fx.burst(onField(game.ball), '#ffc53d', 50, 800, 8);
  api.fx.shake(0.4);
  game.serving = true;
  game.trail = [];
  if (Math.max(api.score, api.theirs) < WIN_AT) return;
  api.endSound = won ? 'win' : 'gameover';
  api.end();
}

export const paletki: RetroGameOptions<Paletki> = {
  id: 'paletki',
  reset: () => ({ paddles: [0.5, 0.5], ball: { x: 0.12, y: 0.5, vx: 0, vy: 0 }, trail: [], serving: true }),

  update(game, dt, { held, secondPad }, api) {
    const { ball, paddles } = game;
    // The computer's speed follows its distance from the ball: a gap of 0.1 gives 0.22 per second,
    // and gaps beyond 0.7 are capped at 1.54.
    const computer = clamp(ball.y - paddles[1], -0.7, 0.7) * 2.2;
    const right = api.two || secondPad ? downward(held[1]) * PADDLE_SPEED : computer;
    paddles[0] = clamp(paddles[0] + downward(held[0]) * PADDLE_SPEED * dt, 0.08, 0.92);
    paddles[1] = clamp(paddles[1] + right * dt, 0.08, 0.92);

    if (game.serving) {
      Object.assign(ball, { x: 0.12, y: paddles[0] });
      if (!held[0].fire) return;
      game.serving = false;
      api.sfx.play('blip');
      Object.assign(ball, { vx: 0.48, vy: between(-0.2, 0.2, api.chance) });
    }
    move(ball, dt);
    if (ball.y < 0.04 || ball.y > 0.96) {
      // The sign is set from the nearer wall, not flipped, so a ball still outside on the next
      // frame is not turned back into the wall.
      ball.vy = Math.abs(ball.vy) * (ball.y < 0.5 ? 1 : -1);
      api.sfx.play('wall');
    }
    bounce(game, 0, api);
    bounce(game, 1, api);
    game.trail = [...game.trail, { x: ball.x, y: ball.y }].slice(-TRAIL);
    if (ball.x < 0 || ball.x > 1) scorePoint(game, api);
  },

  idleHud: ({ two }) =>
    two ? 'Paletki · 2 graczy · lewy pad i prawy pad · do 7' : 'Paletki · 1 gracz kontra komputer · do 7',
  hud: (_, { score, theirs, padLabel }) => `Ty ${score} · drugi ${theirs} · ${padLabel || 'pad'}`,
};
