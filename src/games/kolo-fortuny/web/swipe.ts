/** Liczy się tylko końcówka ruchu, tak jak przy prawdziwym kole. */
const LAST_MS = 80;
/**
 * In pixels per millisecond; slower movements do not spin the wheel.
 */
const SLOWEST = 0.35;

/** `spin` dostaje piksele na milisekundę, dodatnie w prawo. */
export function watchSwipes(
  pad: HTMLElement,
  isReady: () => boolean,
  spin: (velocity: number) => void,
): void {
  // An empty list means no swipe is in progress, so moves without an accepted press are ignored.
  let samples: { x: number; t: number }[] = [];

  pad.addEventListener('pointerdown', ({ pointerId, clientX, timeStamp }) => {
    if (!isReady()) return;
    pad.setPointerCapture(pointerId);
    samples = [{ x: clientX, t: timeStamp }];
  });
  pad.addEventListener('pointermove', ({ clientX, timeStamp }) => {
    if (samples.length === 0) return;
    // After a pause longer than the window only the new sample stays, so a finger at rest loses
    // its earlier speed.
    samples = [...samples.filter(({ t }) => timeStamp - t <= LAST_MS), { x: clientX, t: timeStamp }];
  });
  pad.addEventListener('pointerup', () => {
    const [oldest] = samples;
    const newest = samples.pop();
    samples = [];
    // Readiness is asked again, because it may have changed since the press.
    if (!oldest || !newest || !isReady()) return;
    // At least 16 ms is assumed, so 40 px in 2 ms gives 2.5, not 20. A single sample gives 0.
    const velocity = (newest.x - oldest.x) / Math.max(16, newest.t - oldest.t);
    if (Math.abs(velocity) >= SLOWEST) spin(velocity);
  });
  pad.addEventListener('pointercancel', () => {
    samples = [];
  });
}
