/** Ustawienia strojone suwakami: idą na serwer po krótkiej ciszy, a wracają jego echem. */
export interface Tuning<T> {
  readonly values: T;
  change(fields: Partial<T>): void;
  heard(record: T): void;
  /** Wysyła od razu i czeka, aż serwer potwierdzi, najwyżej sekundę. */
  flush(): Promise<void>;
}

const ECHO_MS = 1000;

export function createTuning<T extends object>(
  first: T,
  quietMs: number,
  send: (values: T) => void,
  changed: () => void,
): Tuning<T> {
  let fromServer = first;
  /** Echo starszej zmiany nie może cofnąć nowszej, więc do potwierdzenia liczy się wartość z panelu. */
  let unconfirmed: Partial<T> = {};
  let sending: ReturnType<typeof setTimeout> | undefined;
  let patience: ReturnType<typeof setTimeout> | undefined;
  let waiting: (() => void)[] = [];
  const values = () => ({ ...fromServer, ...unconfirmed });

  function settle() {
    clearTimeout(patience);
    unconfirmed = {};
    for (const done of waiting) done();
    waiting = [];
    changed();
  }

  function sendNow() {
    clearTimeout(sending);
    clearTimeout(patience);
    sending = undefined;
    patience = setTimeout(settle, ECHO_MS);
    send(values());
  }

  return {
    get values() {
      return values();
    },
    change(fields) {
      unconfirmed = { ...unconfirmed, ...fields };
      clearTimeout(sending);
      clearTimeout(patience);
      sending = setTimeout(sendNow, quietMs);
      changed();
    },
    heard(record) {
      fromServer = record;
      const confirmed = Object.entries(unconfirmed).every(([key, value]) => record[key as keyof T] === value);
      if (confirmed && sending === undefined) settle();
      else changed();
    },
    flush: () =>
      new Promise((done) => {
        waiting.push(done);
        sendNow();
      }),
  };
}
