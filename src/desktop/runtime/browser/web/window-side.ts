import type { PageShell } from '../../../common/page-shell.ts';
import type { WindowCalls, WindowConfig } from '../common/window-calls.ts';
import { drawMenuBar, openPopup } from './menu.ts';
import { shortcutOf } from './shortcut.ts';

/** Działa przed skryptami każdej strony i każdej ramki w oknach programu. */

declare global {
  /** Jedyna droga z okna do programu; strona jej nie zobaczy. */
  var tramvelaCall: ((message: string) => void) | undefined;
  var tramvelaShell: PageShell | undefined;
}

type Answer = { done(value: unknown): void; failed(error: Error): void };

const send = globalThis.tramvelaCall;
delete globalThis.tramvelaCall;
if (send) settleIn(send);

function settleIn(send: (message: string) => void) {
  const waiting = new Map<number, Answer>();
  const files: unknown[] = [];
  let lastId = 0;
  let config: WindowConfig = { menuBar: null, keys: [], opens: [] };

  const ask = (name: string, ...values: unknown[]) =>
    new Promise<unknown>((done, failed) => {
      waiting.set(++lastId, { done, failed });
      send(JSON.stringify({ id: lastId, name, values }));
    });
  const tell = <Name extends keyof WindowCalls>(name: Name, ...values: Parameters<WindowCalls[Name]>) =>
    ask(name, ...values).catch(() => undefined) as Promise<ReturnType<WindowCalls[Name]> | undefined>;

  function configure(next: WindowConfig) {
    config = next;
    if (isTop) drawMenuBar(config.menuBar, (id) => tell('okno:menu', id));
  }

  const isTop = window.top === window;

  // Program odpowiada przez ten obiekt; niczego nim nie można zażądać.
  Object.defineProperty(globalThis, 'tramvelaWindow', {
    value: {
      answer(id: number, value: unknown, error?: string) {
        const question = waiting.get(id);
        waiting.delete(id);
        if (error === undefined) question?.done(value);
        else question?.failed(new Error(error));
      },
      configure,
      popup: (nodes: Parameters<typeof openPopup>[0], at: { x: number; y: number }) =>
        openPopup(nodes, at, (id) => tell('okno:menu', id)),
      file: (index: number) => files[index],
    },
  });
  globalThis.tramvelaShell = {
    call: ask,
    pathForFile: (file) => ask('okno:file', files.push(file) - 1) as Promise<string>,
  };

  void tell('okno:config').then((first) => first && configure(first));

  addEventListener(
    'keydown',
    (event) => {
      const shortcut = shortcutOf(event);
      if (!config.keys.includes(shortcut)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      void tell('okno:key', shortcut);
    },
    true,
  );

  addEventListener('contextmenu', (event) => {
    if (event.defaultPrevented) return;
    event.preventDefault();
    const target = event.composedPath()[0];
    const editable =
      target instanceof HTMLElement &&
      (target.isContentEditable ||
        target.matches(
          'textarea, input:not([type]), input[type="text"], input[type="search"], input[type="number"], input[type="url"], input[type="email"], input[type="password"], input[type="tel"]',
        ));
    const selection = String(getSelection());
    let { clientX: x, clientY: y } = event;
    // Menu rysuje całe okno, a kliknięcie mogło paść w ramce.
    for (let view: Window = window; view.frameElement; view = view.parent) {
      const { left, top } = view.frameElement.getBoundingClientRect();
      x += left;
      y += top;
    }
    void tell('okno:context-menu', { x, y, editable, selection });
  });

  takeOverOpening();
  askBeforeCapture();
  if (isTop) watchWindow();

  /** Bez tego nowe strony otwierałyby się w kartach z paskiem adresu. */
  function takeOverOpening() {
    const open = window.open.bind(window);
    window.open = (address = '', name, features) => {
      const full = address ? new URL(String(address), document.baseURI).href : 'about:blank';
      if (config.opens.some(({ source, flags }) => new RegExp(source, flags).test(full))) {
        void tell('okno:open', full);
        return null;
      }
      return open(
        full,
        name,
        features || `popup,width=1100,height=${Math.min(800, screen.availHeight - 60)}`,
      );
    };
    addEventListener('click', (event) => {
      const link = event.composedPath().find((item) => item instanceof HTMLAnchorElement);
      const here = !link?.target || /^_(self|parent|top)$/.test(link.target);
      if (event.defaultPrevented || !link?.href || here || link.hasAttribute('download')) return;
      event.preventDefault();
      window.open(link.href, link.target);
    });
  }

  function askBeforeCapture() {
    const media = navigator.mediaDevices as MediaDevices | undefined;
    if (!media?.getDisplayMedia) return;
    const capture = media.getDisplayMedia.bind(media);
    media.getDisplayMedia = async (options) => {
      if (await tell('okno:capture')) return capture(options);
      throw new DOMException('Permission denied', 'NotAllowedError');
    };
  }

  function watchWindow() {
    const focused = () => void tell('okno:focus', document.hasFocus());
    for (const change of ['focus', 'blur']) addEventListener(change, () => setTimeout(focused));
    addEventListener('DOMContentLoaded', focused);
    addEventListener('resize', () => void tell('okno:resized'));
    // Okna zamkniętego krzyżykiem nie ma już kogo spytać, gdzie stało.
    addEventListener('beforeunload', () => {
      void tell('okno:leaving', { x: screenX, y: screenY, width: outerWidth, height: outerHeight });
    });
  }
}
