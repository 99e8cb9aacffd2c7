/*
 * Draws the desk for the running question and decides which of its commands is the likeliest next
 * step. Question, state and commands are bundled into one view, and the question's kind uses it to
 * supply the answers area, its own commands and the list of common ones to hide. Statistics,
 * answer, ranking and next are the common commands, and they may ask first while many players are
 * still thinking. The step is worked out separately from the same view, so its result has to be a
 * key that the deck contains.
 */
import { html, nothing } from 'lit';
import { correctAnswers } from '../../../games/quiz/common/correct-answers.ts';
import { clockOf, kindOf as kindOfQuestion } from '../../../games/quiz/common/question-kinds.ts';
import type { QuizQuestion } from '../../../games/quiz/common/quiz-file.ts';
import { isQuestionScene } from '../../../games/quiz/common/state.ts';
import { askWhileAnswering } from '../../../ui/web/ask-first.ts';
import { commandDeck, type DeckCommand } from '../../../ui/web/command-deck.ts';
import { renderTypeBadges } from './badges.ts';
import type { Commands } from './commands.ts';
import type { GameState, Panel } from './panel.ts';
import { kindOf, type QuestionView } from './question-kinds.ts';
import { isLastQuestion, placeIn } from './quiz-list.ts';
import { renderRanking } from './ranking.ts';

type PanelView = QuestionView & { commands: Commands };

/**
 * Shared by the command's key and the step returned below, which must be equal for the deck to
 * find the command.
 */
const NEXT = 'next';

/** Sterowanie trwającym pytaniem; stoi na liście zaraz pod nim. */
export function questionControl(panel: Panel, commands: Commands, secondsLeft: number, step: string) {
  const view = viewOf(panel.currentGameState ?? {}, commands);
  const { question, state } = view;
  const text = question.question || '';
  return html`
    <section id="question-control" aria-label="Trwające pytanie">
      <header>
        <p class="question-type">
          ${question.type === 'LETTER' ? html`<b class="letter-type">🔤 Pytanie z literą</b>` : renderTypeBadges(question)}
          <span class="progress push muted">${progress(view, panel.usersCount, secondsLeft)}</span>
        </p>
        <h1 class=${text.length > 90 ? 'long' : ''}>Pytanie ${placeIn(state) + 1}: ${text}</h1>
      </header>
      <div class="answers-area">${kindOf(question).answers(view)}</div>
      <section id="ranking-inline" class="card" ?hidden=${!panel.inlineRankingOpen}>
        <h2 id="ranking-inline-title">${panel.ranking.teams ? '🏆 Wyniki drużyn' : '🏆 Ranking graczy'}</h2>
        <ol id="ranking-popup-list" class="list ranking">${renderRanking(panel.ranking)}</ol>
      </section>
      ${commandDeck(step, commonCommands(view, panel), ownCommands(view))}
    </section>`;
}

/**
 * The cast drops `undefined` without checking, so a view may be built only while a question is
 * active. Both the play view and the step logic test `controlsQuestion` beforehand.
 */
const viewOf = (state: GameState, commands: Commands): PanelView => ({
  question: state.activeQuestion as QuizQuestion,
  state,
  commands,
});

function progress({ question, state }: PanelView, players: number, secondsLeft: number) {
  // Votes are summed over all options, so counts of 3 and 2 give 5. The total shown is never below
  // the votes: with 4 players connected it reads 5 of 5.
  const votes = Object.values(state.stats ?? {}).reduce((sum, count) => sum + count, 0);
  const answered = html`<span>odpowiedzi: <b class="figure">${votes}</b> z ${Math.max(players, votes)}</span>`;
  const time = html`<span><b class="figure wait">${Math.ceil(secondsLeft)}</b> s</span>`;
  const timed = clockOf(question.type).endsByTimer && !state.quizOptions?.disableTimePoints;
  // The clock needs a running game, time left, a kind that ends by timer and time points not
  // disabled. Rounding up shows 0.2 s as 1, and at 0 the clock disappears.
  const runs = state.type === 'GAME' && secondsLeft > 0 && timed;
  return [question.answers?.length && votes ? answered : nothing, runs ? time : nothing];
}

function hasAnswerCommand(view: PanelView): boolean {
  const { question, state } = view;
  if (kindOf(question).hides(view).includes('answer')) return false;
  // Number questions follow a looser rule: a known `correctValue` is enough even during a playoff,
  // and outside a playoff the command is there without one. Other kinds need at least one correct
  // answer and no active playoff.
  if (kindOfQuestion(question.type)?.asksFor === 'number')
    return question.correctValue !== undefined || !state.playoff?.active;
  return correctAnswers(question).length > 0 && !state.playoff?.active;
}

function ownCommands(view: PanelView): DeckCommand[] {
  const { question, commands } = view;
  const hasSound = (question.type === 'MUSIC' || question.type === 'M') && Boolean(question.audio);
  const sound = {
    key: 'sound',
    label: '🔁 Powtórz dźwięk',
    press: () => commands.send('admin_repeat_music'),
  };
  // The kind's own commands come before the repeat button, which needs both a music type and an
  // audio file.
  return [...kindOf(question).commands(view), ...(hasSound ? [sound] : [])];
}

/** Dopóki większość sali myśli, to raczej omsknięcie palca albo spóźniony drugi prowadzący niż koniec pytania. */
const askWhileThinking = (panel: Panel, act: () => unknown) => () => {
  // Stan z chwili puszczenia przycisku: odpowiedź mogła przyjść, gdy był wciśnięty.
  const {
    type,
    showCorrect,
    activeQuestion,
    answeredCount = 0,
    silentCount = 0,
  } = panel.currentGameState ?? {};
  const isOpen = type === 'GAME' && !showCorrect && kindOfQuestion(activeQuestion?.type)?.asksFor !== 'game';
  // Asks only when the silent players outnumber those who answered: 6 silent against 4 asks with a
  // total of 10, while 5 against 5 acts at once. Absent counts are 0, so they do not ask either.
  if (isOpen && silentCount > answeredCount)
    askWhileAnswering(answeredCount, answeredCount + silentCount, act)();
  else act();
};

export const nextCommand = (state: GameState, { nextQuestion }: Commands): DeckCommand => ({
  key: NEXT,
  label: isLastQuestion(state) ? '🏆 PODIUM' : 'Następne ▶',
  press: nextQuestion,
});

function commonCommands(view: PanelView, panel: Panel): DeckCommand[] {
  const { question, commands } = view;
  const kind = kindOf(question);
  // The shared command is reused for its key and label, but its `press` is replaced below, so that
  // the check for thinking players and the kind's `holdsNext` come before the move.
  const next = nextCommand(view.state, commands);
  return [
    {
      key: 'stats',
      label: '📊 Statystyki',
      off: kind.hides(view).includes('stats'),
      press: askWhileThinking(panel, () => kind.showStats(view)),
    },
    {
      key: 'answer',
      label: '✅ Odpowiedź',
      off: !hasAnswerCommand(view),
      press: askWhileThinking(panel, () => showAnswer(panel, commands)),
    },
    {
      key: 'ranking',
      label: '🏆 Ranking',
      off: kind.hides(view).includes('ranking'),
      press: askWhileThinking(panel, commands.showRankingPopup),
    },
    {
      ...next,
      off: kind.hides(view).includes('next'),
      press: askWhileThinking(panel, () => {
        // A truthy `holdsNext` ends the press here, and the quiz does not move on. Kinds without
        // that method go straight to the next question or the podium.
        if (!kind.holdsNext?.(view)) next.press();
      }),
    },
  ];
}

/** Prowadzący widzi dobrą odpowiedź od razu, zanim odezwie się serwer. */
function showAnswer({ currentGameState }: Panel, { send, change }: Commands) {
  // The state is copied rather than changed in place, since its type is read-only. The next server
  // update replaces the copy as a whole.
  if (send('admin_show_correct')) change({ currentGameState: { ...currentGameState, showCorrect: true } });
}

export function questionStep(state: GameState, commands: Commands): string {
  const view = viewOf(state, commands);
  const kind = kindOf(view.question);
  // The kind's own suggestion wins, then its first command. An empty string from `likely` survives
  // `??` but fails the next test, so the common steps below decide.
  const own = kind.likely?.(view) ?? kind.commands(view)[0]?.key;
  if (own) return own;
  if (!isQuestionScene(state.type)) return NEXT;
  // For a kind that hides nothing, a fresh question suggests statistics, then the answer once
  // `showStats` is set, then next once `showCorrect` is set. If the answer is shown first,
  // statistics are no longer suggested.
  if (!state.showStats && !state.showCorrect && !kind.hides(view).includes('stats')) return 'stats';
  return hasAnswerCommand(view) && !state.showCorrect ? 'answer' : NEXT;
}
