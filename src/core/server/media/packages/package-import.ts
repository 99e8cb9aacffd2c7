import { createReadStream, createWriteStream } from 'node:fs';
import { mkdir, mkdtemp, rename, rm, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { text } from 'node:stream/consumers';
import { pipeline } from 'node:stream/promises';
import { crc32 } from 'node:zlib';
import { type Entry, getFileNameLowLevel, openPromise, type ZipFile } from 'yauzl';
import { isSafeName } from './package-names.ts';

/** Obrazy i dźwięki prawie się nie kurczą: archiwum, z którego robi się więcej, ktoś podłożył. */
const UNPACKED_LIMIT = 1024 ** 3;
/** Quiz wchodzi do pamięci w całości. */
const QUIZ_LIMIT = 100 * 1024 ** 2;

/** Rozpakowywane pliki czekają tu, aż cały pakiet okaże się dobry. */
export const WAITING_ROOM = '.import';

interface Packed {
  name: string;
  entry: Entry;
}

/** Zwraca quiz z pakietu; `undefined`, gdy go w nim nie ma. Pliki trafiają do uploads wszystkie albo żaden. */
export async function importPackage(
  archive: string,
  uploadsDir: string,
  replaced: (name: string) => Promise<void>,
): Promise<unknown> {
  // Nazwy dekodujemy sami: biblioteka odrzuca cały pakiet za jedną złą, a wystarczy ją pominąć.
  const zip = await openPromise(archive, { decodeStrings: false, autoClose: false }).catch(damaged);
  try {
    const entries = await listFiles(zip).catch(damaged);
    const quiz = entries.find(({ name }) => name === 'quiz.json' || name.endsWith('/quiz.json'));
    if (!quiz) return undefined;
    const uploads = uploadsAmong(entries);
    checkSizes(quiz, uploads);
    const payload = await readQuiz(zip, quiz, new Set(uploads.map(({ name }) => name)));
    await unpackAll(zip, uploads, uploadsDir, replaced);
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
  const unpacked = uploads.reduce((sum, { entry }) => sum + entry.uncompressedSize, 0);
  if (quiz.entry.uncompressedSize > QUIZ_LIMIT || unpacked > UNPACKED_LIMIT) {
    throw new Error('Pakiet po rozpakowaniu jest za duży');
  }
}

async function readQuiz(zip: ZipFile, { entry }: Packed, packed: ReadonlySet<string>): Promise<unknown> {
  /** Adres komputera, z którego przyjechał pakiet, tutaj by nie działał. */
  const fromHere = (_key: string, value: unknown) => {
    const name = typeof value === 'string' && /^https?:\/\/[^/]+\/uploads\/([^/?#]+)/.exec(value)?.[1];
    return name && packed.has(name) ? `/uploads/${name}` : value;
  };
  try {
    return JSON.parse(await text(await zip.openReadStreamPromise(entry)), fromHere);
  } catch (cause) {
    throw new Error('Plik quiz.json w pakiecie jest uszkodzony', { cause });
  }
}

async function unpackAll(
  zip: ZipFile,
  uploads: readonly Packed[],
  uploadsDir: string,
  replaced: (name: string) => Promise<void>,
) {
  await mkdir(join(uploadsDir, WAITING_ROOM), { recursive: true });
  const folder = await mkdtemp(join(uploadsDir, WAITING_ROOM, 'pakiet-'));
  try {
    const ready: string[] = [];
    for (const { name, entry } of uploads) {
      if (await holdsTheSame(join(uploadsDir, name), entry)) continue;
      await requireRoomFor(uploadsDir, name);
      await unpack(zip, entry, join(folder, name));
      ready.push(name);
    }
    for (const name of ready) {
      await mkdir(dirname(join(uploadsDir, name)), { recursive: true });
      await rename(join(folder, name), join(uploadsDir, name));
      await replaced(name);
    }
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}

/** Folder o nazwie pliku (albo odwrotnie) przerwałby przenoszenie w połowie. */
async function requireRoomFor(uploadsDir: string, name: string) {
  const taken = await stat(join(uploadsDir, name)).then(
    (found) => found.isDirectory(),
    ({ code }: NodeJS.ErrnoException) => code === 'ENOTDIR',
  );
  if (taken) throw new Error(`Nazwa z pakietu jest już zajęta przez coś innego: ${name}`);
}

async function unpack(zip: ZipFile, entry: Entry, target: string) {
  await mkdir(dirname(target), { recursive: true });
  try {
    await pipeline(await zip.openReadStreamPromise(entry), createWriteStream(target));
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
