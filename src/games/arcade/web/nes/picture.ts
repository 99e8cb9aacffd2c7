/*
 * Turns emulator frames into a centred picture on the canvas. Each frame is written through a
 * pixel view into an image, put on a small 256 by 240 canvas, and scaled from there.
 */
import { type Ctx, rect, sprite } from '../kit/paint.ts';
import { fitCanvas } from '../kit/surface.ts';

const WIDTH = 256;
const HEIGHT = 240;
const OPAQUE = 0xff000000;

/** Daje funkcję, która kładzie klatkę emulatora na ekran: bez rozciągania i z ostrymi pikselami. */
export function createPicture(canvas: HTMLCanvasElement): (frame: Uint32Array) => void {
  const ctx = canvas.getContext('2d', { alpha: false }) as Ctx;
  const small = sprite(WIDTH, HEIGHT, () => {});
  const image = new ImageData(WIDTH, HEIGHT);
  const pixels = new Uint32Array(image.data.buffer);

  return (frame) => {
    // Both views share one buffer, so this fills the image too; 0x00123456 becomes 0xff123456,
    // fully opaque.
    for (let at = 0; at < pixels.length; at++) pixels[at] = OPAQUE | (frame[at] ?? 0);
    small.getContext('2d')?.putImageData(image, 0, 0);
    fitCanvas(canvas);
    const { width, height } = canvas;
    // On 1920 by 1080 this is min(7.5, 4.5) = 4.5: 1152 pixels wide, with 384 left over on each
    // side.
    const scale = Math.min(width / WIDTH, height / HEIGHT);
    rect(ctx, 0, 0, width, height, '#070910');
    // Set per frame, because resizing a canvas resets its context state.
    ctx.imageSmoothingEnabled = false;
    ctx.drawImage(
      small,
      (width - WIDTH * scale) / 2,
      (height - HEIGHT * scale) / 2,
      WIDTH * scale,
      HEIGHT * scale,
    );
  };
}
