/*
 * Plays the games and uses the editor in a real browser against a running test server. The browser
 * is shared by all tests, while every test gets its own server with a freshly written set and the
 * screen already switched to this game. Helpers open the TV screen with the host's phone, or a
 * guest's tablet, and the tests then press buttons and wait for texts. Some steps skip the pages
 * and send events straight through a host or guest connection.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser, FrameLocator, Locator, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../../test/browser.ts';
import { insist } from '../../../../test/insist.ts';
import { rightAt, twelve, wrongAt } from '../../../../test/milionerzy.ts';
import { openRouter } from '../../../../test/router.ts';
import { next, startTestServer, type TestServer } from '../../../../test/server.ts';
import { LEVELS } from '../common/ladder.ts';

/**
 * The long title and question end up in the set that beforeEach writes; the test with two tablets
 * measures whether the question still fits on the TV.
 */
const LONG_TITLE = 'Milionerzy na weselu Katarzyny i Aleksandra Brzęczyszczykiewiczów';
const LONG_QUESTION =
  'Które miasto nad Wisłą było siedzibą królów Polski, zanim Zygmunt III Waza przeniósł swój dwór do Warszawy pod koniec szesnastego wieku?';

type Place = Page | FrameLocator | Locator;

let browser: Browser;
let server: TestServer;
/**
 * Works only inside a test or its hooks, because the server, and with it the data folder, is
 * replaced before each test.
 */
const setFile = (name: string) => join(server.dataDir, 'milionerzy', name);

beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());
beforeEach(async () => {
  server = await startTestServer();
  const [first, ...others] = twelve();
  const questions = [{ ...first, question: LONG_QUESTION }, ...others];
  writeFileSync(setFile('próba.json'), JSON.stringify({ title: LONG_TITLE, questions }));
  // Waits for the switch to come back from the server, so no test begins on another screen.
  await next((await server.host()).emit('screen_switch', { mode: 'milionerzy' }), 'screen_switch');
});
afterEach(async () => {
  // Pages go before the server; the browser itself stays open for the next test.
  await Promise.all(browser.contexts().map((context) => context.close()));
  await server.close();
});

/**
 * The same text may stand in several places, some of them hidden. One visible match is enough, and
 * if none appears the wait fails the test.
 */
const reads = (place: Place, text: string) =>
  place.getByText(text).filter({ visible: true }).first().waitFor();

/**
 * Names match by substring, so "A:" finds the button of the whole first answer. Disabled buttons
 * do not match, which makes a press wait until the button can be used.
 */
const buttons = (place: Place, name: string) =>
  place.getByRole('button', { name, disabled: false, includeHidden: true });

/**
 * Bez czekania na animacje i bez ochrony przed podwójnym stuknięciem: test jest szybszy od palca.
 * Polecenie, które złoto powtarza, ma też swoje stałe miejsce, ukryte tylko przed czytnikiem.
 */
const press = (place: Place, name: string) => buttons(place, name).first().dispatchEvent('click');

/** Polecenie z pulpitu, które prowadzi grę dalej. */
const lead = (panel: Place, name: string, effect?: string) =>
  insist(buttons(panel, name), effect ? panel.getByText(effect).first() : undefined);

async function open(path: string, device: 'laptop' | 'phone' = 'laptop', origin = server.url) {
  const page = await visit(browser, device, `${origin}${path}`, { deviceScaleFactor: 1 });
  // Without a listener Playwright dismisses dialogs, and every confirmation would be answered with
  // no.
  page.on('dialog', (dialog) => void dialog.accept());
  return page;
}

async function studio() {
  const [shell, phone] = await Promise.all([
    open('/screen-controller.html'),
    open('/admin-pwa.html', 'phone'),
  ]);
  await phone.getByRole('navigation', { name: 'Zakładki' }).getByText('Admin').tap();
  await press(phone.locator('.picker'), 'Milionerzy');
  const tv = shell.frameLocator('#iframe-milionerzy');
  const panel = phone.frameLocator('iframe[src*="milionerzy"]');
  // Uses the file written in beforeEach; waiting for its title and count makes sure the set is
  // loaded before a test goes on.
  await panel.getByLabel('Zestaw pytań').selectOption('próba.json');
  await lead(panel, 'Załaduj', `Załadowano: ${LONG_TITLE} (12 pytań)`);
  return { shell, tv, panel };
}

/** Kod z telewizora prowadzi do strony tabletu, a ta oddaje gościa do `/gra`. */
async function tablet(origin = server.guestUrl) {
  const page = await open('/milionerzy/tablet.html', 'phone', origin);
  return { page, game: page.frameLocator('iframe') };
}

async function signUp(game: Place, name: string) {
  await game.getByPlaceholder('Twoje imię').fill(name);
  await press(game, 'Dołączam');
}

/**
 * For example 0 gives "A:" and 3 gives "D:".
 */
const letter = (index: number) => `${'ABCD'[index]}:`;

test('zestaw, który wczytał drugi panel, widać i tutaj, zanim złoto zacznie nim grę', async () => {
  const panel = await open('/milionerzy/admin-pwa.html');
  await panel.getByLabel('Zestaw pytań').selectOption('próba.json');
  await lead(panel, 'Załaduj', `Załadowano: ${LONG_TITLE} (12 pytań)`);
  // A second host connection stands in for another panel and loads a different set behind the
  // first panel's back.
  const other = (await server.host()).emit('register_milionerzy', { role: 'admin' });
  other.emit('milionerzy_load', { filename: 'milionerzy-demo.json' });
  await reads(panel, 'Załadowano: Milionerzy — demo');
  // The list must follow the file name in the state, not the choice made earlier on this panel.
  expect(await panel.getByLabel('Zestaw pytań').inputValue()).toBe('milionerzy-demo.json');
  await press(panel, '▶ Start gry');
});

test('rezygnacja z cudzego telefonu nie kończy gry zawodnika', async () => {
  const panel = await open('/milionerzy/admin-pwa.html');
  await panel.getByLabel('Zestaw pytań').selectOption('próba.json');
  await lead(panel, 'Załaduj', `Załadowano: ${LONG_TITLE} (12 pytań)`);
  await lead(panel, '▶ Start gry');
  await lead(panel, 'Pokaż pytanie');
  // Nobody signed up, so the game has no contestant and a player page without a token may act. The
  // resignation therefore gets through, and the steps after it check that the host can still go on
  // with the question.
  const guest = (await server.guest()).emit('register_milionerzy', { role: 'player' });
  guest.emit('milionerzy_walk_away', {});
  await reads(panel, 'Zawodnik zrezygnował');
  await lead(panel, 'Pokaż pytanie');
  await lead(panel, 'Pokaż odpowiedzi');
});

test('jeden tablet gra na fotelu aż do miliona', async () => {
  const [{ shell, tv, panel }, { page, game }] = await Promise.all([studio(), tablet()]);
  await signUp(game, 'Basia');
  await reads(game, 'Czekam na start…');
  // Tak samo strona wraca po zdjęciach gości.
  await page.reload();
  await lead(panel, 'Zapisy — pokaż');
  await lead(panel, '▶ Start — gra Basia (tablet)');
  await reads(tv, 'Na fotelu: Basia');
  await lead(panel, 'Pokaż pytanie');
  for (const level of LEVELS) {
    await lead(panel, 'Pokaż odpowiedzi');
    if (level === 3) {
      await press(panel, '📞 Telefon');
      // Reloading the TV in the middle of the phone call checks that the running timer is rebuilt
      // from the state.
      await shell.reload();
      await tv.getByRole('timer').waitFor();
    }
    await press(game, letter(rightAt(level)));
    await lead(panel, 'Pokaż wynik');
    // Level 12 is the last one: its result ends the game, so there is no next question to ask for.
    if (level < 12) await lead(panel, 'Następne');
  }
  await reads(tv, 'Basia wygrywa');
  expect(await tv.locator('.amount').textContent()).toBe('1 MILION zł');
  await reads(game, 'MILION! 🏆');

  // Opening sign-ups again must take the winner's tablet from the final screen back to the form.
  await lead(panel, 'Zapisy — pokaż');
  await reads(game, 'Wpisz imię i dołącz do gry');
});

test('dwa tablety: kto odpadł, odpada raz, a tablet, który zgubił sieć albo usnął, gra dalej', async () => {
  // Only Ala connects through the router, so switching it off cuts her tablet while Bolek, the TV
  // and the host stay online.
  const router = await openRouter(server.port);
  const [{ tv, panel }, ala, bolek] = await Promise.all([studio(), tablet(router.url), tablet()]);
  // Start bez zapisów to zwykła pomyłka: otwarte po niej zapisy mają prowadzić do gry z tabletami.
  await lead(panel, '▶ Start gry');
  await lead(panel, 'Zapisy — pokaż');
  await reads(ala.game, 'Wpisz imię i dołącz do gry');
  router.off();
  await reads(ala.game, 'Łączę z grą…');
  // Sent while offline: the tablet has to keep the request and deliver it once the router is back.
  // The tags in the name are checked at the end, where the TV must show them as plain text.
  await signUp(ala.game, '<b>Ala</b>');
  await reads(ala.game, 'Zapisuję…');
  router.on();
  await reads(ala.game, 'Jesteś na liście!');
  await signUp(bolek.game, 'Bolek');
  await lead(panel, '▶ Start — 2 graczy');
  await lead(panel, 'Pokaż pytanie');
  for (const level of [1, 2]) {
    await lead(panel, 'Pokaż odpowiedzi');
    if (level === 1) {
      // Compares the height of the content with its box. Content of 300 in a box of 320 gives -20,
      // which fits; anything above 0 would stick out.
      const overflow = await tv
        .locator('.upper')
        .evaluate((upper) => (upper.firstElementChild?.clientHeight ?? 0) - upper.clientHeight);
      expect(overflow).toBeLessThanOrEqual(0);
      await press(bolek.game, '📞 Telefon');
      // The tablet asks for confirmation on its own page, so this is a button and not a browser
      // dialog.
      await press(bolek.game, 'Tak');
      await reads(bolek.game, 'Przyjaciel:');
      expect(await bolek.game.locator('.lifelines .used').allTextContents()).toEqual(['📞 Telefon']);
      // Bolek drops out at level 1, which sets up the count checked at level 2.
      await press(bolek.game, letter(wrongAt(level)));
      router.off();
      await reads(ala.game, 'Łączę z grą…');
      // Both the lifeline and the answer are pressed without a connection and must arrive after
      // the router returns. The check after the loop confirms that the lifeline was used exactly
      // once.
      await press(ala.game, '50:50');
      await press(ala.game, 'Tak');
    } else await ala.page.reload();
    // Level 1 tests an answer given offline, level 2 one given just after a reload.
    await press(ala.game, letter(rightAt(level)));
    router.on();
    await reads(tv, 'Gracze odpowiedzieli!');
    await lead(panel, 'Pokaż wyniki');
    // Expects 1 at level 1 and 0 at level 2, so a player who is already out must not be counted
    // again.
    await reads(tv, `Odpadają: ${2 - level}`);
    await reads(bolek.game, level === 1 ? 'Niestety, zła odpowiedź.' : 'Odpadłeś z gry — kibicuj innym!');
    await lead(panel, 'Następne');
  }
  expect(await ala.game.locator('.lifelines .used').allTextContents()).toEqual(['50:50']);
  router.off();
  await reads(ala.game, 'Łączę z grą…');
  // Two right answers stand behind the 1 000 zł on this button. The resignation is again made
  // offline and must go through later.
  await press(ala.game, 'Rezygnuję (1 000 zł)');
  await press(ala.game, 'Tak');
  router.on();
  await reads(ala.game, 'Zrezygnowałeś z gry');
  await lead(panel, '🏁 Zakończ grę teraz', 'Koniec gry — wyniki na TV.');
  await reads(ala.game, '1. miejsce na 2');
  expect(await tv.locator('.place-1 h2').textContent()).toBe('<b>Ala</b>');
  await lead(panel, 'Nowa gra');
  await reads(ala.game, 'wejdziesz, gdy ruszą zapisy');
});

test('ON / ONA: sala ma swój miernik, a tablet pamięta rolę między grami', async () => {
  // A single question is enough to take this game from sign-ups to the final score.
  writeFileSync(setFile('on-ona-pytania.json'), JSON.stringify({ questions: ['Kto chrapie?'] }));
  const [{ tv, panel }, hers] = await Promise.all([studio(), tablet()]);
  await press(panel, 'ON / ONA');
  await lead(panel, 'Zapisy (QR na TV)', 'Faza: zapisy');
  await press(hers.game, 'Jestem Panią Młodą');
  // Only the bride's tablet has joined, so the start has to work with one of the two.
  await lead(panel, '▶ Start (bez kompletu)');
  await lead(panel, 'Głos sali', 'Głos sali: naciśnij A');
  // Na zajętym komputerze mikrofon potrafi otwierać się dłużej, niż trwa jeden pomiar.
  async function measured() {
    // Every attempt presses again and so begins a new measurement; the poll repeats this each
    // second until the text holds a value such as "62,5 dB".
    await press(panel, 'A: Pan młody');
    return tv.locator('.contest').textContent();
  }
  await expect.poll(measured, { interval: 1000 }).toMatch(/\d,\d dB/);
  await press(hers.game, 'JA');
  await press(panel.locator('.rows li').first(), 'Ona');
  await reads(tv, 'odpowiedziała ✓');
  await lead(panel, 'Odkryj odpowiedzi');
  await lead(panel, 'Następne');
  await reads(tv, 'Zgodni w 1 z 1 pytania');
  await reads(hers.game, '500 zł');

  const host = await server.host();
  // Opening the tablet game closes the couple game, so after a reload the tablet must show the
  // ordinary form.
  host.emit('register_milionerzy', { role: 'admin' }).emit('milm_open');
  await reads(tv, 'Gra dla wielu graczy');
  await hers.page.reload();
  await reads(hers.game, 'Wpisz imię i dołącz do gry');
  // Back in the couple game nobody presses the role again; the tablet has to return to it by
  // itself.
  host.emit('ono_open');
  await reads(hers.game, 'Jesteś w grze! 🎉');

  await lead(panel, '▶ Start (bez kompletu)');
  await reads(panel, 'Kto chrapie?');
  // The wait starts before the presses and is awaited after them, otherwise the dialog could
  // appear unnoticed. The listener from open() accepts it.
  const question = panel.owner().page().waitForEvent('dialog');
  await press(panel, '💰 Milionerzy');
  await press(panel, 'Zapisy — pokaż QR na TV');
  expect((await question).message()).toMatch('Gra, która teraz trwa, się skończy');
});

test('prosta strona gracza pozwala wybrać jeszcze raz, gdy 50:50 zabrało wybór', async () => {
  const [host, player] = await Promise.all([
    server.host(),
    open('/milionerzy/player.html', 'phone', server.guestUrl),
  ]);
  host.emit('register_milionerzy', { role: 'admin' }).emit('milionerzy_load', { filename: 'próba.json' });
  // Losowanie zostawia zły wybór raz na trzy razy.
  for (let picked: number | null = 0; picked !== null; ) {
    // 50:50 takes away two of the three wrong answers, so the wrong pick survives one time in
    // three. The game is started again until the pick comes back as null.
    host
      .emit('milionerzy_start', {})
      .emit('milionerzy_show_answers')
      .emit('milionerzy_answer', { index: wrongAt(1) });
    host.emit('milionerzy_lifeline', { type: 'fiftyFifty' });
    // Skips the states sent by earlier steps and takes the first one in which a lifeline is
    // already used.
    picked = (await next(host, 'milionerzy_state', ({ lifelinesUsed }) => lifelinesUsed.length > 0))
      .selectedAnswer;
  }
  await press(player, letter(rightAt(1)));
  await reads(player, 'Odpowiedź wybrana');
  // The two disabled tiles are the answers removed by 50:50; the other two must remain open to the
  // player.
  expect(await player.locator('.tiles button:disabled').count()).toBe(2);
});

test('edytor pilnuje braków i nie gubi pól, których nie pokazuje', async () => {
  // Twice twelve questions make 24, more than the ladder has levels, so the editor must treat them
  // as a pool although the file names no mode.
  const questions = [...twelve('A'), ...twelve('B')].map((question) => ({ ...question, time: 20 }));
  writeFileSync(
    setFile('pula.json'),
    JSON.stringify({ currencyLabel: 'pkt', description: 'opis', questions }),
  );
  const editor = await open('/milionerzy/editor.html');
  await press(editor, 'Zapisz');
  await reads(editor, 'Do gry potrzeba co najmniej 12 pytań (jest 0).');
  await editor.getByLabel('Otwórz zestaw').selectOption('pula.json');
  await reads(editor, 'Pula 24 pytań');

  // Index 2 is the third question, which is why the message names #3 and the saved file is checked
  // at questions[2].
  const answer = editor.getByPlaceholder('odpowiedź B').nth(2);
  // Apart from case and the trailing space this equals answer A, "Ala", so the question counts as
  // unfinished and saving must stop.
  await answer.fill('ala ');
  await press(editor, 'Zapisz');
  await reads(editor, 'Uzupełnij pytania: #3 (zaznaczone na czerwono).');
  // The blank line inside the answer has to be saved as a single space.
  await answer.fill('Nowy\n\nSącz');
  await press(editor, 'Zapisz');
  await reads(editor, 'Zapisano „pula.json”');
  const saved = JSON.parse(readFileSync(setFile('pula.json'), 'utf8'));
  // The currency and description from the file must survive, while the pool mode is added on
  // saving.
  expect(saved).toMatchObject({ currencyLabel: 'pkt', description: 'opis', mode: 'pool' });
  expect(saved.questions[2]).toMatchObject({ time: 20, answers: ['Ala', 'Nowy Sącz', 'Celina', 'Darek'] });

  // The three titles differ only at the end, and the expected names carry no year. They therefore
  // compete for one name, and the second and third must get a number instead of replacing an
  // earlier file.
  const long = 'Quiz na wesele Aleksandry i Krzysztofa w Zakopanem';
  for (const [title, file] of [
    [`${long}, 2025`, 'zakopanem.json'],
    [`${long}, 2026`, 'zakopanem_2.json'],
    [long, 'zakopanem_3.json'],
  ] as const) {
    await editor.getByLabel('Tytuł zestawu').fill(title);
    await press(editor, 'Zapisz');
    await press(editor, 'Zapisz osobno');
    await reads(editor, file);
  }
});
