/** Strona mówi telewizorowi, że ma już co pokazać; do tej chwili sala ogląda poprzedni widok. */

const MARK = 'data-drawn';

export const markDrawn = (): void => document.documentElement.setAttribute(MARK, '');

export const isDrawn = (page: Document): boolean => page.documentElement.hasAttribute(MARK);
