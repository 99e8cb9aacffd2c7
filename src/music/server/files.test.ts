import { mkdirSync, readdirSync, readFileSync, symlinkSync } from 'node:fs';
import { get } from 'node:http';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '../../../test/folder.ts';
import { call, listOfBanks, makeTone, setOfTiles, storedJson, storeFile } from '../../../test/music.ts';
import { GUEST_HOST, next, startTestServer, type TestServer } from '../../../test/server.ts';
import { FILE_HEADER, NO_FILE } from '../../core/common/file-marks.ts';

/** Tak jak w Windows i na Macu: „wesele” znajduje się też pod „Wesele”. */
vi.mock('node:fs', async (load) => {
  const fs = await load<typeof import('node:fs')>();
  const real = (path: string) =>
    fs.existsSync(path) ? path : String(path).replace(/Wesele\.json$/, 'wesele.json');
  return {
    ...fs,
    existsSync: (path: string) => fs.existsSync(real(path)),
    statSync: (path: string, options: object) => fs.statSync(real(path), options),
  };
});

let server: TestServer;
let home: string;
const api = (method: string, path: string, body?: object) => call(server, method, `/api/${path}`, body);

beforeEach(async () => {
  home = temporaryFolder();
  vi.stubEnv('HOME', home);
  // Pusty folder programu: bez wbudowanych list.
  server = await startTestServer({ env: { TRAMVELA_APP_PATH: temporaryFolder() } });
});
afterEach(async () => {
  await server.close();
  vi.unstubAllEnvs();
});

const stream = (path: string, route = 'kolvator') => `/api/${route}/stream?path=${encodeURIComponent(path)}`;

const statusForGuest = (path: string) =>
  new Promise((done) =>
    get(server.url + path, { headers: { Host: GUEST_HOST } }, (reply) => done(reply.resume().statusCode)),
  );

test('zestaw: nowa nazwa trafia do przypisania, a nieudany zapis nic nie zmienia', async () => {
  await api('POST', 'ovra-sampler/config', { name: 'Stary', config: setOfTiles({ A: 'a.mp3' }) });
  await api('POST', 'ovra-sampler/config', { name: 'Inny', config: setOfTiles({ B: 'b.mp3' }) });
  await api('POST', 'ovra-sampler/bank-assignment', { bankAssignments: ['Stary', 'Inny'] });
  const rename = (newName: string) => api('PATCH', 'ovra-sampler/config', { oldName: 'Stary', newName });
  expect((await rename('Inny')).error).toBe('Konfiguracja o tej nazwie już istnieje');
  expect((await rename('../')).error).toBe('Nieprawidłowa nazwa');
  await rename('Nowe wejścia');
  expect((await api('GET', 'ovra-sampler/bank-assignment')).bankAssignments).toEqual([
    'Nowe_wejścia',
    'Inny',
  ]);

  await statusForGuest('/api/ovra-sampler/config?name=Inny');
  expect(await api('GET', 'ovra-sampler/configs')).toMatchObject({ current: 'Nowe_wejścia' });

  mkdirSync(join(server.dataDir, 'ovra-sampler-configs', 'zajete.json'));
  const failed = await api('POST', 'ovra-sampler/config', {
    name: 'zajete',
    config: setOfTiles({ C: 'c.mp3' }),
  });
  expect([failed.status, (await api('GET', 'ovra-sampler/config')).config.banks[0].tiles[0].label]).toEqual([
    500,
    'B',
  ]);
});

test.each([
  ['ovra-sampler', setOfTiles({ A: 'a.mp3' })],
  ['kolvator', listOfBanks({ A: 'a.mp3' })],
])('%s: w nazwie można zmienić samą wielkość liter', async (game, config) => {
  await api('POST', `${game}/config`, { name: 'wesele', config });
  expect(await api('PATCH', `${game}/config`, { oldName: 'wesele', newName: 'Wesele' })).toMatchObject({
    success: true,
  });
  const { configs, current } = await api('GET', `${game}/configs`);
  expect([configs, current]).toEqual([expect.not.arrayContaining(['wesele']), 'Wesele']);
});

test('przy włączonym samplerze edytor nie pyta o własny poprzedni zapis', async () => {
  await api('POST', 'ovra-sampler/config', { name: 'Inny', config: setOfTiles({ A: 'a.mp3' }) });
  await api('POST', 'ovra-sampler/start', { bankAssignments: ['Inny'] });
  let stored = JSON.stringify({ mark: NO_FILE });
  for (const audio of ['b.mp3', 'c.mp3']) {
    const saved = await fetch(`${server.url}/api/ovra-sampler/config`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', [FILE_HEADER]: stored },
      body: JSON.stringify({ name: 'Wesele', config: setOfTiles({ B: audio }) }),
    });
    expect(saved.status, audio).toBe(200);
    stored = saved.headers.get(FILE_HEADER) ?? '';
  }
});

test('lista, której treści nie da się zapisać, zostaje pod starą nazwą', async () => {
  await api('POST', 'kolvator/config', { name: 'Stara', config: listOfBanks({ A: 'a.mp3' }) });
  const change = (name: string, headers = {}) =>
    fetch(`${server.url}/api/kolvator/config`, {
      method: 'PATCH',
      headers: { 'Content-Type': 'application/json', ...headers },
      body: JSON.stringify({ oldName: 'Stara', newName: name, config: listOfBanks({ B: 'b.mp3' }) }),
    });
  const outdated = { [FILE_HEADER]: JSON.stringify({ mark: 'cudzy' }) };
  expect((await change('Nowa', outdated)).ok).toBe(false);
  expect(await api('GET', 'kolvator/configs')).toMatchObject({ current: 'Stara' });
  expect(storedJson(server, 'kolvator-configs/Stara.json').banks[0].tracks[0].audio).toBe('a.mp3');
  expect((await change('Nowa')).ok).toBe(true);
  expect(storedJson(server, 'kolvator-configs/Nowa.json').banks[0].tracks[0].audio).toBe('b.mp3');
});

test('lista zapisuje się od razu, głośność dochodzi potem i nie ginie przy następnym zapisie', async () => {
  makeTone(join(server.dataDir, 'uploads', 'cichy.flac'), { peakDb: -9 });
  const saving = { name: 'Wesele', config: listOfBanks({ A: '/uploads/cichy.flac' }) };
  const gain = (game: string) =>
    storedJson(server, `${game}-configs/Wesele.json`).banks[0].tracks[0].normalizedGain;
  await api('POST', 'razaviv-izora/config', saving);
  await expect.poll(() => gain('razaviv-izora')).toBeCloseTo(2, 1);
  storeFile(server.dataDir, 'uploads/cichy.flac', 'drugi pomiar dałby 1');
  await api('POST', 'razaviv-izora/config', saving);
  expect(gain('razaviv-izora')).toBeCloseTo(2, 1);
  await api('POST', 'kolvator/config', {
    ...saving,
    config: (await api('GET', 'razaviv-izora/config')).config,
  });
  expect(gain('kolvator')).toBeUndefined();
});

test('obrazek po usunięciu ostatniej listy nie wymazuje listy domyślnej', async () => {
  await api('POST', 'deziz-oruduzi/config', { config: listOfBanks({ A: 'a.mp3' }) });
  await api('POST', 'deziz-oruduzi/config', { name: 'inna', config: listOfBanks({ B: 'b.mp3' }) });
  await api('DELETE', 'deziz-oruduzi/config?name=inna');
  await api('PATCH', 'deziz-oruduzi/screen-graphic', { screenGraphic: ' /uploads/tlo.webp ' });
  expect(storedJson(server, 'deziz-oruduzi-configs/domyslna.json')).toMatchObject({
    ...listOfBanks({ A: 'a.mp3' }),
    screenGraphic: '/uploads/tlo.webp',
  });
});

test('gra ze studia gra z wyrównanej kopii i żadna lista jej nie zastąpi', async () => {
  makeTone(join(server.dataDir, 'uploads', 'a.m4a'));
  storeFile(server.dataDir, 'deziz-oruduzi-configs/moje_hity.json', listOfBanks({ A: '/uploads/a.m4a' }));
  const [game] = (await api('GET', 'music-games')).games;
  expect(game).toMatchObject({ name: 'Moje hity', icon: '🎙️' });
  await expect.poll(async () => (await api('GET', 'music-games')).loudness.ready).toBe(1);

  expect((await api('POST', 'music-games/start', { id: 'x' })).error).toBe('Nie ma takiej gry.');
  await api('POST', 'music-games/start', { id: game.id });
  await api('POST', 'razaviv-izora/config', { name: 'inna', config: listOfBanks({ B: 'b.mp3' }) });
  expect((await api('GET', 'razaviv-izora/config?name=inna')).config.musicGameId).toBe(game.id);
  const tv = await server.host();
  tv.emit('spiewaj_dalej_join_screen', { audioHost: true });
  tv.emit('spiewaj_dalej_play', 'A');
  expect((await next(tv, 'spiewaj_dalej_play')).url).toMatch(/^\/api\/music-norm\//);

  await api('POST', 'razaviv-izora/stop');
  await api('GET', 'razaviv-izora/config?name=inna');
  await api('POST', 'razaviv-izora/start');
  expect((await api('GET', 'music-games')).activeId).toBeNull();
});

test('każda uszkodzona treść pliku studia dostaje swoją kopię, zanim zapis ją zastąpi', async () => {
  storeFile(server.dataDir, 'music-games.json', '{"pierwsza');
  for (const _ of [1, 2]) expect((await api('GET', 'music-games')).error).toContain('jest uszkodzony');
  storeFile(server.dataDir, 'music-games.json', '{"druga');
  expect(await api('POST', 'music-games', { games: [{ name: 'Nowa' }, 7] })).toMatchObject({ count: 1 });
  const copies = readdirSync(server.dataDir).filter((name) => name.includes('uszkodzony'));
  expect(copies.map((name) => readFileSync(join(server.dataDir, name), 'utf8')).sort()).toEqual([
    '{"druga',
    '{"pierwsza',
  ]);
});

test('gość słyszy z dysku tylko to, co wymienia zapisana lista', async () => {
  const song = makeTone(join(home, 'Muzyka', 'Żółte Hity%202019.mp3'));
  const secret = makeTone(join(home, 'prywatne.ogg'));
  makeTone(join(home, 'Muzyka', 'Polki', 'a.mp3'));
  symlinkSync(secret, join(home, 'Muzyka', 'skrót.ogg'));
  await api('POST', 'kolvator/config', {
    name: 'taniec',
    config: listOfBanks({ A: song, B: 'Polki/a.mp3' }),
  });
  await api('POST', 'kolvator/config', { name: 'inna', config: listOfBanks({}) });
  for (const [path, status] of [
    [stream(song), 200],
    [stream('Żółte Hity%202019.mp3'), 200],
    [stream('Polki/a.mp3'), 200],
    [stream('Polki/b.mp3'), 403],
    [stream('skrót.ogg'), 403],
    [stream(secret), 403],
    [stream(encodeURIComponent(secret)), 403],
    [stream(secret, 'audio'), 404],
    [stream('../prywatne.ogg'), 403],
    [stream('uploads/../tramvela-volumes.json'), 403],
    ['/api/kolvator/audio-files', 403],
    ['/api/kolvator/settings', 403],
  ] as const) {
    expect([path, await statusForGuest(path)]).toEqual([path, status]);
  }
  expect((await call(server, 'GET', stream('/etc/a.mp3'))).error).toBe('Ścieżka niedozwolona');

  storeFile(home, 'a.vdjsample', `${'x'.repeat(200)}OggS muzyka`);
  expect(await (await fetch(server.url + stream(join(home, 'a.vdjsample')))).text()).toBe('OggS muzyka');
});

test('szukanie muzyki nie kręci się po zapętlonym skrócie', async () => {
  for (const file of ['Rock/song.mp3', 'Rock/żwawy rock.WAV', 'Rock/rock.txt', 'rock-song.flac']) {
    storeFile(home, `Music/${file}`, '');
  }
  symlinkSync(join(home, 'Music'), join(home, 'Music', 'Rock', 'wszystko'));
  const { files } = await api('GET', 'kolvator/audio-files?q=ROCK');
  expect(files.map(({ name }: { name: string }) => name)).toEqual(['rock-song.flac', 'żwawy rock.WAV']);
});

test('wgrane zostają same nagrania; za duży formularz nie zostawia niczego', async () => {
  async function upload(names: string[]) {
    const body = new FormData();
    for (const name of names) body.append('files', new Blob([name]), name);
    const reply = await fetch(`${server.url}/api/kolvator/upload-audio`, { method: 'POST', body });
    const left = readdirSync(join(server.dataDir, 'uploads')).filter((name) => !name.endsWith('.json'));
    return { status: reply.status, ...JSON.parse(await reply.text()), left };
  }
  expect(await upload(Array(81).fill('a.mp3'))).toMatchObject({ status: 413, left: [] });
  expect(await upload(['a.txt'])).toMatchObject({ status: 400, left: [] });
  const { files, left } = await upload(['a.txt', 'Żółć 100%.mp3']);
  expect(files).toEqual([{ name: 'Żółć 100%', path: `/uploads/${left}` }]);
  expect(left[0]).toMatch(/^utwor-\d+-0-\w{5}-_____100_\.mp3$/);
});
