/*
 * Paints the backdrop behind the hill from far to near: sky, two ridges of mountains, a band of
 * snow and two rows of spruces. Each layer's `pace` is the share of the camera's shift it follows,
 * so distant layers slide more slowly. Ridge heights are fixed at load and tree sizes depend on
 * the tree's number, so between frames only the camera's shift changes the picture.
 */
import { aroundList } from '../../../../../core/common/numbers.ts';
import { H, type Point, times, W } from '../../../common/kit/field.ts';
import { blend, type Ctx, disc, pool, rect, shape, sprite } from '../../kit/paint.ts';

const RIDGE_POINTS = 40;
const RIDGE_GAP = W / 8;
const SNOW = '#dbe8f7';

/**
 * The random part is rolled once, when the module loads; rolling it while drawing would make the
 * ridges shake. `index` shifts the sine waves so that the two ridges differ.
 */
const MOUNTAINS = [
  { pace: 0.08, base: 0.42, height: 0.22, color: '#6f8fc4' },
  { pace: 0.2, base: 0.55, height: 0.16, color: '#4a6aa0' },
].map((layer, index) => ({
  ...layer,
  ridge: times(
    RIDGE_POINTS,
    (at) => 0.5 * Math.sin(1.7 * at + 3 * index) + 0.35 * Math.sin(0.63 * at + index) + 0.25 * Math.random(),
  ),
}));

const spruce = (color: string) =>
  sprite(48, 96, (ctx) => {
    // The tiers overlap and widen downwards: the first spans 0 to 42, the second 22 to 69 and the
    // third 44 to 96, where it fills the full width of 48.
    for (const tier of [0, 1, 2]) {
      const half = 12 + 6 * tier;
      shape(ctx, [24, 22 * tier, 24 + half, 42 + 27 * tier, 24 - half, 42 + 27 * tier], color);
    }
  });

const FOREST = [
  { pace: 0.34, gap: 19, size: 0.8, lift: 14, picture: spruce('#2b5566') },
  { pace: 0.46, gap: 26, size: 1, lift: 0, picture: spruce('#173d42') },
];

/** Drzewo poznaje się po numerze, więc las nie migocze, gdy kamera jedzie. */
function hash(number: number): number {
  const wave = Math.sin(127.1 * number + 311.7) * 43758.5453;
  // Subtracting the floor keeps the result from 0 up to 1 for negative waves too: -2.3 gives 0.7.
  return wave - Math.floor(wave);
}

export function drawSky(ctx: Ctx): void {
  rect(ctx, 0, 0, W, H, blend(ctx, 0, 0.7 * H, '#12275c', '#4f86cf', '#dcebfb'));
  pool(ctx, 0.82 * W, 0.16 * H, 200, '#ffffff');
  disc(ctx, 0.82 * W, 0.16 * H, 34, '#fffbe8');
}

function drawMountains(ctx: Ctx, shift: Point, treeLine: number) {
  for (const { pace, base, height, color, ridge } of MOUNTAINS) {
    // Starting two gaps early, the 13 points span 12 gaps while the screen is 8 wide, so the ridge
    // passes both edges at any shift.
    const first = Math.floor((shift.x * pace) / RIDGE_GAP) - 2;
    const points = times(13, (index) => ({
      x: (first + index) * RIDGE_GAP - shift.x * pace,
      y: (base - height * (aroundList(ridge, first + index) ?? 0)) * H + 0.15 * pace * shift.y,
    }));
    shape(ctx, [-W, treeLine, ...points.flatMap(({ x, y }) => [x, y]), 2 * W, treeLine], color);
    for (const [index, peak] of points.entries()) {
      const [left, right] = [points[index - 1], points[index + 1]];
      // Only local summits get a snow cap. The two end points lack a neighbour, and a smaller y
      // means a higher neighbour.
      if (!left || !right || left.y < peak.y || right.y < peak.y) continue;
      const below = (side: Point) => [peak.x + 0.3 * (side.x - peak.x), peak.y + 0.3 * (side.y - peak.y)];
      // The cap reaches 30% of the way to each neighbour, but its middle drops just 22%, so its
      // lower edge bends upwards.
      const notch = peak.y + 0.22 * ((left.y + right.y) / 2 - peak.y);
      shape(ctx, [peak.x, peak.y, ...below(right), peak.x, notch, ...below(left)], '#f1f6fd');
    }
  }
}

/** `shift`: o ile jednostek pola odjechała kamera. */
export function drawLandscape(ctx: Ctx, shift: Point): void {
  const treeLine = 0.7 * H + 0.08 * shift.y;
  drawMountains(ctx, shift, treeLine);
  rect(ctx, 0, treeLine - 16, W, H, SNOW);
  for (const { pace, gap, size, lift, picture } of FOREST) {
    const moved = shift.x * pace;
    for (let number = Math.floor(moved / gap) - 2; number * gap < moved + W + gap; number++) {
      const height = (28 + 26 * hash(number)) * size;
      // The half added to the number gives a second hash value, so a tree's sideways offset is not
      // tied to its height.
      const x = (number + hash(number + 0.5)) * gap - moved;
      ctx.drawImage(picture, x - 0.3 * height, treeLine - lift - height, 0.6 * height, height);
    }
  }
}
