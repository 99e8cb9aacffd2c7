/*
 * Runs a separate pad-reading program on macOS and hands its parsed readings to the relay
 * callback. Starting sets retroPadProc, the one current process; stopping it, or its own end,
 * clears the variable. The event handlers compare their process with that variable, so late output
 * from a stopped program is ignored.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { statSync } from 'node:fs';
import { join, sep } from 'node:path';
import { createInterface } from 'node:readline';
import { readList, readRecord } from '../../../core/common/read.ts';
import type { PadSnapshot } from '../../../venue/common/tv-shell-events.ts';

export interface RetroPads {
  startRetroPads(): void;
  stopRetroPads(): void;
}

export interface PadHelperPlace {
  platform: NodeJS.Platform;
  appDir: string;
  resourcesDir?: string;
}

const ARCHIVE = '.asar';

/** Z archiwum spakowanego programu niczego nie da się uruchomić. */
export function retroPadBinary({ appDir, resourcesDir }: PadHelperPlace): string | undefined {
  // Order is priority: the first path that passes the checks below wins.
  const folders = [
    resourcesDir,
    appDir.endsWith(ARCHIVE) ? join(`${appDir}.unpacked`, 'bin') : undefined,
    join(appDir, 'bin'),
  ];
  // A path leading through an archive is dropped before the disk is asked. For /x/app.asar the
  // folder /x/app.asar/bin falls out, while /x/app.asar.unpacked/bin stays, because there .asar is
  // not followed by a separator.
  return folders
    .flatMap((folder) => (folder ? join(folder, 'retro-pads') : []))
    .find((file) => !file.includes(ARCHIVE + sep) && statSync(file, { throwIfNoEntry: false })?.isFile());
}

function readingOf(line: string): PadSnapshot[] | undefined {
  try {
    return readList(readRecord(JSON.parse(line))?.pads) as PadSnapshot[] | undefined;
  } catch {
    // Program wypisuje czasem zwykły tekst.
    return undefined;
  }
}

/** Na macOS pady czyta osobny program: każda jego linijka to jeden odczyt. */
export function createRetroPads(place: PadHelperPlace, relay: (pads: PadSnapshot[]) => void): RetroPads {
  let retroPadProc: ChildProcess | undefined;
  const complain = (error: unknown) => console.warn(`retro-pads: ${(error as Error).message}`);

  function run(program: string) {
    const helper = spawn(program, [], { stdio: ['ignore', 'pipe', 'ignore'] });
    retroPadProc = helper;
    const forget = () => {
      // Both error and close can lead here, and close also follows a stop. Only the current
      // process may clear the variable, so the empty reading is not repeated and is not sent after
      // stopRetroPads().
      if (retroPadProc !== helper) return;
      retroPadProc = undefined;
      // Inaczej telewizor trzymałby ostatni odczyt w nieskończoność.
      relay([]);
    };
    helper.on('close', forget).on('error', (error) => {
      complain(error);
      forget();
    });
    createInterface({ input: helper.stdout }).on('line', (line) => {
      const pads = readingOf(line);
      if (pads && retroPadProc === helper) relay(pads);
    });
  }

  return {
    startRetroPads() {
      if (place.platform !== 'darwin' || retroPadProc) return;
      try {
        const program = retroPadBinary(place);
        if (program) run(program);
      } catch (error) {
        complain(error);
      }
    },
    stopRetroPads() {
      retroPadProc?.kill('SIGTERM');
      // Cleared at once instead of on close, so a start straight after a stop can launch a new
      // process.
      retroPadProc = undefined;
    },
  };
}
