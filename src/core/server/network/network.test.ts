import { networkInterfaces } from 'node:os';
import { afterEach, expect, test, vi } from 'vitest';
import { addressFromIpconfig, chooseLanAddress, type Interfaces } from './lan-address.ts';
import { createNetwork } from './network.ts';

vi.mock('node:os', () => ({ networkInterfaces: vi.fn(), hostname: () => 'laptop' }));

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const cards = (addresses: Record<string, string>): Interfaces =>
  Object.fromEntries(
    Object.entries(addresses).map(([name, address]) => [
      name,
      [{ address, family: address.includes(':') ? 'IPv6' : 'IPv4', internal: name === 'lo' }],
    ]),
  );

test.each([
  [{ lo: '127.0.0.1', docker0: '172.17.0.1', en0: '192.168.1.20', en1: '10.0.0.2' }, '192.168.1.20'],
  [{ tun0: '10.8.0.2', wlan0: '192.168.1.20' }, '192.168.1.20'],
  [{ 'vEthernet (WSL)': '172.20.0.1', Ethernet: '169.254.3.4', 'Wi-Fi': '192.168.1.20' }, '192.168.1.20'],
  [{ wlan0: '169.254.3.4', en0: 'fe80::1' }, undefined],
])('z kart %j telefony dostają %s', (addresses, chosen) => {
  expect(chooseLanAddress(cards(addresses))?.address).toBe(chosen);
});

test('ipconfig po polsku: adres, który system nadał sobie sam, się nie liczy', () => {
  const output =
    'Adres IPv4 . . : 169.254.3.4\r\nMaska . . : 255.255.0.0\r\nAdres IPv4 . . : 192.168.1.20\r\n';
  expect(addressFromIpconfig(output)).toBe('192.168.1.20');
});

test('adres idzie za laptopem do sieci na sali, ale nie zmienia się, póki stary działa', () => {
  vi.useFakeTimers();
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  const system = vi.mocked(networkInterfaces as () => Interfaces).mockReturnValue({});
  const network = createNetwork({}, 3000);
  expect([network.ip, network.getAdminHost()]).toEqual(['localhost', 'laptop.local']);
  const told: string[] = [];
  network.onAddressChange(() => told.push(network.ip));

  for (const now of [
    () => cards({ en0: '192.168.1.20' }),
    () => cards({ wlan0: '10.0.0.7', en0: '192.168.1.20' }),
    () => cards({}),
    () => {
      throw new Error('uv_interface_addresses');
    },
    () => cards({ en0: '192.168.1.20' }),
    () => cards({ en0: '192.168.8.5' }),
  ]) {
    system.mockImplementation(now);
    vi.advanceTimersToNextTimer();
  }
  expect(told).toEqual(['192.168.1.20', '192.168.8.5']);
  network.stop();
});
