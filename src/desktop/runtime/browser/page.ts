import bricolage from '../../../ui/common/fonts/bricolage.woff2?inline';
import lexend from '../../../ui/common/fonts/lexend.woff2?inline';
import lexendPolish from '../../../ui/common/fonts/lexend-pl.woff2?inline';
import { createEmitter, type Emitter } from '../events.ts';
import type { EditCommand, Page, PageEvents } from '../runtime.ts';
import { isBlank } from './browser-process.ts';
import type { WindowConfig } from './common/window-calls.ts';
import type { DevTools, Protocol, Session } from './devtools.ts';

/** Okno przeglądarki, z którym trwa rozmowa. */
export interface Link {
  devtools: DevTools;
  session: Session;
  sessionId: string;
  targetId: string;
}

export interface PageInside {
  page: Page;
  emit: Emitter<PageEvents>['emit'];
  /** Nowe okno albo to samo po ponownym starcie przeglądarki; `committed`: coś już widać. */
  attach(link: Link, committed: () => void): void;
  catches(): Pick<WindowConfig, 'keys' | 'opens'>;
  pressed(shortcut: string): boolean;
  opened(address: string): boolean;
}

const EDITING: Readonly<Record<EditCommand, string>> = {
  undo: 'undo',
  redo: 'redo',
  cut: 'cut',
  copy: 'copy',
  paste: 'paste',
  pasteAsPlainText: 'pasteAndMatchStyle',
  delete: 'delete',
  selectAll: 'selectAll',
};

/** Strona podana wprost nie ma skąd wczytać kroju pisma, więc przynosi go ze sobą. */
const FONTS = Object.entries({ Lexend: [lexend, lexendPolish], Bricolage: [bricolage] })
  .flatMap(([family, files]) =>
    files.map((file) => `@font-face { font-family: ${family}; font-weight: 400 800; src: url(${file}); }`),
  )
  .join('');

/** `later` wykonuje polecenia okna po kolei, gdy okno już jest. */
export function createPage(
  later: (work: (link: Link) => Promise<unknown>) => void,
  linked: () => Promise<Link>,
  changed: () => void,
): PageInside {
  const events = createEmitter<PageEvents>();
  const opens: { pattern: RegExp; handle(address: string): void }[] = [];
  const keys = new Map<string, (shortcut: string) => void>();
  let address = '';
  /** Pusta strona, z którą okno powstaje, i strona błędu się nie liczą. */
  let real = false;

  /** Strona, której nie ma jeszcze na ekranie, też ma adres: po awarii przeglądarki wraca pod niego. */
  function load(next: string) {
    address = next;
    // Następne polecenia okna nie czekają, aż odpowie serwer.
    later(async ({ session }) => {
      session.send('Page.navigate', { url: next }).then(
        ({ errorText }) => errorText === 'net::ERR_ABORTED' && loadFailed(errorText, next),
        () => {},
      );
    });
  }

  function loadFailed(reason: string, where: string) {
    events.emit('load-failed', { reason, aborted: reason === 'net::ERR_ABORTED', address: where });
  }

  return {
    emit: events.emit,
    page: {
      ...events,
      get address() {
        return address;
      },
      load,
      loadHtml: (html) =>
        load(`data:text/html;charset=utf-8,${encodeURIComponent(`${html}<style>${FONTS}</style>`)}`),
      async run(script, { asUser = false } = {}) {
        const { session } = await linked();
        const { result, exceptionDetails } = await session.send('Runtime.evaluate', {
          expression: script,
          userGesture: asUser,
          awaitPromise: true,
          returnByValue: true,
        });
        if (exceptionDetails) {
          throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
        }
        return result.value;
      },
      // Strona, która pyta, odpowiada dopiero po człowieku.
      close: () => later(async ({ session }) => void session.send('Page.close').catch(() => {})),
      openDevTools: () =>
        later(({ devtools, targetId }) => devtools.send('Target.openDevTools', { targetId })),
      edit: (command) =>
        later(({ session }) =>
          session.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [EDITING[command]] }),
        ),
      catchOpened(pattern, handle) {
        opens.push({ pattern, handle });
        changed();
      },
      catchKeys(shortcuts, handle) {
        for (const shortcut of shortcuts) keys.set(shortcut, handle);
        changed();
      },
    },

    attach({ session, targetId }, committed) {
      real = false;
      session.on('Page.frameNavigated', ({ frame }) => {
        if (frame.parentId || isBlank(frame.url)) return;
        real = !frame.unreachableUrl;
        if (frame.unreachableUrl) loadFailed('net::ERR_FAILED', frame.unreachableUrl);
        else address = frame.url + (frame.urlFragment ?? '');
        committed();
      });
      session.on('Page.navigatedWithinDocument', ({ url, frameId }) => {
        if (real && frameId === targetId) address = url;
      });
      session.on('Page.loadEventFired', () => {
        if (real) events.emit('loaded', undefined);
      });
      session.on('Runtime.consoleAPICalled', ({ type, args }) => {
        events.emit('console', { level: type, text: args.map(asText).join(' ') });
      });
    },

    catches: () => ({
      keys: [...keys.keys()],
      opens: opens.map(({ pattern: { source, flags } }) => ({ source, flags })),
    }),
    pressed(shortcut) {
      const handle = keys.get(shortcut);
      handle?.(shortcut);
      return Boolean(handle);
    },
    opened(where) {
      const taken = opens.find(({ pattern }) => pattern.test(where));
      taken?.handle(where);
      return Boolean(taken);
    },
  };
}

const asText = ({ value, description, type }: Protocol.Runtime.RemoteObject) =>
  value === undefined ? (description ?? type) : String(value);
