import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { openBrowser, visit } from '../../../../../test/browser.ts';
import { next, startTestServer, type TestServer, type TestSocket } from '../../../../../test/server.ts';

const QUIZ = {
  disableTimePoints: true,
  questions: ['Ile lamp?', 'Ile stołów?', 'Ile tortów?'].map((question) => ({
    type: 'QUIZ',
    question,
    answers: ['1', '2'],
    correct: 0,
  })),
};

let browser: Browser;
let server: TestServer;
let host: TestSocket;
let tv: Page;
/** Efekty, o które poprosił telewizor. */
let effects: string[];

beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());

beforeEach(async () => {
  server = await startTestServer({ env: { TRAMVELA_BROADCAST_DEBOUNCE_MS: '20' } });
  writeFileSync(join(server.dataDir, 'quizzes', 'wesele.json'), JSON.stringify(QUIZ));
  tv = await visit(browser, 'tv', `${server.url}/Screen.html`, { serviceWorkers: 'block' });
  effects = [];
  tv.on('request', (request) => {
    const effect = request.url().match(/\/sfx\/(\w+)\.mp3/)?.[1];
    if (effect && !effects.includes(effect)) effects.push(effect);
  });
  await tv.getByText('PANEL ADMINA').waitFor();
  host = await server.host();
});
afterEach(async () => {
  await tv.context().close();
  await server.close();
});

async function openPanel() {
  host.emit('admin_login', { isComputer: true });
  await next(host, 'admin_from_computer_confirmed');
}

async function guest(nick: string) {
  const phone = await server.guest();
  const welcome = next(phone, 'player_score_update');
  phone.emit('register_player', nick);
  await welcome;
  return phone;
}

async function ask(index: number, answers: [TestSocket, number][]) {
  host.emit('admin_start_question', index);
  await next(
    host,
    'update_state',
    ({ type, activeQuestionIndex }) => type === 'GAME' && activeQuestionIndex === index,
  );
  const ends = next(host, 'update_state', ({ type }) => type === 'GAME_STATS');
  for (const [phone, answer] of answers) phone.emit('send_answer', { index: answer });
  await ends;
}

test('kod panelu znika, gdy gospodarz już steruje, i wraca dopiero po odświeżeniu', async () => {
  await openPanel();
  await tv.getByText('PANEL ADMINA').waitFor({ state: 'detached' });
  host.disconnect();
  const ania = await guest('Ania');
  await vi.waitFor(async () => {
    ania.emit('request_state');
    expect((await next(ania, 'update_state')).showAdminQR).toBe(true);
  });
  await guest('Tomek');
  await expect(tv.getByText('PANEL ADMINA').waitFor({ timeout: 500 })).rejects.toThrow();
  await tv.reload();
  await tv.getByText('PANEL ADMINA').waitFor();
});

test('wyniki: ranking rusza z dawnych miejsc, a podium odsłania się krok po kroku', async () => {
  await tv.locator('.intro .logo').click();
  await openPanel();
  host.emit('admin_load_quiz', 'wesele.json');
  await next(host, 'quiz_loaded');
  const ania = await guest('Ania');
  const tomek = await guest('<b>Tomek</b>');

  await ask(0, [
    [ania, 0],
    [tomek, 1],
  ]);
  host.emit('admin_show_leaderboard');
  const rows = tv.locator('.ranking li');
  await tv.locator('.ranking[data-moves=done]').waitFor();
  expect(await rows.allInnerTexts()).toEqual([
    expect.stringContaining('Ania'),
    expect.stringContaining('<b>Tomek</b>'),
  ]);
  expect(await tv.locator('.climb').allInnerTexts()).toEqual(['', '']);

  for (const index of [1, 2])
    await ask(index, [
      [ania, 1],
      [tomek, 0],
    ]);
  host.emit('admin_show_leaderboard');
  await tv.locator('.ranking[data-moves=running]').waitFor();
  // Gość, który dołącza w trakcie, przysyła nowy stan, ale nie przerywa ruchu.
  await guest('Spóźniony');
  await tv.locator('.ranking[data-moves=done]').waitFor();
  expect(await rows.first().innerText()).toContain('<b>Tomek</b>');
  expect(await tv.locator('.climb').allInnerTexts()).toEqual(['▲1', '▼1']);

  host.emit('admin_show_podium');
  await tv.getByText('🏆 PODIUM').waitFor();
  const seen = () => tv.locator('.podium .nick:visible').allInnerTexts();
  const confetti = tv.locator('#confetti-container i');
  expect(await seen()).toEqual([]);
  for (const [step, nicks, pieces] of [
    [3, ['Spóźniony'], 50],
    [2, ['Ania', 'Spóźniony'], 100],
    [1, ['Ania', '<b>Tomek</b>', 'Spóźniony'], 200],
  ] as const) {
    host.emit('admin_podium_step', step);
    await tv.locator(`.podium[data-step="${step}"]`).waitFor();
    expect(await seen()).toEqual(nicks);
    expect(await confetti.count()).toBe(pieces);
  }
  await tv.locator('.place-1 .score').getByText('200').waitFor();
  await expect.poll(() => confetti.count(), { timeout: 7000 }).toBe(0);
  host.emit('admin_podium_step', 1);
  await guest('Jeszcze jeden');
  expect(await confetti.count()).toBe(0);
  expect(effects.filter((name) => name.startsWith('win'))).toEqual(['win_3', 'win_2', 'win_1']);
});
