import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { basename, join } from 'node:path';
import { parseJson, withoutJson } from '../../common/json.ts';
import type { Core } from '../core.ts';
import { type RelatedFiles, relatedFiles } from '../media/references.ts';
import { amendDocument, renameDocument, saveDocument, tellMark } from './documents.ts';
import { inPlainWords, putInPlace } from './json-file.ts';
import { moveUserPathsToTrash } from './recycle-bin.ts';

export interface NamedSetsOptions {
  /** Folder w katalogu danych: jedyny, do którego się pisze. */
  folder: string;
  /** Folder w `public/` z wbudowanymi zestawami; zapis gospodarza o tej samej nazwie je zasłania. */
  builtIn?: string;
  /** Folder w `public/`, do którego w pracy nad programem wracają zapisy; zwykle ten sam co `builtIn`. */
  mirror?: string;
  /** Które nazwy folder widzi i przyjmuje; nigdy więcej niż `isSetName`. */
  accepts?: (name: string) => boolean;
}

/** Folder plików JSON. Nazwy są z rozszerzeniem; trasy, teksty i kształt zestawu należą do pokoju. */
export interface NamedSets {
  /** Zapisane i wbudowane, każda nazwa raz, po kodach znaków. */
  list(): string[];
  /** Ścieżka zestawu, bez względu na wielkość liter; najpierw z katalogu danych. */
  find(name: string): string | undefined;
  /** Ścieżka pliku gospodarza o dokładnie tej nazwie. */
  own(name: string): string | undefined;
  /** Treść pliku; `undefined`, gdy go nie ma. Uszkodzony rzuca błąd parsera. */
  load(name: string): unknown;
  /** Praca gospodarza; odmawia, gdy strona zaczęła od innego pliku, niż tu teraz leży. */
  save(name: string, content: unknown): Promise<void>;
  /** Program sam dopisuje coś do pliku, który gospodarz może mieć otwarty. */
  amend(name: string, content: unknown): Promise<void>;
  /** Rzuca błąd, gdy nowa nazwa jest zajęta. */
  rename(from: string, to: string): Promise<void>;
  media(name: string): Promise<RelatedFiles>;
  /** Do Kosza; `false`, gdy gospodarz nie ma takiego pliku. */
  remove(name: string): Promise<boolean>;
}

/** Nazwa, która nie wyjdzie poza folder; same kropki („I co dalej...”) nie szkodzą.
 * Dwukropek otworzyłby w Windows ukryty strumień innego pliku. */
export function isSetName(name: string, platform: string = process.platform): boolean {
  const forbidden = platform === 'win32' ? /[/\\:]/ : /[/\\]/;
  return /^.+\.json$/i.test(name) && !forbidden.test(name) && !name.includes('\0');
}

/** Dla gier, które nie przyjmują też dwóch kropek z rzędu. */
export const isStrictSetName = (name: string): boolean => isSetName(name) && !name.includes('..');

/** To, co wpisał gospodarz, jako nazwa pliku; `undefined`, gdy się nie nadaje. */
export function setFileName(typed: unknown, platform: string = process.platform): string | undefined {
  if (typeof typed !== 'string') return undefined;
  // Windows nie zapisze „Kto zna Anię?”, a gdzie indziej pod taką nazwą może już leżeć zestaw.
  const allowed = platform === 'win32' ? typed.replace(/[:*?"<>|]/g, '') : typed;
  const name = `${withoutJson(allowed.trim())}.json`;
  return isSetName(name) ? name : undefined;
}

/** `existsSync` nie rzuca błędu także przy nazwie za długiej dla dysku. */
const isFile = (path: string) => existsSync(path) && statSync(path).isFile();

function namesIn(folder: string): string[] {
  if (!statSync(folder, { throwIfNoEntry: false })?.isDirectory()) return [];
  return readdirSync(folder).filter((name) => isSetName(name) && isFile(join(folder, name)));
}

export function createNamedSets(
  { places, devSync, liveContent }: Pick<Core, 'places' | 'devSync' | 'liveContent'>,
  { folder, builtIn, mirror = builtIn, accepts = () => true }: NamedSetsOptions,
): NamedSets {
  const ownDir = join(places.dataDir, folder);
  const dirs = builtIn ? [ownDir, join(places.publicDir, builtIn)] : [ownDir];
  const isAllowed = (name: string) => isSetName(name) && accepts(name);
  const visibleIn = (dir: string) => namesIn(dir).filter(isAllowed);
  const mirrored = (name: string) => `public/${mirror}/${name}`;

  function target(name: string): string {
    if (!isAllowed(name)) throw new Error('Nieprawidłowa nazwa pliku');
    return join(ownDir, name);
  }

  const own = (name: string) => (isAllowed(name) && isFile(target(name)) ? target(name) : undefined);

  function find(name: string): string | undefined {
    for (const dir of dirs) {
      const names = visibleIn(dir);
      const found = names.includes(name)
        ? name
        : names.find((each) => each.toLowerCase() === name.toLowerCase());
      if (found) return join(dir, found);
    }
    return undefined;
  }

  const writing = (write: typeof saveDocument) => async (name: string, content: unknown) => {
    const text = JSON.stringify(content, null, 2);
    await write(target(name), text);
    if (mirror) devSync.devSyncWriteData(mirrored(name), text);
  };

  return {
    list: () => [...new Set(dirs.flatMap(visibleIn))].sort(),
    find,
    own,
    load(name) {
      const path = find(name);
      if (!path) return undefined;
      // Wbudowanego zestawu zapis nie zastępuje, więc liczy się tylko plik gospodarza.
      tellMark(target(basename(path)));
      return parseJson(readFileSync(path, 'utf8'));
    },
    save: writing(saveDocument),
    amend: writing(amendDocument),
    async rename(from, to) {
      const taken = own(to);
      // Tam, gdzie system nie rozróżnia wielkości liter, „zajęta” nazwa bywa tym samym plikiem.
      if (taken && statSync(taken).ino !== statSync(target(from)).ino)
        throw new Error('Taka nazwa już istnieje');
      await renameDocument(target(from), target(to), () => putInPlace(target(from), target(to))).catch(
        (error) => {
          throw inPlainWords(error);
        },
      );
      if (mirror) devSync.devSyncRename(mirrored(from), mirrored(to));
    },
    async media(name) {
      const path = find(name);
      if (!path) return { files: [], safeFiles: [], sharedFiles: [] };
      return relatedFiles({ places, liveContent }, path);
    },
    async remove(name) {
      const path = own(name);
      if (!path) return false;
      await moveUserPathsToTrash(path);
      if (isFile(path)) throw new Error('plik nadal jest na dysku');
      if (mirror) await devSync.devSyncDelete(mirrored(name));
      return true;
    },
  };
}
