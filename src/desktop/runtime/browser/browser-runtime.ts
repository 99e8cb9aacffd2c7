import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { DESKTOP_TOKEN } from '../../../core/common/desktop-token.ts';
import { deferred } from '../deferred.ts';
import type { MessageBox, Runtime, RuntimeSetup, ScreenSource } from '../runtime.ts';
import { chooseFolder, openAddress, screenCapturePermission, showFile } from './computer.ts';
import { createDisplays } from './displays.ts';
import { chooseFile } from './file-picker.ts';
import { createKeepAwake } from './keep-awake.ts';
import { showMessageBox } from './message-box.ts';
import { createProgram } from './program.ts';
import { createWindows } from './windows.ts';

/** Okna programu to okna przeglądarki, którą ten komputer już ma, z jej własnym, osobnym profilem. */
export function createBrowserRuntime(command: string, setup: RuntimeSetup): Runtime {
  const warn = (error: Error) => setup.log(`⚠️ ${error.message}`);
  const displays = createDisplays();
  const missing = deferred<void>();
  let chooseSource: (() => Promise<ScreenSource | null>) | null = null;

  const browser = createWindows({
    command,
    profileDir: join(setup.userDataDir, 'okna'),
    windowSide: readFileSync(join(setup.pageScriptsDir, 'window-side.js'), 'utf8'),
    userAgentToken: `${DESKTOP_TOKEN}/${setup.version}`,
    ownOrigin: setup.ownOrigin,
    openOutside: (address) => void openAddress(address).catch(warn),
    log: setup.log,
    allClosed: () => program.emit('all-windows-closed', undefined),
    mayCapture: async () => !chooseSource || Boolean(await chooseSource()),
    crashed: () => program.emit('helper-gone', { type: 'Browser', reason: 'crashed' }),
    cannotStart(error) {
      setup.log(`❌ ${error.message}. Program zostaje bez okien.`);
      missing.resolve();
    },
    useHelperPage: displays.watch,
    helperPageFailed(error) {
      setup.log(`⚠️ Strona pomocnicza: ${error.message}`);
      displays.failed(
        new Error(`Przeglądarka ${browser.version()} nie podaje listy ekranów. Zaktualizuj ją.`),
      );
    },
  });
  const { windows, calls } = browser;

  const program = createProgram({
    ...setup,
    runtimeVersion: `${DESKTOP_TOKEN} ${setup.version}`,
    closeWindows: browser.close,
    killWindows() {
      browser.kill();
      displays.stop();
    },
  });

  /** Pytania, którego nie ma gdzie pokazać, gospodarz nie potwierdzi. */
  async function tellInLog({ message, detail = '', buttons = ['OK'], cancelButton }: MessageBox) {
    await missing.promise;
    setup.log(`${message}\n${detail}`);
    return cancelButton ?? buttons.length - 1;
  }

  return {
    program,
    windows,
    pages: {
      addScript: (script) => calls.addScript(`(() => { ${script} })()`),
      answer: (name, reply) => calls.answer(name, ({ window }, ...values) => reply(window, ...values)),
      onDisplayCapture(choose) {
        chooseSource = choose;
      },
      clearWorkersAndCaches: () => browser.clearStorage('service_workers,cache_storage'),
    },
    system: {
      ...displays.events,
      windowsMissing: missing.promise,
      displaysKnown: displays.known,
      displays: displays.all,
      displayMatching: displays.matching,
      // Bez pytania przeglądarka daje obraz tylko pierwszego ekranu, więc innych nie ma do wyboru.
      screenSources: async () =>
        displays
          .all()
          .slice(0, 1)
          .map(({ id }) => ({ id: 'screen:0', name: 'Ekran 1', displayId: id })),
      messageBox: (box) => Promise.race([showMessageBox(windows, box, displays), tellInLog(box)]),
      chooseFile: (options) => chooseFile(windows, browser.sessionOf, options),
      chooseFolder,
      openAddress,
      showFile: (path) => void showFile(path).catch(warn),
      keepDisplayAwake: createKeepAwake(windows),
      screenCapturePermission,
    },
  };
}
