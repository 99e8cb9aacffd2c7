import { readInteger, readText } from '../common/read.ts';
import type { GameSocket } from './core.ts';

/** Czy to, co przysłał gość, policzyło się. Milczenie znaczy, że nie. */
export type Counted = void | boolean | Promise<void> | Promise<boolean>;

/** Pięćset telefonów po dwadzieścia dotknięć. */
const MOST_REMEMBERED = 10_000;
const LONGEST_MARK = 40;

/**
 * Odpowiada stronie, która pyta, czy dotknięcie się policzyło. Gdy odpowiedź przepadnie razem z Wi‑Fi, strona je
 * powtórzy, często już w następnym pytaniu: dostaje wtedy tę samą odpowiedź, a gra drugi raz go nie widzi.
 */
export function createHeardTaps() {
  const answers = new Map<string, Promise<boolean>>();

  function remember(tap: string, answer: Promise<boolean>) {
    answers.set(tap, answer);
    const [oldest = ''] = answers.keys();
    if (answers.size > MOST_REMEMBERED) answers.delete(oldest);
  }

  /** `extras` stoją w zdarzeniu za treścią: numer dotknięcia na tej stronie i odpowiedź, na którą ona czeka. */
  return function hear(socket: GameSocket, extras: readonly unknown[], handle: () => Counted): Counted {
    const reply = extras.at(-1);
    if (typeof reply !== 'function') return handle();
    const page = readText(socket.handshake.auth.opened, LONGEST_MARK);
    const number = readInteger(extras[0]);
    const tap = page && number !== undefined ? `${page} ${number}` : undefined;
    const counted = (tap && answers.get(tap)) || (async () => (await handle()) === true)();
    if (tap) remember(tap, counted);
    return counted.then(
      (answer) => reply(answer),
      (error) => {
        reply(false);
        throw error;
      },
    );
  };
}
