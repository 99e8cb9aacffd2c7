/*
 * Checks the menu placement and the error report as plain functions, without opening a page.
 */
import { expect, test } from 'vitest';
import { errorReportMail } from './contact.ts';
import { gearMenuPlace } from './gear-menu.ts';

// The cases cover a roomy window, one narrower than the menu with its margins, and one so low that
// the minimum height wins.
test.each([
  ['laptop', { right: 1235, bottom: 144 }, 1280, 720, { left: 915, top: 152, width: 320, maxHeight: 556 }],
  ['wąskie okno', { right: 210, bottom: 60 }, 220, 700, { left: 8, top: 68, width: 220, maxHeight: 620 }],
  ['niskie okno', { right: 700, bottom: 140 }, 800, 90, { left: 380, top: 8, width: 320, maxHeight: 140 }],
])('menu mieści się: %s', (_name, gear, width, height, place) => {
  expect(gearMenuPlace(gear, width, height)).toEqual(place);
});

test('raport o błędach ma opis tylko wtedy, gdy ktoś go napisał', () => {
  // Months count from zero, so 5 is June.
  const device = {
    now: new Date(2026, 5, 27, 21, 5, 9),
    url: 'http://127.0.0.1:3000/start.html',
    browser: 'Chromium & co',
    screen: [1920, 1080] as [number, number],
    viewport: [1280, 720] as [number, number],
  };
  // Parsing the address decodes it, so the checks see what a mail program would.
  const mail = (description: string) => new URL(errorReportMail(description, device)).searchParams;
  expect(mail(' ').get('subject')).toBe('Tramvela – Raport błędów (27.06.2026)');
  expect(mail(' ').get('body')?.split('\n')).toEqual([
    '——— Raport błędów Tramvela ———',
    'Data: 27.06.2026, 21:05:09',
    'URL: http://127.0.0.1:3000/start.html',
    'Przeglądarka: Chromium & co',
    'Ekran: 1920x1080, viewport: 1280x720',
    '',
    '———————————————',
  ]);
  // Unencoded, the # would cut the body short.
  expect(mail('TV zgasł? #1').get('body')).toContain('\n\nOpis: TV zgasł? #1\n\n');
});
