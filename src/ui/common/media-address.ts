/** Adres pliku tak, jak stoi w quizie: pełny, od korzenia albo sama nazwa z folderu wgranych plików. */
export const mediaAddress = (stored: string): string =>
  /^(\/|https?:|data:|blob:)/i.test(stored) ? stored : `/uploads/${stored}`;
