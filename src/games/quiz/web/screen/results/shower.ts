/*
 * Draws falling, spinning confetti squares on the canvas that arrives in a message. The handler
 * creates the pieces once, then frame moves and redraws them until the time is up, posts 'end' and
 * closes the worker, so a worker serves one shower.
 */
import { between, pick } from '../../../../../core/common/chance.ts';

/**
 * Konfetti zwycięzcy rysuje się w osobnym wątku: na głównym każda klatka poruszałaby też
 * animacjami wszystkich papierków obok.
 */
export interface Shower {
  canvas: OffscreenCanvas;
  colours: readonly string[];
  count: number;
  ms: number;
}

addEventListener('message', ({ data: { canvas, colours, count, ms } }: MessageEvent<Shower>) => {
  const context = canvas.getContext('2d');
  if (!context) return;
  const { width, height } = canvas;
  // Pieces start up to one canvas height above the top edge, so they drift in gradually.
  const pieces = Array.from({ length: count }, () => ({
    x: between(0, width),
    y: between(-height, 0),
    side: between(5, 15),
    colour: pick(colours),
    speed: between(1.5, 4.5),
    angle: between(0, 360),
    spin: between(-3.5, 3.5),
  }));
  const ends = performance.now() + ms;

  function frame() {
    if (!context) return;
    context.resetTransform();
    context.clearRect(0, 0, width, height);
    if (performance.now() > ends) {
      postMessage('end');
      return close();
    }
    for (const piece of pieces) {
      piece.y += piece.speed;
      piece.angle += piece.spin;
      // A fallen piece is reused from above. Starting at -20 hides it fully, as half the diagonal
      // of the largest square is under 11.
      if (piece.y > height) {
        piece.y = -20;
        piece.x = between(0, width);
      }
      const turn = (piece.angle * Math.PI) / 180;
      context.setTransform(Math.cos(turn), Math.sin(turn), -Math.sin(turn), Math.cos(turn), piece.x, piece.y);
      context.fillStyle = piece.colour;
      context.fillRect(-piece.side / 2, -piece.side / 2, piece.side, piece.side);
    }
    requestAnimationFrame(frame);
  }
  frame();
});
