/** Tyle nowy ekran nie przyjmuje dotknięć: drugie z dwóch szybkich było dla poprzedniego. */
const TOO_EARLY_MS = 400;

let drawn = '';
let settled: ReturnType<typeof setTimeout> | undefined;

/** Po każdym rysowaniu. `screen` nazywa to, o co strona teraz pyta; prawda, gdy to coś nowego. */
export function enterScreen(screen: string, page = document.body): boolean {
  if (screen === drawn) return false;
  drawn = screen;
  clearTimeout(settled);
  page.classList.add('entering');
  settled = setTimeout(() => page.classList.remove('entering'), TOO_EARLY_MS);
  return true;
}
