/*
 * Turns a demo jump into a caption, a row of four numbered steps and a short pop-up. `demoStep`
 * reads the state of the jump, and the step it returns drives both the caption's colour and the
 * row of boxes. Step 4 lies past the last box, which marks all four as done. Nothing is stored
 * here: blinking follows `now`, and the pop-up follows its remaining `life`.
 */
import {
  type Contest,
  demoSlow,
  isTelemarkMoment,
  POPUP_SECONDS,
  toEdge,
} from '../../../common/games/skoki2.ts';
import { H, W } from '../../../common/kit/field.ts';
import { isDown, type Jump } from '../../../common/ski/skocznia/jump.ts';
import { PRESS_ZONE } from '../../../common/ski/skocznia/physics.ts';
import { oneDecimal } from '../../../common/ski/slope.ts';
import { write } from '../../kit/lettering.ts';
import { blinks, box, type Ctx, GOLD, INK, PAPER, posed, rect, stroke } from '../../kit/paint.ts';
import { GREEN } from './gauges.ts';

const STEPS = [
  ['X', 'START Z BELKI'],
  ['X', 'WYBICIE NA PROGU'],
  ['↑ ↓', 'KĄT NART W LOCIE'],
  ['X', 'TELEMARK NAD ŚNIEGIEM'],
] as const;
const SIZE = 78;

/**
 * The order of the tests matters: gate, inrun and a finished jump are ruled out first, so the last
 * three returns describe the flight.
 */
function demoStep(jump: Jump): { step: number; caption: string; urgent?: boolean } {
  if (jump.phase === 'gate') return { step: 0, caption: 'NACIŚNIJ X — START', urgent: true };
  if (jump.phase === 'inrun') {
    const caption = toEdge(jump) > PRESS_ZONE ? 'ZJAZD… CZEKAJ NA PRÓG' : 'X NA SAMYM PROGU!';
    // The blinking has its own limit of 7 m, separate from `PRESS_ZONE`, which switches the
    // caption.
    return { step: 1, caption, urgent: toEdge(jump) < 7 };
  }
  if (isDown(jump)) {
    return {
      step: 4,
      caption: `${jump.phase === 'fell' ? 'UPADEK' : 'TELEMARK'} · ${oneDecimal(jump.distance)} m`,
    };
  }
  if (isTelemarkMoment(jump)) return { step: 3, caption: 'X — TELEMARK!', urgent: true };
  if (jump.teleArmH !== null) return { step: 4, caption: 'LĄDOWANIE TELEMARKIEM' };
  return { step: 2, caption: '↑ ↓ — TRZYMAJ KĄT W ZIELONYM' };
}

function drawSteps(ctx: Ctx, current: number, top: number) {
  for (const [index, [key, text]] of STEPS.entries()) {
    // Subtracting 1.5 centres the four boxes: they sit at -486, -162, 162 and 486 from the middle,
    // with 14 units between neighbours.
    const x = W / 2 + (index - 1.5) * 324;
    const color = index === current ? INK : PAPER;
    const resting = index < current ? '#14663dee' : '#120d22ee';
    box(ctx, x - 155, top, 310, 92, 14, index === current ? GOLD : resting);
    if (index === current) stroke(ctx, '#fff', 4);
    write(ctx, `${index + 1}. ${key}`, x, top + 28, { size: 38, color });
    write(ctx, text, x, top + 68, { size: 30, color, max: 294 });
  }
}

/** Pokaz przed rundą turnieju: który to krok skoku i co teraz wcisnąć. */
export function drawDemo(
  ctx: Ctx,
  jump: Jump,
  { popup, life }: NonNullable<Contest['demo']>,
  now: number,
): void {
  const { step, caption, urgent } = demoStep(jump);
  const flashing = urgent && blinks(now, 250) ? PAPER : GOLD;
  rect(ctx, 0, 0, W, 134, '#0b0716');
  // Step 4 is green whatever the blinking says; the other steps are gold and flash only when
  // urgent.
  write(ctx, caption, W / 2, 78, { size: SIZE, color: step === 4 ? GREEN : flashing, outlined: true });
  drawSteps(ctx, step, 142);
  if (demoSlow(jump) < 1) write(ctx, '▶ ZWOLNIONE TEMPO', W / 2, 274, { size: 40, outlined: true });
  if (life <= 0) return;
  // The pop-up keeps its size for the first 0.3 s and then grows by 0.6 per second: 0.8 s after it
  // appears the scale is 1.3. Over the last 0.4 s of `life` it fades out.
  const scale = 1 + 0.6 * Math.max(0, POPUP_SECONDS - life - 0.3);
  posed(ctx, { x: W / 2, y: 0.56 * H, scale, alpha: Math.min(1, life / 0.4) }, () =>
    write(ctx, popup, 0, 0, { size: 1.5 * SIZE, color: GOLD, outlined: true }),
  );
}
