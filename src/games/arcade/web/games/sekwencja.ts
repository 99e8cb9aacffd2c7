/*
 * Draws every screen of the sequence game from its state, without changing that state. The tiles
 * and the team panels are painted by draw, while the overlay adds the headline for the current
 * phase and the closing band. Both sides of the screen depend on two: it picks the number of
 * hearts, the dimming of the tiles and the wording. Most shapes are laid down first and then
 * outlined by stroke, which takes no geometry and works on the path just drawn, so those pairs
 * must stay adjacent.
 */
import { sideName, verdict } from '../../common/games/match-texts.ts';
import {
  DIRS,
  isEntering,
  type Sekwencja,
  startingLives,
  type Team,
  timeLeft,
} from '../../common/games/sekwencja.ts';
import { TAU, W } from '../../common/kit/field.ts';
import { stepFrom } from '../../common/kit/grid.ts';
import { TEAM_COLORS } from '../../common/kit/sides.ts';
import type { Pictures } from '../kit/kit.ts';
import { finalBand, shout, write } from '../kit/lettering.ts';
import {
  ALARM,
  box,
  type Ctx,
  circle,
  disc,
  fill,
  glow,
  gridLines,
  heart,
  MUTED,
  pool,
  posed,
  shape,
  stroke,
} from '../kit/paint.ts';

const CENTRE = { x: W / 2, y: 520 };
const S = 152;
const YELLOW = '#fde047';
const GREEN = '#4ade80';
const PANEL = { w: 370, h: 560, top: 240, margin: 70 };
const TILE = {
  up: ['#22c55e', '#14532d'],
  right: ['#ef4444', '#7f1d1d'],
  down: ['#3b82f6', '#1e3a8a'],
  left: ['#facc15', '#713f12'],
} as const;
/**
 * Flat x, y pairs with the tip at (0, -52). Canvas y grows downwards, so the unrotated arrow
 * points up.
 */
const ARROW = [0, -52, 44, -4, 16, -4, 16, 44, -16, 44, -16, -4, -44, -4];
const STATUS = {
  wait: ['', MUTED],
  input: ['wstukujcie…', MUTED],
  ok: ['✓ DOBRZE!', GREEN],
  wrong: ['✗ POMYŁKA', ALARM],
  late: ['✗ ZA WOLNO', ALARM],
} as const;

function paintTiles(ctx: Ctx, { lit, phase, seq, shown }: Sekwencja, two: boolean) {
  // Only the tiles inside posed fade to 35% while two teams are entering; the glow and the central
  // counter keep full strength.
  const alpha = two && phase === 'input' ? 0.35 : 1;
  for (const [quarter, arrow] of DIRS.entries()) {
    const on = arrow === lit;
    // Tiles sit 1.08 × 152 ≈ 164 from the centre. As squares of side 213 turned by 45°, neighbours
    // are about 232 apart and leave a gap of roughly 19.
    const spot = stepFrom(CENTRE, arrow, 1.08 * S);
    if (on) glow(ctx, spot.x, spot.y, 1.7 * S, TILE[arrow][0]);
    posed(ctx, { ...spot, angle: TAU / 8, alpha }, () => {
      box(ctx, -0.7 * S, -0.7 * S, 1.4 * S, 1.4 * S, 0.18 * S, TILE[arrow][on ? 0 : 1]);
      stroke(ctx, on ? '#fff' : '#ffffff30', on ? 6 : 3);
      // Takes back the tile's eighth of a turn, then adds a quarter turn per index. This is right
      // only while DIRS runs clockwise starting from up.
      ctx.rotate((quarter * TAU) / 4 - TAU / 8);
      shape(ctx, ARROW, on ? '#fff' : '#ffffff8c');
    });
  }
  disc(ctx, CENTRE.x, CENTRE.y, 0.44 * S, '#0b0618');
  stroke(ctx, '#ffffff40', 3);
  const count = phase === 'show' ? `${shown}/${seq.length}` : String(seq.length);
  write(ctx, count, CENTRE.x, CENTRE.y, { size: 0.42 * S, color: YELLOW, max: 0.76 * S });
}

/** Kropki mówią, jak daleko drużyna doszła, ale nigdy, co wcisnęła. */
function paintProgress(ctx: Ctx, { pos, state, i }: Team, length: number, x: number, y: number) {
  // Dots stay at radius 20 up to five steps and then shrink to fit the panel: for ten steps, 370 /
  // 29 ≈ 12.8. The row is centred on x.
  const radius = Math.min(PANEL.w / (2.6 * length + 3), 20);
  for (let step = 0; step < length; step++) {
    circle(ctx, x + (step - (length - 1) / 2) * 2.6 * radius, y, radius);
    if (step < pos) fill(ctx, TEAM_COLORS[i]);
    else if (step === pos && (state === 'wrong' || state === 'late')) fill(ctx, '#ef4444');
    else stroke(ctx, MUTED, 2);
  }
}

function paintTeam(ctx: Ctx, team: Team, length: number, two: boolean) {
  const { w, h, top, margin } = PANEL;
  const color = TEAM_COLORS[team.i];
  const x = team.i === 0 ? margin + w / 2 : W - margin - w / 2;
  box(ctx, x - w / 2, top, w, h, 24, '#080a16d9');
  stroke(ctx, team.flash > 0 ? '#fff' : color, 5);
  write(ctx, sideName(team.i, two).toUpperCase(), x, top + 60, { size: 52, color });
  write(ctx, String(team.pts), x, top + 165, { size: 140 });
  write(ctx, 'PUNKTY', x, top + 245, { size: 26, color: MUTED, plain: true });
  // Draws a slot for each starting life, so lost ones stay visible as pale hearts. With three
  // slots the offsets are -66, 0 and 66.
  const hearts = startingLives(two);
  for (let life = 0; life < hearts; life++) {
    heart(
      ctx,
      x + (life - (hearts - 1) / 2) * 66,
      top + 318,
      60,
      life < team.lives ? '#f43f5e' : '#ffffff22',
    );
  }
  paintProgress(ctx, team, length, x, top + 405);
  write(ctx, STATUS[team.state][0], x, top + 490, { size: 48, color: STATUS[team.state][1] });
}

export const sekwencjaPictures: Pictures<Sekwencja> = {
  sky: ['#120a2a', '#05030d'],
  title: () => ({ name: 'Powtórz sekwencję', color: '#a855f7' }),

  scenery(ctx) {
    pool(ctx, CENTRE.x, CENTRE.y, 760, '#a855f7', 0.3);
    gridLines(ctx, 48, '#a855f714');
  },

  attract(ctx, now) {
    for (const [quarter, arrow] of DIRS.entries()) {
      // The lit tile changes every 500 ms, so a full round takes two seconds; at now = 1200 the
      // index is 2.
      const on = Math.floor(now / 500) % 4 === quarter;
      posed(ctx, { x: 530 + 180 * quarter, y: 725, angle: (quarter * TAU) / 4 }, () => {
        box(ctx, -72, -72, 144, 144, 22, TILE[arrow][on ? 0 : 1]);
        shape(ctx, ARROW, on ? '#fff' : '#ffffff8c');
      });
    }
  },

  draw(ctx, game, { two }) {
    paintTiles(ctx, game, two);
    for (const team of game.teams) paintTeam(ctx, team, game.seq.length, two);
  },

  overlay(ctx, { phase, time, round, teams, longest }, { two, score, theirs }) {
    if (phase === 'intro') shout(ctx, `RUNDA ${round} · PATRZ I SŁUCHAJ!`, 96, 84, YELLOW);
    if (phase === 'show') shout(ctx, 'ZAPAMIĘTAJ…', 96, 84, YELLOW);
    if (phase === 'go') shout(ctx, 'TERAZ WY!', 96, 84, GREEN, time);
    if (phase === 'input') {
      shout(ctx, two ? 'POWTARZAJCIE!' : 'POWTARZAJ!', 96, 84, GREEN);
      // The countdown follows the entering team with the most time left. The leading 0 stops
      // Math.max returning -Infinity for an empty list, and rounding up shows 1.3 as 2.
      const left = Math.max(0, ...teams.filter(isEntering).map(timeLeft));
      if (left < 2) shout(ctx, String(Math.ceil(left)), 175, 64, ALARM);
    }
    if (phase !== 'final') return;
    const text = two ? verdict([score, theirs], two) : `KONIEC · ${score} PKT · NAJDŁUŻSZY CIĄG ${longest}`;
    finalBand(ctx, text, YELLOW, time);
  },
};
