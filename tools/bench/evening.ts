/**
 * Dwie godziny gry w przyspieszeniu: pytanie na minutę, a co pół godziny podium, awaria Wi-Fi i quiz od nowa.
 * Pamięć po sprzątaniu ma stać w miejscu.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import type { Socket } from 'socket.io-client';
import { openBrowser, visit } from '../../test/browser.ts';
import { nick, openHall, QUESTIONS } from './hall.ts';

const GUESTS = 200;
const QUIZZES = 4;
/** Tyle stoi każda scena: dość, żeby strony ją narysowały. */
const SCENE_MS = 300;

export async function measureEvening() {
  const [hall, browser] = await Promise.all([openHall(), openBrowser()]);
  const tv = await visit(browser, 'tv', `${hall.url}/screen-controller.html`);
  const panel = await visit(browser, 'laptop', `${hall.url}/admin.html`);
  const phone = await visit(browser, 'phone', `${hall.guestUrl}/gra`);
  const game = phone.frameLocator('#game');
  await game.locator('#login-screen input').fill('Ola');
  await game.locator('#login-screen button').tap();

  async function show(command: string, payload?: unknown) {
    hall.host.emit(command, payload);
    await sleep(SCENE_MS);
  }

  async function playQuiz(guests: Socket[]) {
    await show('screen_switch', { mode: 'quiz' });
    await show('admin_toggle_show_players_with_qr');
    await show('admin_load_quiz', 'sala.json');
    for (let question = 0; question < QUESTIONS; question++) {
      await show('admin_start_question', question);
      await game.locator('#answers-grid button').first().tap();
      for (const guest of guests) guest.emit('send_answer', { index: Math.floor(Math.random() * 4) });
      await sleep(SCENE_MS);
      await show('admin_show_correct');
      if (question % 5 === 4) await show('admin_show_leaderboard');
    }
    await show('admin_show_podium');
    for (const place of [3, 2, 1]) await show('admin_podium_step', place);
    await show('admin_show_thanks');
  }

  const figures: Record<string, object> = {};
  for (let quiz = 1; quiz <= QUIZZES; quiz++) {
    const guests = await Promise.all(Array.from({ length: GUESTS }, (_, number) => hall.join(nick(number))));
    await playQuiz(guests);
    // Aż opadnie konfetti.
    await sleep(6000);
    figures[`${quiz * QUESTIONS} minut`] = {
      serwer: `${(await hall.load()).heapMb.toFixed(1)} MB`,
      telewizor: await pageMemory(tv),
      panel: await pageMemory(panel),
      telefon: await pageMemory(phone),
    };
    for (const guest of guests) guest.disconnect();
    await sleep(1000);
  }
  await browser.close();
  hall.close();
  console.log(`\n${GUESTS} gości, ${QUIZZES * QUESTIONS} pytań: sterta JavaScriptu i węzły stron\n`);
  console.table(figures);
}

export async function pageMemory(page: Page): Promise<string> {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await devtools.send('Runtime.getHeapUsage');
  const { nodes } = await devtools.send('Memory.getDOMCounters');
  await devtools.detach();
  return `${(usedSize / 2 ** 20).toFixed(1)} MB, ${nodes}`;
}
