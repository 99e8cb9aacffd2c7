/*
 * Turns the moment of contact with the snow into a landing verdict, style notes and points.
 * touchdown fills the jump in place and its order matters: fallReason reads the distance and
 * landing kind, the phase follows from that reason, and judge lowers the notes if the phase is a
 * fall.
 */
import { clamp } from '../../../../../core/common/numbers.ts';
import { times } from '../../kit/field.ts';
import { DEG, distPoints, halves, tenths } from '../slope.ts';
import { HS, hillAt } from './hill.ts';
import type { Jump, Style } from './jump.ts';

function judge({ takeQ, alphaErr, alphaN, landing, phase, rnd }: Jump): Style {
  const fell = phase === 'fell';
  const wobble = alphaN > 0 ? alphaErr / alphaN : 10;
  const flight = (1 - takeQ) * 1.5 + clamp((wobble - 4) * 0.22, 0, 3.5);
  const deduction = flight + (landing === 'telemark' ? 0 : 2.5) + (fell ? 9 : 0);
  // A perfect take-off, a mean angle error of 4° or less and a two-footed landing leave 17.5,
  // shifted by up to 0.6 before rounding.
  const notes = times(5, () => clamp(halves(20 - deduction + (rnd() - 0.5) * 1.2), fell ? 6 : 10, 20));
  const [least, most] = [Math.min(...notes), Math.max(...notes)];
  const sum = notes.reduce((total, note) => total + note) - least - most;
  // With five equal notes both searches could hit the same one, so index 1 is marked as the
  // highest; five 18s drop indexes 0 and 1 and sum to 54.
  return { notes, low: notes.indexOf(least), high: least === most ? 1 : notes.lastIndexOf(most), sum };
}

function fallReason({ beta, distance, landing }: Jump, slope: number): string {
  if (beta + slope > 32) return 'Za wysoko uniesione narty';
  if (beta + slope < -12) return 'Za mocno w przód';
  if (distance > HS + 6 && landing !== 'telemark') return 'Za daleko bez telemarku';
  return distance > HS + 11 ? 'Za daleko — płaski teren' : '';
}

export function touchdown(jump: Jump): void {
  const { y, th, arc } = hillAt(jump.x);
  const { teleArmH } = jump;
  jump.y = y;
  jump.distance = Math.floor(arc * 2) / 2;
  jump.landing = teleArmH !== null && teleArmH >= 0.15 && teleArmH <= 5 ? 'telemark' : 'two';
  jump.fellReason = fallReason(jump, th);
  jump.phase = jump.fellReason ? 'fell' : 'landed';
  jump.v = jump.vx * Math.cos(th * DEG) - jump.vy * Math.sin(th * DEG);
  jump.style = judge(jump);
  jump.distPoints = distPoints(jump.distance);
  jump.points = tenths(jump.distPoints + jump.style.sum);
}
