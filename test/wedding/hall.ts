/*
 * Sets up everyone present at the wedding: a host socket, the host's phone, real guest pages and a
 * crowd of bare sockets. The host talks to the server directly, while the phones and the crowd go
 * through a router that can be switched off. Each socket device keeps the latest message of every
 * kind, and tests poll those instead of listening for events. openHall resolves once the server
 * counts all guests, so later steps start with a full room.
 */
import type { Browser, FrameLocator, Page } from 'playwright-core';
import { io, type ManagerOptions, type SocketOptions } from 'socket.io-client';
import { expect, onTestFinished } from 'vitest';
import type { ServerToPage } from '../../src/core/common/events.ts';
import type { GuestPageHello } from '../../src/core/common/guest-page.ts';
import { visit } from '../browser.ts';
import { openRouter } from '../router.ts';
import { GUEST_HOST, type TestSocket } from '../server.ts';

/**
 * Maps each event to its first argument. Every field is optional, since a message of that kind may
 * not have arrived yet.
 */
type Latest = { [Event in keyof ServerToPage]?: Parameters<ServerToPage[Event]>[0] };

/** Gniazdo, które samo wraca po awarii i pamięta ostatnią wiadomość każdego rodzaju. */
export interface Device {
  socket: TestSocket;
  last: Latest;
}

export type Hall = Awaited<ReturnType<typeof openHall>>;

/** Domyślne odstępy między próbami byłyby w setkach przejść dłuższe od samej gry. */
export const soon = <Value>(look: () => Value, message?: string) =>
  expect.poll(look, { interval: 25, message });

export const shows = (view: Page | FrameLocator, text: string | RegExp) =>
  view.getByText(text).filter({ visible: true }).first().waitFor();

/**
 * Sends the click event straight to the element, without Playwright's checks for visibility or
 * covering, so an animation or an overlay does not hold it up. Disabled buttons are not matched.
 */
export const press = (view: Page | FrameLocator, name: string | RegExp) =>
  view.getByRole('button', { name, disabled: false }).first().dispatchEvent('click');

function openDevice(
  port: number,
  who: Partial<ManagerOptions & SocketOptions>,
  hello: (device: Device) => void,
) {
  // forceNew gives each device a connection of its own; sockets to the same address could
  // otherwise share one and drop together. The delays come after the spread, so a caller's options
  // cannot lengthen them.
  const socket: TestSocket = io(`http://127.0.0.1:${port}`, {
    transports: ['websocket'],
    forceNew: true,
    ...who,
    reconnectionDelay: 300,
    reconnectionDelayMax: 1000,
  });
  const device: Device = { socket, last: {} };
  // The object is changed in place and never replaced, so code that took last out of the device
  // once keeps seeing fresh messages. State from before a failure also survives it.
  socket.onAny((event, payload) => Object.assign(device.last, { [event]: payload }));
  // The connect event fires after every reconnection too, so the device introduces itself again
  // each time, without help from the test.
  socket.on('connect', () => hello(device));
  onTestFinished(() => void socket.disconnect());
  return device;
}

const openHost = (port: number) =>
  openDevice(port, {}, ({ socket }) => {
    socket.emit('admin_join').emit('admin_login').emit('register_familiada', { role: 'admin' });
    for (const game of ['register_milionerzy', 'pnm_register', 'dek_register', 'zg_register'] as const)
      socket.emit(game, { role: 'admin' });
  });

const GUEST_HELLO: GuestPageHello = {
  page: '/vote.html',
  reads: [
    'update_state',
    'player_score_update',
    'milm_you',
    'milm_lobby',
    'pnm_you',
    'pnm_lobby',
    'kolvator_volume_sync',
  ],
};

/** Gość pamięta swoje imię i żetony gier, tak jak jego telefon. */
const openGuest = (port: number, name: string) =>
  openDevice(port, { extraHeaders: { Host: GUEST_HOST }, auth: GUEST_HELLO }, ({ socket, last }) => {
    socket.emit('player_device', name).emit('register_player', name);
    // After a reconnection these tokens come from the last milm_you and pnm_you messages, which
    // were kept through the break. The other two games use the name itself, the same one the acts
    // join with.
    socket.emit('milm_hello', { token: last.milm_you?.token ?? '' });
    socket.emit('pnm_hello', { token: last.pnm_you?.token ?? '' });
    socket.emit('dek_hello', { token: name }).emit('zg_hello', { token: name });
  });

const PHONE = { deviceScaleFactor: 1, reducedMotion: 'reduce' } as const;

/** Wszyscy poza laptopem i telewizorem siedzą w jednym Wi‑Fi. */
export async function openHall(browser: Browser, port: number, tv: Page, names: string[], crowdSize: number) {
  const url = `http://127.0.0.1:${port}`;
  const wifi = await openRouter(port);
  const host = openHost(port);

  const { url: pairing } = await (await fetch(`${url}/api/admin-pwa-qr`)).json();
  const hostPhone = await visit(browser, 'phone', 'about:blank', PHONE);
  // HTTPS ominąłby router.
  await hostPhone.addInitScript(() => sessionStorage.setItem('tramvela_https_redirect_tried', '1'));
  // Just the hash of the pairing link is kept. The host comes from the router, because a phone
  // connected straight to the server would not notice the Wi-Fi going down.
  await hostPhone.goto(`${wifi.url}/admin-pwa.html${new URL(pairing).hash}`);
  await press(hostPhone, 'Zamknij');
  // Accepts the confirmation dialogs that panel buttons may open; with no listener Playwright
  // would dismiss them.
  hostPhone.on('dialog', (question) => question.accept());

  const phones = await Promise.all(names.map(() => visit(browser, 'phone', `${wifi.url}/gra`, PHONE)));
  const guests = phones.map((phone) => phone.frameLocator('#game'));
  for (const [place, guest] of guests.entries()) {
    await guest.getByPlaceholder('Twoje imię...').fill(names[place] ?? '');
    await press(guest, 'DOŁĄCZ DO GRY');
  }
  const crowd = Array.from({ length: crowdSize }, (_, number) => openGuest(wifi.port, `Gość ${number}`));
  // Four sockets and one named phone must give 5. The host and the television are not part of the
  // expected count.
  await soon(() => host.last.users_count).toBe(crowdSize + names.length);

  const openTab = (name: string) =>
    hostPhone.locator('nav.tabs button', { hasText: name }).dispatchEvent('click');
  // The pattern allows signs such as an emoji before the name but no other words, so asking for
  // "Quiz" would not open "Party Quiz".
  async function openPanel(name: string) {
    await openTab('Admin');
    await hostPhone
      .locator('.picker .tile')
      .getByText(new RegExp(`^\\W*${name}\\s*$`))
      .dispatchEvent('click');
    return hostPhone.frameLocator(`iframe[title="Admin ${name}"]`);
  }

  // Cuts the Wi-Fi, waits until every phone shows it, runs the optional action during the break,
  // then reconnects and waits for the notices to vanish. Waiting for them to appear first matters:
  // without it, the later check for hidden notices could pass before the break was even noticed.
  async function wifiFails(meanwhile?: () => Promise<unknown>) {
    // O przerwie mówi gra albo, gdy ona milczy, strona wokół niej.
    const noticed = async (phone: Page, game: FrameLocator | undefined) =>
      (await phone.locator('#offline').isVisible()) ||
      Boolean(await game?.locator('.banner').first().isVisible());
    const banners = (state: 'visible' | 'hidden') =>
      Promise.all([
        hostPhone.getByText('Brak połączenia z serwerem.').waitFor({ state }),
        ...phones.map((phone, place) => soon(() => noticed(phone, guests[place])).toBe(state === 'visible')),
      ]);
    wifi.off();
    await banners('visible');
    await meanwhile?.();
    wifi.on();
    await banners('hidden');
    // The crowd has no screen with a notice, so its sockets are checked directly. They return on
    // their own after a delay, which may end later than the phones' recovery.
    await soon(() => crowd.every(({ socket }) => socket.connected)).toBe(true);
  }

  return { url, wifi, tv, host, hostPhone, phones, guests, crowd, openTab, openPanel, wifiFails };
}
