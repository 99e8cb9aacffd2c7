/*
 * One letter is stored in three encodings, and decodeText must recover it from each.
 */
import { expect, test } from 'vitest';
import { decodeText } from './text-file.ts';

// A lone 0xbf is invalid UTF-8, which forces the windows-1250 fallback.
test.each([
  ['UTF-8', [0xc5, 0xbc]],
  ['Windows', [0xbf]],
  ['UTF-16 z Notatnika', [0xff, 0xfe, 0x7c, 0x01]],
])('polskie litery z pliku w %s', (_, bytes) => {
  expect(decodeText(new Uint8Array(bytes))).toBe('ż');
});
