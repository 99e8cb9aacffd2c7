/*
 * Keeps the named JSON configs of one music game in their own folder and, in a separate file, the
 * name used last. Handlers wrapped in `route` share one queue with `inTurn`, so a request that
 * reads, checks and then writes is not mixed with another. The methods don't enter that queue by
 * themselves, so work outside a route has to be passed to `inTurn`. The two request helpers at the
 * end supply the cleaned names the folder expects.
 */
import { join } from 'node:path';
import type { Request } from 'express';
import { readRecord, textOf, type UnknownRecord } from '../../core/common/read.ts';
import type { Core } from '../../core/server/core.ts';
import { createQueue } from '../../core/server/in-turn.ts';
import { Refusal } from '../../core/server/refusal.ts';
import { tellMark } from '../../core/server/storage/documents.ts';
import { readJson, writeJson } from '../../core/server/storage/json-file.ts';
import { createNamedSets } from '../../core/server/storage/named-sets.ts';
import type { MusicGameInfo } from '../common/games.ts';
import { DEFAULT_NAME, safeConfigName } from '../common/names.ts';
import { answer, asked, bodyOf } from './answers.ts';

/** Zestawy albo listy jednej gry i nazwa ostatnio używanej. Nazwy przychodzą tu już oczyszczone. */
export function createConfigFolder(core: Core, { slug }: MusicGameInfo, { mirrored = true } = {}) {
  const folder = `${slug}-configs`;
  const files = createNamedSets(core, { folder, mirror: mirrored ? folder : undefined });
  const lastFile = join(core.places.dataDir, `${slug}-last.json`);
  const inTurn = createQueue(1);

  const has = (name: string) => files.own(`${name}.json`) !== undefined;
  /** Uszkodzony plik dostaje kopię obok i znaczy tyle co brak pliku. */
  function readIfSound(name: string) {
    const path = join(core.places.dataDir, folder, `${name}.json`);
    tellMark(path);
    return readJson(path, readRecord);
  }
  const remember = (name: string) => writeJson(lastFile, { name }, { indent: 0 });

  // The name read back becomes part of a file name, so it is cleaned again; an empty one gives
  // `undefined`.
  function lastUsed(): string | undefined {
    const name = textOf(readJson(lastFile, readRecord)?.name);
    return name ? safeConfigName(name) : undefined;
  }

  return {
    has,
    readIfSound,
    lastUsed,
    remember,
    inTurn,
    /** Żądania idą po kolei, więc starszy zapis nie wyprzedzi nowszego. */
    route: (work: Parameters<typeof answer>[0]) => answer((req) => inTurn(async () => work(req))),

    names: (): string[] =>
      files
        .list()
        .filter((file) => file.endsWith('.json'))
        .map((file) => file.slice(0, -'.json'.length))
        .sort(),

    read(name: string): UnknownRecord {
      const stored = readIfSound(name);
      // Throws for an absent file too, because `readIfSound` gives the same result for both; `has`
      // tells them apart.
      if (!stored) throw new Error(`Plik „${name}.json” jest uszkodzony`);
      return stored;
    },

    write: (name: string, content: object) => files.save(`${name}.json`, content),
    amend: (name: string, content: object) => files.amend(`${name}.json`, content),

    /** `false`, gdy pod starą nazwą nic nie było. */
    async rename(from: string, to: string): Promise<boolean> {
      // Windows i Mac pod „Wesele” widzą też „wesele”; prawdziwą nazwę zna spis.
      const isTaken = from.toLowerCase() === to.toLowerCase() ? files.list().includes(`${to}.json`) : has(to);
      // Going from `wesele` to `Wesele`, the listing holds just `wesele.json`, so the change of
      // case passes. This check comes first: a taken new name is refused even when the old one
      // doesn't exist.
      if (from !== to && isTaken) throw new Refusal(400, 'Konfiguracja o tej nazwie już istnieje');
      if (!has(from)) return false;
      await files.rename(`${from}.json`, `${to}.json`);
      return true;
    },

    /** `true`, gdy to był plik ostatnio używany. */
    async remove(name: string): Promise<boolean> {
      await files.remove(`${name}.json`);
      if (lastUsed() !== name) return false;
      // The default name is remembered whether or not a file with it exists.
      await remember(DEFAULT_NAME);
      return true;
    },
  };
}
export type ConfigFolder = ReturnType<typeof createConfigFolder>;

export function namesToRename(req: Request): { from: string; to: string } {
  const { oldName, newName } = bodyOf(req);
  // Catches only empty values; `../` gets past this line and is left to `safeConfigName`.
  if (!textOf(oldName) || !textOf(newName)) throw new Refusal(400, 'Brak oldName lub newName');
  return { from: safeConfigName(oldName), to: safeConfigName(newName) };
}

export function nameToDelete(req: Request): string {
  // `asked` trims, so a name made of spaces counts as missing.
  if (!asked(req, 'name')) throw new Refusal(400, 'Brak nazwy');
  return safeConfigName(asked(req, 'name'));
}
