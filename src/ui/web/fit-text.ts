const SMALLEST = 0.5;

const isTooBig = (text: HTMLElement) =>
  text.scrollWidth > text.clientWidth || text.offsetHeight > (text.parentElement?.clientHeight ?? 0);

function shrink(text: HTMLElement) {
  // Słowo, które nie mieści się w wierszu, ma wystawać, żeby było je widać w pomiarze.
  text.style.overflowWrap = 'normal';
  for (let part = 1; part >= SMALLEST; part -= 0.05) {
    text.style.setProperty('--fit', part.toFixed(2));
    if (!isTooBig(text)) return;
  }
  text.style.overflowWrap = '';
}

/**
 * Napisy z klasą `fitted` zmniejszają pismo o `--fit`, zanim złamie się słowo albo tekst wyjdzie z rodzica.
 * Oddaje funkcję do wołania po każdym narysowaniu.
 */
export function keepTextsFitted(): () => void {
  let fitted = new WeakMap<HTMLElement, string>();

  function fitTexts() {
    for (const text of document.querySelectorAll<HTMLElement>('.fitted')) {
      const measured = () =>
        `${text.textContent} ${text.clientWidth} ${text.offsetHeight} ${text.parentElement?.clientHeight}`;
      if (fitted.get(text) === measured()) continue;
      shrink(text);
      fitted.set(text, measured());
    }
  }

  addEventListener('resize', fitTexts);
  // Krój tytułów dochodzi później i ma inną szerokość niż zastępczy.
  document.fonts.addEventListener('loadingdone', () => {
    fitted = new WeakMap();
    fitTexts();
  });
  return fitTexts;
}
