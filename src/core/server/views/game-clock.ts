import { guarded } from '../hub.ts';

/** Jedyny zegar gry. Gdy sala jej nie widzi, stoi, a potem idzie z tym czasem, który mu został. */
export interface GameClock {
  /** Kiedy minie czas; 0, gdy zegar nie idzie. */
  readonly deadline: number;
  /** Telewizor odszedł od gry: to, co zegar odmierza, ruszy dopiero po powrocie. */
  readonly isHeld: boolean;
  start(ms: number, ring: () => void): void;
  stop(): void;
  /** Oba woła widok gry (`TvView`). */
  unseen(): void;
  seen(): void;
}

export function createGameClock(): GameClock {
  let ring: (() => void) | undefined;
  let left = 0;
  let deadline = 0;
  let isHeld = false;
  let timer: NodeJS.Timeout | undefined;

  function halt() {
    clearTimeout(timer);
    deadline = 0;
  }

  function run() {
    deadline = Date.now() + left;
    timer = setTimeout(() => {
      const due = ring;
      stop();
      if (due) guarded('zegara gry', due);
    }, left);
  }

  function stop() {
    halt();
    ring = undefined;
  }

  return {
    get deadline() {
      return deadline;
    },
    get isHeld() {
      return isHeld;
    },
    start(ms, then) {
      stop();
      ring = then;
      left = ms;
      if (!isHeld) run();
    },
    stop,
    unseen() {
      isHeld = true;
      if (deadline) left = Math.max(0, deadline - Date.now());
      halt();
    },
    seen() {
      const wasHeld = isHeld;
      isHeld = false;
      if (wasHeld && ring) run();
    },
  };
}
