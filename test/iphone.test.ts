/*
 * Walks a WebKit iPhone through a guest's evening and then through the guest pages and the host
 * panel. The guest first joins a quiz, sends a photo and signs up for Dekady, following the host's
 * screen switches without loading a new address. Next, each page in `guestPages` is opened
 * directly with `solo=1`. At most stops `shows` waits for a text and then checks the layout and
 * the collected script errors. The steps share one server and one phone, so each relies on the
 * state left by those before it.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { guestPages } from '../src/sitemap.ts';
import { photo } from './photos.ts';
import { startQuizParty } from './quiz-party.ts';
import { type Iphone, openIphone } from './webkit.ts';

/** Czego iPhone nie wybacza: małego pisma w polu, strony szerszej od ekranu i martwego przycisku. */
const FLAWS = `
  const small = all('select, textarea, input:not([type=range], [type=checkbox], [type=radio], [type=file])')
    .filter((field) => parseFloat(getComputedStyle(field).fontSize) < 16);
  const wide = all('html').filter((page) => page.scrollWidth > page.clientWidth);
  const dead = all('button').filter((button) => (button.title + button.textContent).includes('Pełny ekran'));
  return [...small, ...wide, ...dead].map((node) => node.ownerDocument.URL + ' ' + node.cloneNode().outerHTML);
`;

/**
 * Text that proves a page has rendered when opened directly. A new entry in `guestPages` needs a
 * row here.
 */
const FIRST_WORDS: Record<string, string> = {
  '/dekady/tablet.html': 'Gotowi!',
  '/zgodnosc/tablet.html': 'To tablet do gry',
  '/familiada/buttons.html': 'CZERWONI OK',
  '/party-quiz/buttons.html': 'CZERWONI OK',
  '/gra.html': 'Gotowi!',
  '/milionerzy/tablet.html': 'Dołączam',
  '/milionerzy/player.html': 'Czekamy na pytanie',
  '/guest-photos.html': 'Wspólna Galeria Weselna',
  '/przeboj-duvadoy.html': '0/3',
  '/postaw-na-milion/tablet.html': 'Wpisz imię',
  '/vote.html': 'Basia',
  '/hot-or-not-champion/vote.html': 'Oczekiwanie',
  '/wyborczy-demo/vote.html': 'Czekaj na głosowanie',
};

/**
 * Waiting for the words comes first, so that `FLAWS` measures a page that has already drawn its
 * content. Each flaw comes back as the page's URL and the element's HTML, which is what a failure
 * prints.
 */
async function shows(iphone: Iphone, words: string) {
  await iphone.reads(words);
  expect(await iphone.look(FLAWS)).toEqual([]);
  expect(iphone.errors).toEqual([]);
}

test('gość z iPhone’em gra pod /gra, a każda strona gości i panel gospodarza działają w WebKicie', async () => {
  const [{ server, host, play, open, phone, hostSees }, iphone] = await Promise.all([
    startQuizParty(),
    openIphone(),
  ]);
  // `correct` is an index, so 1 means Gdańsk, the answer tapped below and counted under the letter
  // B.
  const question = { type: 'QUIZ', question: 'Gdzie?', answers: ['Kraków', 'Gdańsk'], correct: 1, time: 300 };
  // With time points disabled, the score expected later is a fixed 100 pkt, however slowly the
  // phone taps.
  await play('wesele', { disableTimePoints: true, questions: [question] });
  await phone('Milczek');
  host.emit('screen_switch', { mode: 'quiz' });

  await iphone.goto(`${server.guestUrl}/gra`);
  // The guest address must not be a secure context, or the phone would get browser features that
  // exist only over HTTPS and the test would prove less. The width confirms the phone layout.
  expect(await iphone.look('return [isSecureContext, innerWidth]')).toEqual([false, 390]);
  await iphone.tap('Twoje imię');
  await iphone.type('Basia');
  await iphone.tap('DOŁĄCZ DO GRY');
  await shows(iphone, 'Czekaj na rozpoczęcie zabawy!');
  await open(0);
  await iphone.tap('Gdańsk');
  await shows(iphone, 'Odpowiedź wysłana');
  // The answer must be counted before the host reveals the correct one.
  await hostSees(({ stats }) => stats?.B === 1);
  host.emit('admin_show_correct');
  await shows(iphone, '100 pkt');

  host.emit('screen_switch', { mode: 'guest-photos' });
  await shows(iphone, 'Wspólna Galeria Weselna');
  const picture = join(server.dataDir, 'IMG_0001.jpg');
  writeFileSync(picture, await photo());
  await iphone.pickFiles(picture);
  // The picked picture has to be listed as waiting before the send button is tapped.
  await iphone.reads('do wysłania');
  await iphone.tap('Wyślij');
  await shows(iphone, 'Dziękujemy');

  host.emit('screen_switch', { mode: 'dekady' });
  await iphone.tap('np. Stolik 5');
  await iphone.type('Ciocie');
  await iphone.tap('Gramy!');
  await shows(iphone, 'Gotowi!');

  // Z obcego adresu przyciski przeszłyby na HTTPS, a tablety bez `solo` oddałyby gościa do `/gra`.
  for (const page of Object.keys(guestPages)) {
    await iphone.goto(`${page.endsWith('buttons.html') ? server.url : server.guestUrl}${page}?solo=1`);
    // A page without a row waits for a text that names it, so the failure itself says which row to
    // add.
    await shows(iphone, FIRST_WORDS[page] ?? `(brak ${page} w FIRST_WORDS)`);
  }

  await iphone.goto(`${server.url}/admin-pwa.html`);
  // The panel shows Dekady because the host switched the screen to it earlier in this test.
  await iphone.reads('TV: Dekady');
  await iphone.tap('Test zgodności');
  await shows(iphone, 'TV: Test zgodności');
  await iphone.tap('Admin');
  await shows(iphone, 'Zapisz imiona');

  // Pusta lista błędów znaczy coś tylko wtedy, gdy błąd naprawdę na nią trafia.
  await iphone.look(`document.head.appendChild(document.createElement('script')).text = 'nieMaTakiej()'`);
  // Exactly one entry is expected, so this also confirms that nothing else has been collected by
  // now.
  expect(iphone.errors).toEqual([expect.stringContaining('nieMaTakiej')]);
});
