/*
 * Plays a two-paddle rally on a unit court and converts to field coordinates only for the effects.
 * Each frame moves the paddles, waits out the serve, moves the ball, reflects it from the walls,
 * tests both paddles and last checks whether the ball has left an end. A point either replaces the
 * rally or starts the closing wait that ends the duel. The bot reads the same state but answers
 * with pads, so it is held to the same paddle speed as a player.
 */
import { between } from '../../../../core/common/chance.ts';
import { clamp } from '../../../../core/common/numbers.ts';
import { H, type Moving, move, type Point, W } from '../kit/field.ts';
import type { Stage } from '../kit/game.ts';
import { downward, hold, RELEASED } from '../kit/pads.ts';
import { COLOR_OF, perTeam, TEAMS, type Team, type Teams } from '../tournament/teams.ts';
import type { Duel } from './duel.ts';

/** Reguły liczą na korcie 1 × 1; tu leży on na polu gry. */
export const COURT = { x: 0.19 * W, y: 0.14 * H + 16, w: 0.62 * W, h: 0.72 * H };
export const onCourt = ({ x, y }: Point): Point => ({ x: COURT.x + x * COURT.w, y: COURT.y + y * COURT.h });

export const TO = 3;
export const HALF_PADDLE = 0.09;
const PADDLE_SPEED = 0.85;
const FACE = 0.085;
const TOWARDS: Teams<number> = { blue: -1, red: 1 };

interface Rally {
  paddles: Teams<number>;
  ball: Moving;
  /** Sekundy, zanim piłka ruszy. */
  serve: number;
  /** O tyle mylą się boty w tej wymianie. */
  errors: Teams<number>;
}

export interface PaddleDuel extends Rally {
  points: Teams<number>;
  /**
   * Stays undefined while points are still played; once set, `update` does nothing but count it
   * down, and `done` turns true at zero.
   */
  endWait?: number;
}

/**
 * The ball heads for the end of the team named in `towards`, at most 0.3 radians off the
 * horizontal.
 */
function resetRally(towards: Team, { chance }: Stage): Rally {
  const angle = between(-0.3, 0.3, chance);
  return {
    paddles: perTeam(() => 0.5),
    ball: { x: 0.5, y: 0.5, vx: TOWARDS[towards] * 0.42 * Math.cos(angle), vy: 0.42 * Math.sin(angle) },
    serve: 0.75,
    errors: perTeam(() => between(-0.16, 0.16, chance)),
  };
}

const isComing = (ball: Moving, team: Team) => ball.vx * TOWARDS[team] > 0;
const fromEnd = ({ x }: Point, team: Team) => (team === 'blue' ? x : 1 - x);

function bounce({ ball, paddles }: Rally, team: Team, { sfx, fx }: Stage) {
  const offset = ball.y - paddles[team];
  const depth = fromEnd(ball, team);
  // A ball already flying away is ignored, so one contact cannot count twice. The reach of 0.11 is
  // a little more than half a paddle, which lets the very edge still return the ball.
  if (!isComing(ball, team) || depth < 0.02 || depth > FACE || Math.abs(offset) >= 0.11) return;
  // Hitting off centre steers the ball. With offset 0.045 the angle is 0.35; a ball arriving at
  // 0.42 gets speed 0.46, so `vy` is about 0.16 and `vx` about 0.46 in size.
  const angle = (0.7 * offset) / HALF_PADDLE;
  const speed = Math.min(0.78, Math.hypot(ball.vx, ball.vy) + 0.04);
  ball.vx = -TOWARDS[team] * speed * Math.cos(0.35 * angle);
  ball.vy = speed * Math.sin(angle);
  // Piłka lecąca poziomo odbijałaby się bez końca między stojącymi paletkami.
  if (Math.abs(ball.vy) < 0.08) ball.vy = angle >= 0 ? 0.12 : -0.12;
  ball.x = team === 'blue' ? FACE : 1 - FACE;
  sfx.play('bounce');
  fx.burst(onCourt(ball), COLOR_OF[team], 12);
}

/**
 * `team` is the one that wins the point, and the next serve flies towards it. The new rally brings
 * new ball and paddle objects while `update` still holds the old ones, so this has to stay its
 * last step.
 */
function score(game: PaddleDuel, team: Team, stage: Stage) {
  stage.sfx.play('pickup');
  stage.fx.burst(onCourt(game.ball), COLOR_OF[team], 44, 560, 9);
  stage.fx.shake(0.4);
  game.points[team]++;
  if (game.points[team] >= TO) game.endWait = 1.4;
  else Object.assign(game, resetRally(team, stage));
}

export const paddleDuel: Duel<PaddleDuel> = {
  reset: (stage) => ({
    ...resetRally(stage.chance() < 0.5 ? 'blue' : 'red', stage),
    points: perTeam(() => 0),
  }),

  pose(game) {
    game.points = { blue: 1, red: 0 };
    game.paddles = { blue: 0.42, red: 0.58 };
    game.ball = { x: 0.55, y: 0.48, vx: 0, vy: 0 };
    game.serve = 1;
  },

  update(game, dt, pads, stage) {
    const { ball, paddles } = game;
    if (game.endWait !== undefined) {
      game.endWait -= dt;
      return;
    }
    for (const team of TEAMS) {
      const moved = paddles[team] + downward(pads[team]) * PADDLE_SPEED * dt;
      paddles[team] = clamp(moved, HALF_PADDLE, 1 - HALF_PADDLE);
    }
    if (game.serve > 0) {
      game.serve -= dt;
      return;
    }
    move(ball, dt);
    if (ball.y < 0.03 || ball.y > 0.97) {
      // The sign comes from the half the ball is in, not from its old direction, so it leaves the
      // wall in either case.
      ball.vy = Math.abs(ball.vy) * Math.sign(0.5 - ball.y);
      ball.y = clamp(ball.y, 0.03, 0.97);
      stage.sfx.play('wall');
    }
    for (const team of TEAMS) bounce(game, team, stage);
    if (ball.x < -0.02) score(game, 'red', stage);
    else if (ball.x > 1.02) score(game, 'blue', stage);
  },

  done: ({ endWait }) => endWait !== undefined && endWait <= 0,
  scores: ({ points }) => ({ ...points }),

  bot: ({ ball, paddles, errors }) =>
    perTeam((team) => {
      // While the ball flies away the bot returns to the middle. Its error lasts the whole rally:
      // with 0.16 and the ball at 0.6 it aims for 0.76, beyond the 0.11 reach, and misses.
      const gap = (isComing(ball, team) ? ball.y + errors[team] : 0.5) - paddles[team];
      return Math.abs(gap) > 0.03 ? hold(gap < 0 ? 'up' : 'down') : RELEASED;
    }),
};
