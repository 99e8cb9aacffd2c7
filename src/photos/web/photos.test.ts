/*
 * Drives TV screens, the admin panel and guest pages in a real browser, with a new party for each
 * test. An action on one page, or straight on the server through `party` or a second host's
 * socket, is checked by what another page then shows. Where slide times or upload timeouts matter,
 * the page's clock is faked and moved by hand, and network routes hold, fail or redirect an upload
 * at a chosen moment. The browser and one JPEG are shared by the tests.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { FrameLocator, Page } from 'playwright-core';
import { afterAll, afterEach, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../test/browser.ts';
import { listenLocally } from '../../../test/http.ts';
import { openParty, photo } from '../../../test/photos.ts';
import { next } from '../../../test/server.ts';

const browser = await openBrowser();
const JPEG = await photo();
// Closing the contexts takes their pages, fake clocks and routes with them, so the next test
// starts without leftovers in the shared browser.
afterEach(() => Promise.all(browser.contexts().map((device) => device.close())));
afterAll(() => browser.close());

const file = (name: string) => ({ name, mimeType: 'image/jpeg', buffer: JPEG });
/**
 * A plain string also matches a longer button name that contains it, and `first()` settles ties.
 * That is why "Wyślij" is tapped with an anchored pattern or with `exact`.
 */
const tap = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first().click();

async function openTv(address: string) {
  const tv = await visit(browser, 'laptop', 'about:blank');
  // The fake clock has to be in place before the real page loads, otherwise timers set during
  // loading would run on real time. Hence the stop at a blank page.
  await tv.clock.install();
  await tv.goto(address);
  return tv;
}

/** Przesuwa zegar strony, aż element się pojawi. */
const reaches = (tv: Page, selector: string, view: Page | FrameLocator = tv) =>
  expect.poll(() => tv.clock.runFor(500).then(() => view.locator(selector).count()), { interval: 5 }).toBe(1);

test('gospodarz włącza galerię, zdjęcia krążą po telewizorze, a usunięte z niego znika', async () => {
  const party = await openParty();
  const { url } = party.server;
  const [tv, host] = await Promise.all([
    openTv(`${url}/guest-photos-screen.html`),
    visit(browser, 'phone', `${url}/admin-pwa.html`),
  ]);
  // Without a listener Playwright dismisses dialogs, so a confirmation would be answered with "no"
  // and the deletion would not follow.
  host.on('dialog', (question) => question.accept());
  await tap(host, 'Tramvela Booth');
  await host.getByRole('button', { name: 'Tramvela Booth', pressed: true }).waitFor();
  await tap(host, 'Zdjęcia gości');
  await tv.locator('.cover.shown', { hasText: 'Wyślij zdjęcie' }).locator('img').waitFor();
  await host.getByRole('button', { name: 'Tramvela Booth', pressed: false }).waitFor();

  await tap(host, 'Admin');
  await host.getByText('Wyświetlanie na TV').filter({ visible: true }).tap();
  const slideTime = host.locator('#panel-guest-photos').getByLabel('Czas zdjęcia');
  await slideTime.selectOption('3');
  await party.upload(
    1,
    ['a', 'b', 'c', 'd', 'e'].map((name) => [`${name}.jpg`, JPEG]),
  );
  await tap(host, 'Otwórz galerię (5)');
  // The 3 was picked but not yet applied; it must outlast the states that arrived with the five
  // uploads.
  expect(await slideTime.inputValue()).toBe('3');
  await tap(host, 'Zastosuj');
  await tap(host, 'Ukryj kod QR');
  await reaches(tv, '.frame.visible img[alt="e.jpg"]');
  // After e.jpg, the last of five, the list wraps to a.jpg. Only these two have frames; the other
  // three were released.
  expect(await tv.locator('.frame').count()).toBe(2);

  await host.getByTitle('e.jpg').dblclick();
  // f.jpg is uploaded under another number, so deleting the sender of e.jpg takes a to e and
  // leaves one slide: "1 / 1".
  await party.upload(2, [['f.jpg', JPEG]]);
  await host.getByText('Zdjęć w galerii: 6').waitFor();
  await tap(host, 'Usuń wszystkie od nadawcy');
  await tv.getByText('1 / 1').waitFor();
  expect(await tv.locator('.frame img').getAttribute('alt')).toBe('f.jpg');
});

test('drugi prowadzący: usunięte przez niego zdjęcie nie podsuwa sąsiada pod „Usuń”, a czyszczenie nie zdejmuje z telewizora jego gry', async () => {
  const party = await openParty();
  await party.upload(
    1,
    ['a', 'b', 'c'].map((name) => [`${name}.jpg`, JPEG]),
  );
  const other = await party.server.host();
  const host = await visit(browser, 'phone', `${party.server.url}/admin-pwa.html`);
  host.on('dialog', (question) => question.accept());
  await tap(host, 'Zdjęcia gości');
  await host.getByRole('button', { name: 'Zdjęcia gości', pressed: true }).waitFor();
  await tap(host, 'Admin');
  await tap(host, 'Otwórz galerię (3)');
  await host.getByTitle('b.jpg').dblclick();
  const { slides } = await party.get('guest-photos/status');
  // The open preview shows b.jpg, and the same photo is removed behind its back through the
  // server.
  await party.post('guest-photos/remove', { ids: [slides[1].id] });
  await host.getByText('Zdjęć w galerii: 2').waitFor();
  // `count()` does not wait, so it makes sense only after the text above proves that the panel has
  // taken in the removal. The preview must be closed, not moved on to a neighbour.
  expect(await host.getByRole('dialog', { name: 'Podgląd' }).count()).toBe(0);
  await host.getByTitle('c.jpg').dblclick();
  await tap(host, 'Usuń to zdjęcie');
  // Deleting from the preview itself does move on: with b and c gone, a.jpg is the one left to
  // show.
  await host.getByRole('dialog').getByAltText('a.jpg').waitFor();
  await tap(host, 'Zamknij');

  other.emit('screen_switch', { mode: 'quiz' });
  await host.getByText('TV: Quiz').waitFor();
  await tap(host, 'Wyczyść całą galerię');
  await host.getByText('Zdjęć w galerii: 0').waitFor();
  // A wrong mode switch would arrive a moment after the clearing, so the test gives it real time
  // to happen before asking for the current mode.
  await host.waitForTimeout(300);
  expect(await next(other.emit('admin_join'), 'screen_state')).toMatchObject({ mode: 'quiz' });
});

test('zatrzymany pokaz stoi na swoim zdjęciu, dopóki telewizor nie narysuje następnego widoku', async () => {
  const party = await openParty();
  await party.upload(
    1,
    ['a', 'b', 'c', 'd'].map((name) => [`${name}.jpg`, JPEG]),
  );
  await party.post('guest-photos/toggle');
  await party.post('guest-photos/show-qr', { show: false });
  // The status address only lends the page the server's origin: `setContent` keeps the URL, so the
  // iframe's relative path resolves against it.
  const tv = await openTv(`${party.server.url}/api/guest-photos/status`);
  await tv.setContent('<iframe src="/guest-photos-screen.html"></iframe>');
  const screen = tv.frameLocator('iframe');
  await reaches(tv, '.frame.visible img[alt="b.jpg"]', screen);
  const put = (place: string) =>
    tv.locator('iframe').evaluate((frame, to) => frame.setAttribute('data-tv', to), place);
  await put('leaving');
  // Stopping asks for the newest slide, but while the frame is marked as leaving, neither this
  // change nor the slide timers may take b.jpg away, even after 20 seconds of page time.
  await party.post('guest-photos/stop');
  await tv.clock.runFor(20_000);
  expect(await screen.locator('.frame.visible img').getAttribute('alt')).toBe('b.jpg');
  await put('away');
  // Once the frame is away, the held state takes effect. A stopped show rests on the newest slide,
  // so it jumps from b.jpg to d.jpg and skips c.jpg.
  await screen.locator('.frame.visible img[alt="d.jpg"]').waitFor();
});

test('film, z którego laptop ma tylko dźwięk, wypada z pokazu', async () => {
  const party = await openParty();
  // Sekunda ciszy w WAV: tyle samo zostaje przeglądarce z filmu HEVC.
  const header = '524946466440000057415645666d74201000000001000100401f0000401f00000100080064617461401f0000';
  const sound = Buffer.concat([Buffer.from(header, 'hex'), Buffer.alloc(8000, 128)]);
  await party.upload(1, [
    ['a.jpg', JPEG],
    ['hevc.mp4', sound],
  ]);
  const tv = await visit(browser, 'laptop', `${party.server.url}/guest-photos-screen.html`);
  // Two slides were uploaded; the second loads without a picture track, is dropped by the screen,
  // and the counter falls to "1 / 1".
  await tv.getByText('1 / 1').waitFor();
});

test('gość wybiera najlepsze z 22, a wysyłka kończy się, choć prowadzący włączył quiz', async () => {
  const party = await openParty();
  const host = await party.server.host();
  host.emit('screen_switch', { mode: 'guest-photos' });
  const guest = await visit(browser, 'phone', `${party.server.guestUrl}/gra`);
  const page = guest.frameLocator('#game');
  await page.getByText('Wspólna Galeria Weselna').waitFor();
  await page
    .locator('input')
    .setInputFiles(Array.from({ length: 22 }, (_, number) => file(`foto-${number}.jpg`)));
  // 22 files are over the limit of 20, so the page asks for a choice and starts with none picked.
  // One is ticked below, which is why the total ends at 1.
  await page.getByText('Wybrane 0 / 20 najlepszych').waitFor();
  await page.getByLabel('foto-1.jpg').click();

  // The promise resolves with a function that lets the request go, so the test can switch the game
  // while the upload is surely still under way.
  const held = new Promise<() => unknown>((done) =>
    guest.route('**/upload', (route) => done(() => route.continue())),
  );
  await page.getByRole('button', { name: 'Wyślij', exact: true }).click();
  const release = await held;
  host.emit('screen_switch', { mode: 'quiz' });
  await page.getByText('Wpisz swoje imię').waitFor();
  release();
  await guest.locator('#toast', { hasText: 'trafią do galerii' }).waitFor();
  // The photo page has to outlive the switch to finish sending, then go: only the quiz frame may
  // remain.
  expect(await guest.locator('iframe').count()).toBe(1);
  expect((await party.get('guest-photos/status')).total).toBe(1);
});

test('wysyłka, która stanęła, kończy się sama, a zdjęcia czekają na drugą próbę', async () => {
  const party = await openParty();
  const guest = await visit(browser, 'phone', `${party.server.guestUrl}/goscie`);
  await guest.clock.install();
  await guest.locator('input').setInputFiles([file('dobre.jpg')]);
  // The route is handed to `done` and never answered, so the request hangs. `times: 1` lets the
  // second attempt reach the server.
  const stuck = new Promise((done) => guest.route('**/upload', done, { times: 1 }));
  await tap(guest, /^Wyślij$/);
  await stuck;
  await guest.clock.fastForward(31_000);
  await guest.getByText('spróbuj jeszcze raz').waitFor();
  await tap(guest, /^Wyślij$/);
  await guest.getByText('Dziękujemy').waitFor();
});

test('strona czeka, dopóki laptop zapisuje zdjęcia, choćby minutami', async () => {
  const party = await openParty();
  const guest = await visit(browser, 'phone', `${party.server.guestUrl}/goscie`);
  await guest.clock.install();
  await guest.locator('input').setInputFiles([file('dobre.jpg')]);
  let isSaved = false;
  const busy = createServer((req, res) => {
    // The body has to be read even though it is not used, or a larger upload could stall before it
    // is fully sent.
    req.resume();
    res.setHeader('Content-Type', 'application/json');
    const breathing = setInterval(() => {
      // Leading spaces are legal in JSON, so the response can show signs of life and still parse
      // once the real body follows.
      if (!isSaved) return res.write(' ');
      clearInterval(breathing);
      res.end('{"ok":true,"refused":[]}');
    }, 20);
  });
  // Listening starts before the tap; a request that came earlier than `once` would be missed and
  // the test would wait forever.
  const saving = once(busy, 'request');
  const url = `http://127.0.0.1:${await listenLocally(busy)}/`;
  await guest.route('**/upload', (route) => route.continue({ url }));
  await tap(guest, /^Wyślij$/);
  await saving;
  // Each round moves the page by 1 second and then gives it 30 ms of real time, longer than the
  // server's 20 ms beat, so new bytes can arrive in between. That makes 90 seconds of page time,
  // far past the 31 that end a silent upload in the test above.
  for (let second = 0; second < 90; second++) {
    await guest.clock.runFor(1000);
    await guest.waitForTimeout(30);
  }
  isSaved = true;
  await guest.getByText('Dziękujemy').waitFor();
  busy.close();
});

test('zdjęcia, które nie doszły, czekają nad inną grą, aż gość do nich wróci', async () => {
  const party = await openParty();
  const host = await party.server.host();
  host.emit('screen_switch', { mode: 'guest-photos' });
  const guest = await visit(browser, 'phone', `${party.server.guestUrl}/gra`);
  await guest
    .frameLocator('#game')
    .locator('input')
    .setInputFiles([file('dobre.jpg')]);
  // Only the first upload is caught, and it fails when the test says so; the retry goes through
  // normally.
  const held = new Promise<() => unknown>((done) =>
    guest.route('**/upload', (route) => done(() => route.abort()), { times: 1 }),
  );
  await guest.frameLocator('#game').getByRole('button', { name: 'Wyślij', exact: true }).click();
  const fail = await held;
  host.emit('screen_switch', { mode: 'quiz' });
  const quiz = guest.frameLocator('#game').getByText('Wpisz swoje imię');
  await quiz.waitFor();
  fail();
  await tap(guest, 'Zdjęcia się nie wysłały');
  // The quiz has taken over `#game`, so the unsent photos live in a second iframe, recognised by
  // having no id.
  const photos = guest.frameLocator('iframe:not([id])');
  await photos.getByText('spróbuj jeszcze raz').waitFor();
  await photos.getByRole('button', { name: 'Wyślij', exact: true }).click();
  await photos.getByText('Dziękujemy').waitFor();
  await tap(guest, 'Wróć do gry');
  // A click succeeds only if nothing covers the element, which proves that the photo page no
  // longer lies over the quiz.
  await quiz.click();
  expect(await guest.locator('iframe').count()).toBe(1);
  expect((await party.get('guest-photos/status')).total).toBe(1);
});

test('gość dowiaduje się, który plik z paczki nie wszedł', async () => {
  const party = await openParty();
  const guest = await visit(browser, 'phone', `${party.server.guestUrl}/goscie`);
  // The second file keeps the name and type of a JPEG, but its content is 99 zero bytes, so it has
  // to be refused by content while the good one gets in.
  await guest
    .locator('input')
    .setInputFiles([file('dobre.jpg'), { ...file('zepsute.jpg'), buffer: Buffer.alloc(99) }]);
  await tap(guest, /^Wyślij$/);
  await guest.getByText('Dziękujemy').waitFor();
  expect(await guest.getByRole('alert').innerText()).toMatch(
    /galerii:\s+zepsute.jpg\s+Nieobsługiwany format/,
  );
});

test('samotna para z fotobudki stoi na wyniku, a z drugim zdjęciem zaczyna się przemieniać', async () => {
  const party = await openParty();
  const tv = await openTv(`${party.server.url}/booth-live-screen.html`);
  await tv.getByText('Czekam na zdjęcia').waitFor();
  const spec = { fileName: 'drugie.jpg', base64: JPEG.toString('base64') };
  await party.post('booth-live/start');
  await party.post('booth-live/push-items', { items: [{ kind: 'ai-pair', key: 'a', raw: spec, ai: spec }] });
  // Attached is enough here: the phase matters, not whether the element already has a visible box.
  await tv.locator('.visible [data-phase="hold"]').waitFor({ state: 'attached' });
  await party.post('booth-live/push-items', { items: [{ kind: 'classic', key: 'b', file: spec }] });
  // The order follows the loop: the pair morphs, the single picture follows as a direct child of
  // its frame, and then the pair returns from its raw phase.
  for (const selector of ['[data-phase="morph"]', '> img', '[data-phase="raw"]'])
    await reaches(tv, `.frame.visible ${selector}`);
});
