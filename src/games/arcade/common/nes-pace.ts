const FRAME_MS = 1000 / 60;
/** Po zacięciu gra zwalnia, zamiast gonić. */
const MOST_AT_ONCE = 3;

/** Ile klatek konsoli przypada na tę klatkę ekranu: zawsze 60 na sekundę, także przy 120 Hz. */
export function createPace(): (now: number) => number {
  let last: number | undefined;
  // Zapas, żeby drgania zegara przy 60 Hz nie dawały raz zera, raz dwóch klatek.
  let owed = FRAME_MS / 4;
  return (now) => {
    owed += last === undefined ? FRAME_MS : now - last;
    last = now;
    const due = Math.floor(owed / FRAME_MS);
    owed -= due * FRAME_MS;
    return Math.min(MOST_AT_ONCE, due);
  };
}
