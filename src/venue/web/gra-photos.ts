import { uploadingPage } from '../../ui/web/running-upload.ts';

const NOT_SENT = 'Wybrane zdjęcia czekają';

/**
 * Wysyłka zdjęć trwa nieraz minuty: jej ramka kończy pracę w ukryciu, choć telewizor pokazuje już co innego. Co nie
 * doszło, czeka, aż gość dotknie paska nad grą.
 */
export function createPhotosAside(strip: HTMLButtonElement, showToast: (text: string) => void) {
  const waiting: { frame: HTMLIFrameElement; text: string }[] = [];
  let open: HTMLIFrameElement | undefined;

  function draw() {
    const [first] = waiting;
    strip.hidden = !open && !first;
    strip.textContent = open ? '‹ Wróć do gry' : `${first?.text} — pokaż`;
  }

  async function setAside(frame: HTMLIFrameElement) {
    frame.hidden = true;
    const page = uploadingPage(frame.contentDocument);
    const outcome = await page?.running;
    if (outcome?.failed || page?.hasFiles()) waiting.push({ frame, text: outcome?.text ?? NOT_SENT });
    else frame.remove();
    if (outcome && !outcome.failed) showToast(outcome.text);
    draw();
  }

  strip.addEventListener('click', () => {
    const left = open;
    open = left ? undefined : waiting.shift()?.frame;
    if (left) void setAside(left);
    if (open) open.hidden = false;
    draw();
  });
  return setAside;
}
