import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { dirname, join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import express from 'express';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fromBufferPromise } from 'yauzl';
import { ZipFile } from 'yazl';
import { temporaryFolder } from '../../../../../test/folder.ts';
import { sendJson } from '../../../../../test/http.ts';
import { settlePlaces } from '../../storage/places.ts';
import { packageRoutes } from './package-routes.ts';

const closing: (() => void)[] = [];

/** Komputer z programem: własny folder danych i własny adres. */
async function computer(uploads: Record<string, string> = {}) {
  const dataDir = temporaryFolder();
  const places = settlePlaces({ TRAMVELA_DATA_DIR: dataDir });
  mkdirSync(places.uploadsDir);
  for (const [name, content] of Object.entries(uploads)) {
    mkdirSync(dirname(join(places.uploadsDir, name)), { recursive: true });
    writeFileSync(join(places.uploadsDir, name), content);
  }
  const server = express().use(express.json(), packageRoutes({ places })).listen(0);
  await new Promise((ready) => server.once('listening', ready));
  closing.push(() => {
    server.close();
  });
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/api/editor`;

  return {
    dataDir,
    exportQuiz: (payload: unknown) => sendJson(`${address}/export-package`, payload),
    async importQuiz(archive: Buffer) {
      const form = new FormData();
      form.append('file', new Blob([new Uint8Array(archive)]), 'pakiet.zip');
      const reply = await fetch(`${address}/import-package`, { method: 'POST', body: form });
      return { status: reply.status, body: await reply.json() };
    },
    /** Wszystko, co leży w folderze danych, z treścią. */
    files: () =>
      Object.fromEntries(
        readdirSync(dataDir, { recursive: true, withFileTypes: true })
          .filter((entry) => entry.isFile())
          .map((entry) => join(entry.parentPath, entry.name))
          .map((path) => [path.slice(dataDir.length + 1), readFileSync(path, 'utf8')]),
      ),
  };
}

/**
 * `@` w nazwie zamienia się w gotowym archiwum na kropkę, a `|` na ukośnik Windows:
 * biblioteka sama takich nazw nie zapisze.
 */
async function zipOf(files: readonly (readonly [name: string, content: string, mode?: number])[]) {
  const zip = new ZipFile();
  for (const [name, content, mode] of files)
    zip.addBuffer(Buffer.from(content), name, { mode, compress: false });
  zip.end();
  let archive = (await buffer(zip.outputStream)).toString('latin1');
  for (const [name] of files) {
    archive = archive.replaceAll(name, name.replaceAll('@', '.').replaceAll('|', '\\'));
  }
  return Buffer.from(archive, 'latin1');
}

beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => {}));
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllEnvs();
  for (const close of closing.splice(0)) close();
});

test('quiz z jednego komputera ma na drugim każdy obraz i dźwięk', async () => {
  const names = [
    'a.webp',
    'Co to?.mp3',
    'c.webp',
    'd.webp',
    'e.webp',
    'f.webp',
    'g.webp',
    'h.webp',
    'Mambo #5.mp3',
  ];
  const home = await computer({
    ...Object.fromEntries(names.map((name) => [name, `treść ${name}`])),
    'sfx/gong.mp3': 'wbudowany',
    'cudze.webp': 'nie z tego quizu',
  });
  const quiz = {
    questions: [
      {
        question: 'Ile nóg ma pająk? Podaj liczbę.',
        media: 'http://10.0.0.2:3000/uploads/a.webp',
        audio: 'Co to?.mp3',
      },
      { image: '/uploads/a.webp', imageSmall: '/uploads/c.webp?v=2', bgMusic: '/uploads/sfx/gong.mp3' },
      { photos: [{ url: 'uploads/d.webp', label: 'Żółw' }, null], answerImages: ['/uploads/e.webp', ''] },
      {
        media: '/uploads/skasowany.webp',
        imageA: '/uploads/../quizzes/x.json',
        imageB: '/uploads/.hash-index.json',
      },
    ],
    thanksScreen: { text: 'Dzięki', image: '/uploads/f.webp' },
    welcome: {
      logoUrl: '/uploads/g.webp',
      introMusicUrl: '/uploads/Mambo #5.mp3',
      backgroundUrl: '/uploads/h.webp',
    },
  };
  const reply = await home.exportQuiz(quiz);
  expect(reply.headers.get('Content-Type')).toBe('application/zip');
  expect(reply.headers.get('Content-Disposition')).toContain('Ile_n_g_ma_paj_k__Podaj_liczb_-pakiet.zip');
  const archive = Buffer.from(await reply.arrayBuffer());
  const entries: string[] = [];
  for await (const entry of (await fromBufferPromise(archive)).eachEntry()) entries.push(entry.fileName);
  expect(entries).toEqual(['quiz.json', ...names.map((name) => `uploads/${name}`)]);

  const away = await computer();
  const [first, ...others] = quiz.questions;
  const data = { ...quiz, questions: [{ ...first, media: '/uploads/a.webp' }, ...others] };
  expect(await away.importQuiz(archive)).toEqual({ status: 200, body: { success: true, data } });
  expect(away.files()).toEqual(Object.fromEntries(names.map((name) => [`uploads/${name}`, `treść ${name}`])));
});

test('bez pytań nie ma czego pakować', async () => {
  const { exportQuiz } = await computer();
  const answers = [await exportQuiz({}), await exportQuiz({ questions: 'x' }), await exportQuiz([])];
  expect(answers.map(({ status }) => status)).toEqual([400, 500, 200]);
  expect(await answers[0]?.json()).toEqual({ error: 'Brak danych quizu' });
});

test('podłożone archiwum nie wyjdzie poza uploads i niczego nie podmieni', async () => {
  const { importQuiz, files, dataDir } = await computer({ '.hash-index.json': '{}' });
  const archive = await zipOf([
    ['pakiet/quiz.json', '[1]'],
    ['pakiet/uploads/sub/a.webp', 'dobry'],
    ['uploads/b.webp', 'drugi'],
    ['uploads/b.webp', 'drugi'],
    ['uploads/@@/@@/wyszedl.txt', 'zły'],
    ['uploads//tmp/wyszedl.txt', 'zły'],
    ['uploads/@@|wyszedl.txt', 'zły'],
    ['uploads/C:/wyszedl.txt', 'zły'],
    ['uploads/@hash-index.json', 'zły'],
    ['quizzes/obcy.json', 'zły'],
  ]);
  expect(await importQuiz(archive)).toEqual({ status: 200, body: { success: true, data: [1] } });
  expect(files()).toEqual({
    'uploads/.hash-index.json': '{}',
    'uploads/b.webp': 'drugi',
    'uploads/sub/a.webp': 'dobry',
  });
  expect(existsSync(join(dataDir, '..', 'wyszedl.txt'))).toBe(false);
});

test('z uszkodzonego pakietu nie zostaje nic', async () => {
  const { importQuiz, files } = await computer({ 'a.webp': 'mój', 'sfx/gong.mp3': 'gong' });
  // Własny folder tymczasowy: we wspólnym leżą też pakiety innych testów.
  const temporary = temporaryFolder();
  vi.stubEnv('TMPDIR', temporary);
  const withFiles = (...more: Parameters<typeof zipOf>[0]) =>
    zipOf([['quiz.json', '[]'], ['uploads/a.webp', 'nowy'], ...more]);
  const good = await withFiles(['uploads/b.webp', 'zepsute bajty']);
  const changed = (find: string | Buffer, offset: number, value: number) => {
    const copy = Buffer.from(good);
    copy.writeUInt32LE(value, copy.lastIndexOf(find) + offset);
    return copy;
  };
  const broken = 'Plik nie jest archiwum ZIP albo jest uszkodzony';
  const cases: [archive: Buffer, status: number, error: string][] = [
    [Buffer.from('to nie zip'), 500, broken],
    [good.subarray(0, good.length - 30), 500, broken],
    [changed('zepsute', 0, 0), 500, broken],
    [changed('PK\x01\x02', 24, 0xf0000000), 500, broken],
    [await zipOf([['uploads/b.webp', 'x']]), 400, 'Brak quiz.json w archiwum'],
    [
      await zipOf([['quiz.json', `[${'[],'.repeat(1.2e6)}0]`]]),
      500,
      'Quiz w pakiecie ma ponad 3 MB tekstu. Podziel go na mniejsze quizy.',
    ],
    [
      await zipOf([
        ['quiz.json', '{'],
        ['uploads/b.webp', 'x'],
      ]),
      500,
      'Plik quiz.json w pakiecie jest uszkodzony',
    ],
    [
      await withFiles(['uploads/c', 'x'], ['uploads/c/d', 'x']),
      500,
      'Nie udało się zapisać plików z pakietu (EEXIST)',
    ],
    [
      await withFiles(['uploads/a.webp', 'inny']),
      500,
      'W pakiecie są dwa różne pliki o tej samej nazwie: a.webp',
    ],
    [await withFiles(['uploads/d', '/etc/passwd', 0o120777]), 500, 'W pakiecie jest skrót zamiast pliku: d'],
    [await withFiles(['uploads/sfx', 'x']), 500, 'Nazwa z pakietu jest już zajęta przez coś innego: sfx'],
  ];
  for (const [archive, status, error] of cases) {
    expect(await importQuiz(archive)).toEqual({ status, body: { error } });
    expect(files()).toEqual({ 'uploads/a.webp': 'mój', 'uploads/sfx/gong.mp3': 'gong' });
  }
  expect(readdirSync(temporary)).toEqual([]);
});

test('obrazek z pakietu nie podmienia gospodarzowi jego własnego: quiz dostaje nowy adres, za drugim razem ten sam', async () => {
  const own = { 'a.webp': 'mój', 'b.webp': 'ten sam' };
  const { importQuiz, files } = await computer(own);
  const quiz = [
    { image: '/uploads/a.webp', media: 'http://10.0.0.2:3000/uploads/a.webp?v=1', audio: 'a.webp' },
    { image: '/uploads/b.webp', media: '/uploads/a-2.webp', question: 'a.webp?' },
  ];
  const archive = await zipOf([
    ['quiz.json', JSON.stringify(quiz)],
    ['uploads/a.webp', 'cudzy'],
    ['uploads/b.webp', 'ten sam'],
    ['uploads/a-2.webp', 'trzeci'],
  ]);
  const moved = '/uploads/a-3.webp';
  for (let time = 0; time < 2; time++) {
    expect((await importQuiz(archive)).body).toMatchObject({
      data: [
        { image: moved, media: moved, audio: moved },
        { image: '/uploads/b.webp', media: '/uploads/a-2.webp', question: 'a.webp?' },
      ],
    });
    expect(files()).toEqual({
      'uploads/a.webp': 'mój',
      'uploads/b.webp': 'ten sam',
      'uploads/a-2.webp': 'trzeci',
      'uploads/a-3.webp': 'cudzy',
    });
  }
});

test('nazwy, których Windows nie zapisze, dostają inne, a quiz ich adresy', async () => {
  vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  const { importQuiz, files } = await computer();
  const names = ['Co to?.mp3', 'Co to*.mp3', 'Co to_.mp3', 'Finał: gong'];
  const archive = await zipOf([
    ['quiz.json', JSON.stringify(names.map((name) => `/uploads/${name}`))],
    ...names.map((name) => [`uploads/${name}`, `treść ${name}`] as const),
  ]);
  const stored = ['Co to_-2.mp3', 'Co to_-3.mp3', 'Co to_.mp3', 'Finał_ gong'];
  for (let time = 0; time < 2; time++) {
    expect((await importQuiz(archive)).body).toMatchObject({
      data: stored.map((name) => `/uploads/${name}`),
    });
    expect(files()).toEqual(
      Object.fromEntries(stored.map((name, index) => [`uploads/${name}`, `treść ${names[index]}`])),
    );
  }
});
