import { fork } from 'node:child_process';
import { constants } from 'node:os';
import { join } from 'node:path';
import { build, forgetLibraries, hasPreviousVersion, install, requireNode, root } from './build.js';
import { THRIFTY_MEMORY } from './memory.js';

requireNode();
if (await install()) {
  if (!(await build())) {
    forgetLibraries();
    console.error('   Uruchom program jeszcze raz, z internetem: biblioteki pobiorą się od nowa.');
    process.exit(1);
  }
} else if (hasPreviousVersion()) console.log('▶️ Na razie rusza poprzednia wersja programu.');
else process.exit(1);

if (process.platform === 'linux') {
  const program = fork(join(root, 'tools', 'program.js'), process.argv.slice(2), {
    env: { ...THRIFTY_MEMORY, ...process.env },
  });
  // Ctrl+C dochodzi do programu także prosto z terminala, a powtórzone przerwałoby zapisywanie.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => program.kill('SIGTERM'));
  program.on('exit', (code, signal) => process.exit(code ?? 128 + constants.signals[signal]));
} else {
  await import('./program.js');
}
