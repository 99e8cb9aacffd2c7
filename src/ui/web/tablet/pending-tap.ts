import type { Connection } from '../connection.ts';

/** To, co gość już wybrał, a serwer jeszcze tego nie potwierdził. */
export interface PendingTap<T> {
  readonly value: T | undefined;
  tap(value: T): void;
  /** Po każdym stanie: `key` nazywa pytanie, `awaited` znaczy, że serwer wciąż nie ma naszej odpowiedzi. */
  follow(key: string | number, awaited: boolean): void;
  /** Serwer odmówił. */
  drop(): void;
}

/** Połączenie, które umarło bez słowa, przeglądarka zauważa dopiero po 45 s. */
const SILENT_MS = 6000;

export function createPendingTap<T>(connection: Connection, send: (value: T) => void): PendingTap<T> {
  let value: T | undefined;
  let question: string | number | undefined;
  let mayBeLost = false;
  let silent: ReturnType<typeof setTimeout> | undefined;
  connection.onLost(() => {
    mayBeLost = true;
  });

  function deliver(tapped: T) {
    send(tapped);
    clearTimeout(silent);
    silent = setTimeout(
      () => value !== undefined && connection.connected && connection.reconnect(),
      SILENT_MS,
    );
  }

  return {
    get value() {
      return value;
    },
    tap(tapped) {
      value = tapped;
      deliver(tapped);
    },
    follow(key, awaited) {
      if (key !== question || !awaited) value = undefined;
      question = key;
      // Strona pyta też sama, zanim wróci sieć, a wtedy nie ma czego powtarzać.
      if (!mayBeLost || !connection.connected) return;
      mayBeLost = false;
      if (value !== undefined) deliver(value);
    },
    drop() {
      value = undefined;
    },
  };
}
