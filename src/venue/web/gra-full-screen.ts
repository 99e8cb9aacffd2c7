import {
  canGoFullScreen,
  fullScreenElement,
  goFullScreen,
  onFullScreenChange,
} from '../../ui/web/full-screen.ts';

const SHRINK_MS = 6000;

const isFs = () => fullScreenElement() !== undefined;

async function goFs() {
  await goFullScreen();
  const orientation = screen.orientation as
    | (ScreenOrientation & { lock?(to: string): Promise<void> })
    | undefined;
  try {
    // Telefon podawany z ręki do ręki nie obraca gry.
    await orientation?.lock?.(orientation.type);
  } catch {
    // Nie każdy telefon na to pozwala.
  }
}

/**
 * Przeglądarka wpuszcza na pełny ekran tylko w odpowiedzi na dotknięcie, więc prośba jedzie na
 * pierwszym. Zwraca obsługę dotknięcia także dla strony w ramce.
 */
export function watchFullScreen(
  button: HTMLButtonElement,
  awakeOn: () => void,
  showToast: (text: string) => void,
): () => void {
  let autoFsDone = false;
  let hadFs = false;
  let shrinkTimer = 0;

  function syncFs() {
    clearTimeout(shrinkTimer);
    const active = isFs();
    button.hidden = active || !canGoFullScreen();
    if (!button.hidden) {
      button.classList.remove('small');
      if (hadFs) showToast('Pełny ekran wyłączony — dotknij ⛶, aby wrócić');
      shrinkTimer = window.setTimeout(() => button.classList.add('small'), SHRINK_MS);
    }
    hadFs = active;
  }

  function autoFs() {
    awakeOn();
    if (autoFsDone || !canGoFullScreen() || isFs()) return;
    autoFsDone = true;
    void goFs();
  }

  button.addEventListener('click', () => {
    autoFsDone = true;
    awakeOn();
    void goFs();
  });
  document.addEventListener('click', autoFs, true);
  onFullScreenChange(syncFs);
  syncFs();
  return autoFs;
}
