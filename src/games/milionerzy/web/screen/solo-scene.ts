/*
 * Turns the solo game's state into a scene for the big screen. Before the questions it gives an
 * idle block; after that it builds the answer plates and a board for `renderQA`, with badges and
 * the ladder at the side. The helpers are pure functions of the state and the server time, so
 * calling them on each tick is harmless. The end of the game is worded in one place and then shown
 * either above the question or, for a victory, over the whole stage.
 */
import { html, nothing } from 'lit';
import { tiedWords } from '../../../../ui/common/tied-words.ts';
import { MILIONERZY_LIFELINE_TYPES, MILIONERZY_PHONE_SECONDS } from '../../common/lifelines.ts';
import { showMoney } from '../../common/money.ts';
import { isBeforeQuestions, isOver, isRevealed } from '../../common/solo.ts';
import type { MilionerzyPublicState as Solo } from '../../common/solo-view.ts';
import { plateClass, plateFace, voteColumns } from '../pieces.ts';
import { AUDIENCE_ICON, badges, PHONE_ICON, renderLadder } from './ladder.ts';
import {
  type Board,
  clockSvg,
  type Drawn,
  type EndBoard,
  idleBlock,
  renderQA,
  type Scene,
  type Studio,
  secondsLeft,
} from './scene.ts';

const WAITING = 'Oczekiwanie na start gry…';
/**
 * The dialling text covers this many seconds at the start of the call, before the hint is shown.
 */
const DIALLING_SECONDS = 6;
/**
 * The limit itself counts: a prize of 40 000 gives confetti, 39 999 does not.
 */
const WORTH_CONFETTI = 40_000;
const BADGE_FACES = { fiftyFifty: '50:50', phone: PHONE_ICON, audience: AUDIENCE_ICON };

export const waitingScene = (studio: Studio): Scene => ({ main: idleBlock('Milionerzy', WAITING, studio) });

export function renderSolo(state: Solo, studio: Studio): Scene {
  const { phase, lastResult, playerName, question } = state;
  const title = state.title || 'Milionerzy';
  // A missing question is treated like the time before questions, so the code below can rely on
  // having one. Only the `intro` phase greets the player.
  if (isBeforeQuestions(phase) || !question) {
    const greeting = playerName ? `Na fotelu: ${playerName}` : 'Zaraz zaczynamy!';
    return {
      main: idleBlock(title, phase === 'intro' ? greeting : WAITING, studio),
      side: side(state, false),
    };
  }

  const plates = question.answers.map(({ text, index, hidden }) => {
    // A selection is marked only from confirmation on; one already present in the state earlier
    // stays invisible to the room.
    const selected = index === state.selectedAnswer && (phase === 'confirm' || isRevealed(phase));
    // `wrong` needs both the selected plate and a wrong result, so other plates cannot get it.
    // `correct` depends on the index alone and marks the right answer even if the player chose
    // another.
    const marks = {
      blank: phase === 'question',
      gone: hidden,
      selected,
      wrong: selected && lastResult === 'wrong',
      correct: index === state.correctIndex,
    };
    return html`<div class=${plateClass(marks)}>${plateFace(index, tiedWords(text))}</div>`;
  });
  // `entrance` ends in true during `question` and false afterwards. The plates therefore enter
  // again when the phase leaves `question`, but stay put through answering, confirming and
  // revealing. The prize line is emptied once the game is over, since the end board carries the
  // amount.
  const board: Board = {
    brand: title,
    contestant: playerName,
    lifeline: renderPhone(state, studio.now),
    prize: isOver(phase) ? '' : prizeLine(state),
    question: question.question,
    entrance: `${question.question} ${phase === 'question'}`,
    plates,
    longestAnswer: Math.max(...question.answers.map(({ text }) => text.length)),
    explanation: question.explanation,
  };
  const end = endOf(state);
  // A victory goes to `million` and is withheld from the board, so the same result isn't shown
  // twice.
  const won = phase === 'victory';
  return {
    main: renderQA({ ...board, end: won ? undefined : end }, studio),
    side: side(state, true),
    tense: phase === 'confirm',
    ...(won && end && { million: end }),
    confetti: isOver(phase) && lastResult !== 'wrong' && state.prize >= WORTH_CONFETTI,
  };
}

/**
 * The ladder counts the current level as done only after a correct result. `fell` needs a game
 * lost on a wrong answer, so finishing or walking away does not set it.
 */
function side({ phase, lastResult, currentLevel: level, ...state }: Solo, highlighted: boolean) {
  const lifelines = MILIONERZY_LIFELINE_TYPES.map((type) => ({
    face: BADGE_FACES[type],
    mark: state.lifelinesUsed.includes(type) ? ('used' as const) : ('' as const),
  }));
  const ladder = renderLadder({
    amounts: state.ladder,
    checkpoints: state.checkpoints,
    currency: state.currencyLabel,
    level,
    highlighted,
    doneUpTo: lastResult === 'correct' ? level : 0,
    fell: phase === 'gameover' && lastResult === 'wrong',
  });
  return html`${badges(lifelines)}${ladder}`;
}

/**
 * Levels start at 1 and the ladder array at 0. After a wrong answer in a mode other than `end`,
 * the line stops showing the stake and names the amount the player has now.
 */
function prizeLine({ wrongMode, lastResult, qNo, ...state }: Solo): string {
  const stake = showMoney(state.ladder[state.currentLevel - 1], state.currencyLabel);
  if (wrongMode === 'end') return `Pytanie za ${stake}`;
  if (lastResult !== 'wrong') return `Pytanie ${qNo}/12 · za ${stake}`;
  const kept = showMoney(state.prize, state.currencyLabel);
  return wrongMode === 'stay' ? `Kwota zostaje: ${kept}` : `Spadek do kwoty gwarantowanej: ${kept}`;
}

/**
 * Votes and the phone hint can appear together. The hint stays on screen after the clock reaches 0
 * and disappears. `phoneHint` may be empty while votes are shown, hence the optional access when
 * the words are prepared.
 */
function renderPhone({ audienceVotes, phoneHint, phoneUntil }: Solo, now: number): Drawn {
  if (!audienceVotes && !phoneHint) return nothing;
  const left = secondsLeft(phoneUntil, now);
  // If a call lasted 30 seconds, the dialling text would show from 30 down to 25, and the friend's
  // words from 24.
  const words =
    left > MILIONERZY_PHONE_SECONDS - DIALLING_SECONDS
      ? html`<b>Dzwonimy do przyjaciela…</b>`
      : html`<b>Przyjaciel:</b> „${phoneHint?.text}”`;
  return html`
    ${audienceVotes ? voteColumns(audienceVotes.map(({ percent }) => percent)) : nothing}
    ${phoneHint ? html`<div class="call">${clockSvg(left, MILIONERZY_PHONE_SECONDS)}<p>${words}</p></div>` : nothing}`;
}

/**
 * Undefined while the game is still running. In `gameover` the `finished` result must be handled
 * first, because what remains is worded as a wrong answer. A prize above zero there is described
 * as the guaranteed one.
 */
function endOf({ phase, lastResult, playerName, prize, currencyLabel }: Solo): EndBoard | undefined {
  const amount = showMoney(prize, currencyLabel);
  const player = playerName || 'Gracz';
  if (phase === 'victory') {
    return { title: 'MILIONER!', message: playerName ? `${playerName} wygrywa` : 'Główna wygrana', amount };
  }
  if (phase === 'walkaway') return { title: 'Rezygnacja', message: `${player} kończy grę z wygraną`, amount };
  if (phase !== 'gameover') return undefined;
  if (lastResult === 'finished')
    return { title: 'Koniec gry', message: `${player} kończy 12 pytań z wygraną`, amount };
  const message = prize > 0 ? 'Wygrana z progu gwarantowanego' : 'Tym razem bez wygranej';
  return { title: 'Niestety, to zła odpowiedź', message, amount };
}
