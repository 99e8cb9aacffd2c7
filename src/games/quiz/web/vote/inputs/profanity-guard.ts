import { ProfanityFilter, staysProfane } from '../../../../../ui/common/profanity.ts';

const PASTED_MS = 10;
const SHOWN_MS = 3000;
const FADING_MS = 300;

/**
 * Pole, z którego złe słowo znika już przy pisaniu. Przed wysłaniem i tak trzeba zapytać
 * `containsProfanity`: trzy litery, od których zaczyna się też imię, ocenia dopiero całość.
 */
export function setupProfanityFilter(
  input: HTMLInputElement | HTMLTextAreaElement | null | undefined,
  onBlock?: (() => void) | null,
  messageElement?: HTMLElement | null,
  messageText?: string,
): void {
  if (!input) return;

  function clean(field: HTMLInputElement | HTMLTextAreaElement, pasted = false) {
    field.value = ProfanityFilter.removeProfanityWords(field.value);
    // Po wklejeniu strona zdążyła już przeczytać tekst sprzed czyszczenia.
    if (pasted) field.dispatchEvent(new Event('input'));
    if (messageElement && messageText) show(messageElement, messageText);
    if (onBlock) onBlock();
    else navigator.vibrate?.([100, 50, 100]);
  }

  input.addEventListener('input', () => {
    if (staysProfane(input.value)) clean(input);
    else if (messageElement) messageElement.style.display = 'none';
  });
  input.addEventListener('paste', () => {
    setTimeout(() => {
      if (ProfanityFilter.containsProfanity(input.value)) clean(input, true);
    }, PASTED_MS);
  });
}

function show(element: HTMLElement, text: string) {
  element.textContent = text;
  element.style.display = 'block';
  element.style.opacity = '1';
  setTimeout(() => {
    element.style.opacity = '0';
    setTimeout(() => {
      element.style.display = 'none';
    }, FADING_MS);
  }, SHOWN_MS);
}
