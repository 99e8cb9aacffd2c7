/*
 * Plays the phone page end to end: browser pages join as guests, a host socket steers the game,
 * and the checks read either the page or the state the server sends to the host. One browser,
 * server and host serve the whole run, so after each test the phones are closed, the game is reset
 * and the default quiz is loaded again. A test can therefore count on that quiz and on having no
 * guests but its own. Promises for server events are created before the action that causes them
 * whenever the event could otherwise slip by.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../../../test/browser.ts';
import { caughtUp } from '../../../../../test/quiz-party.ts';
import { openRouter } from '../../../../../test/router.ts';
import { next, startTestServer, type TestServer, type TestSocket } from '../../../../../test/server.ts';
import { tappedOnEntry } from '../../../../../test/tapped-on-entry.ts';

/**
 * Gdańsk has index 1, the correct one, so it appears as B in the votes and is the answer the tests
 * tap to earn points.
 */
const CITIES = ['Kraków', 'Gdańsk', 'Święta Lipka', 'Żyrardów'];
/**
 * The tests start questions by position, from 0 for the choice to 3 for the open one, so the order
 * here matters. With time points disabled they can expect exactly 100 points however long the
 * browser takes.
 */
const QUIZ = {
  disableTimePoints: true,
  questions: [
    { id: 'randka', type: 'QUIZ', question: 'Gdzie była pierwsza randka?', answers: CITIES, correct: 1 },
    {
      id: 'rok',
      type: 'ESTIMATION',
      question: 'Kiedy ślub dziadków?',
      min: 1900,
      max: 2020,
      correctValue: 1984,
    },
    { id: 'litery', type: 'LETTER', question: 'Co na deser?' },
    { id: 'słowo', type: 'OPEN', question: 'Jaka jest Basia?' },
  ],
};

let browser: Browser;
let server: TestServer;
let host: TestSocket;

beforeAll(async () => {
  browser = await openBrowser();
  server = await startTestServer({ env: { TRAMVELA_BROADCAST_DEBOUNCE_MS: '20' } });
  mkdirSync(join(server.dataDir, 'quizzes'), { recursive: true });
  writeFileSync(join(server.dataDir, 'quizzes', 'wesele.json'), JSON.stringify(QUIZ));
  // Only this copy of the first question has a time, so the clock test loads it instead of the
  // default quiz.
  const timed = { questions: [{ ...QUIZ.questions[0], time: 300 }] };
  writeFileSync(join(server.dataDir, 'quizzes', 'na-czas.json'), JSON.stringify(timed));
  host = await server.host();
  host.emit('admin_login', { isComputer: true });
  await loadQuiz();
});
afterEach(async () => {
  // Phones go first, so none of them is still in the game when it is reset. Waiting for the reset
  // before loading keeps the two host commands in order.
  await Promise.all(browser.contexts().map((device) => device.close()));
  host.emit('admin_reset_game');
  await next(host, 'game_reset');
  await loadQuiz();
});
afterAll(async () => {
  await browser.close();
  await server.close();
});

/**
 * Returns only after the server confirms, so a question can be started right after it.
 */
async function loadQuiz(file = 'wesele.json') {
  host.emit('admin_load_quiz', file);
  await next(host, 'quiz_loaded');
}

/** Ktoś, kto nie odpowiada: bez niego pytanie kończyłoby się po pierwszej odpowiedzi. */
async function silentGuest() {
  const socket = await server.guest();
  socket.emit('register_player', 'Milczek');
  // The score update shows that the registration went through; before it the server might not yet
  // count this guest.
  await next(socket, 'player_score_update');
}

const openPhone = () => visit(browser, 'phone', `${server.guestUrl}/vote.html`);

/**
 * Accepts an already opened page for tests that have to prepare it first. It ends on the waiting
 * screen, which shows the guest has joined, so the host may start a question at once.
 */
async function guest(name: string, opened?: Page): Promise<Page> {
  const page = opened ?? (await openPhone());
  await page.getByPlaceholder('Twoje imię...').fill(name);
  await page.getByRole('button', { name: 'DOŁĄCZ DO GRY' }).click();
  await page.getByText('Czekaj na rozpoczęcie zabawy!').waitFor();
  return page;
}

const OFFLINE = 'Brak połączenia z serwerem.';
const TAKEN = 'Grasz teraz w innej karcie.';

/** Komputer bez sieci sam nie powiedziałby stronie, że właśnie ją stracił. */
async function unplug(page: Page) {
  await page.context().setOffline(true);
  await page.evaluate(() => dispatchEvent(new Event('offline')));
  await page.getByText(OFFLINE).waitFor();
}

/**
 * The hidden banner is the sign that the page has its connection back, not just that the network
 * is on.
 */
async function plugIn(page: Page) {
  await page.context().setOffline(false);
  await page.getByText(OFFLINE).waitFor({ state: 'hidden' });
}

/** Punkty zdradziłyby dobrą odpowiedź, więc telefon pokazuje je dopiero z nią. */
async function showsPoints(page: Page) {
  // Each poll requests a fresh state, because the vote may still be on its way from the phone.
  const votes = async () => {
    host.emit('request_state');
    return (await next(host, 'update_state')).stats;
  };
  // The vote has to be counted before the correct answer is revealed, since a later one would earn
  // nothing.
  await expect.poll(votes).toMatchObject({ B: 1 });
  host.emit('admin_show_correct');
  await page.getByText('100 pkt').waitFor();
}

/**
 * The name matches as a substring, so other text on the button, such as its letter, does no harm.
 */
const answer = (page: Page, text: string) => page.getByRole('button', { name: text });
/**
 * Call this before the action that leads to the awaited state, and await the promise afterwards.
 */
const hostSees = (fits: Parameters<typeof next<'update_state'>>[2]) => next(host, 'update_state', fits);

test('gość wpisuje imię i odpowiada, a po odświeżeniu ma imię, punkty i odpowiedź', async () => {
  await silentGuest();
  const page = await guest('Basia');
  host.emit('admin_start_question', 0);
  await answer(page, 'Gdańsk').click();
  await page.getByText('Odpowiedź wysłana. Patrz na ekran!').waitFor();

  // The reload drops everything held in the page's memory, so the nick and the answer must come
  // back from elsewhere.
  await page.reload();
  await page.getByText('Odpowiedź wysłana. Patrz na ekran!').waitFor();
  // The header holds the nick alone: no points before the correct answer is shown.
  expect(await page.locator('header').innerText()).toBe('Basia');
  // A tap on another answer must not replace the one already given.
  await answer(page, 'Kraków').click();
  expect(await page.locator('.chosen').innerText()).toContain('Gdańsk');
  await showsPoints(page);

  // Loading the same quiz again starts a new game, in which the same question has to accept an
  // answer afresh.
  await loadQuiz();
  host.emit('admin_start_question', 0);
  // The exact match matters, because "100 pkt" also contains "0 pkt".
  await page.getByText('0 pkt', { exact: true }).waitFor();
  await page.getByText('Dobra odpowiedź').waitFor({ state: 'hidden' });
  await answer(page, 'Gdańsk').click();
  await showsPoints(page);
});

test('pytanie, które znika pod palcami w trakcie pisania, ustępuje następnemu', async () => {
  await silentGuest();
  const page = await guest('Basia');
  host.emit('admin_start_question', 1);
  // The number is left half typed, so the field still has focus when the host moves on.
  await page.getByLabel('Twoja liczba').pressSequentially('1');
  host.emit('admin_start_question', 0);
  await answer(page, 'Gdańsk').click();
  await page.getByText('Odpowiedź wysłana. Patrz na ekran!').waitFor();
  expect(await page.getByText('Kiedy ślub dziadków?').count()).toBe(0);
});

test('drugie z dwóch szybkich dotknięć nie odpowiada na pytanie, które właśnie weszło', async () => {
  const page = await guest('Basia');
  // Set up before the question starts, so that the tap can fall at the moment the answers appear.
  // It must hit nothing, while the deliberate tap afterwards still counts.
  const tapped = await tappedOnEntry(page, '#voting-screen .answer');
  host.emit('admin_start_question', 0);
  expect(await tapped()).toBe('nic');
  await answer(page, 'Gdańsk').click();
  await showsPoints(page);
});

test('odpowiedź dotknięta bez sieci dociera po powrocie', async () => {
  await silentGuest();
  const page = await guest('Ola');
  host.emit('admin_start_question', 0);
  // The question has to reach the phone before the network goes, or there would be nothing to tap.
  await answer(page, 'Gdańsk').waitFor();
  await unplug(page);
  await answer(page, 'Gdańsk').click();
  await page.getByText('Wyślę ją, gdy wróci połączenie').waitFor();

  await plugIn(page);
  await page.getByText('Odpowiedź wysłana').waitFor();
  await showsPoints(page);
});

test('strona zamknięta w przerwie wysyła odpowiedź po powrocie albo mówi, że było za późno', async () => {
  await silentGuest();
  const page = await guest('Ola');
  // Answers offline, leaves the page, lets the host act, and only then restores the network and
  // opens the page again. The answer has to outlive the page itself.
  async function comeBack(meanwhile = () => {}) {
    await unplug(page);
    await answer(page, 'Gdańsk').click();
    await page.goto('about:blank');
    meanwhile();
    await page.context().setOffline(false);
    await page.goto(`${server.guestUrl}/vote.html`);
  }
  host.emit('admin_start_question', 0);
  await answer(page, 'Gdańsk').waitFor();
  // The question is still open on return, so the stored answer is sent and earns its points.
  await comeBack();
  await showsPoints(page);

  await loadQuiz();
  host.emit('admin_start_question', 0);
  await page.getByText('0 pkt', { exact: true }).waitFor();
  // Here the host has moved on in the meantime, so the guest is told the answer came too late.
  // Going back to the first question must then show no choice.
  await comeBack(() => host.emit('admin_start_question', 1));
  await page.getByText('Ostatnia odpowiedź nie dotarła na czas.').waitFor();
  host.emit('admin_start_question', 0);
  await answer(page, 'Gdańsk').waitFor();
  expect(await page.locator('.chosen').count()).toBe(0);

  // W następnej grze to samo pytanie czeka na nową odpowiedź.
  await comeBack(() => {
    host.emit('admin_load_quiz', 'wesele.json');
    host.emit('admin_start_question', 0);
  });
  await answer(page, 'Gdańsk').waitFor();
  // A zero read too early would prove nothing, as an old answer could still be on its way; hence
  // the state is requested only after this.
  await caughtUp(host);
  host.emit('request_state');
  expect((await next(host, 'update_state')).answeredCount).toBe(0);
  expect(await page.locator('.chosen').count()).toBe(0);
});

test('odpowiedź, której potwierdzenie przepadło, liczy się i w następnym pytaniu nie udaje spóźnionej', async () => {
  await silentGuest();
  // The phone connects through this router rather than straight to the server, which lets the test
  // break the link at a chosen moment.
  const router = await openRouter(server.port);
  const page = await guest('Ela', await visit(browser, 'phone', `${router.url}/vote.html`));
  host.emit('admin_start_question', 0);
  await answer(page, 'Gdańsk').waitFor();
  // Pierwszy bajt, który po dotknięciu wraca do telefonu, zrywa łącze.
  router.breakAfter(1, 1500);
  await answer(page, 'Gdańsk').click();
  await page.getByText(OFFLINE).waitFor();
  host.emit('admin_start_question', 1);
  await page.getByLabel('Twoja liczba').waitFor();
  // The next check counts elements without waiting, so a false message about lateness is first
  // given time to appear. The 100 points then prove the answer was counted although its
  // confirmation was lost.
  await page.waitForTimeout(500);
  expect(await page.getByText('na czas').count()).toBe(0);
  await page.getByText('100 pkt').waitFor();
});

test('nick z innego telefonu trzeba uzupełnić, a Lola może wpisać swoje imię', async () => {
  await guest('Lola');
  const page = await openPhone();
  const name = page.getByPlaceholder('Twoje imię...');
  // Submitting an empty field comes first and must only ask for a name.
  await page.getByRole('button', { name: 'DOŁĄCZ DO GRY' }).click();
  await page.getByText('Wpisz swoje imię!').waitFor();
  await name.pressSequentially('lola');
  await name.press('Enter');
  // The nick differs from the seated one only in letter case and is still refused.
  await page.getByText('Nick „lola” gra już na innym telefonie — dodaj inicjał.').waitFor();
  // The refusal leaves the typed text in place, so an initial can be added to it.
  await expect.poll(() => name.inputValue()).toBe('lola');
  await name.fill('Lola W.');
  await name.press('Enter');
  await page.getByText('Lola W.').waitFor();
});

test('na miejsce nieobecnej Loli siada tylko ten, kto powie, że to on, i ma jej drużynę', async () => {
  const lola = await guest('Lola');
  host.emit('admin_set_teams', { teamA: 'Panny', teamB: 'Kawalerowie' });
  await answer(lola, 'Panny').click();
  await lola.getByText('Czekaj na rozpoczęcie zabawy!').waitFor();
  // Waiting for the count to reach zero makes sure Lola is absent; while she is present the nick
  // would be refused instead of leading to the question.
  const left = next(host, 'users_count', (count) => count === 0);
  await lola.context().close();
  await left;

  const page = await visit(browser, 'phone', `${server.guestUrl}/gra`);
  // The game sits in a frame on this page, so its elements are looked up through the frame.
  const game = page.frameLocator('iframe');
  const join = () => game.getByRole('button', { name: 'DOŁĄCZ DO GRY' }).click();
  await game.getByPlaceholder('Twoje imię...').fill('lola');
  await join();
  // Declining brings back the form with its hint, and the name is still there, so joining again
  // asks the same question.
  await game.getByRole('button', { name: 'Nie, dodam inicjał' }).click();
  await game.getByText('dodaj inicjał').waitFor();
  await join();
  await game.getByText('„Lola” już gra. To Ty?').waitFor();
  // Imię, które podaje sama `/gra`, też niczego nie zajmuje.
  await page.reload();
  await game.getByRole('button', { name: 'Tak, to ja' }).click();
  await game.getByText('Czekaj na rozpoczęcie zabawy!').waitFor();
  // The team was chosen on the first phone, so seeing it here shows that the whole seat was taken
  // over, not just the nick.
  expect(await game.locator('.own-team').innerText()).toBe('Panny');
});

test('rok da się wpisać cyfra po cyfrze, a liczba spoza zakresu wraca do niego', async () => {
  const page = await guest('Zenon');
  host.emit('admin_start_question', 1);
  const number = page.getByLabel('Twoja liczba');
  // Types key by key, because the limits act during typing, and returns what the field has kept.
  const type = async (text: string) => {
    await number.fill('');
    await number.pressSequentially(text);
    return number.inputValue();
  };
  // 3000 is above the maximum of 2020 and is cut down to it while typing.
  expect(await type('3000')).toBe('2020');
  expect(await type('1984')).toBe('1984');
  // A lone 5 is below the minimum but may be the start of a longer number, so it is raised to 1900
  // only when the field loses focus.
  await type('5');
  await number.blur();
  expect(await number.inputValue()).toBe('1900');
  await type('1984');
  // With a single guest in the game, the confirmed answer ends the question, and the statistics
  // arrive with that state.
  const ended = hostSees(({ type }) => type === 'GAME_STATS');
  await page.getByRole('button', { name: 'Potwierdź' }).click();
  const { estimationStats } = await ended;
  expect(estimationStats).toEqual([{ value: 1984, count: 1 }]);
});

test('słowo na literę: złe wraca do poprawki, wpisane przetrwa zerwane połączenie i wczytanie strony', async () => {
  const page = await guest('Kasia');
  host.emit('admin_start_question', { index: 2, letterCount: 1 });
  await page.getByText('Oczekiwanie na litery').waitFor();
  host.emit('admin_start_letter_game', 1);
  const word = page.getByPlaceholder('Dokończ wyraz…');
  // The field starts with the dealt letter, which the test can't know in advance, so the word is
  // built from it.
  const letter = await word.inputValue();
  // A digit is refused with a message that has to be dismissed before the word can be corrected.
  await word.fill('1');
  await word.press('Enter');
  await page.getByText('Dozwolone są tylko litery').waitFor();
  await page.getByRole('button', { name: 'OK' }).click();
  await word.fill(`${letter}abka`);

  // The word has not been submitted yet, so both the reconnection and the reload test the draft,
  // not an answer.
  await unplug(page);
  await plugIn(page);
  expect(await word.inputValue()).toBe(`${letter}abka`);
  // Tak samo wraca gość, któremu telewizor pokazał na chwilę co innego.
  await page.reload();
  await expect.poll(() => word.inputValue()).toBe(`${letter}abka`);

  await word.press('Enter');
  await page.getByText(`${letter}abka`).waitFor();
  await page.getByText('100 pkt').waitFor();
});

test('litera z Party Quizu stoi na telewizorze, więc telefon na nią nie czeka', async () => {
  const party = { questions: [{ type: 'LETTER', question: 'Jakie miasto?' }] };
  writeFileSync(join(server.dataDir, 'party-quizzes', 'litery.json'), JSON.stringify(party));
  const page = await guest('Ela');
  host.emit('party_load_quiz', 'litery.json').emit('party_run_question', 0);
  await page.getByText('Jakie miasto?').waitFor();
  // The phone shows the question and points to the screen without waiting for a letter to be
  // dealt.
  await page.getByText('Patrz na ekran!').waitFor();
  // Brings the shared host back to the quiz for the tests that follow.
  host.emit('screen_switch', { mode: 'quiz', resume: true });
});

test('dogrywka: jeden głos, pasek z wynikiem, potem znów chmura słów', async () => {
  const page = await guest('Tomek');
  host.emit('admin_start_question', 3);
  await page.getByPlaceholder('Wpisz tekst').fill('Szalona');
  // The only guest's word ends the question, and the playoff about it starts from the results.
  const ended = hostSees(({ type }) => type === 'GAME_STATS');
  await page.getByRole('button', { name: 'Wyślij' }).click();
  await ended;
  host.emit('admin_start_playoff', 'Szalona');
  await answer(page, 'TAK').click();
  // One vote for TAK out of one gives 100 percent, shown in place of the buttons.
  await page.getByText('100%').waitFor();
  await page.getByText('1 głos').waitFor();
  host.emit('admin_end_playoff');
  // Ending the playoff must bring back the results of the open question, with the word in its
  // cloud.
  await page.getByText('Jaka jest Basia?').waitFor();
  await page.getByText('Szalona').waitFor();
});

test('połączenie umarło po cichu: telefon sam to zauważa i wysyła odpowiedź albo głos jeszcze raz', async () => {
  await silentGuest();
  const page = await openPhone();
  let cut = () => {};
  // Puts the test between the page and the server. Messages pass through until cut replaces both
  // handlers with empty ones; neither end is closed, so the phone gets no sign that the line is
  // dead.
  await page.routeWebSocket(/socket\.io/, (phone) => {
    const line = phone.connectToServer();
    cut = () => {
      for (const end of [phone, line]) end.onMessage(() => {});
    };
  });
  // The page's timers come under the test's control here. The reload makes the page open its
  // socket through the route, which affects only sockets created after it was set.
  await page.clock.install();
  await page.reload();
  await guest('Ola', page);
  host.emit('admin_start_question', 0);
  await answer(page, 'Gdańsk').waitFor();
  cut();
  await answer(page, 'Gdańsk').click();
  // Moves the page's clock 9 seconds ahead, so its timers fire without a real wait and it can
  // notice the silence.
  await page.clock.runFor(9000);
  await showsPoints(page);

  host.emit('admin_start_playoff', 'Gdańsk');
  await answer(page, 'TAK').waitFor();
  // The phone has reconnected since the first cut, and the route then assigned a new cut for the
  // new line; this one silences that line.
  cut();
  await answer(page, 'TAK').click();
  await page.clock.runFor(9000);
  // The vote was sent again after the break but must count once.
  await page.getByText('1 głos').waitFor();
});

test('telefon z zablokowaną pamięcią pamięta odpowiedź i wraca po przerwie na swoje miejsce', async () => {
  await silentGuest();
  const page = await openPhone();
  // Makes any access to localStorage throw, as in a browser that blocks storage. The script runs
  // on the next load, hence the reload before joining.
  await page.addInitScript(() => {
    Object.defineProperty(window, 'localStorage', {
      get() {
        throw new Error('zablokowana');
      },
    });
  });
  await page.reload();
  await guest('Ola', page);
  host.emit('admin_start_question', 0);
  await answer(page, 'Gdańsk').waitFor();
  await unplug(page);
  await answer(page, 'Gdańsk').click();
  await plugIn(page);
  // With storage blocked, the choice can only have been kept by the open page, which is not
  // reloaded here.
  expect(await page.locator('.chosen').innerText()).toContain('Gdańsk');
  await showsPoints(page);
});

test('druga karta przejmuje nick, a pierwsza wraca dopiero po „Graj tutaj”; karta w tle nikomu go nie odbiera', async () => {
  const first = await guest('Ola');
  // A second tab in the same context shares its storage with the first, so it joins as Ola without
  // the form.
  const second = await first.context().newPage();
  await second.goto(first.url());
  await second.getByText('Czekaj na rozpoczęcie zabawy!').waitFor();
  await first.getByText(TAKEN).waitFor();
  host.emit('admin_start_question', 0);
  await answer(second, 'Gdańsk').waitFor();
  // The tab that lost the nick must not offer answers until the guest asks to play there.
  expect(await answer(first, 'Gdańsk').count()).toBe(0);

  await answer(first, 'Graj tutaj').click();
  await answer(first, 'Gdańsk').waitFor();
  await second.getByText(TAKEN).waitFor();

  // Wczytana w tle czeka, aż gość na nią spojrzy.
  await second.addInitScript(() =>
    Object.defineProperty(document, 'hidden', { value: true, configurable: true }),
  );
  await second.reload();
  // The pause after this proves something only once the tab is connected, since only then could it
  // take the nick.
  await second.waitForFunction('tramvelaConnection?.connected');
  await second.waitForTimeout(300);
  expect(await first.getByText(TAKEN).isVisible()).toBe(false);
  // The property was defined as configurable so that it can change here. The event tells the page
  // that the guest is now looking at it.
  await second.evaluate(() => {
    Object.defineProperty(document, 'hidden', { value: false });
    document.dispatchEvent(new Event('visibilitychange'));
  });
  await answer(second, 'Gdańsk').waitFor();

  // Wolne miejsce zajmuje od razu, bo pytanie skończyłoby się bez gościa, który właśnie sięga po telefon.
  const { origin, pathname } = new URL(second.url());
  await caughtUp(host);
  // Both tabs have to be gone before the second returns, so that the seat is really free. The
  // listener is created first, because the count may drop while they are still closing.
  const left = next(host, 'users_count', (count) => count === 0);
  await Promise.all([left, first.close(), second.goto('about:blank')]);
  await second.goto(origin + pathname);
  // The tab still reports itself as hidden after this load, yet it gets the question, because
  // nobody holds the nick.
  await answer(second, 'Gdańsk').waitFor();
});

test('zapamiętany nick, który nie przechodzi przez filtr, wraca do pola z ostrzeżeniem', async () => {
  const page = await openPhone();
  // Puts a refused nick into storage before the page's own scripts run, as if it had been
  // remembered from earlier.
  await page.addInitScript(() => localStorage.setItem('venTorix_nick', 'Debil'));
  await page.reload();
  await page.getByText('Nick zawiera nieodpowiednie słowa').waitFor();
  // The same form must still accept a proper nick after the warning.
  await guest('Darek', page);
});

test('drużyna wybrana bez sieci i tak zbiera punkty gościa', async () => {
  const page = await guest('Ola');
  host.emit('admin_set_teams', { teamA: 'Panny', teamB: 'Kawalerowie' });
  await answer(page, 'Kawalerowie').waitFor();
  await unplug(page);
  await answer(page, 'Kawalerowie').click();
  await plugIn(page);
  // The choice was made offline, so this waits until the phone has stored it; B is the second
  // team, Kawalerowie.
  await expect.poll(() => page.evaluate(() => localStorage.getItem('venTorix_team'))).toBe('B');
  host.emit('admin_start_question', 0);
  await answer(page, 'Gdańsk').click();
  await showsPoints(page);
  host.emit('admin_show_leaderboard');
  // The guest's 100 points go to the chosen team and the other stays at 0.
  await expect.poll(() => page.locator('.team').allInnerTexts()).toEqual(['Panny\n0', 'Kawalerowie\n100']);
});

test('pokazana dobra odpowiedź zatrzymuje zegar i nie daje już punktów', async () => {
  await loadQuiz('na-czas.json');
  const page = await guest('Ola');
  host.emit('admin_start_question', 0);
  await page.getByLabel('Zostało sekund').waitFor();
  // A new question moves focus to its heading.
  expect(await page.locator(':focus').innerText()).toBe('Gdzie była pierwsza randka?');
  host.emit('admin_show_correct');
  await page.getByLabel('Zostało sekund').waitFor({ state: 'hidden' });
  // Tapping after the reveal must have no effect: the note below does not claim that an answer was
  // sent.
  await answer(page, 'Gdańsk').click();
  const said = await page.getByRole('status').allInnerTexts();
  expect(said).toEqual(['Dobra odpowiedź: B, Gdańsk', 'Patrz na ekran!']);
});

test('w dwóch polach na litery wulgaryzm znika z ostrzeżeniem, a nowe litery zaczynają od nowa', async () => {
  const page = await guest('Kasia');
  // Starts the question and deals two letters; calling it again deals new ones while the phone is
  // still on the same question.
  const deal = () => {
    host.emit('admin_start_question', { index: 2, letterCount: 2 });
    host.emit('admin_start_letter_game', 2);
  };
  deal();
  const second = page.getByLabel('Drugi wyraz');
  await page.getByLabel('Pierwszy wyraz').pressSequentially('aa');
  await second.fill('debil');
  await page.getByText('Niedozwolone słowo').waitFor();
  // The forbidden word is removed whole, including the letter the field started with.
  expect(await second.inputValue()).toBe('');
  deal();
  // A single capital letter shows that the new deal has refilled the field that was left empty.
  await expect.poll(() => second.inputValue()).toMatch(/^[A-Z]$/);
});

test('po końcu gry telefon dziękuje, zamiast szukać serwera, i da się z niego zagrać od nowa', async () => {
  await silentGuest();
  const page = await guest('Kasia');
  host.emit('admin_start_question', 0);
  await answer(page, 'Gdańsk').click();
  await page.getByText('Odpowiedź wysłana').waitFor();
  host.emit('admin_end_game_session');
  await page.getByText('Dziękuję za udział w zabawie').waitFor();
  const back = page.getByRole('button', { name: 'Wróć do gry' });
  await back.waitFor();
  // The server has ended the session, yet the phone must not report this as a lost connection.
  expect(await page.getByText(OFFLINE).count()).toBe(0);
  await back.click();
  await page.getByText('Czekaj na rozpoczęcie zabawy!').waitFor();
  // The new game needs its own silent guest, or the single answer would end the question at once.
  await silentGuest();
  host.emit('admin_start_question', 0);
  await answer(page, 'Gdańsk').click();
  await showsPoints(page);
});
