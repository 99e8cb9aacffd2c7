import { expect, test } from 'vitest';
import { proximity } from './live-question.ts';
import { absoluteAddress, introLine, welcomeText } from './welcome.ts';

test.each([
  [{ min: 0, max: 5000 }, 1250, { apart: '250', percent: 95 }],
  [{ min: 0, max: 5000 }, 7000, { apart: '6000', percent: 0 }],
  [{ min: 5, max: 5 }, 1234.5, { apart: '234,50' }],
  [{}, 1000, { apart: '0' }],
])('bliskość w zakresie %j dla %d', (range, value, expected) => {
  expect(
    proximity({ id: '', type: 'ESTIMATION', question: '', correctValue: 1000, ...range }, value),
  ).toEqual(expected);
});

test.each([
  ['Party/Wesele 2024.JSON', { subtitle: 'Panie i panowie' }, 'Wesele 2024', 'Wesele 2024\nPanie i panowie'],
  ['SL - x1.json', { title: 'Bal', subtitle: '  ' }, 'Bal', 'Bal\nZARAZ ZACZYNAMY'],
  ['Wesele.json', { title: 'Party Quiz' }, 'Wesele', 'Party Quiz\nZARAZ ZACZYNAMY'],
  [null, { subtitle: '  ' }, 'ZARAZ ZACZYNAMY', 'Party Quiz\nZARAZ ZACZYNAMY'],
  ['Bal.json', { subtitle: 'UZUPEŁNIJ imiona' }, 'Bal', 'Bal\nZARAZ ZACZYNAMY'],
  [null, { subtitle: 'a'.repeat(49) }, 'a'.repeat(49), 'Party Quiz\nZARAZ ZACZYNAMY'],
])('powitanie pliku %s z %j', (file, welcome, onIntro, onWelcome) => {
  expect([introLine(file, welcome), welcomeText(file, welcome)]).toEqual([onIntro, onWelcome]);
});

test('adres z pliku liczy się od korzenia', () => {
  const typed = [' uploads/logo.png', '/a.png', 'https://x.test/a.png', '  ', undefined];
  expect(typed.map(absoluteAddress)).toEqual(['/uploads/logo.png', '/a.png', 'https://x.test/a.png', '', '']);
});
