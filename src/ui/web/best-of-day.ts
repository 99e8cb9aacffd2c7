import { readNumber, readRecord } from '../../core/common/read.ts';
import { memory } from './memory.ts';

/** Szwedzki zapis daty to rok-miesiąc-dzień. */
const today = () => new Date().toLocaleDateString('sv');

/** Wczorajszy rekord to zero; `undefined`, gdy pod tym kluczem nie było jeszcze żadnego. */
export function readBestOfDay(key: string): number | undefined {
  const saved = readRecord(memory.readJson(key));
  if (!saved?.day) return undefined;
  return saved.day === today() ? (readNumber(saved.score) ?? 0) : 0;
}

export const keepBestOfDay = (key: string, score: number): void =>
  memory.writeJson(key, { day: today(), score });
