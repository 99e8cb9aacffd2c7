import { fork } from 'node:child_process';
import { constants } from 'node:os';
import { join } from 'node:path';
import { build, forgetLibraries, hasPreviousVersion, install, requireNode, root } from './build.js';
import { THRIFTY_MEMORY } from './memory.js';

requireNode();
const installed = await install();
if (!installed || !(await build())) {
  if (hasPreviousVersion()) console.log('▶️ Na razie rusza poprzednia wersja programu.');
  else {
    if (installed) {
      forgetLibraries();
      console.error('   Uruchom program jeszcze raz, z internetem: biblioteki pobiorą się od nowa.');
    }
    process.exit(1);
  }
}

// Terminal, w którym ktoś zaznacza tekst, zatrzymuje każdy zapis do siebie. Czeka wtedy tylko ten proces,
// bo program pisze do potoków: tymi spoza trzech pierwszych Node nigdy nie czeka, także w Windows.
const program = fork(join(root, 'tools', 'program.js'), process.argv.slice(2), {
  env: { ...THRIFTY_MEMORY, ...process.env },
  stdio: ['inherit', 'inherit', 'inherit', 'ipc', 'overlapped', 'overlapped'],
});
for (const [from, to] of [
  [program.stdio[4], process.stdout],
  [program.stdio[5], process.stderr],
]) {
  // Zamknięty terminal nie kończy programu.
  to.on('error', () => {});
  from.on('data', (text) => to.write(text));
}

// Ctrl+C dochodzi do programu także prosto z terminala, a powtórzone przerwałoby zapisywanie.
// W Windows zamknięcie okna też, a `kill` zabiłby go tam bez zapisywania.
const passOn = process.platform === 'win32' ? () => {} : () => program.kill('SIGTERM');
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, passOn);
program.on('close', (code, signal) => {
  process.exitCode = code ?? 128 + constants.signals[signal];
});
