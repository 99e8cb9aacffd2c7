import { between } from '../../../../core/common/chance.ts';
import { clamp } from '../../../../core/common/numbers.ts';
import { countDown, H, leastBy, type Moving, type Point, remove, times, W } from '../kit/field.ts';
import { type RetroGameApi, type RetroGameOptions, setScores } from '../kit/game.ts';
import { across, type RetroPadState, type Tapper, tapper } from '../kit/pads.ts';
import { playing, SHOOTER_KEYS, type Side } from '../kit/sides.ts';

const COLS = 12;
const ROWS = 6;
const ROW_COLORS = ['#f87171', '#fb923c', '#facc15', '#4ade80', '#38bdf8', '#a78bfa'];
const SUBSTEPS = 4;

/** Prostokąt w ułamkach planszy. */
export interface Brick extends Point {
  w: number;
  h: number;
  row: number;
  hp: number;
  color: string;
}

/** Na planszy wszystko mierzy się od 0 do 1; `left` i `width` mówią, gdzie leży ona na polu. */
export interface Board {
  side: Side;
  left: number;
  width: number;
  bricks: Brick[];
  paddle: number;
  balls: Moving[];
  drops: (Point & { kind: 'W' | 'M' })[];
  level: number;
  lives: number;
  score: number;
  serving: boolean;
  wide: number;
  flash: number;
  tap: Tapper;
}

export const onField = ({ left, width }: Pick<Board, 'left' | 'width'>, { x, y }: Point): Point => ({
  x: left + x * width,
  y: y * H,
});
export const paddleWidth = ({ wide }: Board): number => (wide > 0 ? 0.22 : 0.14);
const speed = ({ level }: Board) => 0.62 + 0.06 * level;
/** Kąt liczy się od pionu. */
const flying = (angle: number, pace: number) => ({ vx: Math.sin(angle) * pace, vy: -Math.cos(angle) * pace });
const resetBall = () => ({ balls: [{ x: 0.5, y: 0.86, vx: 0, vy: 0 }], serving: true, drops: [] });

export function buildLevel(level: number): Brick[] {
  const isGap = (column: number, row: number) =>
    level % 3 === 2 ? (row + column) % 2 === 1 : level % 3 === 1 && Math.abs(column - 5.5) < row - 1.5;
  return ROW_COLORS.flatMap((color, row) =>
    times(COLS, (column) => column)
      .filter((column) => !isGap(column, row))
      .map((column) => ({
        x: 0.042 + (column * 0.92) / COLS,
        y: 0.123 + 0.045 * row,
        w: 0.92 / COLS - 0.004,
        h: 0.039,
        row,
        color,
        hp: level > 0 && row === 0 ? 2 : 1,
      })),
  );
}

function makeBoard(side: Side, two: boolean): Board {
  const width = two ? W / 2 : W;
  const start = { paddle: 0.5, level: 0, lives: 3, score: 0, wide: 0, flash: 0 };
  return {
    side,
    left: side * width,
    width,
    bricks: buildLevel(0),
    ...resetBall(),
    ...start,
    tap: tapper(0.6),
  };
}

function catchDrops(board: Board, dt: number, { sfx, fx }: RetroGameApi) {
  for (const drop of [...board.drops]) {
    drop.y += 0.28 * dt;
    const caught =
      drop.y > 0.86 && drop.y < 0.9 && Math.abs(drop.x - board.paddle) < paddleWidth(board) / 2 + 0.02;
    if (caught || drop.y > 1) remove(board.drops, drop);
    if (!caught) continue;
    board.score += 50;
    sfx.play('powerup');
    fx.pop(onField(board, drop), '+50');
    const [first] = board.balls;
    if (drop.kind === 'W') board.wide = 12;
    else if (first && board.balls.length < 6) {
      const course = Math.atan2(first.vx, -first.vy);
      for (const turn of [-0.5, 0.5]) board.balls.push({ ...first, ...flying(course + turn, speed(board)) });
    }
  }
}

function hitBrick(board: Board, ball: Moving, r: number, { sfx, fx, chance }: RetroGameApi) {
  const depth = ({ x, y, w, h }: Brick) => ({
    dx: Math.min(ball.x - x, x + w - ball.x) + r,
    dy: Math.min(ball.y - y, y + h - ball.y) + r,
  });
  const brick = board.bricks.find((each) => depth(each).dy > 0 && depth(each).dx > 0);
  if (!brick) return;
  const { dx, dy } = depth(brick);
  if (dx < 1.6 * dy) ball.vx = -ball.vx;
  else ball.vy = -ball.vy;
  if (--brick.hp > 0) {
    fx.burst(onField(board, ball), '#ffffff', 4);
    return sfx.play('hit');
  }
  remove(board.bricks, brick);
  board.score += 10 * (ROWS - brick.row) + 5 * board.level;
  const top = { x: brick.x + brick.w / 2, y: brick.y };
  fx.burst(onField(board, top), brick.color, 10, 360, 9);
  sfx.tone({ f: 330 * 2 ** ((ROWS - brick.row) / 6), dur: 0.06, vol: 0.28 });
  if (chance() < 0.12) board.drops.push({ ...top, kind: chance() < 0.5 ? 'W' : 'M' });
}

function moveBall(board: Board, ball: Moving, dt: number, api: RetroGameApi) {
  const r = api.two ? 0.0128 : 0.008;
  ball.x += ball.vx * dt;
  ball.y += ball.vy * dt * (board.width / H) * 0.6;
  if (ball.x < r || ball.x > 1 - r) {
    ball.vx = Math.abs(ball.vx) * (ball.x < r ? 1 : -1);
    ball.x = clamp(ball.x, r, 1 - r);
    api.sfx.play('wall');
  }
  if (ball.y < 0.06) {
    Object.assign(ball, { y: 0.06, vy: Math.abs(ball.vy) });
    api.sfx.play('wall');
  }
  const half = paddleWidth(board) / 2;
  if (ball.vy > 0 && ball.y > 0.87 && ball.y < 0.9 && Math.abs(ball.x - board.paddle) < half + r) {
    const pace = speed(board) * (1 + Math.min(0.35, board.score / 20000));
    Object.assign(ball, { y: 0.869 }, flying(((ball.x - board.paddle) / half) * 1.05, pace));
    api.sfx.play('bounce');
    api.fx.ring(onField(board, ball), '#ffffff', 220, 0.2);
  }
  hitBrick(board, ball, r, api);
}

function loseLife(board: Board, { sfx, fx, two }: RetroGameApi) {
  Object.assign(board, resetBall(), { lives: board.lives - 1, flash: 0.5, wide: 0 });
  fx.shake(0.3);
  if (board.lives > 0) sfx.play('lose');
  else if (two) sfx.play('crash');
}

function stepBoard(board: Board, dt: number, held: RetroPadState, pressed: RetroPadState, api: RetroGameApi) {
  board.flash = countDown(board.flash, dt);
  if (board.lives === 0) return;
  board.wide = countDown(board.wide, dt);
  const half = paddleWidth(board) / 2;
  board.paddle = clamp(board.paddle + across(held) * 1.1 * dt, half, 1 - half);
  if (board.serving) {
    board.balls = [{ x: board.paddle, y: 0.86, ...flying(between(-0.3, 0.3, api.chance), speed(board)) }];
    board.serving = !pressed.fire && !pressed.up;
    if (!board.serving) api.sfx.play('blip');
    return;
  }
  catchDrops(board, dt, api);
  for (let step = 0; step < SUBSTEPS; step++) {
    for (const ball of board.balls) moveBall(board, ball, dt / SUBSTEPS, api);
  }
  board.balls = board.balls.filter(({ y }) => y <= 1.02);
  if (board.balls.length === 0) loseLife(board, api);
  if (board.lives === 0 || board.bricks.length > 0) return;
  board.score += 500;
  board.level++;
  Object.assign(board, resetBall(), { bricks: buildLevel(board.level) });
  api.sfx.play('win');
  api.fx.pop(onField(board, { x: 0.5, y: 0.55 }), '+500', '#ffc53d');
}

function demoBoard(board: Board, dt: number): Partial<RetroPadState> {
  if (board.lives === 0) return {};
  if (board.serving) return { ...board.tap(dt, 'fire'), right: board.paddle < 0.35 };
  const falling = board.balls.filter(({ vy }) => vy > 0);
  const ball = leastBy(falling, ({ y }) => -y) ?? board.balls[0];
  if (!ball) return {};
  const drift = ball.vy > 0 ? ((ball.vx * Math.max(0, 0.87 - ball.y)) / Math.max(0.2, ball.vy)) * 0.6 : 0;
  const off = ball.x + drift + (board.side === 0 ? 0.02 : -0.02) - board.paddle;
  return { left: off < -0.025, right: off > 0.025 };
}

export const cegly: RetroGameOptions<Board[]> = {
  id: 'cegly',
  keys: {
    blue: SHOOTER_KEYS.blue,
    red: { ...SHOOTER_KEYS.red, fire: ['Enter', 'l', '0'] },
    padYieldsTo: ['ArrowLeft', 'ArrowRight'],
  },
  reset(api) {
    api.versus = api.two;
    return playing(api.two).map((side) => makeBoard(side, api.two));
  },

  update(boards, dt, { held, rising }, api) {
    for (const board of boards)
      stepBoard(board, Math.min(dt, 0.033), held[board.side], rising[board.side], api);
    setScores(
      api,
      boards.map(({ score }) => score),
    );
    if (boards.every(({ lives }) => lives === 0)) api.end();
  },

  bot(boards, dt) {
    const [p1, p2] = boards.map((board) => demoBoard(board, dt));
    return { p1, p2 };
  },

  idleHud: ({ two }) =>
    two
      ? 'Cegły · 2 graczy naraz, każdy swój mur · dwa pady albo A/D+spacja i strzałki+Enter'
      : 'Cegły · ← → paletka · X wypuszcza piłkę · rozbij wszystkie cegły',
  hud: ([board], { two, score, theirs }) =>
    two || !board
      ? `Niebiescy ${score} : ${theirs} Czerwoni`
      : `Poziom ${board.level + 1} · Życia ${board.lives} · Punkty ${score}`,
};
