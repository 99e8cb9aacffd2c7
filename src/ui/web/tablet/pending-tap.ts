import type { Connection } from '../connection.ts';

/** Odpowiedź, którą tablet już pokazuje, a serwer jeszcze jej nie potwierdził. */
export interface PendingTap<T> {
  readonly value: T | undefined;
  tap(value: T): void;
  /** Po każdym stanie: `key` nazywa pytanie, `awaited` znaczy, że serwer wciąż nie ma naszej odpowiedzi. */
  follow(key: string | number, awaited: boolean): void;
}

export function createPendingTap<T>(connection: Connection, send: (value: T) => void): PendingTap<T> {
  let value: T | undefined;
  let question: string | number | undefined;
  let mayBeLost = false;
  connection.onLost(() => {
    mayBeLost = true;
  });
  return {
    get value() {
      return value;
    },
    tap(tapped) {
      value = tapped;
      send(tapped);
    },
    follow(key, awaited) {
      if (key !== question || !awaited) value = undefined;
      question = key;
      if (mayBeLost && value !== undefined) send(value);
      mayBeLost = false;
    },
  };
}
