import { AsyncLocalStorage } from 'node:async_hooks';
import { createHash } from 'node:crypto';
import { readFileSync, statSync } from 'node:fs';
import { resolve } from 'node:path';
import type { RequestHandler } from 'express';
import {
  FILE_HEADER,
  type FileTrip,
  NO_FILE,
  readBasis,
  type SaveBasis,
  type SaveReply,
  type StoredFile,
} from '../../common/file-marks.ts';
import { withoutJson } from '../../common/json.ts';
import { createQueue } from '../in-turn.ts';
import { writeFailure } from '../media/write-failure.ts';
import { Refusal } from '../refusal.ts';
import { writeWhole } from './json-file.ts';
import { putInBin } from './recycle-bin.ts';

/**
 * Praca gospodarza na dysku. Odczyt daje stronie znak pliku, a zapis niesie znak, od którego strona zaczęła:
 * gdy leży tam już co innego, serwer odmawia, a strona pyta. Znak jedzie obok tras, więc te o nim nie wiedzą.
 */

/** Prośba strony, w której trakcie działa trasa albo obsługa zdarzenia. */
const trips = new AsyncLocalStorage<FileTrip & { saves?: boolean }>();
/** Sprawdzenie i zapis idą razem, a dwa zapisy jeden po drugim. */
const inTurn = createQueue(1);
/** Stary znak i nowy: po poprawce programu, po zmianie nazwy i, tylko dla tej samej strony, po jej zapisie. */
const successors = new Map<string, string>();

export const withTrip = <T>(trip: FileTrip, work: () => T): T => trips.run(trip, work);

/** Dla wszystkich tras naraz. */
export const carryFileMarks: RequestHandler = (req, res, next) => {
  const trip = {
    basis: readBasis(req.get(FILE_HEADER)),
    saves: req.method !== 'GET',
    set stored(stored: StoredFile) {
      // Po odpowiedzi program bywa jeszcze zajęty tym samym plikiem.
      if (!res.headersSent) res.set(FILE_HEADER, JSON.stringify(stored));
    },
  };
  withTrip(trip, next);
};

/** Zapis, który przyszedł zdarzeniem: panel dowiaduje się z odpowiedzi, czy leży na dysku. */
export async function answerSave(
  basis: unknown,
  what: string,
  save: () => Promise<unknown>,
): Promise<SaveReply> {
  const trip: FileTrip = { basis: readBasis(basis) };
  const failure = await withTrip(trip, save).then(
    () => undefined,
    (error: Error) => error,
  );
  if (failure) console.warn(`⚠️ Nie zapisano ${what}:`, failure.message);
  return {
    ...(trip.stored && { stored: trip.stored }),
    ...(failure && { error: writeFailure(failure, what) }),
  };
}

const digest = (content: string | Uint8Array) =>
  createHash('sha256').update(content).digest('base64url').slice(0, 16);

/** Początek nazywa plik, także taki, którego jeszcze nie ma: treść otwarta z innego nie zastępuje tego bez pytania. */
const markOf = (path: string, content: string | Uint8Array | undefined) =>
  `${digest(resolve(path).normalize().toLowerCase())}.${content === undefined ? NO_FILE : digest(content)}`;

const isSameFile = (one: string, other: string) => one.split('.')[0] === other.split('.')[0];

function contentOf(path: string): Buffer | undefined {
  return statSync(path, { throwIfNoEntry: false })?.isFile() ? readFileSync(path) : undefined;
}

export const markOfFile = (path: string): string => markOf(path, contentOf(path));

function tell(stored: StoredFile) {
  const trip = trips.getStore();
  if (trip) trip.stored = stored;
}

/** Znaki plików, których treść pokój trzyma w pamięci: poprawka zrobiona ręcznie na dysku jest dla niego cudza. */
const held = new Map<string, string>();
export const holdDocument = (path: string): unknown => held.set(path, markOfFile(path));
export const markInUse = (path: string): string => held.get(path) ?? markOfFile(path);

/** Strona dostaje właśnie to, co jest w tym pliku. Po zapisie trasa czyta nieraz inne, a liczy się zapisany. */
export function tellMark(path: string): void {
  if (!trips.getStore()?.saves) tell({ mark: markInUse(path) });
}

async function write(path: string, text: string) {
  await writeWhole(path, text);
  if (held.has(path)) held.set(path, markOf(path, text));
}

function succeed(old: string, now: string) {
  successors.delete(now);
  if (old !== now) successors.set(old, now);
}

function newest(mark: string): string {
  for (let last = mark; ; ) {
    const next = successors.get(last);
    if (next === undefined) return last;
    last = next;
  }
}

const ownSave = ({ mark, opened = mark, by }: SaveBasis) => `${by} ${opened}`;

/** Czy strona zaczęła od tego, co tu leży, albo sama to zapisała. */
const isKnownTo = (basis: SaveBasis, current: string) =>
  [basis.mark, ownSave(basis)].some((start) => newest(start) === current);

/** Czy leży tu wciąż to, co strona otworzyła. */
export function isAsOpened(path: string): boolean {
  const basis = trips.getStore()?.basis;
  return !basis || isKnownTo({ ...basis, mark: basis.opened ?? basis.mark }, markOfFile(path));
}

/**
 * Do Kosza idzie kopia: gdyby zapis się potem nie udał, stary plik dalej leży na swoim miejscu.
 * Bez Kosza kopia zostaje obok, bo to jedyna.
 */
export async function discardCopy(path: string, content: Buffer) {
  const copy = `${withoutJson(path)} (zastąpiony ${Date.now()}).json`;
  await writeWhole(copy, content);
  await putInBin([copy]).catch(() => console.warn('⚠️ Kosz niedostępny, poprzedni plik zostaje obok:', copy));
}

/** Zapis gospodarza. Strona, która nie mówi, od czego zaczęła, zapisuje od razu, a stary plik idzie do Kosza. */
export const saveDocument = (path: string, text: string): Promise<void> =>
  inTurn(async () => {
    const old = contentOf(path);
    const next = markOf(path, text);
    const current = markOf(path, old);
    const basis = trips.getStore()?.basis;
    if (old && current !== next) {
      const isKnown = basis && isKnownTo(basis, current);
      if (basis && !isKnown) {
        tell({ mark: current, conflict: isSameFile(basis.mark, current) ? 'outdated' : 'taken' });
        throw new Refusal(409, 'Pod tą nazwą leży już co innego');
      }
      if (!isKnown || basis?.replaces) await discardCopy(path, old);
    }
    await write(path, text);
    successors.delete(next);
    if (basis?.by) successors.set(ownSave(basis), next);
    tell({ mark: next });
  });

/** Zapis działa także wtedy, gdy dysk go nie przyjmie, ale nie wtedy, gdy zastąpiłby cudzy. */
export async function saveInUse(path: string, text: string, use: () => void): Promise<void> {
  const failure = await saveDocument(path, text).catch((error: Error) => error);
  if (failure instanceof Refusal) throw failure;
  use();
  if (failure) throw failure;
}

/** Program dopisuje coś sam: strona, która ma ten plik otwarty, dalej zapisuje go bez pytania. */
export const amendDocument = (path: string, text: string): Promise<void> =>
  inTurn(async () => {
    const old = contentOf(path);
    const known = markInUse(path);
    if (old && markOf(path, old) !== known) await discardCopy(path, old);
    await write(path, text);
    succeed(known, markOf(path, text));
  });

/** To samo po zmianie nazwy pliku; `rename` przenosi go na dysku. */
export const renameDocument = (from: string, to: string, rename: () => Promise<void>): Promise<void> =>
  inTurn(async () => {
    const old = markOfFile(from);
    await rename();
    succeed(old, markOfFile(to));
  });
