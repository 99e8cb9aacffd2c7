import { withoutQuery } from '../../core/common/upload-names.ts';

/** Adres pliku tak, jak stoi w quizie: pełny, od korzenia albo sama nazwa z folderu wgranych plików. */
export function mediaAddress(stored: string): string {
  const address = /^(\/|https?:|data:|blob:)/i.test(stored) ? stored : `/uploads/${stored}`;
  if (!address.startsWith('/uploads/')) return address;
  const path = withoutQuery(address);
  // W nazwie pliku to zwykłe znaki, a w adresie znaczyłyby co innego.
  return path.replace(/%(?![0-9a-f]{2})|[?#]/gi, encodeURIComponent) + address.slice(path.length);
}
