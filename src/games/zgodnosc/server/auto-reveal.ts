import { bothAnswered, reveal, type ZgodnoscState } from '../common/game.ts';

const SUSPENSE_MS = 1400;
const SHORTEST_WAIT_MS = 300;

export interface AutoReveal {
  /** Po każdej odpowiedzi i zakładzie. Może ustawić `betDeadline`, więc idzie przed wysyłką stanu. */
  maybeAuto(): void;
  cancel(): void;
}

export function createAutoReveal(
  game: ZgodnoscState,
  isOnline: (token: string) => boolean,
  changed: () => void,
): AutoReveal {
  let timer: NodeJS.Timeout | undefined;
  const cancel = () => clearTimeout(timer);

  function fire() {
    // Prowadzący mógł tymczasem skasować odpowiedź: czekamy wtedy na nową, już bez tykania.
    if (bothAnswered(game)) reveal(game);
    else game.betDeadline = 0;
    changed();
  }

  function maybeAuto() {
    if (!game.auto || game.phase !== 'question' || !bothAnswered(game)) return;
    cancel();
    const awaited = game.teams.some(({ id, tokens }) => !game.bets[id] && tokens.some(isOnline));
    if (awaited && game.betWait > 0) {
      game.betDeadline ||= Date.now() + game.betWait * 1000;
      timer = setTimeout(fire, Math.max(SHORTEST_WAIT_MS, game.betDeadline - Date.now()));
    } else {
      game.betDeadline = 0;
      timer = setTimeout(fire, SUSPENSE_MS);
    }
  }

  return { maybeAuto, cancel };
}
