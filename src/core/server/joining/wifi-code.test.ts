/*
 * The tests write a network with `wifiString`, read it back with `readLikePhone`, and expect the
 * phone to see the trimmed values.
 */
import { expect, test } from 'vitest';
import { wifiString, withoutPassword } from './wifi-code.ts';

/** Czyta kod tak jak telefon: pola dzieli średnik, a znak po `\` jest zwykłym znakiem. */
function readLikePhone(text: string): Record<string, string> {
  // An escaped `\;` stays inside its field, and the closing `;;` yields no empty one.
  const fields = text.replace(/^WIFI:/, '').match(/(?:\\.|[^\\;])+/gsu) ?? [];
  return Object.fromEntries(
    fields.map((field) => [field.slice(0, 1), field.slice(2).replace(/\\(.)/gsu, '$1')]),
  );
}

test.each([
  ['Wesele', 'tajne123', { T: 'WPA2', S: 'Wesele', P: 'tajne123' }],
  [
    'Sala „Pod Dębem”; stół: 7',
    'zażółć:gęślą;',
    { T: 'WPA2', S: 'Sala „Pod Dębem”; stół: 7', P: 'zażółć:gęślą;' },
  ],
  ['"Ala" \\ ma;P:kota, 🎉', 'a\\b;;"c"', { T: 'WPA2', S: '"Ala" \\ ma;P:kota, 🎉', P: 'a\\b;;"c"' }],
  ['  Goście  ', '   ', { T: 'nopass', S: 'Goście' }],
])('telefon czyta z kodu sieć %s', (ssid, password, seen) => {
  const text = wifiString(ssid, password);
  expect(readLikePhone(text)).toEqual(seen);
  // In the third case the name itself contains `;P:`, but its colon is escaped, so only the real
  // password field is masked.
  expect(withoutPassword(text).endsWith(';P:***;;')).toBe('P' in seen);
});

test('zapis pól ma stałą kolejność i zakończenie', () => {
  expect(wifiString('Sala 1', 'a:b', 'WEP')).toBe('WIFI:T:WEP;S:Sala\\ 1;P:a\\:b;;');
  expect(wifiString('Sala', '', 'WPA2')).toBe('WIFI:T:nopass;S:Sala;;');
});
