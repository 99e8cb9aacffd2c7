/*
 * Plays the game in a real browser against a running test server, with the phone, the TV and the
 * host panel open as separate pages. The tests cover what sockets alone can't show: reloads, lost
 * connections, sounds, dialogs and the editor. One server and one browser serve the whole file, so
 * game state passes from one test to the next; some tests therefore reset the game at the end or
 * open the lobby themselves. Browser contexts are closed after each test, which takes their pages
 * and connections away.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../../test/browser.ts';
import { insist } from '../../../../test/insist.ts';
import { pnmQuestions, writePnmSet } from '../../../../test/pnm.ts';
import { openRouter } from '../../../../test/router.ts';
import { next, startTestServer, type TestServer } from '../../../../test/server.ts';

let server: TestServer;
let browser: Browser;

beforeAll(async () => {
  // The server and the browser do not depend on one another, so they start side by side. The set
  // is written afterwards because its folder is known from the server.
  [server, browser] = await Promise.all([startTestServer(), openBrowser()]);
  writePnmSet(server.dataDir);
});
afterEach(() => Promise.all(browser.contexts().map((context) => context.close())));
afterAll(() => Promise.all([browser.close(), server.close()]));

test('imię napisane do połowy, gdy telewizor zmienia grę, czeka w niej na resztę liter', async () => {
  const host = (await server.host()).emit('screen_switch', { mode: 'pnm' });
  const phone = await visit(browser, 'phone', `${server.guestUrl}/gra`);
  // The name is typed but not sent, so it exists just in the phone's page when the TV moves on to
  // the quiz.
  await phone.frameLocator('#game').getByPlaceholder('Imię').pressSequentially('Bab');
  host.emit('screen_switch', { mode: 'quiz' });
  const name = phone.frameLocator('#game').getByPlaceholder('Twoje imię...');
  await name.waitFor();
  expect(await name.inputValue()).toBe('Bab');
});

test('cała gra: pilot, tablet przez /gra i telewizor, z przeładowaniem po drodze', async () => {
  // A second set with its own title makes it visible on the panel which of the two is loaded.
  writePnmSet(server.dataDir, { title: 'Druga próba', questions: pnmQuestions() }, 'druga.json');
  const host = (await server.host()).emit('screen_switch', { mode: 'pnm' });
  const tv = await visit(browser, 'laptop', `${server.url}/postaw-na-milion/screen.html`);
  const panel = await visit(browser, 'laptop', `${server.url}/postaw-na-milion/admin-pwa.html`);
  const phone = await visit(browser, 'phone', `${server.guestUrl}/gra`);
  // The phone opens the common address, and the game sits in a frame inside it, so tablet is that
  // frame and not the page.
  const tablet = phone.frameLocator('iframe[src*="postaw-na-milion"]');
  const press = (name: string) => panel.getByRole('button', { name }).click();

  await tablet.getByPlaceholder('Imię').fill('Ala');
  await tablet.getByRole('button', { name: 'Dołącz' }).click();
  // The lobby is not open yet, so the request to join has to wait until the host opens it further
  // down.
  await tablet.getByText('wejdziesz do gry sam').waitFor();
  // Zapisy ruszają, gdy gość zaczął pisać od nowa: wchodzi pod imieniem, które potwierdził.
  await tablet.getByPlaceholder('Imię').fill('Al');
  // Zestaw wczytany drugim panelem nie cofa złota do „Załaduj wybrany zestaw”.
  await panel.getByText('Zestaw: Próba').waitFor();
  host.emit('pnm_register', { role: 'admin' }).emit('pnm_load', { file: 'druga.json' });
  await panel.getByText('Zestaw: Druga próba').waitFor();
  await insist(panel.getByRole('button', { name: 'Zapisy' }));
  await tablet.getByText('Jesteś w grze!').waitFor();
  // Adds a team without a tablet, run by the host. Together with Ala that makes the 2 players in
  // the start button.
  await press('+ Dodaj');
  await press('Start gry (2 graczy)');

  // The right door is found by its text, so the test does not depend on where the answer stands.
  // This matters in later rounds, which have fewer doors.
  const rightDoor = tablet.locator('.door', { hasText: 'Dobra' });
  await press('Sport');
  // Nikt jeszcze nic nie położył: otwarcie zapadni skończyłoby grę obu drużynom.
  const answers = { Odpowiedzi: true, 'Nic nie położyli: Ala, Drużyna': false };
  panel.on('dialog', (dialog) => {
    // The dialog is matched by the start of its message. One that matches neither entry gives an
    // empty pair, so yes is undefined and the dialog is dismissed.
    const [, yes] = Object.entries(answers).find(([start]) => dialog.message().startsWith(start)) ?? [];
    return yes ? dialog.accept() : dialog.dismiss();
  });
  await press('Zamknij zakłady teraz');
  await press('Otwórz zapadnie');
  // The dismissed dialog left the game locked with no money placed. Going back reopens betting for
  // the same question.
  await press('Wróć do zakładów');
  // The host team puts everything on A, a wrong answer, so it drops out in this round and leaves
  // Ala to play on alone.
  await panel.locator('.host-team [data-answer="A"]').getByText('wszystko').click();
  await rightDoor.getByText('wszystko').click();
  // One bundle is taken back, leaving 19 of 20. Ala therefore has to press the ready button, as
  // her table is not full.
  await rightDoor.getByText('−').click();
  await tablet.getByRole('button', { name: 'Gotowe' }).click();
  await tv.getByText('✓ Ala').waitFor();
  // Both pages reload in the middle of the question; the checks after it show that the bet and the
  // phase came back from the server.
  await Promise.all([phone.reload(), tv.reload()]);
  await rightDoor.getByText('19 z 20').waitFor();
  // Nobody presses close here: both teams are ready, and the delay for the host team's slips runs
  // out by itself.
  await tv.getByText('Zakłady zamknięte').waitFor();
  await press('Otwórz zapadnie');
  await tablet.getByText('Patrz na ekran!', { exact: true }).waitFor();
  // The tablet must not give away the result before the TV has opened its trapdoors. The line with
  // the loss is awaited further down, after the TV checks.
  expect(await tablet.getByText('Spadło w zapadnie').count()).toBe(0);
  // 20 bundles are worth 1,000,000 zł, so one is worth 50,000. The host team loses all 20 on the
  // open door, and Ala's 19 on the right one are 950,000.
  await tv.locator('.door.open', { hasText: '1 000 000 zł' }).waitFor();
  await tv.locator('.door.right', { hasText: '950 000 zł' }).waitFor();
  await tv.getByText('Bo tak już jest.').waitFor();
  await tablet.getByText('Spadło w zapadnie').waitFor();

  // These are the door counts for rounds 2 to 8. Index 0 is the second question, which is why the
  // button text uses index + 2.
  for (const [index, doors] of [4, 4, 4, 3, 3, 3, 2].entries()) {
    await press(`Następne pytanie (${index + 2} z 8)`);
    await press('Kuchnia');
    await tablet.getByRole('button', { name: 'Gotowe' }).waitFor();
    expect(await tablet.locator('.door').count()).toBe(doors);
    // Oba stuknięcia w jednej chwili: gotowość zamyka zakłady, więc pliki muszą zdążyć przed nią.
    await rightDoor.evaluate((door) => {
      door.querySelector<HTMLElement>('.all')?.click();
      document.querySelector<HTMLElement>('.ready')?.click();
    });
    // The host team is out, so Ala's ready tap closes betting with no delay and the trapdoors can
    // be opened straight away.
    await press('Otwórz zapadnie');
  }
  await tablet.getByText('Bez strat!').waitFor();
  await press('Pokaż wyniki');
  await tablet.getByText('1. miejsce na 2').waitFor();
  // The \s in the patterns also matches a no-break space, which number formatting may put between
  // groups of digits.
  await tv.locator('[data-place="1"]', { hasText: /Ala\s*950\s000/ }).waitFor();
  await tv.locator('[data-place="2"]', { hasText: /Drużyna\s*0\szł/ }).waitFor();
});

test('zakład, który nie zdążył, widać przy jego pytaniu, a nie przy następnym', async () => {
  // The tablet connects through a router that the test can switch off, which cuts the tablet alone
  // and leaves the host connected.
  const router = await openRouter(server.port);
  const host = (await server.host()).emit('screen_switch', { mode: 'pnm' });
  host.emit('pnm_register', { role: 'admin' }).emit('pnm_settings', { categories: false }).emit('pnm_open');
  const tablet = await visit(browser, 'phone', `${router.url}/postaw-na-milion/tablet.html?solo=1`);
  await tablet.getByPlaceholder('Imię').fill('Ala');
  await tablet.getByRole('button', { name: 'Dołącz' }).click();
  await tablet.getByText('Jesteś w grze!').waitFor();
  host.emit('pnm_start');
  const door = tablet.locator('.door', { hasText: 'Dobra' });
  // Waits until the server has counted one person on a door. Cutting the connection earlier could
  // lose the first bet as well.
  const placed = next(host, 'pnm_state', ({ totals }) => totals?.people.includes(1) === true);
  await door.getByText('wszystko').click();
  await placed;

  router.off();
  await tablet.getByText('Łączę z grą').waitFor();
  // Tapped while disconnected, so the tablet shows a change the server does not know about, and
  // the host closes betting meanwhile.
  await door.getByText('−').click();
  host.emit('pnm_lock');
  router.on();
  const late = tablet.getByText('na czas');
  await late.waitFor();
  // The late change is undone: the door shows the 20 bundles the server accepted, next to the
  // notice that the bet missed its time.
  await door.getByText('20 z 20').waitFor();
  host.emit('pnm_reveal').emit('pnm_next');
  await tablet.getByText('Pytanie 2 z 8').waitFor();
  // The notice belongs to the first question, so it has to disappear once the second one is shown.
  await late.waitFor({ state: 'detached' });
});

test('drużyny, które dołączają jedna po drugiej, słychać jedną fanfarą', async () => {
  const host = await server.host();
  host.emit('screen_switch', { mode: 'pnm' }).emit('pnm_register', { role: 'admin' });
  await next(host.emit('pnm_open'), 'pnm_state', ({ phase }) => phase === 'lobby');
  const tv = await visit(browser, 'laptop', `${server.url}/postaw-na-milion/screen.html`);
  // Each name must appear on the TV before the next team joins, so these are three separate
  // updates and not one.
  for (const name of ['Bolek', 'Lolek', 'Tola']) {
    (await server.guest()).emit('pnm_join', { name });
    await tv.getByText(name).first().waitFor();
    // The gap is short enough for the joins to fall within one fanfare, yet long enough for a
    // second sound to start if it were going to.
    await tv.waitForTimeout(300);
  }
  expect(await tv.locator('audio[src$="win_1.mp3"]').count()).toBe(1);
  // The server is shared, so the game goes back to idle and its teams do not reach the next test.
  await next(host.emit('pnm_reset'), 'pnm_state', ({ phase }) => phase === 'idle');
});

test('zapis dotknięty w przerwie dociera także ze strony wczytanej potem od nowa', async () => {
  const host = (await server.host()).emit('pnm_register', { role: 'admin' });
  await next(host.emit('pnm_open'), 'pnm_state', ({ phase }) => phase === 'lobby');
  const tablet = await visit(browser, 'phone', `${server.guestUrl}/postaw-na-milion/tablet.html?solo=1`);
  await tablet.getByPlaceholder('Imię').fill('Ala');
  await tablet.getByText('Wpisz imię i dołącz do gry.').waitFor();
  await tablet.context().setOffline(true);
  // The page is told about the lost connection by a hand-made event as well, so it reacts without
  // waiting to notice the silence.
  await tablet.evaluate(() => dispatchEvent(new Event('offline')));
  await tablet.getByText('Łączę z grą…').waitFor();
  await tablet.getByRole('button', { name: 'Dołącz' }).click();
  // Leaving the page destroys its memory while still offline. The join can then succeed just from
  // something that outlives the page.
  await tablet.goto('about:blank');
  await tablet.context().setOffline(false);
  await tablet.goto(`${server.guestUrl}/postaw-na-milion/tablet.html?solo=1`);
  await tablet.getByText('Jesteś w grze!').waitFor();
  await next(host.emit('pnm_reset'), 'pnm_state', ({ phase }) => phase === 'idle');
});

test('edytor ściska dwanaście poziomów do ośmiu, nie gubi dobrej odpowiedzi i zapisuje pod tytułem', async () => {
  const page = await visit(browser, 'laptop', `${server.url}/postaw-na-milion/editor.html`);
  // Two questions on each of 12 levels make 24. The right answer is given as the letter 'b', which
  // has to end up as index 1 in the saved file.
  const questions = pnmQuestions(12).map((question) => ({ ...question, correct: 'b' }));
  // The file is written in a single-byte encoding, where \xb3 stands for ł in Windows-1250. It is
  // not valid UTF-8, so the editor has to recognise the encoding for the check on the saved text
  // to pass.
  await page.locator('input[type="file"]').setInputFiles({
    name: 'cudze.json',
    mimeType: 'application/json',
    // Tak zapisuje „ł” polski Windows.
    buffer: Buffer.from(JSON.stringify(questions).replaceAll('numer 1?', 'numer \xb3?'), 'latin1'),
  });
  // Twelve levels go into eight rounds unevenly: even rounds take two levels and so 4 questions,
  // odd rounds take one and have 2.
  await page
    .getByText('24 pytania · 2 kategorie · na poziom: 1:2 2:4 3:2 4:4 5:2 6:4 7:2 8:4 · gotowe do gry')
    .waitFor();
  await page.getByText('● niezapisane').waitFor();
  await page.getByPlaceholder('Tytuł zestawu').fill('Wesele 2025');
  // The outer spaces are typed on purpose; the saved category must come back without them.
  await page.getByPlaceholder('kategoria').first().fill(' Para młoda ');
  await page.getByRole('button', { name: 'Zapisz' }).click();
  await page.getByText('Zapisano „postaw_na_milion_wesele_2025.json”').waitFor();
  // Reads the file from disk rather than the page, so the check covers what the server really
  // stored.
  const saved = JSON.parse(
    readFileSync(join(server.dataDir, 'postaw-na-milion/postaw_na_milion_wesele_2025.json'), 'utf8'),
  );
  expect(saved.questions[0]).toMatchObject({
    question: 'Pytanie numer ł?',
    category: 'Para młoda',
    correct: 1,
    level: 1,
  });
});

test('zapis wbudowanego zestawu tworzy kopię pod nazwą z tytułu', async () => {
  // Starts on an empty page so that the route below is in place before the editor asks for its
  // list.
  const page = await visit(browser, 'laptop', 'about:blank');
  const file = 'postaw-na-milion-100.json';
  // Just the list is faked, to present the test's own file as built in. The questions still come
  // from the server, hence the 16 in the message.
  await page.route('**/api/pnm/files', (route) => route.fulfill({ json: [{ file, own: false }] }));
  await page.goto(`${server.url}/postaw-na-milion/editor.html`);
  await page.getByLabel('Otwórz zestaw').selectOption({ label: `${file} (wbudowany)` });
  await page.getByText('Otwarto wbudowany zestaw (16 pytań). Zapis utworzy Twoją kopię.').waitFor();
  await page.getByRole('button', { name: 'Zapisz' }).click();
  // The name is made from the title of the set, not from the file that was opened, so the built-in
  // file is not overwritten.
  await page.getByText('Zapisano „postaw_na_milion_proba.json”').waitFor();
});
