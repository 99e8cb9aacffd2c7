/*
 * Pins down how question text is split into lines and how many rows a title takes, mostly around
 * the lengths where another line appears.
 */
import { expect, test } from 'vitest';
import { questionLines } from '../../../common/question-lines.ts';
import { titleShape } from './title-shape.ts';

/**
 * The closing x replaces a possible trailing space, so the text has exactly the requested length.
 */
const words = (length: number) =>
  'abcd '
    .repeat(40)
    .slice(0, length - 1)
    .concat('x');

test.each([
  ['puste', '', []],
  ['60 znaków', words(60), [60]],
  ['61 znaków', words(61), [29, 31]],
  ['100 znaków', words(100), [49, 50]],
  ['101 znaków', words(101), [29, 34, 36]],
  ['bez spacji', 'x'.repeat(120), [40, 40, 40]],
  ['80 znaków bez spacji', 'x'.repeat(80), [80]],
  ['dwie spacje równie blisko środka', `${'a'.repeat(38)} bbb ${'c'.repeat(38)}`, [42, 38]],
  ['podział autora', `${'a'.repeat(90)}<br>${'b'.repeat(90)}`, [90, 90]],
])('%s: wiersze pytania', (_name, text, lengths) => {
  // Spaces at a break are dropped: 61 characters become 29 + 31.
  expect(questionLines(text).map((line) => line.length)).toEqual(lengths);
});

test('podział autora zostaje także wtedy, gdy jego wiersze są za długie', () => {
  // The first line needs two rows and the second one.
  expect(titleShape(`${words(90)}<br>Kto?`)).toMatchObject({ lines: [words(90), 'Kto?'], rows: 3 });
});
