import { listOf, readNumber } from '../../core/common/read.ts';

export const MAX_SOURCE_CHARS = 120_000;
const CHARS_PER_TOKEN = 40_000;
const QUESTIONS_PER_TOKEN = 20;
const MAX_COST = 20;

export interface Job {
  kind: 'image' | 'test' | 'prompt';
  sourceText?: string;
  questions?: unknown;
  history?: unknown;
}

export interface Quote {
  ok: boolean;
  cost: number;
  error?: string;
}

function charsOf(value: unknown): number {
  if (value === undefined || value === null) return 0;
  return (typeof value === 'string' ? value : JSON.stringify(value)).length;
}

export function quoteJob({ kind, sourceText, questions, history }: Job): Quote {
  if (kind === 'image') return { ok: true, cost: 1 };
  const chars = charsOf(sourceText) + charsOf(history) + charsOf(questions);
  if (kind !== 'test' && chars > MAX_SOURCE_CHARS) {
    const error =
      'Za duży materiał na jeden prompt. Podziel na mniejsze zestawy (ok. 20 pytań albo krótszy tekst).';
    return { ok: false, cost: 0, error };
  }
  const byChars = Math.ceil(chars / CHARS_PER_TOKEN);
  const byQuestions = Math.ceil(listOf(questions).length / QUESTIONS_PER_TOKEN);
  return { ok: true, cost: Math.min(MAX_COST, Math.max(1, byChars, byQuestions)) };
}

/** W Milionerach jedno zdanie potrafi zamówić całą pulę, więc płaci się też za to, co ma powstać. */
export function withWantedCount(quote: Quote, genCount: unknown): Quote {
  if (!quote.ok) return quote;
  const wanted = Math.min(200, Math.round(readNumber(genCount) ?? 0));
  return { ok: true, cost: Math.max(quote.cost, Math.ceil(wanted / QUESTIONS_PER_TOKEN)) };
}
