/*
 * Plays whole games through a real server, with browser pages for the TV, the panel and a team's
 * tablet, and bare sockets for the other tables. The tests share one server and one browser; the
 * long test replaces the server variable after a crash, and the last test goes on with that new
 * one. Most waits are for visible text, so the order of presses and waits is what keeps the steps
 * in sync.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../../test/browser.ts';
import { openRouter } from '../../../../test/router.ts';
import { next, startTestServer, type TestServer } from '../../../../test/server.ts';
import { tappedOnEntry } from '../../../../test/tapped-on-entry.ts';
import { crashOnceSaved, TABLE_NAMES } from '../../../../test/team-tablets.ts';

const LONG = '/uploads/sfx/intro_loop.mp3';
/**
 * Tiles pair up in order, a fragment followed by its decade, which gives three pairs with the
 * answers Lata 80, Lata 60 and Lata 2000.
 */
const tracks = [
  ['Neonowe miasto', LONG],
  ['dekady 80', LONG],
  ['Zgubiony plik', '/uploads/nie-ma.mp3'],
  ['dekady 60', LONG],
  ['Ostatni autobus', LONG],
  ['dekady 00', LONG],
].map(([displayName, audio], place) => ({ id: `u${place}`, displayName, audio }));

let server: TestServer;
let browser: Browser;
beforeAll(async () => {
  [server, browser] = await Promise.all([startTestServer(), openBrowser()]);
  // The first game has a single tile, so no pair can be formed and loading it must be refused.
  const games = [
    { id: 'pusta', name: 'Jeden kafelek', tracks: tracks.slice(0, 1) },
    { id: 'g', name: 'Próba', tracks },
  ];
  writeFileSync(join(server.dataDir, 'music-games.json'), JSON.stringify({ legacyImport: 2, games }));
});
afterAll(() => Promise.all([browser.close(), server.close()]));

async function otherTable(name: string) {
  const socket = (await server.guest())
    .emit('dek_hello', { token: name })
    .emit('dek_join', { name, token: name });
  // Waiting for a non-null me ensures the team is seated before the test goes on. The name doubles
  // as the token, so the same call after a crash returns to the same team.
  await next(socket, 'dek_me', ({ me }) => me !== null);
  return socket;
}

test('gość nie zna odpowiedzi i nie steruje, a prowadzący słyszy, czemu gra się nie wczytała', async () => {
  const host = (await server.host()).emit('dek_register', { role: 'admin' });
  expect(await next(host.emit('dek_load', { gameId: 'inna' }), 'dek_error')).toMatch('Nie ma takiej gry');
  expect(await next(host.emit('dek_load', { gameId: 'pusta' }), 'dek_error')).toMatch('nie ma par');
  const guest = (await server.guest())
    .emit('dek_register', { role: 'admin' })
    .emit('dek_load', { gameId: 'g' });
  // Registering as admin from a guest socket must not bring the list of pairs, which holds the
  // answers, and its dek_load must leave no game loaded.
  expect((await next(guest, 'dek_state')).pairs).toBeUndefined();
  expect((await next(guest.emit('dek_games_get'), 'dek_games')).current).toBeNull();
});

test('cała gra z sześcioma drużynami, uśpionym tabletem i awarią serwera', async () => {
  // The tablet alone connects through the router, so switching that off cuts one team while the
  // TV, panel and other tables stay online.
  const router = await openRouter(server.port);
  (await server.host()).emit('screen_switch', { mode: 'dekady' });
  const tv = await visit(browser, 'laptop', `${server.url}/dekady/screen.html`);
  const panel = await visit(browser, 'laptop', `${server.url}/dekady/admin-pwa.html?pwa=1`, {
    viewport: { width: 390, height: 590 },
  });
  // Accepts the confirmation questions that several panel buttons ask; otherwise those presses
  // would have no effect.
  panel.on('dialog', (question) => question.accept());
  const press = (name: string) => panel.getByRole('button', { name }).first().click();
  const tablet = await visit(browser, 'phone', `${router.url}/dekady/tablet.html?solo=1`, {
    deviceScaleFactor: 1,
  });
  await panel.getByRole('option', { name: 'Próba' }).waitFor({ state: 'attached' });
  await press('Wczytaj grę');
  let tables = await Promise.all(TABLE_NAMES.map(otherTable));
  // Reads tables at the moment of the call, because the sockets are replaced after the crash.
  // Labels repeat by place: two labels over five tables give 80, 60, 80, 60, 80.
  const othersAnswer = (labels: string[], round: number) =>
    tables.map((table, place) =>
      table.emit('dek_answer', { label: labels[place % labels.length] ?? '', round, token: '' }),
    );
  // Differs from a seated team's name just in the case of a letter, and must still count as taken.
  await tablet.getByPlaceholder('np. Stolik 5').fill('stolik 7');
  await tablet.keyboard.press('Enter');
  await tablet.getByText('Ta nazwa jest zajęta').waitFor();
  await tablet.getByPlaceholder('np. Stolik 5').fill('Królowie');
  await tablet.getByText('Gramy!').click();
  await tablet.getByText('Gotowi!').waitFor();
  await tablet.getByText('Zmień nazwę').click();
  await tablet.getByPlaceholder('np. Stolik 5').fill('Królowie parkietu');
  router.off();
  await tablet.getByText('Brak połączenia').waitFor();
  // Saved while offline; the new name has to reach the server after reconnecting, as the podium at
  // the end confirms.
  await tablet.getByText('Zapisz', { exact: true }).click();
  router.on();
  await tablet.getByText('Gotowi!').waitFor();

  await press('▶ Pytanie');
  await tablet.getByText('Z której dekady?').waitFor();
  router.off();
  await tablet.getByText('Brak połączenia').waitFor();
  // Chosen without a connection: the tablet shows the choice at once, and the TV counts it when
  // the router is back on.
  await tablet.getByText('Lata 80').click();
  await tablet.getByText('Wybrane: Lata 80').waitFor();
  router.on();
  await tv.getByText('Odpowiedziało: 1 z 6').waitFor();
  // Answers carrying a wrong round number must be dropped. If they counted, these tables would be
  // stuck with Lata 60 and the correct ones below would be lost.
  othersAnswer(['Lata 60'], 99);
  othersAnswer(['Lata 80', 'Lata 60'], 1);
  await tablet.getByText('Dobrze! +11 pkt ⚡ najszybsi!').waitFor();
  await tv.getByText('♪ Neonowe miasto').waitFor();

  await panel.getByLabel('Czas po muzyce').selectOption('15');
  await press('Następne');
  await tablet.getByText('Jeden dotyk').waitFor();
  // The crash waits until the second question is in the saved file, under the phase name resume.
  // The restarted game then stands at index 1 and waits to be asked again.
  server = await crashOnceSaved(server, 'dekady-stan.json', { phase: 'resume', index: 1 });
  tables = await Promise.all(TABLE_NAMES.map(otherTable));
  await panel.getByText('czeka', { exact: true }).waitFor();
  // Dopóki tablet nie wróci, pokazuje pytanie sprzed awarii, a odpowiedź na nie przepada.
  await tablet.getByText('Lata 2000').waitFor({ state: 'detached' });
  await press('▶ Pytanie');
  await tablet.getByText('Lata 2000').click();
  // The round is 3 although this is the second pair, because asking it again after the crash
  // opened a new round.
  othersAnswer(['Lata 60', 'Lata 80', 'Lata 80', 'Lata 80', 'Lata 80'], 3);
  await tablet.getByText('Niestety').waitFor();

  await press('Następne');
  await tablet.getByText('Z której dekady?').waitFor();
  router.off();
  await tablet.getByText('Brak połączenia').waitFor();
  await tablet.getByText('Lata 60').click();
  // The reveal happens while the tablet is offline, so its stored choice arrives too late and must
  // bring a message, not points.
  await press('✅ Odpowiedź');
  router.on();
  await tablet.getByText('odpowiedź nie dotarła na czas').waitFor();
  await press('Zakończ');
  await tablet.getByText('Wasz wynik: 11 pkt').waitFor();
  await tv.getByText('MISTRZOWIE DEKAD').waitFor();
  // The first table has at least 20 points from two correct answers, the tablet 11, and two tables
  // 10. The headings therefore run second, first, third, with the tied teams sharing one step.
  expect(await tv.locator('.podium h2').allTextContents()).toEqual([
    'Królowie parkietu',
    'Rodzina Pana Młodego',
    'Ciocie\u00a0z\u00a0Radomia, Stolik\u00a07',
  ]);
  await tv.locator('.podium .shared').getByText('10 pkt').waitFor();
});

test('drugie stuknięcie w „Gramy!” nie odpowiada na pytanie, a drużyna wraca do siebie z innego telefonu', async () => {
  const host = (await server.host())
    .emit('dek_register', { role: 'admin' })
    .emit('dek_load', { gameId: 'g' });
  // The question is running before the team joins, so the answer buttons appear right after the
  // entry form.
  host.emit('dek_question');
  const tablet = await visit(browser, 'phone', `${server.guestUrl}/dekady/tablet.html?solo=1`);
  await tablet.getByPlaceholder('np. Stolik 5').fill('Niecierpliwi');
  const tapped = await tappedOnEntry(tablet, '.choice');
  await tablet.getByText('Gramy!').click();
  // The tap made on entry must hit no answer, while the deliberate one that follows has to work.
  expect(await tapped()).toBe('nic');
  await tablet.getByText('Lata 2000').click();
  await tablet.getByText('Wybrane: Lata 2000').waitFor();

  await tablet.close();
  const other = await visit(browser, 'phone', `${server.guestUrl}/dekady/tablet.html?solo=1`);
  await other.getByPlaceholder('np. Stolik 5').fill('niecierpliwi');
  await expect
    .poll(async () => {
      // One submission may come before the offer to take over the team is available, so the form
      // is sent again until the question appears.
      await other.keyboard.press('Enter');
      return other.getByText('To Wy?').isVisible();
    })
    .toBe(true);
  await other.getByText('Tak, to my').click();
  await other.getByText('Wybrane: Lata 2000').waitFor();
});
