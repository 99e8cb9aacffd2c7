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

// Terminal, w którym ktoś zaznacza tekst, zatrzymuje każdy zapis do siebie. Czeka wtedy tylko ten proces:
// program przysyła mu swój wydruk i gra dalej.
const program = fork(join(root, 'tools', 'program.js'), process.argv.slice(2), {
  env: { ...THRIFTY_MEMORY, ...process.env },
});
program.on('message', ([name, text]) => process[name].write(text));
// Zamknięty terminal nie kończy programu.
for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {});

// Ctrl+C dochodzi do programu także prosto z terminala, a powtórzone przerwałoby zapisywanie.
// W Windows zamknięcie okna też, a `kill` zabiłby go tam bez zapisywania.
const passOn = process.platform === 'win32' ? () => {} : () => program.kill('SIGTERM');
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, passOn);
program.on('close', (code, signal) => {
  process.exitCode = code ?? 128 + constants.signals[signal];
});
