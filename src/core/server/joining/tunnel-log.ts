import { appendFile } from 'node:fs/promises';

export interface TunnelLog {
  path: string;
  appendTunnelLog(line: string): void;
}

/** Zapis dla gospodarza, któremu tunel nie chce ruszyć. */
export function openTunnelLog(path: string): TunnelLog {
  let written: Promise<void> = Promise.resolve();
  return {
    path,
    appendTunnelLog(line) {
      // Brak miejsca na dysku nie może zatrzymać tunelu.
      written = written.then(() => appendFile(path, `${line}\n`)).catch(() => {});
    },
  };
}
