/*
 * Checks which LAN address the server puts in its codes, and how that choice follows the laptop as
 * cards and routers come and go. Both system sources are faked: the card list comes from a mocked
 * `networkInterfaces`, and the card leading to a router from a mocked UDP socket that reads
 * `wayOut`. The table of scenarios changes these two between ticks of the fake clock and compares
 * the address after each tick, then the whole series of change notices. The remaining tests cover
 * the choice from a single card list, `ipconfig` output and a system that refuses to list its
 * cards.
 */
import { networkInterfaces } from 'node:os';
import { afterEach, expect, test, vi } from 'vitest';
import { addressFromIpconfig, type Interfaces, lanAddresses } from './lan-address.ts';
import { createNetwork } from './network.ts';

// Vitest hoists this above the imports, so `network.ts` receives the fake too. The fixed host name
// is what later yields `laptop.local`.
vi.mock('node:os', () => ({ networkInterfaces: vi.fn(), hostname: () => 'laptop' }));
/** Adres karty, za którą jest router; pusty, gdy nie ma żadnego. */
let wayOut = '';
// An empty `wayOut` makes `connect` report an error, as if no route existed; otherwise the socket
// claims `wayOut` as its local address. The variable is read at call time, so a test can move the
// router between two checks.
vi.mock('node:dgram', () => ({
  createSocket: () => ({
    on() {},
    connect: (_port: number, _address: string, done: (error?: Error) => void) =>
      done(wayOut ? undefined : new Error('ENETUNREACH')),
    address: () => ({ address: wayOut }),
    close() {},
  }),
}));

// Fake time and silenced console methods would otherwise leak into the next test.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * Gives each card exactly one address. A colon marks it as IPv6, and only the name `lo` counts as
 * internal, so `{ en0: 'fe80::1' }` becomes an external IPv6 card.
 */
const cards = (addresses: Record<string, string>): Interfaces =>
  Object.fromEntries(
    Object.entries(addresses).map(([name, address]) => [
      name,
      [{ address, family: address.includes(':') ? 'IPv6' : 'IPv4', internal: name === 'lo' }],
    ]),
  );

// Key order matters, since it is the order in which the system lists the cards. The `undefined`
// rows hold nothing a phone could use: a self-assigned 169.254 address, an IPv6 address or VPN
// tunnels.
test.each([
  [{ lo: '127.0.0.1', docker0: '172.17.0.1', en0: '192.168.1.20', en1: '10.0.0.2' }, '192.168.1.20'],
  [{ tun0: '10.8.0.2', wlan0: '192.168.1.20' }, '192.168.1.20'],
  [{ 'vEthernet (WSL)': '172.20.0.1', Ethernet: '169.254.3.4', 'Wi-Fi': '192.168.1.20' }, '192.168.1.20'],
  [{ wlan0: '169.254.3.4', en0: 'fe80::1' }, undefined],
  [{ utun3: '10.8.0.2', 'ProtonVPN TUN': '10.2.0.2' }, undefined],
])('z kart %j telefony dostają %s', (addresses, chosen) => {
  expect(lanAddresses(cards(addresses))[0]?.address).toBe(chosen);
});

// The mask line is also four dotted numbers, so the parser has to tell it from an address as well
// as pass over 169.254.3.4.
test('ipconfig po polsku: adres, który system nadał sobie sam, się nie liczy', () => {
  const output =
    'Adres IPv4 . . : 169.254.3.4\r\nMaska . . : 255.255.0.0\r\nAdres IPv4 . . : 192.168.1.20\r\n';
  expect(addressFromIpconfig(output)).toBe('192.168.1.20');
});

/**
 * `WIFI` and `HOTEL` lie in private ranges and `DESK` does not, which lets the scenarios set a
 * likely venue network against a cable to equipment.
 */
const WIFI = '192.168.1.20';
const HOTEL = '10.0.0.7';
const DESK = '2.0.0.1';

// Each step gives the cards present, the address of the card with a router (empty for none) and
// the address expected in the codes after the next check.
test.each<[string, start: object, steps: [cards: Record<string, string>, router: string, address: string][]]>(
  [
    [
      'idzie za laptopem do sieci na sali, a bez żadnej czeka na starą',
      {},
      [
        [{ en0: WIFI }, WIFI, WIFI],
        [{}, '', WIFI],
        [{ en0: '192.168.8.5' }, '192.168.8.5', '192.168.8.5'],
      ],
    ],
    [
      'zostaje, gdy dojdzie druga sieć',
      { en0: WIFI },
      [
        [{ en0: WIFI }, WIFI, WIFI],
        [{ Ethernet: HOTEL, en0: WIFI }, HOTEL, WIFI],
      ],
    ],
    [
      'wraca po przerwie w Wi-Fi, choć druga karta też ma router',
      { 'Wi-Fi': WIFI, Ethernet: HOTEL },
      [
        [{ Ethernet: HOTEL }, HOTEL, HOTEL],
        [{ Ethernet: HOTEL, 'Wi-Fi': WIFI }, HOTEL, WIFI],
        [{ 'Wi-Fi': WIFI }, WIFI, WIFI],
        [{ Ethernet: HOTEL, 'Wi-Fi': WIFI }, HOTEL, WIFI],
      ],
    ],
    [
      'porzuca kabel do stołu świetlnego, który system wymienia przed Wi-Fi',
      { Ethernet: DESK, 'Wi-Fi': WIFI },
      [[{ Ethernet: DESK, 'Wi-Fi': WIFI }, WIFI, WIFI]],
    ],
    [
      'zostaje w Wi-Fi MacBooka, choć internet idzie kablem z telefonu',
      { en0: WIFI, en5: HOTEL },
      [[{ en0: WIFI, en5: HOTEL }, HOTEL, WIFI]],
    ],
    [
      'wraca po śnie laptopa do Wi-Fi, choć internet idzie kablem',
      { 'Wi-Fi': WIFI },
      [
        [{ Ethernet: HOTEL, 'Wi-Fi': WIFI }, HOTEL, WIFI],
        [{}, '', WIFI],
        [{ Ethernet: HOTEL, 'Wi-Fi': WIFI }, HOTEL, WIFI],
      ],
    ],
    [
      'zostaje w hotspocie laptopa, gdy ktoś podłączy telefon z internetem',
      { bridge100: '192.168.2.1' },
      [
        [{ bridge100: '192.168.2.1' }, '', '192.168.2.1'],
        [{ bridge100: '192.168.2.1', en7: HOTEL }, HOTEL, '192.168.2.1'],
      ],
    ],
    [
      'bierze Wi-Fi MacBooka, które przyszło razem z internetem z kabla',
      {},
      [[{ en0: WIFI, en5: HOTEL }, HOTEL, WIFI]],
    ],
    [
      'zostaje w Wi-Fi, gdy ktoś znów podłączy kabel, od którego program zaczął',
      { Ethernet: DESK },
      [
        [{ Ethernet: DESK }, '', DESK],
        [{ 'Wi-Fi': WIFI }, WIFI, WIFI],
        [{ Ethernet: DESK, 'Wi-Fi': WIFI }, WIFI, WIFI],
      ],
    ],
    [
      'porzuca kabel do stołu świetlnego, gdy wraca Wi-Fi z innym adresem',
      { 'Wi-Fi': WIFI, Ethernet: DESK },
      [
        [{ Ethernet: DESK }, '', DESK],
        [{ Ethernet: DESK, 'Wi-Fi': '192.168.1.33' }, '192.168.1.33', '192.168.1.33'],
      ],
    ],
    [
      'porzuca kartę sprzed startu Wi-Fi: także tam, gdzie sieć na sali nie ma routera',
      { vmnet8: '172.16.5.1' },
      [
        [{ vmnet8: '172.16.5.1' }, '', '172.16.5.1'],
        [{ vmnet8: '172.16.5.1', wlan0: WIFI }, '', WIFI],
        [{ vmnet8: '172.16.5.1' }, '', '172.16.5.1'],
        [{ vmnet8: '172.16.5.1', wlan0: WIFI }, '', WIFI],
      ],
    ],
    [
      'wraca z Wi-Fi sali do kabla, gdy własny router znów ma prąd',
      { Ethernet: HOTEL, 'Wi-Fi': WIFI },
      [
        [{ Ethernet: HOTEL, 'Wi-Fi': WIFI }, HOTEL, HOTEL],
        [{ 'Wi-Fi': WIFI }, WIFI, WIFI],
        [{ Ethernet: HOTEL, 'Wi-Fi': WIFI }, HOTEL, HOTEL],
      ],
    ],
    [
      'bierze po śnie laptopa nowe Wi-Fi, które przyszło razem z kablem bez routera',
      { 'Wi-Fi': WIFI },
      [
        [{}, '', WIFI],
        [{ Ethernet: DESK, 'Wi-Fi': '192.168.1.33' }, '192.168.1.33', '192.168.1.33'],
      ],
    ],
  ],
)('adres w kodach %s', async (_what, start, steps) => {
  // Has to come before `createNetwork`, which starts its interval at once; a real interval would
  // ignore the advanced clock.
  vi.useFakeTimers();
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  const system = vi.mocked(networkInterfaces as () => Interfaces).mockReturnValue(cards({ ...start }));
  // `createNetwork` starts its first check immediately, so the router of step one must already be
  // set. That check reads the cards after an `await`, by which time the loop has put in the cards
  // of step one.
  wayOut = steps[0]?.[1] ?? '';
  const network = createNetwork({}, 3000);
  // Seeded with the starting address, because listeners hear only about later changes.
  const told = [network.ip];
  network.onAddressChange(() => told.push(network.ip));
  const expected = [network.ip];
  for (const [now, router, address] of steps) {
    system.mockReturnValue(cards(now));
    wayOut = router;
    // Equals the watch interval, so each step gets one tick; the async variant also lets the
    // promises inside the check finish.
    await vi.advanceTimersByTimeAsync(5000);
    expect(network.ip).toBe(address);
    if (address !== expected.at(-1)) expected.push(address);
  }
  expect(told).toEqual(expected);
  network.stop();
});

test('bez sieci panel ma nazwę komputera, a odmowa systemu niczego nie zmienia', async () => {
  vi.useFakeTimers();
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  // The throw is caught inside `network.ts` and becomes an empty card list. The check then finds
  // no candidate and returns early, leaving `localhost` in place, while the admin host falls back
  // to the computer name.
  vi.mocked(networkInterfaces as () => Interfaces).mockImplementation(() => {
    throw new Error('uv_interface_addresses');
  });
  const network = createNetwork({}, 3000);
  await vi.advanceTimersByTimeAsync(5000);
  expect([network.ip, network.getAdminHost()]).toEqual(['localhost', 'laptop.local']);
  network.stop();
});
