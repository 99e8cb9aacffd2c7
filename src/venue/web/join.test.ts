/*
 * Exercises the join pages in a real browser against one test server shared by the tests. Most of
 * the work goes through `open`, which visits `/join` at the local or the guest address with
 * clipboard rights. Where server state matters, a test acts as the host over its socket, waits for
 * the server's answer and then looks at the page or the next broadcast.
 */
import type { Browser } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../test/browser.ts';
import { next, startTestServer, type TestServer } from '../../../test/server.ts';

let browser: Browser;
let server: TestServer;

beforeAll(async () => {
  [browser, server] = await Promise.all([openBrowser(), startTestServer()]);
});
// Pages are closed by closing their contexts; the browser and server stay up for the next test.
afterEach(() => Promise.all(browser.contexts().map((context) => context.close())));
afterAll(async () => {
  await browser.close();
  await server.close();
});

const open = (query = '', guest = false) =>
  visit(browser, 'phone', `${guest ? server.guestUrl : server.url}/join${query}`, {
    permissions: ['clipboard-read', 'clipboard-write'],
  });

test('bez nazwy sieci jest sam kod gry i wejście', async () => {
  const page = await open();
  expect(await page.getByRole('img').count()).toBe(1);
  await page.getByText('Zeskanuj i wejdź do gry:').waitFor();
  expect(await page.getByRole('link', { name: 'Wejdź do gry' }).getAttribute('href')).toMatch(
    /^http:.*\/gra$/,
  );
});

test('nazwa i hasło z cudzysłowami i znacznikami dają się skopiować i niczego nie uruchamiają', async () => {
  const ssid = `U "Basi" <b>& Żuka</b>`;
  // `</script>` would end an inline script early, the `onerror` would run if the text became
  // markup, and `$&` would turn into the matched text if the page were filled in with a plain
  // string `replace`.
  const pass = `</script><img src=x onerror="alert(1)">'$&`;
  const query = `?${new URLSearchParams({ ssid, pass })}`;
  // Clipboard reading needs a secure context, which a plain `http` guest address is not, so a
  // separate page at the server's own address reads the result for both rounds.
  const reader = await open();
  for (const guest of [false, true]) {
    const page = await open(query, guest);
    page.on('dialog', () => {
      throw new Error('Hasło uruchomiło skrypt');
    });
    expect(await page.getByRole('img').count()).toBe(2);
    await page.getByRole('button', { name: 'Skopiuj sieć i hasło' }).click();
    await page.getByText('Skopiowano – połącz się w WiFi').waitFor();
    // The browser refuses clipboard access to a document without focus.
    await reader.bringToFront();
    expect(await reader.evaluate(() => navigator.clipboard.readText())).toBe(`${ssid}\n${pass}`);
    // Emptied so that the second round cannot pass on text left by the first.
    await reader.evaluate(() => navigator.clipboard.writeText(''));
  }
});

test('strona z kodem obcej sieci nie zmienia nazwy sieci na telefonach', async () => {
  const host = await server.host();
  host.emit('wifi_settings_save', { ssid: 'Sala Balowa', password: 'dobrezabawy', type: 'WPA2' });
  await next(host, 'wifi_settings_saved', ({ ok }) => ok);
  // The foreign name travels just in the query; the broadcast below must still carry the saved
  // `Sala Balowa`.
  expect((await fetch(`${server.url}/join?ssid=Sasiad`)).status).toBe(200);
  host.emit('admin_toggle_show_qr_on_phones');
  expect((await next(host, 'qr_codes_on_phones')).wifiSSID).toBe('Sala Balowa');
});

test('bez tunelu /dolacz każe poczekać, a z tunelem prowadzi przez niego', async () => {
  const page = await visit(browser, 'phone', `${server.guestUrl}/dolacz`);
  await page.getByText('Gra nie jest aktywna.').waitFor();
  expect(await page.getByRole('link').count()).toBe(0);

  const host = await server.host();
  host.emit('admin_set_pinggy_url', 'https://impreza.example');
  // The reload has to wait for this answer, or the page could be served before the tunnel address
  // is stored.
  await next(host, 'pinggy_url_set');
  await page.reload();
  const target = 'https://impreza.example/gra';
  expect(await page.getByRole('link', { name: 'Dołącz do gry' }).getAttribute('href')).toBe(target);
  await page.goto(`${server.guestUrl}/join`);
  expect(await page.getByRole('link', { name: 'LTE' }).getAttribute('href')).toBe(target);
  expect(await page.getByRole('link').count()).toBe(2);
});
