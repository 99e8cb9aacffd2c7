/*
 * Drives the wheel through real pages against a started server: one test flicks the phone panel
 * and watches the TV screen, the other edits banks in the laptop editor. A host connection sends
 * commands and catches the events the pages cause, so both the wire and the visible text are
 * checked. Both tests share the server and browser, and only browser contexts are closed between
 * them.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../../test/browser.ts';
import { next, startTestServer, type TestServer } from '../../../../test/server.ts';

let server: TestServer;
let browser: Browser;
beforeAll(async () => {
  [server, browser] = await Promise.all([startTestServer(), openBrowser()]);
});
afterEach(() => Promise.all(browser.contexts().map((context) => context.close())));
afterAll(() => Promise.all([browser.close(), server.close()]));

/** Jednym ciągiem w stronie, bo na zajętym komputerze prawdziwa mysz wlokłaby się za wolno. */
async function flick(phone: Page) {
  const pad = phone.locator('#kolo-pad');
  await pad.hover();
  await phone.mouse.down();
  // Palec najpierw leży, więc do prędkości liczy się tylko samo machnięcie.
  await phone.waitForTimeout(100);
  await pad.evaluate((element) => {
    // The 100 ms wait puts the press outside the 80 ms window of swipe.ts, so these two moves
    // alone count: 16 px over at least 16 ms gives at most 1 px/ms, above the 0.35 threshold.
    const moves = [200, 216].map((clientX) => new PointerEvent('pointermove', { clientX }));
    for (const move of moves) element.dispatchEvent(move);
  });
  await phone.mouse.up();
}

const colourUnderPointer = (tv: Page) =>
  tv.locator('canvas').evaluate((canvas: HTMLCanvasElement) => {
    // The slice drops alpha. Without a 2D context the list is empty and the result is a bare "#",
    // which matches no field colour.
    const pixel = [...(canvas.getContext('2d')?.getImageData(450, 200, 1, 1).data ?? [])].slice(0, 3);
    return `#${pixel.map((channel) => channel.toString(16).padStart(2, '0')).join('')}`;
  });

test('ruch palca kręci kołem, które staje na ogłoszonym polu, choćby w trakcie zmieniono bank', async () => {
  const host = await server.host();
  await next(host.emit('kolo_select_bank', { bankId: 'nagrody' }), 'kolo_state');
  const tv = await visit(browser, 'laptop', `${server.url}/kolo-fortuny/screen.html`);
  const phone = await visit(browser, 'phone', `${server.url}/admin-pwa.html`, { deviceScaleFactor: 1 });
  // Storage belongs to the page's origin, so the page has to be open before these keys are set,
  // and the reload lets it start with them.
  await phone.evaluate(() =>
    Object.assign(localStorage, { tramvela_pwa_tab: 'admin', tramvela_pwa_adm: 'kolo' }),
  );
  await phone.reload();
  const firstPrize = phone.getByRole('textbox', { name: 'Nagroda' }).first();
  await firstPrize.fill('Tort');

  await phone.getByRole('button', { name: 'Swipe na cały ekran' }).click();
  // Listening starts before the flick, otherwise the event could pass unnoticed.
  const spinning = next(host, 'kolo_spin');
  await flick(phone);
  const { field, fields, target } = await spinning;
  expect(fields[0]?.text).toBe('Tort');
  // Changing the bank mid-spin must alter only `bankId`; the result still carries the fields and
  // target announced with the spin.
  host.emit('kolo_select_bank', { bankId: 'oczepiny' });
  const result = await next(host, 'kolo_state', ({ phase }) => phase === 'result');
  expect(result).toMatchObject({ bankId: 'oczepiny', field, rotation: target, wheel: fields });
  await phone.getByText(`NUMER ${field.n}`).waitFor();
  await tv.getByText(field.text, { exact: true }).first().waitFor();
  // Polling is needed because the TV canvas repaints in its own time after the result arrives.
  await expect.poll(() => colourUnderPointer(tv)).toBe(field.color);

  await phone.getByRole('button', { name: 'Dalej', exact: true }).click();
  await tv.locator('#prize').waitFor({ state: 'hidden' });
  await next(host.emit('kolo_select_bank', { bankId: 'nagrody' }), 'kolo_state');
  await phone.getByTitle('Wróć do panelu').click();
  await phone.getByRole('button', { name: 'Swipe na cały ekran' }).waitFor();
  // The typed prize was not saved yet, so it has to survive the spin and both bank changes as a
  // draft.
  expect(await firstPrize.inputValue()).toBe('Tort');
  const saved = next(host, 'kolo_state');
  await phone.getByRole('button', { name: 'Zapisz nagrody' }).click();
  expect((await saved).fields[0]).toMatchObject({ text: 'Tort', color: '#f1c40f' });
});

test('edytor dodaje pola, jednego bankruta i zapisuje wybrany bank', async () => {
  const editor = await visit(browser, 'laptop', `${server.url}/kolo-fortuny/editor.html`);
  const press = (name: string) => editor.getByRole('button', { name }).first().click();
  await editor.getByRole('combobox').selectOption('oczepiny');
  for (const name of ['Dodaj pole', 'Dodaj Bankrut', 'Usuń', 'Zapisz banki']) await press(name);
  await editor.getByText('Zapisane.').waitFor();
  const { fields } = await next((await server.host()).emit('admin_join'), 'kolo_state');
  // The deleted field was number 1; the bankrupt carries B instead of a number, and the added
  // field is 5.
  expect(fields.map(({ n }) => n)).toEqual(['2', '3', '4', 'B', '5']);

  // Telefon przy kole zapisał tymczasem swoje.
  const host = await server.host();
  await next(host.emit('kolo_save_fields', { fields: [{ n: '1', text: 'Tort' }] }), 'kolo_state');
  // Backing out twice proves that returning to editing does not count as consent: the next save
  // has to ask again.
  for (let attempt = 0; attempt < 2; attempt++) {
    await press('Zapisz banki');
    await press('Wróć do edycji');
  }
  await press('Zapisz banki');
  const replaced = next(host, 'kolo_state');
  await press('Zastąp');
  // Five fields mean the editor's list replaced the single field saved by the host.
  expect((await replaced).fields).toHaveLength(5);

  await editor.route('**/api/kolo/banks', (route) => route.abort());
  await press('Zapisz banki');
  await editor.getByText('Nie udało się zapisać.').waitFor();
});
