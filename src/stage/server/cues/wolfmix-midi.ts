/*
 * Turns note calls into text lines for a helper process, compiled from Swift source when needed
 * and started on demand. Notes pass through one queue: each turn makes sure the helper runs,
 * writes one line and then waits, so notes stay spaced out. A note that finds no running helper is
 * dropped without an error to the caller.
 */
import { type ChildProcessWithoutNullStreams, execFile, spawn } from 'node:child_process';
import { existsSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { createQueue } from '../../../core/server/in-turn.ts';

const NOTE_GAP_MS = 50;
const LOG = '[Wolfmix MIDI]';

export interface HelperSetup {
  platform: string;
  source: string;
  binary: string;
  compilers: readonly string[];
}

export const helperOnThisComputer = (appDir: string): HelperSetup => ({
  platform: process.platform,
  source: join(appDir, 'src', 'stage', 'server', 'cues', 'wolfmix-midi.swift'),
  binary: join(tmpdir(), 'tramvela-wolfmix-midi'),
  // Ten z PATH otwiera na Macu bez narzędzi okno instalatora.
  compilers: [
    '/Library/Developer/CommandLineTools/usr/bin/swiftc',
    '/Applications/Xcode.app/Contents/Developer/usr/bin/swiftc',
  ],
});

const changedAt = (file: string) => statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? Number.NaN;

async function built({ source, binary, compilers }: HelperSetup): Promise<boolean> {
  // A missing file has the time NaN, and comparisons with NaN are false, so a missing binary leads
  // to compilation. A binary at 200 and a source at 100 skip it.
  if (changedAt(binary) >= changedAt(source)) return true;
  const compiler = compilers.find((path) => existsSync(path));
  if (!compiler) return false;
  return new Promise((done) => {
    execFile(compiler, ['-O', '-o', binary, source], (error, _output, complaints) => {
      if (error) console.warn(`${LOG} kompilacja nieudana:`, complaints.trim() || error.code);
      done(!error);
    });
  });
}

/** Nuty dla konsoli świateł. Poza macOS przepadają. */
export function createWolfmixMidi(setup: HelperSetup) {
  const inTurn = createQueue(1);
  const lastVelocity = new Map<number, number>();
  let helper: ChildProcessWithoutNullStreams | undefined;
  let starting: Promise<boolean> | undefined;
  let closed = false;

  function notStarted(error: Error) {
    console.warn(`${LOG} nie uruchomiono:`, error.message);
    return false;
  }

  async function start() {
    // Compilation can take a while, and `close()` may run meanwhile with no helper to end yet, so
    // `closed` is checked again before spawning.
    if (!(await built(setup)) || closed) return false;
    const child = spawn(setup.binary);
    helper = child;
    const forget = () => {
      // A late event from an old child must not clear a newer helper.
      if (helper === child) helper = undefined;
    };
    child.on('exit', forget).on('error', forget).on('error', notStarted);
    // Zapis do programu, który właśnie się skończył, bez tego zatrzymałby serwer.
    child.stdin.on('error', forget);
    for (const stream of [child.stdout, child.stderr]) {
      stream.on('data', (chunk) => String(chunk).trim() && console.log(LOG, String(chunk).trim()));
    }
    return true;
  }

  async function ensure(): Promise<boolean> {
    if (setup.platform !== 'darwin' || closed) return false;
    if (helper) return true;
    // Callers that arrive during a start share its promise, so only one compilation and one spawn
    // run. Clearing it afterwards lets a later note retry a failed start.
    starting ??= start()
      .catch(notStarted)
      .finally(() => {
        starting = undefined;
      });
    return starting;
  }

  function send(note: number, channel: number, velocity: number) {
    void inTurn(async () => {
      // The helper may have ended since `ensure` answered, hence the second check.
      if ((await ensure()) && helper?.stdin.writable) helper.stdin.write(`${note} ${channel} ${velocity}\n`);
      await sleep(NOTE_GAP_MS);
    });
  }

  return {
    ensure,
    noteOn(note: number, channel = 1) {
      // Dwie takie same wiadomości pod rząd konsola wzięłaby za jedną.
      const nextVelocity = lastVelocity.get(note) === 126 ? 127 : 126;
      // Velocities for a note run 126, 127, 126; the channel plays no part in the key.
      lastVelocity.set(note, nextVelocity);
      send(note, channel, nextVelocity);
    },
    noteOff: (note: number, channel = 1) => send(note, channel, 0),
    close() {
      closed = true;
      helper?.stdin.end();
    },
  };
}
