import type { Connection } from '../../../../ui/web/connection.ts';
import { createPendingTap } from '../../../../ui/web/tablet/pending-tap.ts';
import { sameBets } from '../../common/bets.ts';
import type { PnmPersonalState } from '../../common/views.ts';

const QUIET_MS = 120;

export const isBetting = ({ status, phase, question }: PnmPersonalState): boolean =>
  status === 'playing' && phase === 'question' && question !== null;

/** Rozkład, którego serwer jeszcze nie potwierdził. Należy do jednego pytania i z nim przepada. */
export interface BetDraft {
  readonly bets: number[] | undefined;
  place(bets: number[]): void;
  /** Wysyła od razu to, co czeka na koniec serii stuknięć. */
  flush(): void;
  follow(me: PnmPersonalState): void;
  drop(): void;
}

export function createBetDraft(connection: Connection, send: (bets: number[]) => void): BetDraft {
  const sent = createPendingTap(connection, send);
  let waiting: number[] | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let asked = '';

  function flush() {
    clearTimeout(timer);
    if (waiting) sent.tap(waiting);
    waiting = undefined;
  }

  return {
    get bets() {
      return waiting ?? sent.value;
    },
    place(bets) {
      waiting = bets;
      clearTimeout(timer);
      timer = setTimeout(flush, QUIET_MS);
    },
    flush,
    follow(me) {
      const question = isBetting(me) ? `${me.round}:${me.question?.text}` : '';
      if (question !== asked) waiting = undefined;
      asked = question;
      sent.follow(question, question !== '' && !sameBets(sent.value ?? [], me.bets));
    },
    drop() {
      waiting = undefined;
      sent.drop();
    },
  };
}
