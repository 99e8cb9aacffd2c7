/*
 * Recognises pasted plain text and turns it into questions in two passes. The first sorts trimmed
 * lines into drafts, where points may be missing; the second fills the gaps from the automatic
 * points for that number of answers. Lines depend on those before them, because an answer joins
 * the latest draft.
 */
import { getAutoPoints } from './auto-points.ts';
import type { FamiliadaQuestion } from './bank.ts';

interface Draft {
  question: string;
  answers: { text: string; points?: number }[];
}

const MARKER = /^(?:[-–—•*·)）]|\d+\.)\s*/;
/**
 * The separator and digits must end the line, so '- biało-czerwony - 50' keeps its inner hyphen
 * and gives 'biało-czerwony' with 50.
 */
const WITH_POINTS = /^(?:(?:[-–—•*·)）]|\d+\.)\s*)?(.+?)\s*[-–—]\s*(\d+)$/;
const NUMBERED_QUESTION = /^(?:Pytanie\s+\d+\s*:|\d+\s*\.)\s*(.+)$/i;

export const isXmlLike = (text: string): boolean => /^(?:<\?xml|<\s*familiada[\s>])/i.test(text.trimStart());

export const isTextLike = (text: string): boolean =>
  !/^[{[]/.test(text.trimStart()) && (/Pytanie\s+\d+\s*:/i.test(text) || /^.+\?(?:\s|$)/m.test(text));

/** Pytania spisane zwykłym tekstem: pytanie, a pod nim odpowiedzi, z punktami albo bez. */
export function parseTextFamiliada(text: string): FamiliadaQuestion[] {
  const drafts: Draft[] = [];
  let current: Draft | undefined;
  const begin = (question: string): Draft => {
    current = { question, answers: [] };
    drafts.push(current);
    return current;
  };

  for (const line of text.split('\n').map((each) => each.trim())) {
    if (line === '') continue;
    const [, answer, points] = WITH_POINTS.exec(line) ?? [];
    const [, numbered] = NUMBERED_QUESTION.exec(line) ?? [];
    // A line ending in ? or ! opens a question only if the current one already has an answer;
    // directly under a question it is an answer itself.
    const asks = /[?!]$/.test(line) && line.length > 2 && (!current || current.answers.length > 0);
    // Points are tested first, so '3. złoty — 7' is an answer although it also fits the numbered
    // question pattern.
    if (answer !== undefined)
      (current ?? begin('')).answers.push({ text: answer.trim(), points: Number(points) });
    else if (numbered !== undefined || asks) begin(numbered ?? line);
    else current?.answers.push({ text: line.replace(MARKER, '') });
  }
  return drafts.map(finished);
}

function finished({ question, answers }: Draft): FamiliadaQuestion {
  // A question without answers still gets one blank row worth 40, so there is a row to fill in.
  if (answers.length === 0) return { question, answers: [{ text: '', points: 40 }] };
  const auto = getAutoPoints(answers.length);
  return {
    question,
    answers: answers.map(({ text, points }, place) => ({ text, points: points ?? auto[place] ?? 0 })),
  };
}
