/*
 * Checks uploading, importing, listing, deleting and clean-up over real HTTP, comparing the
 * answers with what lies on disk. Before each test a temporary folder, its places and a server are
 * created, and the request helpers talk to whatever server `address` points at. A test can start a
 * second server over the same folder to imitate a restart. Each server opened through `listen` is
 * remembered in `servers` and closed after the test.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { createServer, request, type Server } from 'node:http';
import { join } from 'node:path';
import express from 'express';
import sharp from 'sharp';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '../../../../test/folder.ts';
import { listenLocally } from '../../../../test/http.ts';
import { promisedPng } from '../../../../test/png.ts';
import { createAdminKey } from '../access/admin-key.ts';
import { createOperatorRights } from '../access/operator.ts';
import { type Places, settlePlaces } from '../storage/places.ts';
import { cleanUpRoutes } from './clean-up-routes.ts';
import { uploadRoutes } from './upload-routes.ts';
import { createUploadStore } from './upload-store.ts';

// Testy nie zaśmiecają prawdziwego Kosza: bez niego serwer usuwa od razu.
vi.mock('trash', () => ({ default: () => Promise.reject(new Error('brak Kosza')) }));

let folder: string;
let places: Places;
let servers: Server[];
let address: string;
/**
 * One mock plays all four devSync functions, so "last called" means the latest call to any of
 * them. It outlives the single test, so it has to be cleared in afterEach.
 */
const mirrored = vi.fn();

beforeEach(async () => {
  for (const name of ['log', 'warn', 'error'] as const) vi.spyOn(console, name).mockReturnValue();
  folder = temporaryFolder();
  places = settlePlaces({
    TRAMVELA_APP_PATH: join(folder, 'program'),
    TRAMVELA_DATA_DIR: join(folder, 'dane'),
  });
  mkdirSync(places.uploadsDir, { recursive: true });
  servers = [];
  address = await startServer();
});
afterEach(() => {
  // Connections kept alive or left half-sent would hold a server open, so they are cut as well.
  for (const server of servers) server.close().closeAllConnections();
  vi.restoreAllMocks();
  mirrored.mockClear();
});

async function listen(app: Parameters<typeof createServer>[1]): Promise<string> {
  const server = createServer(app);
  // Registered before listening starts, so afterEach closes it even when listening fails.
  servers.push(server);
  return `http://127.0.0.1:${await listenLocally(server)}`;
}

function startServer() {
  const devSync = {
    devSyncWrite: mirrored,
    devSyncWriteData: mirrored,
    devSyncDelete: mirrored,
    devSyncRename: mirrored,
  };
  // Each start builds a new store with an empty map of running writes and a new stamp; only what
  // is on disk carries over.
  const uploads = createUploadStore({ places, devSync });
  const app = express().use(express.json());
  app.use(
    cleanUpRoutes(
      {
        places,
        // Nothing is live here, so live content protects no file from deletion.
        liveContent: () => [],
        rights: createOperatorRights(createAdminKey(places.dataDir)),
      },
      uploads,
    ),
    uploadRoutes({ places, devSync }, uploads),
  );
  return listen(app);
}

/**
 * The hash index lives in the same folder and is left out of the count. Subfolders such as `sfx`
 * are still listed.
 */
const stored = () => readdirSync(places.uploadsDir).filter((name) => name !== '.hash-index.json');

interface Answer {
  status: number;
  filepath?: string;
  thumbnailpath?: string;
  error?: string;
}

async function ask(path: string, options: RequestInit): Promise<Answer> {
  const response = await fetch(`${address}${path}`, options);
  // Status and body are merged into one object, so a single toEqual checks both.
  return { status: response.status, ...((await response.json()) as object) };
}

function upload(parts: Record<string, File>) {
  const body = new FormData();
  for (const [field, file] of Object.entries(parts)) body.append(field, file);
  // No content type is given on purpose: fetch sets it itself, together with the boundary of this
  // form.
  return ask('/upload', { method: 'POST', body });
}

const importUrl = (url: unknown) =>
  ask('/import-url', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ url }),
  });

/**
 * Content depends on width and format, not on the name. Equal settings give a duplicate under any
 * name, and another width gives a new file.
 */
async function picture(name: string, { width = 60, format = 'jpeg' as 'jpeg' | 'gif' } = {}) {
  const image = sharp({ create: { width, height: 40, channels: 3, background: '#c86428' } });
  return new File([new Uint8Array(await image.toFormat(format).toBuffer())], name, {
    type: `image/${format}`,
  });
}

test('to samo zdjęcie zapisuje się raz: wysłane naraz, po nowym starcie i po ręcznym usunięciu', async () => {
  const parts = { file: await picture('wesele.jpg'), thumbnail: await picture('thumb.webp', { width: 9 }) };
  // Four identical forms at once: whichever comes while the first is being written waits for it,
  // and a later one finds it in the index.
  const atOnce = await Promise.all([1, 2, 3, 4].map(() => upload(parts)));
  const [first] = atOnce;
  expect(first?.filepath).toMatch(/^\/uploads\/\d+-wesele\.webp$/);
  // With a main file `123-wesele.webp` the thumbnail is `123-wesele-thumb.webp`.
  expect(first?.thumbnailpath).toBe(first?.filepath?.replace('.webp', '-thumb.webp'));
  for (const answer of atOnce) expect(answer).toEqual(first);
  // Eight parts were sent, yet only one picture and one thumbnail remain.
  expect(stored()).toHaveLength(2);

  // The new server knows the picture only through the index saved on disk.
  address = await startServer();
  const otherThumbnail = await picture('thumb.webp', { width: 8 });
  // The other thumbnail has new bytes but is ignored, because the known picture already has one.
  expect(await upload({ file: parts.file, thumbnail: otherThumbnail })).toEqual(first);
  expect(stored()).toHaveLength(2);

  // The index still holds this digest after the file is removed by hand, so the next upload must
  // notice the missing file and write it anew.
  rmSync(join(places.dataDir, first?.filepath ?? ''));
  const again = await upload({ file: parts.file });
  expect(again.filepath).not.toBe(first?.filepath);
  expect(existsSync(join(places.dataDir, again.filepath ?? ''))).toBe(true);
});

test('różne pliki o tej samej nazwie w jednej milisekundzie nie zastępują się', async () => {
  // With the clock frozen newName has to count on by itself: the stamps end in 000, 001 and 002.
  vi.spyOn(Date, 'now').mockReturnValue(1_700_000_000_000);
  const song = (text: string) => new File([text], 'tło.mp3', { type: 'audio/mpeg' });
  const answers = await Promise.all(['a', 'b', 'c'].map((text) => upload({ file: song(text) })));
  const texts = answers.map(({ filepath }) => readFileSync(join(places.dataDir, filepath ?? ''), 'utf8'));
  expect(texts).toEqual(['a', 'b', 'c']);
});

test('nazwa mówi, co naprawdę jest w pliku, a GIF i dźwięk zostają nietknięte', async () => {
  const gif = await picture('Kot.GIF', { format: 'gif' });
  // Characters outside the plain set become underscores, so `Żółw 1 (kopia)` gives
  // `___w_1__kopia_`, and the folders in `../../gong.mp3` are dropped. Width 61 keeps the second
  // picture from being a duplicate of the first. Text posing as a JPEG cannot be converted, so it
  // keeps its name.
  const cases: [File, RegExp][] = [
    [await picture('Żółw 1 (kopia).png'), /^\d+-___w_1__kopia_\.webp$/],
    [await picture('bez-rozszerzenia', { width: 61 }), /^\d+-bez-rozszerzenia$/],
    [gif, /^\d+-Kot\.GIF$/],
    [new File(['dźwięk'], '../../gong.mp3', { type: 'audio/mpeg' }), /^\d+-gong\.mp3$/],
    [new File(['tekst'], 'udaje.jpg', { type: 'image/jpeg' }), /^\d+-udaje\.jpg$/],
  ];
  // One at a time, because the check below looks at the latest mirror call.
  for (const [file, name] of cases) {
    const { filepath = '' } = await upload({ file });
    expect(filepath.replace('/uploads/', '')).toMatch(name);
    expect(mirrored).toHaveBeenLastCalledWith(`public${filepath}`, join(places.dataDir, filepath));
    if (file === gif) {
      expect(readFileSync(join(places.dataDir, filepath))).toEqual(Buffer.from(await gif.arrayBuffer()));
    }
  }
  // With no main file to follow, the name is built from `thumb.webp`, and the answer has no
  // `filepath`.
  const alone = await upload({ thumbnail: await picture('thumb.webp', { width: 7 }) });
  expect(alone).toEqual({
    status: 200,
    thumbnailpath: expect.stringMatching(/^\/uploads\/\d+-thumb\.webp$/),
  });
});

test('odmowa mówi, co jest nie tak, i niczego nie zostawia na dysku', async () => {
  for (const bomb of [promisedPng(20_000, 8), promisedPng(12_000, 16)]) {
    expect(await upload({ file: new File([bomb], 'bomba.png', { type: 'image/png' }) })).toEqual({
      status: 413,
      error: 'Obrazek ma za dużo pikseli. Zmniejsz go i wgraj jeszcze raz.',
    });
  }
  // Only `file` and `thumbnail` are taken from the form, so a part called `inne` leaves the reply
  // empty.
  expect(await upload({ inne: new File(['x'], 'x.mp3') })).toEqual({ status: 400, error: 'Brak plików' });
  expect(await ask('/upload', { method: 'POST', body: 'nie formularz' })).toEqual({
    status: 500,
    error: 'Błąd podczas zapisywania pliku',
  });
  // 600 MB is over the 512 MB limit. The header alone decides, since sendPart really sends only
  // about 200 kB.
  expect(await sendPart({ 'content-length': 600 * 1024 ** 2 })).toBe(413);
  expect(stored()).toEqual([]);

  // A plain file now stands where the folder was, so nothing can be written beneath it.
  rmSync(places.uploadsDir, { recursive: true });
  writeFileSync(places.uploadsDir, 'tu nie da się nic zapisać');
  expect(await upload({ file: await picture('a.jpg') })).toEqual({
    status: 500,
    error: 'Błąd podczas zapisywania pliku',
  });
});

test('przerwane wysyłanie niczego nie zapisuje i nie przeszkadza następnym', async () => {
  // Three times 500 MB exceeds the 1024 MB budget, so they cannot all hold their share at once. If
  // a broken upload kept its share, the small one below could wait forever.
  await Promise.all([1, 2, 3].map(() => sendPart({ 'content-length': 500 * 1024 ** 2 }, true)));
  const { status } = await upload({ file: await picture('po-przerwie.jpg') });
  expect(status).toBe(200);
  expect(stored()).toHaveLength(1);
});

/** Zaczyna wysyłać formularz; z `cut` zrywa połączenie w środku pliku, bez niego czeka na odpowiedź. */
function sendPart(headers: Record<string, number>, cut = false): Promise<number | undefined> {
  return new Promise((done) => {
    const type = 'multipart/form-data; boundary=x';
    const sending = request(`${address}/upload`, {
      method: 'POST',
      headers: { 'content-type': type, ...headers },
    });
    // The body is never finished, so after the answer the request must be cut by hand. An error
    // that follows changes nothing, as the promise has already settled.
    sending.on('response', ({ statusCode }) => {
      done(statusCode);
      sending.destroy();
    });
    sending.on('error', () => done(undefined));
    // There is no closing boundary, so the server still expects more of the file.
    const start = '--x\r\nContent-Disposition: form-data; name="file"; filename="film.mp4"\r\n\r\n';
    // The 50 ms pause after the write gives the server time to start reading before the connection
    // breaks.
    sending.write(start + 'x'.repeat(200_000), () => cut && setTimeout(() => sending.destroy(), 50));
  });
}

test('import z adresu zapisuje plik, ale nie ufa odpowiedzi', async () => {
  const photo = Buffer.from(await (await picture('')).arrayBuffer());
  const remote = await listen((req, res) => {
    // This address has no extension, so only the content type marks it as a picture.
    if (req.url === '/zdjecie') res.setHeader('content-type', 'image/jpeg').end(photo);
    else if (req.url === '/gong.mp3') res.end('dźwięk');
    else if (req.url === '/przeniesione') res.writeHead(301, { location: '/gong.mp3' }).end();
    else if (req.url === '/ogromny') res.writeHead(200, { 'content-length': 1e12 }).write('x');
    else if (req.url === '/urwany.jpg') {
      // Promises 1000 bytes and breaks off after one, which must count as a failure and not as a
      // short file.
      res.writeHead(200, { 'content-length': 1000 }).write('x', () => res.destroy());
    }
  });
  const { filepath } = await importUrl(`${remote}/zdjecie`);
  expect(filepath).toMatch(/^\/uploads\/\d+-imported\.webp$/);
  // Imports and uploads share one index, so the same photo sent by form gets the path of the
  // imported one.
  expect(await upload({ file: await picture('to-samo.jpg') })).toMatchObject({ filepath });
  const sound = await importUrl(`${remote}/gong.mp3`);
  expect(sound.filepath).toMatch(/^\/uploads\/\d+-imported\.jpg$/);
  expect(readFileSync(join(places.dataDir, sound.filepath ?? ''), 'utf8')).toBe('dźwięk');

  // Each row is an address, the status and the message. JSON drops `undefined`, so the first
  // request sends an empty object.
  const refused: [unknown, number, string][] = [
    [undefined, 400, 'Brak URL'],
    [`${remote}/przeniesione`, 500, 'Nie udało się pobrać pliku'],
    [`${remote}/ogromny`, 500, 'Plik jest większy niż 100 MB.'],
    [`${remote}/urwany.jpg`, 500, 'Serwer przerwał połączenie'],
    ['file:///etc/passwd', 500, 'To nie jest adres http:// ani https://'],
    ['http://127.0.0.1:1/x.jpg', 500, 'Serwer pod tym adresem nie odpowiada'],
  ];
  for (const [url, status, error] of refused) expect(await importUrl(url)).toEqual({ status, error });
  // The photo and the sound; none of the refused addresses left a file.
  expect(stored()).toHaveLength(2);
});

test('usunięcie jednego pliku oszczędza to, co jest w użyciu, i to, co nie jest plikiem biblioteki', async () => {
  for (const name of ['kot.webp', 'kot-thumb.webp', 'pies.webp', 'pies-thumb.webp']) {
    writeFileSync(join(places.uploadsDir, name), '');
  }
  mkdirSync(join(places.uploadsDir, 'sfx'));
  const { filepath = '' } = await upload({ file: new File(['dźwięk'], 'a.mp3') });
  mkdirSync(places.quizzesDir);
  // The quiz uses the `pies` picture but only the thumbnail of `kot`. So `pies.webp` must stay,
  // while `kot.webp` may go without its thumbnail.
  writeFileSync(join(places.quizzesDir, 'a.json'), '["/uploads/pies.webp", "/uploads/kot-thumb.webp"]');

  // Encoding keeps slashes inside one path segment, so the route gets the whole name, `../`
  // included.
  const remove = (name: string) => ask(`/api/upload/${encodeURIComponent(name)}`, { method: 'DELETE' });
  const gone = { status: 200, deleted: true, trashed: true };
  expect(await remove('pies.webp')).toMatchObject({ deleted: false, reason: 'in_use', usedBy: 'quiz' });
  expect(await remove('kot.webp')).toEqual({ ...gone, filename: 'kot.webp', thumbDeleted: false });
  expect(await remove(filepath.slice('/uploads/'.length))).toMatchObject({ ...gone, thumbDeleted: true });
  // A file already deleted, a folder and the index itself all count as not found.
  for (const name of ['kot.webp', 'sfx', '.hash-index.json']) {
    expect(await remove(name)).toEqual({ status: 200, deleted: false, reason: 'not_found' });
  }
  for (const name of ['../admin-key.json', 'sfx/gong.mp3', 'sfx\\gong.mp3']) {
    expect(await remove(name)).toEqual({ status: 400, error: 'Nieprawidłowa nazwa pliku' });
  }
  expect(stored().sort()).toEqual(['kot-thumb.webp', 'pies-thumb.webp', 'pies.webp', 'sfx']);
  // Only the uploaded sound was ever in the index, and deleting it must take its entry away too.
  expect(JSON.parse(readFileSync(join(places.uploadsDir, '.hash-index.json'), 'utf8'))).toEqual({});
});

test('sprzątanie usuwa osierocone pliki, także z podfolderów, ale nie wgrane dzisiaj', async () => {
  mkdirSync(join(places.uploadsDir, 'sfx'));
  for (const name of ['sfx/gong.mp3', 'sfx/podjum.mp3', 'stary.webp', 'do niezapisanego quizu.webp']) {
    const file = join(places.uploadsDir, name);
    writeFileSync(file, 'abc');
    // Dated to 1970, these files count as old; the one whose name starts with `do ` keeps the
    // present time and is spared.
    if (!name.startsWith('do ')) utimesSync(file, 0, 0);
  }
  const builtIn = join(places.publicDir, 'uploads', 'sfx');
  mkdirSync(builtIn, { recursive: true });
  // The same file among the built-in ones keeps `sfx/podjum.mp3` from being an orphan.
  writeFileSync(join(builtIn, 'podjum.mp3'), 'abc');
  const orphans = ['sfx/gong.mp3', 'stary.webp'];
  const list = () => ask('/api/uploads/orphans', {}) as Promise<Answer & { orphans: string[] }>;
  const found = await list();
  // Two orphans of three bytes each make 6.
  expect(found).toMatchObject({ count: 2, totalSize: 6 });
  expect(found.orphans.sort()).toEqual(orphans);
  const swept = await ask('/api/uploads/orphans', { method: 'DELETE' });
  expect(swept).toMatchObject({ deleted: 2, errors: 0, trashed: true });
  expect(await list()).toMatchObject({ orphans: [], count: 0 });
  expect(stored().sort()).toEqual(['do niezapisanego quizu.webp', 'sfx']);
  expect(readdirSync(join(places.uploadsDir, 'sfx'))).toEqual(['podjum.mp3']);
});

test('lista obrazków pokazuje wbudowane i wgrane, od najnowszych, bez miniatur', async () => {
  expect(await ask('/api/uploads-list', {})).toEqual({ status: 200, files: [] });
  const builtIn = join(places.publicDir, 'uploads');
  mkdirSync(builtIn, { recursive: true });
  for (const name of ['1-a.JPG', '2-b.Jpg', '3-c-thumb.webp', '4-d.png'])
    writeFileSync(join(builtIn, name), '');
  mkdirSync(places.uploadsDir, { recursive: true });
  for (const name of ['4-d.png', '5-e.webp', '5-e-thumb.webp'])
    writeFileSync(join(places.uploadsDir, name), '');
  // `4-d.png` lies in both folders but is listed once, and the thumbnails of both folders are left
  // out.
  expect(await ask('/api/uploads-list', {})).toEqual({
    status: 200,
    files: ['5-e.webp', '4-d.png', '1-a.JPG'],
  });
});
