/*
 * Drives the host panel in a real browser against a real test server and checks what the host sees
 * and what the game does. Before each test a new server gets three quiz files, a `host` socket and
 * one seated guest. Tests act through the page, or through `host` as if it were a second panel,
 * and read the outcome from the page or from `seen`, the last state the server sent to `host`.
 * Messages arrive later than the action that causes them, so most checks poll or wait for an event
 * instead of reading at once.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../test/browser.ts';
import { insist } from '../../../test/insist.ts';
import { next, startTestServer, type TestServer, type TestSocket } from '../../../test/server.ts';
import type { GameState } from './admin/panel.ts';

/**
 * The empty middle answer of the vote checks that 'Krótka' keeps index 2 and the letter C although
 * B has no row. The tags in the question check that quiz text is shown as text and not as markup.
 */
const WEDDING = [
  { type: 'QUIZ', question: 'Gdzie była pierwsza randka?', answers: ['Kraków', 'Gdańsk'], correct: 0 },
  { type: 'ESTIMATION', question: 'Ile lat ma pies?', correctValue: 7, min: 0, max: 20 },
  { type: 'VOTE', question: 'Która <b>suknia</b>?', answers: ['Z trenem', '', 'Krótka'], correct: -1 },
];
const FRIDAY = [{ type: 'OPEN', question: 'Jednym słowem o piątku' }];

let browser: Browser;
let server: TestServer;
let host: TestSocket;
let guest: TestSocket;
/**
 * Replaced whole by every `update_state`, so read it again after each step instead of keeping a
 * copy.
 */
let seen: GameState;

beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());

beforeEach(async () => {
  server = await startTestServer({ env: { TRAMVELA_BROADCAST_DEBOUNCE_MS: '20' } });
  const folder = join(server.dataDir, 'quizzes');
  mkdirSync(folder, { recursive: true });
  // Each key becomes both the file name and the label in the quiz list. 'pusty' has no questions
  // on purpose: loading it must end in a message, not in a game.
  for (const [name, questions] of Object.entries({ wesele: WEDDING, piątek: FRIDAY, pusty: [] })) {
    writeFileSync(join(folder, `${name}.json`), JSON.stringify({ disableTimePoints: true, questions }));
  }
  host = await server.host();
  host.on('update_state', (state) => {
    seen = state;
  });
  guest = await sitDown('Wujek Staszek');
});
afterEach(async () => {
  // The browser is shared by all tests, so only its contexts are closed here, and the pages go
  // before the server they talk to.
  await Promise.all(browser.contexts().map((device) => device.close()));
  await server.close();
});

/**
 * Waits for the first score message before returning the socket, so that a test which counts
 * players, as in 'Odpowiedzi: 0 z 3', starts with this guest already seated.
 */
async function sitDown(nick: string) {
  const phone = await server.guest();
  phone.emit('register_player', nick);
  await next(phone, 'player_score_update');
  return phone;
}

const poll = <T>(read: () => T) => expect.poll(read);
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click();
/**
 * Finds the highlighted button in the open section and in the podium popup with one locator.
 * Because both places are covered, counting the matches also proves that the two don't offer a
 * next step at the same time.
 */
const gold = (page: Page) => page.locator('main:not([hidden]) .main:visible, #podium-popup .main');
const question = (page: Page) => page.locator('#question-control h1');

/**
 * Returns right after the press, not when the quiz is ready. The caller has to wait for something
 * that shows the quiz has arrived.
 */
async function load(page: Page, quiz: string) {
  await page.locator('#quiz-select').selectOption({ label: quiz });
  await press(page, 'Załaduj');
}

/**
 * The pattern is case-sensitive, so it finds START but not the '▶️ Start muzyka' button.
 */
async function openGame(device: 'laptop' | 'phone' = 'laptop', address = '/admin.html') {
  const page = await visit(browser, device, server.url + address);
  await press(page, /START/);
  return page;
}

// Walks a whole quiz from an empty file to the thanks, pressing only the highlighted button once
// the quiz file is chosen. Along the way it checks that the button is the only one, is within view
// and doesn't move between questions.
test('ktoś, kto nie zna panelu, prowadzi quiz do podziękowań samym złotym przyciskiem', async () => {
  const page = await openGame('laptop', '/admin.html?computer=1');
  await load(page, 'pusty');
  await poll(() => page.getByRole('alert').allInnerTexts()).toContainEqual(
    expect.stringContaining('Plik jest pusty'),
  );
  // Registered only after the empty file has been tried. From here on every confirmation is
  // accepted, which the later questions need because nobody answers them.
  page.on('dialog', (question) => question.accept());
  await load(page, 'wesele');
  const question = page.getByText('Gdzie była pierwsza randka?');
  await question.waitFor();
  // The other quiz is loaded from outside the page, so the panel has to follow a change it didn't
  // make.
  host.emit('admin_load_quiz', 'piątek.json');
  await question.waitFor({ state: 'detached' });
  await gold(page).filter({ hasText: 'Rozpocznij rozgrywkę' }).waitFor();
  // Choosing a file other than the loaded one must turn the next step from starting the game into
  // 'Załaduj'.
  await page.locator('#quiz-select').selectOption({ label: 'wesele' });

  const places = new Set<string>();
  async function pressGold(label: string) {
    const button = gold(page).filter({ hasText: label });
    await button.waitFor();
    expect(await gold(page).count(), 'złoty jest jeden').toBe(1);
    const { x = 0, y = 0, height = 0 } = (await button.boundingBox()) ?? {};
    // The bottom edge has to end above 720 pixels: a button at y 650 with height 50 ends at 700
    // and passes, one at y 690 fails.
    expect(y + height, `${label} jest widoczne bez przewijania`).toBeLessThan(720);
    // Positions are collected only while the question controls are visible. The set merges equal
    // ones, so a final size of 1 means the button stood still.
    if (await page.locator('#question-control').isVisible()) places.add(`${x} ${y}`);
    await button.click();
  }
  await pressGold('Załaduj');
  // The wait is set up before the press, otherwise the state could arrive before anyone listens
  // for it.
  const started = next(host, 'update_state', ({ type }) => type === 'GAME');
  await pressGold('▶️ Rozpocznij rozgrywkę');
  await started;
  // The only player answers, which closes the first question by itself, so the list below starts
  // with 'Odpowiedź'. The next two get no answer and need 'Statystyki' first. The vote has no
  // correct answer and goes from its statistics straight to the podium, where a single player
  // leaves only first place.
  guest.emit('send_answer', { index: 0 });
  for (const label of [
    '✅ Odpowiedź',
    'Następne ▶',
    '📊 Statystyki',
    '✅ Odpowiedź',
    'Następne ▶',
    '📊 Statystyki',
    '🏆 PODIUM',
    '🥇 1. Miejsce',
    '🎉 Wyświetl podziękowania',
  ]) {
    await pressGold(label);
  }
  await poll(() => seen.type).toBe('THANKS');
  expect(places.size, 'w trakcie pytań złoty stoi w jednym miejscu').toBe(1);
});

// Covers two guards: ending a question while most of the room is still thinking needs consent, and
// a tap that lands just after the button has changed its meaning is ignored.
test('spóźnione stuknięcie w złoto nie wykonuje następnego polecenia, a pytania, nad którym sala jeszcze myśli, nic nie kończy bez zgody', async () => {
  // Pozostali nie odpowiadają, więc pytanie nie kończy się samo.
  const [aunt] = await Promise.all(['Ciocia Jadzia', 'Kuzyn Olek'].map(sitDown));
  const page = await openGame();
  await load(page, 'wesele');
  await page.locator('#questions-list button').first().click();
  await poll(() => seen.type).toBe('GAME');
  // Listens for the dialog before clicking, and awaits the click only after the dialog is
  // dismissed. An open dialog blocks the page, so awaiting the click first would hang. Dismissing
  // means refusing, so the question goes on.
  async function asks(question: string) {
    const asked = page.waitForEvent('dialog');
    const pressed = gold(page).filter({ hasText: 'Statystyki' }).click();
    const dialog = await asked;
    expect(dialog.message()).toContain(question);
    await dialog.dismiss();
    await pressed;
  }
  await asks('Odpowiedzi: 0 z 3');
  guest.emit('send_answer', { index: 0 });
  await page.getByText('odpowiedzi: 1 z 3').waitFor();
  await asks('Odpowiedzi: 1 z 3');
  expect(seen.type).toBe('GAME');

  aunt?.emit('send_answer', { index: 0 });
  await page.getByText('odpowiedzi: 2 z 3').waitFor();
  // With 2 of 3 answers in, no consent is expected. Playwright dismisses a dialog nobody listens
  // for, so an unexpected one would count as a refusal and the wait for 'Odpowiedź' below would
  // time out.
  await gold(page).filter({ hasText: 'Statystyki' }).click();
  const late = gold(page).filter({ hasText: 'Odpowiedź' });
  await late.waitFor();
  // `force` skips Playwright's wait for the button to become ready, which imitates a second tap
  // arriving too early.
  await late.click({ force: true });
  // Nothing should change, so there is no change to poll for. Asking for the state and waiting for
  // `users_count` gives `seen` time to be current before the check.
  host.emit('request_state');
  await next(host, 'users_count');
  expect(seen.showCorrect).toBe(false);
  // The same button, clicked without `force`, waits until it accepts clicks and then must work.
  await late.click();
  await poll(() => seen.showCorrect).toBe(true);
});

// With the only guest gone, the next step is to show the join code, and starting comes second. The
// test then follows the question buttons on a phone and checks that a neighbouring button stays
// where it was.
test('w pustej sali złoty najpierw pokazuje kod, a w pytaniach reszta przycisków stoi w miejscu', async () => {
  guest.disconnect();
  const page = await openGame('phone', '/admin.html?pwa=1');
  await load(page, 'wesele');
  await gold(page).filter({ hasText: 'Pokaż kod do gry' }).click();
  await poll(() => seen.showLocalGameQR).toBe(true);
  const start = gold(page).filter({ hasText: 'Rozpocznij rozgrywkę' });
  // An immediate second tap must not start the game: the state has to remain INTRO until the
  // ordinary click below.
  await start.click({ force: true });
  host.emit('request_state');
  await next(host, 'users_count');
  expect(seen.type).toBe('INTRO');
  await start.click();
  const places = new Set<string>();
  for (const label of ['Statystyki', 'Odpowiedź', 'Następne', 'Statystyki']) {
    const button = gold(page).filter({ hasText: label });
    await button.waitFor();
    // The ranking button serves as the fixed point. Its whole box is stored as text, so a change
    // of size counts as well as a shift.
    places.add(JSON.stringify(await page.getByRole('button', { name: '🏆 Ranking' }).boundingBox()));
    // A key press, unlike a click, doesn't wait for the button to be enabled, so that is polled
    // first. Using Enter also checks that the step works from the keyboard.
    await poll(() => button.isEnabled()).toBe(true);
    await button.press('Enter');
  }
  expect(places.size).toBe(1);
  expect(await page.getByText('Brak graczy z punktami.').count()).toBe(0);
});

// Plays two questions as a rehearsal, then ends the game and later resets it. Both ways must bring
// back all three questions and a next step that belongs to the beginning.
test('po próbie złoty prowadzi nową salę od pierwszego pytania', async () => {
  const page = await openGame('phone', '/admin.html?pwa=1');
  const listed = () => page.locator('#questions-list > li[data-index]').count();
  const start = gold(page).filter({ hasText: 'Rozpocznij rozgrywkę' });
  page.on('dialog', (question) => question.accept());
  host.emit('admin_load_quiz', 'wesele.json');
  for (const index of [0, 1]) host.emit('admin_start_question', index);
  host.emit('admin_idle');
  await gold(page).filter({ hasText: 'Następne ▶' }).waitFor();
  // Two of the three questions have been started and 2 rows are listed; after the game is ended
  // the count must be 3 again.
  expect(await listed()).toBe(2);
  host.emit('tv_qr_toggle', { key: 'local' });
  await press(page, '⛔ KONIEC GRY');
  await start.waitFor();
  expect(await listed()).toBe(3);
  // Showing the ranking after the game has ended must not make the panel think it is in the middle
  // of a quiz.
  host.emit('admin_show_leaderboard');
  await poll(() => seen.type).toBe('LEADERBOARD');
  await start.waitFor();

  host.emit('admin_start_question', 0);
  await poll(() => seen.type).toBe('GAME');
  host.emit('tv_qr_toggle', { key: 'local' });
  const reload = gold(page).filter({ hasText: 'Załaduj quiz od nowa' });
  await insist(page.getByRole('button', { name: '🔴 RESET GRY' }), reload);
  await reload.click();
  await gold(page).filter({ hasText: 'Pokaż kod do gry' }).waitFor();
  await poll(() => seen.showLocalGameQR).toBe(false);
  expect(await listed()).toBe(3);
});

// The panel ignores states of the party scene and keeps the last quiz state, including its points.
// Loading a quiz at that moment would lose them, so it must still ask.
test('quiz, który czeka pod Party, nie traci punktów bez pytania', async () => {
  const page = await openGame();
  await load(page, 'wesele');
  await page.locator('#questions-list button').first().click();
  await poll(() => seen.type).toBe('GAME');
  guest.emit('send_answer', { index: 0 });
  await poll(() => seen.hasPoints).toBe(true);
  host.emit('party_run_golden_question', 0);
  await poll(() => seen.scene).toBe('party');
  // The dialog is dismissed inside the promise, before the press is awaited, because the press
  // can't finish while the dialog is open.
  const asked = page.waitForEvent('dialog').then((dialog) => dialog.dismiss());
  await press(page, 'Załaduj');
  await asked;
});

// The page exists but stays blank while the game moves on, so the first state the panel receives
// is already a ranking after question index 1. 'Następne' must therefore lead to index 2, not 0.
test('panel otwarty w trakcie rankingu prowadzi dalej od tego miejsca, a nie od pierwszego pytania', async () => {
  const page = await visit(browser, 'laptop', 'about:blank');
  host.emit('admin_load_quiz', 'wesele.json');
  host.emit('admin_start_question', 1);
  host.emit('admin_show_leaderboard');
  await poll(() => seen?.type).toBe('LEADERBOARD');
  await page.goto(`${server.url}/admin.html?pwa=1`);
  await press(page, /START/);
  await gold(page).filter({ hasText: 'Następne ▶' }).click();
  await poll(() => seen.activeQuestionIndex).toBe(2);
});

test('dotknięty wiersz trwającej bitwy nie zaczyna jej bez zgody od nowa', async () => {
  // The ship covers two cells, so the single shot below leaves part of it and the battle goes on.
  const ships = [{ row: 0, col: 0, size: 2, vertical: false }];
  const battle = [{ type: 'SHIPS', question: 'Ognia!', boardSize: 6, ships }];
  writeFileSync(join(server.dataDir, 'quizzes', 'bitwa.json'), JSON.stringify({ questions: battle }));
  const page = await openGame();
  host.emit('admin_load_quiz', 'bitwa.json');
  const row = page.getByRole('button', { name: '1. Ognia!' });
  await insist(row, question(page));
  guest.emit('ships_shot', { row: 0, col: 0, questionId: seen.activeQuestion?.id ?? '' });
  await page.getByText('strzały: 1 z 1').waitFor();
  const asked = page.waitForEvent('dialog').then((dialog) => dialog.dismiss());
  // Refusing the dialog must leave the battle as it was, so the one shot has to be there still
  // when the state is read again.
  await row.click();
  await asked;
  host.emit('request_state');
  await next(host, 'users_count');
  expect(Object.keys(seen.shipsGame?.shots ?? {})).toHaveLength(1);
});

// A name of spaces counts as missing, padding is cut off and tags stay plain text. After a reload
// the panel still knows the teams and asks before replacing them.
test('bitwa drużyn: bez obu nazw nic nie wychodzi, a potem podium ma dwa miejsca', async () => {
  const page = await visit(browser, 'laptop', `${server.url}/admin.html`);
  await page.getByText('🟢 Online').waitFor();
  const said: string[] = [];
  // `push` returns the new length, which is at least 1, so `accept` runs for every dialog.
  page.on('dialog', (dialog) => said.push(dialog.message()) && dialog.accept());
  await page.getByLabel('Nazwa Drużyny B:').fill('   ');
  await press(page, 'AKTYWUJ TRYB DRUŻYNOWY');
  await page.getByLabel('Nazwa Drużyny B:').fill(' <i>Teściowe</i> ');
  await press(page, 'AKTYWUJ TRYB DRUŻYNOWY');
  await page.getByText('🟢 Online | ⚔️ Team Panny Młodej vs <i>Teściowe</i>').waitFor();
  await page.getByText('<i>Teściowe</i>: 0 graczy').waitFor();
  expect(said).toEqual(['Proszę wprowadzić nazwy obu drużyn!']);
  await page.reload();
  await poll(() => page.getByLabel('Nazwa Drużyny B:').inputValue()).toBe('<i>Teściowe</i>');
  await press(page, 'AKTYWUJ TRYB DRUŻYNOWY');
  await poll(() => said[1]).toContain('Drużyny już są.');

  await press(page, /START/);
  await load(page, 'wesele');
  await press(page, '🏆 Podium');
  await gold(page).filter({ hasText: '🥈 2. Miejsce' }).waitFor();
  expect(await page.getByRole('button', { name: '3. Miejsce' }).count()).toBe(0);
  // Następny quiz zdejmuje podium z panelu, choć nikt nie pokazał podziękowań.
  await load(page, 'piątek');
  // The locator also covers the podium popup, so exactly one match, the start button, proves that
  // the popup is gone.
  await poll(() => gold(page).allInnerTexts()).toEqual([expect.stringContaining('Rozpocznij rozgrywkę')]);
});

// Runs a laptop and a phone on one game and checks that a change made on either shows up on the
// other: the question, votes, music, quiz list, volume and join code.
test('dwa panele idą razem, a odświeżony wraca do trwającego pytania i nie zabiera telewizora powitaniu', async () => {
  const laptop = await openGame();
  const phone = await openGame('phone');
  await load(laptop, 'wesele');
  // Drugi palec tuż po wczytaniu celował jeszcze w stary obraz, więc prosi o to samo jeszcze raz.
  await poll(async () => {
    // The row is tapped only while the question is closed, then the loop waits half a second for
    // the result. Tapping again after it has opened would act on a running question.
    if (await question(phone).isHidden())
      await phone.getByRole('button', { name: /Która <b>suknia<\/b>/ }).click();
    await phone.waitForTimeout(500);
    return question(phone).isVisible();
  }).toBe(true);
  for (const page of [laptop, phone]) {
    await poll(() => question(page).innerText()).toBe('Pytanie 3: Która <b>suknia</b>?');
  }
  // Index 2 is the third answer, so C must get the vote although only two rows are drawn.
  guest.emit('send_answer', { index: 2 });
  await poll(() => laptop.locator('#question-control .answer').allInnerTexts()).toEqual([
    expect.stringMatching(/^A\s+Z trenem\s+\(0\)$/),
    expect.stringMatching(/^C\s+Krótka\s+\(1\)$/),
  ]);

  host.emit('screen_switch', { mode: 'welcome' });
  await laptop.reload();
  await poll(() => question(laptop).innerText()).toContain('Pytanie 3');
  // Reloading the panel must not switch the TV, so a fresh `admin_join` still has to report the
  // welcome screen.
  host.emit('admin_join');
  expect((await next(host, 'screen_state')).mode).toBe('welcome');
  host.emit('screen_switch', { mode: 'quiz', resume: true });

  phone.on('dialog', (question) => question.accept());
  await press(phone, '▶️ Start muzyka');
  await press(laptop, '⏹ Stop muzyka');
  await phone.getByRole('button', { name: '▶️ Start muzyka' }).waitFor();
  await load(phone, 'piątek');
  await poll(() => laptop.locator('#questions-list').innerText()).toContain('Jednym słowem o piątku');

  await press(phone, '← Ustawienia');
  host.emit('admin_toggle_show_players_with_qr');
  await laptop.getByText('Kod gry włączysz w Ustawieniach').waitFor();
  await press(phone, /Gra w Wi‑Fi/);
  await laptop.getByAltText('QR Gra').waitFor();
  await phone.locator('#games-volume-bar-slider').fill('35');
  await poll(() => laptop.locator('#games-volume-bar-pct').innerText()).toBe('35%');
  await press(laptop, '← Ustawienia');
  const code = () => laptop.getByRole('button', { name: /Gra w Wi‑Fi/ }).innerText();
  await poll(code).toContain('na TV');
  // A running question takes the TV, so the code that was on screen changes to waiting.
  host.emit('admin_start_question', 0);
  await poll(code).toContain('czeka');
});

// A browser fires a click only if the button pressed is still there on release. The test holds the
// mouse down while many states arrive and the next step changes, then lets go and expects the
// command to be carried out.
test('naciśnięcie nie ginie, choć w tej samej chwili przychodzi fala odpowiedzi i zmienia się najbliższy krok', async () => {
  const page = await openGame();
  await load(page, 'wesele');
  await page.locator('#questions-list button').first().click();
  const button = page.getByRole('button', { name: '✅ Odpowiedź' });
  await poll(() => seen.type).toBe('GAME');
  const place = await button.boundingBox();
  if (!place) throw new Error('Nie widać przycisku');
  await page.mouse.move(place.x + place.width / 2, place.y + place.height / 2);
  await page.mouse.down();
  guest.emit('send_answer', { index: 1 });
  // An even number of toggles leaves the setting as it was and only produces traffic.
  for (let i = 0; i < 100; i++) host.emit('admin_toggle_send_images_to_phones');
  await next(host, 'update_state', ({ showStats }) => showStats === true);
  // Głośność rysuje się od razu, także pod wciśniętym przyciskiem, a przychodzi po tamtej fali.
  host.emit('games_volume', { volume: 0.3 });
  await page.locator('#games-volume-bar-pct').getByText('30%').waitFor();
  await page.mouse.up();
  await poll(() => seen.showCorrect).toBe(true);
});

// Without a key the panel opens, but a command brings the notice back and changes nothing. After
// the key from the pairing code is put in the address, the same button works.
test('obcy telefon widzi prośbę o sparowanie i niczego nie zmienia; z kluczem z kodu steruje grą', async () => {
  const page = await visit(browser, 'phone', `${server.guestUrl}/admin.html`);
  const notice = page.getByRole('alertdialog');
  await notice.getByText('Ten telefon nie ma jeszcze klucza.').waitFor();
  await press(page, 'Rozumiem');
  const before = seen.showQROnPhones;
  await press(page, /Pokaż QR code/);
  await notice.waitFor();
  expect(seen.showQROnPhones).toBe(before);

  const { url } = await (await fetch(`${server.url}/api/admin-pwa-qr`)).json();
  // Setting the hash doesn't load the page again, so the open panel has to notice the key itself.
  // The key is put in capitals to check that it is accepted that way, and the wait below expects
  // it to vanish from the address.
  await page.evaluate(
    (hash) => {
      location.hash = hash;
    },
    new URL(url).hash.toUpperCase().replace('#K=', '#k='),
  );
  await page.waitForURL(`${server.guestUrl}/admin.html`);
  await press(page, /Pokaż QR code/);
  await page.getByRole('button', { name: 'QR na telefonach (włączone)' }).waitFor();
  expect(await notice.count()).toBe(0);
});

// Commands pressed while offline must be dropped, not queued: sent after reconnecting, they would
// surprise the host long after the press.
test('polecenie naciśnięte bez połączenia nie przychodzi później', async () => {
  const page = await visit(browser, 'laptop', 'about:blank');
  let cut: (() => Promise<void>) | undefined;
  await page.routeWebSocket(/socket\.io/, (line) => {
    const far = line.connectToServer();
    line.onMessage((message) => {
      far.send(message);
      // Gniazdo jest drugim krokiem łączenia; tą wiadomością strona na nie przechodzi.
      if (message === '5') cut = () => line.close();
    });
  });
  await page.goto(`${server.url}/admin.html`);
  await page.getByText('🟢 Online').waitFor();
  await poll(() => cut).toBeDefined();
  // The network goes off before the socket is cut, otherwise the page could reconnect at once.
  await page.context().setOffline(true);
  await cut?.();
  await page.getByText('Utracono połączenie').waitFor();
  await press(page, /Pokaż QR code/);
  await page.getByRole('button', { name: 'NIE', exact: true }).click();
  await page.context().setOffline(false);
  await page.getByText('🟢 Online').waitFor();
  // Idzie tym samym połączeniem, więc zaległe polecenia doszłyby przed nim.
  await press(page, /Gra w Wi‑Fi/);
  await poll(() => seen.showLocalGameQR).toBe(true);
  // Both settings pressed while offline keep their earlier values, and the button checked last
  // shows that the panel displays the server's value, not the lost press.
  expect(seen).toMatchObject({ showQROnPhones: false, sendImagesToPhones: true });
  await page.getByRole('button', { name: 'TAK', pressed: true }).waitFor();
});
