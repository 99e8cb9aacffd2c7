import { sitemap } from '../../sitemap.ts';

/** Czy strona już istnieje: kafelki i linki do pokoi, których jeszcze nie ma, się nie pojawiają. */
export function isBuilt(address: string): boolean {
  const page = address.replace(/[?#].*/, '');
  return page in sitemap || page.replace('.html', '/index.html') in sitemap;
}
