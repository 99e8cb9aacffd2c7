/*
 * Plays the game through real browsers and raw sockets against one running server. The long first
 * test takes a TV, a host panel, a bride's tablet and a team's phone through two questions, a lost
 * connection and a server crash; the shorter ones cover the final music, the early reveal prompt
 * and an empty queue. They share the server and browser, so teams and state left by one test are
 * still there for the next.
 */
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../../test/browser.ts';
import { openRouter } from '../../../../test/router.ts';
import { next, startTestServer, type TestServer } from '../../../../test/server.ts';
import { crashOnceSaved, TABLE_NAMES } from '../../../../test/team-tablets.ts';

/**
 * Not a constant, because the crash in the first test swaps in another server; later tests and the
 * final cleanup must use that one.
 */
let server: TestServer;
let browser: Browser;
beforeAll(async () => {
  [server, browser] = await Promise.all([startTestServer(), openBrowser()]);
});
afterAll(() => Promise.all([browser.close(), server.close()]));

/**
 * Joins a team over a bare socket, without a browser. The name doubles as the token, so names must
 * differ between tables. It returns only after the server has confirmed the team, so a bet sent
 * next comes from a known team.
 */
async function otherTable(name: string) {
  const socket = (await server.guest())
    .emit('zg_hello', { token: name })
    .emit('zg_team_join', { name, token: name });
  await next(socket, 'zg_me', ({ team }) => team !== undefined);
  return socket;
}

test('cała gra z sześcioma drużynami, uśpionym tabletem i awarią serwera', async () => {
  const router = await openRouter(server.port);
  const tv = await visit(browser, 'laptop', `${server.url}/zgodnosc/screen.html`);
  const panel = await visit(browser, 'laptop', `${server.url}/zgodnosc/admin-pwa.html?pwa=1`, {
    viewport: { width: 390, height: 590 },
  });
  // Playwright dismisses dialogs when nobody listens, which would cancel each action that asks for
  // confirmation.
  panel.on('dialog', (question) => question.accept());
  const press = (name: string) => panel.getByRole('button', { name }).first().click();
  // Drugie imię wpisane, zanim serwer odpowie na pierwsze, nie cofa pierwszego.
  const names = panel.locator('.names input');
  await names.last().waitFor();
  // Both fields are changed inside one call in the page, so the second change happens before any
  // reply to the first can be handled. Separate fill calls would leave time for that reply.
  await names.evaluateAll((fields: HTMLInputElement[]) => {
    for (const [place, field] of fields.entries()) {
      field.value = ['Jan', 'Ola'][place] ?? '';
      field.dispatchEvent(new Event('input'));
      field.dispatchEvent(new Event('change'));
    }
  });
  await panel.getByText('Pani młoda: Ola').waitFor();
  await panel.getByText('Pan młody: Jan').waitFor();
  // Imię wpisywane tutaj nie cofa tego, które w tym czasie zapisał drugi panel.
  await panel.getByPlaceholder('Imię Pana Młodego').click();
  // Typing alone does not commit the field; the Tab below does. In between, a second host saves
  // other names, so the check expects the bride from that host and the groom from this keyboard.
  await panel.keyboard.type('Bartłomiej');
  (await server.host())
    .emit('zg_register', { role: 'admin' })
    .emit('zg_names', { groom: 'Jan', bride: 'Małgorzata' });
  await panel.getByText('Pani młoda: Małgorzata').waitFor();
  await panel.keyboard.press('Tab');
  await panel.getByText('Pan młody: Bartłomiej').waitFor();
  await press('Pokaż grę na TV');
  // With automatic reveal off, the answers wait until the test presses the reveal button itself.
  await panel.getByLabel('Odkryj samo').uncheck();

  // This tablet alone connects through the router, so its link can be cut while the TV, panel and
  // phone stay online.
  const bride = await visit(browser, 'phone', `${router.url}/zgodnosc/tablet.html?solo=1&tablet=1`, {
    viewport: { width: 1024, height: 600 },
    deviceScaleFactor: 1,
  });
  const tap = (name: string) => bride.getByRole('button', { name, exact: true }).click();
  await bride.getByRole('button', { name: 'Małgorzata' }).click();
  const phone = await visit(browser, 'phone', `${server.guestUrl}/zgodnosc/tablet.html`, {
    deviceScaleFactor: 1,
  });
  const team = phone.frameLocator('iframe[src*="zgodnosc"]');
  await team.getByText('To tablet do gry').click();
  await team.getByText('Tak', { exact: true }).click();
  await team.getByText('zajęte').waitFor();
  await team.getByText('Drużyna gości').click();
  await phone.keyboard.type('Rodzina Panny Młodej');
  // The other tables join while the name is typed but not yet sent, so the form has to keep its
  // text through their updates.
  const tables = await Promise.all(TABLE_NAMES.map(otherTable));
  await phone.keyboard.press('Enter');
  await tv.getByText('Rodzina Panny Młodej').waitFor();
  // Stolik to nie gość: quiz wpuściłby go pod tą nazwą.
  expect(await phone.evaluate(() => localStorage.getItem('tramvela_guest_name'))).toBeNull();
  // The name form is open again when the question starts; leaving the field below must bring the
  // team to the betting screen.
  await team.getByText('Zmień nazwę').click();

  await press('▶ Pytanie');
  // Odd places bet on agreement: of places 0 to 4, that is 1 and 3. The pair agrees on this
  // question, so these two tables earn the single points in the final ranking.
  for (const [place, table] of tables.entries())
    table.emit('zg_bet', { value: place % 2 ? 'same' : 'diff', token: '' });
  await bride.getByText('Kto zrobił pierwszy krok?').waitFor();
  await team.getByLabel('Nazwa drużyny').blur();
  // The answer is given with the link down and the tablet still confirms it. The TV learns of it
  // only after the router is back, which shows that the answer was kept and sent later.
  router.off();
  await bride.getByText('Brak połączenia').waitFor();
  await bride.getByRole('button', { name: 'ON Bartłomiej' }).click();
  await bride.getByText('Zapisane').waitFor();
  router.on();
  await tv.getByText('odpowiedziała').waitFor();
  await team.getByText('ZGODNI').click();
  await panel.locator('.groom').getByRole('button', { name: 'JA' }).click();
  await press('💞 Odkryj');
  await team.getByText('Trafiliście! +1').waitFor();
  await tv.getByText('ZGODNI!').waitFor();

  await panel.getByRole('button', { name: 'Ile centymetrów łóżka zostaje w nocy Panu Młodemu?' }).click();
  for (const key of ['1', '8', '0']) await tap(key);
  await tap('Zatwierdź');
  await team.getByText('RÓŻNE').click();
  // The crash has to wait until both the bride's 180 and the team's bet are in the state file;
  // otherwise the restarted server could come up without them.
  const saved = { answers: { bride: 180 }, bets: { t6: 'diff' } };
  server = await crashOnceSaved(server, 'zgodnosc-stan.json', saved);
  const host = (await server.host())
    .emit('screen_switch', { mode: 'zgodnosc' })
    .emit('zg_register', { role: 'admin' });
  // Sent without a value, this withdraws the bride's 180, so her tablet takes a new number, 183.
  host.emit('zg_set_answer', { role: 'bride' });
  for (const key of ['1', '8', '3', 'Zatwierdź']) await tap(key);
  await panel.getByText('183 cm').waitFor();
  // The decimal comma is deliberate input: 196,5 minus 183 must be shown as 13,5.
  host.emit('zg_set_answer', { role: 'groom', value: '196,5' }).emit('zg_reveal');
  await tv.getByText('różnica: 13,5').waitFor();
  await press('To skomplikowane');
  await tv.getByText('To skomplikowane…').waitFor();

  await press('Własne pytanie');
  await panel.getByLabel('Rodzaj').selectOption('wybor');
  await panel.getByRole('textbox', { name: 'Pytanie' }).fill('Kawa czy herbata?');
  await panel.getByLabel('Odpowiedzi (po przecinku').fill('Kawa, Herbata');
  // Prowadzący wyszedł z panelu w pół zdania, na iPhonie bez pytania przeglądarki.
  await panel.reload();
  // No field is filled again after the reload, so saving works only if the draft survived it. The
  // second reload checks the opposite: the question stays and the draft form does not return.
  await press('Zapisz pytanie');
  await panel.getByRole('button', { name: 'Kawa czy herbata?' }).waitFor();
  await panel.reload();
  await panel.getByRole('button', { name: 'Kawa czy herbata?' }).waitFor();
  expect(await panel.getByText('Zapisz pytanie').count()).toBe(0);

  await press('🏁 Wynik');
  // One of the two questions counted as agreement, which gives 50%.
  await team.getByText('1. miejsce · Para: 50% zgodności').waitFor();
  await tv.getByText('Zgrany duet').waitFor();
  // The family team bet right twice and has 2. Two tables were right on the first question and
  // have 1. The other three missed it, and no table bet on the second.
  expect(await tv.locator('.ranking b').allTextContents()).toEqual(
    [2, 1, 1, 0, 0, 0].map((score) => `${score} pkt`),
  );
});

test('fanfara finału milknie, gdy prowadzący zaczyna od nowa', async () => {
  const tv = await visit(browser, 'laptop', `${server.url}/zgodnosc/screen.html`);
  // Returns the file names of the audio elements that are not paused, so several tracks can be
  // reported at once while one fades into another.
  const playing = () =>
    tv.evaluate(() =>
      [...document.querySelectorAll('audio')]
        .filter((audio) => !audio.paused)
        .map((audio) => audio.src.split('/').pop()),
    );
  const host = (await server.host()).emit('zg_register', { role: 'admin' });
  // Waiting for the question bank shows that the registration was handled before the final is
  // requested.
  await next(host, 'zg_bank');
  host.emit('zg_final');
  await expect.poll(playing).toContain('podjum.mp3');
  host.emit('zg_reset');
  await expect.poll(playing).toContain('tlo.mp3');
  // Sama skończyłaby się po 42 s.
  await expect.poll(playing, { timeout: 30_000 }).not.toContain('podjum.mp3');
});

test('„Odkryj” pyta, dopóki stoliki jeszcze obstawiają', async () => {
  const panel = await visit(browser, 'laptop', `${server.url}/zgodnosc/admin-pwa.html?pwa=1`);
  // This table joins and does not bet, so the reveal below comes while a bet is still outstanding.
  await otherTable('Stolik przy oknie');
  const host = (await server.host())
    .emit('zg_register', { role: 'admin' })
    .emit('zg_settings', { auto: false });
  host.emit('zg_open').emit('zg_next');
  for (const role of ['groom', 'bride'] as const) host.emit('zg_set_answer', { role, value: 'me' });
  await next(host, 'zg_state', ({ answered }) => answered.groom && answered.bride);
  // The wait is set up before the click, and the click is not awaited, because it may not finish
  // until the dialog has been answered.
  const question = panel.waitForEvent('dialog');
  void panel.getByRole('button', { name: '💞 Odkryj' }).first().click();
  // The two answers are those of the pair. The total is left open, since teams from earlier tests
  // may be counted too.
  expect((await question).message()).toMatch(/^Odpowiedzi: 2 z \d+\./);
  await (await question).accept();
});

test('bez pytań w kolejce „▶ Pytanie” nie kończy gry, zanim się zaczęła', async () => {
  const panel = await visit(browser, 'laptop', `${server.url}/zgodnosc/admin-pwa.html?pwa=1`);
  const host = (await server.host()).emit('zg_register', { role: 'admin' });
  const { list } = await next(host, 'zg_bank');
  const gold = panel.getByRole('button', { name: '▶ Pytanie' });
  // First an empty queue, then one with a single question: the button must be disabled for the
  // former and enabled for the latter.
  for (const ids of [[], list.slice(0, 1).map(({ id }) => id)]) {
    host.emit('zg_open').emit('zg_select', { ids });
    await expect.poll(() => gold.isDisabled()).toBe(ids.length === 0);
  }
});
