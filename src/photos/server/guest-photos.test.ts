/*
 * Exercises the guest gallery mostly through a real test server: uploads, restarts, blocking,
 * clearing, the relay and the ZIP download. The openParty helper starts a party on a data folder,
 * and the tests then compare what the HTTP replies say with what lies on disk. Some tests replace
 * the values of PACE and DISK to reach timeouts and full disks quickly, and two drive
 * createArrivals directly with a stub store. Work that continues after a reply is awaited with
 * expect.poll rather than fixed pauses.
 */
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { request } from 'node:http';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { json } from 'node:stream/consumers';
import { unzipSync } from 'fflate';
import sharp from 'sharp';
import { expect, onTestFinished, test, vi } from 'vitest';
import { temporaryFolder } from '../../../test/folder.ts';
import { AS_GUEST, openParty, type Party, photo, tokenOf } from '../../../test/photos.ts';
import { promisedPng } from '../../../test/png.ts';
import { caughtUp } from '../../../test/quiz-party.ts';
import { startRelay } from '../../../test/relay.ts';
import { GUEST_HOST, next, startTestServer } from '../../../test/server.ts';
import { createPictures } from '../../core/server/media/pictures.ts';
import { writeJsonSync } from '../../core/server/storage/json-file.ts';
import { type GuestPhotoSlide, MAX_GALLERY_BYTES } from '../common/gallery.ts';
import { createArrivals, DISK } from './gallery/arrivals.ts';
import { makeGuestJpeg } from './gallery/guest-jpeg.ts';
import type { GalleryStore } from './gallery/store.ts';
import { PACE } from './gallery/upload.ts';

/**
 * The 12 readable bytes carry the ftyp marker of a film at offset 4, and 5000 random bytes follow,
 * so the whole is 5012 bytes. It is not playable, which is enough for these tests.
 */
const FILM = Buffer.concat([Buffer.from('....ftypqt  '), randomBytes(5000)]);
const UNREADABLE = 'Nieobsługiwany format — wyślij zdjęcie lub krótki film';

const slidesOf = async (party: Party): Promise<GuestPhotoSlide[]> =>
  (await party.get('guest-photos/status')).slides;
const namesOf = async (party: Party) => (await slidesOf(party)).map(({ originalName }) => originalName);
/**
 * Connection: close asks the server not to keep the socket open after the reply, so these
 * downloads leave no idle connection behind before a restart.
 */
const bytesAt = async (party: Party, path = '') =>
  Buffer.from(
    await (await fetch(party.server.url + path, { headers: { Connection: 'close' } })).arrayBuffer(),
  );
const folderOf = (party: Party) => join(party.dataDir, 'guest-photos');

// One upload is followed through three stages: a normal restart, a restart with a broken list, and
// a media file missing from disk. The unreadable nic.jpg is refused by name while the other two
// files of the same batch are stored.
test('zdjęcia i film przeżywają restart, a nawet utratę spisu, i wychodzą w ZIP-ie', async () => {
  const party = await openParty();
  const files = [
    ['żółw.jpg', await photo(1000, 800, 6)],
    ['nic.jpg', randomBytes(99)],
    ['taniec.mov', FILM],
  ] as const;
  expect(await party.upload(1, files)).toEqual({
    status: 200,
    ok: true,
    uploaded: 2,
    total: 2,
    refused: [{ name: 'nic.jpg', error: UNREADABLE }],
  });
  await party.restart();
  const [picture, film] = await slidesOf(party);
  expect([picture?.originalName, film?.kind]).toEqual(['żółw.jpg', 'video']);
  // The picture made with 1000 and 800 comes back as 800 by 1000, so the sides are swapped. The
  // thumbnail keeps that shape: 800 and 1000 times 0.48 give 384 and 480.
  expect(await sharp(await bytesAt(party, picture?.src)).metadata()).toMatchObject({
    width: 800,
    height: 1000,
  });
  expect(await sharp(await bytesAt(party, picture?.thumb)).metadata()).toMatchObject({
    width: 384,
    height: 480,
  });
  const meta = join(folderOf(party), 'meta.json');
  expect(statSync(meta).mode & 0o777).toBe(0o600);

  // The list is cut off in the middle of its JSON, so the store has to rebuild the slides from the
  // files in the folder. The damaged list must survive under another name, and the ZIP must still
  // hold both files in the order they were added.
  await party.restart(() => writeFileSync(meta, '{"slides": ['));
  expect(readdirSync(folderOf(party)).join()).toContain('meta.json.uszkodzony');
  const zip = unzipSync(await bytesAt(party, '/api/guest-photos/zip'));
  expect(Object.keys(zip)).toEqual(['001.jpg', '002.mov']);
  expect(FILM.equals(zip['002.mov'] ?? Buffer.of())).toBe(true);

  // With the picture gone from disk the film moves up from 002 to 001, because the archive numbers
  // just the files it could open.
  rmSync(join(folderOf(party), picture?.fileName ?? ''));
  expect(Object.keys(unzipSync(await bytesAt(party, '/api/guest-photos/zip')))).toEqual(['001.mov']);
});

// Separates two kinds of file that look alike after a crash: one the list had no time to record,
// which must return, and one the host removed, which must not.
test('po awarii wraca plik, którego spis nie zdążył zapisać, a usunięty przez gospodarza nie wraca', async () => {
  const party = await openParty();
  const meta = join(folderOf(party), 'meta.json');
  await party.upload(1, [['niegrzeczny.mp4', FILM]]);
  const [rude] = await slidesOf(party);
  const rudePath = join(folderOf(party), rude?.fileName ?? '');
  // Folder w miejscu pliku: kasowanie się nie uda.
  rmSync(rudePath);
  // The media file is replaced by a folder of the same name, so the removal leaves something on
  // disk and the name has to stay among the removed files in the list.
  mkdirSync(rudePath);
  await party.post('guest-photos/remove', { ids: [rude?.id] });
  // This copy is taken after the removal but before the second upload. It therefore remembers the
  // unwanted file as removed and knows nothing of the dance film.
  const oldList = readFileSync(meta);
  await party.upload(2, [['taniec.mp4', FILM]]);
  const [dance] = await slidesOf(party);

  // The old list is put back as if the later save had been lost, and the folder becomes an
  // ordinary film file again, so that this time the deletion can succeed.
  await party.restart(() => {
    writeFileSync(meta, oldList);
    rmSync(rudePath, { recursive: true });
    writeFileSync(rudePath, FILM);
  });
  expect(await slidesOf(party)).toMatchObject([{ id: dance?.id, kind: 'video' }]);
  // Polled because the deletion may still be under way when the first status reply arrives.
  await expect.poll(() => existsSync(rudePath)).toBe(false);
});

// Guards the rule that the incoming folder is emptied only once the port is held. A store that did
// so on opening would take away the half-received film.
test('program włączony drugi raz nie psuje wysyłki, która płynie do pierwszego', async () => {
  const party = await openParty();
  const headers = { 'Content-Type': 'multipart/form-data; boundary=x' };
  const upload = request(`${party.server.url}/api/guest-photos/upload`, { method: 'POST', headers });
  upload.write(
    `--x\r\nContent-Disposition: form-data; name="photos"; filename="a.mp4"\r\n\r\n${'a'.repeat(1e5)}`,
  );
  // The recursive listing has two entries once streaming has begun: the sender's temporary folder
  // and the file inside it. Going on earlier would test nothing, as there would be no upload to
  // disturb.
  await expect
    .poll(() => readdirSync(join(folderOf(party), 'w-drodze'), { recursive: true }))
    .toHaveLength(2);
  // The second program gets the same data folder and the same port, so it must fail to start. The
  // first upload is then finished and has to be accepted in full.
  await expect(startTestServer({ dataDir: party.dataDir, port: party.server.port })).rejects.toThrow();
  const [reply] = await once(upload.end('\r\n--x--\r\n'), 'response');
  expect(await json(reply)).toMatchObject({ uploaded: 1 });
});

// All the refused batches come from guest 1 and go first. That the same guest can still add 20
// films afterwards shows that none of them used up the quota.
test('złe pliki dostają swoje zdania i nie zużywają limitu', async () => {
  const party = await openParty();
  const films = (count: number) => Array.from({ length: count }, () => ['a.mp4', FILM] as const);
  // Each group draws the previous one ten times, so g1 shows g0 10 times, g2 shows it 100 times
  // and g9 a billion times. A small file thus asks for endless drawing and must be refused rather
  // than rendered.
  const nested = Array.from(
    { length: 9 },
    (_, depth) => `<g id="g${depth + 1}">${`<use href="#g${depth}"/>`.repeat(10)}</g>`,
  );
  const endless = Buffer.from(
    `<svg xmlns="http://www.w3.org/2000/svg" width="4000" height="4000"><filter id="f"><feGaussianBlur stdDeviation="500"/></filter>
      <rect id="g0" width="4000" height="4000" filter="url(#f)"/>${nested.join('')}</svg>`,
  );
  // The first three cases end before any file reaches ingest and answer 400. The other five are
  // refused one by one in ingest, so the request itself succeeds with 200 and the reason stands in
  // the body.
  for (const [files, status, error] of [
    [[], 400, 'Wybierz zdjęcia lub filmy'],
    [[['a.pdf', FILM]], 400, 'Tylko zdjęcia albo filmy'],
    [films(21), 400, 'Za dużo plików naraz — max 20 zdjęć lub filmów'],
    [[['a.jpg', Buffer.from('x')]], 200, 'Pusty plik'],
    [[['a.heic', Buffer.from('....ftypheic'.repeat(9))]], 200, UNREADABLE],
    [[['foto.jpg', endless]], 200, UNREADABLE],
    [[['bomba.png', promisedPng(12_000, 16)]], 200, 'Zdjęcie ma za dużo pikseli. Wyślij mniejsze.'],
    [[['a.jpg', Buffer.alloc(15 * 2 ** 20)]], 200, 'Zdjęcie za duże (max 14 MB)'],
  ] as const) {
    expect(await party.upload(1, files)).toMatchObject({ status, ok: false, error });
  }
  expect(await party.upload(1, films(20))).toMatchObject({ uploaded: 20 });
  // The doubled film has a different hash from the 20 stored ones. A plain FILM would be
  // recognised as a repeat, ask the quota for nothing and be accepted.
  expect(await party.upload(1, [['b.mp4', Buffer.concat([FILM, FILM])]])).toMatchObject({ status: 429 });
});

// Eleven photos sent twice make 22, more than the 20 one phone may add, so counting the repeats
// would end in a refusal. Each photo has its own width, 300 to 310, which keeps the eleven hashes
// apart.
test('zdjęcia wysłane drugi raz, bo zginęła odpowiedź, nie dublują się ani nie zużywają limitu', async () => {
  const party = await openParty();
  const files = await Promise.all(
    Array.from({ length: 11 }, async (_, each) => [`${each}.jpg`, await photo(300 + each, 200)] as const),
  );
  const again = () => party.upload(1, files);
  // The first two batches run at the same time and the third starts after both. All three must
  // report 11 uploaded and 11 in total, so a repeat is confirmed to the guest as a success.
  const replies = [...(await Promise.all([again(), again()])), await again()];
  expect(replies.map(({ uploaded, total }) => [uploaded, total])).toEqual(Array(3).fill([11, 11]));
});

test('wysyłka zerwana w połowie nie zostawia niczego', async () => {
  const party = await openParty();
  // The header promises 10 million bytes and about 100 thousand are sent, so the server is still
  // waiting for the rest when the connection is destroyed.
  const headers = { 'Content-Type': 'multipart/form-data; boundary=x', 'Content-Length': 1e7 };
  const upload = request(`${party.server.url}/api/guest-photos/upload`, { method: 'POST', headers });
  upload.on('error', () => {});
  upload.write(
    `--x\r\nContent-Disposition: form-data; name="photos"; filename="a.mp4"\r\n\r\n${'a'.repeat(1e5)}`,
  );
  const waiting = () => readdirSync(join(folderOf(party), 'w-drodze'), { recursive: true });
  await expect.poll(waiting).toHaveLength(2);
  upload.destroy();
  // Both the file and its folder must disappear, and no slide may come of the part that did
  // arrive.
  await expect.poll(waiting).toEqual([]);
  expect(await slidesOf(party)).toEqual([]);
});

/** Film wysłany bajt po bajcie z własnego adresu: `127.0.0.0/8` udaje telefony z sali. */
function sendFilm(party: Party, guest: number, localAddress: string, film: Buffer, ends = true) {
  const headers = { 'Content-Type': 'multipart/form-data; boundary=x', Host: GUEST_HOST };
  const address = `${party.server.url}/api/guest-photos/upload`;
  const upload = request(address, { method: 'POST', headers, localAddress });
  // A request left open on purpose would outlive its test, so it is destroyed at the end; the
  // empty listener keeps the resulting error from failing the run.
  onTestFinished(() => void upload.on('error', () => {}).destroy());
  const part = (field: string) => `--x\r\nContent-Disposition: form-data; name="${field}"`;
  upload.write(`${part('guestToken')}\r\n\r\n${tokenOf(guest)}\r\n`);
  upload.write(`${part('photos')}; filename="a.mp4"\r\n\r\n`);
  upload.write(film);
  if (ends) upload.end('\r\n--x--\r\n');
  return once(upload, 'response').then(async ([reply]) => {
    const { error } = (await json(reply)) as { error?: string };
    return [reply.statusCode, error];
  });
}
const megabytes = (count: number) => Buffer.alloc(count * 2 ** 20);
const FULL = 'Galeria jest pełna. Poproś DJ-a o miejsce albo wyślij mniej zdjęć.';

// Checks that space is claimed while bytes stream in, since this upload has no end at which it
// could be measured.
test('wysyłka bez końca liczy się do galerii i do dysku, zanim dojdzie', async () => {
  const dataDir = temporaryFolder();
  // The list claims all but 3 MiB of the gallery, although the file on disk has 5012 bytes; the
  // store keeps a positive saved size as it is. Five MiB therefore do not fit, while one small
  // film does.
  const slide = { id: 'a'.repeat(24), fileName: 'a.mp4', bytes: MAX_GALLERY_BYTES - 3 * 2 ** 20 };
  writeJsonSync(join(dataDir, 'guest-photos', 'meta.json'), { demoSeeded: true, slides: [slide] });
  writeFileSync(join(dataDir, 'guest-photos', 'a.mp4'), FILM);
  const party = await openParty({ dataDir });
  expect(await sendFilm(party, 1, '127.0.0.2', megabytes(5), false)).toEqual([507, FULL]);
  await expect.poll(() => readdirSync(join(folderOf(party), 'w-drodze'))).toEqual([]);
  // Success here also shows that the refused upload gave back the space it had claimed.
  expect(await party.upload(1, [['a.mp4', FILM]])).toMatchObject({ ok: true });

  // With an infinite reserve no disk has enough free space, so even a small film is refused, this
  // time with the message about the laptop.
  vi.spyOn(DISK, 'reserve', 'get').mockReturnValue(Number.POSITIVE_INFINITY);
  onTestFinished(() => void vi.restoreAllMocks());
  expect(await party.upload(1, [['a.mp4', FILM]])).toMatchObject({
    status: 507,
    error: expect.stringContaining('Laptop nie ma gdzie'),
  });
});

// Two uploads that stop halfway take both places of guest 1. The third is refused, guest 2 is not
// affected, and guest 1 gets in again once the silent uploads time out.
test('jeden telefon wysyła najwyżej dwie paczki naraz, a ta, która stanęła, zwalnia miejsce', async () => {
  // Shortened from 45 seconds, but long enough for the refusal to be checked before the two
  // stalled uploads are dropped.
  vi.spyOn(PACE, 'stillMs', 'get').mockReturnValue(5000);
  onTestFinished(() => void vi.restoreAllMocks());
  const party = await openParty();
  for (let time = 0; time < 2; time++)
    void sendFilm(party, 1, '127.0.0.2', megabytes(1), false).catch(() => {});
  // Four entries mean two temporary folders with one file in each, so both uploads are known to be
  // under way.
  await expect
    .poll(() => readdirSync(join(folderOf(party), 'w-drodze'), { recursive: true }))
    .toHaveLength(4);
  expect(await party.upload(1, [['a.mp4', FILM]])).toMatchObject({
    status: 429,
    error: expect.stringContaining('Poczekaj'),
  });
  expect(await party.upload(2, [['a.mp4', FILM]])).toMatchObject({ ok: true });
  await expect.poll(() => party.upload(1, [['a.mp4', FILM]])).toMatchObject({ ok: true });
});

// A pause of 1 ms makes the server write spaces while it processes the picture. The pattern
// demands at least one space before the JSON, and a body that begins like a successful reply.
test('laptop, który jeszcze zapisuje zdjęcia, daje stronie znaki życia', async () => {
  vi.spyOn(PACE, 'breathMs', 'get').mockReturnValue(1);
  onTestFinished(() => void vi.restoreAllMocks());
  const { server } = await openParty();
  const body = new FormData();
  body.append('photos', new Blob([Buffer.from(await photo(2000, 1500))]), 'a.jpg');
  const reply = await fetch(`${server.url}/api/guest-photos/upload`, { method: 'POST', body });
  expect(await reply.text()).toMatch(/^ +{"ok":true/);
});

// Drives the byte limits without real data: a stub store, a mocked free-space reading and chunks
// that have a length but no content. The new guest tokens must not help one address, while another
// address and the empty one have room of their own.
test('zmyślone telefony z jednego adresu nie zapełnią galerii, a tunel i inne adresy mają swoje', async () => {
  const folder = temporaryFolder();
  const store = { folder, usedBytes: () => 0, isBlocked: () => false } as unknown as GalleryStore;
  const begin = createArrivals(store);
  let freeMebibytes = 20_000;
  // Every reading returns 1 MiB less than the one before, as on a disk that is filling up.
  vi.spyOn(DISK, 'free').mockImplementation(async () => 2 ** 20 * freeMebibytes--);
  onTestFinished(() => void vi.restoreAllMocks());
  // Streams one chunk of the given size and then reports how much was kept. The last argument lets
  // a sender deliver far more than ends up in the gallery.
  async function pour(guest: number, address: string, mebibytes: number, kept = mebibytes) {
    const arriving = begin({ guestId: tokenOf(guest), phone: tokenOf(guest), address });
    const chunk = { length: mebibytes * 2 ** 20 } as Uint8Array;
    try {
      for await (const _ of arriving.metered(Readable.from([chunk])));
    } finally {
      arriving.settle([kept * 2 ** 20]);
    }
  }
  // This sender streams 2000 MiB but keeps 1, so just that 1 should weigh on the address. The next
  // 4000 still fit, and a further 200 do not.
  await pour(1, '10.0.0.5', 2000, 1);
  await pour(2, '10.0.0.5', 4000);
  await expect(pour(3, '10.0.0.5', 200)).rejects.toThrow('Z tej sieci');
  await pour(3, '10.0.0.6', 200);
  await pour(4, '', 5000);

  // Free space now starts 100 MiB above the reserve, where the share of one address is much
  // smaller: 45 MiB pass, 15 more from the same address are refused, and 20 from another address
  // pass.
  freeMebibytes = DISK.reserve / 2 ** 20 + 100;
  await pour(5, '10.0.0.7', 45);
  await expect(pour(5, '10.0.0.7', 15)).rejects.toThrow('Z tej sieci');
  await pour(6, '10.0.0.8', 20);
});

// The promises stay pending, so each turn that begins is held for good. Of six senders five begin:
// one of the two from skrypt, the neighbour, and all three with an empty address, which do not
// queue behind one another.
test('śmieci od zmyślonych telefonów czekają za sobą, a nie przed zdjęciami sąsiadów', async () => {
  const store = { isBlocked: () => false } as unknown as GalleryStore;
  const begin = createArrivals(store);
  const begun: string[] = [];
  for (const [number, address] of ['skrypt', 'skrypt', 'sąsiad', '', '', ''].entries()) {
    const phone = tokenOf(number);
    void begin({ guestId: phone, phone, address }).inTurn(() => {
      begun.push(address);
      return new Promise(() => {});
    });
  }
  await expect.poll(() => begun.sort()).toEqual(['', '', '', 'skrypt', 'sąsiad']);
});

// Three tokens share one address and a fourth guest has another. Blocking the first sender removes
// one of four films and reports the remaining two photos from two phones at that address; blocking
// the address removes those as well and leaves one.
test('gospodarz blokuje cały adres, z którego przyszły śmieci od zmyślonych telefonów', async () => {
  const party = await openParty();
  for (const [guest, address] of [
    [1, '127.0.0.2'],
    [2, '127.0.0.2'],
    [3, '127.0.0.2'],
    [4, '127.0.0.3'],
  ] as const)
    expect(await sendFilm(party, guest, address, FILM)).toEqual([200, undefined]);
  const [junk] = await slidesOf(party);
  const { neighbours, total } = await party.post('guest-photos/block-sender', { id: junk?.id });
  expect([neighbours.photos, neighbours.phones, total]).toEqual([2, 2, 3]);
  expect(await party.post('guest-photos/block-address', { id: neighbours.id })).toMatchObject({ total: 1 });
  // Guest 5 has not been seen before, so this refusal can come only from the blocked address.
  // Guest 4, at the other address, is still accepted.
  expect(await sendFilm(party, 5, '127.0.0.2', FILM)).toEqual([
    403,
    'Ten telefon nie może już dodawać zdjęć.',
  ]);
  expect(await sendFilm(party, 4, '127.0.0.3', FILM)).toEqual([200, undefined]);
});

// Follows what a guest can see and then how a paired phone gets in. The guest's state must not
// contain the sender's token, and the status reply gives a total of 1 with no slides.
test('gość nie dostaje tokenów, ciasteczka ani ZIP-a; sparowany telefon ma ZIP zwykłym linkiem', async () => {
  const party = await openParty();
  const { url } = party.server;
  await party.upload(1, [['a.mp4', FILM]]);
  const state = await next((await party.server.guest()).emit('guest_photos_join'), 'guest_photos_state');
  expect(state.slides).toHaveLength(1);
  expect(JSON.stringify(state)).not.toContain(tokenOf(1));
  expect(await party.get('guest-photos/status', AS_GUEST)).toMatchObject({ slides: [], total: 1 });
  expect((await fetch(`${url}/admin-pwa.html`, { headers: AS_GUEST })).headers.get('set-cookie')).toBeNull();
  expect(await party.get('guest-photos/zip', AS_GUEST)).toMatchObject({ status: 403 });
  expect((await fetch(`${url}/guest-photos-download.html`)).status).toBe(404);

  await fetch(`${url}/api/guest-photos/status`, { headers: { ...AS_GUEST, 'X-Tramvela-Admin-Key': 'zly' } });
  const { key } = JSON.parse(readFileSync(join(party.dataDir, 'admin-key.json'), 'utf8'));
  const status = await fetch(`${url}/api/guest-photos/status`, {
    headers: { ...AS_GUEST, 'X-Tramvela-Admin-Key': key },
  });
  // Only the name=value part of the header is sent back, as a browser would do. The ZIP request
  // that follows carries no key, so the cookie alone must open it.
  const Cookie = status.headers.get('set-cookie')?.split(';')[0] ?? '';
  expect((await fetch(`${url}/api/guest-photos/zip`, { headers: { ...AS_GUEST, Cookie } })).status).toBe(200);
});

// A hundred requests bring one list at once and one more later, so the requests in between are
// merged and the last of them still gets an answer.
test('kto prosi o listę zdjęć bez końca, dostaje ją najwyżej raz na sekundę', async () => {
  const party = await openParty();
  const screen = await party.server.guest();
  let lists = 0;
  screen.on('guest_photos_state', () => lists++);
  for (let time = 0; time < 100; time++) screen.emit('guest_photos_join');
  await caughtUp(screen);
  expect(lists).toBe(1);
  await expect.poll(() => lists).toBe(2);
});

// Four demo photos and two films from guest 1 make six slides. The last id belongs to a film, so
// blocking its sender removes both films and leaves the four demo photos.
test('zdjęcia pokazowe wchodzą raz, a blokada przeżywa czyszczenie', async () => {
  const party = await openParty({ demoPhotos: true });
  await expect.poll(() => slidesOf(party)).toHaveLength(4);
  await party.upload(1, [
    ['a.mp4', FILM],
    ['b.mp4', FILM],
  ]);
  const id = (await slidesOf(party)).at(-1)?.id;
  expect(await party.post('guest-photos/block-sender', { id })).toMatchObject({
    blocked: true,
    removed: 2,
    total: 4,
  });
  // Four slides stand for eight files, since each has a picture and a thumbnail.
  expect(await party.post('guest-photos/clear')).toMatchObject({
    slidesRemoved: 4,
    filesRemoved: 8,
    total: 0,
  });
  // After the restart guest 1 is still refused, and the total of 1 for guest 2 shows that the demo
  // photos did not come back.
  await party.restart();
  expect(await party.upload(1, [['a.mp4', FILM]])).toMatchObject({ status: 403 });
  expect(await party.upload(2, [['a.mp4', FILM]])).toMatchObject({ total: 1 });
  expect((await party.get('guest-photos/qr')).uploadUrl).toMatch(new RegExp(`:${party.server.port}/goscie$`));
});

// The relay offers five entries: junk, a film whose bytes are not there yet, one from a blocked
// guest, and the same good film twice. Just the good film may enter at first. The blocked token is
// in capitals, so the comparison must not depend on letter case.
test('przekaźnik: nieudane wraca mimo restartu, powtórzone i zablokowane nie wchodzi', async () => {
  const relay = await startRelay();
  const party = await openParty({ env: { GUEST_PHOTOS_WORKER_URL: `${relay.url}/` } });
  await party.upload(9, [['a.mp4', FILM]]);
  await party.post('guest-photos/block-sender', { id: (await slidesOf(party))[0]?.id });
  expect(relay.asked('/moderate')[0]?.body.blockGuestId).toBe(tokenOf(9));
  const item = (name: string, addedAt: number, bytes?: Buffer) => ({
    name,
    addedAt,
    imageUrl: relay.file(name, bytes),
  });
  relay.photos.push(
    item('smieci.jpg', 5000, randomBytes(99)),
    item('spozniony.mp4', 10_000),
    { ...item('obcy.mp4', 20_000, FILM), guestId: tokenOf(9).toUpperCase() },
    item('dobry.mp4', 30_000, FILM),
    item('dobry.mp4', 30_000, FILM),
  );
  const { uploadUrl, albumId } = await party.post('guest-photos/start');
  expect(uploadUrl).toBe(`${relay.url}/goscie/${albumId}`);
  await party.post('guest-photos/show-qr', { show: false });
  await expect.poll(() => namesOf(party)).toEqual(['dobry.mp4']);
  // The saved time is that of the late film, 10 000, and not of the junk at 5000: junk that was
  // fetched and found unusable is not waited for.
  await expect
    .poll(() => readFileSync(join(folderOf(party), 'meta.json'), 'utf8'))
    .toContain('"awaitedSince": 10000');

  await party.restart(() => relay.file('spozniony.mp4', FILM));
  await expect.poll(() => namesOf(party)).toEqual(['dobry.mp4', 'spozniony.mp4']);
  // After the restart the feed is asked from near the awaited 10 000 instead of from the
  // beginning. The junk was fetched once in all, and the blocked guest's film not at all.
  expect(relay.asked('/feed').at(-1)?.since).toBeGreaterThanOrEqual(9000);
  expect([relay.asked('smieci.jpg').length, relay.asked('obcy.mp4').length]).toEqual([1, 0]);
});

test('czyszczenie przerywa pobieranie, które wisi', async () => {
  const relay = await startRelay();
  const party = await openParty({ env: { BOOTH_WORKER_URL: relay.url } });
  const cutOff = new Promise((done) => {
    // The relay sends some bytes and does not end the reply, so the download hangs. The promise
    // resolves when the connection closes, which clearing the gallery has to bring about.
    const imageUrl = relay.file('wisi.mp4', (_req, res) => void res.on('close', done).write(FILM));
    relay.photos.push({ name: 'wisi.mp4', addedAt: 1, imageUrl });
  });
  await party.post('guest-photos/start');
  await party.post('guest-photos/show-qr', { show: false });
  // Clearing before the relay has been asked would leave no download to interrupt.
  await expect.poll(() => relay.asked('wisi.mp4')).toHaveLength(1);
  await party.post('guest-photos/clear');
  await cutOff;
  expect(await slidesOf(party)).toEqual([]);
});

test('szczegółowe zdjęcie chudnie do 750 kB; bez szybkiej biblioteki zdjęcia też wchodzą', async () => {
  const raw = { width: 1700, height: 1300, channels: 3 } as const;
  // Random noise compresses badly, so this JPEG is a hard case for the limit of 768,000 bytes,
  // which is 750 times 1024.
  const noise = await sharp(randomBytes(1700 * 1300 * 3), { raw })
    .jpeg()
    .toBuffer();
  expect((await makeGuestJpeg(createPictures(), noise))?.jpeg.length).toBeLessThanOrEqual(768_000);
  // The loader that rejects stands for a missing image library, so the slower path has to do the
  // work. A picture of 300 by 600 gives a thumbnail of 240 by 480, both sides times 0.8.
  const slow = createPictures(() => Promise.reject(new Error('brak')));
  const made = await makeGuestJpeg(slow, await photo(300, 600));
  expect(await sharp(made?.thumb).metadata()).toMatchObject({ width: 240, height: 480 });
});
