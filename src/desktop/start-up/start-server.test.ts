/*
 * Starts small server scripts through `startServer` and watches what the program does with them. A
 * test that needs a server writes its own `main.js` into a temporary program folder, where it may
 * throw, fail to get the port or take part in shutdown. The outcome is read from the log, the
 * boxes, the endings and the process environment; folder and environment are reset after each
 * test.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { testShell, testWindow } from '../../../test/shell.ts';
import { startServer } from './start-server.ts';

let appRoot: string;
/**
 * A copy and not the live object, so variables added during a test are gone after it.
 */
const env = { ...process.env };

beforeEach(() => {
  appRoot = mkdtempSync(join(tmpdir(), 'tramvela-start-'));
});
afterEach(() => {
  rmSync(appRoot, { recursive: true });
  process.env = { ...env };
});

function withServer(script: string, packaged: boolean) {
  mkdirSync(join(appRoot, 'build', 'server'), { recursive: true });
  // Makes Node read `main.js` as an ES module, which the scripts with `export` need.
  writeFileSync(join(appRoot, 'package.json'), '{"type":"module"}');
  writeFileSync(join(appRoot, 'build', 'server', 'main.js'), script);
  return testShell({
    appRoot,
    answer: () => 'Uruchom ponownie',
    program: { packaged, userDataDir: join(appRoot, 'dane') },
  });
}
const windows = { loadingWindow: () => null };

test('serwer rusza w programie, a gdy nie może, to obok, i kończy się razem z programem', async () => {
  // Throws inside the program but not in the separate process, which runs without
  // TRAMVELA_IN_SHELL. The interval keeps that process alive until something ends it.
  const script = `
    const { TRAMVELA_IN_SHELL: inShell, TRAMVELA_DATA_DIR: dataDir, TRAMVELA_NO_BROWSER: quiet } = process.env;
    if (inShell) throw new Error('zepsuty moduł');
    console.log('dane w', dataDir, quiet);
    setInterval(() => {}, 1000);`;
  const { shell, log, emit } = withServer(script, true);
  await startServer(shell, windows);
  expect(log).toContain('⚠️ In-process start nie powiódł się, używam spawn: zepsuty moduł');
  await expect.poll(() => log).toContain(`[SERVER] dane w ${join(appRoot, 'dane')} 1`);

  const pid = Number(log.join().match(/uruchomiony \(PID: (\d+)\)/)?.[1]);
  emit('before-quit', undefined);
  await expect.poll(() => runs(pid)).toBe(false);
});

function runs(pid: number) {
  try {
    // Signal 0 sends nothing and throws if there is no such process.
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}

test('serwer w programie, który nie dostał portu, pyta i kończy program', async () => {
  // Reports the listening error through the global hook and does not call `ready`.
  const script = `export async function startServer(ready) {
      const error = Object.assign(new Error('listen EACCES'), { code: 'EACCES' });
      if (process.env.TRAMVELA_IN_SHELL) globalThis.tramvelaServerListenError(error);
    }`;
  const { shell, boxes, endings } = withServer(script, true);
  const loading = testWindow();
  const started = vi.fn();
  // Not awaited, because this promise must stay pending while the program restarts.
  void startServer(shell, { loadingWindow: () => loading.window }).then(started);
  await expect.poll(() => endings).toEqual(['relaunch', 'exit 1']);
  expect(boxes[0]).toMatchObject({
    title: 'Tramvela Quiz nie mogła się uruchomić',
    message: 'System nie pozwolił otworzyć portu 3000. Sprawdź zaporę / program antywirusowy.',
  });
  expect(loading.calls).toEqual(['destroy']);
  expect(started).not.toHaveBeenCalled();
});

test('serwer w programie zamyka swoje gry, zanim program się skończy', async () => {
  const script = `export const startServer = async (ready) => ready();
    export const stopServer = async () => void (process.env.ZAMKNIETY = 'tak');`;
  const { shell } = withServer(script, true);
  const atQuit: (() => Promise<void>)[] = [];
  // Collects the shutdown work without running it, so the test can see that the server is not
  // stopped early.
  shell.runtime.program.finishAtQuit = (work) => void atQuit.push(work);
  await startServer(shell, windows);
  expect(process.env.ZAMKNIETY).toBeUndefined();
  for (const work of atQuit) await work();
  expect(process.env.ZAMKNIETY).toBe('tak');
});

test('program bez pliku serwera mówi, czego mu brakuje', async () => {
  const { shell } = testShell({ appRoot, program: { packaged: false } });
  await expect(startServer(shell, windows)).rejects.toThrow(join(appRoot, 'build', 'server', 'main.js'));
});
