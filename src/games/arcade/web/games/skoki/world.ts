/*
 * Draws the hill, trees, inrun and jumper through a camera that follows the jumper. World
 * coordinates are metres with y upwards and the end of the inrun drawn at x = 0; the SideView from
 * camFor turns them into field units. Each drawWorld call advances the camera one step, so it
 * should run once per frame for a given jumper. Layers are painted from back to front, with the
 * meters last.
 */
import { H, mix, type Point, times, W } from '../../../common/kit/field.ts';
import { hillY, INRUN, inrunAt, LAND_ANG, TABLE_START } from '../../../common/ski/skoki/hill.ts';
import { makeJumper, type SkokiJumper } from '../../../common/ski/skoki/jumper.ts';
import type { InrunPoint } from '../../../common/ski/slope.ts';
import { write } from '../../kit/lettering.ts';
import { blend, type Ctx, line, rect, shape, stroke } from '../../kit/paint.ts';
import { type SideView, sideView, standing } from '../side-view.ts';
import { drawMeters, drawSkier } from './skier.ts';

/** `span` to metry, które mieszczą się w kadrze. */
type Cam = Point & { span: number };

const PLAYING_SIZE = Math.min(0.92 * W, 0.8 * H);
/**
 * Samples from -6 to 172 m every 2 m; left of zero the height is held at hillY(0).
 */
const GROUND = times(90, (index) => -6 + 2 * index).map((x) => ({ x, y: hillY(Math.max(0, x)) }));
/**
 * Positions and sizes come from the index alone, so the forest is identical on every run. The
 * filter leaves a gap from -8 to 4 m around the take-off.
 */
const TREES = times(36, (index) => {
  const side = index % 2 ? 1 : -1;
  const x = -70 + 6.4 * index + (index % 5) * 0.7 + 5.2 * side;
  return { x, y: hillY(x), side, h: 7 + ((5 * index) % 11), w: 3.2 + (index % 4) * 0.45 };
}).filter(({ x }) => x < -8 || x > 4);

/**
 * Remembers each jumper's last camera. Weak keys let an entry go once its jumper is no longer
 * used.
 */
const cams = new WeakMap<SkokiJumper, Cam>();

function target({ phase, x, y, s, vx }: SkokiJumper): Cam {
  const { pitch } = inrunAt(s);
  if (phase === 'inrun') return { x: x + 11 * Math.cos(pitch), y: y - 3.85 * Math.sin(pitch), span: 31 };
  // The view leads by at least 7 m, and by more above a vx of 25: at 30 it is 8.4 m.
  if (phase === 'flight') return { x: x + Math.max(7, 0.28 * (vx || 20)), y: y - 0.6, span: 36 };
  return { x: x + 8, y: y - 1, span: phase === 'gate' ? 28 : 40 };
}

function camFor(jumper: SkokiJumper): SideView {
  const goal = target(jumper);
  // A jumper seen for the first time starts right at the goal, without a glide.
  const last = cams.get(jumper) ?? goal;
  // These are shares of the remaining distance covered per call, not per second: 10 m off becomes
  // 7.8 m at 0.22.
  const [part, zooming] = jumper.phase === 'flight' ? [0.14, 0.08] : [0.22, 0.18];
  const cam = {
    x: mix(last.x, goal.x, part),
    y: mix(last.y, goal.y, part),
    span: mix(last.span, goal.span, zooming),
  };
  cams.set(jumper, cam);
  return sideView(cam, PLAYING_SIZE / cam.span, { x: W / 2, y: H / 2 });
}

function drawSky(ctx: Ctx) {
  rect(ctx, 0, 0, W, H, blend(ctx, 0, H, '#5aa4e6', '#b9daf8', '#eef6fd'));
  // 33 points make 32 steps, so the wave ends exactly at W before the shape closes along the top.
  const wave = times(33, (index) => [index * (W / 32), 0.2 * H + 22 * Math.sin(index * 0.7)]).flat();
  shape(ctx, [0, 0, ...wave, W, 0], '#ffffff26');
}

function drawTrees(ctx: Ctx, view: SideView, row: number) {
  for (const tree of TREES.filter(({ side }) => side === row)) {
    const { h, w } = tree;
    // Inside standing, y points up and units are metres, so the trunk starts slightly below the
    // ground line.
    standing(ctx, view, tree, 0, 1, () => {
      rect(ctx, -0.28, -0.04 * h, 0.56, 0.22 * h, '#5b3d24');
      shape(ctx, [0, h, 0.55 * w, 0.12 * h, -0.55 * w, 0.12 * h], row < 0 ? '#1c4a28' : '#163c22');
      shape(ctx, [0, 0.72 * h, 0.43 * w, 0.22 * h, -0.43 * w, 0.22 * h], '#245c32');
    });
  }
}

/** Prostopadle do najazdu; ujemne pod nim. */
const above = ({ x, y, pitch }: InrunPoint, metres: number): Point => ({
  x: x + metres * Math.sin(pitch),
  y: y + metres * Math.cos(pitch),
});

function drawInrun(ctx: Ctx, { flat, sx, sy, scale }: SideView) {
  const along = (metres: number, points = INRUN) => points.map((point) => above(point, metres));
  // The lower edge is reversed so the outline runs there and back; otherwise the polygon would
  // cross itself.
  const band = (top: number, bottom: number) => flat([...along(top), ...along(bottom).reverse()]);
  shape(ctx, band(0.12, -5.4), '#6a4a32');
  stroke(ctx, '#2b241c', 3);
  shape(ctx, band(0.08, -0.85), '#c5d3de');
  const table = INRUN.filter(({ s }) => s >= TABLE_START);
  // flat converts points only, so widths given in metres must be multiplied by scale.
  line(ctx, flat(along(0.1, table)), '#8a7358', 0.42 * scale);
  for (const metres of [0.3, -0.26]) line(ctx, flat(along(metres)), '#d9eefc', 0.2 * scale);
  line(ctx, [sx(0), sy(0.15), sx(0), sy(-1.1)], '#2b241c', 5);

  const gate = inrunAt(0);
  const [post, label] = [above(gate, -1.4), above(gate, 2.8)];
  rect(ctx, sx(post.x - 0.35), sy(post.y), 0.7 * scale, 3.4 * scale, '#4a5560');
  line(ctx, flat([above(gate, 1.6), above(gate, -0.2)]), '#c0392b', 0.28 * scale);
  write(ctx, 'BELKA', sx(label.x), sy(label.y), { size: scale, color: '#c0392b' });
}

function drawMark(ctx: Ctx, { sx, sy, scale }: SideView, metres: number, label: string, color: string) {
  // Turns a distance measured along the slope into a horizontal one; at 30°, 90 m would lie at x ≈
  // 78.
  const x = metres * Math.cos(LAND_ANG);
  line(ctx, [sx(x), sy(hillY(x)), sx(x), sy(hillY(x) - 2.4)], color, 4);
  write(ctx, label, sx(x), sy(hillY(x) - 3.6), { size: 1.5 * scale, color });
}

/** Bez skoczka pokazuje pustą belkę. */
export function drawWorld(ctx: Ctx, jumper?: SkokiJumper): SideView {
  const view = camFor(jumper ?? makeJumper('#888', Math.random, 0));
  drawSky(ctx);
  // The snow is painted after the far row and hides its trunk bases, while the near row goes over
  // the jumper.
  drawTrees(ctx, view, -1);
  shape(ctx, view.flat([{ x: -8, y: 0 }, ...GROUND, { x: 172, y: -120 }, { x: -8, y: -120 }]), '#f3f7fb');
  stroke(ctx, '#8fa6bd', 2);
  drawInrun(ctx, view);
  drawMark(ctx, view, 90, '90 m', '#14326488');
  drawMark(ctx, view, 120, 'K120', '#8e2b1a');
  if (jumper) drawSkier(ctx, view, jumper);
  drawTrees(ctx, view, 1);
  if (jumper) drawMeters(ctx, jumper);
  return view;
}
