/*
 * Plays the game against a real server, started afresh for each test, with hosts and tablets as
 * connected sockets. Tests send events and wait for the first message that meets a condition, so
 * they check what pages receive and not the inner state. A reply comes back asynchronously, so
 * next(socket.emit(...)) starts listening in time. Where another socket causes the message, the
 * listener is set up before that socket sends.
 */
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { next, startTestServer, type TestServer } from '../../../../test/server.ts';
import { findSamplerSoundUrl } from './find-sound.ts';

let server: TestServer;
beforeEach(async () => {
  server = await startTestServer();
});
afterEach(() => server.close());

/**
 * Connects as the tablet page and names the events it reads. zg_state is not among them, so such a
 * guest follows the game through zg_me.
 */
const PAGE = { page: '/zgodnosc/tablet.html', reads: ['zg_me', 'zg_token', 'zg_error', 'zg_kicked'] };
const panel = async () => (await server.host()).emit('zg_register', { role: 'admin' });
async function tablet(token: string) {
  const socket = await server.guest(PAGE);
  // Waiting for zg_me ensures that the token is bound before the test goes on.
  await next(socket.emit('zg_hello', { token }), 'zg_me');
  return socket;
}
async function restartWith(file: string, content: string) {
  // Closing first keeps the old server from saving over the file written next; keepData leaves the
  // directory for the new one.
  await server.close({ keepData: true });
  writeFileSync(join(server.dataDir, file), content);
  // Reassigned so that afterEach closes the server now running.
  server = await startTestServer({ dataDir: server.dataDir });
}

test('odpowiedź zna tylko prowadzący; gość nie steruje, nie przejmuje roli i nie odpowiada na inne pytanie', async () => {
  const [host, groom, guest] = await Promise.all([panel(), tablet('on'), tablet('obcy')]);
  await next(groom.emit('zg_join', { role: 'groom', token: '' }), 'zg_me', ({ me }) => me !== null);
  // Sending the groom's token in the message doesn't help, because the seat is judged by the token
  // bound to the socket.
  expect(await next(guest.emit('zg_join', { role: 'groom', token: 'on' }), 'zg_error')).toMatch(
    'Pan młody gra już',
  );
  // Registering again makes the server send the state, from which the first queued id is read.
  const [first] = (await next(host.emit('zg_register', { role: 'admin' }), 'zg_state')).order ?? [];
  host.emit('zg_next');
  // The null betWait must leave the default of 15, checked further down. Settings are sent after
  // zg_next, so music being off shows that both were handled.
  const asked = await next(
    host.emit('zg_settings', { betWait: null as never, music: false }),
    'zg_state',
    ({ music }) => !music,
  );
  expect([asked.number, asked.question?.id]).toEqual([1, first]);
  // Carries the key of another question and is dropped.
  groom.emit('zg_answer', { value: 'me', key: 'k60|1', token: '' });
  // The first answer counts and the second comes too late, so the host sees ONA.
  groom.emit('zg_answer', { value: 'partner', token: '' }).emit('zg_answer', { value: 'me', token: '' });
  expect((await next(host, 'zg_state', ({ answered }) => answered.groom)).live).toEqual({
    groom: 'ONA',
    bride: null,
  });

  guest.emit('zg_register', { role: 'admin' }).emit('zg_reveal');
  // Messages from one socket arrive in order, so this refusal shows that the guest's attempts to
  // register and reveal have already been dealt with.
  await next(guest.emit('zg_team_join', { name: '', token: '' }), 'zg_error');
  const seen = await next((await server.guest()).emit('zg_register', { role: 'admin' }), 'zg_state');
  expect(seen).toMatchObject({ phase: 'question', answered: { groom: true }, betWait: 15, reveal: null });
  // A guest asking for the admin role gets the shared state, without live answers.
  expect(seen.live).toBeUndefined();
  // The groom's listener is created before the host sends the kick.
  await Promise.all([next(groom, 'zg_kicked'), host.emit('zg_kick', { role: 'groom' })]);
});

test('rola czeka na tablet, który zniknął na chwilę', async () => {
  const [host, groom, guest] = await Promise.all([panel(), tablet('on'), tablet('obcy')]);
  await next(groom.emit('zg_join', { role: 'groom', token: '' }), 'zg_me', ({ me }) => me !== null);
  groom.disconnect();
  // The seat stays joined while its tablet is offline, which is why the guest is refused next.
  await next(host, 'zg_state', ({ players }) => players.groom.joined && !players.groom.online);
  expect(await next(guest.emit('zg_join', { role: 'groom', token: '' }), 'zg_error')).toMatch(
    'Pan młody gra już',
  );
});

test('na zakład usuniętej drużyny odkrycie już nie czeka', async () => {
  const [host, table] = await Promise.all([panel(), tablet('stolik')]);
  // Listening starts before the team joins, so the state with one team can't be missed.
  const joined = next(host, 'zg_state', ({ teams }) => teams.length === 1);
  table.emit('zg_team_join', { name: 'Ciocie', token: '' });
  // The default satisfies the type checker, which can't know that the list has an element.
  const [{ id: teamId } = { id: '' }] = (await joined).teams;
  host.emit('zg_next').emit('zg_set_answer', { role: 'groom', value: 'me' });
  host.emit('zg_set_answer', { role: 'bride', value: 'me' });
  // Both answers are in but the team hasn't bet, so the deadline is running.
  await next(host, 'zg_state', ({ betDeadline }) => betDeadline > 0);
  const removed = next(host.emit('zg_team_remove', { teamId }), 'zg_state', ({ teams }) => !teams.length);
  // Removing the team leaves no bet to wait for: the deadline is cleared at once, and the reveal
  // follows by itself with no zg_reveal sent.
  expect((await removed).betDeadline).toBe(0);
  await next(host, 'zg_state', ({ phase }) => phase === 'reveal');
});

test('200 telefonów wraca bez lawiny wiadomości, a runda z 40 drużynami kosztuje telefon mało', async () => {
  const host = await panel();
  const phones = await Promise.all(Array.from({ length: 200 }, () => server.guest(PAGE)));
  const heard = phones.map(() => ({ messages: 0, bytes: 0 }));
  for (const [place, count] of heard.entries()) {
    // Counts all zg_me messages and their JSON size per phone over the whole test, so the limits
    // below hold for the phone that got the most.
    phones[place]?.on('zg_me', (view) => {
      count.messages++;
      count.bytes += Buffer.byteLength(JSON.stringify(view));
    });
  }
  const allReach = (phase: string) =>
    Promise.all(phones.map((phone) => next(phone, 'zg_me', (view) => view.phase === phase)));
  // allReach comes first in the list so that the phones listen before the greetings go out.
  await Promise.all([allReach('idle'), phones.map((phone) => phone.emit('zg_hello', { token: '' }))]);
  await Promise.all([allReach('lobby'), host.emit('zg_open')]);
  // One message answers the phone's own greeting and one announces the lobby. If a greeting were
  // passed on to the other phones, the count would grow with their number.
  expect(Math.max(...heard.map(({ messages }) => messages))).toBe(2);

  const teams = phones.slice(0, 40);
  for (const [place, team] of teams.entries())
    team.emit('zg_team_join', { name: `Stolik ${place}`, token: '' });
  await next(host, 'zg_state', (state) => state.teams.length === 40);
  await Promise.all([allReach('question'), host.emit('zg_next')]);
  for (const team of teams) team.emit('zg_bet', { value: 'diff', token: '' });
  // Waits until all 40 bets are in, so the round has its full load before the answers and the
  // reveal.
  await next(host, 'zg_state', (state) => state.teams.every(({ betDone }) => betDone));
  for (const role of ['groom', 'bride'] as const) host.emit('zg_set_answer', { role, value: 'me' });
  await Promise.all([allReach('reveal'), host.emit('zg_reveal')]);
  // Stays low because a tablet gets just its own team's row during play; 40 rows in each message
  // would add up quickly.
  expect(Math.max(...heard.map(({ bytes }) => bytes))).toBeLessThan(12_000);
});

test('uszkodzony bank ma kopię i ostrzeżenie; nowe pytanie od razu wchodzi do kolejki', async () => {
  // Valid JSON of the wrong shape, which must count as damage and not as an empty list.
  await restartWith('zgodnosc-pytania.json', '{"questions": 5}');
  const host = await panel();
  const bank = await next(host, 'zg_bank');
  expect(bank).toMatchObject({ own: false, list: { length: 84 } });
  // The warning has to name the copy that really lies in the data directory.
  expect(bank.warning).toContain(
    readdirSync(server.dataDir).find((name) => name.includes('pytania.uszkodzony-')),
  );

  // After the save the bank holds a single question, so k01 no longer exists and is dropped from
  // the selection.
  host
    .emit('zg_bank_save', { questions: [{ id: 'moje', q: 'Kto?' } as never] })
    .emit('zg_select', { ids: ['moje', 'k01'] });
  await next(host, 'zg_state', ({ order }) => order?.join() === 'moje');
  // The packaged list brings back the default queue of 17, and the own file is renamed, not
  // deleted.
  await next(host.emit('zg_bank_default'), 'zg_state', ({ total }) => total === 17);
  expect(readdirSync(server.dataDir).join()).toContain('zgodnosc-pytania.kopia-');

  // The rename left this path free. A directory in place of the file makes the save fail, and the
  // host must be told.
  mkdirSync(join(server.dataDir, 'zgodnosc-pytania.json'));
  expect(await next(host.emit('zg_bank_save', { questions: [] }), 'zg_error')).toMatch(
    'Nie udało się zapisać pytań: ',
  );
});

// Covers JSON cut off halfway, a sound but 13-hour-old save that is ignored, and a recent one full
// of wrong types. The last claims an open question without having one, so it lands in the lobby.
test.each([
  ['urwany', '{"at":', 'idle'],
  ['sprzed 13 godzin', JSON.stringify({ at: Date.now() - 13 * 3600_000, phase: 'final' }), 'idle'],
  [
    'z bzdurami',
    JSON.stringify({ at: Date.now(), phase: 'question', teams: [null], history: [null], bets: 3 }),
    'lobby',
  ],
])('plik stanu %s nie psuje startu', async (_, content, phase) => {
  await restartWith('zgodnosc-stan.json', content);
  expect(await next(await panel(), 'zg_state')).toMatchObject({ phase, teams: [], total: 17 });
});

test('„To skomplikowane” gra od pierwszego startu, ale kafelek gospodarza wygrywa', async () => {
  const host = await panel();
  // No tile or upload is set up here, so the url must lead to a sound the server can already
  // deliver.
  const { url } = await next(host.emit('zg_sfx', { kind: 'hard' }), 'zg_sfx');
  expect((await fetch(server.url + url)).headers.get('content-type')).toBe('audio/mpeg');

  const tiles = [{ label: 'Skomplikowane', audio: 'a.mp3' }, { audio: '/uploads/Trudne_Sprawy.MP3' }];
  // The second tile has no label and is found by its file name. It wins although the first tile
  // also fits, because 'trudne sprawy' is the earlier word.
  expect(findSamplerSoundUrl(['trudne sprawy', 'skomplikowane'], tiles, ['public/uploads'])).toBe(
    '/uploads/Trudne_Sprawy.MP3',
  );
  // A missing folder raises no error; the search just finds nothing.
  expect(findSamplerSoundUrl(['cisza'], tiles, ['nie-ma-takiego'])).toBeUndefined();
});
