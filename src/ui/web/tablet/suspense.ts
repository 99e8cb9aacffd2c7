/** Wynik przychodzi na tablet od razu, a telewizor dopiero go odsłania: do tej chwili tablet milczy. */
export interface Suspense {
  readonly on: boolean;
  /** Po każdym stanie: `scene` nazywa to, co pokazuje telewizor, a `ms` mówi, jak długo to odsłania. */
  follow(scene: string, ms: number): void;
}

export function createSuspense(redraw: () => void): Suspense {
  let shown: string | undefined;
  let endsAt = 0;
  return {
    get on() {
      return performance.now() < endsAt;
    },
    follow(scene, ms) {
      // Tablet otwarty w trakcie nie wie, kiedy telewizor zaczął.
      if (shown !== undefined && scene !== shown) {
        endsAt = performance.now() + ms;
        if (ms > 0) setTimeout(redraw, ms + 20);
      }
      shown = scene;
    },
  };
}
