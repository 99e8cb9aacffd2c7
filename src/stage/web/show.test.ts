/*
 * Checks the light show, captions, quiz backgrounds and MIDI page in real browser pages against a
 * test server. One browser serves the whole run, while the data folder, server, host socket and
 * Art-Net port are renewed before each test. Tests push changes through a lighting desk, a socket
 * or a page, then wait for the result in the DOM or in a server event. Those waits pace the steps,
 * so their order matters.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, onTestFinished, test } from 'vitest';
import { openDesk, patchTv } from '../../../test/art-net.ts';
import { openBrowser, visit } from '../../../test/browser.ts';
import { temporaryFolder } from '../../../test/folder.ts';
import { next, startTestServer, type TestServer, type TestSocket } from '../../../test/server.ts';

let browser: Browser;
let server: TestServer;
let host: TestSocket;
let artNetPort: number;
beforeAll(async () => {
  browser = await openBrowser();
});
beforeEach(async () => {
  const dataDir = temporaryFolder();
  // The folder is filled before the server starts on it: first the patch for the TV, whose port
  // the desk test needs, then a games file with an empty list.
  artNetPort = await patchTv(dataDir);
  writeFileSync(join(dataDir, 'music-games.json'), JSON.stringify({ legacyImport: 2, games: [] }));
  server = await startTestServer({ dataDir });
  host = await server.host();
});
afterEach(async () => {
  // The browser outlives the test, so pages left open would carry on into the next one.
  for (const context of browser.contexts()) await context.close();
  await server.close();
});
afterAll(() => browser.close());

/** Mały ekran, bo w testach efekty rysuje procesor. */
const openTv = (address: string) =>
  visit(browser, 'tv', server.url + address, { viewport: { width: 320, height: 180 } });
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

test('konsola świateł zmienia motyw, jasność i kolor pokazu w ramce telewizora', async () => {
  const desk = await openDesk(artNetPort);
  onTestFinished(desk.close);
  // Pierwszego położenia konsoli ekran tylko się uczy, więc ma ją zastać ciemną.
  await next(host.emit('screen_switch', { mode: 'dmx-show' }), 'dmx_tv_state');
  // The wait is set up before the TV opens, because the first report comes while the page starts
  // and could otherwise be missed.
  const started = next(host, 'dmx_show_info');
  const show = (await openTv('/screen-controller.html')).frameLocator('#iframe-dmx-show');
  expect(await started).toMatchObject({ total: 395, bankB: 140, activeBank: 'A' });

  // The levels come back as fractions of 255: 51 / 255 = 0.2 is the opacity of the picture and 102
  // / 255 = 0.4 that of the colour wash, with 255, 0, 0 as its red.
  desk.send([51, 255, 0, 255, 255, 0, 0, 102]);
  await next(host, 'dmx_show_info', ({ globalIndex }) => globalIndex === 395);
  await show.locator('#dmx-canvas-wrap[style*="opacity: 0.2"][style*="brightness(0.15)"] canvas').waitFor();
  await show.locator('#dmx-color-wash[style*="opacity: 0.4"][style*="rgb(255, 0, 0)"]').waitFor();
  // Of the 395 presets 140 belong to bank B, so it runs from 256 to 395. A step forward from 395
  // therefore wraps to 256 instead of leaving the bank.
  await next(host.emit('dmx_show_preset_next'), 'dmx_show_info', ({ globalIndex }) => globalIndex === 256);
});

test('motyw, który zawieszał stronę, ma zamiast siebie inny', async () => {
  const tv = await visit(browser, 'tv', 'about:blank', { viewport: { width: 320, height: 180 } });
  // Added while the page is still blank, so it replaces Math.random before the show takes its
  // random number. Times 255 the value is 202.5, and the half keeps rounding down at 202 despite
  // floating-point error.
  await tv.addInitScript('Math.random = () => 202.5 / 255');
  await tv.goto(`${server.url}/dmx-show-screen.html`);
  await tv.locator('html[data-drawn]').waitFor();
});

test('bez WebGL i mikrofonu pokaz nie jest czarny, a logo i napis działają', async () => {
  const tv = await visit(browser, 'laptop', 'about:blank');
  // With no drawing context the visualiser cannot start and the show marks its holder `still`. The
  // socket is followed separately, so the logo and the caption must still arrive.
  await tv.addInitScript('HTMLCanvasElement.prototype.getContext = () => null');
  await tv.goto(`${server.guestUrl}/dmx-show-screen.html`);
  await tv.locator('#dmx-canvas-wrap.still').waitFor();
  host.emit('dmx_show_logo_set', { id: '40' }).emit('dmx_show_style_update', { logo: { visible: true } });
  await tv.locator('img[src^="/img/dmx-logos/40.svg"]').waitFor();
  host.emit('napis2_update', { visible: true, text: '<b>Sto lat</b>' });
  await tv.getByText('<b>Sto lat</b>').first().waitFor();

  await tv.evaluate(`{
    const text = TramvelaDmxText.create();
    text.setContent({ text: 'A <i>\\nB', visible: true, position: 'top' });
    text.applyDmx({ effectIndex: 15, effect: 90, bounce: true });
    text.tickBeat(true, 0);
  }`);
  // Five letters are expected, since the space and the line break get no span of their own. The
  // beat sets `scale(1.220)`, which the browser writes back as `scale(1.22)`.
  const letters = tv.locator('.text-top .fx-wave [style*="scale(1.22)"] .letter');
  expect(await letters.allTextContents()).toEqual([...'A<i>B']);
});

test('napis z telefonu trafia na prezentację do ostatniej litery, a otwarcie panelu nie rusza sceny', async () => {
  const states: unknown[] = [];
  // Collecting begins before the pages open, so the empty list checked later shows that neither
  // the caption work nor opening the panel changed the stage.
  host.on('dmx_tv_state', (state) => states.push(state));
  const [tv, phone] = await Promise.all([
    openTv('/prezentacja-screen.html'),
    visit(browser, 'phone', `${server.url}/admin-pwa.html`),
  ]);
  await button(phone, 'Admin').click();
  await phone.locator('.picker').getByText('Prezentacje').click();
  await button(phone, 'Napis 2.0').click();
  await phone.getByLabel('Tekst napisu').pressSequentially('Ania & Tomek', { delay: 42 });
  await tv.getByText('Ania & Tomek', { exact: true }).first().waitFor();
  await button(phone, 'Ruchome litery').click();
  await button(phone, 'Neon').click();
  await tv.locator('.preset-neon').waitFor();
  host.emit('napis2_update', { text: 'Tort!' });
  await phone.getByText('Napis 2.0 — zmieniono na innym urządzeniu: Tort!').waitFor();
  await button(phone, 'Na TV · WŁ').click();
  await tv.locator('#napis2-layer').waitFor({ state: 'hidden' });
  expect(states).toEqual([]);

  await button(phone, 'Ustawienia').click();
  await phone.evaluate(`document.getElementById('dmx-holder').hidden = false`);
  await phone.getByText('💡 DMX Show', { exact: true }).last().click();
  await button(phone, 'Sceny').click();
  // The wait for the state starts together with the slider move; started after it, the wait could
  // miss the answer and hang.
  await Promise.all([next(host, 'dmx_tv_state'), phone.getByLabel('Dimmer (zasłona wiz)').fill('90')]);
  await phone.getByPlaceholder('Nazwa sceny').fill('Wolny');
  const [{ scenes }] = await Promise.all([next(host, 'dmx_show_bank'), button(phone, '💾 Zapisz').click()]);
  expect(scenes).toMatchObject([{ name: 'Wolny', viz: { dimmer: 90 } }]);
});

test('tło zmienione w czasie wczytywania ramki dochodzi, a Party Quiz ma swoje', async () => {
  for (const name of ['Pierwsze', 'Drugie']) {
    writeFileSync(
      join(server.dataDir, 'prezentacje', `${name}.json`),
      JSON.stringify({ slides: [{ type: 'text', text: name }] }),
    );
  }
  const tv = await openTv('/Screen.html?tvShell=1');
  let letIn = () => {};
  // Holds the frame's request open until `letIn` runs. The executor runs at once, so the empty
  // function above is replaced before the route can use it.
  const held = new Promise<void>((done) => {
    letIn = done;
  });
  await tv.route('**/prezentacja-screen.html*', (route) => held.then(() => route.continue()));
  host.emit('quiz_set_bg_viz', { name: 'Pierwsze' });
  const panel = await visit(browser, 'laptop', 'about:blank');
  await panel.addInitScript(`localStorage.adminActiveSection = 'rozgrywka'`);
  await panel.goto(`${server.url}/admin.html`);
  // Zaznaczenie wraca z serwera, a z nim lista, z której test wybiera dalej.
  await panel.getByLabel('🌈 Tło TV za pytaniami').click();
  await panel.getByLabel('Tło', { exact: true }).selectOption('Drugie');
  await panel.getByLabel('Widoczność').fill('80');
  // Visibility 80 leaves a dim of 1 - 80 / 100 = 0.2. Seeing it means the panel's latest change
  // reached the TV while the frame was still held, so 'Drugie' has to survive the late load.
  await tv.locator('#party-fl-bg-dim[style*="0.2"]').waitFor();
  letIn();
  const background = tv.frameLocator('#party-fl-bg-frame');
  await background.getByText('Drugie').waitFor();

  host.emit('screen_switch', { mode: 'party' }).emit('party_set_bg_viz', { enabled: true });
  await tv.locator('#party-bg-viz-canvas').waitFor();
  expect(await tv.locator('#party-fl-bg').isVisible()).toBe(false);
  host.emit('party_set_fast_bg', { name: 'Pierwsze' });
  await background.getByText('Pierwsze').waitFor();
  expect(await tv.locator('#party-bg-viz-canvas').count()).toBe(0);
});

test('wyłączone tło milknie, a włączone z powrotem gra', async () => {
  const tv = await openTv('/Screen.html?tvShell=1');
  const music = tv.frameLocator('#party-fl-bg-frame').locator('#countdown-alarm');
  // The third pass shows that switching off does not block a later start.
  for (const enabled of [true, false, true]) {
    host.emit('quiz_set_bg_viz', { enabled, name: 'odliczanie' });
    await music.waitFor({ state: enabled ? 'attached' : 'detached' });
  }
});

test('stronę MIDI zobaczy każdy, ale nutę wyśle tylko gospodarz', async () => {
  const page = await visit(browser, 'laptop', `${server.url}/midi-map.html`);
  const row = page.getByRole('row', { name: 'Party Quiz — światło gry' });
  await row.getByRole('button', { name: 'Wyślij nutę' }).click();
  await row.getByText('Nuta wysłana — sterownik może ją zapisać.').waitFor();
  const guest = await server.guest();
  expect(await next(guest.emit('midi_map_list'), 'midi_map_list')).toHaveLength(8);
  // A guest may read the eight-entry list but is refused when sending, even in test mode.
  await next(guest.emit('midi_map_send', { id: 'fam-base', mode: 'test' }), 'admin_auth_required');
});
