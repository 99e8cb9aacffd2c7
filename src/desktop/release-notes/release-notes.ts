/*
 * Decides once per run whether to show release notes, opens the window and remembers the version
 * when it closes. The remembered version is the lower bound for what is listed; without one, the
 * program is treated as newly installed.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { readRecord } from '../../core/common/read.ts';
import { writeJsonSync } from '../../core/server/storage/json-file.ts';
import { type ReleaseBlock, releaseNewsSince } from '../common/news.ts';
import { compareReleaseVersions } from '../common/versions.ts';
import type { AppWindow, Rect } from '../runtime/runtime.ts';
import type { Shell } from '../shell.ts';
import { releaseNotesPage } from './page.ts';

/** Wynik woła się po każdym wczytaniu wyboru trybu; okno pokazuje się najwyżej raz na uruchomienie. */
export function createReleaseNotes({
  runtime,
  logToFile,
}: Shell): (parent: AppWindow | null) => Promise<void> {
  const { program, windows } = runtime;
  let decided = false;

  const stampPath = () => join(program.userDataDir, 'release-news-seen.json');
  /** Od razu, bo okno mogło się zamknąć razem z programem. */
  function markSeen() {
    try {
      writeJsonSync(stampPath(), { version: program.version }, { indent: 0 });
    } catch (error) {
      logToFile(`[news] ${(error as Error).message}`);
    }
  }

  return async function maybeShowReleaseNews(parent) {
    if (!program.packaged || decided) return;
    // Set before the first await, so two overlapping calls cannot both open a window.
    decided = true;
    const seen = readSeenVersion(stampPath());
    // Also covers a downgrade: with 1.9.0 seen and 1.8.7 running, the stamp stays at 1.9.0.
    if (seen && compareReleaseVersions(seen, program.version) >= 0) return;
    const blocks = releaseNewsSince(seen, program.version);
    if (!blocks.length) {
      // Remembered even with nothing to show, so the next update counts from this version.
      markSeen();
      return;
    }
    const size = { width: 560, height: heightFor(blocks) };
    const window = windows.open({
      title: `Nowości ${program.version}`,
      ...size,
      ...(parent && inTheMiddle(await parent.getBounds(), size)),
      resizable: false,
      minimizable: false,
      menuBar: false,
      ...(parent && !parent.destroyed && { parent, modal: true }),
    });
    // Written on closing, so notes cut short by a crash come back at the next start.
    window.once('closed', markSeen);
    // Attached before loadHtml below, so the event cannot be missed.
    window.page.once('loaded', () => {
      // Okno zamknięte krzyżykiem nie doczeka się kliknięcia.
      window.page.run('understood').then(
        () => window.close(),
        () => {},
      );
    });
    window.page.loadHtml(releaseNotesPage(program.version, seen, blocks));
    logToFile(`[news] okno nowości ${program.version}`);
  };
}

/**
 * The top edge does not rise above the parent's: a 720-high window over a 600-high parent starts
 * at the parent's own y.
 */
const inTheMiddle = (around: Rect, { width, height }: { width: number; height: number }) => ({
  x: Math.round(around.x + (around.width - width) / 2),
  y: Math.round(around.y + Math.max(0, around.height - height) / 2),
});

/**
 * Two blocks with ten items in all give 300 + 280 + 48 = 628; longer lists stop at 720 and scroll.
 */
function heightFor(blocks: readonly ReleaseBlock[]): number {
  const lines = blocks.reduce((sum, { items }) => sum + items.length, 0);
  return Math.min(720, 300 + 28 * lines + (blocks.length > 1 ? 24 * blocks.length : 0));
}

/**
 * A missing file, broken JSON or a version that is not text all give an empty string, the same as
 * a first install.
 */
function readSeenVersion(path: string): string {
  try {
    const version = readRecord(JSON.parse(readFileSync(path, 'utf8')))?.version;
    return typeof version === 'string' ? version : '';
  } catch {
    return '';
  }
}
