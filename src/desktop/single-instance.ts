import { existsSync } from 'node:fs';
import { cmpVer } from './common/versions.ts';
import { readInfoPlist } from './info-plist.ts';
import type { InstanceData } from './runtime/runtime.ts';
import type { Shell, ShellWindows } from './shell.ts';

type HostWindow = Pick<ShellWindows, 'hostWindowForDialogs'>;

/** Fałsz: program już działa i sam wyszedł na wierzch; ta kopia ma się zakończyć. */
export async function takeSingleInstance(shell: Shell, windows: HostWindow): Promise<boolean> {
  const { program } = shell.runtime;
  const onSecondStart = answerSecondStart(shell, windows);
  program.on('second-instance', ({ data, commandLine }) => void onSecondStart(data, commandLine));
  return program.lockSingleInstance({ version: program.version, execPath: program.executable });
}

function answerSecondStart({ runtime, logToFile }: Shell, windows: HostWindow) {
  const { program, system } = runtime;
  let switchDialogOpen = false;

  return async ({ version, execPath }: Partial<InstanceData>, commandLine: string[]) => {
    const executable = execPath || commandLine[0] || '';
    logToFile(`📱 Druga instancja próbuje się uruchomić (wersja ${version || '?'}, ${executable})`);
    const window = windows.hostWindowForDialogs();
    window?.restore();
    window?.focus();
    if (!version || cmpVer(version, program.version) <= 0 || switchDialogOpen) return;
    if (!executable || executable === program.executable || !existsSync(executable)) return;

    switchDialogOpen = true;
    try {
      const chosen = await system.messageBox({
        kind: 'question',
        title: 'Tramvela Quiz – nowa wersja',
        message: `Uruchomiłeś nowszą wersję ${version}, a w tle działa jeszcze ${program.version}.`,
        detail:
          'Przełączyć na nową? Obecna się zamknie, a nowa otworzy sama. Jeśli trwa duvadoa, możesz zostać przy obecnej i przełączyć później.',
        buttons: [`Przełącz na ${version}`, `Zostań przy ${program.version}`],
        defaultButton: 0,
        cancelButton: 1,
        window,
      });
      if (chosen === 0) {
        logToFile(`🔄 Przełączam na nowszą wersję: ${executable}`);
        program.relaunchAfterExit({ executable, args: [] });
        program.exit(0);
      }
    } catch (error) {
      logToFile(`⚠️ Przełączanie wersji: ${(error as Error).message}`);
    } finally {
      switchDialogOpen = false;
    }
  };
}

const CHECK_EVERY_MS = 5 * 60_000;
const CLICKS_APART_MS = 15_000;

/**
 * Instalacja na macOS podmienia program na dysku, a kliknięcie ikony wybudza tylko ten, który działa:
 * sam musi zauważyć, że jest już stary.
 */
export function watchDiskVersion({ runtime, logToFile }: Shell, windows: HostWindow): void {
  const { program, system } = runtime;
  if (process.platform !== 'darwin' || !program.packaged) return;
  let askedDiskVersion = '';
  let diskDialogOpen = false;
  let lastDiskCheck = 0;

  async function checkDiskVersion(fromIconClick: boolean) {
    const version = readInfoPlist(program.executable, 'CFBundleShortVersionString');
    if (diskDialogOpen || !version || version === program.version) return;
    if (version === askedDiskVersion && !fromIconClick) return;
    askedDiskVersion = version;
    diskDialogOpen = true;
    logToFile(`🔄 Na dysku jest inna wersja programu: ${version} (działa ${program.version})`);
    const chosen = await system
      .messageBox({
        kind: 'question',
        title: 'Tramvela Quiz – zainstalowano nową wersję',
        message: `Zainstalowana jest wersja ${version}, a działa jeszcze ${program.version}.`,
        detail:
          'Uruchomić ponownie, żeby włączyć nową? Jeśli trwa duvadoa, możesz to zrobić później – zapytamy przy następnym kliknięciu ikony.',
        buttons: ['Uruchom ponownie', 'Później'],
        defaultButton: 0,
        cancelButton: 1,
        window: windows.hostWindowForDialogs(),
      })
      .catch(() => 1);
    diskDialogOpen = false;
    if (chosen !== 0) return;
    program.relaunchAfterExit();
    program.exit(0);
  }

  program.on('activated', () => {
    if (Date.now() - lastDiskCheck < CLICKS_APART_MS) return;
    lastDiskCheck = Date.now();
    void checkDiskVersion(true);
  });
  setInterval(() => void checkDiskVersion(false), CHECK_EVERY_MS).unref();
}
