/*
 * Checks on a running server that guest pages get only the events they declared. One test plays
 * the page with a bare socket, the other opens a real page in a browser and reads event names from
 * its WebSocket frames.
 */
import { expect, onTestFinished, test } from 'vitest';
import { openBrowser, visit } from '../../../test/browser.ts';
import { next, startTestServer, type TestSocket } from '../../../test/server.ts';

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

  const switched = next(silent, 'screen_switch');
  host.emit('screen_switch', { mode: 'quiz' });
  // This guest declared nothing, so the switch reaching it proves that the broadcast has gone out.
  await switched;
  page.emit('request_state');
  page.emit('guest_hub_join');
  await next(page, 'guest_app');
  expect(heard).toEqual(['guest_app']);

  page.emit('page_reads', 'screen_switch');
  page.emit('guest_hub_join');
  // The host speaks over another connection, so this reply is awaited first: it shows the server
  // has already handled page_reads.
  await next(page, 'guest_app');
  host.emit('screen_switch', { mode: 'welcome' });
  expect((await next(page, 'screen_switch')).mode).toBe('welcome');
});

test('strony z listy gości przedstawiają się same', async () => {
  const [browser, server] = await Promise.all([openBrowser(), startTestServer()]);
  onTestFinished(async () => {
    await browser.close();
    await server.close();
  });
  const phone = await visit(browser, 'phone', 'about:blank');
  const heard: string[][] = [];
  phone.on('websocket', (socket) => {
    const events: string[] = [];
    heard.push(events);
    socket.on('framereceived', ({ payload }) => {
      // Socket.IO events travel as text such as 42["guest_app",{}], from which this takes
      // guest_app; other frames do not match.
      const event = /^42\["(\w+)"/.exec(String(payload))?.[1];
      if (event && !events.includes(event)) events.push(event);
    });
  });
  await phone.goto(`${server.guestUrl}/gra`);
  await expect.poll(() => [...heard].sort(), { timeout: 20_000 }).toEqual([['guest_app'], ['update_state']]);
});
