/** Zdjęcia gości i głosowanie: droga na ekran, gra w czasie wysyłki, wielka galeria i koszt jednego głosu. */
import { execFileSync } from 'node:child_process';
import { createWriteStream } from 'node:fs';
import { get, request } from 'node:http';
import { loadavg } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { json } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Browser } from 'playwright-core';
import sharp from 'sharp';
import { openBrowser, visit } from '../../test/browser.ts';
import { type Hall, next, openHall } from './hall.ts';
import { median } from './processes.ts';

/** Pierwsze trwa raz 1,2, raz 1,6 s: samo nic by nie mówiło. */
const PHOTOS = 9;
const SENDERS = 30;
const GALLERY = 1000;
const VOTERS = 200;
/** Dwa takie z jednego telefonu to 200 MB. */
const FILM_BYTES = 99.9 * 2 ** 20;

type File = [name: string, bytes: Buffer];
type Figures = Record<string, number | string>;

const token = (guest: number) => `gosc${String(guest).padStart(12, '0')}`;
const command = (hall: Hall, path: string, body: object = {}) =>
  fetch(`${hall.url}/api/${path}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  });

/** Scena z ziarnem matrycy: gładki rysunek kodowałby się dużo łatwiej niż zdjęcie. */
async function cameraPhoto(width: number, height: number): Promise<Buffer> {
  const noise = { type: 'gaussian', mean: 128, sigma: 8 } as const;
  const grain = await sharp({ create: { width, height, channels: 3, background: '#888', noise } })
    .png({ compressionLevel: 0 })
    .toBuffer();
  return sharp('public/img/guest-photos-demo/wesele-2.jpg')
    .resize(width, height)
    .composite([{ input: grain, blend: 'overlay' }])
    .jpeg({ quality: 92 })
    .toBuffer();
}

/** Kawałkami prosto z bufora: trzydzieści kopii filmu nie zmieściłoby się w pamięci. */
async function upload(hall: Hall, guest: number, files: readonly File[]) {
  const head = (field: string) => `--granica\r\nContent-Disposition: form-data; name=${field}\r\n\r\n`;
  function* body() {
    yield `${head('"guestToken"')}${token(guest)}\r\n`;
    for (const [name, bytes] of files) {
      yield head(`"photos"; filename="${name}"`);
      for (let from = 0; from < bytes.length; from += 65_536) yield bytes.subarray(from, from + 65_536);
      yield '\r\n';
    }
    yield '--granica--\r\n';
  }
  const headers = { 'Content-Type': 'multipart/form-data; boundary=granica', Host: 'gosc.test' };
  const reply = await new Promise((done, failed) => {
    const sending = request(`${hall.url}/api/guest-photos/upload`, { method: 'POST', headers }, (answer) =>
      done(json(answer)),
    );
    pipeline(Readable.from(body()), sending).catch(failed);
  });
  if ((reply as { uploaded: number }).uploaded !== files.length) throw new Error(JSON.stringify(reply));
}

async function emptyPlayingGallery(hall: Hall) {
  for (const name of ['clear', 'start', 'show-qr'])
    await command(hall, `guest-photos/${name}`, { show: false });
}

async function wayToTv(hall: Hall, browser: Browser, photo: Buffer): Promise<Figures> {
  const tv = await visit(browser, 'tv', `${hall.url}/guest-photos-screen.html`);
  // Najpierw kończą się zdjęcia pokazowe pierwszego startu.
  await tv.getByText('4 / 4').waitFor({ timeout: 120_000 });
  const ways: number[] = [];
  for (let nr = 1; nr <= PHOTOS; nr++) {
    await emptyPlayingGallery(hall);
    const begun = performance.now();
    await upload(hall, 0, [[`zdjecie${nr}.jpg`, photo]]);
    await tv.waitForFunction(`document.querySelector(".visible img[alt^=zdjecie${nr}]")?.naturalWidth > 0`);
    ways.push(performance.now() - begun);
  }
  await tv.close();
  return {
    'zdjęcie 12 MP na telewizorze, mediana (ms)': Math.round(median(ways)),
    'najdłużej (ms)': Math.round(Math.max(...ways)),
  };
}

async function gameDuringUploads(hall: Hall, photo: Buffer): Promise<Figures> {
  const player = await hall.join('Ania');
  const film: File = ['film.mp4', Buffer.alloc(FILM_BYTES, 7)];
  const filesOf = (guest: number): File[] =>
    guest % 6 === 0 ? [['a.jpg', photo], film, film] : [['a.jpg', photo]];
  const trips: number[] = [];
  let sending = true;
  const uploads = Promise.all(
    Array.from({ length: SENDERS }, (_, guest) => upload(hall, guest + 1, filesOf(guest))),
  );
  const ended = uploads.finally(() => {
    sending = false;
  });
  while (sending) {
    const asked = performance.now();
    await next(player.emit('guest_party_get'), 'guest_party_state');
    trips.push(performance.now() - asked);
    await sleep(50);
  }
  await ended;
  return {
    [`${SENDERS} gości wysyła, 5 po 200 MB filmów: odpowiedź dla gracza, mediana (ms)`]: Math.round(
      median(trips),
    ),
    'odpowiedź dla gracza, najgorzej (ms)': Math.round(Math.max(...trips)),
    'pamięć serwera w szczycie (MB)': Math.round((await hall.load()).peakMb),
  };
}

async function bigGallery(hall: Hall, browser: Browser): Promise<Figures> {
  await emptyPlayingGallery(hall);
  const files = Array<File>(20).fill(['a.jpg', await cameraPhoto(320, 240)]);
  await Promise.all(
    Array.from({ length: GALLERY / files.length }, (_, guest) => upload(hall, 100 + guest, files)),
  );
  await command(hall, 'guest-photos/settings', { slideSec: 1, betweenSec: 0 });

  const tv = await visit(browser, 'tv', 'about:blank');
  await tv.clock.install();
  await tv.goto(`${hall.url}/guest-photos-screen.html`);
  await tv.getByText(`/ ${GALLERY}`).waitFor();
  const devtools = await tv.context().newCDPSession(tv);
  async function memoryAfter(slides: number) {
    for (let slide = 0; slide < slides; slide += 10) await tv.clock.runFor(10 * 1200);
    await devtools.send('HeapProfiler.collectGarbage');
    const { usedSize } = await devtools.send('Runtime.getHeapUsage');
    const { nodes } = await devtools.send('Memory.getDOMCounters');
    return `${(usedSize / 2 ** 20).toFixed(1)} MB, ${nodes} węzłów`;
  }
  const figures = {
    'telewizor po 100 slajdach': await memoryAfter(100),
    [`po ${GALLERY}`]: await memoryAfter(GALLERY - 100),
  };
  await tv.close();

  const zip = join(hall.dataDir, 'galeria.zip');
  await pipeline(
    await new Promise<Readable>((done) => get(`${hall.url}/api/guest-photos/zip`, done)),
    createWriteStream(zip),
  );
  const tested = execFileSync('unzip', ['-t', zip], { encoding: 'utf8' });
  return { ...figures, 'pliki w ZIP-ie, które przyjął unzip -t': tested.match(/ OK$/gm)?.length ?? 0 };
}

/** Ostatni z gości: lista, głos i wyniki, razem z nagłówkami. */
async function voteCost(hall: Hall, browser: Browser): Promise<Figures> {
  for (let guest = 1; guest < VOTERS; guest++) {
    const ids = [0, 1, 2].map((pick) => `s${String(((guest * 7 + pick * 31) % 100) + 1).padStart(3, '0')}`);
    const proposal =
      guest % 5 === 0 ? { title: `Własny przebój numer ${guest}`, artist: 'Kapela zza rogu' } : null;
    await command(hall, 'party-hits/vote', { guestToken: token(guest), ids, proposal });
  }
  const phone = await visit(browser, 'phone', 'about:blank');
  const sizes: Promise<Record<string, number>>[] = [];
  phone.on('request', (asked) => asked.url().includes('/api/') && sizes.push(asked.sizes()));
  await phone.goto(`${hall.guestUrl}/przeboj`);
  for (const place of [0, 1, 2]) await phone.locator('.songs button').nth(place).click();
  await phone.getByRole('dialog').getByText('Wyślij', { exact: true }).click();
  await phone.getByText('Nie, dziękuję').click();
  await phone.getByText('Dziękujemy').waitFor();
  await phone.getByText('Pokaż aktualne wyniki').click();
  await phone.locator('.standings li').first().waitFor();
  const bytes = (await Promise.all(sizes)).flatMap(Object.values).reduce((sum, size) => sum + size, 0);
  return { [`głos ${VOTERS}. gościa z listą i wynikami (kB)`]: Number((bytes / 1000).toFixed(1)) };
}

export async function measurePhotos() {
  const [hall, browser, photo] = await Promise.all([openHall(), openBrowser(), cameraPhoto(4032, 3024)]);
  try {
    const figures = {
      ...(await wayToTv(hall, browser, photo)),
      ...(await gameDuringUploads(hall, photo)),
      ...(await bigGallery(hall, browser)),
      ...(await voteCost(hall, browser)),
    };
    console.log(
      `\nZdjęcie waży ${(photo.length / 2 ** 20).toFixed(1)} MB; obciążenie maszyny ${loadavg()[0]?.toFixed(1)}\n`,
    );
    console.table(figures);
  } finally {
    await browser.close();
    hall.close();
  }
}
