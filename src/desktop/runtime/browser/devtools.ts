import type { Readable, Writable } from 'node:stream';
import type { Protocol } from '../../../../node_modules/playwright-core/types/protocol.d.ts';
import type { Unlisten } from '../runtime.ts';

type Commands = Protocol.CommandParameters;
type Replies = Protocol.CommandReturnValues;
type Events = Protocol.Events;

export type { Protocol };

/** Rozmowa z jedną stroną albo, bez numeru, z całą przeglądarką. */
export interface Session {
  send<Name extends keyof Commands>(method: Name, params?: Commands[Name]): Promise<Replies[Name]>;
  on<Name extends keyof Events>(event: Name, listener: (data: Events[Name]) => void): Unlisten;
}

export interface DevTools extends Session {
  session(id: string): Session;
  /** Koniec rozmowy ze stroną, której już nie ma: jej polecenia nie czekają na odpowiedź. */
  forget(id: string): void;
}

interface Message {
  id?: number;
  method?: string;
  params?: unknown;
  result?: unknown;
  error?: { message: string };
  sessionId?: string;
}

interface Waiting {
  sessionId: string | undefined;
  done(result: never): void;
  failed(error: Error): void;
}

const GONE = 'Okna już nie ma';

/**
 * Protokół narzędzi przeglądarki przez potok: bez otwartego portu, którym obcy program mógłby
 * sterować oknami. Wiadomości to JSON zakończony bajtem zero.
 */
export function connectDevTools(output: Writable, input: Readable): DevTools {
  const waiting = new Map<number, Waiting>();
  const listeners = new Map<string, Set<(data: never) => void>>();
  let lastId = 0;
  let open = true;
  let partial: Buffer[] = [];

  input.on('data', (chunk: Buffer) => {
    let start = 0;
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      partial.push(chunk.subarray(start, end));
      receive(JSON.parse(Buffer.concat(partial).toString('utf8')));
      partial = [];
      start = end + 1;
    }
    partial.push(chunk.subarray(start));
  });
  for (const stream of [input, output]) {
    stream.on('error', hangUp);
    stream.on('close', hangUp);
  }

  function hangUp() {
    open = false;
    drop(() => true);
  }

  function drop(which: (command: Waiting) => boolean) {
    for (const [id, command] of waiting) {
      if (!which(command)) continue;
      waiting.delete(id);
      command.failed(new Error(GONE));
    }
  }

  function receive({ id, method, params, result, error, sessionId = '' }: Message) {
    if (id === undefined) {
      for (const listener of [...(listeners.get(`${sessionId} ${method}`) ?? [])]) listener(params as never);
      return;
    }
    const command = waiting.get(id);
    waiting.delete(id);
    if (error) command?.failed(new Error(error.message));
    else command?.done(result as never);
  }

  function session(sessionId?: string): Session {
    return {
      send: (method, params) =>
        new Promise((done, failed) => {
          if (!open) return failed(new Error(GONE));
          const id = ++lastId;
          waiting.set(id, { sessionId, done, failed });
          output.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
        }),
      on(event, listener) {
        const key = `${sessionId ?? ''} ${event}`;
        const known = listeners.get(key) ?? new Set();
        listeners.set(key, known.add(listener));
        return () => void known.delete(listener);
      },
    };
  }

  return {
    ...session(),
    session,
    forget(id) {
      drop((command) => command.sessionId === id);
      for (const key of listeners.keys()) if (key.startsWith(`${id} `)) listeners.delete(key);
    },
  };
}
