import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '../../../test/folder.ts';
import { call, listOfBanks, makeTone, setOfTiles, storeFile } from '../../../test/music.ts';
import { next, startTestServer, type TestServer, type TestSocket } from '../../../test/server.ts';
import type { ListStatePayload } from '../common/events.ts';
import type { MusicGameInfo } from '../common/games.ts';

let server: TestServer;
let host: TestSocket;
const post = (path: string, body?: object) => call(server, 'POST', `/api/${path}`, body);

beforeEach(async () => {
  server = await startTestServer();
  host = await server.host();
  for (const name of 'abcxy') storeFile(server.dataDir, `uploads/${name}.mp3`, '');
  const config = setOfTiles({ A: 'a.mp3', B: 'b.mp3' });
  await post('ovra-sampler/config', { name: 'test', config });
  await post('ovra-sampler/bank-assignment', { bankAssignments: ['test', 'test'] });
  await post('orvessa/config', { config });
  for (const game of ['razaviv-izora', 'deziz-oruduzi', 'kolvator']) {
    await post(`${game}/config`, {
      name: 'test',
      config: listOfBanks({ A: 'a.mp3', B: 'b.mp3' }, { C: 'c.mp3' }),
    });
  }
});
afterEach(() => {
  vi.useRealTimers();
  return server.close();
});

async function settled(socket: TestSocket) {
  socket.emit('kolvator_volume_request');
  await next(socket, 'kolvator_volume_sync');
}

/** Strona gry; `news` oddaje to, co usłyszała od poprzedniego pytania. */
async function page(prefix: MusicGameInfo['prefix'], role: 'tv' | 'editor' | 'phone') {
  const socket = await server.host();
  const heard: unknown[][] = [];
  socket.onAny((event: string, payload) => {
    if (event.startsWith(prefix) && !event.includes('volume') && event !== 'kolvator_playing')
      heard.push([event.slice(prefix.length + 1), payload]);
  });
  if (role === 'phone') socket.emit(`${prefix}_join_phone`);
  else socket.emit(`${prefix}_join_screen`, { audioHost: role === 'tv' });
  async function news() {
    await settled(host);
    await settled(socket);
    return heard.splice(0);
  }
  return { socket, news, greeting: await news() };
}

/** Dotyka pierwszego dźwięku gry i czeka, aż serwer go puści: utworu szuka najpierw na dysku. */
async function tapFirst(prefix: MusicGameInfo['prefix'], pad: TestSocket) {
  const isFragment = prefix === 'spiewaj_dalej' || prefix === 'bitwa_wokalna';
  const used = isFragment
    ? next(pad, `${prefix}_used`)
    : prefix === 'kolvator' && next(pad, 'kolvator_playing');
  if (prefix === 'ovra_sampler' || prefix === 'orvessa') host.emit(`${prefix}_toggle`, 't0');
  else host.emit(`${prefix}_play`, 'A');
  await used;
  await settled(host);
}

const plays = (trackId: string) => ['play', expect.objectContaining({ trackId })];

test('kafelek gra tylko na telewizorze, następny go ucina, a drugie dotknięcie wycisza', async () => {
  await post('ovra-sampler/start');
  const editor = await page('ovra_sampler', 'editor');
  const tv = await page('ovra_sampler', 'tv');
  const pad = await page('ovra_sampler', 'phone');
  host.emit('ovra_sampler_toggle', 't0');
  host.emit('ovra_sampler_toggle', 't5');
  host.emit('ovra_sampler_toggle', { bankIndex: 9, tileId: 't0' });
  await next(pad.socket, 'ovra_sampler_used', ({ bankIndex }) => bankIndex === 1);
  expect(await tv.news()).toEqual([plays('0:t0'), plays('1:t0')]);
  expect((await editor.news()).map(([event]) => event)).toEqual(['stop', 'kolvator_stop']);

  tv.socket.emit('ovra_sampler_ended', { trackId: '0:t0' });
  await tv.news();
  expect((await page('ovra_sampler', 'phone')).greeting.slice(0, 2)).toEqual([
    ['state', expect.objectContaining({ usedIds: ['0:t0', '1:t0'] })],
    ['playing', { bankIndex: 1, tileId: 't0' }],
  ]);
  await pad.news();
  host.emit('ovra_sampler_toggle', { bankIndex: 1, tileId: 't0' });
  expect(await tv.news()).toEqual([['stop', { fadeOut: true }]]);
  expect(await pad.news()).toEqual([['playing', { bankIndex: null, tileId: null }]]);
});

test('gra jedna gra naraz; Kolvator i sampler na wierzchu grają obok', async () => {
  const games = ['ovra-sampler', 'orvessa', 'razaviv-izora', 'deziz-oruduzi', 'kolvator'];
  async function activeAfter(game: string, body?: object) {
    await post(`${game}/start`, body);
    const states = await Promise.all(games.map((one) => call(server, 'GET', `/api/${one}/config`)));
    return games.filter((_, index) => states[index].active);
  }
  expect(await activeAfter('orvessa')).toEqual(['orvessa']);
  expect(await activeAfter('ovra-sampler', { overlay: true })).toEqual(['ovra-sampler', 'orvessa']);
  expect(await activeAfter('kolvator')).toEqual(['kolvator']);
  expect(await activeAfter('razaviv-izora')).toEqual(['razaviv-izora', 'kolvator']);
  expect(await activeAfter('deziz-oruduzi')).toEqual(['deziz-oruduzi', 'kolvator']);
  expect(await activeAfter('ovra-sampler')).toEqual(['ovra-sampler', 'kolvator']);
});

test('muzykę do tańca wyłącza dopiero fragment do zgadywania, a nie sama gra', async () => {
  await post('kolvator/start');
  const pad = await page('kolvator', 'phone');
  const tv = await page('kolvator', 'tv');
  await tapFirst('kolvator', pad.socket);
  await post('deziz-oruduzi/start');
  expect((await tv.news()).at(-1)?.[0]).toBe('play');
  const ended = next(pad.socket, 'kolvator_ended');
  host.emit('bitwa_wokalna_play', 'A');
  await ended;
});

test('fragment, który szuka jeszcze swojej kopii, nie wchodzi na utwór następnej gry', async () => {
  await post('deziz-oruduzi/start');
  const tv = await page('bitwa_wokalna', 'tv');
  const pad = await page('bitwa_wokalna', 'phone');
  const unlit = next(pad.socket, 'bitwa_wokalna_ended');
  host.emit('bitwa_wokalna_play', 'A').emit('admin_play_intro_music');
  expect(await unlit).toEqual({ trackId: 'A' });
  expect((await tv.news()).map(([event]) => event)).not.toContain('play');
});

test('gra, która zaczyna własny utwór, ucisza każdą grę muzyczną, ale tylko gdy naprawdę go zaczyna', async () => {
  const questions = [{ type: 'MUSIC', question: 'Kto śpiewa?', answers: ['A', 'B'], audio: 'przeboj.mp3' }];
  storeFile(server.dataDir, 'quizzes/wesele.json', { questions });
  host.emit('admin_load_quiz', 'wesele.json');
  await post('kolvator/start');
  await post('orvessa/start');
  const [dance, tiles] = [await page('kolvator', 'phone'), await page('orvessa', 'phone')];
  await page('kolvator', 'tv');
  await page('orvessa', 'tv');
  const tell = host as unknown as { emit(event: string, payload?: unknown): void };
  async function endedBy(event: string, payload?: unknown) {
    await tapFirst('kolvator', dance.socket);
    await tapFirst('orvessa', tiles.socket);
    await dance.news();
    await tiles.news();
    tell.emit(event, payload);
    return [await dance.news(), await tiles.news()];
  }
  const silence = [[['ended', { trackId: 'A' }]], [['playing', { tileId: null }]]];
  expect(await endedBy('party_show_final')).toEqual([[], []]);
  expect(await endedBy('play_sound', 'intro')).toEqual([[], []]);
  host.emit('admin_login', { isComputer: true });
  host.emit('register_familiada', { role: 'admin' });
  host.emit('screen_switch', { mode: 'party' });
  for (const [event, payload] of [
    ['admin_start_question', 0],
    ['admin_repeat_music'],
    ['admin_play_intro_music'],
    ['admin_show_podium'],
    ['admin_show_thanks'],
    ['play_sound', 'intro'],
    ['show_final'],
    ['party_show_final'],
  ] as [string, unknown?][]) {
    expect(await endedBy(event, payload), event).toEqual(silence);
  }
});

test.each([
  ['ovra-sampler', 'ovra_sampler', ['playing', { tileId: null, bankIndex: null }]],
  ['orvessa', 'orvessa', ['playing', { tileId: null }]],
  ['deziz-oruduzi', 'bitwa_wokalna', ['ended', { trackId: 'A' }]],
  ['kolvator', 'kolvator', ['ended', { trackId: 'A' }]],
] as const)('%s: pulpit wie o każdej ciszy, a następne dotknięcie gra', async (slug, prefix, silence) => {
  await post(`${slug}/start`);
  const pad = await page(prefix, 'phone');
  const tv = await page(prefix, 'tv');
  const causes = [
    () => host.emit('admin_stop_music'),
    () => host.emit('audio_monitor_stop'),
    () => tv.socket.disconnect(),
  ];
  for (const cause of causes) {
    await tapFirst(prefix, pad.socket);
    expect((await tv.news()).at(-1)?.[0]).toBe('play');
    await pad.news();
    const told = next(pad.socket, `${prefix}_${silence[0]}` as 'kolvator_ended');
    cause();
    expect(await told).toEqual(silence[1]);
  }
});

test.each([
  ['ovra-sampler', 'ovra_sampler', '0:t0'],
  ['orvessa', 'orvessa', 't0'],
  ['razaviv-izora', 'spiewaj_dalej', 'A'],
  ['kolvator', 'kolvator', 'A'],
] as const)('%s: dotknięcie, które wyprzedziło telewizor, gra na nim raz', async (slug, prefix, trackId) => {
  vi.useFakeTimers({ toFake: ['Date'] });
  await post(`${slug}/start`);
  const pad = await page(prefix, 'phone');
  const playedOnNewTv = async () => (await page(prefix, 'tv')).greeting.filter(([event]) => event === 'play');
  await tapFirst(prefix, pad.socket);
  expect([await playedOnNewTv(), await playedOnNewTv()]).toEqual([[plays(trackId)], []]);
});

test.each([
  ['dawne', () => vi.setSystemTime(Date.now() + 60_000)],
  ['odwołane', () => tapFirst('orvessa', host)],
])('%s dotknięcie nie gra na telewizorze, który dołączył później', async (_, meanwhile) => {
  vi.useFakeTimers({ toFake: ['Date'] });
  await post('orvessa/start');
  await tapFirst('orvessa', host);
  await meanwhile();
  expect((await page('orvessa', 'tv')).greeting.map(([event]) => event)).not.toContain('play');
  expect((await page('orvessa', 'phone')).greeting[0]?.[1]).toMatchObject({ playingTileId: null });
});

test('dźwięk bez wyjścia gaśnie po chwili z wyjaśnieniem, a z kilkoma trwa do końca na ostatnim', async () => {
  await post('orvessa/start');
  const pad = await page('orvessa', 'phone');
  const failed = next(pad.socket, 'music_play_failed');
  await tapFirst('orvessa', pad.socket);
  await failed;
  const silence = ['playing', { tileId: null }];
  expect((await pad.news()).at(-1)).toEqual(silence);

  const screens = [await page('orvessa', 'tv'), await page('orvessa', 'tv')];
  await tapFirst('orvessa', pad.socket);
  await pad.news();
  for (const [index, { socket }] of screens.entries()) {
    socket.emit('orvessa_ended', { trackId: 't0', failed: index === 0 });
    await settled(socket);
    expect(await pad.news()).toEqual(index === 0 ? [] : [silence]);
  }
});

test('Kolvator gra dalej, gdy telewizor przechodzi między quizem a Party', async () => {
  await post('kolvator/start');
  const tv = await page('kolvator', 'tv');
  const started = next(tv.socket, 'kolvator_play');
  host.emit('kolvator_play', 'A');
  await started;
  for (const mode of ['quiz', 'party', 'quiz'] as const) host.emit('screen_switch', { mode });
  expect(await tv.news()).toEqual([plays('A')]);
});

test('strona gościa nie zabiera dźwięku ekranowi gospodarza', async () => {
  await post('orvessa/start');
  const editor = await page('orvessa', 'editor');
  await tapFirst('orvessa', host);
  const guest = await server.guest();
  guest.emit('orvessa_join_screen', { audioHost: true });
  await settled(guest);
  await tapFirst('orvessa', host);
  await tapFirst('orvessa', host);
  expect((await editor.news()).map(([event]) => event)).toEqual(['play', 'stop', 'play']);
});

test('zwykła lista gra kopię o wspólnej głośności, a bez kopii sam plik z jego mnożnikiem', async () => {
  makeTone(join(server.dataDir, 'uploads/cichy.wav'), { peakDb: -21 });
  const tracks = [
    { id: 'A', audio: '/uploads/cichy.wav', normalizedGain: 2.5, volume: 50 },
    { id: 'B', audio: 'https://example.com/b.mp3', normalizedGain: 0.5 },
  ];
  await post('deziz-oruduzi/config', { name: 'test', config: { tracks } });
  await post('deziz-oruduzi/start');
  const tv = await page('bitwa_wokalna', 'tv');
  function play(trackId: string) {
    host.emit('bitwa_wokalna_stop', trackId);
    host.emit('bitwa_wokalna_play', trackId);
    return next(tv.socket, 'bitwa_wokalna_play');
  }
  await expect
    .poll(() => play('A'))
    .toMatchObject({ url: expect.stringContaining('/api/music-norm/'), normalizedGain: 1, itemVolume: 0.5 });
  expect(await play('B')).toMatchObject({ url: 'https://example.com/b.mp3', normalizedGain: 0.5 });
});

test('fragmenty grają tylko z otwartego banku, Kolvator z każdego; spóźniony koniec nic nie gasi', async () => {
  await post('kolvator/start');
  await post('razaviv-izora/start');
  const [tv, dance] = [await page('spiewaj_dalej', 'tv'), await page('kolvator', 'tv')];
  const pad = await page('spiewaj_dalej', 'phone');
  host.emit('spiewaj_dalej_play', 'C');
  for (const delta of [2, 1, 1]) host.emit('spiewaj_dalej_bank_delta', { delta });
  host.emit('spiewaj_dalej_play', 'C');
  await next(pad.socket, 'spiewaj_dalej_used');
  const second = ['set_bank', { index: 1, name: 'Bank 2' }];
  expect(await tv.news()).toEqual([second, second, plays('C')]);
  expect(await pad.news()).toEqual([second, second, ['used', { trackId: 'C' }]]);

  const title = next(dance.socket, 'kolvator_playing', ({ trackId }) => trackId === 'C');
  for (const id of ['A', 'C']) {
    const started = next(dance.socket, 'kolvator_play');
    host.emit('kolvator_play', id);
    await started;
  }
  expect((await title).displayName).toBe('C');
  expect(await dance.news()).toEqual([plays('A'), plays('C')]);
  dance.socket.emit('kolvator_ended', { trackId: 'A' });
  await dance.news();
  const again = next(dance.socket, 'kolvator_play');
  host.emit('kolvator_play', 'C');
  host.emit('audio_monitor_play_last');
  await again;
  expect(await dance.news()).toEqual([['stop', { trackId: 'C', fadeOut: true }], plays('C')]);
});

test('w sali gra jeden utwór: następny ucina poprzedni, czyjkolwiek jest, a taki, którego nie ma, niczego', async () => {
  const stick = temporaryFolder();
  storeFile(stick, 'c.mp3', '');
  const songs = { A: 'a.mp3', Zgubiony: 'nie-ma.mp3', 'Spoza domu': join(stick, 'c.mp3') };
  const lists = { name: 'test', config: listOfBanks({ ...songs, Próbka: '/Users/dj/x.vdjsample' }) };
  for (const game of ['kolvator', 'razaviv-izora']) {
    await post(`${game}/config`, lists);
    await post(`${game}/start`);
  }
  const [tv, pad] = [await page('kolvator', 'tv'), await page('kolvator', 'phone')];
  const fragments = await page('spiewaj_dalej', 'phone');
  await page('spiewaj_dalej', 'tv');
  await tapFirst('spiewaj_dalej', fragments.socket);
  const over = next(fragments.socket, 'spiewaj_dalej_ended');
  await tapFirst('kolvator', pad.socket);
  expect(await over).toEqual({ trackId: 'A' });
  await tv.news();

  for (const silent of ['Zgubiony', 'Spoza domu']) {
    const unlit = next(pad.socket, 'kolvator_state');
    const failed = next(pad.socket, 'music_play_failed');
    host.emit('kolvator_play', silent);
    await failed;
    expect(await unlit).toMatchObject({ playingTrackId: 'A' });
  }
  expect(await tv.news()).toEqual([]);

  // Próbkę z listy z innego laptopa telewizor znajduje po samej nazwie.
  storeFile(server.dataDir, 'uploads/x.vdjsample', '');
  const found = next(fragments.socket, 'spiewaj_dalej_used');
  host.emit('spiewaj_dalej_play', 'Próbka');
  expect(await found).toEqual({ trackId: 'Próbka' });
});

test.each([
  ['ovra-sampler', 'ovra_sampler'],
  ['orvessa', 'orvessa'],
] as const)('%s: kafelek, którego pliku nie ma, nie ucina tego, który gra', async (slug, prefix) => {
  rmSync(join(server.dataDir, 'uploads/b.mp3'));
  await post(`${slug}/start`);
  const [tv, pad] = [await page(prefix, 'tv'), await page(prefix, 'phone')];
  await tapFirst(prefix, pad.socket);
  await tv.news();
  const failed = next(pad.socket, 'music_play_failed');
  host.emit(`${prefix}_toggle`, 't1');
  await failed;
  expect(await tv.news()).toEqual([]);
});

test('utwór i kafelek usunięte w trakcie grania dają się zatrzymać z pulpitu, a potem znikają', async () => {
  await post('kolvator/start');
  const pad = await page('kolvator', 'phone');
  const tv = await page('kolvator', 'tv');
  await tapFirst('kolvator', pad.socket);
  await pad.news();
  const titles = (state: unknown) =>
    (state as ListStatePayload).config?.banks?.flatMap(({ tracks }) => tracks.map(({ id }) => id));
  await post('kolvator/config', { name: 'test', config: listOfBanks({ B: 'b.mp3' }) });
  expect((await pad.news()).map(([, state]) => titles(state))).toEqual([['B', 'A']]);
  await tv.news();
  host.emit('kolvator_stop', 'A');
  expect(await tv.news()).toEqual([['stop', { trackId: 'A', fadeOut: true }]]);
  expect(titles((await pad.news()).at(-1)?.[1])).toEqual(['B']);

  await post('kolvator/config', { name: 'test', config: listOfBanks({ A: 'a.mp3', B: 'b.mp3' }) });
  await tapFirst('kolvator', pad.socket);
  await post('kolvator/config', { name: 'test', config: listOfBanks({ B: 'b.mp3' }) });
  const gone = next(pad.socket, 'kolvator_state', ({ playingTrackId }) => playingTrackId === 'B');
  host.emit('kolvator_play', 'B');
  expect(titles(await gone)).toEqual(['B']);

  await post('orvessa/start');
  const screen = await page('orvessa', 'tv');
  await tapFirst('orvessa', host);
  await post('orvessa/config', { config: setOfTiles({}) });
  await screen.news();
  host.emit('orvessa_toggle', 't0');
  expect(await screen.news()).toEqual([['stop', { fadeOut: true }]]);
});

test('koniec cichnącego utworu nie ucina kafelka, który gra już po nim', async () => {
  await post('kolvator/config', { name: 'test', config: listOfBanks({ A: 'a.mp3' }) });
  await post('ovra-sampler/start');
  const [tv, pad] = [await page('ovra_sampler', 'tv'), await page('ovra_sampler', 'phone')];
  for (const _ of ['gra', 'cichnie']) host.emit('ovra_sampler_kolvator_toggle', 'A');
  host.emit('ovra_sampler_toggle', 't0');
  await pad.news();
  tv.socket.emit('ovra_sampler_kolvator_ended', { trackId: 'A' });
  await settled(tv.socket);
  expect(await pad.news()).toEqual([]);
});

test('zapis w trakcie gry dociera do pulpitów, a banki samplera zostają te z przypisania', async () => {
  await post('kolvator/start');
  await post('ovra-sampler/start');
  const [tiles, dance] = [await page('ovra_sampler', 'phone'), await page('kolvator', 'phone')];
  const renewed = next(tiles.socket, 'ovra_sampler_state');
  await post('ovra-sampler/config', { name: 'inny', config: setOfTiles({ X: 'x.mp3' }) });
  const { config, usedIds } = await renewed;
  expect([config?.banks.map(({ name }) => name), usedIds]).toEqual([
    ['test', 'test', '🎵 Bank 1', '🎵 Bank 2'],
    undefined,
  ]);

  await post('kolvator/config', { name: 'test', config: listOfBanks({ X: 'x.mp3' }) });
  expect(await dance.news()).toMatchObject([['state', { config: listOfBanks({ X: 'x.mp3' }) }]]);
});

test('edytor otwarty i zapisany w trakcie grania nie zmienia listy na telefonie DJ-a', async () => {
  const [other, newer] = [listOfBanks({ X: 'x.mp3' }), listOfBanks({ Y: 'y.mp3' })];
  await post('kolvator/config', { name: 'inna', config: other });
  const open = (name: string) => call(server, 'GET', `/api/kolvator/config?name=${name}`);
  await open('test');
  await post('kolvator/start');
  const dance = await page('kolvator', 'phone');
  expect(await open('inna')).toMatchObject({ active: true, config: other });
  await post('kolvator/config', { name: 'inna', config: newer });
  expect(await dance.news()).toEqual([]);
  expect(await call(server, 'GET', '/api/kolvator/configs')).toMatchObject({ current: 'inna' });
  await post('orvessa/start');
  for (const name of ['inna', 'inna']) await post('kolvator/start', { name });
  expect(await dance.news()).toMatchObject([['state', { config: newer }]]);
  expect(await call(server, 'GET', '/api/orvessa/config')).toMatchObject({ active: true });
});

test.each([
  ['razaviv-izora', 'spiewaj_dalej'],
  ['deziz-oruduzi', 'bitwa_wokalna'],
  ['kolvator', 'kolvator'],
] as const)('%s: zapisana lista zastępuje pustą od razu, a inną przy starcie', async (game, prefix) => {
  const save = (name: string, config: object) => post(`${game}/config`, { name, config });
  const [first, second] = [listOfBanks({ X: 'x.mp3' }), listOfBanks({ Y: 'y.mp3' })];
  await save('pusta', listOfBanks({}));
  await post(`${game}/start`);
  const pad = await page(prefix, 'phone');
  await save('pierwsza', first);
  expect(await pad.news()).toMatchObject([['state', { config: first }]]);
  await save('trzecia', second);
  await call(server, 'DELETE', `/api/${game}/config?name=trzecia`);
  expect(await call(server, 'GET', `/api/${game}/configs`)).toMatchObject({ current: 'pierwsza' });
  await save('druga', second);
  expect(await pad.news()).toEqual([]);
  await post(`${game}/stop`);
  await post(`${game}/start`);
  expect((await pad.news()).at(-1)).toMatchObject(['state', { config: second }]);
});

test.each([
  ['razaviv-izora', 'spiewaj_dalej'],
  ['deziz-oruduzi', 'bitwa_wokalna'],
  ['kolvator', 'kolvator'],
] as const)('%s: listy tylko obejrzane w trakcie grania nic DJ-owi nie zmieniają', async (game, prefix) => {
  const show = (name: string) => call(server, 'GET', `/api/${game}/config?name=${name}`);
  const config = listOfBanks({ X: 'x.mp3' });
  await post(`${game}/config`, { name: 'stara', config });
  await post(`${game}/start`, { name: 'test' });
  host.emit(`${prefix}_set_bank`, { index: 1 });
  const pad = await page(prefix, 'phone');
  for (const name of ['domyslna', 'stara', 'test', 'stara']) await show(name);
  expect(await pad.news()).toEqual([]);
  expect(await call(server, 'GET', `/api/${game}/configs`)).toMatchObject({ current: 'test' });

  await post(`${game}/config`, { name: 'nowa', config });
  await call(server, 'DELETE', `/api/${game}/config?name=stara`);
  await show('test');
  expect(await call(server, 'GET', `/api/${game}/configs`)).toMatchObject({ current: 'nowa' });
});

test.each([
  ['razaviv-izora', 'spiewaj_dalej'],
  ['deziz-oruduzi', 'bitwa_wokalna'],
] as const)('%s: „Start” poprawionej listy zostawia zagrane utwory i bank', async (game, prefix) => {
  const config = listOfBanks({ A: 'a.mp3' }, { C: 'c.mp3', X: 'x.mp3' });
  await post(`${game}/config`, { name: 'inna', config });
  await post(`${game}/start`, { name: 'test' });
  await tapFirst(prefix, (await page(prefix, 'phone')).socket);
  host.emit(`${prefix}_set_bank`, { index: 1 });
  await settled(host);
  await post(`${game}/config`, { name: 'test', config });
  async function stateAfterStart(name: string) {
    await post(`${game}/start`, { name });
    return (await page(prefix, 'phone')).greeting[0]?.[1];
  }
  expect(await stateAfterStart('test')).toMatchObject({ config, usedIds: ['A'], activeBankIndex: 1 });
  expect(await stateAfterStart('inna')).toMatchObject({ usedIds: [], activeBankIndex: 0 });
  host.emit(`${prefix}_set_bank`, { index: 1 });
  await settled(host);
  await post(`${game}/stop`);
  expect(await stateAfterStart('inna')).toMatchObject({ activeBankIndex: 0 });
});
