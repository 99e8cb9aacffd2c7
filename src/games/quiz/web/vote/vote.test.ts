import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../../../test/browser.ts';
import { next, startTestServer, type TestServer, type TestSocket } from '../../../../../test/server.ts';

const CITIES = ['Kraków', 'Gdańsk', 'Święta Lipka', 'Żyrardów'];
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
  host = await server.host();
  host.emit('admin_login', { isComputer: true });
  await loadQuiz();
});
afterEach(async () => {
  await Promise.all(browser.contexts().map((device) => device.close()));
  host.emit('admin_reset_game');
  await next(host, 'game_reset');
});
afterAll(async () => {
  await browser.close();
  await server.close();
});

async function loadQuiz() {
  host.emit('admin_load_quiz', 'wesele.json');
  await next(host, 'quiz_loaded');
}

/** Ktoś, kto nie odpowiada: bez niego pytanie kończyłoby się po pierwszej odpowiedzi. */
async function silentGuest() {
  const socket = await server.guest();
  socket.emit('register_player', 'Milczek');
  await next(socket, 'player_score_update');
}

async function guest(name: string): Promise<Page> {
  const page = await visit(browser, 'phone', `${server.guestUrl}/vote.html`);
  await page.getByPlaceholder('Twoje imię...').fill(name);
  await page.getByRole('button', { name: 'DOŁĄCZ DO GRY' }).click();
  await page.getByText('Czekaj na rozpoczęcie zabawy!').waitFor();
  return page;
}

const answer = (page: Page, text: string) => page.getByRole('button', { name: text });
const hostSees = (fits: Parameters<typeof next<'update_state'>>[2]) => next(host, 'update_state', fits);

test('gość wpisuje imię i odpowiada, a po odświeżeniu ma imię, punkty i odpowiedź', async () => {
  await silentGuest();
  const page = await guest('Basia');
  host.emit('admin_start_question', 0);
  await answer(page, 'Gdańsk').click();
  await page.getByText('Odpowiedź wysłana. Patrz na ekran!').waitFor();
  await page.getByText('100 pkt').waitFor();

  await page.reload();
  await page.getByText('Odpowiedź wysłana. Patrz na ekran!').waitFor();
  await page.getByText('100 pkt').waitFor();
  expect(await page.locator('header').innerText()).toContain('Basia');
  await answer(page, 'Kraków').click();
  expect(await page.locator('.chosen').innerText()).toContain('Gdańsk');

  await loadQuiz();
  host.emit('admin_start_question', 0);
  await page.getByText('0 pkt', { exact: true }).waitFor();
  await answer(page, 'Gdańsk').click();
  await page.getByText('100 pkt').waitFor();
});

test('odpowiedź dotknięta bez sieci dociera po powrocie', async () => {
  await silentGuest();
  const page = await guest('Ola');
  host.emit('admin_start_question', 0);
  await answer(page, 'Gdańsk').waitFor();
  await page.context().setOffline(true);
  await page.getByText('Brak połączenia z serwerem.').waitFor();
  await answer(page, 'Gdańsk').click();
  await page.getByText('Wyślę ją, gdy wróci połączenie').waitFor();

  await page.context().setOffline(false);
  await page.getByText('100 pkt').waitFor();
  await page.getByText('Odpowiedź wysłana').waitFor();
  expect(await page.getByText('Brak połączenia z serwerem.').count()).toBe(0);
});

test('nick z innego telefonu trzeba uzupełnić, a Lola może wpisać swoje imię', async () => {
  await guest('Lola');
  const page = await visit(browser, 'phone', `${server.guestUrl}/vote.html`);
  const name = page.getByPlaceholder('Twoje imię...');
  await page.getByRole('button', { name: 'DOŁĄCZ DO GRY' }).click();
  await page.getByText('Wpisz swoje imię!').waitFor();
  await name.pressSequentially('lola');
  await name.press('Enter');
  await page.getByText('Nick „lola” gra już na innym telefonie — dodaj inicjał.').waitFor();
  await expect.poll(() => name.inputValue()).toBe('lola');
  await name.fill('Lola W.');
  await name.press('Enter');
  await page.getByText('Lola W.').waitFor();
});

test('rok da się wpisać cyfra po cyfrze, a liczba spoza zakresu wraca do niego', async () => {
  const page = await guest('Zenon');
  host.emit('admin_start_question', 1);
  const number = page.getByLabel('Twoja liczba');
  const type = async (text: string) => {
    await number.fill('');
    await number.pressSequentially(text);
    return number.inputValue();
  };
  expect(await type('3000')).toBe('2020');
  expect(await type('1984')).toBe('1984');
  await type('5');
  await number.blur();
  expect(await number.inputValue()).toBe('1900');
  await type('1984');
  const ended = hostSees(({ type }) => type === 'GAME_STATS');
  await page.getByRole('button', { name: 'Potwierdź' }).click();
  const { estimationStats } = await ended;
  expect(estimationStats).toEqual([{ value: 1984, count: 1 }]);
});

test('słowo na literę: złe wraca do poprawki, wpisane przetrwa zerwane połączenie', async () => {
  const page = await guest('Kasia');
  host.emit('admin_start_question', { index: 2, letterCount: 1 });
  await page.getByText('Oczekiwanie na litery').waitFor();
  host.emit('admin_start_letter_game', 1);
  const word = page.getByPlaceholder('Dokończ wyraz…');
  const letter = await word.inputValue();
  await word.fill('1');
  await word.press('Enter');
  await page.getByText('Dozwolone są tylko litery').waitFor();
  await page.getByRole('button', { name: 'OK' }).click();
  await word.fill(`${letter}abka`);

  await page.context().setOffline(true);
  await page.getByText('Brak połączenia z serwerem.').waitFor();
  await page.context().setOffline(false);
  await page.getByText('Brak połączenia z serwerem.').waitFor({ state: 'hidden' });
  expect(await word.inputValue()).toBe(`${letter}abka`);

  await word.press('Enter');
  await page.getByText(`${letter}abka`).waitFor();
  await page.getByText('100 pkt').waitFor();
});

test('dogrywka: jeden głos, pasek z wynikiem, potem znów chmura słów', async () => {
  const page = await guest('Tomek');
  host.emit('admin_start_question', 3);
  await page.getByPlaceholder('Wpisz tekst').fill('Szalona');
  const ended = hostSees(({ type }) => type === 'GAME_STATS');
  await page.getByRole('button', { name: 'Wyślij' }).click();
  await ended;
  host.emit('admin_start_playoff', 'Szalona');
  await answer(page, 'TAK').click();
  await page.getByText('100%').waitFor();
  await page.getByText('1 głosów').waitFor();
  host.emit('admin_end_playoff');
  await page.getByText('Jaka jest Basia?').waitFor();
  await page.getByText('Szalona').waitFor();
});
