import { readNumber } from '../../../../core/common/read.ts';
import { attempt } from '../../../../ui/web/attempt.ts';
import { memory } from '../../../../ui/web/memory.ts';

function today(): string {
  const now = new Date();
  const parts = [now.getFullYear(), now.getMonth() + 1, now.getDate()];
  return parts.map((part) => String(part).padStart(2, '0')).join('-');
}

export function readBest(id: string): number {
  const record = attempt(() => JSON.parse(memory.read(`retro-best-${id}`)));
  return record?.day === today() ? (readNumber(record.score) ?? 0) : 0;
}

export const keepBest = (id: string, score: number): void =>
  memory.write(`retro-best-${id}`, JSON.stringify({ day: today(), score }));
