import type { QuizPlayer } from '../common/game.ts';
import type { QuizQuestion } from '../common/quiz-file.ts';
import type { UpdateStatePayload } from '../common/state.ts';

/**
 * Wpis pokoju, który dokłada do quizu własny rodzaj pytania albo własną grę na tym samym stanie.
 * Pokój oddaje go przez `quiz.extend(…)`; czasy swoich pytań ma w `common/question-kinds.ts`.
 */
export interface QuizExtension {
  /** Rodzaj pytania, którego dotyczą `open` i `close`. */
  questionType?: string;
  /** Pytanie właśnie się otwiera; stan pójdzie do wszystkich zaraz potem. */
  open?(question: QuizQuestion): void;
  /** Pytanie schodzi: dla następnego (`next`), nowego quizu albo resetu. */
  close?(next: QuizQuestion | null): void;

  /** Pola dopisywane do każdej wiadomości `update_state`; mogą też zasłonić te ze stanu. */
  stateFields?(message: UpdateStatePayload): Partial<UpdateStatePayload>;
  /** Co telefony dostają w miejsce pełnych pól. Każda zmiana tutaj to nowy stan dla całej sali. */
  phoneFields?(shared: Partial<UpdateStatePayload>): Partial<UpdateStatePayload>;
  /** Pola jednego telefonu. Jadą z każdym stanem, ale same go nie wysyłają: od tego pokój ma małe wiadomości. */
  phoneExtras?(full: UpdateStatePayload): ((socketId: string) => Partial<UpdateStatePayload>) | undefined;

  /** Gracz dołączył; `movedFrom` to jego dawne połączenie, gdy wrócił. */
  playerJoined?(player: QuizPlayer, movedFrom: string | null): void;
  /** Na kogoś, kto wyszedł, gra już nie czeka, więc reszta może być w komplecie. */
  stopWaiting?(): void;

  /** Panel gospodarza właśnie się zgłosił. */
  hostArrived?(): void;
  /** Pełny reset gry. */
  reset?(): void;
}
