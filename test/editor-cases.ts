/*
 * Describes the editors as data, so that one test can run over all of them: the address, the field
 * to type in, the steps that bring in other content, and how to name and save. Each step receives
 * a Playwright page already at `address`, and `prepare` comes before `field` is used. Optional
 * parts state what an editor lacks, and tests can select by their presence. `MINE` stands for the
 * host's text and `OTHER` for content that already exists, so a test can tell which one survived.
 */
import type { Page } from 'playwright-core';
import { add } from './quiz-editor.ts';

export const MINE = 'Moje pytanie?';
export const OTHER = 'Cudze pytanie?';

/** Edytor, tak jak prowadzi go gospodarz. */
export interface EditorCase {
  address: string;
  /** Doprowadza do pola, w którym gospodarz pisze `MINE`. */
  prepare?(page: Page): Promise<unknown>;
  field: string;
  /** Drogi, którymi na stronę wchodzi co innego. */
  replacing?: Record<string, (page: Page) => Promise<unknown>>;
  /** Plik, który już jest w programie. */
  taken?: { file: string; content: unknown };
  /**
   * In most cases leaving out `name` uses that of the `taken` file, which sets up a name
   * collision.
   */
  nameIt?(page: Page, name?: string): Promise<unknown>;
  /**
   * A string matches any button whose name contains it; a regular expression is needed where that
   * would also catch another button.
   */
  save?: string | RegExp;
  /** Wybór pliku z dźwiękiem. */
  sound?: string;
  /** Przy wyjściu proponuje zapis zamiast powrotu. */
  savesOnClose?: true;
  /** Tyle mówi strona po zapisie bez nazwy. */
  nameless?: string | RegExp;
}

/**
 * A string matches part of the name regardless of case, and the first match is clicked, so page
 * order decides between similar buttons.
 */
export const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name }).first().click();

/**
 * The file exists only in memory; the page sees the given name and the JSON, and nothing is
 * written to disk.
 */
function fromDisk(page: Page, field: string, content: unknown, name = 'z dysku.json') {
  const buffer = Buffer.from(JSON.stringify(content));
  return page.locator(field).first().setInputFiles({ name, mimeType: 'application/json', buffer });
}

/**
 * The button has to come first, as the text area is filled after it, and the text counts only once
 * it is loaded.
 */
async function paste(page: Page, content: unknown) {
  await press(page, '📋 Wklej JSON');
  await page.locator('#pasteArea').fill(JSON.stringify(content));
  await press(page, 'Załaduj');
}

const connected = (page: Page) => page.getByText('Połączono').waitFor();
const board = [{ question: OTHER, answers: [{ text: 'tak', points: 100 }] }];

/** Edytor quizu i Party Quizu. */
function quizEditor(address: string, folder: string, open: string): EditorCase {
  // The same content is stored, imported and pasted, so the three routes differ only in how it
  // arrives.
  const content = { questions: [{ type: 'OPEN', question: OTHER }] };
  return {
    address,
    // A question with empty wording is added, so the field exists and is still blank.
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
    nameIt: (page, name = 'cudzy') => page.locator('#filename').fill(name),
    save: '💾 Zapisz na dysku',
    nameless: 'Podaj nazwę pliku!',
  };
}

/** Edytor zestawu z poziomami. Plik z dysku ma nazwę i tytuł tego, który już jest w programie. */
function levelSet(folder: string, file: string, levels: number): EditorCase {
  // Makes one question per level, numbered from 1: with `levels` at 12 they run from 1 to 12, all
  // with the same wording.
  const setOf = (question: string) => ({
    title: 'Cudzy',
    questions: Array.from({ length: levels }, (_, index) => ({
      ...{ question, answers: ['a', 'b', 'c', 'd'], correct: 0 },
      level: index + 1,
    })),
  });
  return {
    address: `/${folder}/editor.html`,
    // The file from disk carries the name of the stored one but the wording `Stare?`, so saving
    // touches a name that is already taken by other content. The three wordings `Stare?`, `Inne?`
    // and `OTHER` tell the sources apart.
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
const saveAs =
  (label: string) =>
  async (page: Page, name = 'cudzy') => {
    // The command sits inside the menu, so the menu has to be opened first. The label is the
    // placeholder of the name field, which differs between the games.
    await page.getByTitle('Więcej').click();
    await press(page, 'Zapisz jako…');
    await page.getByPlaceholder(label).fill(name);
  };

/**
 * The keys are more than titles: the damaged file test looks up its own opening steps by them, and
 * an entry with `taken` joins that test by itself. Such an entry needs `replacing.wczytanie` or an
 * opening step there.
 */
export const EDITORS: Record<string, EditorCase> = {
  'Edytor quizu': quizEditor('/editor.html', 'quizzes', 'Pytanie otwarte'),
  'Party Quiz': quizEditor('/party-quiz/editor.html', 'party-quizzes', '💬 Pytanie otwarte'),
  Familiada: {
    address: '/familiada/editor.html',
    field: '#questions .question-text',
    replacing: {
      async wczytanie(page) {
        // Without `exact`, the label `Plik` would also match `Nazwa pliku`, since label matching
        // ignores case and accepts parts.
        await page.getByLabel('Plik', { exact: true }).selectOption('cudzy.json');
        await press(page, '📥 Wczytaj');
      },
      import: (page) => fromDisk(page, '#any-file', board),
      wklejenie: (page) => paste(page, board),
    },
    taken: { file: 'familiada/cudzy.json', content: board },
    nameIt: (page, name = 'cudzy') => page.getByLabel('Nazwa pliku').fill(name),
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
    // The default has a small letter and a space, while the stored file is `Cudzy_pokaz.json`, so
    // the two are not equal as typed.
    nameIt: (page, name = 'cudzy pokaz') => page.locator('#preset-name').fill(name),
    save: '💾 Zapisz',
  },
  'Ekran powitalny': { address: '/welcome-editor.html', prepare: connected, field: 'textarea' },
  'Studio pytań': {
    address: '/ai-editor.html?mode=quiz',
    // The manual mode comes first; the button that adds an open question is used from there.
    async prepare(page) {
      await press(page, 'Edycja ręczna');
      await press(page, '+ Otwarte');
    },
    field: 'main article textarea',
    replacing: {
      async wczytanie(page) {
        // Picks the second option by position, whatever its name. The damaged file test needs one
        // particular file and selects it by value instead.
        await page.getByLabel('Zapisane zestawy').selectOption({ index: 1 });
        await page.getByRole('button', { name: 'Wczytaj', exact: true }).click();
      },
    },
    taken: { file: 'quizzes/cudzy.json', content: { questions: [{ type: 'OPEN', question: OTHER }] } },
    // Ignores any name it is given: here the target is chosen from the saved sets, not typed.
    nameIt: (page) => page.getByLabel('Zapisane zestawy').selectOption('cudzy.json'),
    save: /^Zapisz$/,
  },
  'Ovra Sampler': {
    address: '/ovra-sampler.html?editor=1',
    // Opens a different set from `cudzy`, so saving under that name would meet a file not
    // currently open.
    prepare: (page) => page.getByLabel('Zestaw (konfiguracja):').selectOption('Wejścia'),
    field: '[placeholder="np. Uśmiech"]',
    replacing: {
      // Reloads the set already chosen, which replaces unsaved edits without switching to another
      // one.
      async wczytanie(page) {
        await page.getByTitle('Więcej').click();
        await press(page, '📂 Wczytaj ponownie');
      },
    },
    taken: { file: 'ovra-sampler-configs/cudzy.json', content: { tileCount: 8, tiles: [{ label: OTHER }] } },
    nameIt: saveAs('Nazwa konfiguracji'),
    save: /💾 Zapisz$/,
    sound: '.tile-card input[type=file]',
  },
  Orvessa: { address: '/orvessa.html?editor=1', field: '[placeholder="np. Uśmiech"]', save: '💾 Zapisz' },
  Kolvator: {
    address: '/kolvator.html?editor=1',
    // There is no `replacing` here, so the damaged file test supplies its own step for opening a
    // list.
    prepare: (page) => page.getByLabel('Lista:').selectOption('domyslna'),
    field: '[placeholder="Nazwa banku"]',
    savesOnClose: true,
    taken: { file: 'kolvator-configs/cudzy.json', content: { banks: [{ name: OTHER, tracks: [] }] } },
    nameIt: saveAs('Nazwa listy'),
    save: '💾 Zapisz',
  },
  'Gry muzyczne': {
    address: '/studio-gier-muzycznych.html',
    field: '#game-name',
    savesOnClose: true,
    save: '💾 Zapisz',
  },
  'Koło Fortuny': {
    address: '/kolo-fortuny/editor.html',
    field: '.kolo-field [aria-label=Nagroda]',
    save: 'Zapisz banki',
  },
  'Statki Solo': {
    address: '/statki-solo/editor.html',
    prepare: (page) => page.getByText('Każdy maszt').click(),
    field: '[placeholder^="np. Piosenka"]',
    save: '💾 Zapisz konfigurację',
    sound: 'input[type=file]',
  },
};
