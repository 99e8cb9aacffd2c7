/*
 * Compares masked addresses with the expected text: secrets in the query or the fragment become
 * stars, while a lookalike name such as bypass keeps its value.
 */
import { expect, test } from 'vitest';
import { maskAddress } from './mask.ts';

test.each([
  ['/join?ssid=Sala&pass=tajne&x=1', '/join?ssid=Sala&pass=***&x=1'],
  ['/admin-pwa.html?pwa=1&k=0123abcd#ust-wifi', '/admin-pwa.html?pwa=1&k=***#ust-wifi'],
  ['https://10.0.0.2:3443/admin-pwa.html#k=0123abcd', 'https://10.0.0.2:3443/admin-pwa.html#k=***'],
  ['/api?password=a=b&password=c', '/api?password=***&password=***'],
  ['/quiz?rank=3&bypass=1', '/quiz?rank=3&bypass=1'],
])('%s', (address, masked) => {
  expect(maskAddress(address)).toBe(masked);
});
