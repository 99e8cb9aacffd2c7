/*
 * Drives the host's phone panel in a real browser while a host socket watches what reaches the
 * server. The tests cover switching the TV, embedded game panels, guest Wi‑Fi, pairing, and
 * several kinds of poor connection. The browser is shared, but each test gets a new server and
 * host socket. Where a message is awaited, the listener is set up before the action that triggers
 * it, since a message that has already passed would not be seen again.
 */
import type { Browser, BrowserContextOptions, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { DEVICES, openBrowser, visit } from '../../../test/browser.ts';
import { openRouter } from '../../../test/router.ts';
import { next, startTestServer, type TestServer, type TestSocket } from '../../../test/server.ts';

const SMALL: BrowserContextOptions = { viewport: { width: 360, height: 640 } };

let browser: Browser;
let server: TestServer;
let host: TestSocket;

beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());
beforeEach(async () => {
  server = await startTestServer();
  host = await server.host();
});
afterEach(async () => {
  // The browser outlives the test, so its contexts are closed here, before the server, and no
  // panel is left trying to reconnect to a server that has gone.
  await Promise.all(browser.contexts().map((device) => device.close()));
  await server.close();
});

const poll = <T>(read: () => T) => expect.poll(read);
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });
const tab = (page: Page, name: string) =>
  page.getByRole('navigation', { name: 'Zakładki' }).getByText(name).tap();
const pill = (page: Page) => page.getByTitle('Co jest teraz na TV');
/**
 * Role names match by substring by default, so a tile may carry more text than the name given
 * here; Quiz alone must match in full.
 */
const tile = (page: Page, name: string) =>
  page.locator('#tab-tv').getByRole('button', { name, exact: name === 'Quiz' });

/**
 * Works only while the TV is still on its starting mode: after a switch the pill shows another
 * name and the wait for "Prezentacja" would time out.
 */
async function openPanel(address = server.url, options: BrowserContextOptions = SMALL): Promise<Page> {
  const page = await visit(browser, 'phone', `${address}/admin-pwa.html`, options);
  if (address === server.url) await pill(page).getByText('Prezentacja').waitFor();
  return page;
}

/**
 * The returned hash includes the '#', so it can be appended straight to a page address.
 */
async function adminKey(): Promise<string> {
  const { url } = await (await fetch(`${server.url}/api/admin-pwa-qr`)).json();
  return new URL(url).hash;
}

test('kafelek przełącza telewizor, a drugi telefon gospodarza idzie za nim', async () => {
  const tv = await visit(browser, 'tv', `${server.url}/screen-controller.html`, {
    viewport: { width: 480, height: 270 },
  });
  const [mine, other] = await Promise.all([openPanel(), openPanel()]);
  // Quiz appears twice so that returning to an earlier mode is tested as well as leaving it.
  for (const [name, mode] of [
    ['Quiz', 'quiz'],
    ['Ekran komputera', 'desktop-share'],
    ['Quiz', 'quiz'],
  ] as const) {
    await tile(mine, name).tap();
    await tv.locator(`#view-${mode}`).waitFor();
    for (const page of [mine, other]) {
      await poll(() => pill(page).innerText()).toBe(`TV: ${name}`);
      // Comparing the whole list means exactly one tile may be pressed; a leftover mark on the
      // previous one would fail here.
      expect(await page.locator('#tab-tv [aria-pressed=true]').allInnerTexts()).toEqual([
        expect.stringContaining(name),
      ]);
    }
  }
});

test('trzy palce dają kamerę na telewizor, a drugi raz wraca trwająca gra', async () => {
  const page = await openPanel();
  await tile(page, 'Quiz').tap();
  await pill(page).getByText('Quiz').waitFor();
  const swipe = () =>
    page.evaluate(() => {
      // The fingers lie 40 pixels apart: they start at 50, 90 and 130 and move to 150, 190 and
      // 230, so each travels 100 pixels to the right. The touch points keep their identifiers,
      // which is what ties the move to the start.
      const fingers = (x: number) =>
        [0, 1, 2].map(
          (identifier) =>
            new Touch({ identifier, target: document.body, clientX: x + identifier * 40, clientY: 300 }),
        );
      for (const [type, x] of [
        ['touchstart', 50],
        ['touchmove', 150],
      ] as const) {
        document.body.dispatchEvent(new TouchEvent(type, { touches: fingers(x), bubbles: true }));
      }
    });
  await swipe();
  await poll(() => pill(page).innerText()).toBe('TV: Kamera');
  // Listening begins before the second swipe, and the condition on the mode skips any late message
  // about the camera.
  const back = next(host, 'screen_switch', ({ mode }) => mode === 'quiz');
  await swipe();
  await back;
  await poll(() => pill(page).innerText()).toBe('TV: Quiz');
});

test('panel gry zostaje wczytany pod innymi i wraca po ponownym otwarciu telefonu', async () => {
  const page = await openPanel();
  await tab(page, 'Admin');
  await page.locator('.picker').getByRole('button', { name: 'Quiz', exact: true }).tap();
  const quiz = page.frameLocator('iframe[title="Admin Quiz"]');
  // This text is typed and not saved by any button, so finding it again after visiting another
  // panel shows that the frame was hidden and not loaded anew.
  await quiz.getByLabel('Nazwa Drużyny A:').fill('Ekipa Zosi');
  await page.getByRole('combobox', { name: 'Panel' }).selectOption('kamera');
  await page.getByText('Jakość na TV').waitFor();
  await button(page, '☰ Wszystkie').tap();
  await page.locator('.picker').getByRole('button', { name: 'Quiz', exact: true }).tap();
  expect(await quiz.getByLabel('Nazwa Drużyny A:').inputValue()).toBe('Ekipa Zosi');

  await button(page, '📺 DAJ NA TV').tap();
  await button(page, '✓ JEST NA TV').waitFor();
  // After the reload nothing is tapped: the panel itself must come back to the same game, and the
  // button must still show that it is on TV.
  await page.reload();
  await quiz.getByLabel('Nazwa Drużyny A:').waitFor();
  await button(page, '✓ JEST NA TV').waitFor();
});

test('z panelu gry trafia się do sieci dla gości: złe hasło wraca z powodem, dobre działa w każdej grze', async () => {
  const page = await openPanel();
  await tab(page, 'Admin');
  await page.locator('.picker').getByRole('button', { name: 'Quiz', exact: true }).tap();
  const quiz = page.frameLocator('iframe[title="Admin Quiz"]');
  await quiz.getByRole('button', { name: '1 Wi‑Fi' }).tap();
  await quiz.getByRole('button', { name: 'Przejdź do ustawień Wi‑Fi →' }).tap();
  // The keyboard types into whatever has focus, so the test first waits until the link from the
  // game panel has put the cursor in the network name field.
  await poll(() => page.locator('#wifi-ssid:focus').count()).toBe(1);
  await page.keyboard.type('Sala Weselna');
  // Seven characters, one below the minimum of eight. The rejected text must stay in the field so
  // that it can be corrected.
  await page.getByPlaceholder('hasło sieci').fill('krótkie');
  await button(page, '💾 Zapisz sieć').tap();
  await page.getByText('Hasło sieci WPA/WPA2 ma co najmniej 8 znaków').waitFor();
  expect(await page.getByPlaceholder('hasło sieci').inputValue()).toBe('krótkie');
  await page.getByPlaceholder('hasło sieci').fill('gorzko-gorzko');
  await button(page, '💾 Zapisz sieć').tap();
  await page.getByText('✅ Zapisano „Sala Weselna”.').waitFor();
  await page.getByAltText('Kod QR sieci').waitFor();
  // Turning on the TV code for Wi‑Fi shows that the saved network is used outside the settings
  // form too.
  host.emit('tv_qr_toggle', { key: 'wifi' });
  expect(await next(host, 'tv_qr_state', ({ show }) => show.wifi)).toMatchObject({ ssid: 'Sala Weselna' });

  // A second panel must learn the saved network from the server, as it took no part in saving it.
  const other = await openPanel();
  await tab(other, 'Ustawienia');
  await other.getByText('Zapisana sieć: „Sala Weselna”.').waitFor();
  expect(await other.getByPlaceholder('hasło sieci').getAttribute('type')).toBe('password');
  // Switching to an open network must also drop the stored password, and the check below compares
  // the whole settings object for that reason.
  await other.getByLabel('Zabezpieczenie').selectOption('nopass');
  await button(other, '💾 Zapisz sieć').tap();
  await other.getByText('✅ Zapisano').waitFor();
  host.emit('wifi_settings_get');
  expect(await next(host, 'wifi_settings')).toEqual({ ssid: 'Sala Weselna', password: '', type: 'nopass' });
});

test('koniec imprezy wygasza tablety gości dopiero po potwierdzeniu, a ten sam przycisk je wznawia', async () => {
  // A guest socket stands in for a tablet. It waits for its first state, so the panel can count
  // one connected device.
  const guest = await server.guest();
  guest.emit('guest_hub_join');
  await next(guest, 'guest_app');
  const page = await openPanel();
  await tab(page, 'Ustawienia');
  await page.getByText('Połączone teraz: 1.').waitFor();
  // Each handler serves one dialog: the first question is refused, the second accepted. The end of
  // the party is awaited only from the second tap on.
  page.once('dialog', (question) => question.dismiss());
  await button(page, /Koniec duvadoy/).tap();
  page.once('dialog', (question) => question.accept());
  const ended = next(guest, 'guest_app', (app) => app.ended);
  await button(page, /Koniec duvadoy/).tap();
  await ended;
  const woken = next(guest, 'guest_app', (app) => !app.ended);
  await button(page, /Wznów tablety/).tap();
  await woken;
});

test('telefon przechodzi na HTTPS razem z kluczem i dalej steruje telewizorem', async () => {
  // Certificate errors are ignored so that the move to HTTPS is not stopped by a browser warning
  // page.
  const context = await browser.newContext({ ...DEVICES.phone, ignoreHTTPSErrors: true });
  const page = await context.newPage();
  // The panel opens at the guest address with the key in the fragment. The switch arriving at the
  // host afterwards shows that the key was still in force after the change of protocol.
  await page.goto(`${server.guestUrl}/admin-pwa.html${await adminKey()}`);
  await page.waitForURL(`https://*:${server.httpsPort}/admin-pwa.html`);
  const switched = next(host, 'screen_switch', ({ mode }) => mode === 'quiz');
  await tile(page, 'Quiz').tap();
  await switched;
  await pill(page).getByText('Quiz').waitFor();
});

test('obcy telefon niczego nie przełączy i dowiaduje się, jak go sparować', async () => {
  const page = await visit(browser, 'phone', 'about:blank');
  // Runs before the page's own scripts and marks the HTTPS redirect as already tried, so the panel
  // stays on HTTP and shows the warning expected below. A blank page is opened first because the
  // script must be registered before the panel loads.
  await page.addInitScript(() => sessionStorage.setItem('tramvela_https_redirect_tried', '1'));
  await page.goto(`${server.guestUrl}/admin-pwa.html`);
  await page.getByText('Telefon niesparowany').waitFor();
  await button(page, 'Rozumiem').tap();
  await page.getByText('Ekran może gasnąć na HTTP.').waitFor();
  await button(page, 'Zamknij').tap();
  await tile(page, 'Quiz').tap();
  await button(page, 'Rozumiem').tap();
  // The tap must leave no tile marked, and the HTTP warning closed earlier must not come back with
  // the pairing message.
  expect(await page.locator('#tab-tv [aria-pressed=true]').count()).toBe(0);
  expect(await page.getByText('Ekran może gasnąć').isVisible()).toBe(false);
});

test('kafelek dotknięty na wolnym łączu zaraz po otwarciu panelu nie przepada', async () => {
  const page = await visit(browser, 'phone', 'about:blank', SMALL);
  // Holds each socket back for 700 ms, so the tile can be tapped before the connection exists. The
  // tap must be kept and carried out once the line opens.
  await page.routeWebSocket(/socket\.io/, (line) => void setTimeout(() => line.connectToServer(), 700));
  await page.goto(`${server.url}/admin-pwa.html`);
  await tile(page, 'Tramvela Booth').tap();
  await pill(page).getByText('Booth').waitFor();
});

test('po spacerze poza zasięg panel wraca sam i nie wysyła niczego, co dotknięto bez połączenia', async () => {
  const page = await visit(browser, 'phone', 'about:blank', SMALL);
  // Does nothing until a socket opens; each new connection replaces it, so it closes the latest
  // line.
  let cut = async () => {};
  let inRange = true;
  await page.routeWebSocket(/socket\.io/, (line) => {
    // Przechwycone gniazdo otwiera się także bez sieci.
    if (!inRange) return line.close();
    line.connectToServer();
    cut = () => line.close();
  });
  await page.goto(`${server.url}/admin-pwa.html`);
  await pill(page).getByText('Prezentacja').waitFor();
  await button(page, '📶 Test').first().tap();
  const walk = page.getByRole('dialog', { name: 'Test sieci na sali' });
  await walk.getByText(/zasięg$/).waitFor();
  // The order matters: new sockets are refused and the context is offline before the current line
  // is cut, otherwise the panel could reconnect at once.
  inRange = false;
  await page.context().setOffline(true);
  await cut();
  await page.getByText('Brak połączenia z serwerem.').waitFor();
  expect(await walk.isVisible()).toBe(false);
  await page.locator('header').getByLabel('0 z 5').waitFor();
  // Two actions made without a connection, a tile and the volume slider. Neither may reach the
  // server later.
  await tile(page, 'Quiz').tap();
  await page.locator('#games-volume').fill('20');
  // The host sets another volume meanwhile. After the return the panel must read 60% from the
  // server, not the 20 chosen offline.
  host.emit('games_volume', { volume: 0.6 });
  await next(host, 'games_volume');

  // The recorders are attached before the network returns, so anything the panel had queued would
  // be caught.
  const stars: number[] = [];
  host.on('wifi_signal', (signal) => stars.push(signal.stars));
  const heard: string[] = [];
  host.on('screen_switch', ({ mode }) => heard.push(mode));
  await page.context().setOffline(false);
  inRange = true;
  await poll(() => page.locator('#games-volume-label').innerText()).toBe('60%');
  expect(await page.getByText('Brak połączenia z serwerem.').count()).toBe(0);
  await tile(page, 'Ekran komputera').tap();
  await pill(page).getByText('Ekran komputera').waitFor();
  // If the offline tap had been sent late, 'quiz' would stand in this list as well. The later tap
  // shows that the panel can still switch the TV.
  expect(heard).toEqual(['desktop-share']);
  // Laptop dowiaduje się, że telefon był bez zasięgu, a potem, że wrócił.
  await poll(() => stars).toContain(0);
  // Looks at the latest value only, because the zero from the time out of range stays in the list.
  await poll(() => stars.at(-1)).toBeGreaterThan(0);
});

test('Wi‑Fi urywa się, gdy panel pierwszy raz się wczytuje, a on i tak się otwiera', async () => {
  // The cut comes after three different amounts of data, so it hits different points of loading.
  // Each run has its own router, which keeps the cuts from affecting one another.
  await Promise.all(
    [1500, 9000, 60_000].map(async (bytes) => {
      const router = await openRouter(server.port);
      router.breakAfter(bytes, 3000);
      const page = await visit(browser, 'phone', 'about:blank', SMALL);
      // Scripts cut off halfway may throw errors, and here those are expected, so the listeners
      // already on the page are removed.
      page.removeAllListeners('pageerror');
      // Strona, która się urwała, nigdy nie kończy się wczytywać.
      await page.goto(`http://127.0.0.1:${router.port}/admin-pwa.html`, { waitUntil: 'commit' });
      await pill(page).getByText('Prezentacja').waitFor();
    }),
  );
});

test('panel gry otwarty w chwili, gdy łącze zamilkło, wczytuje się sam', async () => {
  const router = await openRouter(server.port);
  const page = await visit(browser, 'phone', 'about:blank', SMALL);
  // The clock is replaced before the panel loads, so timers the page starts are under the test's
  // control from the beginning.
  await page.clock.install();
  await page.goto(`http://127.0.0.1:${router.port}/admin-pwa.html`);
  await pill(page).getByText('Prezentacja').waitFor();
  await tab(page, 'Admin');
  // Set only after the panel itself is ready, so the silence hits the loading of the game frame
  // and not the panel around it.
  router.breakAfter(1, 1000, { silently: true });
  await page.locator('.picker').getByRole('button', { name: 'Quiz', exact: true }).tap();
  // This pause is real time, unlike the loop below, which moves the page's clock by 20 seconds in
  // steps of one. The short steps return to the test in between, instead of passing the whole
  // period in one call.
  await page.waitForTimeout(2500);
  for (let second = 0; second < 20; second++) await page.clock.runFor(1000);
  await page.frameLocator('iframe[title="Admin Quiz"]').getByLabel('Nazwa Drużyny A:').waitFor();
  router.off();
});
