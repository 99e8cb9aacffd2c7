/** Gra, którą telewizor zasłonił zdjęciami, toczy się dalej bez dźwięku. */

const MARK = 'data-covered';

/** Pyta o to dźwięk, który nie ma odtwarzacza w stronie. */
export const isCovered = (): boolean => document.documentElement.hasAttribute(MARK);

function mute({ target }: Event) {
  (target as HTMLMediaElement).muted = true;
}

export function coverPage(page: Document | null, covered: boolean): void {
  if (!page) return;
  page.documentElement.toggleAttribute(MARK, covered);
  for (const audio of page.querySelectorAll('audio')) audio.muted = covered;
  // Odtwarzacz może też powstać dopiero pod zasłoną.
  if (covered) page.addEventListener('play', mute, true);
  else page.removeEventListener('play', mute, true);
  for (const inner of page.querySelectorAll('iframe')) coverPage(inner.contentDocument, covered);
}
