/*
 * Drives two browser pages against one real server to check that saving over someone else's work
 * asks first and that the replaced version lands in the bin. WRITERS describes the pages that
 * save: how to reach the field, type, name the file and save, so one parametrised test can run the
 * same exchange for them all. saveOver answers the question and inBin reads what was thrown out.
 * The server, its data folder and the browser are shared by the tests here, so files left by one
 * are still there for the next.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser, Page, Route } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { openBrowser, visit } from './browser.ts';
import { EDITORS, press } from './editor-cases.ts';
import { sendJson } from './http.ts';
import { giveName } from './quiz-editor.ts';
import { startTestServer, type TestServer } from './server.ts';

/** Strona, która zapisuje pracę gospodarza: edytor albo panel na telefonie. */
interface Writer {
  address: string;
  /** Panel na telefonie: nazwa z zakładki „Admin”. */
  panel?: string;
  /** Plik w folderze danych, do którego trafia zapis. */
  file: string;
  /** Doprowadza do pola na tekst. */
  prepare?(page: Page): Promise<unknown>;
  write(page: Page, text: string): Promise<unknown>;
  /** Wpisuje nazwę nowego pliku; bez niej jest jeden plik na wszystko. */
  nameIt?(page: Page): Promise<unknown>;
  save(page: Page): Promise<unknown>;
  /** To, po czym poznaje się w pliku trzy zapisy, gdy nie ma w nim miejsca na własny tekst. */
  texts?: readonly string[];
}

/** Edytor z `editor-cases.ts`. */
function editor(name: keyof typeof EDITORS, file: string, typed = 'wspólny'): Writer {
  const { address, prepare, field, nameIt, save = '' } = EDITORS[name] ?? { address: '', field: '' };
  return {
    address,
    file,
    prepare,
    write: (page, text) => page.locator(field).first().fill(text),
    nameIt: nameIt && ((page) => nameIt(page, typed)),
    save: (page) => press(page, save),
  };
}

const WRITERS: Record<string, Writer> = {
  'Edytor quizu': editor('Edytor quizu', 'quizzes/wspólny.json'),
  Familiada: editor('Familiada', 'familiada/wspólny.json'),
  Kolvator: editor('Kolvator', 'kolvator-configs/wspólny.json'),
  'Party Quiz': editor('Party Quiz', 'party-quizzes/wspólny.json'),
  Milionerzy: editor('Milionerzy', 'milionerzy/milionerzy_cudzy.json'),
  'Postaw na milion': editor('Postaw na milion', 'postaw-na-milion/postaw_na_milion_cudzy.json'),
  Prezentacje: {
    ...editor('Prezentacje', 'prezentacje/pokaz.json', 'pokaz'),
    prepare: undefined,
    // Zapis zamyka formularz slajdu.
    async write(page, text) {
      await press(page, '➕ Napis');
      await page.locator('.slide-form textarea').fill(text);
    },
  },
  'Ovra Sampler': editor('Ovra Sampler', 'ovra-sampler-configs/wspólny.json'),
  'Studio pytań': {
    ...editor('Studio pytań', 'quizzes/studyjny.json'),
    nameIt: undefined,
    // The name is asked for only when the dialog has a text box. Other dialogs, such as the
    // question about replacing, are left open for saveOver to answer.
    async save(page) {
      await press(page, /^Zapisz$/);
      const dialog = page.getByRole('dialog').first();
      await dialog.waitFor();
      if ((await dialog.getByRole('textbox').count()) > 0) await giveName(page, 'studyjny');
    },
  },
  'Koło Fortuny': editor('Koło Fortuny', 'kolo-banks.json'),
  'Złota lista Familiady': {
    address: '/familiada/editor.html',
    file: 'familiada/familiada-golden.json',
    prepare: (page) => page.getByText('⭐ Złota lista').click(),
    write: (page, text) => page.locator('.golden .question-text').first().fill(text),
    save: (page) => press(page, '💾 Zapisz złotą listę'),
  },
  Orvessa: editor('Orvessa', 'orvessa-config.json'),
  'Gry muzyczne': editor('Gry muzyczne', 'music-games.json'),
  'Statki Solo': editor('Statki Solo', 'statki-solo-config.json'),
  'Vavedor Erera': {
    ...editor('Kolvator', 'razaviv-izora-configs/wspólny.json'),
    address: '/razaviv-izora/index.html?editor=1',
  },
  'Deziz oruduzi': {
    ...editor('Kolvator', 'deziz-oruduzi-configs/wspólny.json'),
    address: '/deziz-oruduzi/index.html?editor=1',
  },
  'Banki samplera': {
    address: EDITORS['Ovra Sampler']?.address ?? '',
    file: 'ovra-sampler-bank-assignment.json',
    // Here the text is an option of the list, so texts has to name sets the list offers.
    write: (page, name) => page.getByLabel('Bank 1:').selectOption(name),
    save: (page) => press(page, '💾 Zapisz przypisanie'),
    texts: ['Wejścia', 'Orvessa2', 'domyslna'],
  },
  'Floty turnieju na telefonie': {
    address: '/admin-pwa.html',
    panel: 'Zazov Uvozi',
    file: 'retro-tournament-ships.json',
    async prepare(page) {
      await page.getByText('🏆 Turniej').click();
      await page.getByText('Ustawienie Statków').click();
    },
    // Turns the JSON fragment into a button label: the greedy .*: runs to the last colon, so
    // '"blue":{"boardSize":6' becomes '6x6'. The same fragment is later looked for in the saved
    // file.
    write: (page, text) =>
      page
        .locator('#rt-ships-blue')
        .getByText(text.replace(/.*:(.*)/, '$1x$1'))
        .click(),
    save: (page) => press(page, 'Zapisz statki'),
    texts: ['"blue":{"boardSize":6', '"blue":{"boardSize":10', '"blue":{"boardSize":8'],
  },
  'Koło Fortuny na telefonie': {
    address: '/admin-pwa.html',
    panel: 'Koło Fortuny',
    file: 'kolo-banks.json',
    write: (page, text) => page.getByRole('textbox', { name: 'Nagroda' }).first().fill(text),
    save: (page) => press(page, 'Zapisz nagrody'),
  },
};

test('każdy edytor, który zapisuje pliki, ma tu swój wiersz', () => {
  const saving = Object.keys(EDITORS).filter((name) => EDITORS[name]?.save);
  // Compares in one direction only: WRITERS may have rows that are not in EDITORS, such as the
  // phone panels.
  expect(saving.filter((name) => !(name in WRITERS))).toEqual([]);
});

let server: TestServer;
let browser: Browser;
beforeAll(async () => {
  [server, browser] = await Promise.all([startTestServer(), openBrowser()]);
  // Under the freedesktop rules the bin is Trash below XDG_DATA_HOME, so replaced files go to a
  // folder inBin can read and not to the user's own bin. It is set after the start because the
  // data folder's path is known only then.
  vi.stubEnv('XDG_DATA_HOME', server.dataDir);
});
afterAll(async () => {
  vi.unstubAllEnvs();
  await Promise.all([server.close(), browser.close()]);
});

async function openPanel(name: string): Promise<Page> {
  const phone = await visit(browser, 'phone', `${server.url}/admin-pwa.html`, { deviceScaleFactor: 1 });
  await phone.getByRole('button', { name: 'Admin' }).click();
  await phone.locator('.picker').getByRole('button', { name }).click();
  return phone;
}

const open = ({ address, panel }: Writer) =>
  panel ? openPanel(panel) : visit(browser, 'laptop', server.url + address);

/** Zapis, przed którym strona pyta o cudzy. */
async function saveOver(page: Page, { panel, save }: Pick<Writer, 'panel' | 'save'>, isAgreed: boolean) {
  if (!panel) {
    await save(page);
    return press(page, isAgreed ? 'Zastąp' : 'Wróć do edycji');
  }
  // The phone panel asks with a native browser dialog, which blocks the page until it is answered.
  // The wait is therefore set up before the save, and the save is awaited only after accept or
  // dismiss; awaiting it first could hang.
  const asked = page.waitForEvent('dialog');
  const saving = save(page);
  const question = await asked;
  expect(question.message()).toContain('Zastąpić?');
  await (isAgreed ? question.accept() : question.dismiss());
  await saving;
}

/**
 * Joins the contents of all binned files, because callers search by text and not by file name. It
 * throws while the bin folder does not exist, which expect.poll retries.
 */
function inBin(): string {
  const bin = join(server.dataDir, 'Trash', 'files');
  return readdirSync(bin)
    .map((name) => readFileSync(join(bin, name), 'utf8'))
    .join('\n');
}

// Plays three saves: one stores first, other replaces it with second, then one replaces that with
// third. Each replacement needs consent and must leave the older version in the bin.
test.each(Object.entries(WRITERS))(
  '%s: drugie urządzenie pyta, zanim zastąpi cudzy zapis',
  async (name, writer) => {
    // Throws while the file does not exist; inside expect.poll that counts as not yet, so the
    // first save needs no separate wait.
    const stored = () => readFileSync(join(server.dataDir, writer.file), 'utf8');
    const { texts = ['pierwszy', 'drugi', 'trzeci'].map((text) => `${name} ${text}`) } = writer;
    const [first = '', second = '', third = ''] = texts;
    // Both pages load before anything is saved, so neither starts out knowing the other's version.
    const [one, other] = await Promise.all([1, 2].map(() => open(writer)));
    if (!one || !other) throw new Error('brak stron');

    for (const [page, text] of [
      [one, first],
      [other, second],
    ] as const) {
      await writer.prepare?.(page);
      await writer.write(page, text);
      await writer.nameIt?.(page);
    }
    // Nothing has been saved since both pages opened, so no question is expected here.
    await writer.save(one);
    await expect.poll(stored).toContain(first);

    // Nowy plik pod tą samą nazwą.
    await saveOver(other, writer, false);
    expect(stored()).toContain(first);
    // Typed before other replaces the file, so one is holding a change based on first when second
    // lands.
    await writer.write(one, third);
    await saveOver(other, writer, true);
    await expect.poll(stored).toContain(second);
    expect(inBin()).toContain(first);

    // Ten sam plik, otwarty na obu.
    await saveOver(one, writer, true);
    await expect.poll(stored).toContain(third);
    expect(inBin()).toContain(second);
    await Promise.all([one, other].map((page) => page.context().close()));
  },
);

test('o własny zapis, którego potwierdzenie przepadło z Wi-Fi, strona nie pyta', async () => {
  const writer = editor('Familiada', 'familiada/słabe Wi-Fi.json', 'słabe Wi-Fi');
  const stored = () => readFileSync(join(server.dataDir, writer.file), 'utf8');
  const page = await open(writer);
  // fetch lets the request reach the server and be carried out, and abort then hides the answer
  // from the page. With times: 1 below, this hits the first save only.
  const losesAnswer = (route: Route) => route.fetch().then(() => route.abort());
  await page.route('**/api/familiada/save', losesAnswer, { times: 1 });
  await writer.nameIt?.(page);
  await writer.write(page, 'Pierwsza wersja?');
  await writer.save(page);
  await page.getByText('Brak połączenia z programem').waitFor();
  // The page reports no connection, yet the file is already written: this is the case being
  // tested.
  expect(stored()).toContain('Pierwsza wersja?');
  await writer.write(page, 'Druga wersja?');
  await writer.save(page);
  // No button is pressed in reply, so had the page asked about its own earlier save, this text
  // would not arrive and the poll would time out.
  await expect.poll(stored).toContain('Druga wersja?');
  await page.context().close();
});

test('gwiazdka nie zmazuje pytania, które dodało drugie urządzenie', async () => {
  const file = join(server.dataDir, 'familiada', 'familiada-golden.json');
  // The data folder is shared and the golden list row in WRITERS saves to the same file, so the
  // list is emptied first.
  await sendJson(`${server.url}/api/familiada/golden`, []);
  const stored = () => readFileSync(file, 'utf8');
  const pages = await Promise.all(
    [1, 2].map(() => visit(browser, 'laptop', `${server.url}/familiada/editor.html`)),
  );
  const texts = pages.map((_, place) => `Pytanie z urządzenia ${place + 1}`);
  for (const [place, page] of pages.entries()) {
    await page
      .locator('#questions .question-text')
      .first()
      .fill(texts[place] ?? '');
  }
  // The stars are added one after another, each only once the previous one is on disk, so the
  // second addition comes from a page opened before the first was saved.
  for (const [place, page] of pages.entries()) {
    await press(page, '⭐ DODAJ DO ZŁOTEJ LISTY');
    await expect.poll(stored).toContain(texts[place]);
  }
  expect(stored()).toContain(texts[0]);

  // Pierwsze nie widziało jeszcze tej gwiazdki, więc jej nie zdejmie.
  const field = pages[0]?.locator('#questions .question-text').first();
  await field?.fill(texts[1] ?? '');
  if (pages[0]) await press(pages[0], '⭐ DODAJ DO ZŁOTEJ LISTY');
  await pages[0]?.getByText('już jest na złotej liście').waitFor();
  expect(stored()).toContain(texts[1]);
  await Promise.all(pages.map((page) => page.context().close()));
});

test('„Zapisz” na telefonie pod tłem jednego ze slajdów zostawia resztę prezentacji', async () => {
  const file = join(server.dataDir, 'prezentacje', 'Wesele.json');
  const config = {
    name: 'Wesele',
    slides: [
      { type: 'text', text: 'Witamy' },
      { type: 'visualization', preset: 'fluid-bg' },
      { type: 'clock' },
    ],
    backgroundMusic: '/uploads/walc.mp3',
  };
  // Written straight to disk as compact JSON, which lets the bin check at the end compare the
  // whole text.
  writeFileSync(file, JSON.stringify(config));
  const stored = () => JSON.parse(readFileSync(file, 'utf8'));
  const phone = await openPanel('Prezentacje');
  await phone.getByLabel('Plik prezentacji (JSON)').selectOption('Wesele');
  await press(phone, 'Załaduj');
  await phone.getByText('Slajd 1 z 3').waitFor();
  await press(phone, '▶');
  await phone.getByLabel('Typ wzoru').selectOption('Marmur');
  const save = () =>
    phone.locator('.presentation-card details').getByRole('button', { name: 'Zapisz' }).click();
  const question = phone.getByRole('dialog', { name: 'Nadpisać preset?' });
  await save();
  await question.getByText('Preset „Wesele” jest wczytany.').waitFor();
  await question.getByRole('button', { name: 'Anuluj' }).click();
  expect(stored()).toEqual(config);
  await save();
  await question.getByRole('button', { name: 'Zapisz' }).click();
  await phone.getByText('Zapisano: Wesele').waitFor();
  // toMatchObject allows vizSettings to be added, but the three slides must still match in number
  // and order, and the music must stay.
  expect(stored()).toMatchObject({ ...config, vizSettings: { fluidBg: { field: 15 } } });
  expect(inBin()).toContain(JSON.stringify(config));
  await phone.context().close();
});

test('pytanie pary, które tymczasem zmienił drugi prowadzący, panel zastępuje po pytaniu', async () => {
  const stored = () => readFileSync(join(server.dataDir, 'zgodnosc-pytania.json'), 'utf8');
  const open = () => visit(browser, 'phone', `${server.url}/zgodnosc/admin-pwa.html?pwa=1`);
  const [one, other] = await Promise.all([open(), open()]);
  for (const [page, text] of [
    [one, 'Pierwsza wersja?'],
    [other, 'Druga wersja?'],
  ] as const) {
    await page.getByTitle('Zmień pytanie').first().click();
    await page.locator('[name=q]').fill(text);
  }
  await press(one, 'Zapisz pytanie');
  // Waits until the first version shows on the second phone. Its save below then has to ask
  // although the page has already received the change, because the open form was filled in
  // earlier.
  await other.getByText('Pierwsza wersja?').first().waitFor();
  // saveOver uses panel only to pick the native dialog branch; save ignores the page passed in and
  // presses on other.
  const writer = { panel: 'Test zgodności', save: () => press(other, 'Zapisz pytanie') };
  await saveOver(other, writer, false);
  expect(stored()).toContain('Pierwsza wersja?');
  await saveOver(other, writer, true);
  await expect.poll(stored).toContain('Druga wersja?');
  await expect.poll(inBin).toContain('Pierwsza wersja?');
  await Promise.all([one, other].map((page) => page.context().close()));
});

test('zestaw samplera pod nową nazwą zachowuje to, co wpisano, a cudzy zapis zastępuje po pytaniu', async () => {
  const stored = (name: string) =>
    readFileSync(join(server.dataDir, 'ovra-sampler-configs', `${name}.json`), 'utf8');
  const { address = '', field = '' } = EDITORS['Ovra Sampler'] ?? {};
  const [one, other] = await Promise.all([1, 2].map(() => visit(browser, 'laptop', server.url + address)));
  if (!one || !other) throw new Error('brak stron');
  // Both edit the same set, so once other has saved, one still holds 'Moje' while the file says
  // 'Cudze'.
  for (const page of [one, other]) {
    await page.getByLabel('Zestaw (konfiguracja):').selectOption('Odpowiedzi');
    await page
      .locator(field)
      .first()
      .fill(page === one ? 'Moje' : 'Cudze');
  }
  // The $ keeps the pattern from matching '💾 Zapisz przypisanie', a button of the same page.
  await press(other, /💾 Zapisz$/);
  await expect.poll(() => stored('Odpowiedzi')).toContain('Cudze');
  await one.getByTitle('Więcej').click();
  await press(one, '✏️ Zmień nazwę');
  // The renamed file carries 'Cudze' from disk while the field in one keeps 'Moje', so the save
  // that follows must ask.
  await giveName(one, 'Wesele');
  await one.getByText('Zmieniono nazwę na: Wesele').waitFor();
  await press(one, /💾 Zapisz$/);
  await press(one, 'Wróć do edycji');
  expect(stored('Wesele')).toContain('Cudze');
  await press(one, /💾 Zapisz$/);
  await press(one, 'Zastąp');
  await expect.poll(() => stored('Wesele')).toContain('Moje');
  expect(inBin()).toContain('Cudze');
  await Promise.all([one, other].map((page) => page.context().close()));
});
