import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import { openBrowser, visit } from '../../../../../test/browser.ts';
import { openRouter } from '../../../../../test/router.ts';
import { next, startTestServer, type TestServer, type TestSocket } from '../../../../../test/server.ts';
import type { Phase } from '../../common/tournament/record.ts';
import { PHASE_MS } from '../../server/tournament-flow.ts';

const SCREEN = '/zazov-uvozi/screen.html';

let server: TestServer;
let browser: Browser;
let host: TestSocket;

beforeAll(async () => {
  Object.assign(PHASE_MS, { preview: 50, countdown: 50 });
  [server, browser] = await Promise.all([startTestServer(), openBrowser()]);
  host = await server.host();
});

afterAll(async () => {
  await browser.close();
  await server.close();
});

async function openTv(address: string, frameMs = 16): Promise<Page> {
  const tv = await visit(browser, 'tv', 'about:blank', { viewport: { width: 480, height: 270 } });
  onTestFinished(() => tv.context().close());
  // Każda klatka to najdłuższy krok gry i nie czeka na obraz, który na zajętym komputerze się wlecze.
  await tv.addInitScript((pause) => {
    let now = 0;
    window.requestAnimationFrame = (frame) =>
      window.setTimeout(() => {
        now += 50;
        frame(now);
      }, pause);
  }, frameMs);
  await tv.goto(address);
  return tv;
}

const screen = (tv: Page) => tv.frameLocator('#game');
const shows = (tv: Page, text: string | RegExp) => screen(tv).getByText(text).waitFor();
const phase = (wanted: Phase) => next(host, 'retro_tournament', (state) => state.phase === wanted);

/** Zegar rundy staje, gdy wynik jest już znany. */
async function clockStops(tv: Page) {
  const clock = screen(tv).locator('#score small');
  const standsStill = () =>
    clock.evaluate(async (face) => {
      const before = face.textContent;
      for (let frame = 0; frame < 40; frame++) await new Promise(requestAnimationFrame);
      return face.textContent === before;
    });
  while (!(await standsStill()));
}

async function startWith(id: string) {
  host.emit('retro_tournament_games', { ids: [id] });
  host.emit('retro_tournament_start', { autoplay: false });
  await phase('howto');
}

test('od panelu do finału: pojedynek w ramce słucha klawiszy drużyn, wąż toczy się na płótnie', async () => {
  const tv = await openTv(server.url + SCREEN, 4);
  const phone = await visit(browser, 'phone', `${server.url}/admin-pwa.html#setup-retro-turniej`);
  onTestFinished(() => phone.context().close());
  const asked: string[] = [];
  phone.on('dialog', (dialog) => {
    asked.push(dialog.message());
    void dialog.accept();
  });
  const tap = (name: string) => phone.getByRole('button', { name }).tap();

  host.emit('retro_tournament_games', { ids: ['waz'] });
  await phone.getByText('Rund: 1 ·').waitFor();
  await phone.getByRole('checkbox', { name: 'Wąż' }).tap();
  await phone.getByRole('checkbox', { name: 'Pojedynek' }).tap();
  await phone.getByText('Rund: 2 ·').waitFor();
  await tap('Start turnieju');
  await tv.locator('#game.ready').waitFor();
  await shows(tv, 'Zjadaj jabłka');
  await tap('Pojedynek');
  await screen(tv).locator('.pad .fire.used').waitFor();
  await tv.keyboard.down('X');
  await shows(tv, 'Czerwoni gotowi');
  await tv.keyboard.up('x');

  const guest = await server.guest();
  void phase('play').then(() => guest.emit('retro_tournament_round_over', { blue: 99, red: 0 }));
  // Niebiescy walą w spust bez przerwy, więc każdy pojedynek przegrywają falstartem.
  const mashing = screen(tv)
    .locator('body')
    .evaluate(async (body) => {
      for (let frame = 0; !body.textContent.includes('Koniec rundy'); frame++) {
        dispatchEvent(new KeyboardEvent(frame % 6 < 3 ? 'keydown' : 'keyup', { key: 'q' }));
        await new Promise(requestAnimationFrame);
      }
    });
  await Promise.all([mashing, tap('Start rundy'), screen(tv).locator('#round.ready').waitFor()]);
  await shows(tv, /w grze \d : 5 +→ +do turnieju/);
  const afterFirst = await screen(tv).locator('.total b').allTextContents();

  await tap('▶ Runda 2: Wąż');
  await shows(tv, 'Runda 2 / 2');
  const [{ lastRound }] = await Promise.all([phase('round_score'), tap('Start rundy')]);
  await tap('Zakończ turniej');
  await shows(tv, 'Wynik końcowy');
  const totals = [Number(afterFirst[0]) + lastRound.blue, Number(afterFirst[1]) + lastRound.red];
  expect(await screen(tv).locator('.total b').allTextContents()).toEqual(totals.map(String));
  expect(asked).toEqual(['Turniej musi mieć co najmniej jedną grę.']);

  host.emit('screen_switch', { mode: 'welcome' });
  await expect.poll(() => phone.locator('#rt-status').textContent()).toBe('Turniej wyłączony');
});

test('wynik rundy skończonej bez sieci dochodzi po powrocie, a ukryte okno nie melduje niczego', async () => {
  const router = await openRouter(server.port);
  await startWith('klocki');
  const unseen = await openTv(`${server.url}${SCREEN}?audioHost=1`);
  const tv = await openTv(router.url + SCREEN);
  await Promise.all([unseen, tv].map((page) => shows(page, 'POKAZ GRY')));
  let scored = false;
  host.on('retro_tournament', (state) => {
    scored ||= state.phase === 'round_score';
  });

  host.emit('retro_tournament_go');
  await screen(tv).locator('#score small').waitFor();
  router.off();
  for (const page of [unseen, tv]) await page.keyboard.down('s');
  for (const page of [unseen, tv]) await page.keyboard.down('ArrowDown');
  await Promise.all([unseen, tv].map(clockStops));
  expect(scored).toBe(false);
  router.on();
  await shows(tv, 'Koniec rundy');
});

test('telewizor odświeżony w środku rundy odlicza, zanim zacznie ją od nowa', async () => {
  await startWith('klocki');
  const tv = await openTv(server.url + SCREEN);
  await shows(tv, 'POKAZ GRY');
  host.emit('retro_tournament_go');
  await screen(tv).locator('#score small').waitFor();
  await tv.reload();
  await screen(tv).locator('.countdown').waitFor();
  await screen(tv).locator('.countdown').waitFor({ state: 'detached' });
  await screen(tv).locator('#score small').waitFor();
});

test('po rundzie koronę ma drużyna, która prowadzi w turnieju', async () => {
  const tv = await openTv(server.url + SCREEN);
  await startWith('klocki');
  host.emit('tournament_played_here');
  async function playRound(blue: number, red: number) {
    host.emit('retro_tournament_go');
    await phase('play');
    host.emit('retro_tournament_round_over', { blue, red });
    await phase('round_score');
  }
  await playRound(0, 5);
  host.emit('retro_tournament_pick', { id: 'statki' });
  await phase('howto');
  await playRound(3, 1);
  await shows(tv, '+87 : +13');
  await screen(tv).locator('.total.red .crown').waitFor();
});

test('gdy pad niebieskich zaśnie, drugi dalej jest czerwonych', async () => {
  await startWith('klocki');
  const tv = await openTv(server.url + SCREEN);
  await shows(tv, 'POKAZ GRY');
  const page = screen(tv).locator('body');
  await page.evaluate(() => {
    const pad = { index: 1, id: '', axes: [], buttons: [{ pressed: true }] };
    Object.assign(navigator, { getGamepads: () => [null, pad] });
  });
  await shows(tv, 'Czerwoni gotowi');
});

test('„Zapisz statki” zapisuje to, co widać w edytorach, choć w międzyczasie przyszedł nowy stan', async () => {
  host.emit('retro_tournament_games', { ids: ['statki'] });
  const phone = await visit(browser, 'phone', `${server.url}/admin-pwa.html#setup-retro-turniej`);
  await phone.getByText('Ustawienie Statków').tap();
  await phone.locator('#rt-ships-red').getByText('6x6').tap();
  await phone.getByRole('checkbox', { name: 'Wąż' }).tap();
  await phone.getByText('Rund: 2 ·').waitFor();
  const [{ shipsBlue }] = await Promise.all([
    next(host, 'retro_tournament', ({ shipsRed }) => shipsRed.boardSize === 6),
    phone.getByText('Zapisz statki').tap(),
  ]);
  expect(shipsBlue.boardSize).toBe(8);

  await phone.locator('#rt-ships-blue').getByText('6x6').tap();
  phone.once('dialog', (dialog) => dialog.accept());
  await Promise.all([
    next(host, 'retro_tournament', ({ active, shipsBlue }) => active && shipsBlue.boardSize === 6),
    phone.getByRole('button', { name: 'Start turnieju' }).last().tap(),
  ]);
});
