import type { Browser } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openBrowser, visit } from '../../../../test/browser.ts';
import { startQuizParty } from '../../../../test/quiz-party.ts';
import { openQuizTv } from '../../../../test/quiz-tv.ts';

let browser: Browser;
beforeAll(async () => {
  browser = await openBrowser();
});
afterAll(() => browser.close());

test('gość strzela raz na turę, także po odświeżeniu, a telewizor liczy flotę', async () => {
  const { server, host, play, open, phone } = await startQuizParty();
  const ships = [{ row: 0, col: 0, size: 2, vertical: false }];
  await play('statki', { questions: [{ type: 'SHIPS', question: 'Ognia!', boardSize: 6, ships }] });
  await phone('Marudny');
  const tv = await openQuizTv(browser, `${server.url}/Screen.html`);
  const guest = await visit(browser, 'phone', `${server.guestUrl}/vote.html`);
  await guest.getByRole('textbox').fill('Ala');
  await guest.getByText('DOŁĄCZ DO GRY').click();
  const questionId = (await open(0)).shipsGame?.questionId ?? '';

  await guest.getByRole('button', { name: 'A1' }).click();
  await tv.getByText('Trafienia: 1/2').waitFor();
  await guest.reload();
  await guest.getByText('✓ Strzał oddany').waitFor();
  expect(await guest.getByRole('button', { name: 'B1' }).count()).toBe(0);
  host.emit('ships_next_turn', { questionId });
  await guest.getByRole('button', { name: 'B1' }).click();
  await tv.getByText('1/1 zatopionych').waitFor();
  await guest.getByText('200 pkt').waitFor();
  host.emit('admin_show_ships_answer');
  await guest.getByText('Patrz na ekran!').waitFor();
  await guest.close();
});

test('plansza z edytora gra się kciukiem, także po odświeżeniu pada, a nagroda staje na telewizorze', async () => {
  const { server } = await startQuizParty();
  const desk = await visit(browser, 'laptop', `${server.url}/statki-solo/editor.html`);
  await desk.getByText('Wyczyść planszę').click();
  await desk.getByText('Wyczyść', { exact: true }).click();
  await desk.getByText('Każdy maszt').click();
  await desk.getByRole('button', { name: 'H1' }).click();
  await desk.getByText('Nie można tu postawić statku').waitFor();
  await desk.getByRole('button', { name: 'C2' }).click();
  await desk.getByLabel('2. trafienie').fill('Wycieczka');
  // Pad otwarty wcześniej też gra tym, co zapisano.
  const pad = await visit(browser, 'phone', `${server.url}/statki-solo/admin.html`);
  await pad.getByText('6 statków').waitFor();
  await desk.getByText('Zapisz konfigurację').click();
  await desk.getByText('Konfiguracja zapisana').waitFor();
  await desk.goto(`${server.url}/statki-solo/screen.html`);

  await pad.getByText('1 statek').waitFor();
  await pad.getByText('Rozpocznij grę').click();
  await desk.getByText('Strzał 1').waitFor();
  await pad.locator('[data-cell="1_2"]').tap();
  await pad.getByText('Następny strzał').waitFor();
  await pad.reload();
  await pad.getByText('Wróć do gry').click();
  await pad.locator('[data-cell="1_3"]').tap();
  await desk.locator('.verdict').getByText('🏆 Wycieczka').waitFor();
  // Koniec z całą wygraną czeka, aż ta wiadomość zejdzie.
  expect(await desk.getByText('Gra zakończona').count()).toBe(0);
  await pad.getByText('Wszystkie zatopione!').waitFor();
});

test('strzał drugiego prowadzącego zdejmuje z telewizora cel, którego ten już nie odda', async () => {
  const { server, host } = await startQuizParty();
  const pad = await visit(browser, 'phone', `${server.url}/statki-solo/admin.html`);
  const tv = await visit(browser, 'laptop', `${server.url}/statki-solo/screen.html`);
  await pad.getByText('Rozpocznij grę').click();
  await pad.locator('[data-cell="0_7"]').hover();
  await pad.mouse.down();
  const target = tv.getByText('Cel: H1');
  await target.waitFor();
  // Cel z pada minął się po drodze z cudzym strzałem.
  host
    .emit('ships_solo_shot', { row: 5, col: 5 })
    .emit('ships_solo_aim', { aimRow: 0, aimCol: 7, phase: 'pad' });
  await pad.getByText('Następny strzał').waitFor();
  await target.waitFor({ state: 'detached' });
});
