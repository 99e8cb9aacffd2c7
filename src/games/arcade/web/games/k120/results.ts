/*
 * Draws two cards over the scene: the result of a single jump and the final table. They share the
 * same width, left edge and top, and take scores that are already worked out on the contest and
 * its jumps. The first ends with an invitation to go on, shown after a delay; the second grows by
 * one row per player.
 */
import { type Contest, finalTitle, playerOf, RESULT_SECONDS, totalOf } from '../../../common/games/skoki2.ts';
import { H, W } from '../../../common/kit/field.ts';
import { playing } from '../../../common/kit/sides.ts';
import type { Jump, Style } from '../../../common/ski/skocznia/jump.ts';
import { oneDecimal } from '../../../common/ski/slope.ts';
import { write } from '../../kit/lettering.ts';
import { ALARM, box, type Ctx, faded, GOLD } from '../../kit/paint.ts';
import { drawName, GREEN, panel } from './gauges.ts';

const WIDTH = 1000;
const LEFT = (W - WIDTH) / 2;
const TOP = 0.18 * H;

/**
 * Any jump that neither fell nor ended in a telemark is called a two-footed landing, so this makes
 * sense only once the jump is over.
 */
function verdict({ phase, fellReason, landing }: Jump): [text: string, color: string] {
  if (phase === 'fell') return [`UPADEK — ${fellReason}`, ALARM];
  return landing === 'telemark' ? ['Telemark', GREEN] : ['Lądowanie na dwie nogi', GOLD];
}

/**
 * `low` and `high` are positions in `notes`, not values; the notes at those two positions are
 * dimmed.
 */
function drawNotes(ctx: Ctx, { notes, low, high }: Style, y: number) {
  for (const [index, note] of notes.entries()) {
    // Subtracting 2 centres a row of five notes, from -280 to 280 around the middle.
    const x = W / 2 + (index - 2) * 140;
    faded(ctx, index === low || index === high ? 0.35 : 1, () => {
      box(ctx, x - 61, y - 36, 122, 72, 12, '#3b2e66');
      write(ctx, oneDecimal(note), x, y, { size: 46 });
    });
  }
}

export function drawResult(ctx: Ctx, { jump, player, time, turn, order }: Contest, two: boolean): void {
  // Without style marks there is nothing to show yet, and the notes below rely on them.
  if (!jump.style) return;
  const { name, suit } = playerOf(two, player);
  const [text, color] = verdict(jump);
  const parts = `odległość ${oneDecimal(jump.distPoints ?? 0)}  ·  styl ${oneDecimal(jump.style.sum)}  ·  `;
  panel(ctx, LEFT, TOP, WIDTH, 480, 22);
  write(ctx, name, W / 2, TOP + 52, { size: 52, color: suit });
  write(ctx, `${oneDecimal(jump.distance)} m`, W / 2, TOP + 148, { size: 132 });
  write(ctx, text, W / 2, TOP + 244, { size: 44, color });
  drawNotes(ctx, jump.style, TOP + 326);
  // The breakdown ends and the total starts at the same x, `W / 2 + 150`, so the two texts meet
  // without being measured.
  write(ctx, parts, W / 2 + 150, TOP + 422, { size: 34, plain: true, align: 'right' });
  write(ctx, `${oneDecimal(jump.points)} pkt`, W / 2 + 150, TOP + 420, {
    size: 60,
    color: GOLD,
    align: 'left',
  });
  if (time < RESULT_SECONDS) return;
  // `turn` counts from zero: with four turns in `order`, turn 3 is the last and leads to the
  // results.
  const prompt = turn === order.length - 1 ? 'X — wyniki' : 'X — następny skok';
  panel(ctx, W / 2 - 230, TOP + 500, 460, 72, 36);
  write(ctx, prompt, W / 2, TOP + 536, { size: 44 });
}

const jumpText = ({ phase, distance }: Jump) => `${phase === 'fell' ? 'U ' : ''}${oneDecimal(distance)} m`;

export function drawFinal(ctx: Ctx, game: Contest, two: boolean): void {
  const sides = playing(two);
  // One player gives a height of 290, two give 390.
  panel(ctx, LEFT, TOP, WIDTH, 190 + 100 * sides.length, 22);
  write(ctx, finalTitle(game, two), W / 2, TOP + 86, { size: 84 });
  for (const side of sides) {
    // The row follows from the side's number, not from the score, so players keep their places
    // whoever wins.
    const y = TOP + 216 + 100 * side;
    drawName(ctx, playerOf(two, side), LEFT + 50, y);
    write(ctx, game.results[side].map(jumpText).join('   ·   '), W / 2 + 20, y, { size: 36, plain: true });
    write(ctx, oneDecimal(totalOf(game, side)), LEFT + WIDTH - 50, y, {
      size: 64,
      color: GOLD,
      align: 'right',
    });
  }
}
