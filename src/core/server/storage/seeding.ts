import { existsSync, mkdirSync, readdirSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { readList, readRecord, readText } from '../../common/read.ts';
import { writeWholeSync } from './json-file.ts';
import type { Places } from './places.ts';

const DATA_FOLDERS = ['quizzes', 'party-quizzes', 'uploads', 'familiada', 'milionerzy', 'prezentacje'];

/** Rodzina wbudowanych plików: te, których brakuje w folderze danych, są kopiowane przy każdym starcie. */
interface Family {
  /** Ścieżki w `public/`, takie same jak w folderze danych. */
  files: (publicDir: string) => string[];
  /** Wiersz logu; po dwukropku dostaje nazwę pliku. */
  copied: string;
  /** Co robi nieudana kopia: kończy całe kopiowanie, nic albo ostrzega i pozwala iść dalej. */
  failure: 'ends' | 'ignored' | { warning: string };
}

/** Zamknięty spis: nowa gra czyta wbudowane zestawy wprost z `public/`, przez `builtIn` w `createNamedSets`. */
const families: Family[] = [
  { files: jsonIn('quizzes'), copied: 'Skopiowano quiz z aplikacji:', failure: 'ends' },
  { files: familiadaLists, copied: 'Skopiowano listę Familiady:', failure: 'ends' },
  { files: jsonIn('milionerzy'), copied: 'Skopiowano zestaw Milionerzy:', failure: 'ends' },
  {
    files: jsonIn('party-quizzes'),
    copied: 'Skopiowano Party Quiz z aplikacji:',
    failure: { warning: 'Party Quiz – nie skopiowano' },
  },
  {
    files: jsonIn('razaviv-izora-configs'),
    copied: 'Skopiowano listę Vavedor Erera (nowy plik):',
    failure: { warning: 'Vavedor Erera – nie skopiowano' },
  },
  {
    files: () => ['razaviv-izora-last.json'],
    copied: 'Skopiowano domyślny wybór banku Vavedor Erera',
    failure: 'ignored',
  },
  {
    files: jsonIn('ovra-sampler-configs'),
    copied: 'Skopiowano konfigurację Ovra Sampler (nowy plik):',
    failure: 'ends',
  },
  {
    files: jsonIn('deziz-oruduzi-configs'),
    copied: 'Skopiowano listę Bitwy wokalnej (nowy plik):',
    failure: 'ends',
  },
  { files: jsonIn('kolvator-configs'), copied: 'Skopiowano listę Kolvator (nowy plik):', failure: 'ends' },
  {
    files: jsonIn('prezentacje'),
    copied: 'Skopiowano prezentację z builda:',
    failure: { warning: 'Prezentacje – nie skopiowano' },
  },
  {
    files: () => ['ovra-sampler-bank-assignment.json'],
    copied: 'Skopiowano domyślne przypisanie banków Ovra Sampler',
    failure: 'ignored',
  },
];

const musicMedia: Family = {
  files: mediaOfMusicConfigs,
  copied: 'Skopiowano plik do banków (nowy):',
  failure: { warning: 'Nie skopiowano' },
};

export class DataFolderError extends Error {}

/** Bez tych folderów nie ma gdzie zapisywać, więc błąd zatrzymuje start. */
export function createDataFolders({ dataDir }: Places): void {
  for (const name of DATA_FOLDERS) {
    const folder = join(dataDir, name);
    try {
      mkdirSync(folder, { recursive: true });
    } catch (cause) {
      const reason = (cause as Error).message;
      throw new DataFolderError(
        `Nie można utworzyć folderu danych ${folder} (sprawdź prawa zapisu): ${reason}`,
        {
          cause,
        },
      );
    }
  }
}

export function readAppVersion({ appDir }: Places): string | undefined {
  return readText(readRecord(parseFile(join(appDir, 'package.json')))?.version)?.trim() || undefined;
}

export function seedBuiltInContent(places: Places, version: string | undefined): void {
  try {
    for (const family of families) copyMissing(family, places);
    if (version) stampVersion(places, version);
    copyMissing(musicMedia, places);
  } catch (error) {
    console.warn('   ⚠️ Nie udało się skopiować plików z aplikacji:', (error as Error).message);
  }
}

function copyMissing({ files, copied, failure }: Family, { publicDir, dataDir }: Places): void {
  for (const file of files(publicDir)) {
    const source = join(publicDir, file);
    const target = join(dataDir, file);
    if (!existsSync(source) || existsSync(target)) continue;
    try {
      // Przerwany start nie może zostawić połowy pliku: istniałaby, więc nikt by jej nie dokończył.
      writeWholeSync(target, readFileSync(source));
      console.log(`   📋 ${copied}`, ...(copied.endsWith(':') ? [basename(file)] : []));
    } catch (error) {
      if (failure === 'ends') throw error;
      if (failure !== 'ignored') {
        console.warn(`   ⚠️ ${failure.warning}`, basename(file), (error as Error).message);
      }
    }
  }
}

function stampVersion({ dataDir }: Places, version: string): void {
  const stamp = join(dataDir, '.configs-synced-version');
  try {
    if (readFile(stamp)?.trim() === version) return;
    writeWholeSync(stamp, version);
    const kept = '– dane użytkownika zachowane, dodano tylko nowe pliki';
    console.log('   📋 Nowa wersja aplikacji:', version, kept);
  } catch {
    // Stempel służy tylko temu wierszowi logu.
  }
}

function jsonIn(folder: string) {
  return (publicDir: string): string[] => {
    const source = join(publicDir, folder);
    if (!existsSync(source)) return [];
    return readdirSync(source, { withFileTypes: true })
      .filter((entry) => !entry.isDirectory() && /\.json$/i.test(entry.name))
      .map((entry) => `${folder}/${entry.name}`);
  };
}

/** Złota lista nie jest tu kopiowana: ma własne scalanie z listą gospodarza. */
function familiadaLists(publicDir: string): string[] {
  return jsonIn('familiada')(publicDir).filter((file) => !/\/familiada-golden\.json$/i.test(file));
}

/** Muzyka i obrazy, które wymieniają wbudowane zestawy gier muzycznych. */
function mediaOfMusicConfigs(publicDir: string): string[] {
  const folders = [
    'ovra-sampler-configs',
    'razaviv-izora-configs',
    'deziz-oruduzi-configs',
    'kolvator-configs',
  ];
  const configs = [...folders.flatMap((folder) => jsonIn(folder)(publicDir)), 'ovra-sampler-config.json'];
  const names = new Set(configs.flatMap((file) => mediaIn(parseFile(join(publicDir, file)))));
  return [...names].map((name) => `uploads/${name}`);
}

function mediaIn(value: unknown): string[] {
  const inside = Object.values(readList(value) ?? readRecord(value) ?? {}).flatMap(mediaIn);
  const { audio, screenGraphic, image } = readRecord(value) ?? {};
  const own = [audio, screenGraphic, image].filter(
    (address): address is string => typeof address === 'string' && /^\/?uploads\//.test(address),
  );
  return [...own.map((address) => basename(address)), ...inside];
}

const readFile = (path: string): string | undefined => {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    return undefined;
  }
};

/** Brak pliku i uszkodzony plik znaczą tu to samo; to treść programu, nie gospodarza. */
function parseFile(path: string): unknown {
  try {
    return JSON.parse(readFile(path) ?? 'null');
  } catch {
    return undefined;
  }
}
