import { clamp } from '../../../../core/common/numbers.ts';

const EDGE = 4;

let tapped: Element | null | undefined;
addEventListener(
  'click',
  ({ target }) => {
    tapped = (target as Element).closest?.('[aria-expanded], .questions .tools');
  },
  true,
);

const topOf = (element: Element) => element.getBoundingClientRect().top;

/** Cały rozwinięty wiersz, ale nigdy kosztem jego nagłówka. */
function ensurePartyRowHeaderVisible(row: Element) {
  const { top, bottom } = row.getBoundingClientRect();
  scrollBy(0, clamp(bottom + EDGE - innerHeight, 0, top - EDGE));
}

/** Rysuje tak, żeby stuknięty wiersz, a bez niego pierwszy widoczny, został na swoim miejscu ekranu. */
export function keepingPlace(draw: () => void): void {
  const rows = [...document.querySelectorAll('.questions > ol > li')];
  const firstSeen = scrollY > 0 ? rows.find((row) => row.getBoundingClientRect().bottom > EDGE) : undefined;
  const anchor = tapped ?? (firstSeen && topOf(firstSeen) < innerHeight ? firstSeen : undefined);
  const before = anchor && topOf(anchor);
  draw();
  if (anchor?.isConnected && before !== undefined) scrollBy(0, topOf(anchor) - before);
  if (tapped?.ariaExpanded === 'true' && tapped.parentElement)
    ensurePartyRowHeaderVisible(tapped.parentElement);
  tapped = undefined;
}

/** Pytanie z telewizora zajmuje cały ekran panelu. Fałsz, gdy jego wiersza jeszcze nie ma. */
export function showLiveRow(): boolean {
  const row = document.querySelector('.on-tv');
  if (row) scrollBy(0, topOf(row) - EDGE);
  return row !== null;
}
