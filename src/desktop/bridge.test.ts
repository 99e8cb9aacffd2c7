/*
 * Tests the desktop bridge over real HTTP and the choice of the screen to share. Before each test
 * a bridge starts on a free port with a stubbed shell and stubbed windows, and `ask` calls it
 * through the same client function the game server side exports. The stubs read the shared
 * variables when they are called, so a test can change `chosen` halfway through and see the next
 * answer change. The last table needs no requests and calls pickDesktopShareSource directly.
 */
import { once } from 'node:events';
import type { Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { testShell, testWindow } from '../../test/shell.ts';
import { type CallDesktop, createDesktopBridge } from '../core/server/program/desktop-bridge.ts';
import { startDesktopBridge } from './bridge.ts';
import { pickDesktopShareSource } from './desktop-share.ts';
import type { ChooseOptions, Display } from './runtime/runtime.ts';
import type { AllWindows } from './windows/windows.ts';

const laptop: Display = display('laptop', 0, true);
const projector: Display = display('rzutnik', 1920, false);
/**
 * One shared object, so the dialog test can compare by identity that every dialog got this window
 * as its parent.
 */
const host = testWindow().window;

function display(id: string, x: number, primary: boolean): Display {
  const bounds = { x, y: 0, width: 1920, height: 1080 };
  return { id, bounds, workArea: bounds, primary };
}

let bridge: Server;
let ask: CallDesktop;
let address: string;
let chosen: string[];
let dialogs: ChooseOptions[];
let tvOn: boolean;

/**
 * Reads tvOn on each call, so a status asked for after a switch shows the new state.
 */
const screenStatus = () => ({ ok: true, deskhost: true, enabled: tvOn, hiddenHost: !tvOn, open: true });
const windows = {
  host: { hostWindowForDialogs: () => host },
  screen: {
    getScreenToggleStatus: screenStatus,
    setScreenEnabled(enabled: boolean) {
      tvOn = enabled;
      return screenStatus();
    },
  },
  config: { loadWindowsConfig: () => ({ screenDisplayIndex: 1, autoMoveScreenOnDisplayAdded: true }) },
  projector: {
    // Throws on purpose, to show that an error inside an action comes back to the caller as `{
    // error }` with its message.
    moveScreenToProjector() {
      throw new Error('rzutnik zniknął');
    },
  },
} as unknown as AllWindows;

beforeEach(async () => {
  chosen = [];
  dialogs = [];
  tvOn = true;
  const choose = async (options: ChooseOptions) => {
    dialogs.push(options);
    return chosen;
  };
  const { shell } = testShell({
    system: { chooseFile: choose, chooseFolder: choose, displays: () => [laptop, projector] },
  });
  // Port 0 lets the system pick a free one, so the real number can be read only after the
  // listening event.
  bridge = startDesktopBridge(shell, windows, 0);
  await once(bridge, 'listening');
  const { port } = bridge.address() as AddressInfo;
  ask = createDesktopBridge({ host: '127.0.0.1', port });
  address = `http://127.0.0.1:${port}`;
});
afterEach(() => {
  // close() alone waits for open connections to end, and a kept-alive one could hold the port
  // after the test.
  bridge.closeAllConnections();
  bridge.close();
});

test('serwer gry pyta o pliki, ekrany i telewizor', async () => {
  expect(await ask('/open-file')).toEqual({ filePath: null });
  chosen = ['/muzyka/Sto lat.mp3'];
  expect(await ask('/open-file')).toEqual({ filePath: '/muzyka/Sto lat.mp3' });
  // Both choosers share one stub, so a file path comes back here too; only the key in the answer
  // differs.
  expect(await ask('/open-directory')).toEqual({ dirPath: '/muzyka/Sto lat.mp3' });
  expect(dialogs.every(({ window }) => window === host)).toBe(true);
  expect(await ask('/display-info')).toEqual({
    displays: [
      { index: 0, width: 1920, height: 1080, primary: true },
      { index: 1, width: 1920, height: 1080, primary: false },
    ],
    screenDisplayIndex: 1,
    autoMoveScreenOnDisplayAdded: true,
  });
  expect(await ask('/move-screen-to-projector')).toEqual({ error: 'rzutnik zniknął' });
});

// Only 1 and true switch the TV on. Any other value, or none, switches it off.
test.each([
  ['/screen-set?enabled=1', true],
  ['/screen-set?enabled=true', true],
  ['/screen-set?enabled=yes', false],
  ['/screen-set', false],
])('%s: telewizor włączony %s', async (path, enabled) => {
  expect(await ask(path)).toMatchObject({ deskhost: true, enabled, hiddenHost: !enabled });
  expect(await ask('/screen-status?x')).toMatchObject({ enabled });
});

// Each refusal must have an empty body and leave the TV on. The foreign page's /screen-set has no
// `enabled`, so it would have turned the TV off had it got through. The /open-file row shows that
// a query is not accepted on that path.
test.each([
  ['inna metoda', '/screen-status', { method: 'GET' }, 405],
  ['nieznana ścieżka', '/open-file?x', { method: 'POST' }, 404],
  [
    'obca strona w przeglądarce',
    '/screen-set',
    { method: 'POST', headers: { Origin: 'http://zla.strona' } },
    403,
  ],
])('%s', async (_what, path, options, status) => {
  const reply = await fetch(address + path, options);
  expect([reply.status, await reply.text()]).toEqual([status, '']);
  expect(tvOn).toBe(true);
});

// Sources are listed by display id. The first one on another display than the TV wins; with no TV
// window, one screen or blank ids, the first source is taken, and an empty list gives no source.
test.each([
  ['TV na rzutniku', projector, ['laptop', 'rzutnik'], 'laptop'],
  ['TV na laptopie', laptop, ['laptop', 'rzutnik'], 'rzutnik'],
  ['jeden ekran', laptop, ['laptop'], 'laptop'],
  ['system nie mówi, czyj to obraz', projector, ['', ''], ''],
  ['bez okna TV', null, ['laptop', 'rzutnik'], 'laptop'],
  ['brak obrazu', laptop, [], undefined],
])('ekran komputera na TV, %s', async (_what, tvDisplay, sources, expected) => {
  const { shell } = testShell({
    system: {
      screenSources: async () => sources.map((displayId) => ({ id: displayId, name: 'Ekran', displayId })),
      displayMatching: () => tvDisplay,
    },
  });
  // Without a TV display the `&&` makes current() return null, which stands for a closed TV
  // window.
  const source = await pickDesktopShareSource(shell, {
    host: { focusPrimaryHostWindow: () => true },
    screen: { current: () => tvDisplay && { getBounds: async () => tvDisplay.bounds } },
  } as unknown as AllWindows);
  expect(source?.displayId).toBe(expected);
});
