/*
 * Works out which single command the host most likely needs next and highlights it. `goldFor`
 * compares a button's key with the key from `nextStep`, so a button and the step it performs must
 * use the same string. An unsettled question decides first, then a row the host opened, then the
 * step after a closed question or between questions. `afterQuestion` and `betweenQuestions` return
 * complete steps with a label and an action, and `deckBetweenQuestions` shows the latter as a
 * command deck.
 */
import { nothing } from 'lit';
import { commandDeck } from '../../../../ui/web/command-deck.ts';
import type { LiveQuestion } from '../../common/live-question.ts';
import type { Gate } from './gate.ts';
import { getCurrentSideListTabEntry, type Remote } from './remote.ts';
import { LOAD_FILE, newGame, showFinal } from './setup.ts';

interface Step {
  key: string;
  label: string;
  press(): unknown;
}

/** Polecenie, po które prowadzący sięgnie najpewniej; tylko ono jest złote. Brak, gdy wybiera drużynę. */
function nextStep(remote: Remote): string | undefined {
  const live = remote.live();
  if (live && !live.awarded) return stepInQuestion(remote, live);
  return expandedRow(remote, live) ?? (live ? afterQuestion(remote, live) : betweenQuestions(remote)).key;
}

/** Wygląd przycisku, który robi ten krok. */
export const goldFor = (remote: Remote, key: string): string => (nextStep(remote) === key ? 'main' : '');

/**
 * For a fast list the highlight alternates: an answer still hidden gives `item-answer`, and a
 * shown one gives `next-item`. A blank answer, or no round at all, goes straight to `next-item`
 * because there is nothing to reveal.
 */
function stepInQuestion({ state: { server } }: Remote, { type }: LiveQuestion) {
  if (type === 'LETTER') return 'letter';
  if (type === 'HNC' || type === 'WYBORCZY') return 'photos';
  if (type !== 'FAST_LIST') return undefined;
  const { showAnswer, answer = '' } = server.fastListRound ?? {};
  return showAnswer || answer.trim() === '' ? 'next-item' : 'item-answer';
}

/** Pytanie, które prowadzący sam rozwinął, chce zadać. */
function expandedRow(remote: Remote, live: LiveQuestion | undefined) {
  // The default -1 matches no question, so a closed list drops out without a separate check. An
  // open row that is already on air does not count either, which lets the step after a closed
  // question win even though its row is still open.
  const { openPartyListIdx: main = -1, activePartySideListIdx: side = -1, quiz } = remote.state;
  const list = getCurrentSideListTabEntry(remote);
  const onTv = (from: typeof list, place: number) => live?.sideList === from && live?.idx === place;
  if (list?.questions[side] && !onTv(list, side)) return 'run-side';
  return quiz.questions[main] && !(live && onTv(undefined, main)) ? 'run-main' : undefined;
}

/**
 * The index is zero-based and the label adds one, so index 4 reads "Pytanie 5". `press` sends
 * directly without the gate; `deckBetweenQuestions` adds that around it.
 */
const runQuestion = ({ send }: Remote, index: number): Step => ({
  key: 'question',
  label: `▶ Pytanie ${index + 1}`,
  press: () => send('party_run_question', index),
});

/**
 * Gives the lowest position not yet asked, or -1 when the list is empty or fully played.
 */
const unasked = ({ state: { quiz, server } }: Remote) =>
  quiz.questions.findIndex((_, place) => !server.askedIndices.includes(place));

function betweenQuestions(remote: Remote): Step {
  const { chosenFile, currentFile, server } = remote.state;
  const index = unasked(remote);
  // Serwer po restarcie nie ma już pliku, z którego ten panel ma pytania.
  const isLoaded = currentFile === server.activeFile && (!chosenFile || chosenFile === currentFile);
  // Loading is also the step when every question has been asked, or when the host has picked a
  // different file from the one now in the panel.
  return index >= 0 && isLoaded
    ? runQuestion(remote, index)
    : { key: 'load', label: LOAD_FILE, press: remote.loadFile };
}

/** Dokąd prowadzi zamknięte pytanie. To z boku jest przerywnikiem głównej listy, a bez niej całą grą. */
export function afterQuestion(remote: Remote, { idx, sideList }: LiveQuestion): Step {
  const { send, state } = remote;
  const { questions } = state.quiz;
  const ending = state.server.finalScreenVisible
    ? { key: 'again', label: '↺ Od nowa', press: () => newGame(remote) }
    : { key: 'final', label: '🏁 Wyniki końcowe', press: () => showFinal(remote) };
  // After a main question the next position is offered even if it was asked before, and the ending
  // comes only past the last one.
  if (!sideList) return questions[idx + 1] ? runQuestion(remote, idx + 1) : ending;
  if (ending.key === 'again') return ending;
  if (unasked(remote) >= 0) return runQuestion(remote, unasked(remote));
  // A fully played main list ends the game here even if the side list has more. Only with an empty
  // main list does side position 0 lead on to position 1.
  if (questions.length > 0 || !sideList.questions[idx + 1]) return ending;
  const next = { listId: sideList.id, index: idx + 1 };
  return {
    key: 'question',
    label: '▶ Następne z listy',
    press: () => send('party_run_side_question', next),
  };
}

/** Złote pole między pytaniami. Pytanie na telewizorze i rozwinięty wiersz mają własne. */
export function deckBetweenQuestions(remote: Remote, gate: Gate): unknown {
  // `undefined` stands in for the live question because the first test has already ruled one out.
  if (remote.live() || expandedRow(remote, undefined)) return nothing;
  const step = betweenQuestions(remote);
  return commandDeck(step.key, [{ ...step, press: () => gate.requestPartyNavigate(step.press) }]);
}
