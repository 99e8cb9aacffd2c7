/*
 * Finds a newer release on the site, downloads its installer and shows the file to the host, who
 * runs it by hand. The functions are published on `globalThis` and work in order: a check fills
 * `pending`, a download takes it over as `started`, and the outcome lands in
 * `tramvelaUpdateStatus`, where the showing step looks for the file. An unpackaged program gets
 * only the idle status and the opening of site pages.
 */
import { existsSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { basename, dirname, join, sep } from 'node:path';
import type { UpdateCheckResult } from '../../core/common/updates.ts';
import { accountSite } from '../../core/server/program/account-site.ts';
import { withEnvFile } from '../../core/server/program/env-file.ts';
import type { UpdateDownloadStatus } from '../../core/server/program/updates.ts';
import { ownFolder } from '../../core/server/storage/places.ts';
import { versionGreater } from '../common/versions.ts';
import type { Program, System } from '../runtime/runtime.ts';
import {
  assetForPlatform,
  fetchFeed,
  installerAssetName,
  type Machine,
  type PendingRelease,
  readVersion,
} from './feed.ts';
import { downloadInstaller, WrongSum } from './installer.ts';

export interface SiteUpdaterNeeds {
  app: Pick<Program, 'version' | 'packaged' | 'executable' | 'downloadsDir'>;
  logToFile?(message: string): void;
  shell: Pick<System, 'openAddress' | 'showFile'>;
}

const NEWEST: UpdateCheckResult = { available: false, message: 'Masz najnowszą wersję.' };
const NOT_CHECKED: UpdateCheckResult = { available: false, error: 'Nie można sprawdzić aktualizacji.' };

const ownSite = () => accountSite(withEnvFile(join(ownFolder(), '.env'), process.env));

/**
 * Znajduje nowsze wydanie i pobiera jego instalator; uruchamia go gospodarz, gdy impreza się skończy.
 * Strona startowa dociera tu przez serwer w tym samym procesie, stąd nazwy w `globalThis`.
 */
export function setupSiteUpdater(
  { app, logToFile: log = () => {}, shell }: SiteUpdaterNeeds,
  site = ownSite(),
  machine: Machine = process,
): void {
  // The slash after the site matters: without it, a longer host name that merely begins with the
  // site's address would pass too.
  const isAllowedUrl = (url: unknown): url is string =>
    site !== '' && typeof url === 'string' && url.startsWith(`${site}/`);

  // An existing status is kept, so a second setup does not wipe it.
  globalThis.tramvelaUpdateStatus ??= { status: 'idle' };
  globalThis.tramvelaOpenExternal = (address) => {
    if (!isAllowedUrl(address)) return;
    shell.openAddress(address).catch((error: Error) => log(`⚠️ Przeglądarka: ${error.message}`));
  };
  if (!app.packaged) return;

  // `pending` is the last release a check found; `started` is the one whose download may report to
  // the page. They differ when a newer release is found during a download.
  let pending: PendingRelease | undefined;
  let started: PendingRelease | undefined;

  globalThis.tramvelaCheckForUpdates = async () => {
    try {
      if (!site) throw new Error('brak adresu strony (TRAMVELA_ACCOUNT_SITE)');
      const release = await fetchFeed(site);
      const version = release && readVersion(release);
      // No release, a version of 0.0.0 and a version that is not newer all count as being up to
      // date.
      if (!version || !versionGreater(version, app.version)) return NEWEST;
      const asset = assetForPlatform(release, machine);
      // Covers both a missing installer for this machine and an address outside the site.
      if (!isAllowedUrl(asset?.url)) return NOT_CHECKED;
      const changelog = typeof release.changelog === 'string' ? release.changelog : '';
      pending = { version, changelog, asset };
      return { available: true, version, changelog, message: `Dostępna wersja ${version}` };
    } catch (error) {
      log(`[updater] check error: ${(error as Error).message}`);
      return NOT_CHECKED;
    }
  };

  globalThis.tramvelaDownloadUpdate = () => {
    if (!pending) return { ok: false, error: 'Brak pliku do pobrania.' };
    const status = globalThis.tramvelaUpdateStatus?.status;
    // Versions are compared, not objects, because every check builds a new object. While 1.9.0 is
    // downloading or ready, asking again only returns its state; after an error `started` is empty
    // and the download begins afresh.
    if (started?.version === pending.version && (status === 'downloading' || status === 'ready')) {
      return { ok: true, ready: status === 'ready' };
    }
    started = pending;
    // Not awaited: the caller gets its answer at once and follows progress through the status.
    void download(pending);
    return { ok: true };
  };

  async function download(release: PendingRelease) {
    const { version, changelog, asset } = release;
    const fileName = installerAssetName(version, machine);
    const filePath = join(app.downloadsDir, fileName);
    const about = { version, fileName, changelog };
    /** Pobieranie starszego wydania, które trwa jeszcze w tle, nie odzywa się już na stronie. */
    const report = (status: UpdateDownloadStatus) => {
      // Compares objects, so once another download has taken over, the older one may finish its
      // file but stays silent.
      if (started === release) globalThis.tramvelaUpdateStatus = status;
    };
    report({ status: 'downloading', percent: 0, ...about });
    try {
      await downloadInstaller({ ...asset, isAllowedUrl }, filePath, (percent) =>
        report({ status: 'downloading', percent, ...about }),
      );
      const message = 'Plik jest w folderze Pobrane. Zamknij aplikację i zainstaluj go ręcznie.';
      // Sent only after `downloadInstaller` returns, when the file has passed the sum check and
      // stands under its final name.
      report({ status: 'ready', ...about, filePath, manual: true, message });
      log(`[updater] instalator zapisany: ${filePath}`);
    } catch (error) {
      const wrongSum = error instanceof WrongSum;
      const { message } = error as Error;
      log(wrongSum ? '[updater] zła suma SHA-256' : `[updater] błąd pobierania: ${message}`);
      report({
        status: 'error',
        ...about,
        error: wrongSum ? 'Suma pliku się nie zgadza. Plik został usunięty.' : message,
      });
      // Comes after the error report, which would be dropped if `started` were already empty. The
      // condition keeps an older download from clearing a newer one.
      if (started === release) started = undefined;
    }
  }

  function showDownloadedInstaller() {
    const status = globalThis.tramvelaUpdateStatus;
    // The host may have moved or deleted the file since the download, so it is looked for again.
    if (status?.status === 'ready' && existsSync(status.filePath)) shell.showFile(status.filePath);
  }
  globalThis.tramvelaShowDownloadedInstaller = showDownloadedInstaller;
  // Nothing is closed or installed here; `manual` tells the caller that the host does the rest.
  globalThis.tramvelaQuitAndInstall = () => {
    showDownloadedInstaller();
    return { ok: true, manual: true };
  };

  void removeLeftovers(app.executable);
  log(`Aktualizacje: ${site ? `${site}/api/quiz/update` : 'bez adresu strony'}`);
}

/** Dawne wydania podmieniały program same i zostawiały jego kopie. */
async function removeLeftovers(executable: string) {
  // For `/Applications/X.app/Contents/MacOS/x` this gives the `Contents` folder, the bundle is
  // `X.app`, and its parent folder is searched as well. With any other layout only `/Applications`
  // is searched.
  const contents = dirname(dirname(executable));
  const bundle = dirname(contents);
  const inBundle = basename(contents) === 'Contents' && bundle.endsWith('.app');
  for (const folder of [...(inBundle ? [dirname(bundle)] : []), '/Applications']) {
    for (const name of ['Tramvela Quiz.old.app', 'Tramvela Quiz.update.app']) {
      const copy = join(folder, name);
      // Nikt nie kasuje programu, który właśnie działa.
      if (executable.startsWith(copy + sep)) continue;
      await rm(copy, { recursive: true, force: true }).catch(() => {});
    }
  }
}
