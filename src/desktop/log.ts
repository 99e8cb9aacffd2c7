/*
 * Finds a folder the program can write to, sets an overgrown log aside and returns functions that
 * append to the chosen file. File errors are swallowed on the way, so a full or read-only disk
 * does not stop the program. The folder is settled first, because both the size check and the hint
 * files depend on it.
 */
import { appendFileSync, mkdirSync, renameSync, statSync, writeFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { dirname, join } from 'node:path';

const LOG_NAME = 'tramvela-quiz.log';
const LARGEST = 5 * 1024 * 1024;

export interface LogPlace {
  platform: NodeJS.Platform;
  home: string;
  temporary: string;
  /** Plik, od którego zaczął się program. */
  executable: string;
  /** Folder głównego skryptu. */
  scriptDir: string;
}

export interface ShellLog {
  readonly logFile: string;
  logToFile(message: unknown): void;
  /** Bez godziny i bez konsoli: wpisy z chwili, gdy program się kończy. */
  appendBare(text: string): void;
}

const attempt = (work: () => void): boolean => {
  try {
    work();
    return true;
  } catch {
    return false;
  }
};

/** Nazwa programu na macOS; kopia pod inną nazwą ma własny dziennik. */
const bundleName = (executable: string) =>
  executable.match(/([^/]+)\.app\/Contents\//)?.[1] ?? 'Tramvela Quiz';

export function openLog({
  platform = process.platform,
  home = homedir(),
  temporary = tmpdir(),
  executable,
  scriptDir,
}: Partial<LogPlace> & Pick<LogPlace, 'executable' | 'scriptDir'>): ShellLog {
  // Only a Windows executable points to its own folder; otherwise the script folder takes its
  // place.
  const logDir = executable.endsWith('.exe') ? dirname(executable) : scriptDir;
  const macDir = platform === 'darwin' ? join(home, 'Library', 'Logs', bundleName(executable)) : null;
  if (macDir) attempt(() => mkdirSync(macDir, { recursive: true }));
  const folders = [...(macDir ? [macDir] : []), logDir, scriptDir, home, temporary];
  // Appending an empty string creates the file if needed and proves it writable without changing
  // what is there. The first folder to pass wins.
  const usable = folders.find((folder) => attempt(() => appendFileSync(join(folder, LOG_NAME), '')));
  const logFile = join(usable ?? logDir, LOG_NAME);

  // A missing file makes statSync throw, which just ends this step. Renaming replaces the previous
  // .old.log, so one older log is kept.
  attempt(() => {
    if (statSync(logFile).size <= LARGEST) return;
    renameSync(logFile, logFile.replace(/\.log$/, '.old.log'));
    writeFileSync(logFile, '');
  });
  // Hints are left unless the log sits in the macOS log folder. Each is tried separately, as some
  // folders may be read-only.
  if (!macDir || usable !== macDir) {
    const note = `Logi w: ${logFile}\nData: ${new Date().toISOString()}\n`;
    for (const path of [
      join(logDir, 'LOG-LOCATION.txt'),
      join(scriptDir, 'LOG-LOCATION.txt'),
      join(home, 'TRAMVELA-LOG-LOCATION.txt'),
    ]) {
      attempt(() => writeFileSync(path, note));
    }
  }

  function append(line: string) {
    if (!attempt(() => appendFileSync(logFile, line))) attempt(() => process.stderr.write(line));
  }

  return {
    logFile,
    logToFile(message) {
      append(`${new Date().toISOString()} ${message}\n`);
      console.log('[LOG]', message);
    },
    appendBare: append,
  };
}
