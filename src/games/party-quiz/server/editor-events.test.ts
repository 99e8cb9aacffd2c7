import { readFileSync } from 'node:fs';
import { expect, onTestFinished, test, vi } from 'vitest';
import { next, startTestServer } from '../../../../test/server.ts';
import '../common/events.ts';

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
  const save = (author: string, previousFilename?: string) => {
    host.emit('party_editor_save_file', {
      filename: 'quiz',
      previousFilename,
      content: { author, questions: [] },
    });
    return next(host, 'party_editor_save_status');
  };
  await save('Ola');
  await save('Ola, poprawiony', 'quiz.json');
  await save('Jan');
  expect(binned).toEqual(['Ola, poprawiony']);
});
