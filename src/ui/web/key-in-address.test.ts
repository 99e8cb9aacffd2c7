/*
 * Checks that a key is found in the query or after `#`, lowercased, and cut out of the address
 * while its other parts stay.
 */
import { expect, test } from 'vitest';
import { keyInAddress } from './key-in-address.ts';

/**
 * The two keys have the shortest and the longest accepted length, 32 and 64 signs, so the length
 * cases below miss by exactly one.
 */
const K = '0123456789abcdef0123456789abcdef';
const OTHER = 'f'.repeat(64);

test.each([
  [`/admin-pwa.html#k=${K.toUpperCase()}`, K, '/admin-pwa.html'],
  [`/admin-pwa.html?pwa=1&k=${K}`, K, '/admin-pwa.html?pwa=1'],
  [`/admin-pwa.html?k=${K}&pwa=1`, K, '/admin-pwa.html?pwa=1'],
  [`/admin-pwa.html#ust-wifi&k=${K}`, K, '/admin-pwa.html#ust-wifi'],
  [`/admin-pwa.html#k=${K}&ust-wifi`, K, '/admin-pwa.html#ust-wifi'],
  [`/admin.html?k=${K}#k=${OTHER}`, OTHER, '/admin.html'],
])('%s', (address, key, cleaned) => {
  expect(keyInAddress(new URL(address, 'http://192.168.1.10:3000'))).toEqual({ key, cleaned });
});

test.each([
  ['za krótki', `#k=${K.slice(1)}`],
  ['za długi', `#k=${OTHER}0`],
  ['inna litera', `#k=${K}g`],
  ['inny parametr', `?ok=${K}`],
])('to nie klucz: %s', (_why, tail) => {
  expect(keyInAddress(new URL(`/admin.html${tail}`, 'http://192.168.1.10:3000'))).toBeUndefined();
});
