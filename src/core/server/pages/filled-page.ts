import { readFile } from 'node:fs/promises';

const ENTITIES: Readonly<Record<string, string>> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };

/** Tekst z zewnątrz w stronie, także w cudzysłowie atrybutu. */
export const escapeHtml = (text: string | null | undefined): string =>
  (text ?? '').replace(/[&<>"]/g, (sign) => ENTITIES[sign] ?? sign);

/** Zbudowana strona z treścią, którą serwer zna dopiero przy pytaniu; `undefined`, gdy strony nie ma. */
export async function filledPage(file: string, places: Record<string, string>): Promise<string | undefined> {
  let page = await readFile(file, 'utf8').catch(() => undefined);
  for (const [place, content] of Object.entries(places)) page = page?.replace(place, () => content);
  return page;
}
