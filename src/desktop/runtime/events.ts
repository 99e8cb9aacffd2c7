/*
 * Provides typed event emitters that call listeners synchronously, in the order they were added.
 * Each event name has its own set, so the same function added twice runs once.
 */
import type { Emits } from './runtime.ts';

export interface Emitter<Events extends object> extends Emits<Events> {
  emit<Name extends keyof Events>(event: Name, data: Events[Name]): void;
}

/** Błąd jednego słuchacza nie zabiera zdarzenia pozostałym; trafia tam, gdzie błędy bez opiekuna. */
export function createEmitter<Events extends object>(): Emitter<Events> {
  const listeners = new Map<keyof Events, Set<(data: never) => void>>();
  const on: Emitter<Events>['on'] = (event, listener) => {
    const known = listeners.get(event) ?? new Set();
    listeners.set(event, known.add(listener));
    return () => void known.delete(listener);
  };
  return {
    on,
    once(event, listener) {
      const stop = on(event, (data) => {
        // Removed before the call, so a listener that emits the same event again is not
        // re-entered.
        stop();
        listener(data);
      });
      return stop;
    },
    emit(event, data) {
      // Iterates over a copy: listeners added during the event wait for the next one.
      for (const listener of [...(listeners.get(event) ?? [])]) {
        try {
          (listener as (data: unknown) => void)(data);
        } catch (error) {
          queueMicrotask(() => {
            throw error;
          });
        }
      }
    },
  };
}
