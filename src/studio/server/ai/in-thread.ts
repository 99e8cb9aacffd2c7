import { Worker } from 'node:worker_threads';

const LONGEST_MS = 60_000;
const MOST_MEMORY_MB = 1024;

type Named = (...args: never[]) => unknown;

/**
 * Długi dokument czyta się sekundami, a obok trwa gra. Wątek dostaje funkcje jako tekst, żeby ruszyły
 * i ze źródeł, i z gotowego programu; `work` może więc sięgać tylko do `helpers`.
 */
export function inThread<Args extends unknown[]>(
  work: (...args: Args) => string | Promise<string>,
  args: Args,
  helpers: readonly Named[] = [],
): Promise<string> {
  const code = `${helpers.join('\n')}
    const { parentPort, workerData } = process.getBuiltinModule('node:worker_threads');
    Promise.resolve((${work})(...workerData)).then((text) => parentPort.postMessage(text));`;
  const thread = new Worker(code, {
    eval: true,
    workerData: args,
    resourceLimits: { maxOldGenerationSizeMb: MOST_MEMORY_MB },
  });
  const late = setTimeout(() => thread.terminate(), LONGEST_MS);
  return new Promise<string>((done, failed) => {
    thread.once('message', done).on('error', failed);
    thread.once('exit', () => failed(new Error('Nie udało się odczytać pliku.')));
  }).finally(() => {
    clearTimeout(late);
    void thread.terminate();
  });
}
