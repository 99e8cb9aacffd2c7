import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import sharp from 'sharp';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../../../test/browser.ts';
import { next, startTestServer, type TestServer, type TestSocket } from '../../../../../test/server.ts';
import type { SendAnswerPayload } from '../../common/events.ts';
import type { QuizQuestion } from '../../common/quiz-file.ts';

/** Pomiar głośności i start dźwięku trwają na zajętym komputerze dłużej niż sekundę. */
const PATIENT = { timeout: 10_000 };

let server: TestServer;
let browser: Browser;
let host: TestSocket;
let guests: TestSocket[];

beforeAll(async () => {
  [server, browser] = await Promise.all([
    startTestServer({ env: { TRAMVELA_BROADCAST_DEBOUNCE_MS: '20' } }),
    openBrowser(),
  ]);
  host = await server.host();
  guests = await Promise.all(
    ['Ala', 'Olek'].map(async (nick) => {
      const guest = await server.guest();
      guest.emit('register_player', nick);
      return guest;
    }),
  );
  const picture = sharp({ create: { width: 320, height: 180, channels: 3, background: '#ffc53d' } });
  await picture.png().toFile(join(server.dataDir, 'uploads', 'tort.png'));
});
afterEach(() => Promise.all(browser.contexts().map((device) => device.close())));
afterAll(() => Promise.all([server.close(), browser.close()]));

async function play(...questions: Partial<QuizQuestion>[]) {
  writeFileSync(join(server.dataDir, 'quizzes', 'wesele.json'), JSON.stringify({ questions }));
  host.emit('admin_load_quiz', 'wesele.json');
  await next(host, 'quiz_loaded');
}

async function openTv(address = '/Screen.html'): Promise<Page> {
  // Żądań, które przechodzą przez robotnika offline, test nie mógłby zatrzymać.
  const tv = await visit(browser, 'tv', server.url + address, { serviceWorkers: 'block' });
  tv.setDefaultTimeout(10_000);
  return tv;
}

function answer(...answers: SendAnswerPayload[]) {
  for (const [guest, given] of answers.entries()) guests[guest]?.emit('send_answer', given);
}

/** Tekst tak, jak czyta go sala: bez odstępów między wierszami szablonu. */
const reads = async (page: Page, selector: string) =>
  (await page.locator(selector).allInnerTexts()).map((text) => text.replace(/\s+/g, ' ').trim());

test('każdy rodzaj pytania: od otwarcia przez głosy do dobrej odpowiedzi', async () => {
  await play(
    { type: 'QUIZ', question: 'Gdzie się poznali?', answers: ['Kraków', '', 'Łódź', 'Żory'], correct: 2 },
    { type: 'VOTE', question: 'Kto zmywa?', answers: ['Ona', 'On', 'Nikt'], correct: -1 },
    { type: 'HOT_OR_NOT', question: 'Która suknia?', imageA: 'tort.png', imageB: 'brak.png', correct: 0 },
    { type: 'ESTIMATION', question: 'Ile świec?', min: 0, max: 100, correctValue: 12 },
    { type: 'OPEN', question: 'Co zjemy?' },
  );
  const tv = await openTv();
  const question = async (index: number, title: string) => {
    host.emit('admin_start_question', index);
    await tv.locator('#main-q', { hasText: title }).waitFor();
  };

  await question(0, 'Gdzie się poznali?');
  expect(await tv.locator('#time-left').innerText()).toMatch(/^(30|2\d)$/);
  expect(await reads(tv, '.answer')).toEqual(['A Kraków', 'B Łódź', 'C Żory']);
  answer({ index: 2 }, { index: 0 });
  host.emit('admin_show_correct');
  await tv.locator('.answer.right').waitFor();
  expect(await reads(tv, '.answer')).toEqual(['A Kraków 1 (50%)', 'B Łódź 1 (50%)', 'C Żory 0 (0%)']);
  expect(await reads(tv, '.right > b')).toEqual(['B']);
  expect(await tv.locator('#timer-badge').count()).toBe(0);

  await question(1, 'Kto zmywa?');
  expect(await reads(tv, '.answer')).toEqual(['A Ona', 'B On']);
  expect(await reads(tv, '#score-val-a, #score-val-b')).toEqual(['0%', '0%']);
  answer({ index: 1 }, { index: 1 });
  await tv.locator('#score-val-b', { hasText: '100%' }).waitFor();

  await question(2, 'Która suknia?');
  await tv.locator('.qc-b').getByText('Brak obrazka').waitFor();
  expect(await tv.locator('.qc-a').getByAltText('Opcja A').isVisible()).toBe(true);
  answer({ index: 0 });
  host.emit('admin_show_stats');
  host.emit('admin_show_correct');
  await tv.locator('.qc-a.is-correct').waitFor();
  expect(await tv.locator('.qc-b.is-wrong').count()).toBe(1);

  await question(3, 'Ile świec?');
  await tv.getByText('📐 Gracze wpisują liczbę na telefonach').waitFor();
  answer({ value: 12 }, { value: 50 });
  host.emit('admin_show_correct');
  await tv.getByText('Poprawna odpowiedź: 12').waitFor();
  expect(await reads(tv, '.guess')).toEqual(['10 1', '50 1']);

  await question(4, 'Co zjemy?');
  answer({ text: 'Pierogi' }, { text: '<b>Tort</b>' });
  host.emit('admin_show_stats');
  await tv.locator('.word-cloud').getByText('<b>tort</b>', { exact: false }).waitFor();
});

test('obraz pytania przeżywa odpowiedzi, a chwilowo zepsuty wraca', async () => {
  await play({
    type: 'QUIZ',
    question: 'Co to za tort?',
    answers: ['A', 'B'],
    correct: 0,
    image: 'tort.png',
  });
  const tv = await openTv('/start.html');
  let refused = 0;
  await tv.route('**/tort.png', (route) => (refused++ < 2 ? route.abort() : route.continue()));
  await tv.goto(`${server.url}/Screen.html`);
  host.emit('admin_start_question', 0);
  const picture = tv.locator('#hero-image.hero-reveal');
  await picture.waitFor();
  const first = await picture.elementHandle();

  answer({ index: 0 });
  host.emit('admin_show_stats');
  await tv.locator('.show-stats').waitFor();
  expect(await picture.evaluate((image, before) => image === before, first)).toBe(true);
  expect(refused).toBe(3);
});

test('dźwięk, który czeka na start, milknie razem z resztą', async () => {
  await play(
    { type: 'QUIZ', question: 'Pierwsze', answers: ['A', 'B'], correct: 0 },
    { type: 'MUSIC', question: 'Drugie', answers: ['A', 'B'], correct: 0, audio: 'przeboj.wav' },
    { type: 'MUSIC', question: 'Trzecie', answers: ['A', 'B'], correct: 0, audio: 'przeboj.wav' },
  );
  const tv = await openTv('/start.html');
  let release = () => {};
  const held = new Promise<void>((done) => {
    release = done;
  });
  await tv.route(/\/(sfx\/|przeboj)/, async (route) => {
    if (route.request().url().includes('stats_show')) await held;
    await route.fulfill({ body: tone(), contentType: 'audio/wav' });
  });
  await tv.goto(`${server.url}/Screen.html`);
  const playing = () =>
    tv.evaluate(() =>
      [...document.querySelectorAll('audio')]
        .filter((audio) => !audio.paused)
        .map((audio) => `${audio.id} ${audio.src.split('/').pop()}`),
    );
  await tv.mouse.click(10, 10);

  host.emit('admin_start_question', 0);
  await expect.poll(playing, PATIENT).toEqual(['audio-sfx question_open.mp3']);
  host.emit('admin_show_stats');
  await tv.locator('.show-stats').waitFor();
  await expect.poll(playing, PATIENT).toEqual([]);
  host.emit('admin_start_question', 1);
  await expect.poll(playing, PATIENT).toEqual(['audio-music przeboj.wav']);
  const late = tv.waitForResponse(/stats_show/);
  release();
  await late;
  await tv.waitForTimeout(200);
  expect(await playing()).toEqual(['audio-music przeboj.wav']);

  host.emit('admin_start_question', 2);
  await tv.getByText('Trzecie').waitFor();
  await expect.poll(playing, PATIENT).toEqual(['audio-music przeboj.wav']);
  host.emit('admin_repeat_music');
  await expect.poll(playing, PATIENT).toEqual([]);
});

test('ekran w programie na telewizorze nie przerywa Party Quiz, a otwarty osobno zaczyna quiz', async () => {
  const [guest] = guests;
  if (!guest) throw new Error('Nie ma gości');
  /** Tylko w Party Quiz goście dostają pełny stan, z nickami. */
  const isParty = async () => {
    guest.emit('request_state');
    return 'playerNicks' in (await next(guest, 'update_state'));
  };
  host.emit('set_game_mode', 'party');
  await expect.poll(isParty, PATIENT).toBe(true);
  const inShell = await openTv('/Screen.html?tvShell=1');
  await inShell.locator('#intro-screen, #main-content').waitFor();
  await inShell.waitForTimeout(300);
  expect(await isParty()).toBe(true);
  await openTv();
  await expect.poll(isParty, PATIENT).toBe(false);
});

/** Minuta ciszy, żeby nic nie skończyło się samo. */
function tone(): Buffer {
  const wav = Buffer.alloc(44 + 8000 * 60, 128);
  wav.write('RIFF');
  wav.writeUInt32LE(wav.length - 8, 4);
  wav.write('WAVEfmt ', 8);
  wav.writeUInt32LE(16, 16);
  wav.writeUInt16LE(1, 20);
  wav.writeUInt16LE(1, 22);
  wav.writeUInt32LE(8000, 24);
  wav.writeUInt32LE(8000, 28);
  wav.writeUInt16LE(1, 32);
  wav.writeUInt16LE(8, 34);
  wav.write('data', 36);
  wav.writeUInt32LE(wav.length - 44, 40);
  return wav;
}
