/*
 * Plays quiz parties in a real browser and checks which audio elements sound on the TV page.
 * `listen` starts a party, opens the TV with sound files replaced by silence and unlocks the audio
 * with a click. The tests then drive the host and compare two views: `hears` gives what plays now,
 * while `started` gives the sounds started so far, which also reveals one that was begun and cut
 * off.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBrowser } from '../../../../../test/browser.ts';
import { startQuizParty } from '../../../../../test/quiz-party.ts';
import { openQuizTv, started } from '../../../../../test/quiz-tv.ts';

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());

const CHOICE = { type: 'QUIZ', question: 'Pytanie', answers: ['A', 'B'], correct: 0 };
const SONG = { ...CHOICE, type: 'MUSIC', audio: 'przeboj.wav' };

/** Każdy plik to minuta ciszy, chyba że `special` odpowie za niego inaczej. */
async function listen(quiz: unknown, special?: (tv: Page) => Promise<unknown>) {
  const party = await startQuizParty();
  await party.play('wesele', quiz);
  const tv = await openQuizTv(browser, `${party.server.url}/Screen.html`, async (page) => {
    await page.route(/\/(sfx\/|przeboj)/, (route) =>
      route.fulfill({ body: tone(), contentType: 'audio/wav' }),
    );
    // Playwright tries the newest route first, so `special` overrides the silent file, and its
    // `fallback` hands a request back to the route above.
    await special?.(page);
  });
  // The page keeps its players locked until the first touch, so without this click nothing would
  // play.
  await tv.mouse.click(10, 10);
  const playing = () =>
    tv.evaluate(() =>
      [...document.querySelectorAll('audio')]
        .filter((audio) => !audio.paused && !audio.src.startsWith('data:'))
        .map((audio) => `${audio.id} ${audio.src.split('/').pop()}`),
    );
  // The whole list must match, in the order of the elements on the page, so an extra sound fails
  // the test just like a missing one. No arguments means silence.
  const hears = (...players: string[]) => expect.poll(playing).toEqual(players);
  return { ...party, tv, hears };
}

test('utwór, który czeka na start, milknie razem z resztą', async () => {
  // `release` gets its real value inside the promise below; until it is called, the long file's
  // request stays unanswered.
  let release = () => {};
  const held = new Promise<void>((done) => {
    release = done;
  });
  const slow = { ...SONG, audio: 'przeboj-dlugi.wav' };
  const { host, open, tv, hears } = await listen({ questions: [CHOICE, slow, SONG, SONG] }, (page) =>
    page.route(/dlugi/, (route) => held.then(() => route.fallback())),
  );
  host.emit('admin_idle');
  await tv.getByText('Zaraz zaczynamy').waitFor();

  await open(0);
  await hears('audio-sfx question_open.mp3');
  await open(1);
  await hears();
  await open(2);
  await hears('audio-music przeboj.wav');
  // The wait is set up before `release`, otherwise the response could pass unnoticed.
  const late = tv.waitForResponse(/dlugi/);
  release();
  await late;

  await open(3);
  // Questions 2 and 3 use the same song, so it must start twice, with no start of the delayed one
  // in between.
  await expect
    .poll(async () => (await started(tv)).slice(-3))
    .toEqual(['question_open', 'przeboj', 'przeboj']);
  await hears('audio-music przeboj.wav');
  // `playMusic` stops a file that its player already holds, so repeating the current song ends in
  // silence.
  host.emit('admin_repeat_music');
  await hears();
  expect(await started(tv)).not.toContain('przeboj-dlugi');
});

test('własny dźwięk pytania gra także bez odliczania i słucha głośności gier', async () => {
  const { host, open, tv, hears } = await listen({
    disableTimePoints: true,
    questions: [{ ...CHOICE, audio: 'przeboj.wav' }],
  });
  await open(0);
  await hears('audio-music przeboj.wav');
  const level = () => tv.locator('#audio-music').evaluate((audio: HTMLAudioElement) => audio.volume);
  host.emit('admin_set_master_volume', 45);
  // 0.45 lies below the output limit and passes unchanged, while full volume below is cut to
  // 0.708.
  await expect.poll(level).toBeCloseTo(0.45);
  host.emit('admin_set_master_volume', 100);
  await expect.poll(level).toBeCloseTo(0.708);
});

test('brak pliku z zegarem to jedna próba na pytanie', async () => {
  const { open, tv } = await listen({ questions: [CHOICE] }, (page) =>
    page.route(/question_open|clock_loop/, (route) => route.fulfill({ status: 404 })),
  );
  await open(0);
  const clocks = async () => (await started(tv)).filter((name) => name === 'clock_loop').length;
  await expect.poll(clocks).toBe(1);
  const seconds = async () => Number(await tv.locator('#time-left').innerText());
  // The right side is read once, before polling: from 20 the test waits for a value under 19. In
  // that time the countdown asks for the clock many times, so a retry would show up in the count.
  await expect.poll(seconds).toBeLessThan((await seconds()) - 1);
  expect(await clocks()).toBe(1);
});

test('dołączający gość nie zmienia muzyki, którą wybrał gospodarz, a pierwsze pytanie ją kończy', async () => {
  const { host, open, phone, tv, hears } = await listen({ questions: [CHOICE] });
  host.emit('admin_intro');
  await hears('audio-sfx intro_loop.mp3');
  host.emit('admin_play_intro_music', { url: 'przeboj.wav', volume: 70 });
  await hears('audio-music przeboj.wav');
  await phone('Ala');
  // Gives a wrongly restarted welcome theme time to appear in the list checked at the end.
  await tv.waitForTimeout(300);
  await open(0);
  await hears('audio-sfx question_open.mp3');
  expect(await started(tv)).toEqual(['intro_loop', 'przeboj', 'question_open']);
});

/** Minuta ciszy, żeby nic nie skończyło się samo. */
function tone(): Buffer {
  // A 44-byte header and 480,000 samples of one byte, at 8000 a second. 128 is the middle of the
  // unsigned 8-bit range, hence silence.
  const wav = Buffer.alloc(44 + 8000 * 60, 128);
  wav.write('RIFF');
  // The RIFF size leaves out its own first 8 bytes: 480,044 - 8 = 480,036.
  wav.writeUInt32LE(wav.length - 8, 4);
  wav.write('WAVEfmt ', 8);
  wav.writeUInt32LE(16, 16);
  wav.writeUInt16LE(1, 20);
  wav.writeUInt16LE(1, 22);
  wav.writeUInt32LE(8000, 24);
  // Bytes per second equal the sample rate, because one mono 8-bit sample takes one byte.
  wav.writeUInt32LE(8000, 28);
  wav.writeUInt16LE(1, 32);
  wav.writeUInt16LE(8, 34);
  wav.write('data', 36);
  wav.writeUInt32LE(wav.length - 44, 40);
  return wav;
}
