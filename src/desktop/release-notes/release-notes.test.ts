/*
 * Plays through program starts after an install or update and checks which window opens, what it
 * lists and which version is remembered. A fake window captures the HTML and lets the test decide
 * when it closes. Each test has its own data folder, so stamps do not leak between cases.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { testShell } from '../../../test/shell.ts';
import { createEmitter } from '../runtime/events.ts';
import type { AppWindow, PageEvents, WindowEvents, WindowOptions } from '../runtime/runtime.ts';
import { createReleaseNotes } from './release-notes.ts';

let userDataDir: string;
beforeEach(() => {
  userDataDir = mkdtempSync(join(tmpdir(), 'tramvela-news-'));
});
afterEach(() => rmSync(userDataDir, { recursive: true }));

const stamp = () => join(userDataDir, 'release-news-seen.json');

/** Program po aktualizacji; wynik mówi, co pokazał i co zapamiętał. */
async function update(seen: string | null, version: string, packaged = true) {
  // Null leaves the stamp file absent, as on a first install; any other text is written as given,
  // even broken JSON.
  if (seen !== null) writeFileSync(stamp(), seen);
  const opened: WindowOptions[] = [];
  let page = '';
  // Stays an empty function when no window opens, so the call further down works in those cases
  // too.
  let closed = () => {};
  const { shell } = testShell({
    program: { version, packaged, userDataDir },
    windows: {
      // Only the parts used here are faked. The loaded event is not sent, so closing through the
      // button is not covered.
      open(options) {
        opened.push(options);
        const window = createEmitter<WindowEvents>();
        closed = () => window.emit('closed', undefined);
        const loadHtml = (html: string) => {
          page = html;
        };
        return { ...window, page: { ...createEmitter<PageEvents>(), loadHtml } } as unknown as AppWindow;
      },
    },
  });
  const maybeShowReleaseNews = createReleaseNotes(shell);
  await maybeShowReleaseNews(null);
  // Wybór trybu wczytuje się znów, gdy gospodarz wraca z edytora.
  await maybeShowReleaseNews(null);
  // Read before closing, to show that an open window has not yet been remembered.
  const before = readStamp();
  closed();
  const headings = [...page.matchAll(/<h2>(.*?)<\/h2>/g)].map(([, text]) => text);
  return { opened, page, headings, before, after: readStamp() };
}

function readStamp() {
  try {
    return readFileSync(stamp(), 'utf8');
  } catch {
    return null;
  }
}

test('pierwsza instalacja pokazuje tylko swoje nowości', async () => {
  const { opened, page, headings, before, after } = await update(null, '1.8.7');
  // One entry despite two calls proves the once-per-run rule. The height is 300 + 28 * 3 = 384 for
  // three items, with no extra for headings.
  expect(opened).toMatchObject([{ title: 'Nowości 1.8.7', width: 560, height: 384 }]);
  expect(page.match(/<li>/g)).toHaveLength(3);
  expect(headings).toEqual([]);
  expect(page).not.toContain('Zmiany od wersji');
  expect([before, after]).toEqual([null, '{"version":"1.8.7"}']);
});

test('aktualizacja pokazuje wszystko od ostatnio widzianej wersji', async () => {
  const { opened, page, headings } = await update('{"version":"1.6.9"}', '1.8.7');
  // 1.6.10 counts as newer than 1.6.9, so versions are compared as numbers, not text. The seen
  // version itself is left out.
  expect(headings).toEqual(['1.8.7', '1.8.6', '1.8.5', '1.8.4', '1.7.1', '1.7.0', '1.6.10']);
  expect(page).toContain('Zmiany od wersji 1.6.9');
  // Seven headings and their items exceed the limit, so the height stops at 720.
  expect(opened).toMatchObject([{ height: 720 }]);
});

// A version without news still moves the stamp forward, while going back to an older one keeps
// 1.9.0. A broken stamp is replaced, and an unpackaged run writes nothing.
test.each([
  ['wersja bez nowości', '{"version":"1.8.7"}', '1.8.8', true, '{"version":"1.8.8"}'],
  ['powrót do starszej', '{"version":"1.9.0"}', '1.8.7', true, '{"version":"1.9.0"}'],
  ['uszkodzony zapis i wersja bez nowości', '{"vers', '1.0.0', true, '{"version":"1.0.0"}'],
  ['praca nad programem', null, '1.8.7', false, null],
])('%s: bez okna', async (_what, seen, version, packaged, after) => {
  const result = await update(seen, version, packaged);
  expect(result.opened).toEqual([]);
  expect(result.after).toBe(after);
});

test('gdy zapis się nie uda, okno wróci dopiero przy następnym starcie', async () => {
  // A file in place of the data folder makes both reading and writing the stamp fail, yet the
  // second call in the same run opens no further window.
  rmSync(userDataDir, { recursive: true });
  writeFileSync(userDataDir, 'plik zamiast folderu');
  expect((await update(null, '1.8.7')).opened).toHaveLength(1);
});
