/*
 * Opens the quiz TV page in a real browser against a test server and checks how its scenes give
 * way to one another, from the panel code through Party and the floating nicks to the ranking,
 * podium and thanks. The browser is shared by the tests, while servers and pages are started
 * inside them. Hosts and phones act over their own sockets, so the page is polled or awaited
 * before it is judged.
 */
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import { openBrowser, visit } from '../../../../../test/browser.ts';
import { caughtUp, startQuizParty } from '../../../../../test/quiz-party.ts';
import { openQuizTv, reads, started } from '../../../../../test/quiz-tv.ts';
import { next, startTestServer } from '../../../../../test/server.ts';

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());

/**
 * With time points off, scores do not depend on how fast a phone answers, so the podium test can
 * expect exactly 200 for two right answers.
 */
const QUIZ = {
  disableTimePoints: true,
  questions: ['Ile lamp?', 'Ile stołów?', 'Ile tortów?'].map((question) => ({
    type: 'QUIZ',
    question,
    answers: ['1', '2'],
    correct: 0,
  })),
};

async function party() {
  const running = await startQuizParty();
  await running.play('wesele', QUIZ);
  return { ...running, tv: await openQuizTv(browser, `${running.server.url}/Screen.html`) };
}

test('kod panelu znika, gdy gospodarz już steruje, i wraca dopiero po odświeżeniu', async () => {
  const server = await startTestServer();
  onTestFinished(() => server.close());
  const tv = await openQuizTv(browser, `${server.url}/Screen.html`);
  await tv.getByText('PANEL ADMINA').waitFor();
  const host = await server.host();
  host.emit('admin_login', { isComputer: true });
  await tv.getByText('PANEL ADMINA').waitFor({ state: 'detached' });

  const remote = await server.host();
  // The moment the server notices the disconnect is unknown, so the second host keeps asking every
  // 50 ms until a state says the panel code may be shown again. The listener is set up before the
  // disconnect so that this state is not missed.
  const panelGone = next(remote, 'update_state', ({ showAdminQR }) => showAdminQR === true);
  host.disconnect();
  const asking = setInterval(() => remote.emit('request_state'), 50);
  await panelGone.finally(() => clearInterval(asking));
  // The changed intro text proves that the TV has handled a later state; without this wait, the
  // count of 0 could be read before the page had a chance to show the code.
  remote.emit('admin_intro');
  await tv.locator('#intro-txt', { hasNotText: 'Zaraz zaczynamy' }).waitFor();
  expect(await tv.getByText('PANEL ADMINA').count()).toBe(0);
  await tv.reload();
  await tv.getByText('PANEL ADMINA').waitFor();
});

test('Party, które schodzi z telewizora, nie odsłania sali przerwanego quizu', async () => {
  const { server, host, open } = await party();
  await open(0);
  const tv = await visit(browser, 'tv', `${server.url}/screen-controller.html`);
  host.emit('screen_switch', { mode: 'party' });
  const scene = tv.frameLocator('#iframe-quiz').locator('body[data-scene^=party]');
  // The observer runs inside the quiz frame and leaves a mark in the outer page if the scene
  // changes while the frame is leaving. A flash that short could slip between two polls. Comparing
  // with oldValue skips writes that set the same scene again.
  await scene.evaluate((body) => {
    const look = (drawn: MutationRecord[]) =>
      window.frameElement?.getAttribute('data-tv') === 'leaving' &&
      drawn.some(({ oldValue }) => oldValue !== body.dataset.scene) &&
      window.parent.document.body.append(`widać: ${body.dataset.scene}`);
    new MutationObserver(look).observe(body, { attributeFilter: ['data-scene'], attributeOldValue: true });
  });
  // Telewizor i strona w ramce mają osobne łącza; to jedno mówi, co serwer wysłał najpierw.
  const line = await server.guest();
  // Collects modes and Party flags in one list, in order of arrival. The check below needs
  // 'familiada' before the first false, meaning that the switch was announced before Party ended.
  const told: unknown[] = [];
  line.on('screen_switch', ({ mode }) => told.push(mode));
  line.on('party_state', ({ active }) => told.push(active));
  line.on('update_state', ({ scene }) => told.push(scene === 'party'));
  host.emit('screen_switch', { mode: 'familiada' });
  await tv.locator('#iframe-familiada.ready').waitFor();
  // Without a false in the list, indexOf would give -1 and the slice below would merely drop the
  // last entry.
  await expect.poll(() => told).toContain(false);
  expect(told.slice(0, told.indexOf(false))).toContain('familiada');
  expect(await tv.getByText('widać:').count()).toBe(0);
});

test('nowy nick dopływa do tych, które już płyną; w quizie „Zaraz zaczynamy” zasłania kody, w przerwie odwrotnie', async () => {
  const { host, phone, tv } = await party();
  await phone('Ania');
  host.emit('admin_idle');
  host.emit('admin_toggle_zaraz');
  await tv.locator('#zaraz-zaczynamy-overlay').waitFor();
  // Both flags are now on. In the break the code screen with floating nicks wins; after
  // admin_intro below, the same flags bring the other overlay back.
  host.emit('admin_toggle_show_players_with_qr');
  // Keeps the element itself, so isConnected can later show that the first nick was not replaced
  // when the second arrived.
  const ania = await tv.locator('.float-nick').elementHandle();
  await phone('<i>Tomek</i>');
  await expect.poll(() => reads(tv, '.float-nick')).toEqual(['Ania', '<i>Tomek</i>']);
  expect(await ania?.evaluate((nick) => nick.isConnected)).toBe(true);

  // Kody i krój pisma dochodzą po nickach i zwężają im miejsce tak samo jak węższe okno.
  await Promise.all(Array.from({ length: 28 }, (_, place) => phone(`Ciocia Genowefa ${place}`)));
  await expect.poll(() => tv.locator('.float-nick').count()).toBe(30);
  await tv.setViewportSize({ width: 1000, height: 1080 });
  // A positive result means that nicks reach past the bottom of their layer.
  const cutOff = () =>
    tv.locator('.float-nicks').evaluate((layer) => layer.scrollHeight - layer.clientHeight);
  await expect.poll(cutOff).toBeLessThanOrEqual(0);
  host.emit('admin_intro');
  await tv.locator('#zaraz-zaczynamy-overlay').waitFor();
});

test('wyniki: ranking rusza z dawnych miejsc, podium odsłania się krok po kroku, a każda fanfara gra raz', async () => {
  const { host, open, hostSees, phone, tv } = await party();
  // The first touch unlocks sound, which the later checks of started effects rely on.
  await tv.mouse.click(10, 10);
  const ania = await phone('Ania');
  const tomek = await phone('<b>Tomek</b>');
  // Waiting for GAME_STATS keeps the next step from starting before both answers have closed the
  // question.
  async function ask(index: number, right: typeof ania, wrong: typeof ania) {
    await open(index);
    right.answer({ index: 0 });
    wrong.answer({ index: 1 });
    await hostSees(({ type }) => type === 'GAME_STATS');
  }

  await ask(0, ania, tomek);
  host.emit('admin_show_leaderboard');
  await tv.locator('.ranking[data-moves=done]').waitFor();
  expect(await reads(tv, '.ranking .nick')).toEqual(['Ania', '<b>Tomek</b>']);
  // The first ranking has no earlier places to compare with, so its arrows are empty.
  expect(await reads(tv, '.climb')).toEqual(['', '']);

  // Two right answers take the second player to 200 against 100, so he climbs one place and Ania
  // drops one.
  await ask(1, tomek, ania);
  await ask(2, tomek, ania);
  host.emit('admin_show_leaderboard');
  await caughtUp(host);
  // Gość, który dołącza w trakcie, przysyła nowy stan, ale nie zeruje strzałek.
  await phone('Spóźniony');
  await tv.locator('.ranking[data-moves=done] .up').waitFor();
  expect(await reads(tv, '.ranking .nick')).toEqual(['<b>Tomek</b>', 'Ania']);
  expect(await reads(tv, '.climb')).toEqual(['▲1', '▼1']);

  host.emit('admin_show_podium');
  await tv.getByText('🏆 PODIUM').waitFor();
  const heard = (name: string) => expect.poll(() => started(tv)).toContain(name);
  await heard('podjum');
  expect(await reads(tv, '.podium .nick:visible')).toEqual([]);
  // Each row holds the step, the visible nicks and the number of confetti pieces. Nicks come in
  // column order 2, 1, 3, which is why Ania precedes the winner at step 1.
  for (const [step, nicks, pieces] of [
    [3, ['Spóźniony'], 50],
    [2, ['Ania', 'Spóźniony'], 100],
    [1, ['Ania', '<b>Tomek</b>', 'Spóźniony'], 200],
  ] as const) {
    const confetti = tv.locator('#confetti-container i');
    host.emit('admin_podium_step', step);
    await expect.poll(() => confetti.count()).toBe(pieces);
    expect(await reads(tv, '.podium .nick:visible')).toEqual(nicks);
    await heard(`win_${step}`);
  }
  await tv.locator('.place-1 .score').getByText('200').waitFor();
  // Waits for attached and not for visible, since an empty container may have no size.
  await tv.locator('#confetti-container:empty').waitFor({ state: 'attached' });
  // Repeating step 1 must stay silent: a second win_1 would push 'podjum' out of the last five
  // effects checked below.
  host.emit('admin_podium_step', 1);
  host.emit('admin_show_thanks');
  await tv.getByText('Dziękuję za udział w zabawie').waitFor();
  await heard('podziekowanie');
  expect((await started(tv)).slice(-5)).toEqual(['podjum', 'win_3', 'win_2', 'win_1', 'podziekowanie']);
});
