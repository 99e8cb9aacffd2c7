/*
 * Draws the jumper and the instruments above the hill. The figure is built in its own units with y
 * upwards and placed by standing, so it follows the camera, while the meters use fixed field
 * positions. Phase decides the posture, the tilt, the status text and the prompt.
 */
import { H, W } from '../../../common/kit/field.ts';
import { hillY, inrunAt, TABLE_START } from '../../../common/ski/skoki/hill.ts';
import { GATE_LIMIT, heightOf, LANDING_HEIGHT, type SkokiJumper } from '../../../common/ski/skoki/jumper.ts';
import { kmh, windText } from '../../../common/ski/slope.ts';
import { write } from '../../kit/lettering.ts';
import { blinks, box, type Ctx, disc, INK, line } from '../../kit/paint.ts';
import { type SideView, standing } from '../side-view.ts';

const YELLOW = '#f1c40f';
const PLATE = '#0b0716b3';

function tiltOf({ phase, x, s, vx, vy }: SkokiJumper): number {
  if (phase === 'flight') return Math.atan2(vy, vx);
  // On landing the tilt is the hill's slope over the 4 m around x: a drop of 2 m gives about -27°.
  // The inrun's pitch is positive downhill, hence the minus.
  return phase === 'land' ? Math.atan2(hillY(x + 2) - hillY(x - 2), 4) : -inrunAt(s).pitch;
}

export function drawSkier(ctx: Ctx, view: SideView, jumper: SkokiJumper): void {
  const { color, extend } = jumper;
  function head(x: number, y: number) {
    disc(ctx, x, y, 3.6, color);
    disc(ctx, x + 1.8, y - 0.8, 2.1, '#f3dfc8');
  }
  // One drawing unit is 0.108 m, so the 38-unit skis span about 4.1 m.
  standing(ctx, view, jumper, tiltOf(jumper), 0.108, () => {
    if (jumper.phase === 'flight') {
      line(ctx, [22, 11, -14, 0, 23, 1], INK, 1.6);
      line(ctx, [-6, 5, 10, 11], color, 6.5);
      line(ctx, [9, 10, -3, 9.5], '#00000055', 2);
      return head(15, 14);
    }
    // Below 0.35 the body is crouched with hips at 8; from there it jumps to 11.7 and rises to 13
    // at full extension.
    const hip = extend < 0.35 ? 8 : 11 + 2 * extend;
    const [shoulderX, shoulderY] = extend < 0.35 ? [6, 11] : [1, hip + 9];
    line(ctx, [-17, 0.8, 21, 0.8], INK, 1.6);
    line(ctx, [-2, 1.5, -3, hip, 3, hip / 2, 2, 1.5], '#22304a', 2.6);
    line(ctx, [-3, hip, shoulderX, shoulderY], color, 6.5);
    head(shoulderX + 3.5, shoulderY + 4.5);
  });
}

function promptFor(jumper: SkokiJumper): [text: string, color: string] | undefined {
  if (jumper.phase === 'inrun' && jumper.s >= TABLE_START) return ['próg — X na krawędzi', '#ff5a4a'];
  const landing = jumper.phase === 'flight' && heightOf(jumper) < LANDING_HEIGHT;
  return landing ? ['LĄDOWANIE  ·  X   ·  ↓+X telemark', YELLOW] : undefined;
}

export function drawMeters(ctx: Ctx, jumper: SkokiJumper): void {
  const { phase, gateT, wind } = jumper;
  const atGate = phase === 'gate';
  // The lamp is steady green at the gate, blinks once gateT exceeds 5 and is grey in other phases.
  const green = atGate && !(gateT > 5 && blinks(gateT, 0.25));
  const status = atGate ? `start ${Math.max(0, Math.ceil(GATE_LIMIT - gateT))} s` : `${kmh(jumper)} km/h`;
  box(ctx, 20, 18, 220, 60, 14, PLATE);
  disc(ctx, 52, 48, 17, green ? '#2ecc71' : '#7d7d7d');
  write(ctx, status, 82, 48, { size: 32, align: 'left' });

  box(ctx, W - 300, 18, 280, 80, 14, PLATE);
  // The bar grows left for positive wind and right for negative: 2 gives 56 units to the left.
  if (wind !== 0) line(ctx, [W - 160, 40, W - 160 - 28 * wind, 40], YELLOW, 6);
  write(ctx, windText(wind), W - 160, 72, { size: 28, color: YELLOW });

  const prompt = promptFor(jumper);
  if (prompt) write(ctx, prompt[0], W / 2, 0.16 * H, { size: 44, color: prompt[1], outlined: true });
}
