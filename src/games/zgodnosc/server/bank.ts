/*
 * Keeps the question bank: the host's own file if it can be read, otherwise the packaged list.
 * Saving and returning to the packaged list both end by loading from disk again, so loaded holds
 * what a restart would find. The previous file is copied, renamed or passed to discardCopy,
 * depending on why it gives way.
 */
import { copyFileSync, existsSync, readFileSync, renameSync } from 'node:fs';
import { basename, join } from 'node:path';
import { parseJson } from '../../../core/common/json.ts';
import { readList, readRecord } from '../../../core/common/read.ts';
import { discardCopy } from '../../../core/server/storage/documents.ts';
import { writeJsonSync } from '../../../core/server/storage/json-file.ts';
import type { Places } from '../../../core/server/storage/places.ts';
import { cleanQuestions, questionsToSave, type ZgodnoscBankPayload } from '../common/questions.ts';

export interface Bank {
  readonly loaded: ZgodnoscBankPayload;
  /** Rzuca, gdy dysk odmówi. Z `replaces` poprzednia lista idzie do Kosza. */
  save(questions: readonly unknown[], replaces: boolean): void;
  backToPackaged(): void;
}

/** `undefined`, gdy pliku nie da się odczytać. */
function readQuestions(file: string) {
  try {
    const content = readRecord(parseJson(readFileSync(file, 'utf8')));
    // A missing questions key counts as an empty list, but a value that is no list, such as 5,
    // gives no result and is treated as damage.
    const questions = readList(content?.questions ?? []);
    return questions && cleanQuestions(questions);
  } catch {
    return undefined;
  }
}

export function createBank({ dataDir, publicDir }: Pick<Places, 'dataDir' | 'publicDir'>): Bank {
  const bankFile = join(dataDir, 'zgodnosc-pytania.json');
  const defaultBankFile = join(publicDir, 'zgodnosc', 'pytania.json');

  // The caller picks what happens to the original: copyFileSync leaves it in place, renameSync
  // takes it away. A failure is just logged, so the caller carries on.
  function putAside(move: typeof renameSync, mark: string): string {
    const target = bankFile.replace(/\.json$/, `.${mark}.json`);
    try {
      move(bankFile, target);
    } catch (error) {
      console.warn('⚠️ Test zgodności: nie udało się odłożyć listy pytań:', (error as Error).message);
    }
    return basename(target);
  }

  function warnOfDamage(): string {
    // Colons aren't allowed in Windows file names, so 12:30:05.123Z becomes 12-30-05-123Z.
    const copy = putAside(copyFileSync, `uszkodzony-${new Date().toISOString().replace(/[:.]/g, '-')}`);
    const warning = `Twoja lista pytań (zgodnosc-pytania.json) jest uszkodzona — gra używa listy domyślnej. Kopia zepsutego pliku: ${copy}. Zapisanie zmian w panelu zastąpi uszkodzony plik.`;
    console.warn(`⚠️ Test zgodności: ${warning}`);
    return warning;
  }

  function loadBank(): ZgodnoscBankPayload {
    const own = readQuestions(bankFile);
    // An empty array is truthy, so an own list with no questions is still used.
    if (own) return { list: own, own: true, warning: '' };
    // No file at all is the normal first start and gives no warning.
    const warning = existsSync(bankFile) ? warnOfDamage() : '';
    return { list: readQuestions(defaultBankFile) ?? [], own: false, warning };
  }

  let loaded = loadBank();
  return {
    get loaded() {
      return loaded;
    },
    save(questions, replaces) {
      // Must be read before the write below overwrites the file.
      const old = replaces && existsSync(bankFile) && readFileSync(bankFile);
      // If this throws, the reload is not reached and loaded keeps the former list.
      writeJsonSync(bankFile, {
        title: 'Test zgodności — moje pytania',
        questions: questionsToSave(questions),
      });
      if (old)
        discardCopy(bankFile, old).catch((error: Error) =>
          console.warn('⚠️ Test zgodności: nie odłożono zastąpionej listy:', error.message),
        );
      loaded = loadBank();
    },
    backToPackaged() {
      // With the file renamed, loadBank finds no own list and takes the packaged one.
      if (existsSync(bankFile)) putAside(renameSync, `kopia-${Date.now()}`);
      loaded = loadBank();
    },
  };
}
