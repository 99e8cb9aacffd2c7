import { createReadStream, createWriteStream } from 'node:fs';
import { mkdir, mkdtemp, rm, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { text } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';
import { crc32 } from 'node:zlib';
import { type Entry, getFileNameLowLevel, openPromise, type ZipFile } from 'yauzl';
import { withoutQuery } from '../../../common/upload-names.ts';
import { putInPlace } from '../../storage/json-file.ts';
import { isSafeName } from './package-names.ts';

/** Obrazy i dźwięki prawie się nie kurczą: archiwum, z którego robi się więcej, ktoś podłożył. */
const UNPACKED_LIMIT = 1024 ** 3;
/** Tysiąc pytań to kilkaset kilobajtów, a odczytanie stu megabajtów zatrzymałoby grę na dwie minuty. */
const QUIZ_LIMIT = 3 * 1024 ** 2;

/** Rozpakowywane pliki czekają tu, aż cały pakiet okaże się dobry. */
export const WAITING_ROOM = '.import';

interface Packed {
  name: string;
  entry: Entry;
}

interface Upload extends Packed {
  /** Nazwa, pod którą plik będzie leżał: cudzy quiz nie podmieni gospodarzowi obrazka o tej samej. */
  storedAs: string;
  isStored: boolean;
}

/** Zwraca quiz z pakietu; `undefined`, gdy go w nim nie ma. Pliki trafiają do uploads wszystkie albo żaden. */
export async function importPackage(archive: string, uploadsDir: string): Promise<unknown> {
  // Nazwy dekodujemy sami: biblioteka odrzuca cały pakiet za jedną złą, a wystarczy ją pominąć.
  const zip = await openPromise(archive, { decodeStrings: false, autoClose: false }).catch(damaged);
  try {
    const entries = await listFiles(zip).catch(damaged);
    const quiz = entries.find(({ name }) => name === 'quiz.json' || name.endsWith('/quiz.json'));
    if (!quiz) return undefined;
    const packed = uploadsAmong(entries);
    checkSizes(quiz, packed);
    const uploads = await findPlaces(packed, uploadsDir);
    const payload = await readQuiz(zip, quiz, new Map(uploads.map(({ name, storedAs }) => [name, storedAs])));
    await unpackAll(zip, uploads, uploadsDir);
    return payload;
  } finally {
    zip.close();
  }
}

async function listFiles(zip: ZipFile): Promise<Packed[]> {
  const files: Packed[] = [];
  for await (const entry of zip.eachEntry()) {
    const name = getFileNameLowLevel(entry.generalPurposeBitFlag, entry.fileNameRaw, entry.extraFields, true);
    if (!name.endsWith('/')) files.push({ name, entry });
  }
  return files;
}

/** Pakiet, z którego nie wynika, co jest pod daną nazwą, dałby quiz z cudzym obrazkiem albo bez niego. */
function uploadsAmong(entries: readonly Packed[]): Packed[] {
  const uploads = new Map<string, Packed>();
  for (const { name: packedAs, entry } of entries) {
    const name = uploadPath(packedAs);
    if (!name) continue;
    if (isLink(entry)) throw new Error(`W pakiecie jest skrót zamiast pliku: ${name}`);
    const earlier = uploads.get(name)?.entry;
    if (earlier && earlier.crc32 !== entry.crc32) {
      throw new Error(`W pakiecie są dwa różne pliki o tej samej nazwie: ${name}`);
    }
    uploads.set(name, { name, entry });
  }
  return [...uploads.values()];
}

/** Ścieżka w uploads; `undefined` dla innych plików i dla tych, które chciałyby z niego wyjść. */
function uploadPath(name: string): string | undefined {
  const start = name.indexOf('uploads/');
  const path = start < 0 ? '' : name.slice(start + 'uploads/'.length);
  return path.split('/').every(isSafeName) ? path : undefined;
}

const isLink = (entry: Entry) => entry.externalFileAttributes >>> 28 === 0o12;

function checkSizes(quiz: Packed, uploads: readonly Packed[]) {
  if (quiz.entry.uncompressedSize > QUIZ_LIMIT) {
    throw new Error('Quiz w pakiecie ma ponad 3 MB tekstu. Podziel go na mniejsze quizy.');
  }
  const unpacked = uploads.reduce((sum, { entry }) => sum + entry.uncompressedSize, 0);
  if (unpacked > UNPACKED_LIMIT) throw new Error('Pakiet po rozpakowaniu jest za duży');
}

async function findPlaces(packed: readonly Packed[], uploadsDir: string): Promise<Upload[]> {
  const taken = new Set(packed.map(({ name }) => name));
  async function placeOf({ name, entry }: Packed, number = 1): Promise<Upload> {
    const numbered = number === 1 ? name : name.replace(/(\.[^./]*)?$/, `-${number}$1`);
    // Windows nie zapisze „Co to?.mp3”, a dwukropek otworzyłby w nim ukryty strumień innego pliku.
    const storedAs = process.platform === 'win32' ? numbered.replace(/[:*?"<>|]/g, '_') : numbered;
    const isStored = await holdsTheSame(join(uploadsDir, storedAs), entry);
    const isTaken =
      (storedAs !== name && taken.has(storedAs)) || (!isStored && (await isFile(uploadsDir, storedAs)));
    return isTaken ? placeOf({ name, entry }, number + 1) : { name, entry, storedAs, isStored };
  }
  const uploads: Upload[] = [];
  for (const one of packed) {
    const upload = await placeOf(one);
    taken.add(upload.storedAs);
    uploads.push(upload);
  }
  return uploads;
}

async function readQuiz(
  zip: ZipFile,
  { entry }: Packed,
  places: ReadonlyMap<string, string>,
): Promise<unknown> {
  /** Adres komputera, z którego przyjechał pakiet, tutaj by nie działał. */
  const fromHere = (_key: string, value: unknown) => {
    if (typeof value !== 'string') return value;
    const [, computer, name = value] = /^(https?:\/\/[^/]+)?\/?uploads\/(.+)/.exec(withoutQuery(value)) ?? [];
    const storedAs = places.get(name);
    return storedAs && (computer || storedAs !== name) ? `/uploads/${storedAs}` : value;
  };
  try {
    return JSON.parse(await text(await zip.openReadStreamPromise(entry)), fromHere);
  } catch (cause) {
    throw new Error('Plik quiz.json w pakiecie jest uszkodzony', { cause });
  }
}

async function unpackAll(zip: ZipFile, uploads: readonly Upload[], uploadsDir: string) {
  await mkdir(join(uploadsDir, WAITING_ROOM), { recursive: true });
  const folder = await mkdtemp(join(uploadsDir, WAITING_ROOM, 'pakiet-'));
  const fresh = uploads.filter(({ isStored }) => !isStored);
  try {
    for (const { storedAs, entry } of fresh) await unpack(zip, entry, join(folder, storedAs));
    for (const { storedAs } of fresh) {
      await mkdir(dirname(join(uploadsDir, storedAs)), { recursive: true });
      await putInPlace(join(folder, storedAs), join(uploadsDir, storedAs));
    }
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}

/** Folder o nazwie pliku (albo odwrotnie) przerwałby przenoszenie w połowie. */
async function isFile(uploadsDir: string, name: string): Promise<boolean> {
  const found = await stat(join(uploadsDir, name)).catch(({ code }: NodeJS.ErrnoException) => code);
  if (found === 'ENOTDIR' || (typeof found === 'object' && found.isDirectory())) {
    throw new Error(`Nazwa z pakietu jest już zajęta przez coś innego: ${name}`);
  }
  return typeof found === 'object';
}

async function unpack(zip: ZipFile, entry: Entry, target: string) {
  await mkdir(dirname(target), { recursive: true });
  try {
    await pipeline(await zip.openReadStreamPromise(entry), createWriteStream(target, { flush: true }));
  } catch (error) {
    if ((error as NodeJS.ErrnoException).syscall) throw error;
    damaged(error);
  }
  if (!(await holdsTheSame(target, entry))) damaged();
}

/** Ten sam quiz bywa wczytywany wiele razy: plik, który już jest, zostaje nietknięty. */
async function holdsTheSame(path: string, { uncompressedSize, crc32: sum }: Entry): Promise<boolean> {
  const found = await stat(path).catch(() => undefined);
  if (!found?.isFile() || found.size !== uncompressedSize) return false;
  let actual = 0;
  for await (const chunk of createReadStream(path)) actual = crc32(chunk, actual);
  return actual === sum;
}

function damaged(cause?: unknown): never {
  throw new Error('Plik nie jest archiwum ZIP albo jest uszkodzony', { cause });
}
