/*
 * Rebuilds the program and restarts its server when something under src changes. File events that
 * come close together collapse into one restart, 150 ms after the last. A change noticed during a
 * build sets a flag, and the build runs again once the current one exits.
 */
import { spawn } from 'node:child_process';
import { watch } from 'node:fs';
import { join } from 'node:path';
import { install, requireNode, root } from './build.js';

requireNode();
if (!(await install())) process.exit(1);

let server;
let soon;
let building = false;
let changed = false;
let serverChanged = true;

/** Strony serwer czyta z dysku za każdym razem, więc zmiana wyglądu nie przerywa gry: wystarczy odświeżyć. */
const isOnlyPage = (file) => /(^|[\\/])web[\\/]/.test(file ?? '');

const run = (script) =>
  spawn(process.execPath, [join(root, script)], { cwd: root, stdio: 'inherit', env: process.env });

function restart() {
  if (building) {
    changed = true;
    return;
  }
  building = true;
  changed = false;
  run('tools/build.js').on('exit', (code) => {
    building = false;
    if (changed) return restart();
    // Po nieudanej budowie zostaje poprzedni serwer.
    if (code || !serverChanged) return;
    serverChanged = false;
    const start = () => {
      server = run('build/server/main.js');
    };
    if (server && server.exitCode === null && server.signalCode === null) server.once('exit', start).kill();
    else start();
    // Comes after the first spawn, so later servers inherit the variable while the first starts
    // without it, unless it was already set outside.
    process.env.TRAMVELA_NO_BROWSER ||= '1';
  });
}

watch(join(root, 'src'), { recursive: true }, (_event, file) => {
  if (!isOnlyPage(file)) serverChanged = true;
  clearTimeout(soon);
  soon = setTimeout(restart, 150);
});
restart();
