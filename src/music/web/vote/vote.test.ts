/*
 * Plays the song vote through in a browser, with television, host and guest pages talking to a
 * party opened for each test. The tests share one browser, closed after the last of them. Steps
 * wait for text or elements to appear before going on, because a change made on one page reaches
 * the others with a delay.
 */
import { afterAll, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../../test/browser.ts';
import { openParty } from '../../../../test/photos.ts';

const browser = await openBrowser();
afterAll(() => browser.close());

test('gość głosuje z propozycją, telewizor ją pokazuje, gospodarz blokuje i przechodzi do quizu', async () => {
  const party = await openParty();
  const { url, guestUrl } = party.server;
  const [tv, host, guest] = await Promise.all([
    visit(browser, 'laptop', `${url}/przeboj-duvadoy-screen.html`),
    visit(browser, 'phone', `${url}/admin-pwa.html`),
    visit(browser, 'phone', `${guestUrl}/przeboj`),
  ]);
  // Playwright dismisses dialogs when nobody listens, which would cancel the host's confirmations.
  host.on('dialog', (question) => question.accept());
  // A string name matches any button containing it, ignoring case, so several can fit; last()
  // picks one where a plain click would fail on the ambiguity.
  const tap = (page: typeof tv, name: string | RegExp) => page.getByRole('button', { name }).last().click();
  await host.getByText('TV: Prezentacja').waitFor();
  await tap(host, 'Revovuv udovido');
  await host.getByText('TV: Revovuv udovido').waitFor();

  await tv.getByText('Największe przeboje').waitFor();
  // Before the first vote nobody leads, so no row may carry a podium colour.
  expect(await tv.locator('li.gold, li.silver, li.bronze').count()).toBe(0);

  // The third pick opens the confirmation. "Zmień" goes back to the list with the picks kept, so a
  // fourth song brings the message about exactly 3.
  for (const title of ['Utwór T', 'Utwór S', 'Utwór R']) await tap(guest, title);
  await tap(guest, 'Zmień');
  await tap(guest, 'Utwór A');
  await guest.getByText('Zaznacz dokładnie 3 propozycje.').waitFor();
  // The first "Wyślij" is on the list, the second in the confirmation. The anchors keep these
  // short labels from matching longer ones.
  for (const label of ['Wyślij', 'Wyślij', 'Tak']) await tap(guest, new RegExp(`^${label}$`));
  await guest.getByPlaceholder('Tytuł', { exact: true }).fill('kurwa');
  await tap(guest, 'Wyślij');
  await guest.getByRole('alert').getByText('niedozwolone słowo').waitFor();
  await guest.getByPlaceholder('Tytuł', { exact: true }).fill('<b>Moja</b>');
  await tap(guest, 'Wyślij');
  await guest.getByText('Dziękujemy').waitFor();
  // hasText compares visible text, so this passes only if the tags in the title are shown as
  // characters and not turned into markup.
  await tv.locator('li.extra', { hasText: '<b>Moja</b>' }).waitFor();

  await tap(host, 'Admin');
  await tap(host, 'Lista blokowania');
  await tap(host, /^Blokuj/);
  await tv.locator('li.extra').waitFor({ state: 'detached' });
  // Three songs with one vote each share the first place, so each of them shows 1.
  expect(await tv.locator('li.gold .place').allTextContents()).toEqual(['1', '1', '1']);
  await party.vote(2, ['s018', 's001', 's002']);
  // Another vote puts one song ahead. Utwór S moves from shown place 1 to 2, which the chart marks
  // as ▼1.
  await tv.locator('li.silver', { hasText: /▼1.*Utwór S/s }).waitFor();
  await host.getByRole('navigation').getByText('TV').click();
  await host.locator('#tab-tv .tile', { hasText: /🎮\s*Quiz/ }).click();
  // The vote ends as a result of the switch to the quiz, so the status is polled until it catches
  // up.
  await expect.poll(async () => (await party.get('party-hits/status')).active).toBe(false);
});

// The voting page sits in a frame here, and the frame swaps between vote and quiz as the
// television changes mode. The half-typed title has to survive that swap.
test('zaznaczone utwory i propozycja do połowy czekają, aż telewizor pokaże głosowanie znowu', async () => {
  const party = await openParty();
  const host = (await party.server.host()).emit('screen_switch', { mode: 'party-hits' });
  const phone = await visit(browser, 'phone', `${party.server.guestUrl}/gra?tablet=1`);
  const vote = phone.frameLocator('#game');
  const tap = (name: string | RegExp) => vote.getByRole('button', { name }).last().click();
  for (const name of ['Utwór T', 'Utwór S', 'Utwór R', /^Wyślij$/, /^Tak$/]) await tap(name);
  // Typed key by key and not sent, so the text exists only as unfinished input.
  await vote.getByPlaceholder('Tytuł', { exact: true }).pressSequentially('Nasza pio');
  host.emit('screen_switch', { mode: 'quiz' });
  // Waiting for the quiz's name field proves the vote really left the frame before it is switched
  // back.
  await vote.getByPlaceholder('Twoje imię...').waitFor();
  host.emit('screen_switch', { mode: 'party-hits' });
  await vote.getByPlaceholder('Tytuł', { exact: true }).waitFor();
  expect(await vote.getByPlaceholder('Tytuł', { exact: true }).inputValue()).toBe('Nasza pio');
  await tap(/^Wyślij$/);
  await tap(/Głosuje kolejna osoba/);
  await vote.getByRole('button', { name: 'Utwór T' }).waitFor();
  // Tak lista wraca dopiero po 20 s podziękowań za cudzy głos.
  expect(await vote.getByText('Głosowanie zaczęło się od nowa').count()).toBe(0);
});

test('utwór ukryty w trakcie wybierania znika gościowi z trójki, a głos da się dokończyć', async () => {
  const party = await openParty();
  const guest = await visit(browser, 'phone', `${party.server.guestUrl}/przeboj`);
  async function tap(...names: (string | RegExp)[]) {
    for (const name of names) await guest.getByRole('button', { name }).last().click();
  }
  // Leaves the confirmation open, so the song is hidden while the guest is already about to send.
  await tap('Utwór T', 'Utwór S', 'Utwór R');
  const { songs } = await party.get('party-hits/status');
  const hidden = songs.find(({ title }: { title: string }) => title === 'Utwór S');
  await party.post('party-hits/hide', { id: hidden.id });

  await tap(/^Wyślij$/, 'Nie, dziękuję');
  await guest.getByText('Prowadzący zdjął z listy').waitFor();
  // The two remaining picks stay pressed. They come in the order of the list, R before T, not in
  // the order they were tapped.
  expect(await guest.locator('.songs [aria-pressed="true"] b').allTextContents()).toEqual([
    'Utwór R',
    'Utwór T',
  ]);
  // Utwór A fills the gap left by the hidden song and makes three again.
  await tap('Utwór A', /^Wyślij$/, 'Tak');
  await guest.getByPlaceholder('Tytuł', { exact: true }).fill('Moja');
  // Wpisana propozycja przeżywa głos, który nie wyszedł.
  await guest.route('**/vote', (route) => route.abort(), { times: 1 });
  await tap(/^Wyślij$/);
  await guest.getByRole('alert').getByText('Nie udało się zagłosować').waitFor();
  // The title is not filled in a second time, so the customCount of 1 below shows that the typed
  // text was kept. The aborted route applied once only, so this request gets through.
  await tap(/^Wyślij$/, 'Tak', /^Wyślij$/);
  await guest.getByText('Dziękujemy').waitFor();
  expect((await party.get('party-hits/status')).customCount).toBe(1);
});
