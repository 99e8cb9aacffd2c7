import type { Tap } from '../../../../ui/web/tap.ts';
import type { PnmPersonalState } from '../../common/views.ts';

const QUIET_MS = 120;

export const isBetting = ({ status, phase, question }: PnmPersonalState): boolean =>
  status === 'playing' && phase === 'question' && question !== null;

/** Rozkład, którego serwer jeszcze nie potwierdził. Seria stuknięć to jeden zakład. */
export interface BetDraft {
  readonly bets: number[] | undefined;
  place(bets: number[]): void;
  /** Wysyła od razu to, co czeka na koniec serii stuknięć. */
  flush(): void;
  drop(): void;
}

export function createBetDraft(sent: Tap<number[]>): BetDraft {
  let waiting: number[] | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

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
    drop() {
      waiting = undefined;
      sent.drop();
    },
  };
}
