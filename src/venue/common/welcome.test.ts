/*
 * Checks how a partial change merges into a screen already filled in: good fields replace, bad
 * ones keep the old value.
 */
import { expect, test } from 'vitest';
import { changeWelcome, emptyWelcome } from './welcome.ts';

/**
 * partyMode starts on, so a row that omits it or sends the string 'true' proves that it falls back
 * to false.
 */
const now = { ...emptyWelcome, text: 'Basia i Tomek', fontSize: 'large', partyMode: true } as const;

test.each([
  [
    { text: '', logoVisible: false, partyMode: true },
    { text: '', logoVisible: false },
  ],
  [
    { textPosition: 'bottom', textColor: '#Ffc' },
    { textPosition: 'bottom', textColor: '#Ffc', partyMode: false },
  ],
  // Jedno złe pole nie zabiera ze sobą dobrych.
  [
    {
      fontSize: 'huge',
      textPosition: 'left',
      textColor: 'red',
      imageUrl: '/uploads/my.jpg',
      partyMode: true,
    },
    { imageUrl: '/uploads/my.jpg' },
  ],
  [{ logoVisible: 'false', text: 7, imageUrl: null, partyMode: 'true' }, { partyMode: false }],
])('zmiana %j', (change, expected) => {
  expect(changeWelcome(now, change)).toEqual({ ...now, ...expected });
});
