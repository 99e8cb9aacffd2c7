import { sameBets } from '../../common/bets.ts';
import type { PnmPersonalState } from '../../common/views.ts';

const QUIET_MS = 120;
/** Połączenie, które umarło bez słowa, przeglądarka zauważa dopiero po 45 s, a pytanie trwa krócej. */
const SILENT_MS = 6000;

export const isBetting = ({ status, phase, question }: PnmPersonalState): boolean =>
  status === 'playing' && phase === 'question' && question !== null;

/** Rozkład, którego serwer jeszcze nie potwierdził. Należy do jednego pytania i z nim przepada. */
export interface BetDraft {
  readonly bets: number[] | undefined;
  place(bets: number[]): void;
  /** Wysyła od razu to, co czeka na koniec serii stuknięć. */
  flush(): void;
  follow(me: PnmPersonalState): void;
  /** Połączenie padło: nie wiadomo, co z wysłanego doszło. */
  doubt(): void;
  drop(): void;
}

export function createBetDraft(send: (bets: number[]) => void, reconnect: () => void): BetDraft {
  let local: number[] | undefined;
  let waiting: number[] | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let silent: ReturnType<typeof setTimeout> | undefined;
  let asked = '';
  let doubted = false;

  function flush() {
    clearTimeout(timer);
    if (!waiting) return;
    send(waiting);
    waiting = undefined;
    clearTimeout(silent);
    silent = setTimeout(() => local && reconnect(), SILENT_MS);
  }

  function drop() {
    local = undefined;
    waiting = undefined;
  }

  return {
    get bets() {
      return waiting ?? local;
    },
    place(bets) {
      local = bets;
      waiting = bets;
      clearTimeout(timer);
      timer = setTimeout(flush, QUIET_MS);
    },
    flush,
    follow(me) {
      const question = isBetting(me) ? `${me.round}:${me.question?.text}` : '';
      if (question !== asked) drop();
      asked = question;
      if (local && !waiting && sameBets(local, me.bets)) local = undefined;
      if (local && doubted) send(local);
      doubted = false;
    },
    doubt() {
      doubted = true;
    },
    drop,
  };
}
