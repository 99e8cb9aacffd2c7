/*
 * Draws band levels on a 2D context, either as a straight plot or as a wheel. drawPlot doubles the
 * bands when mirrored, sets the gradient as the fill style and passes on to a wave, LED or bar
 * painter, each of which relies on that fill being set. It restores the pen afterwards, whereas
 * drawWheel leaves its fill, stroke and line width behind. Levels are expected in 0..1 with the
 * bass first, and the caller sets the transform beforehand.
 */
import { addRoundRect } from '../../../ui/web/round-rect.ts';
import type { Bands } from './spectrum-bands.ts';
import { GRAPH_MODE, type Palette, type SpectrumOptions } from './spectrum-options.ts';

type Pen = CanvasRenderingContext2D;

/** Pole jednego kanału: podstawa leży na y = 0, a słupki rosną ku dodatnim y. */
interface Plot extends Bands {
  width: number;
  height: number;
  palette: Palette;
  options: SpectrumOptions;
}

const LED_ROWS = 32;

/**
 * The first item ends up in the middle, twice: 1, 2, 3 becomes 3, 2, 1, 1, 2, 3. The input list is
 * left untouched.
 */
const bothWays = <T>(list: readonly T[]): T[] => [...list].reverse().concat(list);

/**
 * Spreads the colours evenly from 0 to 1. It needs at least two, because a single one would divide
 * 0 by 0 and addColorStop rejects the result.
 */
function withStops(gradient: CanvasGradient, colors: readonly string[]): CanvasGradient {
  for (const [place, color] of colors.entries()) gradient.addColorStop(place / (colors.length - 1), color);
  return gradient;
}

function paint(pen: Pen, { width, height, palette, options }: Plot): CanvasGradient {
  // Świetlne słupy mają zawsze całą wysokość, więc najjaśniej świecą pośrodku.
  const colors = options.lumiBars
    ? [...palette.colors, ...[...palette.colors].reverse().slice(1)]
    : palette.colors;
  if (!palette.across)
    return withStops(pen.createLinearGradient(0, 0, 0, height * (options.lumiBars ? 1 : 0.85)), colors);
  return withStops(
    pen.createLinearGradient(0, 0, width, 0),
    options.mirror ? bothWays(palette.colors) : palette.colors,
  );
}

function bars(pen: Pen, { levels, peaks, width, height, options }: Plot) {
  const pitch = width / levels.length;
  const thick = pitch * 0.72;
  for (const [band, level] of levels.entries()) {
    const x = (band + 0.14) * pitch;
    // Silence still leaves a faint 0.04, and the bar is fully opaque from a level of about 0.73.
    if (options.alphaBars || options.lumiBars) pen.globalAlpha = Math.min(1, 0.04 + level ** 1.4 * 1.5);
    pen.beginPath();
    // The height never falls below the thickness, so a silent band remains as a round dot.
    addRoundRect(pen, x, 0, thick, options.lumiBars ? height : Math.max(thick, level * height), thick / 2);
    if (options.showPeaks)
      addRoundRect(pen, x, (peaks[band] ?? 0) * height + pitch, thick, thick / 2, thick / 4);
    pen.fill();
  }
}

function leds(pen: Pen, { levels, width, height, palette, options }: Plot) {
  const [pitch, rise] = [width / levels.length, height / LED_ROWS];
  const { colors, across } = palette;
  for (let row = 0; row < LED_ROWS; row++) {
    // One flat colour per row replaces the gradient: with 6 colours, rows 0 to 5 take the first
    // and row 6 takes the second, as 6 / 32 * 6 = 1.125.
    if (options.trueLeds && !across)
      pen.fillStyle = colors[Math.floor((row / LED_ROWS) * colors.length)] ?? '';
    for (const [band, level] of levels.entries()) {
      // Row 0 is lit even in silence; a level of 0.5 lights rows 0 to 16.
      pen.globalAlpha = row <= level * LED_ROWS ? 1 : 0.07;
      pen.fillRect((band + 0.12) * pitch, row * rise, pitch * 0.76, rise * 0.68);
    }
  }
}

function graph(pen: Pen, { levels, width, height, options }: Plot) {
  const pitch = width / (levels.length + 1);
  // The zeros bring the wave down to the baseline at both ends; the second trailing one gives the
  // last curve a neighbour to average with.
  const points = [0, ...levels, 0, 0].map((level) => level * height);
  const line = new Path2D();
  line.moveTo(0, 0);
  for (let at = 1; at < points.length - 1; at++) {
    const [here = 0, next = 0] = points.slice(at, at + 2);
    // Each level is a control point and the curve ends halfway to the next one, which joins the
    // pieces smoothly. The last end point would overshoot, so it is cut to the width.
    line.quadraticCurveTo(at * pitch, here, Math.min(width, (at + 0.5) * pitch), (here + next) / 2);
  }
  pen.strokeStyle = pen.fillStyle;
  pen.lineWidth = (options.lineWidth * height) / 300;
  pen.stroke(line);
  pen.globalAlpha = options.fillAlpha;
  pen.fill(line);
}

export function drawPlot(pen: Pen, given: Plot): void {
  const { options } = given;
  const plot = options.mirror
    ? { ...given, levels: bothWays(given.levels), peaks: bothWays(given.peaks) }
    : given;
  pen.save();
  pen.fillStyle = paint(pen, plot);
  if (options.mode === GRAPH_MODE) graph(pen, plot);
  else if (options.ledBars) leds(pen, plot);
  else bars(pen, plot);
  pen.restore();
}

/** Koło ze środkiem w zerze; pasma idą w obie strony, żeby nie było szwu. */
export function drawWheel(pen: Pen, bands: Bands, radius: number, palette: Palette, inward: boolean): void {
  // Inward, the bands go round twice, giving four copies rather than two.
  const levels = inward ? bothWays(bothWays(bands.levels)) : bothWays(bands.levels);
  const [base, tip] = inward ? [radius, radius * 0.1] : [radius * 0.4, radius];
  pen.fillStyle = palette.across
    ? withStops(pen.createConicGradient(0, 0, 0), bothWays(palette.colors))
    : withStops(pen.createRadialGradient(0, 0, base, 0, 0, tip), palette.colors);
  const slice = (2 * Math.PI) / levels.length;
  pen.beginPath();
  for (const [band, level] of levels.entries()) {
    const [from, to] = [(band + 0.14) * slice, (band + 0.86) * slice];
    pen.moveTo(Math.cos(from) * base, Math.sin(from) * base);
    pen.arc(0, 0, base, from, to);
    // Running this arc backwards closes a ring segment between base and level. At least 3% of the
    // reach is drawn, so silent bands stay visible.
    pen.arc(0, 0, base + (tip - base) * Math.max(0.03, level ** 0.65), to, from, true);
    pen.closePath();
  }
  pen.fill();
  // The loudest of the lowest quarter of the bands makes the ring pulse: thickness always, and
  // radius too when the wheel points outward.
  const bass = Math.max(...bands.levels.slice(0, Math.ceil(bands.levels.length / 4)));
  pen.strokeStyle = pen.fillStyle;
  pen.lineWidth = radius * (0.006 + 0.012 * bass);
  pen.beginPath();
  pen.arc(0, 0, inward ? radius * 1.04 : base * (0.68 + 0.24 * bass), 0, 2 * Math.PI);
  pen.stroke();
}
