/*
 * Puts a line of text into an element and starts its entrance effect through CSS classes.
 * showQuestion does the work, and showAnswer is the same path with the "pop" effect, which stays
 * out of the list offered for questions. Each call replaces the element's text and its earlier
 * effect classes.
 */
import './fast-list-caption.css';
import { splitText } from './split-text.ts';

const LABELS = {
  type: 'Maszyna do pisania',
  'slide-up': 'Wsuwanie od dołu',
  'zoom-in': 'Zoom in',
  'slide-side': 'Wsuwanie z boków',
  fade: 'Stopniowe pojawianie',
  'zoom-out': 'Zoom out',
} as const;

type PromptEffect = keyof typeof LABELS;
export type CaptionEffect = PromptEffect | 'pop';

const EFFECTS = Object.keys(LABELS) as readonly PromptEffect[];
const ALL: readonly CaptionEffect[] = [...EFFECTS, 'pop'];
const LONG_LINE = 70;

/**
 * Wraps in both directions: with six effects, -1 becomes (-1 + 6) % 6 = 5, which is "zoom-out".
 */
const effectAt = (index: number): PromptEffect =>
  EFFECTS[((index % EFFECTS.length) + EFFECTS.length) % EFFECTS.length] ?? 'type';

const label = (name: string): string => (name in LABELS ? LABELS[name as PromptEffect] : name);

function showQuestion(el: HTMLElement | null, text: unknown, wanted?: string): CaptionEffect | undefined {
  if (!el) return undefined;
  const effect = ALL.find((name) => name === wanted) ?? 'type';
  const line = String(text ?? '');
  el.classList.remove('flc-go', ...ALL.map((name) => `flc-${name}`));
  el.classList.add('flc-line', 'flc-arm', `flc-${effect}`);
  // Zoom moves the line as a whole, so it needs no pieces.
  if (effect === 'zoom-in' || effect === 'zoom-out') el.textContent = line;
  else {
    const pieces = splitText(el, line, effect === 'type' ? 'chars' : 'words');
    // Counts characters for "type" and words otherwise: 70 pieces still step by 42ms, 71 by 22ms.
    el.style.setProperty('--flc-step', pieces > LONG_LINE ? '22ms' : '42ms');
  }
  // Bez przeliczenia stylów ten sam efekt drugi raz z rzędu nie ruszyłby od początku.
  el.getBoundingClientRect();
  requestAnimationFrame(() => el.classList.add('flc-go'));
  return effect;
}

const showAnswer = (el: HTMLElement | null, text: unknown) => showQuestion(el, text, 'pop');

/** Wiersz tekstu, który wchodzi na ekran z efektem. Zawartością elementu rządzi odtąd ten pomocnik. */
export const FastListCaption = { EFFECTS, LABELS, effectAt, label, showQuestion, showAnswer };
