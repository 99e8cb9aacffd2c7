/** Strona mówi telewizorowi, że ma już co pokazać; do tej chwili sala ogląda poprzedni widok. */

const MARK = 'data-drawn';

/** Napisy czekają na swój krój, żeby nie zmieniały się sali na oczach. */
export const markDrawn = (): void =>
  void document.fonts.ready.then(() => document.documentElement.setAttribute(MARK, ''));

export const isDrawn = (page: Document): boolean => page.documentElement.hasAttribute(MARK);
