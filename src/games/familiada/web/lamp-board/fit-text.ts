/**
 * Shrinks text in steps of 7% until it fits its parent, reaches the smallest size or runs out of
 * steps.
 */
const SMALLEST_PX = 10;
const MOST_STEPS = 40;

/** Zmniejsza pismo, aż tekst zmieści się w rodzicu. */
export function fitQuestionText(text: HTMLElement): void {
  const box = text.parentElement as HTMLElement;
  // Clearing earlier sizes first lets a shorter text return to its stylesheet size.
  text.style.fontSize = '';
  text.style.letterSpacing = '';
  const overflows = () => text.scrollHeight > box.clientHeight - 4 || text.scrollWidth > box.clientWidth - 4;
  let size = Number.parseFloat(getComputedStyle(text).fontSize) || 36;
  for (let step = 0; step < MOST_STEPS && size > SMALLEST_PX && overflows(); step++) {
    size *= 0.93;
    text.style.fontSize = `${size}px`;
    if (size < 18) text.style.letterSpacing = '0';
  }
}
