/** Wysyłka, o którą może prosić wiele zmian naraz. Treść powstaje dopiero przy wysyłaniu. */
export interface Gathered {
  /** Coś się zmieniło. */
  request(): void;
  /** Ktoś wysłał już nowszą treść albo nie ma dokąd wysyłać. */
  cancel(): void;
}

/** Pierwsza zmiana idzie od razu, a te, które przyjdą tuż po niej, razem po `gapMs`. */
export function atMostEvery(gapMs: number, send: () => void): Gathered {
  let gap: NodeJS.Timeout | undefined;
  let waiting = false;
  function sendNow() {
    waiting = false;
    gap = setTimeout(() => {
      gap = undefined;
      if (waiting) sendNow();
    }, gapMs);
    gap.unref();
    send();
  }
  return {
    request: () => {
      if (gap) waiting = true;
      else sendNow();
    },
    cancel: () => {
      waiting = false;
    },
  };
}

/** Czeka, aż przez `quietMs` nic się nie zmieni: sieć na sali dostaje jedną wiadomość po fali zmian. */
export function afterQuiet(quietMs: number, send: () => void): Gathered {
  let quiet: NodeJS.Timeout | undefined;
  const cancel = () => clearTimeout(quiet);
  return {
    request: () => {
      cancel();
      quiet = setTimeout(send, quietMs);
      quiet.unref();
    },
    cancel,
  };
}
