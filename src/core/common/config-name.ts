/** Nazwa wpisana przez gospodarza jako nazwa pliku: bez kropek i ukośników, więc nie wyjdzie z folderu. */
export const safeConfigName = (name: string): string =>
  name
    .trim()
    .replace(/[^\w\sąćęłńóśźżĄĆĘŁŃÓŚŹŻ-]/g, '')
    .replace(/\s+/g, '_') || 'domyslna';
