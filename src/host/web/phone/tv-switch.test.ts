/*
 * Drives the panels in a real browser against one test server and checks that a button which would
 * take the TV away from a running retro tournament asks first. Refusing must leave the tournament
 * on screen, while consent ends it and switches the mode. Browser, server and host socket are
 * shared by the tests, so a tournament is started again before each one, because the consent tests
 * finish theirs. The last test opens no page: it runs the rule behind the question directly, with
 * a stubbed confirm and a clock it can move.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { DEVICES, openBrowser } from '../../../../test/browser.ts';
import { next, startTestServer, type TestServer, type TestSocket } from '../../../../test/server.ts';
import { writeJsonSync } from '../../../core/server/storage/json-file.ts';
import { createTvStake } from '../../../ui/web/tv-stake.ts';

let browser: Browser;
let server: TestServer;
let host: TestSocket;

// Browser and server do not depend on each other and start together. The quiz file has to be on
// disk before the host asks for it by name.
beforeAll(async () => {
  [browser, server] = await Promise.all([openBrowser(), startTestServer()]);
  writeJsonSync(`${server.dataDir}/quizzes/wesele.json`, {
    questions: [{ type: 'QUIZ', question: 'Kto prowadzi?', answers: ['Ona', 'On'], correct: 0 }],
  });
  host = await server.host();
  host.emit('admin_load_quiz', 'wesele.json');
});
// Waits until the tournament is reported as active. Without that a test could press its button
// before there was anything to ask about.
beforeEach(() =>
  next(host.emit('retro_tournament_start', { autoplay: false }), 'retro_tournament', ({ active }) => active),
);
afterAll(() => Promise.all([browser.close(), server.close()]));

/** Panel w takim stanie, w jakim urządzenie go zapamiętało. */
async function openPage(address: string, remembered: Record<string, string> = {}) {
  const device = await browser.newContext(DEVICES.laptop);
  // An init script runs before the page's own scripts, so the panel finds these entries on its
  // first read. It executes inside the browser and cannot see variables from here, hence the
  // entries travel as an argument.
  await device.addInitScript((entries) => {
    for (const [key, value] of entries) localStorage.setItem(key, value);
  }, Object.entries(remembered));
  const page = await device.newPage();
  await page.goto(server.url + address);
  return page;
}
const phonePanel = (open: string) =>
  openPage('/admin-pwa.html', { tramvela_pwa_tab: 'admin', tramvela_pwa_adm: open });

/** Z rozwiniętym pytaniem złotej listy. */
async function partyPanel() {
  const page = await openPage('/party-quiz/admin.html');
  await page.getByRole('button', { name: '1. Bez czego nie ma wesela?' }).click();
  return page;
}

/**
 * Asks the server and not the page, so a panel that merely looks unchanged cannot pass. During a
 * tournament the answer is ['retro', true].
 */
async function onTv() {
  host.emit('admin_join');
  const { mode, retroTournament } = await next(host, 'screen_state');
  return [mode, retroTournament?.active];
}

/**
 * Panels keep closed tabs in the document as hidden elements, so the same label can occur more
 * than once. Only a visible button is pressed.
 */
const press = (page: Page, name: string) =>
  page.getByRole('button', { name }).filter({ visible: true }).first().click();

/**
 * Each row gives the test name, a way to open the panel, and the labels pressed one after another
 * on that same page.
 */
const PANELS: [name: string, open: () => Promise<Page>, buttons: string[]][] = [
  [
    'quiz',
    () => openPage('/admin.html', { adminActiveSection: 'rozgrywka' }),
    ['👋 Powitanie', '🎮 Quiz', '👥 QR + nicki na ekranie'],
  ],
  ['Party', partyPanel, ['👋 Pokaż powitanie', '🎬 Uruchom na tablicy']],
  ['Test zgodności', () => openPage('/zgodnosc/admin-pwa.html'), ['Pokaż grę na TV']],
  ['zdjęcia gości', () => phonePanel('guest-photos'), ['Pokaż kod QR na TV']],
  ['głosowanie', () => phonePanel('party-hits'), ['Tabela wyników na żywo', 'Pokaż kod QR na TV']],
  [
    'DMX',
    async () => {
      const page = await openPage('/admin-pwa.html', { tramvela_pwa_tab: 'ust' });
      // Tę kartę panel pokazuje dopiero przy pokazie świateł.
      await page.evaluate(`document.getElementById('dmx-holder').hidden = false`);
      await page.getByText('💡 DMX Show', { exact: true }).last().click();
      return page;
    },
    ['📺 Na TV'],
  ],
];

test.each(PANELS)('%s: przycisk pyta, zanim zabierze telewizor turniejowi', async (_name, open, buttons) => {
  const page = await open();
  for (const button of buttons) {
    // Listening starts before the press, otherwise a quick dialog could be missed.
    const asked = page.waitForEvent('dialog');
    // Okno z pytaniem wstrzymuje naciśnięcie, dopóki nikt nie odpowie.
    const pressed = press(page, button);
    const dialog = await asked;
    expect(dialog.message(), button).toContain('Trwa turniej');
    await dialog.dismiss();
    await pressed;
    expect(await onTv(), button).toEqual(['retro', true]);
  }
  await page.context().close();
});

test('po zgodzie telewizor przechodzi od razu, a następny przycisk już nie pyta', async () => {
  const page = await phonePanel('party-hits');
  // Collects every question over both presses. The first adds one and the second must add none, so
  // the length ends at 1.
  const asked: string[] = [];
  page.on('dialog', (dialog) => {
    asked.push(dialog.message());
    void dialog.accept();
  });
  for (const button of ['Tabela wyników na żywo', 'Pokaż kod QR na TV']) {
    const switched = next(host, 'screen_switch');
    await press(page, button);
    expect(await switched).toMatchObject({ mode: 'party-hits', retroTournament: { active: false } });
  }
  expect(asked).toHaveLength(1);
});

test('pytanie Party po zgodzie kończy turniej jak każdy inny widok', async () => {
  const page = await partyPanel();
  page.on('dialog', (dialog) => void dialog.accept());
  const switched = next(host, 'screen_switch');
  await press(page, '🎬 Uruchom na tablicy');
  expect(await switched).toMatchObject({ mode: 'party', retroTournament: { active: false, phase: 'idle' } });
});

test('zgoda starcza, choć turniej idzie tymczasem dalej, a następny turniej pyta znowu', () => {
  const confirm = vi.fn(() => true);
  vi.stubGlobal('confirm', confirm);
  // Only Date is replaced. Real timers keep running, and advancing the fake clock is enough to age
  // a consent.
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.unstubAllGlobals().useRealTimers());
  const { heard, mayTakeTv } = createTvStake();
  const goesOn = () => heard({ mode: 'retro', question: 'Trwa turniej' });
  // The first request asks once, and hearing the same tournament again does not cancel the
  // consent. After heard(null) the next tournament counts as new, which brings the count to 2.
  goesOn();
  mayTakeTv('camera');
  goesOn();
  mayTakeTv('camera');
  expect(confirm).toHaveBeenCalledTimes(1);
  heard(null);
  goesOn();
  mayTakeTv('camera');
  expect(confirm).toHaveBeenCalledTimes(2);
  // Kamera się nie włączyła, a turniej trwa.
  vi.advanceTimersByTime(31_000);
  // No end of the tournament was heard this time, only 31 seconds passed, yet the question returns
  // and the count reaches 3. A consent therefore runs out by itself.
  mayTakeTv('camera');
  expect(confirm).toHaveBeenCalledTimes(3);
});
