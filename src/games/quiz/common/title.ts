/** Tytuł quizu to nazwa jego pliku, a w niej podkreślnik bywa odstępem. */
export const readableTitle = (title: string): string => title.replace(/_+/g, ' ').trim();
