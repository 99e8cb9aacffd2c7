import { readdir, readFile, realpath, stat } from 'node:fs/promises';
import { join, posix } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { _getThumbnailPath, withoutQuery } from '../../common/upload-names.ts';
import type { Core } from '../core.ts';
import { HASH_INDEX_FILE } from './hash-index.ts';

/** Wbudowane efekty: strony proszą o nie same, choć nie wymienia ich żaden plik. */
const SOUNDS_OF_PAGES = 'sfx';

/** Także kopie odkładane obok: `quiz.json.uszkodzony-…` ktoś może chcieć odzyskać. */
const JSON_FILE = /\.json(\.|$)/i;
const MEDIA_FILE = /\.(mp3|wav|ogg|vdjsample|flac|aac|m4a|webp|jpe?g|png|gif)$/i;

/** Tyle znaków przeszukuje się naraz. */
const SLICE = 100_000;

type Scan = (text: string, references: Set<string>) => void;

interface ScanOptions {
  scan?: Scan;
  /** Plik, którego się nie liczy, na przykład quiz właśnie usuwany. */
  except?: string;
}

/** Dopisuje ścieżki w uploads, które tekst wymienia, i ich miniatury; nie sprawdza, czy pliki istnieją. */
export function _addUploadRefsFromText(text: string, references: Set<string>): void {
  const add = (address = '') => {
    const path = withoutQuery(address).replace(/^\/+/, '');
    if (path === '' || path.includes('..')) return;
    references.add(path).add(_getThumbnailPath(path));
  };
  for (const [, path] of text.matchAll(/\/uploads\/([^"'\s,\\]+)/g)) add(path);
  // Pakiety z edytora offline mają w nazwach spacje, przecinki i apostrofy.
  for (const [, path = ''] of text.matchAll(/"(?:https?:\/\/[^/"\\]+)?\/uploads\/((?:[^"\\]|\\.)+)"/g)) {
    add(decoded(unescaped(path)));
  }
  for (const [, value = ''] of text.matchAll(/"file"\s*:\s*"((?:[^"\\]|\\.)+)"/g)) {
    const name = unescaped(value);
    if (MEDIA_FILE.test(name) && !name.includes('..')) references.add(name);
  }
}

/** Brak pliku niczego nie wnosi, ale plik nie do odczytania mógłby wymieniać to, co ktoś zaraz usunie. */
const ifExists = <T>(path: string, reading: Promise<T>): Promise<T | undefined> =>
  reading.catch((cause: NodeJS.ErrnoException) => {
    if (cause.code === 'ENOENT') return undefined;
    throw new Error(`Nie można odczytać ${path}, a może tam być coś, co używa plików z biblioteki`, {
      cause,
    });
  });

export async function _readTextIfExists(
  file: string,
  references: Set<string>,
  scan: Scan = _addUploadRefsFromText,
): Promise<void> {
  const text = (await ifExists(file, readFile(file, 'utf8'))) ?? '';
  for (let start = 0; start < text.length; ) {
    // Tnie między wartościami, żeby długi plik nie zatrzymał gry.
    const cut = text.indexOf('",', start + SLICE);
    const end = cut < 0 ? text.length : cut + 2;
    scan(text.slice(start, end), references);
    start = end;
    await nextTurn();
  }
}

export async function _scanJsonDirectoryRecursive(
  folder: string,
  references: Set<string>,
  { scan, except }: ScanOptions = {},
): Promise<void> {
  for await (const file of jsonFilesIn(folder)) {
    if (file !== except) await _readTextIfExists(file, references, scan);
  }
}

export async function* jsonFilesIn(folder: string, visited = new Set<string>()): AsyncGenerator<string> {
  const place = await realpath(folder).catch(() => undefined);
  if (place === undefined || visited.has(place)) return;
  visited.add(place);
  for (const entry of (await ifExists(folder, readdir(folder, { withFileTypes: true }))) ?? []) {
    const path = join(folder, entry.name);
    // Folder quizów bywa skrótem do dysku w chmurze.
    const kind = entry.isSymbolicLink() ? await stat(path).catch(() => undefined) : entry;
    if (kind?.isDirectory()) yield* jsonFilesIn(path, visited);
    // Indeks wymienia wszystko, co jest w uploads.
    else if (kind?.isFile() && JSON_FILE.test(entry.name) && !entry.name.startsWith(HASH_INDEX_FILE)) {
      yield path;
    }
  }
}

/** Pliki biblioteki jako ścieżki względem `folder`; nazwy z kropką na początku serwer ma dla siebie. */
export async function _listRelativeFilesInUploadsTree(folder: string, inside = ''): Promise<string[]> {
  const files: string[] = [];
  for (const entry of await readdir(join(folder, inside), { withFileTypes: true })) {
    const path = posix.join(inside, entry.name);
    if (entry.name.startsWith('.')) continue;
    if (entry.isDirectory()) files.push(...(await _listRelativeFilesInUploadsTree(folder, path)));
    else if (entry.isFile()) files.push(path);
  }
  return files;
}

/**
 * Wszystko, czego nie wolno usunąć: pliki biblioteki wymienione w jakimkolwiek pliku JSON
 * z danych, w dowolnym polu i zapisie, i te, których któryś pokój właśnie używa.
 */
export async function getAllFilesReferencedByQuizzes(
  { places: { dataDir, uploadsDir, publicDir }, liveContent }: Pick<Core, 'places' | 'liveContent'>,
  except?: string,
): Promise<Set<string>> {
  const builtIn = join(publicDir, 'uploads');
  const sounds = await ifExists(builtIn, _listRelativeFilesInUploadsTree(builtIn, SOUNDS_OF_PAGES));
  const references = new Set(sounds);
  const findNames = createNameSearch(await _listRelativeFilesInUploadsTree(uploadsDir));
  const scan: Scan = (text) => {
    _addUploadRefsFromText(text, references);
    findNames(text, references);
  };
  await _scanJsonDirectoryRecursive(dataDir, references, { scan, except });
  scan(JSON.stringify(liveContent()), references);
  return references;
}

/** Szuka w tekście nazw plików, które są na dysku: samych, w ścieżce albo zakodowanych w adresie. */
function createNameSearch(files: readonly string[]): Scan {
  const byName = new Map<string, string[]>();
  for (const file of files) {
    const name = folded(posix.basename(file));
    byName.set(name, [...(byName.get(name) ?? []), file]);
  }
  const names = [...byName.keys()];
  const endings = new Set(names.map((name) => posix.extname(name) || name));
  const lengths = new Set(names.map((name) => name.length));

  function search(text: string, references: Set<string>) {
    for (const ending of endings) {
      for (let at = text.indexOf(ending); at >= 0; at = text.indexOf(ending, at + 1)) {
        const end = at + ending.length;
        for (const length of lengths) {
          const start = end - length;
          if (start < 0 || continuesName(text[start - 1])) continue;
          for (const file of byName.get(text.slice(start, end)) ?? []) references.add(file);
        }
      }
    }
  }

  return (text, references) => {
    const plain = unescaped(text);
    const address = decoded(plain);
    search(folded(plain), references);
    if (address !== plain) search(folded(address), references);
  };
}

/** `1718-kot.webp` to nie `kot.webp`. */
const continuesName = (sign = '') => /[\p{L}\p{N}_.-]/u.test(sign);

/** Windows i Mac nie odróżniają wielkości liter, a Mac zapisuje polskie litery po swojemu. */
const folded = (text: string) => text.normalize('NFC').toLowerCase();

const unescaped = (json: string) =>
  json.replace(/\\(?:u([0-9a-f]{4})|(.))/gi, (_, code?: string, sign = '') =>
    code ? String.fromCharCode(Number.parseInt(code, 16)) : /[bfnrt]/.test(sign) ? ' ' : sign,
  );

const decoded = (address: string) =>
  address.replace(/(?:%[0-9a-f]{2})+/gi, (codes) => {
    try {
      return decodeURIComponent(codes);
    } catch {
      return codes;
    }
  });

/** Pliki biblioteki, które wymienia jeden zestaw: tylko jego własne i te, których używa też coś innego. */
export interface RelatedFiles {
  files: string[];
  safeFiles: string[];
  sharedFiles: string[];
}

async function getFilesFromQuiz(path: string): Promise<string[]> {
  const references = new Set<string>();
  _addUploadRefsFromText(await readFile(path, 'utf8'), references);
  return [...references];
}

export async function relatedFiles(
  core: Pick<Core, 'places' | 'liveContent'>,
  path: string,
): Promise<RelatedFiles> {
  const files = await getFilesFromQuiz(path);
  const elsewhere = await getAllFilesReferencedByQuizzes(core, path);
  return {
    files,
    safeFiles: files.filter((file) => !elsewhere.has(file)),
    sharedFiles: files.filter((file) => elsewhere.has(file)),
  };
}
