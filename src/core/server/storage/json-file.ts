import { randomBytes } from 'node:crypto';
import {
  closeSync,
  copyFileSync,
  existsSync,
  fsyncSync,
  mkdirSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { mkdir, open, rename, rm } from 'node:fs/promises';
import { dirname, resolve } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { parseJson } from '../../common/json.ts';

export interface WriteOptions {
  /** Plik z sekretem: prawa tylko dla właściciela od pierwszego bajtu. */
  ownerOnly?: boolean;
}

export interface JsonWriteOptions extends WriteOptions {
  /** Wcięcie jak w JSON.stringify; domyślnie 2. */
  indent?: number;
}

interface PendingWrite {
  data: string | Uint8Array;
  options: WriteOptions;
  waiting: { done: () => void; failed: (reason: unknown) => void }[];
}

/** Plik ma jednego piszącego naraz; z zapisów, które czekają, liczy się ostatni. */
const writers = new Map<string, { next?: PendingWrite }>();
const running = new Set<Promise<void>>();

const besideName = (path: string) => `${path}.${randomBytes(6).toString('hex')}.part`;
const rights = (options: WriteOptions) => (options.ownerOnly ? 0o600 : 0o666);

export const isDiskFull = (error: unknown): boolean =>
  (error as NodeJS.ErrnoException | undefined)?.code === 'ENOSPC';

/** Co gospodarz ma zrobić, żeby zapis się udał; nic, gdy powód jest inny. */
export function diskAdvice(error: unknown): string | undefined {
  if (isDiskFull(error))
    return 'Brak miejsca na dysku. Usuń z laptopa niepotrzebne pliki i spróbuj jeszcze raz.';
  const { code = '' } = error as NodeJS.ErrnoException;
  if (code === 'ENAMETOOLONG') return 'Nazwa jest za długa. Skróć ją i zapisz jeszcze raz.';
  if (!/^(EACCES|EPERM|EROFS)$/.test(code)) return undefined;
  return `Program nie może pisać w folderze z danymi (${code}). Zdejmij z niego ochronę przed zapisem i spróbuj jeszcze raz.`;
}

/** Powód dla gospodarza: system mówi po angielsku i podaje ścieżki z laptopa. Stos dla logu zostaje, jaki był. */
export function inPlainWords(error: unknown): unknown {
  const failure = error as NodeJS.ErrnoException;
  const words = diskAdvice(failure) ?? (failure.path && `Błąd dysku (${failure.code})`);
  if (words) failure.message = words;
  return failure;
}

/** Zapisuje cały plik: zanik prądu zostawia stary albo nowy, nigdy połowę. */
export function writeWhole(
  path: string,
  data: string | Uint8Array,
  options: WriteOptions = {},
): Promise<void> {
  const target = resolve(path);
  return new Promise((done, failed) => {
    const writer = writers.get(target);
    if (writer) {
      const waiting = writer.next?.waiting ?? [];
      waiting.push({ done, failed });
      writer.next = { data, options, waiting };
      return;
    }
    const started = {};
    writers.set(target, started);
    const run = runWriter(target, started, { data, options, waiting: [{ done, failed }] });
    running.add(run);
    void run.then(() => running.delete(run));
  });
}

/** Na to czeka koniec programu: ostatnia zmiana gospodarza bywa jeszcze w drodze na dysk. */
export async function filesWritten(): Promise<void> {
  while (running.size > 0) await Promise.all(running);
}

async function runWriter(target: string, writer: { next?: PendingWrite }, first: PendingWrite) {
  let write: PendingWrite | undefined = first;
  while (write) {
    const { data, options, waiting } = write;
    try {
      await replaceFile(target, data, options);
      for (const one of waiting) one.done();
    } catch (error) {
      for (const one of waiting) one.failed(inPlainWords(error));
    }
    write = writer.next;
    writer.next = undefined;
  }
  writers.delete(target);
}

const PATIENCE_MS = 2000;
const PAUSE_MS = 50;

/** Na Windowsie skaner wirusów trzyma czytany plik i przez tę chwilę nie da się go zastąpić. */
function mayPass(error: unknown, since: number): boolean {
  const { code = '' } = error as NodeJS.ErrnoException;
  return ['EPERM', 'EACCES', 'EBUSY'].includes(code) && Date.now() - since < PATIENCE_MS;
}

/** `rename`, który daje skanerowi skończyć. */
export async function putInPlace(from: string, to: string) {
  for (const since = Date.now(); ; await wait(PAUSE_MS)) {
    try {
      return await rename(from, to);
    } catch (error) {
      if (!mayPass(error, since)) throw error;
    }
  }
}

function putInPlaceSync(from: string, to: string) {
  for (const since = Date.now(); ; Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, PAUSE_MS)) {
    try {
      return renameSync(from, to);
    } catch (error) {
      if (!mayPass(error, since)) throw error;
    }
  }
}

async function replaceFile(target: string, data: string | Uint8Array, options: WriteOptions) {
  await mkdir(dirname(target), { recursive: true });
  const beside = besideName(target);
  try {
    const file = await open(beside, 'wx', rights(options));
    try {
      await file.writeFile(data);
      await file.sync();
    } finally {
      await file.close();
    }
    await putInPlace(beside, target);
  } catch (error) {
    await rm(beside, { force: true });
    throw error;
  }
}

/** Zanim plik dostanie prawdziwą nazwę: po zaniku prądu zostałby pod nią pusty. */
export async function flushToDisk(path: string): Promise<void> {
  const file = await open(path, 'r+');
  await file.sync().finally(() => file.close());
}

/** `writeWhole` bez czekania, dla startu serwera: zanim ktokolwiek się połączy. */
export function writeWholeSync(path: string, data: string | Uint8Array, options: WriteOptions = {}): void {
  mkdirSync(dirname(path), { recursive: true });
  const beside = besideName(path);
  try {
    const file = openSync(beside, 'wx', rights(options));
    try {
      writeFileSync(file, data);
      fsyncSync(file);
    } finally {
      closeSync(file);
    }
    putInPlaceSync(beside, path);
  } catch (error) {
    rmSync(beside, { force: true });
    throw inPlainWords(error);
  }
}

const toText = (value: unknown, options: JsonWriteOptions) =>
  JSON.stringify(value, null, options.indent ?? 2);

export const writeJson = (path: string, value: unknown, options: JsonWriteOptions = {}): Promise<void> =>
  writeWhole(path, toText(value, options), options);

export const writeJsonSync = (path: string, value: unknown, options: JsonWriteOptions = {}): void =>
  writeWholeSync(path, toText(value, options), options);

/**
 * Czyta plik JSON; `undefined`, gdy go nie ma albo jest uszkodzony. `accept` zwraca
 * `undefined` dla treści, z której nie da się nic zrobić. Uszkodzony plik dostaje kopię
 * obok, bo następny zapis go zastąpi.
 */
export function readJson(path: string): unknown;
export function readJson<T>(path: string, accept: (value: unknown) => T | undefined): T | undefined;
export function readJson(path: string, accept: (value: unknown) => unknown = (value) => value): unknown {
  if (!existsSync(path)) return undefined;
  try {
    const value = accept(parseJson(readFileSync(path, 'utf8')));
    if (value !== undefined) return value;
    console.warn(`⚠️ Nieznana zawartość pliku ${path} – zostaje kopia obok`);
  } catch (error) {
    console.warn(`⚠️ Uszkodzony plik ${path} – zostaje kopia obok:`, (error as Error).message);
  }
  setAside(path);
  return undefined;
}

function setAside(path: string): void {
  try {
    const copy = `${path}.uszkodzony-${Math.round(statSync(path).mtimeMs)}`;
    if (!existsSync(copy)) copyFileSync(path, copy);
  } catch (error) {
    console.warn(`⚠️ Nie udało się odłożyć kopii pliku ${path}:`, (error as Error).message);
  }
}
