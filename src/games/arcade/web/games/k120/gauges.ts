/*
 * Draws the instruments laid over the ski jump: the score and wind panels in every phase, the
 * take-off bar on the inrun and the angle gauge in flight. The prompt for the next key is a
 * separate call, so a caller can keep the gauges and show other text instead. All values are read
 * afresh from the contest and its current jump, and nothing is kept between frames.
 */
import { clamp } from '../../../../../core/common/numbers.ts';
import {
  type Contest,
  isTelemarkMoment,
  JUMPS_EACH,
  playerOf,
  toEdge,
  totalOf,
} from '../../../common/games/skoki2.ts';
import { H, mix, W } from '../../../common/kit/field.ts';
import type { Jump } from '../../../common/ski/skocznia/jump.ts';
import { ALPHA_BEST } from '../../../common/ski/skocznia/physics.ts';
import { kmh, oneDecimal } from '../../../common/ski/slope.ts';
import { write } from '../../kit/lettering.ts';
import {
  ALARM,
  blinks,
  box,
  type Ctx,
  disc,
  GOLD,
  INK,
  MUTED,
  PAPER,
  rect,
  shape,
  stroke,
} from '../../kit/paint.ts';

export const GREEN = '#34d77f';

/**
 * The stroke has to come straight after the box, because it outlines the path the box has just
 * left on the context.
 */
export function panel(ctx: Ctx, x: number, y: number, w: number, h: number, radius = 14): void {
  box(ctx, x, y, w, h, radius, '#120d22ee');
  stroke(ctx, '#ffffff33', 2);
}

export function drawName(
  ctx: Ctx,
  { name, suit }: { name: string; suit: string },
  x: number,
  y: number,
): void {
  write(ctx, name, x, y, { size: 46, color: suit, align: 'left' });
}

function drawHud(ctx: Ctx, game: Contest, two: boolean) {
  // With two players a series takes two turns: turn 3 is in series 2, while for a single player it
  // is series 4.
  const series = Math.floor(game.turn / (two ? 2 : 1)) + 1;
  const standing = `Skok ${series} z ${JUMPS_EACH} · razem ${oneDecimal(totalOf(game, game.player))} pkt`;
  panel(ctx, 24, 24, 400, 108);
  drawName(ctx, playerOf(two, game.player), 44, 60);
  write(ctx, standing, 44, 106, { size: 25, plain: true, align: 'left', max: 364 });
}

function drawWind(ctx: Ctx, { wind, gust }: Jump) {
  const now = wind + gust;
  // The sign of the total decides colour and wording, and zero counts as favourable wind.
  const color = now >= 0 ? GREEN : ALARM;
  panel(ctx, W - 344, 24, 320, 108);
  write(ctx, 'WIATR', W - 324, 62, { size: 24, color: MUTED, plain: true, align: 'left' });
  // Only the plus is added by hand; a negative number brings its own minus sign.
  write(ctx, `${now >= 0 ? '+' : ''}${oneDecimal(now)} m/s`, W - 44, 60, { size: 46, color, align: 'right' });
  write(ctx, now >= 0 ? 'pod narty' : 'w plecy', W - 44, 106, {
    size: 25,
    color,
    plain: true,
    align: 'right',
  });
}

const BAR = { x: W / 2 - 360, y: H - 110, w: 720, h: 26, metres: 22 };

function drawTakeoffBar(ctx: Ctx, jump: Jump) {
  const { x, y, w, h, metres } = BAR;
  // Maps the metres left before the edge to a screen x: 22 falls on the left end of the bar, 11 on
  // its middle and 0 on its right end.
  const at = (beforeEdge: number) => x + w * (1 - beforeEdge / metres);
  panel(ctx, x - 34, y - 68, w + 68, 122);
  write(ctx, `${kmh({ speed: jump.v })} km/h`, W / 2, y - 34, { size: 42 });
  rect(ctx, x, y, w, h, '#ffffff30');
  rect(ctx, at(3), y, at(0) - at(3), h, GREEN);
  rect(ctx, at(0), y - 10, 7, h + 20, ALARM);
  // Farther out than the bar reaches there is no marker, but the bar and the speed are already on
  // screen.
  if (toEdge(jump) > metres) return;
  disc(ctx, at(toEdge(jump)), y + h / 2, 20, '#fff');
  stroke(ctx, INK, 3);
}

/**
 * The zones join without gaps and run from 10 to 55, the same range that `level` clamps to; change
 * both together.
 */
const ANGLE_ZONES = [
  [10, 32, GOLD],
  [32, 42, GREEN],
  [42, 55, ALARM],
] as const;

/**
 * Until the jump has an `alpha`, the pointer rests at the best angle.
 */
function drawAngleGauge(ctx: Ctx, { alpha = ALPHA_BEST }: Jump) {
  // Larger angles lie higher: 10 is at 0.76 of the field's height and 55 at 0.34. An angle of 32
  // is 22/45 of the way, at about 0.55. Angles outside the range stop at the ends.
  const level = (angle: number) => mix(0.76 * H, 0.34 * H, (clamp(angle, 10, 55) - 10) / 45);
  panel(ctx, 24, level(55) - 60, 104, 0.42 * H + 86);
  write(ctx, 'KĄT', 76, level(55) - 32, { size: 30 });
  for (const [from, to, color] of ANGLE_ZONES) rect(ctx, 42, level(to), 44, level(from) - level(to), color);
  const y = level(alpha);
  shape(ctx, [34, y - 5, 92, y - 5, 120, y - 18, 120, y + 18, 92, y + 5, 34, y + 5], '#fff');
  stroke(ctx, INK, 3);
}

export function drawGauges(ctx: Ctx, game: Contest, two: boolean): void {
  drawHud(ctx, game, two);
  drawWind(ctx, game.jump);
  if (game.jump.phase === 'inrun') drawTakeoffBar(ctx, game.jump);
  if (game.jump.phase === 'flight') drawAngleGauge(ctx, game.jump);
}

/**
 * The telemark moment is tested before `teleArmH`, so its prompt takes precedence over both flight
 * texts below. Blinking prompts return an empty string for the dark half of the cycle.
 */
function messageFor(jump: Jump, lit: boolean): string {
  if (jump.phase === 'gate') return lit ? 'X — zjazd z belki' : '';
  if (jump.phase === 'inrun') return 'X na samym progu — wybicie';
  if (jump.phase !== 'flight') return '';
  if (isTelemarkMoment(jump)) return lit ? 'X — TELEMARK' : '';
  return jump.teleArmH === null ? '↑ ↓ trzymaj kąt w zielonym' : 'Telemark!';
}

export function drawMessage(ctx: Ctx, jump: Jump, now: number): void {
  const text = messageFor(jump, blinks(now, 333));
  // The match is case-sensitive: the capitalised prompt turns gold, while the later "Telemark!"
  // keeps the plain colour.
  const color = text.includes('TELEMARK') ? GOLD : PAPER;
  write(ctx, text, W / 2 + 40, 78, { size: 58, color, outlined: true, max: 780 });
}
