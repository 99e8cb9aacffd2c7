/*
 * Runs the game's pages in a real browser against a running test server, often with several
 * devices at once, and checks that they stay in step through reloads, repeated clicks and broken
 * connections. One server and one browser serve the whole file, while the devices opened in a test
 * are closed after it. State kept on the server therefore carries over, which is why tests that
 * play a game end it themselves.
 */
import { strToU8, zipSync } from 'fflate';
import type { Browser } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../../test/browser.ts';
import { insist } from '../../../../test/insist.ts';
import { openRouter } from '../../../../test/router.ts';
import { next, startTestServer, type TestServer } from '../../../../test/server.ts';

let server: TestServer;
let browser: Browser;

beforeAll(async () => {
  [server, browser] = await Promise.all([startTestServer(), openBrowser()]);
});
// Closing the contexts also disconnects their pages, so a leftover screen or remote cannot take
// part in the next test.
afterEach(() => Promise.all(browser.contexts().map((device) => device.close())));
afterAll(() => Promise.all([server.close(), browser.close()]));

test('gra z telefonu prowadzącego, z odświeżeniem wszystkiego w środku rundy, aż do finału', async () => {
  const tv = await visit(browser, 'laptop', `${server.url}/familiada/screen.html`);
  const phone = await visit(browser, 'phone', `${server.url}/admin-pwa.html`);
  // Playwright dismisses dialogs that nobody listens for, which would answer every confirmation
  // with a no.
  phone.on('dialog', (question) => question.accept());
  const tablet = await visit(browser, 'laptop', `${server.url}/familiada/buttons.html`);
  // On the phone the game's panel sits in an iframe, so its controls have to be searched for
  // inside that frame.
  const panel = phone.frameLocator('iframe[src^="/familiada/admin.html"]');
  const button = (name: string) => panel.getByRole('button', { name });
  const tap = (name: string) => button(name).first().click();
  const red = panel.getByRole('region', { name: 'Czerwoni' });
  const scores = () => tv.locator('header output').allTextContents();

  await phone.getByRole('button', { name: 'Familiada' }).click();
  await phone.locator('nav').getByText('Admin').click();
  await insist(button('▶ Pytanie 1'));
  await tablet.getByRole('button', { name: 'Czerwoni' }).click();
  await tv.locator('.flash.red').waitFor();
  await tap('1. Młoda Para');
  await tap('3. Wódka');
  await red.getByRole('button', { name: 'X', exact: true }).click();
  await tv.locator('.mark.lit').waitFor();

  // All three devices lose their local state at once, so what the checks below find must have come
  // back from the server: the sum of 42, one lit X for the red team and the blue button still
  // locked after the red one was pressed.
  await Promise.all([tv.reload(), phone.reload(), tablet.reload()]);
  await tv.getByText('SUMA: 42').waitFor();
  expect(await tv.locator('[data-team="2"] .lit').count()).toBe(1);
  await tablet.getByText('OK', { exact: true }).waitFor();
  expect(await tablet.getByRole('button', { name: 'Niebiescy' }).isDisabled()).toBe(true);

  // Closing with 42 points not yet awarded opens a choice first, and cancelling it leaves the
  // question open for the next steps.
  await tap('ZAMKNIJ');
  await panel.getByText('Pula: 42 pkt').first().waitFor();
  await tap('Anuluj');
  // A double click must award the pot once: 42, not 84. Scores are read left to right, blue first.
  await panel.getByRole('region', { name: 'Niebiescy' }).getByText('PRZEKAŻ').dblclick();
  await expect.poll(scores).toEqual(['42', '0']);
  // An answer revealed after the award does not enlarge the pot. Moving it to the red team with ×2
  // gives 2 × 42 = 84 and takes the 42 back from the blue team.
  await tap('2. Muzyka');
  await red.getByText('×2').click();
  await expect.poll(scores).toEqual(['0', '84']);
  // The reload shows that the moved score is held by the server and not just drawn on this screen.
  await tv.reload();
  await expect.poll(scores).toEqual(['0', '84']);

  await insist(button('ZAMKNIJ'));
  await insist(button('EKRAN KOŃCOWY'), button('OD NOWA').first());
  expect(await tv.locator('.final .winner p').textContent()).toBe('Czerwoni');
  const connectAgain = tablet.getByRole('button', { name: 'Połącz ponownie' });
  // Ending the game cuts the tablet off, and it has to offer a way back without a page reload.
  await insist(button('ZAKOŃCZ GRĘ'), connectAgain);
  await connectAgain.click();
  await tablet.getByText('OK', { exact: true }).waitFor();
});

test('zamknięte pytanie nie wraca po odświeżeniu pilota, a wybrany plik zostaje na liście', async () => {
  const host = await server.host();
  // Puts the TV in another mode first, so the panel starts with the notice that this game is not
  // on it.
  await next(host.emit('screen_switch', { mode: 'welcome' }), 'screen_switch');
  const panel = await visit(browser, 'phone', `${server.url}/familiada/admin.html`);
  const button = (name: string) => panel.getByRole('button', { name });
  const tap = (name: string) => button(name).first().click();
  panel.on('dialog', (dialog) => dialog.accept());
  const offTv = panel.getByText('Tej gry nie ma teraz na TV');
  await offTv.waitFor();
  await tap('📺 DAJ NA TV');
  await offTv.waitFor({ state: 'hidden' });
  const bank = panel.getByLabel('Lista pytań');
  await bank.selectOption({ index: 1 });
  // The chosen file is remembered here and compared after a question has been closed, when the
  // panel has redrawn its list.
  const chosen = await bank.inputValue();
  await insist(button('▶ Pytanie 1'));
  await panel.locator('.rows button').first().click();
  await tap('ZAMKNIJ');
  await tap('Bez punktów');
  await button('▶ Pytanie 2').first().waitFor();
  expect(await bank.inputValue()).toBe(chosen);
  // After the reload the panel must still offer question 2, so the progress is not kept in the
  // page alone.
  await panel.reload();
  await button('▶ Pytanie 2').first().waitFor();
  // Ending the game brings question 1 back, which leaves the server ready for the following tests.
  await insist(button('ZAKOŃCZ GRĘ'), button('▶ Pytanie 1').first());
});

test('własny bank: wklejony, poprawiony, z gwiazdką, zapisany i gotowy do gry', async () => {
  const editor = await visit(browser, 'laptop', `${server.url}/familiada/editor.html`);
  const click = (name: string) => editor.getByRole('button', { name }).first().click();
  const paste = async (text: string) => {
    await editor.locator('#pasteArea').fill(text);
    await click('Załaduj');
  };
  // Waits for the list that loads at the start, so that it cannot arrive later and replace the
  // pasted one.
  await editor.getByText('Wczytano 3 pytania').waitFor();
  await click('Wklej JSON');
  // Text without questions leaves the paste window open, which is why the second paste goes in
  // without opening it again.
  await paste('to nie są pytania');
  await editor.getByText('Nie znaleziono żadnego pytania').waitFor();
  await paste(
    '<familiada><question text="Ulubiony ser?"><answer count="70">Gouda</answer></question></familiada>',
  );
  // The new answer is left blank on purpose: saving must stop and name the question and answer at
  // fault.
  await click('+ Dodaj odpowiedź');
  // The slash is dropped when the name becomes a file name, so the saved file is expected as
  // "serywina.json".
  await editor.getByLabel('Nazwa pliku').fill('sery/wina');
  await editor.locator('.commands .main').click();
  await editor.getByText('Pytanie 1, odp. 2: pusta treść odpowiedzi').waitFor();
  await editor.keyboard.press('Escape');
  await editor.locator('#questions').getByPlaceholder('Odpowiedź').last().fill('Oscypek');
  await click('Rozdziel automatycznie');
  // Drugie kliknięcie przychodzi, zanim pierwsze się zapisze.
  await editor.getByRole('button', { name: 'DODAJ DO ZŁOTEJ LISTY' }).evaluate((star: HTMLElement) => {
    // Both clicks fire in one go, before any save can finish. Their click count is not above 1, so
    // the handler's double-click guard lets them through and the queue has to discard the second.
    star.click();
    star.click();
  });
  await editor.getByText('Złota lista: 11/20 (zapisano)').waitFor();
  // A drugi klik podwójnego kliknięcia bywa, że dopiero po zapisie.
  await editor.getByRole('button', { name: 'W ZŁOTEJ LIŚCIE' }).dispatchEvent('click', { detail: 2 });
  await editor.locator('.commands .main').click();
  await editor.getByText('Zapisano 1 pytanie').waitFor();
  // The star is still lit, so neither of the extra clicks took the question out again.
  expect(await editor.getByRole('button', { name: 'W ZŁOTEJ LIŚCIE' }).count()).toBe(1);
  const files = editor.getByLabel('Plik', { exact: true });
  expect(await files.inputValue()).toBe('serywina.json');
  expect(await files.innerText()).not.toContain('manifest');

  const panel = await visit(browser, 'phone', `${server.url}/familiada/admin.html`);
  const rows = panel.locator('.rows button');
  await insist(panel.getByRole('button', { name: '1. Ulubiony ser?' }), rows.first());
  // The automatic split replaced the pasted 70 with 60 and gave the second answer 40, and the
  // remote receives exactly what was saved.
  await expect.poll(() => rows.allInnerTexts()).toEqual(['1. Gouda\n60', '2. Oscypek\n40']);

  // A real ZIP is built in memory to go the whole way through the package import; the list name
  // must then lose both "-pakiet" and ".zip".
  const bank = [{ question: 'Ulubiona zupa?', answers: [{ text: 'Żurek', points: 100 }] }];
  await editor.locator('input[accept=".json,.zip"]').setInputFiles({
    name: 'Zupy-pakiet.zip',
    mimeType: 'application/zip',
    buffer: Buffer.from(zipSync({ 'quiz.json': strToU8(JSON.stringify(bank)) })),
  });
  await editor.getByText('Wczytano 1 pytanie z pliku').waitFor();
  expect(await editor.getByLabel('Nazwa pliku').inputValue()).toBe('Zupy');
});

test('pilot z otwartym pytaniem idzie za drugim pilotem, więc przyznaje pulę z tablicy', async () => {
  const laptop = await server.host();
  laptop.emit('register_familiada', { role: 'admin' });
  const panel = await visit(browser, 'phone', `${server.url}/familiada/admin.html`);
  // The phone opens one question first, so the next steps prove that it leaves it when another
  // remote picks a different one.
  await insist(panel.locator('.questions button:visible'), panel.locator('.rows'));
  // The second remote is a bare connection without a page, so the events sent here are its only
  // actions.
  laptop.emit('select_golden_question', 5);
  laptop.emit('reveal_answer', 1);
  await panel.getByRole('heading', { name: 'Kto płacze na ślubie?' }).waitFor();
  await panel.getByText('Pula: 40 pkt').waitFor();
});

test('gwiazdka nie zastąpi złotej listy, której nie udało się wczytać', async () => {
  // Starts on a blank page because the request has to be blocked before the editor asks for the
  // golden list.
  const editor = await visit(browser, 'laptop', 'about:blank');
  await editor.route('**/api/familiada/golden', (route) => route.abort());
  await editor.goto(`${server.url}/familiada/editor.html`);
  await editor.getByText(/Wczytano/).waitFor();
  await editor.getByTitle('Dodaj pytanie do złotej listy').first().click();
  // The failed load must stop the star before it saves; otherwise a list holding a single question
  // would replace the stored one.
  await editor.getByText('Nie udało się wczytać złotej listy').waitFor();
});

test('naciśnięcie, które zginęło w cichej przerwie Wi‑Fi, dociera po powrocie', async () => {
  const wifi = await openRouter(server.port);
  const host = await server.host();
  host.emit('screen_switch', { mode: 'familiada' });
  host.emit('register_familiada', { role: 'admin' });
  // The wait is set up before the question is selected, so the reply cannot slip past unheard.
  const opened = next(host, 'board_update', ({ type }) => type === 'NEW_ROUND');
  host.emit('select_question', 0);
  // Z poprzednim pytaniem na tablecie naciśnięcie dotyczyłoby tamtego.
  await opened;
  // The tablet connects through the breakable router, while the host talks to the server directly
  // and stays connected.
  const tablet = await visit(browser, 'laptop', `http://127.0.0.1:${wifi.port}/familiada/buttons.html`);
  await tablet.locator('.buzzer[aria-disabled=false]').first().waitFor();
  // The break is set up before the team names go out, so it is already in place when that message
  // travels to the tablet.
  const silence = wifi.breakAfter(1, 1000, { silently: true });
  host.emit('familiada_set_team_names', { team1: 'Goście', team2: 'Gospodarze' });
  await silence;
  await tablet.getByRole('button', { name: 'Czerwoni' }).click();
  // The host must still get the press, and for the right side: red is team 2.
  expect(await next(host, 'familiada_button_flash')).toEqual({ team: 2 });
});
