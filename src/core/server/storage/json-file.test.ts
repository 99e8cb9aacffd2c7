import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { rename } from 'node:fs/promises';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '../../../../test/folder.ts';
import { readJson, writeJson, writeJsonSync } from './json-file.ts';

vi.mock('node:fs/promises', async (original) => {
  const real = await original<typeof import('node:fs/promises')>();
  return { ...real, rename: vi.fn(real.rename) };
});

let folder: string;
beforeEach(() => {
  folder = temporaryFolder();
  vi.spyOn(console, 'warn').mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
});

test('zabity w trakcie zapisu program zostawia cały plik', async () => {
  const file = join(folder, 'stan.json');
  const source = join(import.meta.dirname, 'json-file.ts');
  const script = `
    import { runnerImport } from 'vite';
    const { writeJsonSync } = (await runnerImport(${JSON.stringify(source)})).module;
    for (let i = 0; ; i++) {
      writeJsonSync(${JSON.stringify(file)}, { i, wypelniacz: 'ą'.repeat(300_000) });
      if (i === 1) process.stdout.write('pisze');
    }`;
  for (let round = 0; round < 4; round++) {
    const writer = spawn(process.execPath, ['--input-type=module', '-e', script]);
    await once(writer.stdout, 'data');
    await new Promise((done) => setTimeout(done, 7 * round));
    writer.kill('SIGKILL');
    await once(writer, 'exit');
    expect(JSON.parse(readFileSync(file, 'utf8')).wypelniacz).toHaveLength(300_000);
  }
});

test('wiele zapisów naraz: na dysku zostaje ostatni, bez plików roboczych', async () => {
  const file = join(folder, 'stan.json');
  await Promise.all(Array.from({ length: 20 }, (_, i) => writeJson(file, { i })));
  expect(readJson(file)).toEqual({ i: 19 });
  expect(readdirSync(folder)).toEqual(['stan.json']);
});

test('log o uszkodzonym pliku nie cytuje jego treści', () => {
  const file = join(folder, 'wifi.json');
  writeFileSync(file, '{"password": tajne}');
  readJson(file);
  expect(vi.mocked(console.warn).mock.calls.join()).toMatch(/^(?!.*tajne).*Uszkodzony plik/s);
});

test('uszkodzony plik zostaje odłożony, zanim powstanie nowy', () => {
  const file = join(folder, 'stan.json');
  writeFileSync(file, '{"zaczęte": ');
  expect(readJson(file)).toBeUndefined();
  writeJsonSync(file, { nowe: true }, { ownerOnly: true });
  const [aside] = readdirSync(folder).filter((name) => name !== 'stan.json');
  expect(readFileSync(join(folder, aside ?? ''), 'utf8')).toBe('{"zaczęte": ');
  expect(statSync(file).mode & 0o777).toBe(0o600);
});

test('zapis czeka, aż skaner wirusów odda plik', async () => {
  const file = join(folder, 'stan.json');
  const busy = () => Promise.reject(Object.assign(new Error('operation not permitted'), { code: 'EPERM' }));
  vi.mocked(rename).mockImplementationOnce(busy).mockImplementationOnce(busy);
  await writeJson(file, { zapisane: true });
  expect(readJson(file)).toEqual({ zapisane: true });
});

test('błąd zapisu mówi po polsku i bez ścieżki, a kod zostaje dla programu', async () => {
  writeFileSync(join(folder, 'plik'), '');
  const error = await writeJson(join(folder, 'plik', 'stan.json'), {}).catch((reason) => reason);
  expect(error).toMatchObject({ code: 'EEXIST', message: 'Błąd dysku (EEXIST)' });
});
