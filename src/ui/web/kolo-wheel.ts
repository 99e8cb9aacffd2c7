/*
 * Paints a wheel of numbered fields on a canvas, one complete frame per call of `draw`, which
 * keeps nothing between calls. It moves the origin to the centre and turns the canvas, and the
 * helpers then draw around (0, 0) from the rim inwards. Order decides what covers what: fields,
 * dimming, hub, and finally the pointer, which stays still.
 */
import { clamp } from '../../core/common/numbers.ts';
import { textOf } from '../../core/common/read.ts';
import { type KoloField, TAU } from '../common/kolo-field.ts';

type Pen = CanvasRenderingContext2D;

const GOLD = '#f1c40f';
const DARK = '#1a1404';
const BULBS = 48;

function paint(pen: Pen, fill: string | CanvasGradient, outline?: string, width = 0) {
  pen.fillStyle = fill;
  pen.fill();
  if (!outline) return;
  pen.strokeStyle = outline;
  pen.lineWidth = width;
  pen.stroke();
}

function circle(pen: Pen, radius: number, x = 0, y = 0) {
  pen.beginPath();
  pen.arc(x, y, radius, 0, TAU);
}

function glow(pen: Pen, from: number, to: number, stops: readonly [number, string][]) {
  const gradient = pen.createRadialGradient(0, 0, from, 0, 0, to);
  for (const [place, colour] of stops) gradient.addColorStop(place, colour);
  return gradient;
}

/** Gradient rzuca błędem na barwie, której nie zna, a `fillStyle` po prostu zostaje przy poprzedniej. */
function knownColour(pen: Pen, colour: unknown, fallback: string): string {
  pen.fillStyle = fallback;
  pen.fillStyle = textOf(colour);
  return pen.fillStyle;
}

function drawField(pen: Pen, field: KoloField, start: number, slice: number, radius: number) {
  const colour = knownColour(pen, field.color, GOLD);
  pen.beginPath();
  pen.moveTo(0, 0);
  pen.arc(0, 0, radius, start, start + slice);
  pen.closePath();
  const fill = glow(pen, 0.15 * radius, radius, [
    [0, field.bust ? '#2a2a2a' : '#fff6d0'],
    [0.45, colour],
    [1, field.bust ? '#050505' : colour],
  ]);
  paint(pen, fill, '#f6e7a8', 4);

  circle(pen, 8, Math.cos(start) * (radius - 2), Math.sin(start) * (radius - 2));
  paint(pen, '#fff4c2', '#8a6a12', 2);

  pen.save();
  // Turns the middle of the field to local "up", so the number sits at a negative y with its top
  // towards the rim.
  pen.rotate(start + slice / 2 + TAU / 4);
  pen.fillStyle = knownColour(pen, field.ink, '#fff');
  // Przy sześćdziesięciu polach numer zwęża się, zamiast wchodzić na sąsiada.
  pen.fillText(textOf(field.n), 0, -0.8 * radius, 0.65 * radius * slice);
  pen.restore();
}

/** Gasną wszystkie pola poza wygranym. */
function dimOthers(pen: Pen, start: number, slice: number, radius: number) {
  pen.beginPath();
  pen.moveTo(0, 0);
  pen.arc(0, 0, radius, start + slice, start + TAU);
  pen.closePath();
  paint(pen, 'rgba(12, 7, 26, 0.72)');
  pen.beginPath();
  pen.moveTo(0, 0);
  // The stroke is 12 wide, so from `radius - 4` it reaches 2 beyond the fields and stays within
  // the gold ring, which ends at 6.
  pen.arc(0, 0, radius - 4, start, start + slice);
  pen.closePath();
  pen.strokeStyle = '#fff';
  pen.lineWidth = 12;
  pen.stroke();
}

function drawRim(pen: Pen, radius: number) {
  circle(pen, radius + 30);
  paint(pen, '#4a2a10', GOLD, 4);
  for (let bulb = 0; bulb < BULBS; bulb++) {
    const angle = (bulb / BULBS) * TAU;
    circle(pen, 6, Math.cos(angle) * (radius + 17), Math.sin(angle) * (radius + 17));
    paint(pen, '#fff4c2', 'rgba(255, 197, 61, 0.45)', 7);
  }
}

/** Cała klatka: kwadrat `size` × `size`, obrót w radianach, dodatni jak wskazówki zegara; `won` to numer wygranego pola. */
function draw(pen: Pen, fields: readonly KoloField[], rotation: number, size: number, won?: number): void {
  const centre = size / 2;
  // The 46 leaves room for the rim and the pointer. At `size` 1000 the radius is 454, the rim ends
  // near 486 and the pointer spans y from 10 to 68.
  const radius = centre - 46;
  // With no fields the divisor is still 1, and the rim and hub are drawn alone.
  const slice = TAU / Math.max(1, fields.length);
  pen.clearRect(0, 0, size, size);
  pen.save();
  pen.translate(centre, centre);
  pen.rotate(rotation);
  // At radius 454, twelve fields give about 100px; sixty would give 20px, so the lower limit of 46
  // applies.
  pen.font = `800 ${clamp(0.42 * radius * slice, 46, 104)}px Bricolage, sans-serif`;
  pen.textAlign = 'center';
  pen.textBaseline = 'middle';

  drawRim(pen, radius);
  circle(pen, radius + 6);
  paint(pen, GOLD);
  for (const [index, field] of fields.entries())
    drawField(pen, field, index * slice - TAU / 4, slice, radius);
  // Field 0 starts at the top, hence the quarter turn back. A lone field has no others to dim.
  if (won !== undefined && fields.length > 1) dimOthers(pen, won * slice - TAU / 4, slice, radius);
  circle(pen, 0.2 * radius);
  const hub = glow(pen, 4, 0.2 * radius, [
    [0, '#fff4c2'],
    [0.55, GOLD],
    [1, '#6e5410'],
  ]);
  paint(pen, hub, DARK, 6);
  pen.restore();

  // Drawn after `restore`, so the pointer does not turn with the wheel.
  pen.beginPath();
  pen.moveTo(centre, centre - radius + 22);
  pen.lineTo(centre - 30, centre - radius - 36);
  pen.lineTo(centre + 30, centre - radius - 36);
  pen.closePath();
  paint(pen, GOLD, DARK, 4);
}

export const KoloWheel = { draw, TAU };
