/*
 * Opens the doors one after another during the reveal and remembers which are open. follow
 * receives the states and schedules a timer per door when a new reveal begins; each timer marks
 * its door, asks for a redraw and plays the sound. The views learn the outcome through isShown.
 */
import type { PnmPublicState } from '../../common/views.ts';
import { doorOpensAfter } from '../pieces.ts';
import { play, synth } from './sounds.ts';

const LANDING_MS = 350;

/** Zapadnie otwierają się po kolei własnym rytmem; stany, które przyjdą w tym czasie, niczego nie przyspieszą. */
export interface DoorShow {
  follow(state: PnmPublicState): void;
  /** Zła już opadła albo dobra już świeci. */
  isShown(door: number): boolean;
}

export function createDoorShow(redraw: () => void): DoorShow {
  const shown = new Set<number>();
  let timers: ReturnType<typeof setTimeout>[] = [];
  let revealKey = '';

  const later = (ms: number, step: () => void) => timers.push(setTimeout(step, ms));

  function open(door: number, right: boolean, loaded: boolean) {
    shown.add(door);
    redraw();
    if (right) return play('correct');
    synth(loaded ? 'fall' : 'flap');
    if (loaded) later(LANDING_MS, () => play('wrong', 0.8));
  }

  return {
    isShown: (door) => shown.has(door),
    follow({ phase, round, question, totals }) {
      // Repeated states of one reveal share a key and leave the timers running. Leaving the reveal
      // gives an empty key, which closes the doors and cancels what was pending.
      const key = phase === 'reveal' ? `${round}:${question?.text}` : '';
      if (key === revealKey) return;
      revealKey = key;
      shown.clear();
      timers.forEach(clearTimeout);
      timers = [];
      if (!question || question.correct === null) return;
      const { correct, answers } = question;
      // With four answers and door 1 correct the order is 0, 2, 3, 1, opening after 600, 1700,
      // 2800 and 3900 ms.
      const order = [...[...answers.keys()].filter((door) => door !== correct), correct];
      for (const [turn, door] of order.entries()) {
        later(doorOpensAfter(turn), () => open(door, door === correct, Boolean(totals?.bundles[door])));
      }
    },
  };
}
