/*
 * Draws the gunslingers' duel: a sunset desert, two mirrored figures, hit counters and the
 * captions for each stage. Everything follows the Duel's phase, time, reason and winner: paintSide
 * poses each figure from them and paintCaption chooses the words, handing a false start to
 * paintFalseStart. In the final phase the verdict replaces the caption. Cacti and dust are placed
 * at random once at load, so the landscape holds still while the dust drifts with the clock.
 */
import { between } from '../../../../core/common/chance.ts';
import { withComma } from '../../../../core/common/polish.ts';
import { sideName } from '../../common/games/match-texts.ts';
import { type Duel, FEET, FIRST_BAITED, type Pojedynek, WIN_AT } from '../../common/games/pojedynek.ts';
import { H, times, W } from '../../common/kit/field.ts';
import { rivalOf, SIDES, type Side, TEAM_COLORS } from '../../common/kit/sides.ts';
import type { Pictures } from '../kit/kit.ts';
import { shout, write } from '../kit/lettering.ts';
import {
  blend,
  blinks,
  box,
  type Ctx,
  disc,
  faded,
  GOLD,
  glow,
  line,
  PAPER,
  pool,
  posed,
  rect,
  shape,
  stroke,
} from '../kit/paint.ts';
import { paintVerdict } from './verdict.ts';

const HORIZON = 0.66 * H;
const SHADOW = '#170b14';
const SILENT = '· · ·';
const CULPRIT = {
  teams: ['FALSTART NIEBIESKICH!', 'FALSTART CZERWONYCH!'],
  solo: ['TWÓJ FALSTART!', 'FALSTART KOMPUTERA!'],
} as const;
/**
 * Keyed by the reason of a round that nobody won; paintCaption looks the text up directly.
 */
const NO_POINT = { tie: 'RÓWNO! jeszcze raz', both: 'OBAJ ZA WCZEŚNIE!', sleep: 'ZASPALI…' };

/**
 * Each cactus gets its own seventh of the width and uses the first 60% of it, so they do not bunch
 * up. Those within 7% of the width of a gunfighter's feet are dropped, so fewer than seven may
 * remain.
 */
const CACTI = times(7, (index) => ({
  x: between(index / 7, (index + 0.6) / 7) * W,
  size: between(0.5, 1.1),
  far: Math.random() < 0.6,
})).filter(({ x }) => FEET.every((feet) => Math.abs(feet.x - x) > 0.07 * W));

const DUST = times(7, () => ({
  start: between(0, W),
  y: between(0.78, 0.95) * H,
  speed: between(0.08, 0.2),
  radius: between(8, 18),
}));

function paintDesert(ctx: Ctx) {
  const sky = blend(ctx, 0, HORIZON, '#2a1250', '#7a2a66', '#e2572b', '#fbbf24');
  rect(ctx, 0, 0, W, HORIZON, sky);
  pool(ctx, W / 2, HORIZON, 520, '#ffe08a', 0.7);
  // The sun is a whole disc centred on the horizon; the ground painted later hides its lower half,
  // so the order matters.
  disc(ctx, W / 2, HORIZON, 190, blend(ctx, HORIZON - 190, HORIZON, '#fff3b0', '#ffb347'));
  // The stripes get thinner as they climb: 11, 9, 7 and 5 px.
  for (let stripe = 0; stripe < 4; stripe++)
    rect(ctx, W / 2 - 186, HORIZON - 18 - 27 * stripe, 372, 11 - 2 * stripe, '#f59e2a');
  shape(ctx, [-20, HORIZON, 30, 470, 50, 440, 190, 440, 215, 500, 270, HORIZON], '#8a3535');
  shape(ctx, [1330, HORIZON, 1390, 490, 1405, 420, 1540, 420, 1570, 500, 1640, HORIZON], '#8a3535');
  rect(ctx, 0, HORIZON, W, H - HORIZON, blend(ctx, HORIZON, H, '#a4552a', '#3b1c12'));
  for (const { x, size, far } of CACTI) {
    posed(ctx, { x, y: far ? HORIZON + 8 : 0.76 * H, scale: size * (far ? 0.45 : 1) }, () => {
      line(ctx, [0, 0, 0, -130], '#3d2a1c', 26);
      line(ctx, [-34, -100, -34, -58, 0, -52, 0, -76, 32, -82, 32, -116], '#3d2a1c', 17);
    });
  }
}

/** Stoi w zerze i patrzy w prawo. */
function paintGunfighter(ctx: Ctx, color: string, drawn: boolean, flash: boolean) {
  line(ctx, [-44, -12, -18, -150, 16, -150, 46, -12, 68, -10], SHADOW, 28);
  shape(ctx, [-44, -274, 40, -274, 50, -170, 60, -92, 8, -130, -74, -84, -52, -180], SHADOW);
  disc(ctx, 0, -306, 29, SHADOW);
  line(ctx, [-66, -332, -40, -322, 40, -322, 66, -332], SHADOW, 13);
  box(ctx, -30, -374, 60, 52, 14, SHADOW);
  rect(ctx, -30, -338, 60, 9, color);
  shape(ctx, [-30, -286, 32, -286, 12, -232], color);
  rect(ctx, -52, -174, 102, 9, color);
  // With the gun still holstered, the arm hangs at the hip and the function ends before the raised
  // arm and the muzzle flash.
  if (!drawn) {
    line(ctx, [32, -262, 72, -208, 66, -168], SHADOW, 22);
    return line(ctx, [48, -168, 60, -160, 66, -122], '#d6d3d1', 9);
  }
  line(ctx, [28, -260, 140, -250], SHADOW, 23);
  line(ctx, [142, -244, 150, -264, 200, -264], '#d6d3d1', 11);
  if (!flash) return;
  glow(ctx, 235, -264, 130, '#fef08a');
  shape(ctx, [204, -264, 236, -296, 240, -272, 310, -264, 240, -256, 236, -232], '#fef9c3');
}

function paintSide(ctx: Ctx, { phase, time, reason, winner, reactions }: Duel, side: Side, two: boolean) {
  const { x, y } = FEET[side];
  const color = TEAM_COLORS[side];
  // Seconds since the hit, or undefined if nobody was shot. Outside the result phase time measures
  // something else, so 9 stands for long ago: the fall is complete and the flash is over.
  const shotFor = reason === 'shot' ? (phase === 'result' ? time : 9) : undefined;
  const hitter = shotFor !== undefined && winner === side;
  posed(ctx, FEET[side], () => {
    // Mirroring must come before the rotation, so that the right-hand figure also falls away from
    // its rival.
    if (side === 1) ctx.scale(-1, 1);
    // Squaring makes the fall speed up: halfway through the 0.45 s the body has turned only a
    // quarter of the 1.35 radians.
    if (shotFor !== undefined && !hitter) ctx.rotate(-1.35 * Math.min(1, shotFor / 0.45) ** 2);
    // Both guns are out during fire; afterwards only the one who hit keeps the arm raised, with a
    // flash lasting 0.18 s.
    paintGunfighter(ctx, color, phase === 'fire' || hitter, hitter && shotFor < 0.18);
  });
  write(ctx, sideName(side, two).toUpperCase(), x, y + 46, { size: 48, color, outlined: true });
  if (phase !== 'result') return;
  const reaction = reactions[side];
  if (reaction !== undefined)
    write(ctx, `${withComma(reaction, 3)} s`, x, y + 102, { size: 48, outlined: true });
  // The badge belongs to the one who fired too early, so the side that gained the point is
  // skipped, as are rounds that ended otherwise.
  if (reason !== 'false' || winner === side) return;
  box(ctx, x - 115, y + 78, 230, 52, 14, '#dc2626');
  write(ctx, 'FALSTART', x, y + 104, { size: 40 });
}

function paintFalseStart(ctx: Ctx, { bait, time }: Duel, winner: Side, two: boolean) {
  // The point goes to the opponent, so the culprit is the winner's rival.
  const culprit = rivalOf(winner);
  // A bait that had not yet appeared cannot have fooled anyone, so the word counts only once it
  // was shown.
  const lure = bait?.shown ? bait.word : undefined;
  shout(ctx, lure ?? SILENT, 165, 70, PAPER);
  // The strike-through grows with the text: the five characters of SILENT give 130 px to each
  // side.
  const half = 30 + 20 * (lure ?? SILENT).length;
  line(ctx, [W / 2 - half, 170, W / 2 + half, 160], '#ef4444', 8);
  shout(ctx, CULPRIT[two ? 'teams' : 'solo'][culprit], 275, 100, TEAM_COLORS[culprit], time);
  shout(ctx, lure ? `to była podpucha: ${lure}` : 'za wcześnie — jeszcze nie było OGNIA!', 375, 46);
  const scorer = two ? sideName(winner, two) : ['Ciebie', 'komputera'][winner];
  shout(ctx, `punkt dla: ${scorer}`, 445, 54, TEAM_COLORS[winner]);
}

function paintCaption(ctx: Ctx, duel: Duel, two: boolean) {
  const { phase, time, bait, reason, winner } = duel;
  if (phase === 'ready') {
    shout(ctx, 'UWAGA…', 240, 110, PAPER);
    // The warning about baits appears only in the round where they begin.
    if (duel.number === FIRST_BAITED)
      shout(ctx, 'od teraz automat podpuszcza — strzelaj tylko na OGNIA!', 330, 40);
  } else if (phase === 'wait') {
    // The bait stays up for 0.9 s from its moment, measured on the same clock as time; before and
    // after it the faded dots are shown.
    if (bait?.shown && time - bait.at < 0.9) shout(ctx, bait.word, 260, 115, PAPER);
    else faded(ctx, 0.5, () => write(ctx, SILENT, W / 2, 260, { size: 130 }));
  } else if (phase === 'fire') {
    const bright = blinks(time, 0.1);
    rect(ctx, 0, 0, W, H, bright ? '#ef44443c' : '#ef444459');
    shout(ctx, 'OGNIA!', 260, 200, bright ? GOLD : PAPER);
  } else if (reason === 'false' && winner !== undefined) paintFalseStart(ctx, duel, winner, two);
  else if (winner !== undefined) {
    // Only a solo player is addressed directly; every other winner is named.
    const text = !two && winner === 0 ? 'TRAFIASZ!' : `TRAFIA ${sideName(winner, two).toUpperCase()}!`;
    shout(ctx, text, 250, 120, TEAM_COLORS[winner], time);
  } else shout(ctx, NO_POINT[reason as keyof typeof NO_POINT], 250, 110, GOLD, time);
}

export const pojedynekPictures: Pictures<Pojedynek> = {
  sky: ['#1a0b30', '#1f0e09'],
  title: () => ({ name: 'Pojedynek rewolwerowców', color: '#e2572b' }),
  scenery: paintDesert,

  draw(ctx, { duel }, { two }, now) {
    for (const { start, y, speed, radius } of DUST) {
      // The lane is 80 px wider than the screen and shifted left by 40, so puffs of up to 18 px
      // leave and return out of sight.
      disc(ctx, ((start + (speed * W * now) / 1000) % (W + 80)) - 40, y, radius, '#f5c58a30');
    }
    for (const side of SIDES) paintSide(ctx, duel, side, two);
  },

  overlay(ctx, { duel, hits }, { two }) {
    for (const side of SIDES) {
      for (let hit = 0; hit < WIN_AT; hit++) {
        // Counters fill from the outer edges inwards, one circle for each hit needed to win, with
        // the right side mirrored.
        const x = 120 + 62 * hit;
        disc(ctx, side === 0 ? x : W - x, 76, 23, hit < hits[side] ? TEAM_COLORS[side] : '#0b071666');
        stroke(ctx, TEAM_COLORS[side], 4);
      }
    }
    shout(ctx, `POJEDYNEK ${duel.number} · ${hits[0]} : ${hits[1]}`, 76, 52, PAPER);
    // In the final phase the round's reason and winner no longer matter here; the verdict is built
    // from the hits.
    if (duel.phase === 'final') paintVerdict(ctx, hits, two, duel.time);
    else paintCaption(ctx, duel, two);
  },
};
