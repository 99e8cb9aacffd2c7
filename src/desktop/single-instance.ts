/*
 * Keeps one copy of the program running and lets that copy deal with later starts. A second start
 * hands over its version and executable path; the first copy brings its window forward and, if the
 * other is newer, asks whether to switch to it. One flag shared by all these events keeps a single
 * question open at a time.
 */
import { existsSync } from 'node:fs';
import { cmpVer } from './common/versions.ts';
import type { InstanceData } from './runtime/runtime.ts';
import type { Shell } from './shell.ts';
import type { HostWindows } from './windows/host-windows.ts';

type HostWindow = Pick<HostWindows, 'hostWindowForDialogs'>;

/** Fałsz: program już działa i sam wyszedł na wierzch; ta kopia ma się zakończyć. */
export async function takeSingleInstance(shell: Shell, windows: HostWindow): Promise<boolean> {
  const { program } = shell.runtime;
  const onSecondStart = answerSecondStart(shell, windows);
  // Registered before the lock is requested, so a second start that comes right after it finds a
  // listener.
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
    // With 1.8.7 running, 1.8.6 and 1.8.7 stop here, while 1.9.0 goes on.
    if (!version || cmpVer(version, program.version) <= 0 || switchDialogOpen) return;
    // Switching to a deleted file would leave no copy running.
    if (!executable || executable === program.executable || !existsSync(executable)) return;

    // No await lies between the check above and this line, so two quick starts cannot both open a
    // box.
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
      // Cleared after an error too, or no later start could ask again.
      switchDialogOpen = false;
    }
  };
}
