/*
 * Checks the tournament over real sockets: stored choices, malformed messages, what ends a
 * tournament and which screen may report. Each test starts its own server in the shared variable,
 * and afterEach closes the one held there last. Two tests cut preview and countdown to 1 ms, since
 * they wait on real timers. Helpers that wait for a named stage or request the state keep messages
 * and checks in step.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { next, startTestServer, type TestServer, type TestSocket } from '../../../../test/server.ts';
import { PHASE_MS } from './tournament-flow.ts';

let server: TestServer;
afterEach(() => server.close());

test('gry odznaczone naraz w dwóch panelach zostają odznaczone, a wybór i floty przeżywają zamknięcie programu', async () => {
  server = await startTestServer();
  const host = await server.host();
  const blue = { boardSize: 6, ships: [{ row: 0, col: 0, size: 2, vertical: false }] };
  // The repeated waz and the szachy entry both drop out, and the stored order does not follow the
  // sent one: waz ends up before sekwencja.
  host.emit('retro_tournament_games', { ids: ['sekwencja', 'waz', 'waz', 'szachy', 'statki', 'klocki'] });
  // Sent one after another without waiting, like two panels at once. Each removes one id from the
  // server's current list, so the second does not bring back what the first removed.
  for (const id of ['statki', 'klocki']) host.emit('retro_tournament_games', { id, on: false });
  // A null fleet is read as an empty one on a board of 8, and does not spoil the other team's.
  host.emit('retro_tournament_ships', { blue, red: null as never });
  const started = await next(host.emit('retro_tournament_start', { autoplay: false }), 'screen_switch');
  expect(started.retroTournament?.shipsBlue).toEqual(blue);
  // The data folder must outlive this server, because the next one reads the games and fleets from
  // it.
  await server.close({ keepData: true });

  server = await startTestServer({ dataDir: server.dataDir });
  const tv = await server.host();
  tv.emit('screen_join');
  expect((await next(tv, 'screen_state')).retroTournament).toMatchObject({
    roundIds: ['waz', 'sekwencja'],
    shipsBlue: blue,
    shipsRed: { boardSize: 8, ships: [] },
  });
});

test('telewizor bez klucza melduje wynik; turniej kończy inny widok albo pojedyncza gra', async () => {
  vi.spyOn(PHASE_MS, 'preview', 'get').mockReturnValue(1);
  vi.spyOn(PHASE_MS, 'countdown', 'get').mockReturnValue(1);
  server = await startTestServer();
  const [host, tv] = [await server.host(), await server.guest()];
  const phase = (wanted: string) => next(tv, 'retro_tournament', (state) => state.phase === wanted);
  const switched = () => next(tv, 'screen_switch');

  host.emit('retro_tournament_start', { autoplay: false });
  // Both waits are set up before either is awaited, so neither event can slip past.
  const [shown] = await Promise.all([switched(), phase('howto')]);
  expect(shown).toMatchObject({ mode: 'retro', play: true, players: 2, retroTournament: { active: true } });
  // A negative number, digits too large for a finite number and an object that cannot be converted
  // to text all count as 0, while 7.9 stays unrounded. The total stays 0:100 in each pass because
  // go takes the previous award back; otherwise red would reach 200.
  for (const blue of [-4, '9'.repeat(400), { toString: 1 }]) {
    host.emit('retro_tournament_go');
    await phase('play');
    tv.emit('retro_tournament_round_over', { blue: blue as number, red: 7.9 });
    expect(await phase('round_score')).toMatchObject({
      lastRaw: { blue: 0, red: 7.9 },
      scores: { blue: 0, red: 100 },
    });
  }

  // Switching to retro during a tournament returns to it; choosing a single game or another view
  // ends it.
  host.emit('screen_switch', { mode: 'retro' });
  expect(await switched()).toMatchObject({ play: true, retroTournament: { phase: 'round_score' } });
  host.emit('retro_select_game', { gameId: 'waz', players: 1 });
  expect((await switched()).retroTournament).toMatchObject({ active: false, phase: 'idle' });
  host.emit('retro_tournament_start', { autoplay: false });
  await switched();
  host.emit('screen_switch', { mode: 'welcome' });
  expect((await switched()).retroTournament).toMatchObject({ active: false, phase: 'idle' });
});

test('gdy gra się na ekranie gospodarza, inny nie zgłosi gotowości ani wyniku; potem smart TV znów może', async () => {
  vi.spyOn(PHASE_MS, 'preview', 'get').mockReturnValue(1);
  vi.spyOn(PHASE_MS, 'countdown', 'get').mockReturnValue(1);
  server = await startTestServer();
  const [host, ownTv, guest] = [await server.host(), await server.host(), await server.guest()];
  const phase = (wanted: string) => next(host, 'retro_tournament', (state) => state.phase === wanted);
  // The reply comes after the server has handled what this socket sent before, so a refused report
  // can be checked without waiting for an event that would not come.
  async function stateFor(socket: TestSocket) {
    socket.emit('screen_join');
    return (await next(socket, 'screen_state')).retroTournament;
  }
  function report(socket: TestSocket, blue: number) {
    socket.emit('retro_tournament_round_over', { blue, red: 1 });
    return stateFor(socket);
  }

  // The guest makes the same claim without host rights, and its refused reports below show that it
  // did not count.
  for (const socket of [ownTv, guest]) socket.emit('tournament_played_here');
  // Makes sure the claim is registered before the tournament starts.
  await stateFor(ownTv);
  host.emit('retro_tournament_start', { autoplay: false });
  await phase('howto');
  guest.emit('retro_tournament_ready', { side: 'red' });
  expect((await stateFor(guest))?.ready.red).toBe(false);
  host.emit('retro_tournament_go');
  await phase('play');
  for (const other of [guest, host]) expect((await report(other, 99))?.phase).toBe('play');
  expect((await report(ownTv, 3))?.lastRaw.blue).toBe(3);

  ownTv.disconnect();
  host.emit('retro_tournament_go');
  await phase('play');
  // The server notices the disconnect in its own time, so the guest repeats the report until it is
  // accepted.
  await expect.poll(async () => (await report(guest, 5))?.lastRaw.blue).toBe(5);
});
