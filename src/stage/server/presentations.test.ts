/*
 * Runs the presentation features against a real test server, a new one for each test. HTTP
 * requests cover saving, uploading and removing, while the host's socket loads and steers the
 * show. The helpers send a command and wait for the event that answers it, so most checks see the
 * state after the server has acted. Files are then examined directly in the server's data
 * directory.
 */
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { listenLocally } from '../../../test/http.ts';
import { next, startTestServer, type TestServer, type TestSocket } from '../../../test/server.ts';
import { downloadToPrezentacjaMedia } from './presentation-media.ts';

let server: TestServer;
let host: TestSocket;
beforeEach(async () => {
  server = await startTestServer();
  // On Linux this variable decides where user data, including the trash, is kept, so removed files
  // stay inside the test's own directory.
  vi.stubEnv('XDG_DATA_HOME', server.dataDir);
  host = await server.host();
});
afterEach(async () => {
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
  await server.close();
});

/**
 * A form goes without a `Content-Type` header, because `fetch` must add the multipart boundary
 * itself. The status and the answer's fields are merged into one object for easy matching.
 */
async function ask(path: string, body?: object, method = body ? 'POST' : 'GET') {
  const form = body instanceof FormData;
  const reply = await fetch(`${server.url}/api/prezentacje/${path}`, {
    method,
    headers: form ? {} : { 'Content-Type': 'application/json' },
    body: form ? body : JSON.stringify(body),
  });
  return { status: reply.status, ...((await reply.json()) as Record<string, never>) } as Record<
    string,
    unknown
  >;
}
const save = (name: string, fields: object) => ask('save', { name, config: { name, ...fields } });
/**
 * The listener is attached in the same turn as the emit, so the answer cannot arrive before it.
 */
function load(name: string) {
  host.emit('prezentacja_load', { name });
  return next(host, 'prezentacja_loaded');
}
function state() {
  host.emit('prezentacja_join');
  return next(host, 'prezentacja_state');
}
async function upload(name: string, file: string) {
  const form = new FormData();
  form.append('name', name);
  form.append('file', new Blob(['obraz']), file);
  return (await ask('upload', form)).filepath as string;
}
const photos = (count: number) => Array.from({ length: count }, () => ({ type: 'image', duration: 100 }));

test('„Delikatne tło” zapisuje się i znika tam, skąd je wczytano', async () => {
  // A fresh server lists twelve presentations. Saving under the spelling with „ł” must reuse one
  // of them, so after the removal eleven remain, not twelve.
  expect((await ask('list')).list).toHaveLength(12);
  await save('Delikatne tło', { slides: photos(2) });
  expect((await ask('config?name=Delikatne_tlo')).slides).toHaveLength(2);
  await ask('config?name=Delikatne tło', undefined, 'DELETE');
  expect((await ask('list')).list).toHaveLength(11);
});

test('usunięty oryginał zostawia media, z których korzysta kopia', async () => {
  // „../Wesele” and „Wesele” must end in the same folder. In the file name the path is dropped,
  // and the space and „ż” each become an underscore.
  const [shared, own] = [await upload('../Wesele', '../a ż.jpg'), await upload('Wesele', 'b.jpg')];
  expect(shared).toMatch(/^\/uploads\/prezentacje\/Wesele\/\d+-a__\.jpg$/);
  await save('Wesele', { slides: [{ src: shared }, { src: own }] });
  await save('Kopia', { slides: [{ src: shared }] });
  await ask('config?name=Wesele', undefined, 'DELETE');
  // The shared file stays because „Kopia” still lists it; the other one leaves the uploads
  // directory.
  expect([shared, own].map((file) => existsSync(join(server.dataDir, file)))).toEqual([true, false]);
});

test('zapis ściąga pliki z sieci; ten, który się nie kończy albo nie istnieje, zostaje adresem', async () => {
  const remote = createServer((req, res) => {
    // Sends 5000 bytes and never ends the response, so only a limit can finish that download.
    if (req.url === '/bez-konca') res.write(Buffer.alloc(5000));
    else res.writeHead(req.url === '/film' ? 200 : 404).end('film');
  });
  const at = `http://127.0.0.1:${await listenLocally(remote)}`;
  await save('Sieć', {
    slides: [{ type: 'video', src: `${at}/film` }, { src: `${at}/brak.png` }, { type: 'clock' }],
  });
  const [film, missing] = (await ask('config?name=Sieć')).slides as { src: string }[];
  expect(readFileSync(join(server.dataDir, film?.src ?? ''), 'utf8')).toBe('film');
  expect(missing?.src).toBe(`${at}/brak.png`);

  const folder = { path: join(server.dataDir, 'próba'), address: '/uploads/próba' };
  // The first set fails on size, since 5000 bytes exceed 1000. The second allows the size but
  // gives up after 50 ms of silence.
  for (const limits of [
    { bytes: 1000, silenceMs: 9000, totalMs: 9000 },
    { bytes: 9000, silenceMs: 50, totalMs: 9000 },
  ]) {
    expect(await downloadToPrezentacjaMedia(`${at}/bez-konca`, folder, 'video', limits)).toBe(
      `${at}/bez-konca`,
    );
  }
  // Neither failed attempt may leave its `.part` file behind.
  expect(readdirSync(folder.path)).toEqual([]);
  // The endless response still holds its connection open, which would keep the server from
  // closing.
  remote.closeAllConnections();
  remote.close();
});

test('uszkodzona prezentacja niczego nie zmienia', async () => {
  await load('zegar');
  // Broken JSON is written past the store, as saving through the API could not produce it.
  writeFileSync(join(server.dataDir, 'prezentacje', 'zla.json'), '{"slides": [');
  host.emit('prezentacja_load', { name: 'zla' });
  expect((await state()).config?.name).toBe('Zegar');
  expect((await ask('config?name=zla')).status).toBe(500);
  // Text in place of a slide list is refused before the write, so the next check still finds the
  // original single slide.
  expect((await save('Zegar', { slides: 'nic' })).status).toBe(500);
  expect((await ask('config?name=zegar')).slides).toHaveLength(1);
});

test('„dalej” liczy się od slajdu, do którego pokaz doszedł sam', async () => {
  await save('Zdjęcia', { slides: photos(5) });
  await load('Zdjęcia');
  host.emit('prezentacja_play');
  await next(host, 'prezentacja_playing');
  // The real clock is bound before the spy replaces it; otherwise the mock would call itself
  // without end.
  const now = performance.now.bind(performance);
  vi.spyOn(performance, 'now').mockImplementation(() => now() + 230_000);
  // After 230 seconds of 100-second slides, two have passed and the third has run for about 30
  // seconds. A precision of -4.1 allows roughly 6.3 seconds either way, so values from about 28.7
  // to 41.3 seconds pass.
  expect(await state()).toMatchObject({ index: 2, playing: true, elapsed: expect.closeTo(35_000, -4.1) });
  host.emit('prezentacja_next');
  expect(await next(host, 'prezentacja_slide')).toEqual({ index: 3, playing: true });

  // Shortening the show from five slides to two moves it from index 3 to the new last index, 1,
  // without stopping it. With looping off, „next” from there returns to slide 0 and stops.
  await save('Zdjęcia', { slides: photos(2), loop: false });
  expect(await state()).toMatchObject({ index: 1, playing: true });
  host.emit('prezentacja_next');
  expect(await next(host, 'prezentacja_slide')).toEqual({ index: 0, playing: false });
});

test('milkdrop zdejmuje zegar i zamienia „dalej” w zmianę motywu', async () => {
  // No wait is needed here: one socket delivers its messages in order, so the overlay is set
  // before the load.
  host.emit('prezentacja_overlay', { type: 'clock' });
  expect((await load('Milkdrop')).liveOverlay.type).toBe('none');
  host.emit('prezentacja_prev');
  expect(await next(host, 'prezentacja_winamp_mode')).toEqual({ delta: -1 });
  // The lowercase name does not match the loaded „Milkdrop”, so the patch is not applied; the
  // exact name below works.
  expect(await ask('patch-active', { name: 'milkdrop', patch: { logo: '/img/a.png' } })).toMatchObject({
    applied: false,
  });
  await ask('patch-active', { name: 'Milkdrop', patch: { logo: '/img/a.png' } });
  expect((await state()).config?.logo).toBe('/img/a.png');
});

test('nastrojone tło, zapisane jako preset, wraca po restarcie', async () => {
  // Nothing is loaded and the request names no kind, so there is no background to save.
  expect((await ask('save-viz-preset', { name: 'Tło' })).status).toBe(400);
  await load('Deruzede');
  host.emit('prezentacja_deruzede', { hueLow: 300 });
  // The condition skips events with other values and waits for the one that carries the new hue.
  await next(host, 'prezentacja_deruzede', ({ hueLow }) => hueLow === 300);
  expect(await ask('save-viz-preset', { name: 'Wesele aurora' })).toMatchObject({ name: 'Wesele_aurora' });
  await load('Wesele aurora');
  const last = join(server.dataDir, 'prezentacje-last.json');
  // Loading does not wait for this file to be written, so the test has to poll. It holds the name
  // as requested, not the file name with an underscore.
  await expect.poll(() => readFileSync(last, 'utf8')).toBe('{"name":"Wesele aurora"}');

  // The second server starts on the kept data. Assigning it to `server` also lets `afterEach`
  // close it.
  await server.close({ keepData: true });
  server = await startTestServer({ dataDir: server.dataDir });
  host = await server.host();
  expect(await state()).toMatchObject({
    config: { name: 'Wesele aurora' },
    playing: false,
    deruzede: { hueLow: 300, curtains: 48 },
  });
});

test('koniec programu pyta, gdy na telewizorze jest prezentacja, którą gospodarz sam pokazał', async () => {
  const party = async () => (await fetch(`${server.url}/api/party-status`)).json();
  await save('Wesele', { slides: photos(1) });
  // Saving alone does not count as showing; only the host's load below makes the party status turn
  // on.
  expect(await party()).toEqual({ on: false });
  await load('Wesele');
  expect(await party()).toEqual({ on: true });
});
