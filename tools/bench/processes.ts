import { type ChildProcess, spawn } from 'node:child_process';
import { THRIFTY_MEMORY } from '../memory.js';

const BENCH = "import('vite').then((vite) => vite.runnerImport('./tools/bench.ts'))";

/** Serwery i telefony to ten sam `bench.ts`, uruchomiony z nazwą roli. */
export function start(role: string, options: object): ChildProcess {
  const child = spawn(process.execPath, ['--expose-gc', '-e', BENCH, role], {
    stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
    env: { ...THRIFTY_MEMORY, ...process.env },
  });
  child.send(options);
  return child;
}

export function heard<T>(child: ChildProcess): Promise<T> {
  return new Promise((done, failed) => {
    const ended = () => failed(new Error(`Proces skończył się za wcześnie: ${child.spawnargs.at(-1)}`));
    child.once('exit', ended);
    child.once('message', (message) => {
      child.off('exit', ended);
      done(message as T);
    });
  });
}

export const median = (values: readonly number[]): number =>
  [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN;
