/*
 * Repeats writes, deletions and renames in the project folder when `projectDir` is set, and does
 * nothing when it is `null`. Each operation first passes its relative path through `mirrored`,
 * which drops anything outside the project. File errors then end as console warnings, so a failed
 * mirror does not spoil the save it follows.
 */
import { existsSync, mkdirSync, readFileSync, renameSync } from 'node:fs';
import { dirname, resolve, sep } from 'node:path';
import { writeWholeSync } from './json-file.ts';
import type { Places } from './places.ts';

/** W pracy nad programem zapisy gospodarza wracają do `public/`, żeby weszły do następnego wydania. */
export interface DevSync {
  devSyncWrite(projectRelPath: string, srcFilePath: string): void;
  devSyncWriteData(projectRelPath: string, data: string): void;
  devSyncDelete(projectRelPath: string): Promise<void>;
  devSyncRename(oldRel: string, newRel: string): void;
}

export function createDevSync({ projectDir }: Places, trash: (path: string) => Promise<void>): DevSync {
  const root = projectDir === null ? null : resolve(projectDir);

  /** `undefined`: lustro wyłączone albo ścieżka wychodzi poza projekt. */
  function mirrored(relPath: string): string | undefined {
    if (root === null) return undefined;
    const path = resolve(root, relPath);
    // The separator is part of the test: with root `/a/projekt`, the path `/a/projekt-2/x` would
    // pass a bare prefix check. It also excludes the root itself.
    return path.startsWith(root + sep) ? path : undefined;
  }

  // The content comes as a function so that reading happens inside the `try`, and does not happen
  // at all when there is no target.
  function write(relPath: string, read: () => string | Uint8Array) {
    const target = mirrored(relPath);
    if (!target) return;
    try {
      writeWholeSync(target, read());
      console.log('🔄 Dev-sync +', relPath);
    } catch (error) {
      console.warn('⚠️ Dev-sync write error:', (error as Error).message);
    }
  }

  return {
    devSyncWrite: (relPath, srcFilePath) => write(relPath, () => readFileSync(srcFilePath)),
    devSyncWriteData: (relPath, data) => write(relPath, () => data),

    async devSyncDelete(relPath) {
      const target = mirrored(relPath);
      // A file that was never mirrored is skipped without a warning.
      if (!target || !existsSync(target)) return;
      try {
        await trash(target);
        console.log('🔄 Dev-sync → Kosz:', relPath);
      } catch (error) {
        console.warn('⚠️ Dev-sync delete error:', (error as Error).message);
      }
    },

    devSyncRename(oldRel, newRel) {
      const from = mirrored(oldRel);
      const to = mirrored(newRel);
      if (!from || !to || !existsSync(from)) return;
      try {
        // `renameSync` does not create folders, so the new name's parent must exist first.
        mkdirSync(dirname(to), { recursive: true });
        renameSync(from, to);
        console.log('🔄 Dev-sync rename', oldRel, '->', newRel);
      } catch (error) {
        console.warn('⚠️ Dev-sync rename error:', (error as Error).message);
      }
    },
  };
}
