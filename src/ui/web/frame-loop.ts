export interface FrameLoop {
  /** Jaką część pełnej rozdzielczości komputer nadąża rysować. */
  readonly sharpness: number;
  stop(): void;
}

const LEAST_SHARPNESS = 0.3;
const JUDGED_EVERY_MS = 1500;
/** Po tylu spokojnych ocenach warto znów spróbować ostrzej: zator mógł być chwilowy. */
const CALM_ROUNDS = 40;

/** Bez luzu 30 klatek na ekranie 60 Hz wychodziłoby co trzecią. */
export const isFrameDue = (ms: number, fps: number): boolean => ms >= 1000 / fps - 2;

/** Pętla efektu z sufitem klatek. `draw` dostaje sekundy od poprzedniej klatki. */
export function frameLoop(fps: () => number, draw: (seconds: number) => void): FrameLoop {
  let sharpness = 1;
  let drawnAt: number | undefined;
  let round = { ms: 0, frames: 0 };
  let calm = 0;

  function judge(ms: number) {
    round = { ms: round.ms + Math.min(ms, 500), frames: round.frames + 1 };
    if (round.ms < JUDGED_EVERY_MS) return;
    const late = round.ms / round.frames > 1.6 * (1000 / Math.min(30, fps()));
    calm = late ? 0 : calm + 1;
    if (late) sharpness = Math.max(LEAST_SHARPNESS, sharpness * 0.75);
    else if (calm % CALM_ROUNDS === 0) sharpness = Math.min(1, sharpness / 0.75);
    round = { ms: 0, frames: 0 };
  }

  let frame = requestAnimationFrame(function tick(now) {
    frame = requestAnimationFrame(tick);
    const ms = now - (drawnAt ?? now);
    if (drawnAt !== undefined && !isFrameDue(ms, fps())) return;
    drawnAt = now;
    judge(ms);
    draw(Math.min(ms, 250) / 1000);
  });

  return {
    get sharpness() {
      return sharpness;
    },
    stop: () => cancelAnimationFrame(frame),
  };
}

/** Dopasowuje płótno do jego miejsca na stronie, najwyżej do `tallest` wierszy. Fałsz, gdy go nie widać. */
export function fitCanvas(canvas: HTMLCanvasElement, tallest: number, sharpness: number): boolean {
  const { clientWidth, clientHeight } = canvas;
  if (!clientWidth || !clientHeight) return false;
  const scale = Math.min(devicePixelRatio, tallest / clientHeight) * sharpness;
  const [width, height] = [Math.ceil(clientWidth * scale), Math.ceil(clientHeight * scale)];
  if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
  return true;
}

export const onWindows = (): boolean =>
  /windows/i.test(navigator.userAgent) || /^win/i.test(navigator.platform);
