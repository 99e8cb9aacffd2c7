/*
 * Composes the screens of the shooter: title, moving backdrop, playfield and score display. Both
 * the attract scene and the running game go through drawBackground, so they share one drifting
 * planet kept in module state and one star list scattered at load. Motion is computed from the
 * clock rather than stepped per frame, so a skipped frame does not slow it. The game state is only
 * read here; the planet is the one thing that painting changes.
 */
import { between } from '../../../../../core/common/chance.ts';
import { MAX_POWER } from '../../../common/games/strzal/ships.ts';
import { isOut, STAGE_LEN, type Strzal, type StrzalShip } from '../../../common/games/strzal/world.ts';
import { H, W } from '../../../common/kit/field.ts';
import { TEAM_COLORS, TEAM_NAMES } from '../../../common/kit/sides.ts';
import type { Pictures } from '../../kit/kit.ts';
import { scoreLine, shout, sixDigits, write } from '../../kit/lettering.ts';
import { ALARM, blinks, box, type Ctx, disc, heart, MUTED, pool, rect, stroke } from '../../kit/paint.ts';
import { scatterStars, wrapped } from '../space.ts';
import { drawBoss, drawEnemyShot, drawFoe, drawItem, drawShip, drawShot } from './bodies.ts';

const PURPLE = '#c084fc';
const STARS = scatterStars(160);
/**
 * Replaced as a whole when the planet has left the field; since and now must come from the same
 * clock.
 */
let planet = { startX: 1280, since: 0, y: 675, radius: 260, hue: 200 };

function paintPlanet(ctx: Ctx, now: number) {
  const { y, radius, hue } = planet;
  // Drifts 6 units a second, so the first planet needs (1280 + 260) / 0.006 ms, about 257 seconds,
  // to leave.
  const x = planet.startX - 0.006 * (now - planet.since);
  // Płaskie kręgi zamiast gradientu: tak duży gradient to pół klatki pracy procesora.
  disc(ctx, x, y, radius, `hsl(${hue} 50% 11%)`);
  stroke(ctx, `hsl(${hue} 60% 24%)`, 4);
  disc(ctx, x - 0.13 * radius, y - 0.13 * radius, 0.8 * radius, `hsl(${hue} 50% 14%)`);
  disc(ctx, x - 0.38 * radius, y - 0.3 * radius, 0.17 * radius, `hsl(${hue} 50% 11%)`);
  disc(ctx, x + 0.15 * radius, y + 0.1 * radius, 0.1 * radius, `hsl(${hue} 50% 11%)`);
  // The centre must be a full radius past the left edge before the disc is out of sight.
  if (x > -radius) return;
  const next = between(140, 300);
  // The next one starts a full radius beyond the right edge, so it slides in instead of popping
  // up.
  planet = { startX: W + next, since: now, y: between(0.2, 0.85) * H, radius: next, hue: between(0, 360) };
}

function drawBackground(ctx: Ctx, now: number) {
  paintPlanet(ctx, now);
  for (const { x, y, depth } of STARS) {
    // Squaring depth spreads the speeds for parallax: depth 1 moves 420 units a second, depth 0.5
    // only 105.
    const travelled = x - 0.42 * depth ** 2 * now;
    // Drops by one at each pass over the left edge. A star at x = 100 that has moved 210 is at
    // -110, lap -1, and its row shifts by 337, so it does not repeat the same line.
    const lap = Math.floor(travelled / W);
    ctx.globalAlpha = 0.2 + 0.7 * depth;
    rect(ctx, wrapped(travelled, W), wrapped(y + 337 * lap, H), 2 + 10 * depth ** 2, 2, '#fff');
  }
  // The star loop sets alpha without saving it; left as is, it would dim whatever is drawn next.
  ctx.globalAlpha = 1;
}

function paintPilot(ctx: Ctx, ship: StrzalShip, two: boolean) {
  const left = ship.i === 0 ? 70 : W - 400;
  const color = TEAM_COLORS[ship.i];
  if (two) write(ctx, TEAM_NAMES[ship.i], left, 56, { size: 38, color, align: 'left' });
  // With two pilots the hearts move right to make room for the name.
  for (let life = 0; life < ship.lives; life++)
    heart(ctx, left + (two ? 190 : 16) + 36 * life, 58, 36, color);
  write(ctx, 'MOC', left, 102, { size: 28, color: MUTED, align: 'left' });
  for (let bar = 0; bar < MAX_POWER; bar++)
    box(ctx, left + 72 + 22 * bar, 89, 16, 26, 4, bar < ship.power ? '#f97316' : '#ffffff26');
  if (ship.shield > 0) write(ctx, 'OSŁONA', left + 196, 102, { size: 28, color: '#34d399', align: 'left' });
  if (isOut(ship)) write(ctx, 'ZESTRZELONY', left, 144, { size: 30, color: ALARM, align: 'left' });
}

function paintProgress(ctx: Ctx, { boss, stage, stageT }: Strzal) {
  write(ctx, `ETAP ${stage}`, W / 2, 104, { size: 26, color: MUTED });
  // A boss in any other phase gets neither bar, since the stage bar below needs there to be no
  // boss.
  if (boss?.phase === 'fight') {
    rect(ctx, 400, 130, 800, 22, '#0b0716');
    rect(ctx, 400, 130, (800 * Math.max(0, boss.hp)) / boss.maxHp, 22, PURPLE);
    // The transparent fill only lays the rounded path for the frame stroked next.
    box(ctx, 400, 130, 800, 22, 3, '#0000');
    stroke(ctx, '#fff', 2);
    write(ctx, 'STATEK MATKA — celuj w świecący rdzeń', W / 2, 178, { size: 28 });
  } else if (!boss && stageT < STAGE_LEN) {
    rect(ctx, 600, 128, 400, 8, '#ffffff26');
    rect(ctx, 600, 128, (400 * stageT) / STAGE_LEN, 8, PURPLE);
  }
}

export const strzalPictures: Pictures<Strzal> = {
  sky: ['#05081a', '#0c0418'],
  title: ({ two }) => ({
    name: 'RAKIETY',
    color: '#38bdf8',
    line: two ? 'Dwóch pilotów, jeden cel · naciśnij X' : undefined,
    note: 'Zestrzel całą formację — zostawi P (moc). Na końcu etapu czeka statek matka.',
  }),

  scenery(ctx) {
    pool(ctx, 480, 225, 760, '#1d4ed8', 0.4);
    pool(ctx, 1400, 150, 600, '#7e22ce', 0.3);
  },

  attract(ctx, now) {
    const time = now / 1000;
    drawBackground(ctx, now);
    // Height follows sin(1.3t) and tilt follows cos(1.3t), its rate of change, so the nose dips
    // while the ship sinks.
    const at = { x: 380 + 120 * Math.sin(0.7 * time), y: 760 + 40 * Math.sin(1.3 * time) };
    drawShip(ctx, { ...at, i: 0, tilt: Math.cos(1.3 * time), shield: 0 }, now);
  },

  draw(ctx, game, _api, now) {
    // Later calls cover earlier ones: ships go last so that shots and foes never hide them.
    drawBackground(ctx, now);
    for (const item of game.items) drawItem(ctx, item);
    for (const foe of game.foes) drawFoe(ctx, game, foe, now);
    if (game.boss) drawBoss(ctx, game.boss, now);
    for (const shot of game.shots) drawShot(ctx, shot);
    for (const shot of game.eshots) drawEnemyShot(ctx, shot);
    for (const ship of game.ships)
      if (ship.alive && !(ship.inv > 0 && blinks(now, 80))) drawShip(ctx, ship, now);
  },

  overlay(ctx, game, { two, score, theirs }) {
    if (two) scoreLine(ctx, [sixDigits(score), sixDigits(theirs)], TEAM_COLORS, 56, 58);
    else write(ctx, sixDigits(score), W / 2, 56, { size: 58 });
    for (const ship of game.ships) paintPilot(ctx, ship, two);
    paintProgress(ctx, game);
    if (game.ships.every(isOut)) shout(ctx, 'KONIEC GRY', H / 2, 120, ALARM);
  },
};
