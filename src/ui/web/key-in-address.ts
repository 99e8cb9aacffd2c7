const KEY = /(?:^|&)k=([0-9a-f]{32,64})(?=&|$)/i;
const KEY_WITH_MARK = /([?#&])k=[0-9a-f]{32,64}(?:&|$)/i;

const without = (part: string) => part.replace(KEY_WITH_MARK, '$1').replace(/[?#&]+$/, '');

/** Klucz z kodu QR i ten sam adres już bez niego; klucz po `#` ma pierwszeństwo. */
export function keyInAddress({
  pathname,
  search,
  hash,
}: Pick<URL, 'pathname' | 'search' | 'hash'>): { key: string; cleaned: string } | undefined {
  const [, key] = KEY.exec(`${hash.replace('#', '&')}&${search.slice(1)}`) ?? [];
  return key ? { key: key.toLowerCase(), cleaned: pathname + without(search) + without(hash) } : undefined;
}
