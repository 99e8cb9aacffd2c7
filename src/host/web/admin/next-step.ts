import { nothing } from 'lit';
import { quizProgress } from '../../../games/quiz/common/progress.ts';
import { commandDeck, type DeckCommand } from '../../../ui/web/command-deck.ts';
import { byId } from '../../../ui/web/dom.ts';
import type { Commands } from './commands.ts';
import { codeOnTv, controlsPodium, controlsQuestion, isChosen } from './game-state.ts';
import { podiumStep } from './overlays.ts';
import type { Panel } from './panel.ts';
import { nextCommand, questionStep } from './question-control.ts';
import { fileOf } from './quiz-list.ts';

/** `?computer=1`: panel na komputerze, z którego prowadzi się imprezę. */
export const isComputer = /[?&]computer=1/i.test(globalThis.location?.search ?? '');

/** Polecenie, po które prowadzący sięgnie najpewniej. Tylko ono jest złote, gdziekolwiek stoi. */
export function nextStep(panel: Panel, commands: Commands): string {
  const state = panel.currentGameState ?? {};
  const { stage, pointsAtStake } = quizProgress(state);
  if (controlsPodium(panel)) return podiumStep(state);
  if (controlsQuestion(state)) return questionStep(state, commands);
  // Wybrany na liście, ale nie wczytany: złoto zaczęłoby poprzedni quiz.
  if (stage === 'empty' || (panel.chosenFile && !isChosen(panel) && !pointsAtStake)) return 'load';
  if (stage === 'ready') return panel.usersCount === 0 && !codeOnTv(panel) ? 'code' : 'start';
  if (stage === 'reset') return 'reload';
  if (state.type === 'THANKS') return 'choose';
  return stage === 'over' || state.type === 'PODIUM' ? 'thanks' : 'next';
}

/** Pulpit między pytaniami. Wybrany quiz wczytuje się przy liście, z której go wybrano. */
export function deckBetweenQuestions(panel: Panel, commands: Commands, step: string) {
  const state = panel.currentGameState ?? {};
  const { send, loadQuiz, startGame, showThanks } = commands;
  const steps: DeckCommand[] = [
    {
      key: 'code',
      label: '📺 Pokaż kod do gry',
      press: () => send('tv_qr_toggle', { key: 'local', on: true }),
    },
    { key: 'reload', label: '🔁 Załaduj quiz od nowa', press: () => loadQuiz(fileOf(panel, state)) },
    nextCommand(state, commands),
    { key: 'thanks', label: '🎉 Wyświetl podziękowania', press: showThanks },
    { key: 'choose', label: '📂 Wybierz następny quiz', press: () => byId('quiz-select').focus() },
  ];
  // Na komputerze ten przycisk stoi także w przerwie.
  const canStart = isComputer && (state.type === 'INTRO' || state.type === 'IDLE');
  const start = { key: 'start', label: '▶️ Rozpocznij rozgrywkę', press: startGame };
  const fixed = canStart || step === 'start' || step === 'code' ? [start] : [];
  const likely = steps.filter(({ key }) => key === step);
  return fixed.length + likely.length > 0 ? commandDeck(step, fixed, likely) : nothing;
}
