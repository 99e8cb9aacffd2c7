import { createGameClock } from '../../../core/server/views/game-clock.ts';
import { bothAnswered, reveal, type ZgodnoscState } from '../common/game.ts';

const SUSPENSE_MS = 1400;
const SHORTEST_WAIT_MS = 300;

export interface AutoReveal {
  /** Po każdej odpowiedzi i zakładzie. Może ustawić `betDeadline`, więc idzie przed wysyłką stanu. */
  maybeAuto(): void;
  cancel(): void;
  /** Sala nie zobaczyłaby odkrycia, więc czeka ono na telewizor, a z nim zakłady. */
  unseen(): void;
  seen(): void;
}

export function createAutoReveal(
  game: ZgodnoscState,
  isOnline: (token: string) => boolean,
  changed: () => void,
): AutoReveal {
  const clock = createGameClock();
  /** Tablety poszły za telewizorem gdzie indziej albo padł program; wrócą chwilę po telewizorze. */
  const away = new Set(game.teams.flatMap(({ tokens }) => tokens));
  if (game.phase === 'question') clock.unseen();

  function fire() {
    // Prowadzący mógł tymczasem skasować odpowiedź: czekamy wtedy na nową, już bez tykania.
    if (bothAnswered(game)) reveal(game);
    else game.betDeadline = 0;
    changed();
  }

  function maybeAuto() {
    if (clock.isHeld || !game.auto || game.phase !== 'question' || !bothAnswered(game)) return;
    const isAwaited = (token: string) => isOnline(token) || away.has(token);
    const awaited = game.teams.some(({ id, tokens }) => !game.bets[id] && tokens.some(isAwaited));
    if (awaited && game.betWait > 0) {
      game.betDeadline ||= Date.now() + game.betWait * 1000;
      clock.start(Math.max(SHORTEST_WAIT_MS, game.betDeadline - Date.now()), fire);
    } else {
      game.betDeadline = 0;
      clock.start(SUSPENSE_MS, fire);
    }
  }

  return {
    maybeAuto,
    cancel() {
      clock.stop();
      if (!clock.isHeld) away.clear();
    },
    unseen() {
      for (const token of game.teams.flatMap(({ tokens }) => tokens)) if (isOnline(token)) away.add(token);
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
