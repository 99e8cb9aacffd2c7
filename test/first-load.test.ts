import { readFileSync } from 'node:fs';
import type { Browser } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { openBrowser, visit } from './browser.ts';
import { startQuizParty } from './quiz-party.ts';
import { openRouter } from './router.ts';
import { openIphone } from './webkit.ts';

const BREAK_MS = 3000;
const WAITING = 'Czekaj na rozpoczęcie zabawy!';

async function startParty() {
  const { server, host } = await startQuizParty();
  host.emit('screen_switch', { mode: 'quiz' });
  return async (bytes: number, silently = false) => {
    const router = await openRouter(server.port);
    router.breakAfter(bytes, BREAK_MS, { silently });
    return router.url;
  };
}

async function openOnAndroid(browser: Browser, address: string) {
  const phone = await visit(browser, 'phone', 'about:blank');
  // Plik urwany w nagłówkach jest dla przeglądarki pusty, więc skrypt, który go potrzebuje, zgłasza błąd.
  phone.removeAllListeners('pageerror');
  // Strona, która się urwała, nigdy nie kończy się wczytywać.
  await phone.goto(address, { waitUntil: 'commit' });
  return phone;
}

test('Wi‑Fi urywa się w dowolnym miejscu pierwszego wczytania, a gość i tak wchodzi do gry', async () => {
  const [brokenLink, browser] = await Promise.all([startParty(), openBrowser()]);
  onTestFinished(() => browser.close());

  async function joins(bytes: number, silently?: boolean) {
    const phone = await openOnAndroid(browser, `${await brokenLink(bytes, silently)}/gra`);
    const game = phone.frameLocator('#game');
    await game.getByPlaceholder('Twoje imię...').fill(`Gość ${bytes}`);
    await game.getByText('DOŁĄCZ DO GRY').click();
    await game.getByText(WAITING).waitFor();
  }
  async function opens(page: string, words: string) {
    const phone = await openOnAndroid(browser, `${await brokenLink(9000)}${page}`);
    await phone.getByText(words).waitFor();
  }
  // W pierwszym pakiecie i za nim, w stronie gry, w skryptach obu stron i w krojach pisma.
  await Promise.all([700, 1500, 9000, 20_000, 40_000, 65_000].map((bytes) => joins(bytes)));
  await Promise.all([
    joins(30_000, true),
    opens('/goscie', 'Wspólna Galeria Weselna'),
    opens('/przeboj', 'Zaznacz 3 propozycje'),
  ]);
});

test('to samo na iPhonie, który nieudanego skryptu nie pobiera drugi raz', async () => {
  const [brokenLink, iphone] = await Promise.all([startParty(), openIphone()]);
  // Pośrednik testu prosi o pliki niespakowane, więc strona ramki kończy się po 60 kB, a skrypty po 200.
  for (const bytes of [30_000, 80_000, 150_000]) {
    await iphone.goto(`${await brokenLink(bytes)}/gra`);
    await iphone.tap('Twoje imię');
    await iphone.type(`Gość ${bytes}`);
    await iphone.tap('DOŁĄCZ DO GRY');
    await iphone.reads(WAITING);
  }
  expect(iphone.errors).toEqual([]);
});

test('imię wysłane przed skryptem wprowadza gościa, choć strona wczytała się od nowa, a skrypt doszedł pusty', async () => {
  const { server } = await startQuizParty();
  const browser = await openBrowser();
  onTestFinished(() => browser.close());
  const phone = await visit(browser, 'phone', 'about:blank');
  let reloaded = false;
  let asked = 0;
  await phone.route(/\/assets\/(~\w+\/)?vote-/, (route) => {
    if (!reloaded) return;
    return ++asked > 1 ? route.continue() : route.fulfill({ contentType: 'text/javascript', body: '' });
  });
  await phone.goto(`${server.url}/vote.html`, { waitUntil: 'commit' });
  await phone.getByPlaceholder('Twoje imię...').fill('Basia');
  await phone.getByText('DOŁĄCZ DO GRY').click();
  reloaded = true;
  await phone.reload({ waitUntil: 'commit' });
  await phone.getByText(WAITING).waitFor();
  expect(await phone.getByText('Basia').isVisible()).toBe(true);
});

/** Tyle plików naraz przeglądarka pobiera z jednego adresu; siódmy czeka całą drogę przez Wi-Fi dłużej. */
const AT_ONCE = 6;

const scriptsOf = (page: string) =>
  new Set(readFileSync(`build/pages/${page}`, 'utf8').match(/\/assets\/[\w.-]+\.js/g));

test('gość, który wchodzi pierwszy raz, nie czeka na skrypty w kolejce: drobne łączy `SMALL_PIECES`', () => {
  const hub = scriptsOf('gra.html');
  const quiz = [...scriptsOf('vote.html')].filter((script) => !hub.has(script));
  expect(hub.size).toBeLessThanOrEqual(AT_ONCE);
  expect(quiz.length).toBeLessThanOrEqual(AT_ONCE);
});
