import { pick } from '../../../../core/common/chance.ts';
import { clamp } from '../../../../core/common/numbers.ts';
import { countDown, H, leastBy, type Point, remove, times, W } from '../kit/field.ts';
import { type RetroGameApi, type RetroGameOptions, setScores } from '../kit/game.ts';
import { ARROWS, WASD } from '../kit/keyboard.ts';
import { across, type RetroPadState, type Tapper, tapper } from '../kit/pads.ts';
import { type Pair, playing, type Side } from '../kit/sides.ts';

export const COLORS: Pair<string> = ['#22d3ee', '#f87171'];
export const KIND_COLORS = ['#4ade80', '#38bdf8', '#f472b6'] as const;
export const CANNON_Y = 0.92;
export const UFO_Y = 0.1;
const KIND_OF_ROW = [2, 1, 1, 0, 0] as const;
const SHIELD = ['.#######.', '#########', '#########', '###...###', '###...###'];
const KNOCK_OUT = 1.4;

/** Wszystkie miejsca to ułamki pola; u najeźdźcy to lewy górny róg. */
export interface NajezdzcyInvader extends Point {
  c: number;
  kind: 0 | 1 | 2;
}

export interface NajezdzcyCannon {
  i: Side;
  x: number;
  home: number;
  cool: number;
  lives: number;
  score: number;
  deadT: number;
  tap: Tapper;
}

export interface NajezdzcyShieldCell extends Point {
  hp: number;
}

export interface Najezdzcy {
  wave: number;
  aliens: NajezdzcyInvader[];
  ships: NajezdzcyCannon[];
  shots: (Point & { who: NajezdzcyCannon })[];
  bombs: Point[];
  shields: NajezdzcyShieldCell[];
  ufo?: { x: number };
  dir: number;
  stepT: number;
  stepN: number;
  landed: boolean;
  overT: number;
  clock: number;
}

export const onField = (x: number, y: number): Point => ({ x: x * W, y: y * H });
export const inPlay = ({ lives, deadT }: NajezdzcyCannon): boolean => lives > 0 && deadT === 0;
const isOut = ({ lives, deadT }: NajezdzcyCannon) => lives === 0 && deadT === 0;

const newWave = (wave: number) => ({
  wave,
  aliens: KIND_OF_ROW.flatMap((kind, row) =>
    times(11, (c) => ({ c, kind, x: 0.14 + 0.062 * c, y: 0.16 + 0.065 * row + 0.02 * Math.min(wave, 4) })),
  ),
  shields: [0.17, 0.39, 0.61, 0.83].flatMap((centre) =>
    SHIELD.flatMap((marks, row) =>
      [...marks].flatMap((mark, column) =>
        mark === '#' ? { x: centre + 0.009 * (column - 4), y: 0.74 + 0.014 * row, hp: 2 } : [],
      ),
    ),
  ),
  shots: [],
  bombs: [],
  ufo: undefined,
  dir: 1,
  stepT: 0,
});

export const stepInterval = (alive: number, wave: number, two: boolean): number =>
  Math.max(0.05, (0.08 + (0.7 * alive) / 55) * 0.88 ** wave * (two ? 0.9 : 1));

function recover(ship: NajezdzcyCannon, dt: number) {
  ship.deadT = countDown(ship.deadT, dt);
  if (inPlay(ship)) ship.x = ship.home;
}

function driveCannon(
  game: Najezdzcy,
  ship: NajezdzcyCannon,
  dt: number,
  held: RetroPadState,
  fresh: boolean,
  api: RetroGameApi,
) {
  if (ship.deadT > 0) return recover(ship, dt);
  if (ship.lives === 0) return;
  ship.x = clamp(ship.x + across(held) * 0.55 * dt, 0.04, 0.96);
  ship.cool -= dt;
  const wants = fresh ? ship.cool <= 0 : held.fire && ship.cool < -0.25;
  if (!wants || game.shots.filter(({ who }) => who === ship).length >= 2) return;
  game.shots.push({ x: ship.x, y: 0.9, who: ship });
  ship.cool = 0.32;
  api.sfx.play('shoot');
}

function march(game: Najezdzcy, dt: number, { sfx, two }: RetroGameApi) {
  const { aliens } = game;
  game.stepT += dt;
  if (game.stepT < stepInterval(aliens.length, game.wave, two)) return;
  game.stepT = 0;
  sfx.play('step', game.stepN++);
  const atEdge = aliens.some(({ x }) => (game.dir > 0 ? x > 0.94 : x < 0.03));
  if (atEdge) game.dir = -game.dir;
  for (const alien of aliens) {
    if (atEdge) alien.y += 0.03;
    else alien.x += 0.011 * game.dir;
  }
}

function dropBomb({ aliens, ships, bombs, wave }: Najezdzcy, dt: number, { chance, two }: RetroGameApi) {
  if (chance() >= dt * (0.9 + 0.35 * wave) * (two ? 1.5 : 1)) return;
  // Flota leży w liście rzędami od góry, więc w mapie zostaje najniższy z każdej kolumny.
  const lowest = [...new Map(aliens.map((alien) => [alien.c, alien])).values()];
  const target = ships.some(inPlay) ? pick(ships.filter(inPlay), chance) : ships[0];
  const bomber =
    chance() < 0.5 ? leastBy(lowest, ({ x }) => Math.abs(x - (target?.x ?? 0.5))) : pick(lowest, chance);
  if (bomber) bombs.push({ x: bomber.x + 0.02, y: bomber.y + 0.04 });
}

function flyUfo(game: Najezdzcy, dt: number, { chance, sfx }: RetroGameApi) {
  if (!game.ufo && chance() < 0.06 * dt) game.ufo = { x: -0.05 };
  if (game.ufo) game.ufo.x += 0.22 * dt;
  if (game.ufo && game.ufo.x > 1.06) game.ufo = undefined;
  sfx.loop('ufo', 'square', game.ufo ? 0.08 : 0, 700 + 180 * Math.sin(game.clock / 0.07));
}

function hitsShield({ shields }: Najezdzcy, { x, y }: Point, { fx }: RetroGameApi): boolean {
  const cell = shields.find((each) => Math.abs(each.x - x) < 0.006 && Math.abs(each.y - y) < 0.009);
  if (!cell) return false;
  if (--cell.hp === 0) remove(shields, cell);
  fx.burst(onField(x, y), '#4ade80', 3, 160, 5);
  return true;
}

/** Czy pocisk się zużył. */
function flyShot(game: Najezdzcy, shot: Najezdzcy['shots'][number], dt: number, api: RetroGameApi): boolean {
  const { sfx, fx } = api;
  shot.y -= 1.1 * dt;
  if (shot.y < 0.05 || hitsShield(game, shot, api)) return true;
  if (game.ufo && Math.abs(game.ufo.x - shot.x) < 0.035 && Math.abs(UFO_Y - shot.y) < 0.025) {
    const points = pick([100, 150, 200, 300], api.chance);
    shot.who.score += points;
    fx.burst(onField(game.ufo.x, UFO_Y), '#f87171', 30, 420, 8);
    fx.pop(onField(game.ufo.x, UFO_Y + 0.05), `+${points}`, COLORS[shot.who.i]);
    sfx.play('explode');
    sfx.play('pickup');
    game.ufo = undefined;
    return true;
  }
  const alien = game.aliens.find(
    ({ x, y }) => shot.x > x - 0.004 && shot.x < x + 0.044 && shot.y > y && shot.y < y + 0.045,
  );
  if (!alien) return false;
  remove(game.aliens, alien);
  shot.who.score += 10 * (alien.kind + 1);
  fx.burst(onField(alien.x + 0.02, alien.y + 0.02), KIND_COLORS[alien.kind], 14, 340, 7);
  sfx.play('hit');
  return true;
}

const blowUp = ({ x, i }: NajezdzcyCannon, { fx }: RetroGameApi) =>
  fx.burst(onField(x, CANNON_Y), COLORS[i], 40, 460, 8);

/** Czy bomba się zużyła. */
function fallBomb(game: Najezdzcy, bomb: Point, dt: number, api: RetroGameApi): boolean {
  bomb.y += (0.38 + 0.03 * game.wave) * dt;
  if (bomb.y > 1 || hitsShield(game, bomb, api)) return true;
  if (bomb.y < 0.89 || bomb.y > 0.95) return false;
  const ship = game.ships.find((each) => inPlay(each) && Math.abs(each.x - bomb.x) < 0.028);
  if (!ship) return false;
  ship.lives--;
  ship.deadT = KNOCK_OUT;
  blowUp(ship, api);
  api.fx.shake(0.4);
  api.sfx.play('crash');
  return true;
}

function trample(game: Najezdzcy, api: RetroGameApi) {
  const low = game.aliens.filter(({ y }) => y > 0.69);
  game.shields = game.shields.filter(
    (cell) => !low.some(({ x, y }) => cell.x > x && cell.x < x + 0.045 && cell.y > y && cell.y < y + 0.045),
  );
  game.landed = low.some(({ y }) => y > 0.86);
  if (!game.landed) return;
  for (const ship of game.ships) blowUp(ship, api);
  api.fx.shake(0.5);
  api.sfx.play('crash');
}

function nextWave(game: Najezdzcy, { sfx }: RetroGameApi) {
  for (const ship of game.ships) if (!isOut(ship)) ship.score += 200 + 100 * game.wave;
  Object.assign(game, newWave(game.wave + 1));
  sfx.play('win');
}

function demoShip({ aliens, bombs }: Najezdzcy, ship: NajezdzcyCannon, dt: number): Partial<RetroPadState> {
  const nearest = leastBy(aliens, ({ x }) => Math.abs(x + 0.02 - ship.x));
  if (!nearest || !inPlay(ship)) return {};
  const threat = bombs.find(({ x, y }) => y > 0.7 && Math.abs(x - ship.x) < 0.04);
  const off = threat ? (threat.x > ship.x ? -0.12 : 0.12) : nearest.x + 0.02 - ship.x;
  return {
    ...ship.tap(dt, Math.abs(off) < 0.03 ? 'fire' : undefined),
    left: off < -0.012,
    right: off > 0.012,
  };
}

export const najezdzcy: RetroGameOptions<Najezdzcy> = {
  id: 'najezdzcy',
  keys: {
    blue: { ...WASD, fire: [' ', 'x', 'f', 'w'] },
    red: { ...ARROWS, fire: ['Enter', 'ArrowUp', 'l', '0'] },
    padYieldsTo: ['ArrowLeft', 'ArrowRight'],
  },
  reset(api) {
    api.versus = api.two;
    const ships = playing(api.two).map((i) => {
      const home = api.two ? 0.3 + 0.4 * i : 0.5;
      return { i, x: home, home, cool: 0, lives: 3, score: 0, deadT: 0, tap: tapper(0.12) };
    });
    return { ...newWave(0), ships, stepN: 0, landed: false, overT: 0, clock: 0 };
  },

  update(game, elapsed, { held, rising }, api) {
    const dt = Math.min(elapsed, 0.033);
    const { ships } = game;
    game.clock += dt;
    if (game.landed || ships.every(isOut)) {
      api.sfx.loop('ufo', 'square', 0);
      game.overT += dt;
      if (game.overT > 1.4) api.end();
      return;
    }
    // Samotnemu graczowi gra daje po trafieniu odetchnąć.
    const alone = api.two ? undefined : ships[0];
    if (alone?.deadT) {
      api.sfx.loop('ufo', 'square', 0);
      recover(alone, dt);
      if (inPlay(alone)) game.bombs = [];
      return;
    }
    for (const ship of ships) driveCannon(game, ship, dt, held[ship.i], rising[ship.i].fire, api);
    march(game, dt, api);
    dropBomb(game, dt, api);
    flyUfo(game, dt, api);
    game.shots = game.shots.filter((shot) => !flyShot(game, shot, dt, api));
    game.bombs = game.bombs.filter((bomb) => !fallBomb(game, bomb, dt, api));
    trample(game, api);
    if (game.aliens.length === 0) nextWave(game, api);
    setScores(
      api,
      ships.map(({ score }) => score),
    );
  },

  bot(game, dt) {
    const [p1, p2] = game.ships.map((ship) => demoShip(game, ship, dt));
    return { p1, p2 };
  },

  idleHud: ({ two }) =>
    two
      ? 'Najeźdźcy · 2 graczy naraz: niebiescy kontra czerwoni · dwa pady albo A/D+spacja i strzałki+Enter'
      : 'Najeźdźcy · ← → ruch · X strzał · nie pozwól im wylądować',
  hud: ({ wave, ships }, { two, score, theirs }) =>
    `Fala ${wave + 1} · ${two ? `Niebiescy ${score} : ${theirs} Czerwoni` : `Życia ${ships[0]?.lives} · Punkty ${score}`}`,
};
