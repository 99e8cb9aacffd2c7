import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { next, startTestServer, type TestServer, type TestSocket } from '../../../../test/server.ts';
import type { QuizFile } from '../common/quiz-file.ts';

vi.mock('node:fs/promises', async (real) => {
  const files = await real<typeof import('node:fs/promises')>();
  return { ...files, open: vi.fn(files.open) };
});
vi.mock('trash', () => ({
  default: (paths: string[]) => {
    for (const path of paths) rmSync(path);
  },
}));

let server: TestServer;
let host: TestSocket;
const inData = (...path: string[]) => join(server.dataDir, ...path);
const store = (folder: string, name: string, text: string) => writeFileSync(inData(folder, name), text);

beforeAll(async () => {
  server = await startTestServer();
  host = await server.host();
});
beforeEach(() => {
  for (const name of readdirSync(inData('quizzes'))) rmSync(inData('quizzes', name));
});
afterAll(() => server.close());

const quiz = (media = ''): QuizFile => ({
  disableTimePoints: false,
  questions: [{ id: 'a', type: 'QUIZ', question: 'Kto?', media }],
  thanksScreen: null,
});

async function save(filename: string, content = quiz()) {
  const status = next(host, 'editor_save_status');
  host.emit('editor_save_file', { filename, content });
  return status;
}

test.each([
  ['Mój quiz', 'Mój quiz.json'],
  ['Quiz: finał?', 'Quiz finał.json'],
  ['a/b\\c', 'abc.json'],
  ['../../../Lista.JSON', '......Lista.JSON'],
  ['  dwa   słowa ', 'dwa słowa.json'],
])('„%s” zapisuje się jako „%s” i trafia na listę wszystkich paneli', async (typed, name) => {
  const panel = await server.guest();
  const list = next(panel, 'files_list');
  expect(await save(typed)).toEqual({ success: true, message: `Zapisano ${name}` });
  expect(await list).toEqual([name]);
  expect(JSON.parse(readFileSync(inData('quizzes', name), 'utf8'))).toEqual(quiz());
});

test.each(['', '???', '? ?', '.json'])('nazwa „%s” to brak nazwy', async (typed) => {
  expect(await save(typed)).toEqual({ success: false, message: 'Brak nazwy pliku' });
  expect(readdirSync(inData('quizzes'))).toEqual([]);
});

test('plik innego edytora oddaje także pola, których ten nie pokazuje', async () => {
  store('quizzes', 'inny.json', JSON.stringify({ ...quiz(), autor: 'Basia' }));
  const content = next(host, 'editor_file_content');
  host.emit('editor_load_file', 'inny.json');
  expect(await content).toEqual({
    filename: 'inny.json',
    questions: quiz().questions,
    options: { disableTimePoints: false },
    thanksScreen: null,
    rest: { autor: 'Basia' },
    stored: { mark: expect.any(String) },
  });
});

test.each(['nie ma.json', '../volumes.json', '..', 'zły.json'])(
  '„%s” wczytuje się jako nic',
  async (name) => {
    store('quizzes', 'zły.json', '{"questions":[');
    const content = next(host, 'editor_file_content');
    host.emit('editor_load_file', name);
    expect(await content).toEqual({ filename: name, questions: [], options: {}, thanksScreen: null });
  },
);

test('z quizem znikają tylko pliki, których nie potrzebuje nic innego', async () => {
  const names = ['moje.webp', 'moje-thumb.webp', 'wspólne.webp', 'Mambo #5.mp3', 'prezentacja.webp'];
  for (const name of names) store('uploads', name, name);
  mkdirSync(inData('uploads', 'sfx'), { recursive: true });
  const uses = (...files: string[]) =>
    JSON.stringify({ questions: files.map((file) => ({ media: `/uploads/${file}` })) });
  store('quizzes', 'mój.json', uses('moje.webp', 'wspólne.webp', 'Mambo #5.mp3', 'prezentacja.webp', 'sfx/'));
  store('party-quizzes', 'party.json', uses('wspólne.webp'));
  store('', 'ustawienia-pokazu.json', JSON.stringify({ tlo: '/uploads/prezentacja.webp' }));

  const related = next(host, 'editor_related_files');
  host.emit('editor_get_related_files', 'mój.json');
  const { safeFiles, sharedFiles } = await related;
  expect(safeFiles).toEqual(expect.arrayContaining(['moje.webp', 'moje-thumb.webp', 'Mambo #5.mp3']));
  expect(sharedFiles).toEqual(expect.arrayContaining(['wspólne.webp', 'prezentacja.webp']));

  const status = next(host, 'editor_delete_status');
  host.emit('editor_delete_file', { filename: 'mój.json', deleteRelated: true });
  expect(await status).toMatchObject({
    success: true,
    message: expect.stringMatching(
      /^Przeniesiono do Kosza: mój\.json oraz 3 pliki multimedialne\. Zachowano/,
    ),
  });
  expect(names.filter((name) => existsSync(inData('uploads', name)))).toEqual([
    'wspólne.webp',
    'prezentacja.webp',
  ]);
  expect(existsSync(inData('uploads', 'sfx'))).toBe(true);
  expect(readdirSync(inData('quizzes'))).toEqual([]);
});

test('pełny dysk: stary quiz zostaje, a wiadomość mówi, co się stało', async () => {
  await save('wesele');
  vi.mocked(open).mockRejectedValueOnce(Object.assign(new Error('no space left'), { code: 'ENOSPC' }));
  expect(await save('wesele', quiz('/uploads/nowe.webp'))).toEqual({
    success: false,
    message: expect.stringMatching(/^Błąd zapisu: Brak miejsca na dysku\. Usuń /),
  });
  expect(JSON.parse(readFileSync(inData('quizzes', 'wesele.json'), 'utf8'))).toEqual(quiz());
});

test('gość niczego nie zapisze', async () => {
  const guest = await server.guest();
  const refusal = next(guest, 'admin_auth_required');
  guest.emit('editor_save_file', { filename: 'gość', content: quiz() });
  await refusal;
  expect(readdirSync(inData('quizzes'))).toEqual([]);
});
