import type { SaveReply } from '../common/file-marks.ts';
import { readInteger } from '../common/read.ts';
import { deviceOf } from './access/device.ts';
import type { GameSocket } from './core.ts';

/**
 * Czy dotknięcie gościa policzyło się. Kto milczy, odpowiada własnym zdarzeniem, na przykład żetonem po zapisie,
 * i powtórzoną prośbę obsłuży jeszcze raz. Zapis gospodarza odpowiada, czy leży na dysku.
 */
export type Counted = void | boolean | Promise<void> | Promise<boolean> | Promise<SaveReply>;

type Reply = (counted: unknown) => void;

/** Pięćset telefonów po dwadzieścia dotknięć. */
const MOST_REMEMBERED = 10_000;

/**
 * Potwierdza dotknięcia. Gdy potwierdzenie przepadnie razem z Wi‑Fi, strona powtarza dotknięcie, często już
 * w następnym pytaniu albo wczytana od nowa: dostaje wtedy tę samą odpowiedź, a gra drugi raz go nie widzi.
 */
export function createHeardTaps() {
  const answers = new Map<string, boolean>();

  /** Dotknięcie ma numer, jedyny w tej przeglądarce. */
  function tapOf(socket: GameSocket, given: unknown) {
    const device = deviceOf(socket);
    const number = readInteger(given);
    return device && number !== undefined ? `${device} ${number}` : undefined;
  }

  function remember(tap: string, answer: boolean) {
    answers.set(tap, answer);
    const [oldest = ''] = answers.keys();
    if (answers.size > MOST_REMEMBERED) answers.delete(oldest);
  }

  /** `extras` stoją w zdarzeniu za treścią: numer dotknięcia i odpowiedź, na którą czeka strona. */
  return function hear(socket: GameSocket, extras: readonly unknown[], handle: () => Counted): Counted {
    const reply = extras.at(-1);
    if (typeof reply !== 'function') return handle();
    const tap = tapOf(socket, extras[0]);
    const known = tap && answers.get(tap);
    if (typeof known === 'boolean') return reply(known);
    return answerTo(reply as Reply, tap, handle);
  };

  async function answerTo(reply: Reply, tap: string | undefined, handle: () => Counted): Promise<void> {
    try {
      const counted = await handle();
      if (tap && typeof counted === 'boolean') remember(tap, counted);
      reply(counted);
    } catch (error) {
      reply(false);
      throw error;
    }
  }
}
