/*
 * Checks how tunnel addresses are cleaned up and recognised. The table feeds the same input to the
 * strict function for known services and to the looser one for pasted addresses. A separate test
 * searches client output for an address.
 */
import { expect, test } from 'vitest';
import { findQuickTunnelUrl, normalizePinggyUrl, pastedTunnelUrl } from './tunnel-address.ts';

// Each row holds the input, then the result for a known service, then the result for any service.
// The bare trycloudflare.com gives null in the strict column because a known domain needs a
// subdomain before it.
test.each([
  // wklejone, ze znanej usługi, z dowolnej
  [
    'https://ala-ma.trycloudflare.com/gra#x',
    'https://ala-ma.trycloudflare.com',
    'https://ala-ma.trycloudflare.com',
  ],
  [' http://abc.a.free.pinggy.link/ ', 'https://abc.a.free.pinggy.link', 'https://abc.a.free.pinggy.link'],
  ['abc.loca.lt', 'https://abc.loca.lt', 'https://abc.loca.lt'],
  ['http://gra.example.org/a/b?c#d', null, 'https://gra.example.org'],
  ['https://trycloudflare.com', null, 'https://trycloudflare.com'],
  ['https://abc.trycloudflare.com:8443', null, 'https://abc.trycloudflare.com:8443'],
  ['https://trycloudflare.com.example.org', null, 'https://trycloudflare.com.example.org'],
  ['https://Dashboard.pinggy.io', null, null],
  ['http://localhost:3000', null, null],
  ['127.0.0.1:3000/gra', null, null],
  ['to nie adres', null, null],
  ['   ', null, null],
  [{ toString: 1 }, null, null],
])('adres tunelu %j', (typed, known, any) => {
  expect([normalizePinggyUrl(typed), pastedTunnelUrl(typed)]).toEqual([known, any]);
});

test('adres tunelu wśród wiadomości klienta', () => {
  const output = `
2025-06-01T18:00:00Z INF Thank you for trying Cloudflare Tunnel (https://www.cloudflare.com/website-terms/)
2025-06-01T18:00:02Z INF |  https://Ala-ma-kota.trycloudflare.com                 |`;
  expect(findQuickTunnelUrl(output)).toBe('https://Ala-ma-kota.trycloudflare.com');
  // The first 120 characters end inside the second timestamp, so the cloudflare.com terms link is
  // the sole address left and must not match.
  expect(findQuickTunnelUrl(output.slice(0, 120))).toBeUndefined();
});
