/** Po tylu milisekundach adres oddaje wątek gry innym na tyle samo. */
const TURN_MS = 10;

export interface Turns {
  /** Robi to od razu albo wtedy, gdy przyjdzie kolej na ten adres. */
  take(work: () => void): void;
  /** Dolicza czas, który praca zajmie już po swojej kolei. */
  owe(ms: number): void;
}

/** Kolejka jednego adresu do wątku gry: kto ma go na pół, nie zatrzyma reszty sali. */
export function createTurns(): Turns {
  const waiting: (() => void)[] = [];
  let isBusy = false;
  let usedMs = 0;

  function serve() {
    const work = waiting.shift();
    isBusy = work !== undefined;
    if (!work) return;
    const begun = performance.now();
    function rest() {
      usedMs += performance.now() - begun;
      if (usedMs < TURN_MS) return serve();
      setTimeout(serve, usedMs);
      usedMs = 0;
    }
    try {
      work();
    } finally {
      // Obsługa zdarzeń rusza dopiero po odczycie, a przed tym.
      process.nextTick(rest);
    }
  }

  return {
    take(work) {
      waiting.push(work);
      if (!isBusy) serve();
    },
    owe(ms) {
      usedMs += ms;
    },
  };
}
