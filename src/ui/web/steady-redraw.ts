/** Puszczenie może nie dojść, np. nad innym oknem. */
const LONGEST_PRESS_MS = 5000;
const DOUBLE_TAP_MS = 400;
/** Po dotknięciu `click` przychodzi chwilę po puszczeniu. */
const TAP_MS = 60;

/**
 * Rysuje najwyżej raz na klatkę, choćby przyszło pięćset odpowiedzi na sekundę, a nigdy między
 * naciśnięciem a puszczeniem przycisku: przesunięty w tej chwili zgubiłby naciśnięcie.
 */
export function steadyRedraw(draw: () => void): () => void {
  let wanted = false;
  let pressed: ReturnType<typeof setTimeout> | undefined;

  function redraw() {
    if (wanted) return;
    wanted = true;
    requestAnimationFrame(frame);
  }
  function frame() {
    if (pressed !== undefined) return;
    wanted = false;
    draw();
  }
  function release() {
    clearTimeout(pressed);
    pressed = undefined;
    if (wanted) requestAnimationFrame(frame);
  }

  addEventListener(
    'pointerdown',
    ({ target }) => {
      if (!(target instanceof Element) || !target.closest('button')) return;
      clearTimeout(pressed);
      pressed = setTimeout(release, LONGEST_PRESS_MS);
    },
    true,
  );
  for (const end of ['pointerup', 'pointercancel'] as const) {
    addEventListener(
      end,
      ({ pointerType }) => setTimeout(release, pointerType === 'touch' ? TAP_MS : 0),
      true,
    );
  }
  return redraw;
}

/**
 * Z dwóch stuknięć w to samo miejsce liczy się pierwsze: przełącznik wróciłby drugim do tego, co było,
 * a złoty przycisk może już znaczyć co innego. Przycisk kroku (`data-step`) bierze każde.
 */
export function ignoreDoubleTaps(): void {
  let last = { x: 0, y: 0, at: Number.NEGATIVE_INFINITY };
  addEventListener(
    'click',
    (event) => {
      if (!(event.target instanceof Element) || !event.target.closest('.button:not([data-step])')) return;
      const { clientX: x, clientY: y, timeStamp: at, detail } = event;
      const byFinger = (event as PointerEvent).pointerType === 'touch';
      const again = byFinger && at - last.at < DOUBLE_TAP_MS && Math.hypot(x - last.x, y - last.y) < 30;
      if (detail > 1 || again) event.stopPropagation();
      else last = { x, y, at };
    },
    true,
  );
}
