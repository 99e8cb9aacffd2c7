/*
 * Runs the client launcher in a real, separate Node process and kills that process, to check that
 * the tunnel client dies with it. The launcher is built to plain JavaScript first, next to a shell
 * script that stands in for the client.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { chmodSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { build } from 'vite';
import { expect, test, vi } from 'vitest';
import { temporaryFolder } from '../../../../test/folder.ts';
import { PATIENCE } from '../../../../test/patience.ts';

const isAlive = (pid: number) => {
  try {
    // Signal 0 delivers nothing; it throws when the process does not exist.
    return process.kill(pid, 0);
  } catch {
    return false;
  }
};

test('zabity serwer nie zostawia tunelu otwartego na ten komputer', async () => {
  const folder = temporaryFolder();
  const program = join(folder, 'cloudflared');
  // exec keeps the process number, so the number printed by echo stays that of the running sleep.
  writeFileSync(program, '#!/bin/sh\necho $$\nexec sleep 50\n');
  chmodSync(program, 0o755);
  await build({
    configFile: false,
    logLevel: 'silent',
    build: { ssr: join(import.meta.dirname, 'tunnel-client.ts'), outDir: folder, emptyOutDir: false },
  });
  const script = `
    import { runCf } from '${folder}/tunnel-client.js';
    runCf({
      program: '${program}', protocol: 'auto', port: 1, limitMs: 30000, log: console.log,
      closing: new AbortController().signal,
    });`;
  const server = spawn(process.execPath, ['--input-type=module', '-e', script], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const pid = Number(String(await once(server.stdout, 'data')));
  expect(isAlive(pid)).toBe(true);
  // SIGKILL cannot be caught, so no cleanup in the server can run.
  server.kill('SIGKILL');
  await vi.waitFor(() => expect(isAlive(pid)).toBe(false), PATIENCE);
});
