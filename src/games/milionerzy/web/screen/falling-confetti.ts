/*
 * Draws falling confetti on a canvas laid over the window and returns a switch for it. The
 * canvas's hidden flag doubles as the on/off state, so repeating the same call changes nothing.
 * Switching on makes a fresh set of pieces, and switching off cancels the one pending frame.
 */
import { between, pick } from '../../../../core/common/chance.ts';

const PIECES = 160;

/** Konfetti na całe okno; pada, dopóki ktoś go nie wyłączy. */
export function createConfetti(colours: readonly string[]): (falling: boolean) => void {
  const canvas = Object.assign(document.createElement('canvas'), { hidden: true, className: 'confetti' });
  canvas.style.cssText = 'position: fixed; z-index: 50; top: 0; left: 0; pointer-events: none';
  document.body.append(canvas);
  const pen = canvas.getContext('2d');
  let frame = 0;

  // Pieces start up to one full canvas height above the top edge, so they drift in gradually
  // instead of appearing all at once.
  const newPiece = () => ({
    x: between(0, canvas.width),
    y: between(-canvas.height, 0),
    speed: between(1, 4),
    phase: between(0, 6),
    size: between(4, 10),
    colour: pick(colours),
  });

  function fall(pieces: ReturnType<typeof newPiece>[]) {
    if (!pen) return;
    pen.clearRect(0, 0, canvas.width, canvas.height);
    for (const piece of pieces) {
      // A piece past the bottom returns just above the top, so the same 160 are reused. The sine
      // shifts x by at most 1 pixel per frame, and phase keeps neighbours from swaying in step.
      piece.y = piece.y > canvas.height ? -10 : piece.y + piece.speed;
      piece.x += Math.sin((piece.y + 40 * piece.phase) / 50);
      pen.fillStyle = piece.colour;
      pen.fillRect(piece.x, piece.y, piece.size, piece.size * 0.6);
    }
    frame = requestAnimationFrame(() => fall(pieces));
  }

  return (falling) => {
    if (falling === !canvas.hidden) return;
    canvas.hidden = !falling;
    if (!falling) return cancelAnimationFrame(frame);
    // Size comes first, because newPiece spreads the pieces over the canvas's current width and
    // height.
    Object.assign(canvas, { width: innerWidth, height: innerHeight });
    fall(Array.from({ length: PIECES }, newPiece));
  };
}
