/** Prezentacja na telewizorze: pierwsze z wielu dużych zdjęć i to, co zostaje po setkach zmian. */
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import sharp from 'sharp';
import { openBrowser, visit } from '../../test/browser.ts';
import { type Hall, next, openHall } from './hall.ts';

const PHOTOS = 150;
const CHANGES = 500;
/**
 * There are ten slides, so CHANGES makes fifty full rounds, and both readings of the leftovers are
 * taken on the same last slide.
 */
const ROUND = [
  ...['deruzede', 'fluid-bg', 'radial', 'milkdrop'].map((preset) => ({ type: 'visualization', preset })),
  ...['dbmeter', 'logo-bouncer', 'clock', 'countdown', 'text'].map((type) => ({ type })),
  { type: 'visualization', preset: 'led', vizOverlayDbmeter: true },
];

/** Liczy w oknie telewizora wszystko, co otworzyły jego ramki i czego nie zamknęły. */
const WATCH = `
  const held = (top.held ??= []);
  // Tablica z ramki trzymałaby w pamięci całą jej stronę.
  const note = (kind, thing) => thing && held.push(top.Array.of(kind, new top.WeakRef(thing)));
  const { getContext } = HTMLCanvasElement.prototype;
  HTMLCanvasElement.prototype.getContext = function (kind, options) {
    const context = getContext.call(this, kind, options);
    if (kind === 'webgl2' && !this.noted) this.noted = note('gl', context);
    return context;
  };
  const { createMediaStreamSource } = AudioContext.prototype;
  AudioContext.prototype.createMediaStreamSource = function (stream) {
    note('audio', this);
    return createMediaStreamSource.call(this, stream);
  };
  const { getUserMedia } = MediaDevices.prototype;
  MediaDevices.prototype.getUserMedia = async function (wanted) {
    const stream = await getUserMedia.call(this, wanted);
    note('mic', stream.getTracks()[0]);
    return stream;
  };`;

async function save({ url }: Hall, name: string, slides: object[]) {
  const body = JSON.stringify({ name, config: { name, slides, transition: 'none' } });
  await fetch(`${url}/api/prezentacje/save`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body,
  });
}

/**
 * Returns the milliseconds from asking for the album to the first photo having pixels in the
 * active slide. The page and this script each read Date.now(), so the subtraction needs them to
 * share one clock. A missing frame gives NaN.
 */
async function firstPhotoMs(hall: Hall, tv: Page): Promise<number> {
  // Noise keeps the JPEG heavy; plain gray would compress to almost nothing.
  const noise = { type: 'gaussian', mean: 128, sigma: 12 } as const;
  const photo = await sharp({ create: { width: 4000, height: 3000, channels: 3, background: 'gray', noise } })
    .jpeg({ quality: 88 })
    .toBuffer();
  const form = new FormData();
  form.append('file', new Blob([new Uint8Array(photo)]), 'aparat.jpg');
  const reply = await fetch(`${hall.url}/api/prezentacje/upload`, { method: 'POST', body: form });
  const { filepath } = (await reply.json()) as { filepath: string };
  // One uploaded file serves for all the photos: the endings ?0 to ?149 make each address
  // different, so the browser sees separate images.
  await save(
    hall,
    'album',
    Array.from({ length: PHOTOS }, (_, n) => ({ type: 'image', src: `${filepath}?${n}` })),
  );
  const frame = tv.frames().find((each) => each.url().includes('prezentacja-screen'));
  // The wait begins before the album is requested. While naturalWidth is 0 or undefined the
  // expression is falsy and polling goes on; then it yields the page's own time, so the trip back
  // to this script is not counted.
  const shown = frame?.waitForFunction(
    `document.querySelector('.active img.medium')?.naturalWidth && Date.now()`,
  );
  await sleep(500);
  const askedAt = Date.now();
  hall.host.emit('prezentacja_load', { name: 'album' });
  return Number(await (await shown)?.jsonValue()) - askedAt;
}

/**
 * Gives late closing time to finish and collects garbage first. The held list has only weak
 * references, so it does not itself keep alive what it counts.
 */
async function leftovers(tv: Page) {
  await sleep(3000);
  const tools = await tv.context().newCDPSession(tv);
  await tools.send('HeapProfiler.collectGarbage');
  // Entries are pairs, so the third name takes its default: the dereferenced object, or undefined
  // once it is collected. The test then drops what is closed but still in memory.
  const open = (kind: string, test: string) =>
    tv.evaluate(`held.filter(([kind, ref, it = ref.deref()]) => kind === '${kind}' && it && ${test}).length`);
  return {
    'pamięć (MB)': Math.round((await tools.send('Runtime.getHeapUsage')).usedSize / 1e5) / 10,
    'konteksty WebGL': await open('gl', '!it.isContextLost()'),
    'konteksty dźwięku': await open('audio', `it.state !== 'closed'`),
    mikrofony: await open('mic', `it.readyState === 'live'`),
  };
}

export async function measureSlides() {
  const [hall, browser] = await Promise.all([openHall(), openBrowser()]);
  const { host } = hall;
  const tv = await visit(browser, 'tv', 'about:blank');
  // Must come before goto: the script runs in each frame ahead of the page's own code, otherwise
  // contexts opened early would go uncounted.
  await tv.addInitScript(WATCH);
  await tv.goto(`${hall.url}/screen-controller.html`);
  const screen = tv.frameLocator('#iframe-prezentacja');
  await screen.locator('.waiting img').waitFor();
  console.log(`\nPierwsze ze ${PHOTOS} zdjęć po 12 MP: ${await firstPhotoMs(hall, tv)} ms\n`);

  // Tu liczy się, co zostaje, nie ile kosztuje obraz.
  await tv.setViewportSize({ width: 320, height: 180 });
  await save(hall, 'wszystko', ROUND);
  host.emit('prezentacja_load', { name: 'wszystko' });
  const figures: Record<string, object> = {};
  for (let change = 1; change <= CHANGES; change++) {
    // At changes 50, 150 and so on up to 450 the TV leaves the presentation and returns, so what
    // survives such a switch is in the figures too.
    if (change % 100 === 50) {
      await next(host.emit('screen_switch', { mode: 'welcome' }), 'screen_switch');
      host.emit('screen_switch', { mode: 'prezentacja' });
      await sleep(500);
    }
    const index = (change - 1) % ROUND.length;
    host.emit('prezentacja_go', { index }).emit('prezentacja_fluid_bg', { field: change % 24 });
    // Neighbouring changes have different indexes, so the previous slide cannot satisfy this wait.
    await screen.locator(`.active[data-index="${index}"]`).waitFor();
    // Pierwszy obieg wczytuje biblioteki; potem zmiany celowo wyprzedzają start silników.
    if (change <= ROUND.length && ROUND[index]?.type === 'visualization') {
      await screen.locator('.active canvas').first().waitFor();
    }
    // Read after change 10, when each slide has been shown once, and after 500: growth between the
    // two rows is what piles up.
    if (change === ROUND.length || change === CHANGES) figures[`po ${change} zmianach`] = await leftovers(tv);
  }
  await browser.close();
  hall.close();
  console.table(figures);
}
