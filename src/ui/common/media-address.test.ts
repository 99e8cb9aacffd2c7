/*
 * Checks which characters mediaAddress escapes in an uploaded file's name, and that other
 * addresses come back unchanged.
 */
import { expect, test } from 'vitest';
import { mediaAddress } from './media-address.ts';

// A lone % becomes %25 but %20 counts as already encoded; of two question marks only the one
// inside the name is escaped.
test.each([
  ['/uploads/Mambo #5.mp3', '/uploads/Mambo %235.mp3'],
  ['100% hit.mp3', '/uploads/100%25 hit.mp3'],
  ['/uploads/Co to?.mp3?v=2', '/uploads/Co to%3F.mp3?v=2'],
  ['/uploads/na%20%C5%9Blub.mp3', '/uploads/na%20%C5%9Blub.mp3'],
  ['/api/audio/stream?path=a.ogg', '/api/audio/stream?path=a.ogg'],
  ['http://192.168.1.5/gong.mp3#t=5', 'http://192.168.1.5/gong.mp3#t=5'],
])('„%s” ma adres %s', (stored, address) => {
  expect(mediaAddress(stored)).toBe(address);
});
