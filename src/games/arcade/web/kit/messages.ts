/*
 * Wraps window messaging so that senders and listeners are tied to this page's origin and handlers
 * get messages of a single type.
 */
import type { RetroMessage } from '../../common/kit/game.ts';

type Of<Type> = RetroMessage & { type: Type };

/** Ramki automatu rozmawiają tylko ze stronami spod własnego adresu. */
export function onMessage<Type extends RetroMessage['type']>(
  type: Type,
  handler: (message: Of<Type>, source: MessageEventSource | null) => void,
): void {
  addEventListener('message', ({ origin, data, source }) => {
    // Other scripts may post null or plain strings, hence the optional access.
    if (origin === location.origin && data?.type === type) handler(data, source);
  });
}

export const post = (to: Window | null | undefined, message: RetroMessage): void =>
  to?.postMessage(message, location.origin);
