/*
 * Advances one jump through the gate, inrun, flight and slide, changing the jumper in place.
 * update picks the step by phase and cuts the inrun and flight into short substeps, while the gate
 * and slide take the whole frame. Landing keys are graded once per call, before the flight moves,
 * and contact with the snow is handed to touchDown. autoPilot reads the same state and returns
 * held keys and presses in the form update accepts.
 */
import { between } from '../../../../../core/common/chance.ts';
import { clamp } from '../../../../../core/common/numbers.ts';
import { move } from '../../kit/field.ts';
import { DEG, G, offTheTable } from '../slope.ts';
import { heightAbove, hillY, INRUN_LEN, inrunAt, TABLE_ANG, TABLE_START } from './hill.ts';
import { ALPHA_OPT, GATE_LIMIT, type Jumper, liveWind } from './jumper.ts';
import { finish, gradeLandingKeys, type Presses, touchDown } from './landing.ts';

/** Skocznia z belką na czas i telemarkiem na dwa klawisze. Sam model: żadna strona go nie rysuje. */
export const TUNE = { cl: 0.92, cd0: 0.4, cd1: 1.3 };
const AIR = 0.0088;
const LONGEST_SUBSTEP = 0.004;
const LONGEST_FLIGHT = 9;

export interface Held {
  up?: boolean;
  down?: boolean;
}

function blow(jumper: Jumper, dt: number) {
  jumper.windT += dt;
  jumper.wind = liveWind(jumper);
}

/**
 * The floor of 8 keeps the time finite at low speed; 1.75 m at 25 m/s gives 0.07 s.
 */
const secondsFor = (metres: number, { speed }: Jumper) => metres / Math.max(8, speed);

function wait(jumper: Jumper, dt: number, { fire }: Presses) {
  blow(jumper, dt);
  jumper.gateT += dt;
  if (fire) Object.assign(jumper, { phase: 'inrun', speed: 2.5 });
  else if (jumper.gateT >= GATE_LIMIT) finish(jumper, 'dsq');
}

function takeOff(jumper: Jumper) {
  const early = secondsFor(jumper.jumpPressAt, jumper);
  // A press 0.07 s before the edge scores 1, and one at 0.155 s scores 1 - 0.085 / 0.17 = 0.5. A
  // badly timed press still gets 0.12, but a negative jumpPressAt means no press and gives 0.
  const takeoffQ = jumper.jumpPressAt < 0 ? 0 : clamp(1 - Math.abs(early - 0.07) / 0.17, 0.12, 1);
  const { vx, vy } = offTheTable(jumper.speed, 1.2 + 3.3 * takeoffQ, TABLE_ANG);
  // Take-off quality also sets the starting angle: around 27° for a perfect one and 47° for a
  // missed one, give or take 2°.
  const alpha = 27 + (1 - takeoffQ) * 20 + between(-2, 2, jumper.chance);
  Object.assign(jumper, { phase: 'flight', takeoffQ, vx, vy, speed: Math.hypot(vx, vy), alpha });
}

function descend(jumper: Jumper, dt: number, { down = true }: Held, { fire }: Presses) {
  blow(jumper, dt);
  const onTable = jumper.s >= TABLE_START;
  jumper.crouch = onTable || down;
  // The same presses reach each substep of a frame, so the test for a negative value keeps the
  // first distance from being overwritten.
  if (onTable && fire && jumper.jumpPressAt < 0) jumper.jumpPressAt = INRUN_LEN - jumper.s;
  const drag = (jumper.crouch ? 0.0043 : 0.0095) * jumper.speed ** 2;
  jumper.speed = clamp(jumper.speed + (G * Math.sin(inrunAt(jumper.s).pitch) - 0.3 - drag) * dt, 2, 30);
  jumper.s += jumper.speed * dt;
  const { x, y } = inrunAt(jumper.s);
  Object.assign(jumper, { x, y });
  if (jumper.s >= INRUN_LEN) takeOff(jumper);
}

function balance(jumper: Jumper, dt: number, { up, down }: Held) {
  // Once a landing is set, steering stops and the angle eases towards 62°. These steps stay out of
  // the average deviation, so preparing to land does not spoil it.
  if (jumper.landing) {
    jumper.alpha += (62 - jumper.alpha) * Math.min(1, 3.2 * dt);
    return;
  }
  if (up || down) jumper.alpha += (up ? 62 : -62) * dt;
  // The angle is unstable: 10° away from ALPHA_OPT it drifts a further 5° per second, with random
  // jolts on top, so it needs constant correction.
  const drift = (jumper.alpha - ALPHA_OPT) * 0.5 + between(-35, 35, jumper.chance);
  jumper.alpha = clamp(jumper.alpha + drift * dt, -5, 75);
  jumper.devSum += Math.abs(jumper.alpha - ALPHA_OPT) * dt;
  jumper.devT += dt;
  // Deviation is weighted by time, which makes the average independent of the substep length; the
  // tiny floor prevents 0 / 0.
  jumper.avgDev = jumper.devSum / Math.max(0.0001, jumper.devT);
}

function fly(jumper: Jumper, dt: number, held: Held) {
  jumper.air += dt;
  blow(jumper, dt);
  balance(jumper, dt, held);
  const { vx, vy, wind, alpha } = jumper;
  const airX = vx + 0.45 * wind;
  const angle = clamp(alpha, 0, 75) * DEG;
  // Lift is unreduced up to 38°, halved at 53° and held at 0.15 from 63.5° on.
  const stall = clamp(1 - (alpha - 38) / 30, 0.15, 1);
  const cl = TUNE.cl * Math.sin(2 * angle) * stall * (1 + 0.015 * clamp(wind, -3.5, 4.5));
  const cd = TUNE.cd0 + TUNE.cd1 * Math.sin(angle) ** 2 + (jumper.landing ? 0.35 : 0);
  // Lift uses the speed relative to the wind, whereas drag below uses the jumper's own velocity.
  const lift = AIR * cl * Math.max(1, Math.hypot(airX, vy));
  const drag = AIR * cd * Math.max(1, Math.hypot(vx, vy));
  jumper.vx += (-lift * vy - drag * vx) * dt;
  jumper.vy += (lift * airX - drag * vy - G) * dt;
  move(jumper, dt);
  jumper.speed = Math.hypot(jumper.vx, jumper.vy);
  if (heightAbove(jumper) <= 0) touchDown(jumper);
  else if (jumper.air > LONGEST_FLIGHT) finish(jumper, 'fall');
}

function slide(jumper: Jumper, dt: number) {
  jumper.slideT += dt;
  jumper.vx *= 1 - 0.45 * dt;
  jumper.x += jumper.vx * dt * (jumper.fell ? 0.5 : 1);
  jumper.y = hillY(jumper.x);
  if (jumper.slideT > 1.4) jumper.phase = 'judges';
}

export function update(jumper: Jumper, dt: number, held: Held = {}, presses: Presses = {}): void {
  const { phase } = jumper;
  if (phase === 'gate') wait(jumper, dt, presses);
  if (phase === 'slide') slide(jumper, dt);
  if (phase === 'flight') gradeLandingKeys(jumper, presses);
  if (phase !== 'inrun' && phase !== 'flight') return;
  // A frame of 1/60 s becomes five parts of about 3.3 ms.
  const parts = Math.max(1, Math.ceil(dt / LONGEST_SUBSTEP));
  // The loop stops when the phase changes, so the rest of that frame is dropped and the new phase
  // begins on the next call.
  for (let part = 0; part < parts && jumper.phase === phase; part++) {
    if (phase === 'inrun') descend(jumper, dt / parts, held, presses);
    else fly(jumper, dt / parts, held);
  }
}

export function autoPilot(jumper: Jumper): { inp: Held; ev: Presses } {
  const { phase, s, alpha, air, tmFirst, landing } = jumper;
  if (phase === 'gate') return { inp: {}, ev: { fire: jumper.gateT > 1.2 && jumper.wind > 1.4 } };
  if (phase === 'inrun') {
    // Waits until the edge is under 0.075 s away, just ahead of the ideal 0.07 s used by takeOff.
    const atEdge = s >= TABLE_START && secondsFor(INRUN_LEN - s, jumper) < 0.075;
    return { inp: { down: true }, ev: { fire: atEdge && jumper.jumpPressAt < 0 } };
  }
  if (phase !== 'flight') return { inp: {}, ev: {} };
  return {
    inp: { up: alpha < ALPHA_OPT - 2, down: alpha > ALPHA_OPT + 2 },
    ev: {
      left: !landing && !tmFirst && air > 1.2 && heightAbove(jumper) < 2.6,
      right: !landing && tmFirst === 'L' && air - jumper.tmA > 0.14,
    },
  };
}
