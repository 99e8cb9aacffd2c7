/*
 * Compares the version written in the program's Info.plist on disk with the running one and offers
 * a restart when they differ. A timer and icon clicks lead to the same check, which shares the
 * last version asked about and a flag for an open dialog.
 */
import type { Shell } from '../shell.ts';
import type { HostWindows } from '../windows/host-windows.ts';
import { readInfoPlist } from './info-plist.ts';

const CHECK_EVERY_MS = 5 * 60_000;
const CLICKS_APART_MS = 15_000;

/**
 * Instalacja na macOS podmienia program na dysku, a kliknięcie ikony wybudza tylko ten, który działa:
 * sam musi zauważyć, że jest już stary.
 */
export function watchDiskVersion(
  { runtime, logToFile }: Shell,
  windows: Pick<HostWindows, 'hostWindowForDialogs'>,
): void {
  const { program, system } = runtime;
  if (process.platform !== 'darwin' || !program.packaged) return;
  let askedDiskVersion = '';
  let diskDialogOpen = false;
  let lastDiskCheck = 0;

  async function checkDiskVersion(fromIconClick: boolean) {
    const version = readInfoPlist(program.executable, 'CFBundleShortVersionString');
    // An empty version means the plist could not be read or has no such entry, so nothing is
    // asked.
    if (diskDialogOpen || !version || version === program.version) return;
    // With 1.8.6 running and 1.8.7 on disk, the timer asks once; after "Później" only a click asks
    // again, until the disk version changes.
    if (version === askedDiskVersion && !fromIconClick) return;
    askedDiskVersion = version;
    // Set before the await, so a timer tick or click during the dialog does not open a second one.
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
    // Skipped clicks do not move the time, so steady clicking still gets a check every 15 seconds.
    if (Date.now() - lastDiskCheck < CLICKS_APART_MS) return;
    lastDiskCheck = Date.now();
    void checkDiskVersion(true);
  });
  setInterval(() => void checkDiskVersion(false), CHECK_EVERY_MS).unref();
}
