/*
 * Checks the guests' way into the game from outside: each test opens its own server with
 * `openDoors`, connects pages as host, guest or TV, and compares the events they receive. `after`
 * ties an action to the event expected from it, while `soon` is used where several events must
 * first arrive. Some tests also read or set `joining` directly, because the same object holds the
 * state that the sockets report.
 */
import { statSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { folder, log, openDoors, soon } from '../../../../test/joining.ts';

test('kod panelu ma klucz tylko dla kogoś przy tym komputerze', async () => {
  const { page, origin, key } = await openDoors();
  // Opens a page as the given visitor and returns the address from the panel code that this
  // visitor gets.
  const urlFor = async (who: Parameters<typeof page>[0]) => {
    const asking = await page(who);
    return (await asking.after('qr_admin_pwa', () => asking.emit('request_qr_admin_pwa'))).url;
  };
  // The closing `$` matters: an address with `#k=` added would not match.
  const panel = expect.stringMatching(/^http:\/\/192\.168\.1\.20:\d+\/admin-pwa\.html$/);
  // Przeglądarka laptopa, która kiedyś zapisała klucz, nadal jest przy tym komputerze.
  expect(await urlFor({ adminKey: 'stary' })).toContain(`/admin-pwa.html#k=${key}`);
  // Even the right key does not help a visitor coming through the tunnel domain; being at this
  // computer decides, not knowing the key.
  expect(await urlFor({ host: 'ala.trycloudflare.com', adminKey: key })).toEqual(panel);

  const reply = await fetch(`${origin}/api/admin-pwa-qr`);
  expect(await reply.json()).toMatchObject({
    url: expect.stringContaining(key),
    protocol: 'http',
    httpsUrl: null,
    localCa: false,
    certQr: null,
  });
  // The panel address is logged before the key is added to it, so the log has the page but not the
  // key.
  expect(log).toContain('admin-pwa.html (HTTP');
  expect(log).not.toContain(key);
});

test('sieć dla gości: raz zapisana, wraca po restarcie, a hasło widzi tylko gospodarz', async () => {
  const first = await openDoors();
  const host = await first.page();
  const guest = await first.page({ host: 'ala.trycloudflare.com' });
  // One event both switches on and off. The first use below fails because no network is saved yet,
  // and the later one switches the code on.
  const toggle = () => host.emit('tv_qr_toggle', { key: 'wifi' });

  expect(await host.after('tv_qr_problem', toggle)).toMatchObject({ key: 'wifi', code: 'no_wifi' });
  const save = (network: object) =>
    host.after('wifi_settings_saved', () => host.emit('wifi_settings_save', network));
  // This password has 7 characters and WPA2 needs at least 8, so saving is refused.
  expect(await save({ ssid: ' Sala ', password: 'krótkie', type: 'WPA2' })).toMatchObject({ ok: false });
  // The name comes back without its surrounding spaces, and the unknown type turns out to be WPA2
  // when it is read after the restart.
  expect(await save({ ssid: ' Sala ', password: 'tajne;hasło', type: 'XYZ' })).toMatchObject({
    ok: true,
    ssid: 'Sala',
    error: '',
  });
  // `toEqual` rejects extra fields, so a password added to the guests' message would fail here.
  expect(await guest.after('qr_wifi', toggle)).toEqual({
    qrCode: expect.stringMatching(/^data:image\/png/),
    ssid: 'Sala',
    hasPassword: true,
  });
  expect(first.joining.hasWifi).toBe(true);
  // The default answer is `false`, and then `sendPhoneCodes` sends nothing.
  first.joining.phoneCodesWanted = () => true;
  await guest.after('qr_codes_on_phones', () => host.emit('admin_set_show_local_qr', true));
  expect(guest.last('qr_codes_on_phones')).toMatchObject({ wifiSSID: 'Sala', wifiQR: { ssid: 'Sala' } });
  // Looking for the part before the semicolon also finds the password when the semicolon is
  // escaped, as it is in Wi-Fi code text.
  expect(JSON.stringify(guest.everything)).not.toContain('tajne');
  expect(log).not.toContain('tajne');
  // The mask drops the file type bits and leaves the permissions: reading and writing for the
  // owner only.
  expect(statSync(join(folder, 'wifi-goscie.json')).mode & 0o777).toBe(0o600);

  // A second server in the same folder stands for a restart: the network comes back from the file,
  // but the TV switches start as off.
  const second = await openDoors();
  const again = await second.page();
  expect(await again.after('wifi_settings', () => again.emit('wifi_settings_get'))).toEqual({
    ssid: 'Sala',
    password: 'tajne;hasło',
    type: 'WPA2',
  });
  expect(await again.after('tv_qr_state', () => again.emit('tv_qr_get'))).toEqual({
    show: { wifi: false, local: false, tunnel: false },
    ssid: 'Sala',
    hasPassword: true,
    tunnelRunning: false,
    tunnelStarting: false,
  });
});

test('telefony z kodami do przekazania dalej dostają nową sieć i to, czy gospodarz pokazuje kod gry', async () => {
  const { page, joining } = await openDoors();
  const host = await page();
  joining.phoneCodesWanted = () => true;
  const codesAfter = (act: () => void) => host.after('qr_codes_on_phones', act);
  const network = { ssid: 'Ogród', password: 'inne hasło', type: 'WPA2' };
  expect(await codesAfter(() => host.emit('wifi_settings_save', network))).toMatchObject({
    wifiQR: { ssid: 'Ogród' },
    localGameQR: null,
  });
  // The first use shows the game code and the second hides it, so the phones get the address and
  // then `null`.
  const toggle = () => host.emit('tv_qr_toggle', { key: 'local' });
  expect(await codesAfter(toggle)).toMatchObject({ localGameQR: { url: joining.localGameUrl() } });
  expect(await codesAfter(toggle)).toMatchObject({ localGameQR: null });
});

test('szybkie wyłączenie nie zostawia kodu na telewizorze, a stan quizu idzie za kodami', async () => {
  const { page, joining } = await openDoors();
  const tv = await page();
  const order: string[] = [];
  joining.onAccessChange(() => order.push('tablety'));
  joining.onChange(() => order.push('quiz'));
  // Four clicks go on, off, on, off, so the code must end hidden. Each click notifies the tablets
  // and the quiz once, which gives the 8 entries awaited below.
  for (let click = 0; click < 4; click++) tv.emit('tv_qr_toggle', { key: 'local' });
  await soon(() => expect(order).toHaveLength(8));
  // Only the ends are compared, because notices from neighbouring clicks may interleave.
  expect([order[0], order.at(-1)]).toEqual(['tablety', 'quiz']);
  await soon(() => expect(tv.all('qr_local_game')).toHaveLength(4));
  expect(tv.last('qr_local_game')).toEqual({ qrCode: null });
  expect(joining.showLocalGameQR).toBe(false);
});

test('bez sieci gospodarz dowiaduje się, że kod gry nie zadziała, a z siecią ostrzeżenie znika', async () => {
  const { page, moveTo } = await openDoors();
  const host = await page();
  expect(await host.after('tv_qr_state', () => moveTo('localhost'))).toMatchObject({ noNetwork: true });
  // The field has to be missing altogether; `noNetwork: false` would fail.
  expect(await host.after('tv_qr_state', () => moveTo('10.0.0.7'))).not.toHaveProperty('noNetwork');
});

test('po przejściu do innej sieci wszyscy dostają kody z nowym adresem', async () => {
  const { page, joining, moveTo } = await openDoors();
  const tv = await page();
  // The code must be on first, since a hidden one has no address to renew.
  await tv.after('qr_local_game', () => tv.emit('tv_qr_toggle', { key: 'local' }));
  const code = await tv.after('qr_local_game', () => moveTo('10.0.0.7'));
  expect(code.url).toMatch(/^http:\/\/10\.0\.0\.7:\d+\/gra$/);
  // No waiting is needed here: after an address change the panel code is sent before the local
  // game code, which has already arrived.
  expect(tv.last('qr_admin')).toMatchObject({ url: expect.stringContaining('10.0.0.7') });
  expect(joining.localGameUrl()).toBe(code.url);
});
