/*
 * Provides the tools for playing a guest who misbehaves: a server with a list of its events and
 * routes, sets of wrong payloads, and a client that remembers what it was told. startListedServer
 * spies on Express and Socket.IO while the server starts, so the lists come from real
 * registrations. createPrankster then connects and sends requests without the key, and collects
 * socket messages and HTTP replies in one shared heard list.
 */
import { once } from 'node:events';
import { Agent, request } from 'node:http';
import { text } from 'node:stream/consumers';
import { Router } from 'express';
import { Socket } from 'socket.io';
import { onTestFinished, vi } from 'vitest';
import type { GuestPageHello } from '../src/core/common/guest-page.ts';
import { GUEST_MESSAGES } from '../src/core/server/access/flooding-guests.ts';
import { caughtUp } from './quiz-party.ts';
import { GUEST_HOST, startTestServer, type TestServer, type TestSocket } from './server.ts';

export type Message = [event: string, payload?: unknown];
export type Route = [method: string, path: string];

/**
 * Spreads the tuple into emit, so a message with no payload is sent with no argument at all. The
 * promise settles once caughtUp does.
 */
export function sendAll(socket: TestSocket, messages: readonly Message[]): Promise<void> {
  for (const message of messages) Reflect.apply(socket.emit, socket, message);
  return caughtUp(socket);
}

/** Dla testów, w których jeden gość wysyła naraz więcej, niż serwer zwykle znosi. Woła się przed jego połączeniem. */
export function allowFloods(): void {
  const limit = vi.spyOn(GUEST_MESSAGES, 'atOnce', 'get').mockReturnValue(Number.POSITIVE_INFINITY);
  onTestFinished(() => limit.mockRestore());
}

/** Serwer i spis tego, co naprawdę przyjmuje: nowe zdarzenie i nowa trasa trafiają tu same. */
export async function startListedServer(options: Parameters<typeof startTestServer>[0]) {
  // The spies must be in place before the server starts, since routers are mounted during the
  // start and are not recorded later.
  const mounted = vi.spyOn(Router.prototype, 'use');
  const routed = vi.spyOn(Router.prototype, 'route');
  const listening = vi.spyOn(Socket.prototype, 'on');
  const server = await startTestServer(options);
  // Connects once and reads which handlers were attached meanwhile. Calls must not overlap,
  // because they share one spy that is cleared at the start.
  async function eventsOf(connect: () => Promise<TestSocket>) {
    listening.mockClear();
    (await connect()).disconnect();
    const events = listening.mock.calls.map(([event]) => String(event));
    return [...new Set(events)].filter((event) => event !== 'disconnect');
  }
  const openEvents = await eventsOf(server.guest);
  // Only events that a guest's connection does not have remain here.
  const hostEvents = (await eventsOf(server.host)).filter((event) => !openEvents.includes(event));

  // Climbs from a router to the one it was mounted on and joins the prefixes. A router mounted at
  // /b on one mounted at /a/ gives /a/b; one that was never mounted, like the top one, gives an
  // empty prefix and ends the recursion.
  function prefixOf(router: unknown): string {
    const place = mounted.mock.calls.findIndex((given) => given.includes(router));
    const [prefix] = mounted.mock.calls[place] ?? [];
    if (place < 0) return '';
    return (
      prefixOf(mounted.mock.contexts[place]) + (typeof prefix === 'string' ? prefix : '').replace(/\/$/, '')
    );
  }
  // A route may have several paths and several methods, and each pair becomes one entry. Paths
  // given as regular expressions are skipped, as they cannot be called directly.
  const routes = routed.mock.calls.flatMap(([paths], place) =>
    [paths]
      .flat()
      .filter((path) => typeof path === 'string')
      .flatMap((path) =>
        Object.keys(routed.mock.results[place]?.value.methods).map(
          (method): Route => [method.toUpperCase(), prefixOf(routed.mock.contexts[place]) + path],
        ),
      ),
  );
  for (const spy of [mounted, routed, listening]) spy.mockRestore();

  /** Wszystkie zgłoszenia, po których strona zaczyna dostawać stan gry. */
  const joinsAs = (role: 'admin' | 'screen'): Message[] => [
    ...openEvents
      .filter((event) => /^register_(?!player)|_register$/.test(event))
      .map((event): Message => [event, { role }]),
    ...['ovra_sampler', 'orvessa', 'spiewaj_dalej', 'bitwa_wokalna', 'kolvator'].map(
      (game): Message => [`${game}_join_${role === 'admin' ? 'phone' : 'screen'}`, { audioHost: true }],
    ),
    ...['screen_join', 'request_state', 'milm_get', 'ono_get', 'hnc_join_screen', 'wyborczy_get_state'].map(
      (event): Message => [event],
    ),
    ['ships_solo_get_state'],
    ['volumes_request'],
  ];
  return { server, openEvents, hostEvents, routes, joinsAs };
}

const FIELDS = [
  ...['role', 'name', 'token', 'index', 'value', 'text', 'team', 'side', 'row', 'col', 'questionId', 'type'],
  ...['bets', 'pick', 'label', 'round', 'kind', 'key', 'trackId', 'progress', 'stars', 'mode', 'on', 'blue'],
  ...['file', 'filename', 'path', 'id', 'volume', 'presetName', 'guestToken', 'ssid', 'q', 'folder'],
];
/**
 * Puts the same value under each known field name, so a handler meets it whichever field it reads.
 * A new field in a message should be added to the list above.
 */
const everywhere = (value: unknown) => Object.fromEntries(FIELDS.map((field) => [field, value]));
/**
 * The last value makes String() throw, because its toString is not a function; __proto__ tests
 * code that uses a payload as an object key.
 */
const WRONG = [null, true, 1, -1e308, 'admin', '__proto__', '../admin-key.json', [[], null], { toString: 1 }];
/**
 * Nineteen payloads: undefined, nine bare values and the same nine spread over the fields.
 */
export const WRONG_PAYLOADS = [undefined, ...WRONG, ...WRONG.map(everywhere)];
/**
 * The letter takes two bytes in UTF-8, so the first is about 60 kB and the second, with 34 fields
 * of 1,800 bytes, slightly more.
 */
export const OVERSIZED = ['ż'.repeat(30_000), everywhere('ż'.repeat(900)), everywhere(Array(400).fill(7))];

/** Gość bez klucza. Wszystko, co kiedykolwiek dostał, zostaje w `heard`. */
export function createPrankster(server: TestServer) {
  const heard: string[] = [];
  // At most eight connections are open at a time and are reused; further requests wait their turn.
  const agent = new Agent({ keepAlive: true, maxSockets: 8 });

  const connect = (hello?: GuestPageHello) =>
    server.guest(hello, undefined, (event, payload) => heard.push(`${event} ${JSON.stringify(payload)}`));

  /** Osobnym połączeniem, które najpierw wysyła `first`. */
  async function send(events: readonly string[], payload: unknown, first: readonly Message[]) {
    const socket = await connect();
    await sendAll(socket, [...first, ...events.map((event): Message => [event, payload])]);
    socket.disconnect();
  }

  async function call([method, path]: Route, body?: string): Promise<number> {
    const headers = { Host: GUEST_HOST, 'Content-Type': 'application/json' };
    // Counted in bytes, not characters, since the oversized bodies contain two-byte letters.
    const length = { 'Content-Length': Buffer.byteLength(body ?? '') };
    const asked = request({ port: server.port, method, path, agent, headers: { ...headers, ...length } });
    const [reply] = await once(asked.end(body), 'response').catch((error) => {
      // Połączenie, które czekało bezczynnie, serwer mógł właśnie zamknąć.
      if (asked.reusedSocket) return [];
      throw error;
    });
    // An empty result means a reused connection was lost, so the request is repeated. An error on
    // a fresh connection is thrown instead.
    if (!reply) return call([method, path], body);
    // Reading the whole reply also frees the connection for the next request.
    heard.push(`${method} ${path.slice(0, 60)} ${await text(reply)}`);
    return reply.statusCode;
  }

  return { heard, connect, send, call, close: () => agent.destroy() };
}

/**
 * Repeats one value under each known field name, so a route meets it whichever parameter it reads.
 */
export const queryWith = (value: string): string =>
  `?${new URLSearchParams(everywhere(value) as Record<string, string>)}`;
