/*
 * Runs phone and TV pages in a browser against a test server and measures how late the camera
 * picture appears. The camera modules are built in memory and served on a made-up page, where init
 * scripts replace the camera or WebRTC to create a condition. CLOCK paints the time into the
 * picture, delay reads it back from the TV, and median condenses many readings into one number.
 * Server, browser and host socket are shared by the tests, while open pages are closed after each
 * one.
 */
import type { Browser, Page } from 'playwright-core';
import { build, type Rollup } from 'vite';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../../test/browser.ts';
import { next, startTestServer, type TestServer, type TestSocket } from '../../../../test/server.ts';

declare global {
  interface Window {
    camera: { live: boolean; showOnTv(): Promise<void>; pwaCameraStudio(on: boolean): Promise<void> };
  }
}

let server: TestServer;
let browser: Browser;
let host: TestSocket;
let scripts: Map<string, string>;

beforeAll(async () => {
  // Bez internetu: adresu STUN nie ma, a kamera ma działać.
  [server, browser, scripts] = await Promise.all([
    startTestServer({ env: { TRAMVELA_STUN_SERVER: '' } }),
    openBrowser(),
    buildCamera(),
  ]);
  host = await server.host();
});
afterEach(() => Promise.all(browser.contexts().map((device) => device.close())));
afterAll(() => Promise.all([server.close(), browser.close()]));

/**
 * Nothing is written to disk: the map leads from file name to code, and openPhone serves from it.
 * Every chunk is kept, not just the two entries, because code they share may be split off and
 * imported by name.
 */
async function buildCamera() {
  const outputs = (await build({
    configFile: false,
    logLevel: 'silent',
    build: {
      write: false,
      lib: {
        entry: { camera: 'src/host/web/phone/camera.ts', connection: 'src/ui/web/connection.ts' },
        formats: ['es'],
      },
    },
  })) as Rollup.RollupOutput[];
  const files = outputs.flatMap(({ output }) => output);
  return new Map(files.flatMap((file) => (file.type === 'chunk' ? [[file.fileName, file.code]] : [])));
}

/** Obraz kamery to godzina zapisana w czarnych i białych polach, więc widać, o ile telewizor się spóźnia. */
const CLOCK = () => {
  const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 360 });
  const pen = canvas.getContext('2d') as CanvasRenderingContext2D;
  setInterval(() => {
    const now = Date.now();
    // One bit per tile on a 4 by 4 grid, lowest bit first: bit 6 falls in column 2, row 1, so its
    // tile starts at x 320, y 90.
    for (let bit = 0; bit < 16; bit++) {
      pen.fillStyle = (now >> bit) & 1 ? '#fff' : '#000';
      pen.fillRect((bit % 4) * 160, Math.floor(bit / 4) * 90, 160, 90);
    }
  }, 40);
  // Whatever constraints the page asks for, it gets the canvas stream, so no real camera is
  // needed.
  navigator.mediaDevices.getUserMedia = async () => canvas.captureStream(24);
};

/**
 * Runs before the page's own scripts, which therefore find no RTCPeerConnection and have to manage
 * without video.
 */
const NO_WEBRTC = () => {
  Reflect.deleteProperty(window, 'RTCPeerConnection');
};

/** Sieć, która rozdziela urządzenia: każda próba kończy się odmową. */
const NO_WAY_THROUGH = () => {
  // The real state is hidden behind a constant failure, and the handler is called by hand 50 ms
  // after a local description is set. Offers are still made, but an attempt fails quickly instead
  // of waiting for a network timeout.
  window.RTCPeerConnection = class extends RTCPeerConnection {
    override get connectionState() {
      return 'failed' as const;
    }
    override setLocalDescription(description?: RTCLocalSessionDescriptionInit) {
      setTimeout(() => this.onconnectionstatechange?.(new Event('connectionstatechange')), 50);
      return super.setLocalDescription(description);
    }
  };
};

/**
 * The order matters: the first visit gives the page the server's origin, the route must exist
 * before goto asks for /proba/telefon, and init scripts affect only documents opened after they
 * are added.
 */
async function openPhone(...conditions: (() => void)[]): Promise<Page> {
  const phone = await visit(browser, 'phone', `${server.url}/favicon.svg`);
  await phone.route('**/proba/*', (route) => {
    const name = route.request().url().split('/').pop() ?? '';
    if (name === 'telefon') {
      return route.fulfill({ contentType: 'text/html', body: '<!doctype html><main id="card"></main>' });
    }
    // The imports in the page are relative, so ./camera.js and any shared chunk resolve under
    // /proba/ and are answered here from the built map.
    return route.fulfill({ contentType: 'text/javascript', body: scripts.get(name) });
  });
  for (const condition of conditions) await phone.addInitScript(condition);
  await phone.goto(`${server.url}/proba/telefon`);
  await phone.addScriptTag({
    type: 'module',
    content: `
      import { connect } from './connection.js';
      import { mountCamera } from './camera.js';
      const connection = connect();
      window.camera = mountCamera(connection, { card: document.getElementById('card'), tookTv() {} });
      connection.onConnect(() => connection.send('admin_join'));
      connection.on('screen_state', () => { document.title = 'gotowy'; });`,
  });
  // The title changes on the first screen_state, so a test gets the phone only once the server is
  // talking to it.
  await phone.waitForFunction(() => document.title === 'gotowy');
  return phone;
}

const openTv = () => visit(browser, 'tv', `${server.url}/screen-controller.html`);

/** O ile milisekund spóźnia się obraz, który widać na telewizorze; `undefined`, gdy nic nie widać. */
const delay = (tv: Page) =>
  tv.evaluate(() => {
    // Film and still images use different elements; this takes the one that is visible and, for an
    // image, already has a source.
    const shown = document.querySelector<HTMLVideoElement | HTMLImageElement>(
      '#view-camera :is(video:not([hidden]), img[src]:not([hidden]))',
    );
    const now = Date.now() & 0xffff;
    const canvas = Object.assign(document.createElement('canvas'), { width: 4, height: 4 });
    const pen = canvas.getContext('2d') as CanvasRenderingContext2D;
    if (!shown) return undefined;
    // Shrinking the picture to 4 by 4 leaves one pixel per tile, so the pixel number equals the
    // bit number. Red alone is enough for black and white, and the middle threshold tolerates
    // shades changed by video compression.
    pen.drawImage(shown, 0, 0, 4, 4);
    const dots = pen.getImageData(0, 0, 4, 4).data;
    let then = 0;
    for (let bit = 0; bit < 16; bit++) if ((dots[bit * 4] ?? 0) > 127) then |= 1 << bit;
    // Only the low 16 bits of the time travel, which wrap about every 65.5 seconds. With now at 5
    // and then at 65530 the difference is -65525, and the mask turns it into the true 11 ms.
    return (now - then) & 0xffff;
  });

/**
 * Index 15 is the middle of 31 sorted readings, so up to 15 slow or missing ones do no harm. A
 * missing picture counts as infinity; from 16 of them on the median is infinite too and the poll
 * tries again.
 */
async function median(tv: Page) {
  const seen: number[] = [];
  for (let look = 0; look < 31; look++) {
    seen.push((await delay(tv)) ?? Number.POSITIVE_INFINITY);
    await tv.waitForTimeout(50);
  }
  return seen.sort((a, b) => a - b)[15];
}

test('film z telefonu widać na telewizorze od razu, a po jego powrocie sam wraca', async () => {
  const [tv, phone] = [await openTv(), await openPhone(CLOCK)];
  await phone.evaluate(() => window.camera.showOnTv());
  await tv.locator('#camera-video').waitFor();
  await expect.poll(() => median(tv), { timeout: 20_000 }).toBeLessThan(250);

  await tv.reload();
  await tv.locator('#camera-video').waitFor({ timeout: 20_000 });
  await expect.poll(() => median(tv), { timeout: 20_000 }).toBeLessThan(250);

  // Switching the TV to another mode must end the broadcast on both sides: the phone stops being
  // live and the TV lets go of the stream.
  host.emit('screen_switch', { mode: 'quiz' });
  await expect.poll(() => phone.evaluate(() => window.camera.live)).toBe(false);
  await expect.poll(() => tv.evaluate(isEmpty)).toBe(true);
}, 60_000);

/**
 * Also true when there is no video element at all, since the optional chain then gives undefined.
 */
const isEmpty = () => !document.querySelector<HTMLVideoElement>('#camera-video')?.srcObject;

test('bez filmu idą obrazy, równie szybko i bez kolejki', async () => {
  const [tv, phone] = [await openTv(), await openPhone(CLOCK, NO_WEBRTC)];
  await phone.evaluate(() => window.camera.showOnTv());
  await tv.locator('#camera-view[src]').waitFor();
  await expect.poll(() => median(tv), { timeout: 20_000 }).toBeLessThan(250);
});

test('film, który nie przechodzi, telefon próbuje jeszcze cztery razy, a sala cały czas widzi obrazy', async () => {
  const [tv, phone] = [await openTv(), await openPhone(CLOCK, NO_WAY_THROUGH)];
  const tried: string[] = [];
  // ice messages are left out because their number and timing vary from run to run, which would
  // spoil the exact comparison below.
  host.on('camera_webrtc', ({ type }) => type !== 'ice' && tried.push(type));
  host.emit('screen_join');
  // Waiting for the answer ensures the host has joined as a screen before the phone sends its
  // first signal, so the list starts from the beginning.
  await next(host, 'screen_state');
  await phone.evaluate(() => window.camera.showOnTv());
  // One first offer and four more attempts make five, framed by a bye at the start and another on
  // giving up.
  await expect
    .poll(() => tried, { timeout: 20_000 })
    .toEqual(['bye', 'offer', 'offer', 'offer', 'offer', 'offer', 'bye']);
  await expect.poll(() => median(tv), { timeout: 20_000 }).toBeLessThan(250);
});

test('z dwóch telefonów nadaje ten, który zaczął ostatni', async () => {
  // Only the second phone carries the clock, so a small delay shows that the TV is playing its
  // picture and not the first one's.
  const [tv, first, second] = [await openTv(), await openPhone(), await openPhone(CLOCK)];
  const live = () => Promise.all([first, second].map((phone) => phone.evaluate(() => window.camera.live)));
  await first.evaluate(() => window.camera.showOnTv());
  await tv.locator('#camera-video').waitFor();
  await second.evaluate(() => window.camera.showOnTv());
  await expect.poll(live).toEqual([false, true]);
  await expect.poll(() => median(tv)).toBeLessThan(250);
  // Drugi panel przełącza kafelki i żegna się z kamerą, której nie ma.
  await first.evaluate(() => window.camera.pwaCameraStudio(false));
  await expect.poll(() => median(tv), { timeout: 20_000 }).toBeLessThan(250);
  expect(await live()).toEqual([false, true]);
});

test('bez zgody na kamerę telefon mówi, czemu, a telewizor zostaje na swoim', async () => {
  const phone = await openPhone();
  await phone.evaluate(() => {
    navigator.mediaDevices.getUserMedia = () => Promise.reject(new Error('Permission denied'));
  });
  // Both waits are set up before the camera starts, so neither event can slip past. The start
  // itself is awaited only after the dialog is accepted, because an open dialog blocks the page
  // and awaiting it earlier would hang.
  const said = phone.waitForEvent('dialog');
  const switched = next(host, 'screen_switch').then(({ mode }) => mode);
  const starting = phone.evaluate(() => window.camera.showOnTv());
  const dialog = await said;
  expect(dialog.message()).toBe('Błąd kamery: Permission denied');
  await dialog.accept();
  await starting;
  // The host's own switch serves as a marker: if the failed start had switched the TV, that
  // earlier mode would have been caught instead of stream.
  host.emit('screen_switch', { mode: 'stream' });
  expect(await switched).toBe('stream');
});
