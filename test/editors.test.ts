import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { openBrowser, visit } from './browser.ts';
import { add } from './quiz-editor.ts';
import { startTestServer, type TestServer } from './server.ts';

const MINE = 'Moje pytanie?';
const OTHER = 'Cudze pytanie?';

interface EditorCase {
  address: string;
  /** Doprowadza do pola, w którym gospodarz pisze `MINE`. */
  prepare?(page: Page): Promise<unknown>;
  field: string;
  /** Drogi, którymi na stronę wchodzi co innego. */
  replacing?: Record<string, (page: Page) => Promise<unknown>>;
  /** Plik, który już jest w programie. */
  taken?: { file: string; content: unknown };
  nameIt?(page: Page): Promise<unknown>;
  save?: string | RegExp;
  /** Przy wyjściu proponuje zapis zamiast powrotu. */
  savesOnClose?: true;
  /** Tyle mówi strona po zapisie bez nazwy. */
  nameless?: string | RegExp;
}

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first().click();

function fromDisk(page: Page, field: string, content: unknown, name = 'z dysku.json') {
  const buffer = Buffer.from(JSON.stringify(content));
  return page.locator(field).first().setInputFiles({ name, mimeType: 'application/json', buffer });
}

async function paste(page: Page, content: unknown) {
  await press(page, '📋 Wklej JSON');
  await page.locator('#pasteArea').fill(JSON.stringify(content));
  await press(page, 'Załaduj');
}

const connected = (page: Page) => page.getByText('Połączono').waitFor();
const board = [{ question: OTHER, answers: [{ text: 'tak', points: 100 }] }];

/** Edytor quizu i Party Quizu. */
function quizEditor(address: string, folder: string, open: string): EditorCase {
  const content = { questions: [{ type: 'OPEN', question: OTHER }] };
  return {
    address,
    prepare: (page) => add(page, open, ''),
    field: '.q-text',
    replacing: {
      async wczytanie(page) {
        await page.selectOption('#server-files-list', 'cudzy.json');
        await press(page, '📥 Wczytaj');
      },
      import: (page) => fromDisk(page, '#file-input', content),
      wklejenie: (page) => paste(page, content),
    },
    taken: { file: `${folder}/cudzy.json`, content },
    nameIt: (page) => page.locator('#filename').fill('cudzy'),
    save: '💾 Zapisz na dysku',
    nameless: 'Podaj nazwę pliku!',
  };
}

/** Edytor zestawu z poziomami. Plik z dysku ma nazwę i tytuł tego, który już jest w programie. */
function levelSet(folder: string, file: string, levels: number): EditorCase {
  const setOf = (question: string) => ({
    title: 'Cudzy',
    questions: Array.from({ length: levels }, (_, index) => ({
      ...{ question, answers: ['a', 'b', 'c', 'd'], correct: 0 },
      level: index + 1,
    })),
  });
  return {
    address: `/${folder}/editor.html`,
    prepare: (page) => fromDisk(page, 'input[type=file]', setOf('Stare?'), file),
    field: '.wording',
    replacing: {
      wczytanie: (page) => page.getByLabel('Otwórz zestaw').selectOption(file),
      import: (page) => fromDisk(page, 'input[type=file]', setOf('Inne?')),
    },
    taken: { file: `${folder}/${file}`, content: setOf(OTHER) },
    save: '💾 Zapisz',
  };
}

/** Pasek z nazwanymi plikami gier muzycznych. */
const saveAs = (label: string) => async (page: Page) => {
  await page.getByTitle('Więcej').click();
  await press(page, 'Zapisz jako…');
  await page.getByPlaceholder(label).fill('cudzy');
};

const EDITORS: Record<string, EditorCase> = {
  'Edytor quizu': quizEditor('/editor.html', 'quizzes', 'Pytanie otwarte'),
  'Party Quiz': quizEditor('/party-quiz/editor.html', 'party-quizzes', '💬 Pytanie otwarte'),
  Familiada: {
    address: '/familiada/editor.html',
    field: '#questions .question-text',
    replacing: {
      async wczytanie(page) {
        await page.getByLabel('Plik', { exact: true }).selectOption('cudzy.json');
        await press(page, '📥 Wczytaj');
      },
      import: (page) => fromDisk(page, '#any-file', board),
      wklejenie: (page) => paste(page, board),
    },
    taken: { file: 'familiada/cudzy.json', content: board },
    nameIt: (page) => page.getByLabel('Nazwa pliku').fill('cudzy'),
    save: '💾 Zapisz',
    nameless: 'Zapisano 3 pytania',
  },
  Milionerzy: levelSet('milionerzy', 'milionerzy_cudzy.json', 12),
  'Postaw na milion': levelSet('postaw-na-milion', 'postaw_na_milion_cudzy.json', 8),
  Prezentacje: {
    address: '/editor-prezentacja.html',
    prepare: (page) => press(page, '➕ Napis'),
    field: '.slide-form textarea',
    replacing: { wczytanie: (page) => page.getByLabel('Otwórz').selectOption('Cudzy_pokaz') },
    taken: { file: 'prezentacje/Cudzy_pokaz.json', content: { slides: [{ type: 'text', text: OTHER }] } },
    nameIt: (page) => page.locator('#preset-name').fill('cudzy pokaz'),
    save: '💾 Zapisz',
  },
  'Ekran powitalny': { address: '/welcome-editor.html', prepare: connected, field: 'textarea' },
  'Studio pytań': {
    address: '/ai-editor.html?mode=quiz',
    async prepare(page) {
      await press(page, 'Edycja ręczna');
      await press(page, '+ Otwarte');
    },
    field: 'main article textarea',
    replacing: {
      async wczytanie(page) {
        await page.getByLabel('Zapisane zestawy').selectOption({ index: 1 });
        await page.getByRole('button', { name: 'Wczytaj', exact: true }).click();
      },
    },
    taken: { file: 'quizzes/cudzy.json', content: { questions: [{ type: 'OPEN', question: OTHER }] } },
    nameIt: (page) => page.getByLabel('Zapisane zestawy').selectOption('cudzy.json'),
    save: /^Zapisz$/,
  },
  'Ovra Sampler': {
    address: '/ovra-sampler.html?editor=1',
    prepare: (page) => page.getByLabel('Zestaw (konfiguracja):').selectOption('Wejścia'),
    field: '[placeholder="np. Uśmiech"]',
    replacing: {
      async wczytanie(page) {
        await page.getByTitle('Więcej').click();
        await press(page, '📂 Wczytaj ponownie');
      },
    },
    taken: { file: 'ovra-sampler-configs/cudzy.json', content: { tileCount: 8, tiles: [{ label: OTHER }] } },
    nameIt: saveAs('Nazwa konfiguracji'),
    save: /💾 Zapisz$/,
  },
  Orvessa: { address: '/orvessa.html?editor=1', field: '[placeholder="np. Uśmiech"]' },
  Kolvator: {
    address: '/kolvator.html?editor=1',
    prepare: (page) => page.getByLabel('Lista:').selectOption('domyslna'),
    field: '[placeholder="Nazwa banku"]',
    savesOnClose: true,
    taken: { file: 'kolvator-configs/cudzy.json', content: { banks: [{ name: OTHER, tracks: [] }] } },
    nameIt: saveAs('Nazwa listy'),
    save: '💾 Zapisz',
  },
  'Gry muzyczne': { address: '/studio-gier-muzycznych.html', field: '#game-name', savesOnClose: true },
  'Koło Fortuny': { address: '/kolo-fortuny/editor.html', field: '.kolo-field [aria-label=Nagroda]' },
  'Statki Solo': {
    address: '/statki-solo/editor.html',
    prepare: (page) => page.getByText('Każdy maszt').click(),
    field: '[placeholder^="np. Piosenka"]',
  },
};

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
