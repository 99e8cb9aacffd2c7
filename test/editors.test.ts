import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { sitemap } from '../src/sitemap.ts';
import { openBrowser, visit } from './browser.ts';
import { EDITORS, MINE, OTHER, press } from './editor-cases.ts';
import { makeTone } from './music.ts';
import { startTestServer, type TestServer } from './server.ts';

let server: TestServer;
let browser: Browser;
beforeAll(async () => {
  [server, browser] = await Promise.all([startTestServer(), openBrowser()]);
  vi.stubEnv('XDG_DATA_HOME', server.dataDir);
});
afterAll(async () => {
  vi.unstubAllEnvs();
  await Promise.all([server.close(), browser.close()]);
});

function inBin() {
  const bin = join(server.dataDir, 'Trash', 'files');
  return readdirSync(bin).map((name) => readFileSync(join(bin, name), 'utf8'));
}

test('każdy edytor jest w `editor-cases.ts`', () => {
  const listed = Object.values(EDITORS).map(({ address }) => address.replace(/\?.*/, ''));
  // Edytor do pobrania nie zna serwera.
  const editors = Object.keys(sitemap).filter((page) => /editor(?!-standalone)/.test(page));
  expect(editors.filter((page) => !listed.includes(page))).toEqual([]);
});

describe.each(Object.entries(EDITORS))('%s', (_name, editor) => {
  const {
    address,
    prepare,
    field,
    replacing = {},
    taken,
    nameIt,
    save = '',
    nameless,
    savesOnClose,
    sound = '',
  } = editor;
  const stored = () => readFileSync(join(server.dataDir, taken?.file ?? ''), 'utf8');

  async function write() {
    if (taken) {
      const path = join(server.dataDir, taken.file);
      mkdirSync(dirname(path), { recursive: true });
      writeFileSync(path, JSON.stringify(taken.content));
    }
    const page = await visit(browser, 'laptop', server.url + address);
    await prepare?.(page);
    await page.locator(field).first().fill(MINE);
    return page;
  }

  test('nic, co napisane, nie znika bez pytania', async () => {
    const page = await write();
    const text = () => page.locator(field).first().inputValue();
    const close = (page: Page) => page.getByText('Zamknij', { exact: true }).first().click();
    if (savesOnClose) {
      await close(page);
      await press(page, 'Tak');
      await page.waitForURL('**/start.html');
      await page.goto(server.url + address);
      await expect.poll(text).toBe(MINE);
      return page.context().close();
    }
    for (const [way, go] of Object.entries({ zamknięcie: close, ...replacing })) {
      await go(page);
      await press(page, 'Wróć do edycji');
      expect(await text(), way).toBe(MINE);
    }
    const asked = page.waitForEvent('dialog');
    await page.close({ runBeforeUnload: true });
    const question = await asked;
    expect(question.type()).toBe('beforeunload');
    await question.dismiss();
    expect(await text(), 'odświeżenie').toBe(MINE);

    await close(page);
    await press(page, 'Porzuć zmiany');
    await page.waitForURL('**/start.html');
    await page.context().close();
  });

  if (sound)
    test('wyjście i zapis pytają o dźwięk, który się jeszcze wgrywa', async () => {
      const page = await visit(browser, 'laptop', server.url + address);
      await prepare?.(page);
      const sending = page.waitForRequest('**/upload');
      await page.route('**/upload', () => {});
      await page
        .locator(sound)
        .first()
        .setInputFiles(makeTone(join(server.dataDir, 'melodia.mp3')));
      await sending;
      await page.getByText('Zamknij', { exact: true }).first().click();
      await press(page, 'Wróć do edycji');
      await press(page, save);
      await page.getByText('Plik jeszcze się wgrywa. Zapisać bez niego?').waitFor();
      await page.context().close();
    });

  test.runIf(taken)('zapis bez nazwy i pod zajętą nazwą niczego nie gubi', async () => {
    const page = await write();
    if (nameless) {
      await press(page, save);
      await page.getByText(nameless).first().waitFor();
      await page.locator(field).first().fill(MINE);
    }
    await nameIt?.(page);
    await press(page, save);
    await press(page, 'Wróć do edycji');
    expect(stored()).toContain(OTHER);
    await press(page, save);
    await press(page, 'Zastąp');
    await expect.poll(stored).toContain(MINE);
    expect(inBin()).toContainEqual(expect.stringContaining(OTHER));

    const second = await page.context().newPage();
    await second.goto(server.url + address);
    await prepare?.(second);
    await second.locator(field).first().fill(OTHER);
    await nameIt?.(second);
    await press(second, save);
    await press(second, 'Zastąp');
    await second.getByText(/Zapisano/).waitFor();
    expect(stored()).toContain(OTHER);
    await press(page, save);
    await page.getByText('gdzie indziej').waitFor();
    await press(page, 'Wróć do edycji');
    expect(stored()).toContain(OTHER);
    await page.context().close();
  });
});

test('edytor quizu pyta, zanim zastąpi to, co tymczasem zapisało studio', async () => {
  writeFileSync(
    join(server.dataDir, 'quizzes', 'wspólny.json'),
    JSON.stringify({ questions: [{ type: 'OPEN', question: OTHER }] }),
  );
  const page = await visit(browser, 'laptop', `${server.url}/editor.html`);
  await page.selectOption('#server-files-list', 'wspólny.json');
  await press(page, '📥 Wczytaj');
  await page.locator('.q-text').fill(MINE);

  const studio = await page.context().newPage();
  await studio.goto(`${server.url}/ai-editor.html?mode=quiz`);
  await studio.getByLabel('Zapisane zestawy').selectOption('wspólny.json');
  await press(studio, /^Wczytaj$/);
  await studio.getByText('Wczytano 1 pytanie').waitFor();
  await press(studio, /^Zapisz$/);
  await studio.getByText('Zapisano 1 pytanie').waitFor();

  await press(page, '💾 Zapisz na dysku');
  await page.getByText('gdzie indziej').waitFor();
  await page.context().close();
});
