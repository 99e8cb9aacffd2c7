import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { THRIFTY_MEMORY } from '../memory.js';

const BENCH = "import('vite').then((vite) => vite.runnerImport('./tools/bench.ts'))";

/** Serwery i telefony to ten sam `bench.ts`, uruchomiony z nazwą roli. */
export function start(role: string, options: object, nodeOptions: readonly string[] = []): ChildProcess {
  const child = spawn(process.execPath, [...nodeOptions, '--expose-gc', '-e', BENCH, role], {
    stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
    env: { ...THRIFTY_MEMORY, ...process.env },
  });
  child.send(options);
  return child;
}

/** Na zwykłym loopbacku jądro chowa megabajty na każde łącze, a w Wi-Fi ich nie ma. */
const THIN_NETWORK =
  'ip link set lo mtu 1500 up && sysctl -qw net.ipv4.tcp_rmem="4096 8192 16384" && exec "$@"';

/** Powtarza cały pomiar we własnej sieci, o ile system na to pozwala; `true`, gdy już się odbył. */
export function inThinNetwork(): boolean {
  const own = ['--map-root-user', '--net'];
  if (process.env.TRAMVELA_THIN_NETWORK || spawnSync('unshare', [...own, 'true']).status !== 0) return false;
  const bench = [process.execPath, '-e', BENCH, ...process.argv.slice(1)];
  const { status } = spawnSync('unshare', [...own, 'sh', '-c', THIN_NETWORK, 'sh', ...bench], {
    stdio: 'inherit',
    env: { ...process.env, TRAMVELA_THIN_NETWORK: '1' },
  });
  process.exitCode = status ?? 1;
  return true;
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
