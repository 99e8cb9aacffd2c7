import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import type { Core } from '../../core.ts';

export interface FfmpegRun {
  /** `null`, gdy program został zatrzymany. */
  status: number | null;
  /** Koniec tego, co program wypisał; tam są wyniki pomiarów. */
  report: string;
}

export interface Ffmpeg {
  /** `cancelled` zatrzymuje program, na którego wynik nikt już nie czeka. */
  run(
    program: string,
    args: readonly string[],
    limits?: { timeout?: number; cancelled?: AbortSignal },
  ): Promise<FfmpegRun>;
  /** Brak programu zgłasza raz, każdy inny błąd z podpisem. */
  warn(label: string, error: unknown): void;
}

const REPORT_LENGTH = 20_000;

/** Program okienkowy na Macu nie widzi Homebrew w swojej ścieżce. */
const USUAL_PLACES = ['/opt/homebrew/bin/ffmpeg', '/usr/local/bin/ffmpeg', '/usr/bin/ffmpeg'];

export const findFfmpeg = (programs: readonly string[] = USUAL_PLACES): string =>
  programs.find((path) => existsSync(path)) ?? 'ffmpeg';

export const isMissingProgram = (error: unknown): boolean =>
  (error as NodeJS.ErrnoException).code === 'ENOENT' &&
  (error as NodeJS.ErrnoException).syscall?.startsWith('spawn') === true;

/** ffmpeg działa obok serwera, więc pomiary i kopie nie zatrzymują gry. */
export function createFfmpeg({ onClose }: Pick<Core, 'onClose'>): Ffmpeg {
  const running = new Set<ChildProcess>();
  let closed = false;
  let toldMissing = false;

  onClose(() => {
    closed = true;
    for (const program of running) program.kill();
  });

  return {
    run: (program, args, { timeout, cancelled } = {}) =>
      new Promise((done, failed) => {
        if (closed) throw new Error('serwer kończy pracę');
        cancelled?.throwIfAborted();
        const child = spawn(program, args, {
          stdio: ['ignore', 'ignore', 'pipe'],
          timeout,
          killSignal: 'SIGKILL',
        });
        let report = '';
        running.add(child);
        cancelled?.addEventListener('abort', () => child.kill());
        child.stderr.setEncoding('utf8').on('data', (text: string) => {
          report = (report + text).slice(-REPORT_LENGTH);
        });
        child.on('error', failed);
        child.on('close', (status) => {
          running.delete(child);
          done({ status, report });
        });
      }),

    warn(label, error) {
      if (!isMissingProgram(error)) {
        const { message, cause } = error as Error;
        console.warn(label, typeof cause === 'string' ? `${message} (${cause})` : message);
      } else if (!toldMissing) {
        toldMissing = true;
        console.warn('⚠️ Brak programu ffmpeg – muzyka gra bez wyrównania głośności');
      }
    },
  };
}
