import { createGameClock } from '../../../core/server/views/game-clock.ts';
import { bothAnswered, reveal, type ZgodnoscState } from '../common/game.ts';

const SUSPENSE_MS = 1400;
const SHORTEST_WAIT_MS = 300;

export interface AutoReveal {
  /** Po każdej odpowiedzi i zakładzie. Może ustawić `betDeadline`, więc idzie przed wysyłką stanu. */
  maybeAuto(): void;
  /** Ktoś odszedł na dobre albo z drużyny: zakłady mogą być już w komplecie. */
  stopWaiting(): void;
  cancel(): void;
  /** Sala nie zobaczyłaby odkrycia, więc czeka ono na telewizor, a z nim zakłady. */
  unseen(): void;
  seen(): void;
}

export function createAutoReveal(
  game: ZgodnoscState,
  isAwaited: (token: string) => boolean,
  changed: () => void,
): AutoReveal {
  const clock = createGameClock();
  if (game.phase === 'question') clock.unseen();

  function fire() {
    // Prowadzący mógł tymczasem skasować odpowiedź: czekamy wtedy na nową, już bez tykania.
    if (bothAnswered(game)) reveal(game);
    else game.betDeadline = 0;
    changed();
  }

  const waitsForBets = () =>
    game.betWait > 0 && game.teams.some(({ id, tokens }) => !game.bets[id] && tokens.some(isAwaited));

  function maybeAuto() {
    if (clock.isHeld || !game.auto || game.phase !== 'question' || !bothAnswered(game)) return;
    if (waitsForBets()) {
      game.betDeadline ||= Date.now() + game.betWait * 1000;
      clock.start(Math.max(SHORTEST_WAIT_MS, game.betDeadline - Date.now()), fire);
    } else {
      game.betDeadline = 0;
      clock.start(SUSPENSE_MS, fire);
    }
  }

  return {
    maybeAuto,
    stopWaiting() {
      if (game.betDeadline && !waitsForBets()) maybeAuto();
    },
    cancel: clock.stop,
    unseen() {
      clock.unseen();
      clock.stop();
      game.betDeadline = 0;
      changed();
    },
    seen() {
      clock.seen();
      maybeAuto();
      changed();
    },
  };
}
