import { hncKind } from '../../../games/photo-voting/web/hnc/quiz-control.ts';
import { wyborczyKind } from '../../../games/photo-voting/web/wyborczy/quiz-control.ts';
import type { QuestionType } from '../../../games/quiz/common/question-kinds.ts';
import type { QuizQuestion } from '../../../games/quiz/common/quiz-file.ts';
import { shipsKind } from '../../../games/ships/web/quiz/host-board.ts';
import type { DeckCommand } from '../../../ui/web/command-deck.ts';
import type { Connection } from '../../../ui/web/connection.ts';
import { choiceRows, estimation, wordCloud } from './answers.ts';
import type { Commands } from './commands.ts';
import type { GameState } from './panel.ts';

/** Trwające pytanie i wszystko, z czego rysuje się jego sterowanie. */
export interface QuestionView {
  question: QuizQuestion;
  state: GameState;
  /** Tylko to, co ma też panel Party Quizu. */
  commands: Pick<Commands, 'send' | 'change' | 'nextQuestion'>;
}

export type Command = DeckCommand;

/** Sterowanie jednego rodzaju pytania. Czego nie podaje, to ma takie jak QUIZ. */
export interface QuestionKind {
  answers(view: QuestionView): unknown;
  /** Własne polecenia; stoją przed wspólnymi, a pierwsze z nich jest najbliższym krokiem. */
  commands(view: QuestionView): Command[];
  /** Wspólne polecenia, które ten rodzaj chowa. */
  hides(view: QuestionView): readonly ('stats' | 'answer' | 'ranking' | 'next')[];
  /** Klucz najbliższego kroku, gdy nie jest nim pierwsze własne polecenie. */
  likely?(view: QuestionView): string | undefined;
  showStats(view: QuestionView): void;
  /** `true`: na następne pytanie za wcześnie i rodzaj sam powiedział o tym prowadzącemu. */
  holdsNext?(view: QuestionView): boolean;
  /** Raz, przy wczytaniu panelu: własne zdarzenia. */
  start?(connection: Connection, game: LiveGame): void;
}

/** Ostatni stan gry. Mała wiadomość, która go wyprzedza, nanosi swoje pola przez `amend`. */
export interface LiveGame {
  state(): GameState;
  amend(fields: GameState): void;
}

const usual: QuestionKind = {
  answers: choiceRows,
  commands: () => [],
  hides: () => [],
  showStats: ({ commands }) => commands.send('admin_show_stats'),
};

const KINDS: Readonly<Record<QuestionType, Partial<QuestionKind>>> = {
  QUIZ: usual,
  MUSIC: usual,
  VOTE: usual,
  VOTE_IMG: usual,
  HOT_OR_NOT: usual,
  ESTIMATION: { answers: estimation },
  OPEN: { answers: wordCloud, commands: playoffCommands },
  LETTER: { answers: wordCloud, hides: () => ['answer'], commands: letterCommands },
  SHIPS: shipsKind,
  HNC: hncKind,
  WYBORCZY: wyborczyKind,
};

const byType = new Map<string, Partial<QuestionKind>>(Object.entries(KINDS));

export function startKinds(connection: Connection, game: LiveGame): void {
  for (const kind of Object.values(KINDS)) kind.start?.(connection, game);
}

export const kindOf = ({ type }: QuizQuestion): QuestionKind => ({ ...usual, ...byType.get(type) });

/** „Następne” w środku dogrywki porzuciłoby ją bez wyniku, więc nie może być wtedy złote. */
function playoffCommands({ state, commands }: QuestionView): Command[] {
  const press = () => commands.send('admin_end_playoff');
  return state.playoff?.active ? [{ key: 'playoff', label: 'Zakończ dogrywkę', press }] : [];
}

/** Litery idą do graczy raz; potem trwa już zwykłe pytanie. */
function letterCommands(view: QuestionView): Command[] {
  const { state, commands } = view;
  if (state.letterGame?.gameStarted) return playoffCommands(view);
  const send = (count: number) => () => commands.send('admin_start_letter_game', count);
  return [
    { key: 'letter1', label: '🔤 Wyślij 1 literę', press: send(1) },
    { key: 'letter2', label: '🔤 Wyślij 2 litery', press: send(2) },
  ];
}
