import { spawn } from 'node:child_process';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { filesWritten } from '../../../core/server/storage/json-file.ts';
import { createEmitter, type Emitter } from '../events.ts';
import type { InstanceData, Program, ProgramEvents, RuntimeSetup } from '../runtime.ts';
import { takeInstanceLock } from './instance-lock.ts';

export interface ProgramSetup extends RuntimeSetup {
  runtimeVersion: string;
  closeWindows(): Promise<void>;
  killWindows(): void;
}

export interface OwnProgram extends Program {
  emit: Emitter<ProgramEvents>['emit'];
}

/** Następna kopia czeka na koniec tej, która ją uruchomiła. */
const PREDECESSOR = 'TRAMVELA_AFTER_PID';

/** Serwer działa w tym samym procesie i może jeszcze coś zapisywać. */
const LONGEST_SAVE_MS = 3000;

export function createProgram(setup: ProgramSetup): OwnProgram {
  const events = createEmitter<ProgramEvents>();
  const lastWorks: (() => Promise<void>)[] = [];
  let ending = false;

  /** Procesy potomne kończą się tak samo, jakkolwiek kończy się program. */
  function sayGoodbye(): boolean {
    if (ending) return false;
    ending = true;
    events.emit('before-quit', undefined);
    return true;
  }

  async function finish() {
    for (const work of lastWorks)
      await work().catch((error) => setup.log(`❌ Błąd przy zamykaniu: ${error}`));
    await filesWritten();
  }

  function quit() {
    if (!sayGoodbye()) return;
    void setup
      .closeWindows()
      .then(() => Promise.race([finish(), wait(LONGEST_SAVE_MS)]))
      .then(() => process.exit(0));
  }

  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, quit);
  process.on('exit', setup.killWindows);

  return {
    ...events,
    packaged: setup.packaged,
    name: setup.name,
    version: setup.version,
    executable: setup.mainScript,
    scriptDir: dirname(setup.mainScript),
    resourcesDir: null,
    downloadsDir: join(homedir(), 'Downloads'),
    userDataDir: setup.userDataDir,
    runtimeVersion: setup.runtimeVersion,
    scriptHost: { command: process.execPath, env: {} },
    // Przeglądarka rusza razem z pierwszym oknem.
    ready: async () => {},
    quit,
    finishAtQuit: (work) => void lastWorks.push(work),
    exit(code) {
      sayGoodbye();
      process.exit(code);
    },
    relaunchAfterExit({ executable = setup.mainScript, args = process.argv.slice(2) } = {}) {
      process.once('exit', () => {
        const [command, ...first] = /\.[cm]?[jt]s$/.test(executable)
          ? [process.execPath, ...process.execArgv, executable]
          : [executable];
        spawn(command as string, [...first, ...args], {
          detached: true,
          stdio: 'ignore',
          env: { ...process.env, [PREDECESSOR]: String(process.pid) },
        }).unref();
      });
    },
    // Klawiaturę dostaje okno, które się pokazuje; przeglądarka robi to razem z nim.
    takeFocus: () => {},
    async lockSingleInstance(data) {
      await predecessorGone();
      const greeting = { data, commandLine: process.argv };
      return takeInstanceLock(setup.userDataDir, greeting, (other) => {
        const { data = {}, commandLine } = (other ?? {}) as {
          data?: Partial<InstanceData>;
          commandLine?: unknown;
        };
        events.emit('second-instance', {
          data: {
            ...(typeof data.version === 'string' && { version: data.version }),
            ...(typeof data.execPath === 'string' && { execPath: data.execPath }),
          },
          commandLine: Array.isArray(commandLine) ? commandLine.map(String) : [],
        });
      });
    },
  };
}

async function predecessorGone() {
  const pid = Number(process.env[PREDECESSOR]);
  delete process.env[PREDECESSOR];
  for (let attempt = 0; pid && attempt < 100; attempt++) {
    try {
      process.kill(pid, 0);
    } catch {
      return;
    }
    await wait(50);
  }
}
