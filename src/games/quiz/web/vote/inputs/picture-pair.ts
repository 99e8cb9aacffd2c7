/*
 * Draws a question with two pictures as two cards and picks their arrangement from the pictures'
 * proportions. On wide screens `pairLayout` asks for both shapes; an unknown one starts a
 * measurement, and the phone is redrawn when it ends. Until both are known the group carries the
 * class `measuring`. Shapes are kept by address in a map shared by all questions, so a redraw
 * finds them ready.
 */
import { html, type TemplateResult } from 'lit';
import type { QuizQuestion } from '../../../common/quiz-file.ts';
import { answerTexts, isOpen, type Phone, type QuizState } from '../phone.ts';
import { pictureAddress } from '../pictures.ts';
import { answerMark, answersMark } from './choice.ts';

type Shape = 'portrait' | 'landscape' | 'square';
type Layout = 'vertical' | 'horizontal' | 'mixed';

function shapeOf(width: number, height: number): Shape {
  // 800 by 1000 gives 0.8 and is a portrait, 1200 by 1000 gives 1.2 and is a landscape; from 0.9
  // to 1.1 counts as square.
  const ratio = width / height;
  if (ratio < 0.9) return 'portrait';
  return ratio > 1.1 ? 'landscape' : 'square';
}

function layoutOf(a: Shape, b: Shape): Layout {
  const shapes = [a, b];
  // A square goes along with its partner: with a portrait the pair is vertical, with a landscape
  // or another square horizontal.
  if (shapes.includes('portrait')) return shapes.includes('landscape') ? 'mixed' : 'vertical';
  return 'horizontal';
}

/**
 * The empty address, used when there is no picture, is known from the start, so it never waits for
 * a load.
 */
const shapes = new Map<string, Shape | undefined>([['', 'square']]);

/** Mierzy raz; dopóki nie wie, nie ma wartości. */
function detectImageOrientation(address: string, measured: () => void): Shape | undefined {
  // Asks `has`, not `get`: an address being measured holds undefined, and each redraw would
  // otherwise start another probe.
  if (!shapes.has(address)) {
    shapes.set(address, undefined);
    const probe = new Image();
    // Also handles a failed load: its natural width is 0, so it counts as square and the layout
    // does not wait forever.
    const settle = () => {
      shapes.set(address, probe.naturalWidth ? shapeOf(probe.naturalWidth, probe.naturalHeight) : 'square');
      measured();
    };
    probe.onload = settle;
    probe.onerror = settle;
    probe.src = address;
  }
  return shapes.get(address);
}

/** Na telefonie karty zawsze stoją jedna nad drugą, więc tylko szeroki tablet musi znać proporcje. */
function pairLayout(a: string, b: string, me: Phone): Layout | undefined {
  if (innerWidth <= 768 || innerHeight >= innerWidth) return 'vertical';
  const first = detectImageOrientation(a, me.redraw);
  const second = detectImageOrientation(b, me.redraw);
  // Undefined until both shapes are known; calling both detections first lets the pictures load
  // side by side.
  return first && second && layoutOf(first, second);
}

const hideBroken = ({ target }: Event) => (target as HTMLElement).classList.add('broken');
/**
 * The same element can get another address on a redraw, so a successful load takes the earlier
 * mark away.
 */
const showLoaded = ({ target }: Event) => (target as HTMLElement).classList.remove('broken');

export function picturePair(question: QuizQuestion, state: QuizState, me: Phone): TemplateResult {
  const { imageA, imageB, imageSmallA, imageSmallB } = question;
  // The order of arguments differs on purpose: measuring names the full picture first, the cards
  // the small one.
  const address = (...stored: (string | undefined)[]) =>
    state.sendImagesToPhones === false ? '' : pictureAddress(...stored);
  const layout = pairLayout(address(imageA, imageSmallA), address(imageB, imageSmallB), me);
  const texts = answerTexts(question);
  // W wynikach zdjęcia nie noszą znaku własnego wyboru.
  const marked = state.type === 'GAME' || state.showCorrect;
  const card = (letter: 'A' | 'B', index: number, picture: string) => html`
    <button class="answer photo ${marked ? answerMark(index, question, state, me) : ''}" data-answer=${letter}
      @click=${() => isOpen(state, me) && me.sendAnswer({ index })}>
      <b>${letter}</b>
      <i class="frame">${
        picture && html`<img src=${picture} alt="Opcja ${letter}" @error=${hideBroken} @load=${showLoaded}>`
      }<small>Brak obrazka</small></i>
      <span>${texts[index] || `Opcja ${letter}`}</span>
    </button>`;
  return html`
    <div class="answers pair ${layout ?? 'measuring'} ${answersMark(state, isOpen(state, me))}" id="answers-grid">
      ${card('A', 0, address(imageSmallA, imageA))}${card('B', 1, address(imageSmallB, imageB))}
    </div>`;
}
