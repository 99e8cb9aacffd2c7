import { appendFile, rename, stat } from 'node:fs/promises';
import { createQueue } from '../in-turn.ts';

const LARGEST_FILE = 5 * 1024 ** 2;

/** Dziennik tego, co może wywołać każdy w tym Wi-Fi, więc nie zajmie więcej niż dwa takie rozmiary. */
export function createGuestLog(file: string): (line: string) => Promise<void> {
  const inTurn = createQueue(1);
  return (line) =>
    inTurn(async () => {
      const { size } = await stat(file).catch(() => ({ size: 0 }));
      if (size > LARGEST_FILE) await rename(file, `${file}.old`);
      await appendFile(file, `${line}\n`);
    });
}
