import { existsSync, readFileSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { next, startTestServer } from '../../../../test/server.ts';
import { NO_FILE, type SaveBasis } from '../../../core/common/file-marks.ts';
import '../common/events.ts';

vi.mock('node:fs/promises', async (real) => {
  const files = await real<typeof import('node:fs/promises')>();
  return { ...files, open: vi.fn(files.open) };
});
const binned = vi.hoisted((): string[] => []);
vi.mock('trash', async () => {
  const { rmSync } = await import('node:fs');
  const bin = (path: string) => {
    binned.push(JSON.parse(readFileSync(path, 'utf8')).author);
    rmSync(path);
  };
  return { default: async (paths: string[]) => paths.forEach(bin) };
});

test('quiz zastąpiony innym idzie do Kosza, a zwykły zapis niczego tam nie wkłada', async () => {
  const server = await startTestServer();
  onTestFinished(() => server.close());
  const host = await server.host();
  const save = (author: string, basis?: SaveBasis) => {
    host.emit('party_editor_save_file', {
      filename: 'quiz',
      basis,
      content: { author, questions: [] },
    });
    return next(host, 'party_editor_save_status');
  };
  const first = await save('Ola', { mark: NO_FILE });
  await save('Ola, poprawiony', first.stored);
  await save('Jan');
  expect(binned).toEqual(['Ola, poprawiony']);

  vi.mocked(open).mockRejectedValueOnce(Object.assign(new Error('no space left'), { code: 'ENOSPC' }));
  const refused = await save('Ewa');
  expect(refused).toEqual({ success: false, message: expect.stringMatching(/Brak miejsca na dysku\. Usuń/) });
  const stored = readFileSync(join(server.dataDir, 'party-quizzes', 'quiz.json'), 'utf8');
  expect([JSON.parse(stored).author, binned.length]).toEqual(['Jan', 1]);
});

test('nowa nazwa zabiera stary plik tylko wtedy, gdy leży w nim to, co strona otworzyła', async () => {
  const server = await startTestServer();
  onTestFinished(() => server.close());
  const host = await server.host();
  const save = async (filename: string, previousFilename: string, author: string, mark?: string) => {
    host.emit('party_editor_save_file', {
      filename,
      previousFilename,
      basis: mark === undefined ? undefined : { mark },
      content: { author, questions: [] },
    });
    return (await next(host, 'party_editor_save_status')).stored?.mark;
  };
  const isThere = (name: string) => existsSync(join(server.dataDir, 'party-quizzes', `${name}.json`));
  const opened = await save('stary', '', 'Ola', NO_FILE);
  await save('stary', 'stary', 'Jan');
  const renamed = await save('nowy', 'stary', 'Ola', opened);
  expect([isThere('stary'), isThere('nowy')]).toEqual([true, true]);
  await save('nowszy', 'nowy', 'Ola', renamed);
  expect([isThere('nowy'), isThere('nowszy')]).toEqual([false, true]);
});
