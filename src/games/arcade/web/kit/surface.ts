import { between } from '../../../../core/common/chance.ts';
import { H, W } from '../../common/kit/field.ts';
import { fontsLoaded } from './lettering.ts';
import { bg, type Ctx, sprite, vignette } from './paint.ts';

/** Zmienia rozmiar tylko wtedy, gdy trzeba: każda zmiana to nowy bufor. */
export function fitCanvas(canvas: HTMLCanvasElement): void {
  const ratio = Math.min(2, devicePixelRatio || 1);
  const width = Math.max(1, Math.floor((canvas.clientWidth || innerWidth) * ratio));
  const height = Math.max(1, Math.floor((canvas.clientHeight || innerHeight) * ratio));
  if (canvas.width !== width) canvas.width = width;
  if (canvas.height !== height) canvas.height = height;
}

export interface Backdrop {
  /** Barwa u góry i u dołu; sięga też pasów obok pola. */
  sky: readonly [string, string];
  /** Wszystko, co stoi w miejscu. Maluje się raz na rozmiar ekranu. */
  scenery?(ctx: Ctx): void;
  /** Też stoi w miejscu, ale dopiero w grze: przed nią wystawałoby spod szyldu. */
  board?(ctx: Ctx): void;
}

const SHAKE_UNITS = 20;

function enterField(ctx: Ctx) {
  const { width, height } = ctx.canvas;
  const scale = Math.min(width / W, height / H);
  ctx.translate((width - W * scale) / 2, (height - H * scale) / 2);
  ctx.scale(scale, scale);
  ctx.beginPath();
  ctx.rect(0, 0, W, H);
  ctx.clip();
}

/** Daje funkcję, która zaczyna klatkę: kładzie tło i oddaje płótno w jednostkach pola. */
export function createSurface(
  canvas: HTMLCanvasElement,
  { sky, scenery, board }: Backdrop,
): (shake: number, playing?: boolean) => Ctx {
  const ctx = canvas.getContext('2d', { alpha: false }) as Ctx;
  let backdrop: HTMLCanvasElement | undefined;
  let withBoard = false;
  void fontsLoaded.then(() => {
    backdrop = undefined;
  });

  const paintBackdrop = ({ width, height }: HTMLCanvasElement) =>
    sprite(
      width,
      height,
      (own) => {
        bg(own, width, height, ...sky);
        own.save();
        enterField(own);
        scenery?.(own);
        if (withBoard) board?.(own);
        own.restore();
        vignette(own, width, height);
      },
      false,
    );

  return (shake, playing = false) => {
    fitCanvas(canvas);
    if (playing !== withBoard) backdrop = undefined;
    withBoard = playing;
    if (backdrop?.width !== canvas.width || backdrop.height !== canvas.height)
      backdrop = paintBackdrop(canvas);
    // Zdejmuje przycięcie i układ poprzedniej klatki.
    ctx.restore();
    ctx.save();
    // Całe piksele, bo tylko wtedy tło kopiuje się bez przeliczania.
    const jolt = () => Math.round((between(-shake, shake) * SHAKE_UNITS * canvas.height) / H);
    ctx.translate(jolt(), jolt());
    ctx.drawImage(backdrop, 0, 0);
    enterField(ctx);
    return ctx;
  };
}
