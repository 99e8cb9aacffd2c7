/*
 * Keeps the host's music games in one JSON file and guards what is already in it. A read brings in
 * the old lists until `legacyImport` shows that this has been done, and both reading and saving
 * set aside a copy of content that cannot be understood. A one-time repair of the decade games
 * runs while the store is being created, before either function is handed out, and a marker file
 * records that it is finished.
 */
import { existsSync, readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, join, resolve } from 'node:path';
import { parseJson } from '../../core/common/json.ts';
import { readRecord, recordsOf, textOf, type UnknownRecord } from '../../core/common/read.ts';
import { macLogFolder } from '../../core/server/storage/data-paths.ts';
import { saveDocument, tellMark } from '../../core/server/storage/documents.ts';
import { readJson, writeJsonSync, writeWholeSync } from '../../core/server/storage/json-file.ts';
import type { Places } from '../../core/server/storage/places.ts';
import { isDecadesGame, repairDecadesGame } from '../common/decades-repair.ts';
import {
  addLegacyMusicGames,
  cleanMusicGame,
  DAMAGED,
  type LegacyList,
  type MusicGame,
} from '../common/studio.ts';
import { readTrackList, readTracks } from '../common/tracks.ts';

/**
 * Written as `legacyImport` after the import. Any other value in the file, or none, makes the next
 * read bring in the old lists again.
 */
const IMPORTED = 2;

/** Plik z grami studia. Powstaje przy pierwszym odczycie, ze starych list. */
export function createStudioFile({ dataDir, publicDir }: Places, oldLists: () => LegacyList[]) {
  const file = join(dataDir, 'music-games.json');
  const marker = join(dataDir, 'dekady-poprawka-2026-11-29b.done');

  /** Każda inna treść dostaje własną kopię, bo następny zapis zastąpi plik. */
  function keepDamaged(content: Buffer): string {
    const day = new Date().toISOString().slice(0, 10);
    // Looks for a copy with the same content or the first free name: the plain dated one, then
    // `-2`, `-3` and so on. Reading the same damaged file repeatedly on one day therefore leaves
    // one copy, while different content gets the next number.
    for (let number = 1; ; number++) {
      const copy = join(dataDir, `music-games.uszkodzony-${day}${number > 1 ? `-${number}` : ''}.json`);
      if (!existsSync(copy)) writeWholeSync(copy, content);
      // The copy is read back even right after writing, so a name is returned only when the bytes
      // on disk match.
      if (readFileSync(copy).equals(content)) return basename(copy);
    }
  }

  function readStored(): UnknownRecord | { damaged: string } {
    // A missing file means no games yet, which is not the same as damage.
    if (!existsSync(file)) return {};
    const content = readFileSync(file);
    try {
      const stored = readRecord(parseJson(content.toString()));
      // Valid JSON without a list of games is thrown into the same `catch` as unreadable text, so
      // it is copied and reported in the same way.
      if (!Array.isArray(stored?.games)) throw new Error('brak listy gier');
      return { games: stored.games, legacyImport: stored.legacyImport };
    } catch (error) {
      const { message } = error as Error;
      console.warn('⚠️ music-games.json:', message);
      const kept = `Nic nie zostało nadpisane — kopia: ${keepDamaged(content)}.`;
      return { damaged: `${DAMAGED} ${kept}` };
    }
  }

  /** Poprawka dekad jest dla plików z dawnych wydań; w nowym zmieniałaby odpowiedzi gospodarza. */
  function markIfNew() {
    // Has to run before the games file is written, because its absence is what tells a new
    // installation from an old one.
    if (!existsSync(file) && !existsSync(marker)) writeWholeSync(marker, reportText([], []));
  }

  function loadMusicGames(): MusicGame[] {
    const stored: UnknownRecord = readStored();
    // Stops before the import below, which would otherwise write over the damaged file.
    if (stored.damaged) throw new Error(String(stored.damaged));
    const present = recordsOf(stored.games).map(cleanMusicGame);
    tellMark(file);
    if (stored.legacyImport === IMPORTED) return present;
    const games = addLegacyMusicGames(present, oldLists());
    // A failed write is only logged: the caller still gets the games, and the import is tried
    // again at the next read because the file does not yet say it was done.
    try {
      markIfNew();
      writeJsonSync(file, { legacyImport: IMPORTED, games });
      tellMark(file);
    } catch (error) {
      console.warn('⚠️ music-games.json:', (error as Error).message);
    }
    return games;
  }

  function saveMusicGames(games: readonly MusicGame[]): Promise<void> {
    // Odczyt odkłada kopię uszkodzonego pliku.
    readStored();
    markIfNew();
    return saveDocument(file, JSON.stringify({ legacyImport: IMPORTED, games }, null, 2));
  }

  function fixDekadyOnce() {
    const referenceFile = join(publicDir, 'deziz-oruduzi-configs', 'Dekady_PL.json');
    // Runs only if it has not been done before and both the games and the reference list are
    // there.
    if (existsSync(marker) || !existsSync(file) || !existsSync(referenceFile)) return;
    const reference = readTrackList(readJson(referenceFile)).banks?.[1]?.tracks ?? [];
    // The raw text is kept so that the backup holds the file exactly as it was before the repair.
    const before = readFileSync(file, 'utf8');
    const stored: unknown = JSON.parse(before);
    const repairs = recordsOf(readRecord(stored)?.games).flatMap((game) => {
      const tracks = readTracks(game.tracks);
      if (!isDecadesGame(textOf(game.name), tracks)) return [];
      const repair = repairDecadesGame(textOf(game.name), tracks, reference);
      Object.assign(game, { tracks: repair.tracks });
      return [repair];
    });
    // With no decade game in the file the marker is not written, so the next start looks again. A
    // game that was checked but needed no change does lead to the marker.
    if (repairs.length === 0) return;
    const changes = repairs.flatMap((repair) => repair.changes);
    if (changes.length > 0) {
      writeWholeSync(join(dataDir, 'music-games.przed-poprawka-dekady-2.json'), before);
      writeJsonSync(file, stored);
    }
    const pairs = repairs.flatMap((repair) => repair.report);
    // Written after the backup and the repaired file. If either of those writes throws, there is
    // no marker and the repair is tried again at the next start.
    writeWholeSync(marker, reportText(changes, pairs));
    console.log('🎵 Dekady — poprawka odpowiedzi:', changes.join(' | ') || 'bez zmian');
    // Only this one data folder gets a copy of the report among the logs; a run with another data
    // directory leaves nothing there.
    if (resolve(dataDir) === join(homedir(), 'Library', 'Application Support', 'ventorix')) {
      writeWholeSync(join(macLogFolder(), 'dekady-pary.txt'), readFileSync(marker));
    }
  }

  // A failed repair must not take the whole store down with it, so it ends as a warning and the
  // functions below are still returned.
  try {
    fixDekadyOnce();
  } catch (error) {
    console.warn('⚠️ Dekady — poprawka:', (error as Error).message);
  }
  return { loadMusicGames, saveMusicGames };
}

const reportText = (changes: readonly string[], pairs: readonly string[]) =>
  [
    new Date().toISOString(),
    'Zmiany:',
    changes.join('\n') || 'bez zmian',
    '',
    'Pary po poprawce (? = brak w starej wersji):',
    ...pairs,
    '',
  ].join('\n');
