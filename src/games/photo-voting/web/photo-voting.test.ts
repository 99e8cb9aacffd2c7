/*
 * Plays both photo votings from end to end in real browsers, inside the quiz and on their separate
 * pages. Each test starts a server of its own; `host` sends admin events directly, while `panel`
 * and `desk` click real buttons. In the quiz tests the phone goes through a router that is
 * switched off to imitate a lost connection. The waits for texts matter for order: they confirm
 * that one step has arrived before the next begins.
 */
import { type Browser, chromium } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../../test/browser.ts';
import { caughtUp, startQuizParty } from '../../../../test/quiz-party.ts';
import { openQuizTv } from '../../../../test/quiz-tv.ts';
import { openRouter } from '../../../../test/router.ts';
import { openScreen } from '../../../../test/virtual-desktop.ts';

/**
 * Two photos make a single match, so its winner becomes champion with no further round.
 */
const photos = ['kot', 'brak'].map((name) => ({
  url: `/uploads/quiz-${name}.webp`,
  desc: name,
  label: name,
}));

/**
 * Shared by the first three tests; the last one launches its own.
 */
let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());

test('oba głosowania w quizie, prowadzone złotym polem panelu', async () => {
  const { server, host, play, phone } = await startQuizParty();
  const questions = ['WYBORCZY', 'HNC'].map((type) => ({ type, question: 'Które?', time: 200, photos }));
  await play('zdjęcia', { questions });
  const tv = await openQuizTv(browser, `${server.url}/Screen.html`);
  // The guest alone passes through the router, so cutting it leaves the TV and the panel
  // connected.
  const router = await openRouter(server.port);
  const guest = await visit(browser, 'phone', `${router.url}/vote.html`);
  // Ekran głosowania dojeżdża dopiero z pytaniem i za pierwszym razem się urywa.
  await guest.route('**/assets/quiz-phone-*.js', (route) => route.abort(), { times: 1 });
  await guest.getByRole('textbox').fill('Ala');
  await guest.getByText('DOŁĄCZ DO GRY').click();
  const panel = await visit(browser, 'laptop', `${server.url}/admin.html`);
  await panel
    .getByRole('button', { name: /rozgrywk/i })
    .first()
    .click();
  // The TV must have settled in its opening scene before the host starts the question.
  await tv.locator('body[data-scene="players-qr"]').waitFor();
  host.emit('admin_start_question', 0);
  // The click waits until the main button bears this text, so each call also checks which step the
  // panel offers next.
  const gold = (hasText: string) => panel.locator('.deck > .main', { hasText }).click();

  await gold('Następne zdjęcie');
  await guest.getByRole('button', { name: '4', exact: true }).click();
  await guest.getByText('Zagłosuj ★').click();
  await gold('✅ Następne');
  // The 9 is picked online and sent offline; the phone has to hold the vote and deliver it once
  // the router is back.
  await guest.getByRole('button', { name: '9', exact: true }).click();
  router.off();
  await guest.getByText('Brak połączenia').waitFor();
  await guest.getByText('Zagłosuj ★').click();
  await guest.getByText('Wysyłam głos…').waitFor();
  router.on();
  await guest.getByText('Zagłosowałeś! (9/10').waitFor();
  await tv.getByText('Głosy: 1 / 1').waitFor();
  for (const step of ['✅ Następne', 'miejsce 2', 'miejsce 1']) await gold(step);
  await tv.getByText('★ 9,00').waitFor();
  await caughtUp(host.emit('admin_toggle_send_images_to_phones'));
  await gold('słupki').then(() => tv.getByText('🏆 Podium').waitFor());
  await guest.getByText('Wyniki ogłaszane').waitFor();
  host.emit('admin_show_leaderboard');
  await guest.getByText('Wyniki ogłaszane').waitFor({ state: 'hidden' });
  host.emit('admin_show_stats');
  await gold('Następne pytanie');

  await gold('START GŁOSOWANIA');
  const cat = guest.getByRole('button', { name: 'kot' });
  await cat.waitFor();
  // Here the voting is closed while the guest is cut off, so the waiting vote belongs to a
  // finished round of voting and the phone must say it came too late.
  router.off();
  await guest.getByText('Brak połączenia').waitFor();
  await cat.click();
  await caughtUp(host.emit('hnc_force_end'));
  router.on();
  await guest.getByText('głos nie dotarł na czas').waitFor();
  host.emit('hnc_start_match');
  // Playwright sam odmawia na pytanie, więc głosowanie bez głosów trwa dalej.
  await gold('Zakończ głosowanie');
  // A second player keeps the count at 1/2, so voting is still open when the page is reloaded.
  await phone('Ola');
  await cat.click();
  await panel.getByText('Zagłosowało: 1/2').waitFor();
  // Strona wczytana od nowa zna głos tylko od serwera.
  await guest.reload();
  await guest.getByRole('button', { name: 'kot', pressed: true }).waitFor();
  // Ends the voting with a single vote, for `kot`, which decides the match without a coin.
  host.emit('hnc_force_end');
  await gold('Dalej');
  await tv.getByText('MISTRZ TURNIEJU').waitFor();
  await guest.getByText('30 pkt').waitFor();
  expect(await tv.locator('.caption').innerText()).toBe('kot');
  await gold('Następne pytanie quizu');
  // Moving on has to take the finished tournament off both the TV and the phone.
  await tv.getByText('MISTRZ TURNIEJU').waitFor({ state: 'hidden' });
  await guest.getByText('KONIEC TURNIEJU').waitFor({ state: 'hidden' });
  await Promise.all([guest.close(), panel.close()]);
});

test('gość, którego nie było, gdy prowadzący zaczął od nowa, ocenia zdjęcie jeszcze raz', async () => {
  const { server, host, play, open } = await startQuizParty();
  await play('zdjęcia', [{ type: 'WYBORCZY', question: 'Które?', photos }]);
  const router = await openRouter(server.port);
  const guest = await visit(browser, 'phone', `${router.url}/vote.html`);
  await guest.getByRole('textbox').fill('Ala');
  await guest.getByText('DOŁĄCZ DO GRY').click();
  await open(0);
  host.emit('wyborczy_admin_next');
  await guest.getByRole('button', { name: '9', exact: true }).click();
  await guest.getByText('Zagłosuj ★').click();
  await guest.getByText('Zagłosowałeś!').waitFor();
  // Leaving the page takes the guest away before the question starts again, so the phone misses
  // the restart.
  await guest.goto('about:blank');
  host.emit('admin_start_question', 0);
  await caughtUp(host.emit('wyborczy_admin_next'));
  await guest.goto(`${router.url}/vote.html`);
  // The 9 belongs to the earlier run; the buttons must be free again for a 4.
  await guest.getByRole('button', { name: '4', exact: true }).click();
  await guest.getByText('Zagłosuj ★').click();
  await guest.getByText('Zagłosowałeś!').waitFor();

  // Telefon, który tylko spał, pamięta swoją ocenę.
  router.off();
  await guest.getByText('Brak połączenia').waitFor();
  // This time the page stays open and is merely offline during the restart, with the 4 given
  // before it. The "5/10" below shows that a new rating was accepted.
  host.emit('admin_start_question', 0);
  await caughtUp(host.emit('wyborczy_admin_next'));
  router.on();
  await guest.getByRole('button', { name: '5', exact: true }).click();
  await guest.getByText('Zagłosuj ★').click();
  await guest.getByText('Zagłosowałeś! (5/10').waitFor();
  // A plain break with no restart must leave the 5 in place.
  router.off();
  await guest.getByText('Brak połączenia').waitFor();
  router.on();
  await guest.getByText('Brak połączenia').waitFor({ state: 'hidden' });
  await guest.getByText('Zagłosowałeś! (5/10').waitFor();
});

test('osobne strony grają oba głosowania bez quizu', async () => {
  const { server } = await startQuizParty();
  const desk = await visit(browser, 'laptop', `${server.url}/hot-or-not-champion/admin.html`);
  const tv = await visit(browser, 'laptop', `${server.url}/hot-or-not-champion/screen.html`);
  const guest = await visit(browser, 'phone', `${server.guestUrl}/hot-or-not-champion/vote.html`);
  await desk.getByText('Wybierz z uploads').click();
  for (const place of [0, 1, 2, 3]) await desk.locator('.uploads button').nth(place).click();
  await desk.getByText('Rozpocznij turniej').click();
  // Four photos do not fill the preset size of 8, so the start is refused until the size is set to
  // 4.
  await desk.getByText('Potrzeba dokładnie 8 zdjęć (masz 4).').waitFor();
  await desk.getByLabel('Liczba zdjęć').selectOption('4');
  await desk.getByText('Rozpocznij turniej').click();
  await desk.getByText('START GŁOSOWANIA').click();
  // The choice moves from A to B before it is sent; the win of B below proves that the last mark
  // counts.
  await guest.locator('[data-answer="A"]').click();
  await guest.locator('[data-answer="B"]').click();
  await guest.getByText('ZAGŁOSUJ').click();
  await tv.locator('.won[data-answer="B"]').waitFor();

  await desk.goto(`${server.url}/wyborczy-demo/admin.html`);
  await tv.goto(`${server.url}/wyborczy-demo/screen.html`);
  await guest.goto(`${server.guestUrl}/wyborczy-demo/vote.html`);
  await desk.locator('.uploads button').first().click();
  await desk.getByText('Dodaj zaznaczone').click();
  await desk.getByText('Rozpocznij głosowanie').click();
  await guest.getByRole('button', { name: '8' }).click();
  await guest.getByText('Zagłosuj').click();
  await desk.getByText('✅ Następne').click();
  await desk.getByText('🎊 Odkryj').click();
  await tv.getByText('★ 8,00 / 10').waitFor();
});

test('na laptopie z ekranem dotykowym ruch palca w prawo po drabince nie wyprowadza z panelu', async () => {
  const screen = await openScreen('1280x800x24');
  // Gest „wstecz” ma tylko przeglądarka z oknem.
  const laptop = await chromium.launch({
    headless: false,
    executablePath: '/usr/bin/chromium',
    args: ['--no-sandbox', '--touch-events=enabled'],
    env: { ...process.env, DISPLAY: screen.display },
  });
  const { server } = await startQuizParty();
  // Visited first so that the history holds a page to go back to; without it the gesture would
  // have nowhere to lead.
  const desk = await visit(laptop, 'laptop', `${server.url}/start.html`, { hasTouch: true });
  await desk.goto(`${server.url}/hot-or-not-champion/admin.html`);
  await desk.getByText('Wybierz z uploads').click();
  for (const place of [0, 1, 2, 3]) await desk.locator('.uploads button').nth(place).click();
  await desk.getByLabel('Liczba zdjęć').selectOption('4');
  await desk.getByText('Rozpocznij turniej').click();
  const { x = 0, y = 0, width = 0 } = (await desk.locator('.bracket').boundingBox()) ?? {};
  const devtools = await desk.context().newCDPSession(desk);
  // `at` is a fraction of the bracket's width: for 1000 px, 0.05 lands 50 px from its left edge.
  // The end of a touch carries no points.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', at?: number) =>
    devtools.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: at === undefined ? [] : [{ x: x + width * at, y: y + 40 }],
    });
  await touch('touchStart', 0.05);
  // Moves to the right in steps of a twentieth of the width, as a finger would, instead of one
  // jump.
  for (let at = 0.1; at < 0.95; at += 0.05) await touch('touchMove', at);
  await touch('touchEnd');
  // A step back in history would have taken this button away, so reaching the voting proves that
  // the panel stayed.
  await desk.getByText('START GŁOSOWANIA').click();
  await desk.getByText('Trwa głosowanie').waitFor();
  // `afterAll` closes just the shared browser, so this one and its display are closed here.
  await laptop.close();
  screen.close();
});
