import { readFileSync } from 'node:fs';
import type { FrameLocator, Page } from 'playwright-core';
import sharp from 'sharp';
import { expect, onTestFinished, test } from 'vitest';
import { openBrowser, visit } from './browser.ts';
import { gatherCrowd } from './crowd.ts';
import { add, save, uploaded } from './quiz-editor.ts';
import { openRouter } from './router.ts';
import { startTestServer } from './server.ts';

const QUIZ = 'Wesele Basi';
const NAMES = ['Świadkowa Marta', 'Wujek Zbyszek', 'Babcia Krysia'];
const CROWD = 200;
const ALL = CROWD + NAMES.length;
const env = { TRAMVELA_BROADCAST_DEBOUNCE_MS: '50' };
const OFFLINE = 'Brak połączenia z serwerem.';
/** Wszystko rysuje procesor, więc okna są małe. */
const PHONE = {
  viewport: { width: 360, height: 640 },
  deviceScaleFactor: 1,
  reducedMotion: 'reduce',
} as const;

type Upload = { name: string; mimeType: string; buffer: Buffer };
type View = Page | FrameLocator;
const button = (view: View, name: string | RegExp) => view.getByRole('button', { name }).first();
const shows = (view: View, text: string | RegExp) =>
  view.getByText(text).filter({ visible: true }).first().waitFor();
const picturesIn = (view: View) =>
  view
    .locator('img:is([src*="/uploads/"], [src^="/api/media/"]):visible')
    .evaluateAll((all) => all.filter((one) => (one as HTMLImageElement).naturalWidth > 0).length);

async function photo(name: string) {
  const buffer = await sharp(`public/uploads/quiz-${name}.webp`).resize(800).jpeg().toBuffer();
  return { name: `Zdjęcie ${name}.jpg`, mimeType: 'image/jpeg', buffer };
}

async function writeQuiz(editor: Page) {
  async function card(kind: string, text: string, answers: string[] = [], files: Upload[] = []) {
    const written = await add(editor, kind, text);
    for (const [row, answer] of answers.entries()) {
      await written.locator('.ans-input').nth(row).fill(answer.replace('*', ''));
      if (answer.startsWith('*')) await written.getByTitle('Zaznacz jeśli poprawna').nth(row).click();
    }
    for (const [place, file] of files.entries()) {
      await written.locator('input[type=file]').nth(place).setInputFiles(file);
      await uploaded(editor);
    }
    return written;
  }
  const buffer = readFileSync('public/uploads/melodia-walc.mp3').subarray(0, 100_000);
  const song = { name: 'Nasza piosenka.mp3', mimeType: 'audio/mpeg', buffer };
  await editor.locator('#filename').fill(QUIZ);
  await editor.locator('#thanks-text').fill('Dobrze, że jesteście!');
  await editor.getByText('Wyłącz punkty za czas').click();
  await card(
    'QUIZ (Wielokrotny)',
    'Gdzie była randka?',
    ['Kino', '*Pałac', 'Las', 'Molo'],
    [await photo('palac')],
  );
  await card('Muzyka', 'Co to za taniec?', ['Tango', 'Polka', 'Marsz', 'Rumba', '*Walc'], [song]);
  await card('Głosowanie', 'Kto rządzi?', ['Basia', 'Tomek']);
  await card('Foto Głos', 'Czy to oni?', [], [await photo('taniec')]);
  await card('HOT OR NOT', 'Kogo przygarną?', ['Kota', 'Psa'], [await photo('kot'), await photo('pies')]);
  await (await card('Szacowanie', 'Ile jest świec?')).locator('.est-correct-value').fill('40');
  await card('Pytanie otwarte', 'Czego życzycie?');
  await card('🔤 Pytanie z literą', 'Co spakują?');
  await save(editor);
}

test('wesele od pierwszego startu do podziękowań, z awariami Wi‑Fi i restartem', async () => {
  let server = await startTestServer({ env });
  const browser = await openBrowser();
  onTestFinished(async () => {
    await browser.close();
    await server.close();
  });
  const [wifi, farTables] = [await openRouter(server.port), await openRouter(server.port)];
  const faults: string[] = [];

  // Przed weselem: strona startowa, quiz, telewizor, telefon prowadzącego.
  const laptop = await visit(browser, 'laptop', `${server.url}/start.html`, { reducedMotion: 'reduce' });
  await laptop.getByText('Edytor quizu').click();
  await writeQuiz(laptop);
  await laptop.getByRole('link', { name: 'Zamknij' }).click();
  const [shell] = await Promise.all([
    laptop.waitForEvent('popup'),
    button(laptop, 'Otwórz ekran gości').click(),
  ]);
  await shell.setViewportSize({ width: 640, height: 360 });
  const tv = shell.frameLocator('iframe[data-src*="Screen.html"]');
  const songs: string[] = [];
  shell.on('response', (reply) => reply.ok() && reply.url().includes('piosenka') && songs.push(reply.url()));
  shell.on('pageerror', (error) => faults.push(error.message));
  await laptop.goto('about:blank');

  const { url: pairing } = await (await fetch(`${server.url}/api/admin-pwa-qr`)).json();
  const hostPhone = await visit(browser, 'phone', 'about:blank', {
    ...PHONE,
    viewport: { width: 390, height: 844 },
  });
  // HTTPS ominąłby router.
  await hostPhone.addInitScript(() => sessionStorage.setItem('tramvela_https_redirect_tried', '1'));
  await hostPhone.goto(`${wifi.url}/admin-pwa.html${new URL(pairing).hash}`);
  await button(hostPhone, 'Zamknij').tap();
  await hostPhone.getByRole('navigation', { name: 'Zakładki' }).getByText('Admin').tap();
  await button(hostPhone, 'Quiz').tap();
  const panel = hostPhone.frameLocator('iframe[title="Admin Quiz"]');

  /** Panel liczy dwa szybkie dotknięcia w tym samym miejscu za jedno. */
  async function press(name: string | RegExp) {
    await expect.poll(() => button(panel, name).isEnabled()).toBe(true);
    await button(panel, name).press('Enter');
  }
  async function showCodes() {
    await button(hostPhone, 'DAJ NA TV').tap();
    await press(/Gra w Wi‑Fi/);
    await tv.locator('.join-code img').first().waitFor();
  }
  async function loadQuiz() {
    await press(/START/);
    await panel.locator('#quiz-select').selectOption({ label: QUIZ });
    await press('Załaduj');
  }
  await showCodes();

  const phones = await Promise.all(NAMES.map(() => visit(browser, 'phone', 'about:blank', PHONE)));
  for (const page of [shell, hostPhone, ...phones]) {
    page.on('response', (reply) => reply.status() >= 400 && faults.push(reply.url()));
  }
  const slow = await (phones[2] as Page).context().newCDPSession(phones[2] as Page);
  await slow.send('Network.enable');
  const SLOW = { offline: false, latency: 400, downloadThroughput: 50_000, uploadThroughput: 50_000 };
  await slow.send('Network.emulateNetworkConditions', SLOW);
  await Promise.all(phones.map((phone) => phone.goto(`${wifi.url}/gra`, { waitUntil: 'commit' })));
  const guests = phones.map((phone) => phone.frameLocator('#game'));
  const each = (act: (guest: FrameLocator, place: number) => Promise<unknown>) =>
    Promise.all(guests.map(act));
  const choose = (...texts: string[]) => each((guest, place) => button(guest, texts[place] ?? '').tap());
  const scores = (...points: number[]) =>
    each((guest, place) => shows(guest, new RegExp(`^${points[place]} pkt$`)));
  const type = (field: string, words: string[], send: string) =>
    each(async (guest, place) => {
      await guest
        .getByPlaceholder(field)
        .or(guest.getByLabel(field))
        .fill(words[place] ?? '');
      await button(guest, send).tap();
    });
  await type('Twoje imię...', NAMES, 'DOŁĄCZ DO GRY');
  const crowd = gatherCrowd(farTables.port, CROWD);
  await shows(panel, `${ALL} graczy`);
  await expect.poll(() => tv.locator('.float-nick').count()).toBe(ALL);

  async function ask(control: string | RegExp, question: string) {
    await press(control);
    await Promise.all([tv, ...guests].map((view) => view.getByRole('heading', { name: question }).waitFor()));
  }
  const crowdAnswers = (question: number, given: Parameters<typeof crowd.answer>[1]) =>
    crowd.answer((state) => state.type === 'GAME' && state.activeQuestionIndex === question, given);
  const counted = (votes: number) => shows(panel, `odpowiedzi: ${votes} z`);
  const banners = (state: 'visible' | 'hidden') =>
    Promise.all([hostPhone, ...guests].map((view) => view.getByText(OFFLINE).waitFor({ state })));
  async function wifiFails() {
    wifi.off();
    farTables.off();
    await Promise.all([banners('visible'), shows(tv, /^0 graczy$/)]);
  }

  await loadQuiz();
  await ask(/Gdzie była randka/, 'Gdzie była randka?');
  for (const view of [tv, ...guests]) await expect.poll(() => picturesIn(view)).toBe(1);
  await choose('Pałac', 'Pałac', 'Kino');
  await crowdAnswers(0, () => ({ index: 0 }));
  await counted(ALL);
  await press('✅ Odpowiedź');
  await scores(100, 100, 0);

  // Zapasowe zapytania HTTP wiszą na martwej sieci, a potem zostawiają telefon bez gniazda.
  for (const phone of phones) {
    phone.on('request', (sent) => sent.url().includes('transport=polling') && faults.push(sent.url()));
  }

  // Pierwsza awaria, w środku pytania: ci, którzy wracają pierwsi, nie zamykają go reszcie.
  await ask('Następne ▶', 'Co to za taniec?');
  await expect.poll(() => songs).not.toEqual([]);
  await wifiFails();
  await choose('Walc', 'Tango', 'Walc');
  await each((guest) => shows(guest, 'Wyślę ją, gdy wróci połączenie'));
  wifi.on();
  await counted(NAMES.length);
  farTables.on();
  await crowdAnswers(1, () => ({ index: 0 }));
  await counted(ALL);
  await press('✅ Odpowiedź');
  await scores(200, 100, 100);

  // Druga awaria, między pytaniami.
  await ask('Następne ▶', 'Kto rządzi?');
  await choose('Basia', 'Basia', 'Tomek');
  await crowdAnswers(2, ({ number }) => ({ index: number % 2 }));
  await counted(ALL);
  await wifiFails();
  wifi.on();
  farTables.on();
  await Promise.all([banners('hidden'), shows(tv, `${ALL} graczy`), shows(panel, '🟢 Online')]);

  await ask('Następne ▶', 'Czy to oni?');
  await choose('Tak', 'Tak', 'Nie');
  await crowdAnswers(3, () => ({ index: 0 }));
  await Promise.all([counted(ALL), scores(400, 300, 300)]);
  await press('🏆 Ranking');
  await shows(tv, /^\s*1\.\s*Świadkowa Marta[\s\d/]+400\s*$/);

  // Restart: punkty przepadają, ale nikt nie wpisuje imienia ani nie paruje telefonu drugi raz.
  const { port, dataDir } = server;
  await server.close({ keepData: true });
  await banners('visible');
  server = await startTestServer({ port, dataDir, env });
  await shows(panel, 'Ostatnio było pytanie 4.');
  await Promise.all([banners('hidden'), shows(panel, `${ALL} graczy`), scores(0, 0, 0)]);
  await each((guest, place) => shows(guest, NAMES[place] ?? ''));
  await press('← Ustawienia');
  await showCodes();

  // 29 osób na 174: punkt mniejszej drużyny liczy się sześć razy.
  await press('AKTYWUJ TRYB DRUŻYNOWY');
  await choose('Panny Młodej', 'Pana Młodego', 'Panny Młodej');
  await crowd.when(
    (state) => state.teamBattleMode === true,
    ({ number, socket }) => socket.emit('player_join_team', number < 27 ? 'A' : 'B'),
  );
  await Promise.all([shows(panel, ': 29 graczy'), shows(panel, ': 174 graczy')]);
  await loadQuiz();
  await ask(/Kogo przygarną/, 'Kogo przygarną?');
  await expect.poll(() => picturesIn(tv)).toBe(2);
  await choose('Kota', 'Psa', 'Psa');
  await crowdAnswers(4, () => ({ index: 0 }));
  await counted(ALL);

  await ask('Następne ▶', 'Ile jest świec?');
  await type('Twoja liczba', ['40', '36', '40'], 'Potwierdź');
  await crowdAnswers(5, ({ number }) => ({ value: number < 27 ? 40 : 100 }));
  await Promise.all([tv, panel].map((view) => shows(view, /^Odpowiedzi graczy/)));
  await press('✅ Odpowiedź');
  await scores(200, 180, 200);

  await ask('Następne ▶', 'Czego życzycie?');
  await type('Wpisz tekst', ['miłości', 'Spokoju', 'MIŁOŚCI'], 'Wyślij');
  await crowdAnswers(6, () => ({ text: 'Miłości' }));
  await button(panel, 'Miłości (202)').waitFor();
  await press('Spokoju');
  await choose('NIE', 'TAK', 'NIE');
  await crowd.answer(
    (state) => state.playoff?.active === true,
    () => ({ index: 1 }),
  );
  await Promise.all([shows(tv, '202 głosy'), shows(panel, 'TAK: 1, NIE: 202')]);
  await press('Zakończ dogrywkę');
  await Promise.all([scores(300, 180, 300), button(panel, 'Zakończ dogrywkę').waitFor({ state: 'hidden' })]);

  await ask('Następne ▶', 'Co spakują?');
  await press('Wyślij 1 literę');
  const letters = await each((guest) => guest.getByPlaceholder('Dokończ wyraz…').inputValue());
  await type(
    'Dokończ wyraz…',
    letters.map((letter) => `${letter}apcie`),
    'Wyślij',
  );
  await crowd.answer(
    (state) => state.letterGame?.gameStarted === true,
    ({ socket, state }) => ({ text: `${state.letterGame?.playerLetters[socket.id ?? '']}apcie` }),
  );
  await Promise.all([scores(400, 280, 400), shows(panel, 'Wyniki (chmura słów)')]);

  await press('🏆 PODIUM');
  await press('2. Miejsce');
  await shows(tv, `${3 * 174 * 100 + 80 - 100} pkt`);
  await press('1. Miejsce');
  await shows(tv, `${4 * 29 * 6 * 100} pkt`);
  expect(await tv.locator('.place-1 .nick').textContent()).toBe('Team Panny Młodej');
  await press('Wyświetl podziękowania');
  await Promise.all([tv, ...guests].map((view) => shows(view, 'Dobrze, że jesteście!')));
  expect(faults).toEqual([]);
}, 900_000);
