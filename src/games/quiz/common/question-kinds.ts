import type { QuizQuestion } from './quiz-file.ts';

/** Czym rodzaje pytań różnią się dla silnika; reszta gra się jak QUIZ. */
interface KindRules {
  /** Sekundy, gdy plik ich nie podaje. */
  seconds: number;
  /** Czas rusza z otwarciem pytania; inaczej zaczyna go dopiero prowadzący. */
  startsAtOnce: boolean;
  /** Koniec czasu zamyka pytanie. */
  endsByTimer: boolean;
  /** Odpowiedzi przychodzą przez `send_answer`; inaczej zbiera je pokój tego rodzaju. */
  takesAnswers: boolean;
}

const USUAL: KindRules = { seconds: 30, startsAtOnce: true, endsByTimer: true, takesAnswers: true };
const KINDS = new Map<string, KindRules>([
  ['LETTER', { ...USUAL, seconds: 45, startsAtOnce: false }],
  ['SHIPS', { ...USUAL, endsByTimer: false, takesAnswers: false }],
  ['WYBORCZY', { seconds: 15, startsAtOnce: false, endsByTimer: false, takesAnswers: false }],
  ['HNC', { seconds: 0, startsAtOnce: false, endsByTimer: false, takesAnswers: false }],
]);

export const kindRules = (type: string): KindRules => KINDS.get(type) ?? USUAL;

/** Pełny czas pytania; pusty i zero w pliku znaczą „nie podano”. Mistrzostwa liczą go same, dla każdego pojedynku. */
export function questionSeconds({ type, time }: Pick<QuizQuestion, 'type' | 'time'>): number {
  const { seconds } = kindRules(type);
  return seconds && (Number(time) || seconds);
}
