/*
 * Checks on three levels who receives which event. A full test server shows that a guest page
 * hears only the events it declared, and a bare Socket.IO server with two copy rules shows what
 * hosts and guests get, both by broadcast and by direct emit. Last, a real browser opens the guest
 * page to see that its sockets declare themselves. Since messages on one connection keep their
 * order, a known last event marks the moment when everything before it has arrived.
 */
import { createServer } from 'node:http';
import { Server } from 'socket.io';
import { io as connect, type Socket } from 'socket.io-client';
import { expect, onTestFinished, test } from 'vitest';
import { openBrowser, visit } from '../../../../test/browser.ts';
import { listenLocally } from '../../../../test/http.ts';
import { next, startTestServer, type TestSocket } from '../../../../test/server.ts';
import type { GameIo } from '../core.ts';
import { decideWhoGetsWhat, type GuestCopies, notForGuests } from './who-gets-what.ts';

/**
 * Returns the live array, which keeps growing as events come in.
 */
function record(socket: TestSocket): string[] {
  const heard: string[] = [];
  socket.onAny((event) => heard.push(event));
  return heard;
}

test('strona gościa dostaje tylko to, czego słucha, a kto się nie przedstawił, wszystko', async () => {
  const server = await startTestServer();
  onTestFinished(() => server.close());
  const [host, silent, page] = await Promise.all([
    server.host(),
    server.guest(),
    server.guest({ page: '/gra.html', reads: ['guest_app'] }),
  ]);
  const heard = record(page);

  // The listener is set before the host emits, so the event can't slip past. Its arrival at the
  // undeclared guest proves that the broadcast has gone out.
  const switched = next(silent, 'screen_switch');
  host.emit('screen_switch', { mode: 'quiz' });
  await switched;
  page.emit('request_state');
  page.emit('guest_hub_join');
  // Anything sent to the page earlier would have come before this reply, so the list can be
  // checked right after it.
  await next(page, 'guest_app');
  expect(heard).toEqual(['guest_app']);

  page.emit('page_reads', 'screen_switch');
  page.emit('guest_hub_join');
  // The host speaks on another connection, so this round trip is needed: once the reply is here,
  // the server has already handled page_reads.
  await next(page, 'guest_app');
  host.emit('screen_switch', { mode: 'welcome' });
  expect((await next(page, 'screen_switch')).mode).toBe('welcome');
});

test('kopię bez odpowiedzi dostaje każdy gość, a strona gościa tylko wtedy, gdy słucha', async ({
  onTestFinished,
}) => {
  const http = createServer();
  const io: GameIo = new Server(http);
  const clients: Socket[] = [];
  onTestFinished(async () => {
    for (const client of clients) client.disconnect();
    await io.close();
  });
  // Middleware runs before the connection handler, which reads isOperator from socket.data to
  // choose between the full message and the copy.
  io.use((socket, next) => {
    socket.data.isOperator = socket.handshake.auth.host === true;
    next();
  });
  const withoutAnswer = ({ question }: Record<string, string>) => ({ question });
  // One event has a trimmed copy and one has none for guests; koniec has no rule, so it reaches
  // anyone who listens for it.
  decideWhoGetsWhat(io, [{ pytanie: withoutAnswer, klucz: notForGuests } as GuestCopies]);
  const port = await listenLocally(http);
  const send = (to: { emit: unknown }) => {
    const emit = to.emit as (event: string, payload: unknown) => void;
    emit.call(to, 'pytanie', { question: 'Ile?', answer: 'Pięć' });
    emit.call(to, 'klucz', 'tajny');
    emit.call(to, 'koniec', null);
  };
  const hears = async (auth: object) => {
    // Without forceNew, clients of the same address could share one connection.
    const client = connect(`http://127.0.0.1:${port}`, { transports: ['websocket'], forceNew: true, auth });
    clients.push(client);
    await new Promise((done) => client.once('connect', () => done(undefined)));
    const heard: unknown[] = [];
    client.onAny((event, payload) => event === 'koniec' || heard.push(payload));
    const both = new Promise<void>((done) => {
      // The end marker comes twice, once from the broadcast and once from the direct emit, so
      // lists of declared events must include koniec or this would never finish.
      client.once('koniec', () => client.once('koniec', () => done()));
    });
    send(io);
    for (const socket of io.sockets.sockets.values()) if (socket.id === client.id) send(socket);
    await both;
    return heard;
  };
  const full = { question: 'Ile?', answer: 'Pięć' };
  const copy = { question: 'Ile?' };
  expect(await hears({ host: true })).toEqual([full, 'tajny', full, 'tajny']);
  expect(await hears({})).toEqual([copy, copy]);
  expect(await hears({ page: '/vote.html', reads: ['pytanie', 'koniec'] })).toEqual([copy, copy]);
  // Asking for klucz doesn't help a guest, because the copy rule still yields nothing.
  expect(await hears({ page: '/gra.html', reads: ['klucz', 'koniec'] })).toEqual([]);
  // Declared events narrow what a host gets too: klucz comes in full and pytanie is skipped.
  expect(await hears({ host: true, page: '/gra.html', reads: ['klucz', 'koniec'] })).toEqual([
    'tajny',
    'tajny',
  ]);
});

test('strony z listy gości przedstawiają się same', async () => {
  const [browser, server] = await Promise.all([openBrowser(), startTestServer()]);
  onTestFinished(async () => {
    await browser.close();
    await server.close();
  });
  // Starting from a blank page lets the websocket listener be in place before the guest page opens
  // its sockets.
  const phone = await visit(browser, 'phone', 'about:blank');
  const heard: string[][] = [];
  phone.on('websocket', (socket) => {
    const events: string[] = [];
    heard.push(events);
    socket.on('framereceived', ({ payload }) => {
      const event = /^42\["(\w+)"/.exec(String(payload))?.[1];
      if (event && !events.includes(event)) events.push(event);
    });
  });
  await phone.goto(`${server.guestUrl}/gra`);
  // Each inner list belongs to one socket. Sockets may open in either order, so a sorted copy is
  // compared and the live list stays as it is.
  await expect.poll(() => [...heard].sort()).toEqual([['guest_app'], ['update_state']]);
});
