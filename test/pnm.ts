import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Po dwa pytania z różnych kategorii na poziom; dobra odpowiedź to zawsze „Dobra”. */
export const pnmQuestions = (levels = 8) =>
  Array.from({ length: levels * 2 }, (_, index) => ({
    level: Math.floor(index / 2) + 1,
    category: index % 2 ? 'Sport' : 'Kuchnia',
    question: `Pytanie numer ${index + 1}?`,
    answers: ['Pierwsza', 'Dobra', 'Trzecia', 'Czwarta'],
    correct: 1,
    explanation: 'Bo tak już jest.',
  }));

/** Pod nazwą, którą gra wybiera sama, więc zasłania zestaw wbudowany. */
export function writePnmSet(
  dataDir: string,
  content: unknown = { title: 'Próba', questions: pnmQuestions() },
  file = 'postaw-na-milion-100.json',
): void {
  mkdirSync(join(dataDir, 'postaw-na-milion'), { recursive: true });
  writeFileSync(
    join(dataDir, 'postaw-na-milion', file),
    typeof content === 'string' ? content : JSON.stringify(content),
  );
}
