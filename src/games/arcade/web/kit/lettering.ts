/*
 * Draws the cabinet's text, from plain labels to the title sign. Nearly everything ends in write,
 * which sets font, alignment and colour itself and so does not depend on what was drawn before.
 * Shout adds a pop-in scale around it, and finalBand puts a shout on a dark strip. Marquee is
 * called per frame and takes its lamp and pulse motion from the clock alone.
 */
import { clamp } from '../../../../core/common/numbers.ts';
import { W } from '../../common/kit/field.ts';
import type { Pair } from '../../common/kit/sides.ts';
import { box, type Ctx, disc, faded, GOLD, glow, INK, MUTED, PAPER, posed, rect, stroke } from './paint.ts';

export interface Lettering {
  size: number;
  color?: string;
  align?: CanvasTextAlign;
  /** Krój do zdań; bez tego krój tytułowy. */
  plain?: boolean;
  /** Czarna obwódka, dla napisów nad ruchomym obrazem. */
  outlined?: boolean;
  /**
   * Widest the text may get; the canvas squeezes longer text to fit instead of cutting it.
   */
  max?: number;
}

/** Płótno samo nie czeka na kroje. */
export const fontsLoaded: Promise<unknown> = Promise.allSettled(
  ['800 20px Bricolage', '600 20px Lexend'].map((font) => document.fonts.load(font, 'Aą')),
);

/** `y` to środek wysokości liter. */
export function write(ctx: Ctx, text: string, x: number, y: number, style: Lettering): void {
  const { size, color = PAPER, align = 'center', plain, outlined, max = W - 120 } = style;
  ctx.font = plain ? `600 ${size}px Lexend, sans-serif` : `800 ${size}px Bricolage, sans-serif`;
  ctx.textAlign = align;
  ctx.textBaseline = 'alphabetic';
  // Canvas places text by its baseline, so it is moved down from the middle: size 100 at y = 50
  // gives 84.
  const baseline = y + 0.34 * size;
  if (outlined) {
    ctx.lineJoin = 'round';
    ctx.lineWidth = Math.max(5, 0.13 * size);
    ctx.strokeStyle = INK;
    // Outline first, so that the fill covers its inner half and the letters keep their thickness.
    ctx.strokeText(text, x, baseline, max);
  }
  ctx.fillStyle = color;
  ctx.fillText(text, x, baseline, max);
}

/** Okrzyk na środku; z podanym wiekiem wskakuje na ekran. */
export function shout(ctx: Ctx, text: string, y: number, size: number, color = GOLD, age = 1): void {
  // Starts at 1.45 and settles at 1 after 0.3 s; at 0.15 s it is 1 + 0.45 * 0.25, about 1.11. The
  // default age of 1 means no animation.
  const scale = 1 + 0.45 * clamp(1 - age / 0.3, 0, 1) ** 2;
  posed(ctx, { x: W / 2, y, scale }, () => write(ctx, text, 0, 0, { size, color, outlined: true }));
}

/** Ostatnie słowo gry na ciemnej wstędze. */
export function finalBand(ctx: Ctx, text: string, color = GOLD, age = 1): void {
  rect(ctx, 0, 360, W, 190, '#0b0716dd');
  rect(ctx, 0, 356, W, 4, color);
  rect(ctx, 0, 550, W, 4, color);
  shout(ctx, text, 455, 92, color, age);
}

/** Podpis i duża liczba pod nim. */
export function counter(ctx: Ctx, label: string, value: number, x: number, y: number, color = PAPER): void {
  write(ctx, label, x, y, { size: 30, color: MUTED, plain: true });
  write(ctx, String(value), x, y + 84, { size: 130, color });
}

/** Wynik meczu u góry pola. */
export function scoreLine(ctx: Ctx, texts: Pair<string>, colors: Pair<string>, y: number, size = 52): void {
  // The two scores grow outwards from the colon, so it stays put whatever their length.
  write(ctx, texts[0], W / 2 - 40, y, { size, color: colors[0], align: 'right' });
  write(ctx, ':', W / 2, y - 3, { size, color: MUTED });
  write(ctx, texts[1], W / 2 + 40, y, { size, color: colors[1], align: 'left' });
}

/**
 * Pads 1234 to 001234; a longer score is kept whole.
 */
export const sixDigits = (score: number): string => String(score).padStart(6, '0');

export interface Title {
  name: string;
  /** `#rrggbb` */
  color: string;
  /** Bez niej: „Naciśnij X”. */
  line?: string;
  note?: string;
}

const SIGN = { x: 230, y: 200, w: 1140, h: 360 };
const LAMP_GAP = 60;

/** Szyld z biegnącymi lampkami: po nim poznaje się każdą grę automatu. */
export function marquee(
  ctx: Ctx,
  { name: title, color, line = 'Naciśnij X', note }: Title,
  now: number,
): void {
  // The Polish locale is named so that casing does not depend on the browser's settings.
  const name = title.toLocaleUpperCase('pl');
  const { x, y, w, h } = SIGN;
  box(ctx, x - 26, y - 26, w + 52, h + 52, 40, '#150f28');
  stroke(ctx, color, 5);
  const lamps: Pair<number>[] = [];
  // Clockwise from the top left. Each side leaves out its last corner, which the next side begins
  // with, so no lamp is doubled: 19 + 6 + 19 + 6 = 50.
  for (let along = 0; along < w; along += LAMP_GAP) lamps.push([x + along, y]);
  for (let along = 0; along < h; along += LAMP_GAP) lamps.push([x + w, y + along]);
  for (let along = w; along > 0; along -= LAMP_GAP) lamps.push([x + along, y + h]);
  for (let along = h; along > 0; along -= LAMP_GAP) lamps.push([x, y + along]);
  for (const [index, [lampX, lampY]] of lamps.entries()) {
    // Three lamps in five are lit, moving one place every 160 ms. Adding the length keeps the left
    // side of % from going negative, and 50 being a multiple of 5 hides the seam; keep that when
    // changing SIGN or LAMP_GAP.
    const lit = (Math.floor(now / 160) + lamps.length - index) % 5 < 3;
    if (lit) glow(ctx, lampX, lampY, 26, GOLD);
    disc(ctx, lampX, lampY, 7, lit ? '#ffe7a3' : '#5c4a3a');
  }
  // Up to ten letters get the full 190; twenty get 100.
  const size = Math.min(190, 2000 / name.length);
  // The coloured copy sits 8 lower and shows under the pale one as a raised edge.
  write(ctx, name, W / 2, y + 153, { size, color, max: w - 100 });
  write(ctx, name, W / 2, y + 145, { size, max: w - 100 });
  faded(ctx, 0.8 + 0.2 * Math.sin(now / 300), () =>
    write(ctx, line, W / 2, y + 285, { size: 38, color: GOLD, plain: true, max: w - 100 }),
  );
  if (note) write(ctx, note, W / 2, y + h + 80, { size: 36, plain: true, outlined: true });
}
