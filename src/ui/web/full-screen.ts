/** Pełny ekran także w przeglądarkach, które znają go tylko pod nazwą producenta. */

type Prefixed<T> = T & Readonly<Record<string, unknown>>;

const REQUESTS = [
  'requestFullscreen',
  'webkitRequestFullscreen',
  'mozRequestFullScreen',
  'msRequestFullscreen',
];
const ELEMENTS = [
  'fullscreenElement',
  'webkitFullscreenElement',
  'mozFullScreenElement',
  'msFullscreenElement',
];
const CHANGES = ['fullscreenchange', 'webkitfullscreenchange', 'mozfullscreenchange', 'MSFullscreenChange'];

const findRequest = () =>
  REQUESTS.map((name) => Reflect.get(document.documentElement, name)).find(
    (request) => typeof request === 'function',
  );

export const canGoFullScreen = (): boolean => findRequest() !== undefined;

/** Przeglądarka zgadza się tylko w odpowiedzi na dotknięcie; odmowa niczego nie psuje. */
export async function goFullScreen(): Promise<void> {
  try {
    await findRequest()?.call(document.documentElement, { navigationUI: 'hide' });
  } catch {
    // Zostaje zwykłe okno.
  }
}

export const fullScreenElement = (page: Document = document): Element | undefined =>
  ELEMENTS.map((name) => (page as Prefixed<Document>)[name]).find(Boolean) as Element | undefined;

/** Przycisk „Pełny ekran” nie ma nic do zrobienia: już go włączono albo to iPhone, który go nie zna. */
export const noFullScreenToOffer = (): boolean => fullScreenElement() !== undefined || !canGoFullScreen();

export function toggleFullScreen(): void {
  if (fullScreenElement()) void document.exitFullscreen?.().catch(() => {});
  else void goFullScreen();
}

/** Czy okno, w którym ta strona jest ramką, pokazuje coś na pełnym ekranie. */
export function outerFullScreen(): boolean {
  try {
    return (
      window.top !== window && window.top !== null && fullScreenElement(window.top.document) !== undefined
    );
  } catch {
    return false;
  }
}

export function onFullScreenChange(changed: () => void): void {
  for (const event of CHANGES) document.addEventListener(event, changed);
}

export async function leaveFullScreen(): Promise<void> {
  const page = document as Prefixed<Document>;
  const exit = (page.exitFullscreen ?? page.webkitExitFullscreen) as (() => Promise<void> | void) | undefined;
  await exit?.call(page);
}
