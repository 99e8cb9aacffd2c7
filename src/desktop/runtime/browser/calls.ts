import { readFileSync } from 'node:fs';
import type { WindowCalls, WindowConfig } from '../../common/window-side.ts';
import type { Session } from './devtools.ts';
import type { BrowserWindow } from './window.ts';

type Reply = (window: BrowserWindow, ...values: never[]) => unknown;

interface Call {
  id: number;
  name: string;
  values: unknown[];
}

/** Rozmowa skryptów z okien z programem. */
export interface Calls {
  /** Odpowiedź na wywołanie z okna; na nieznane okno dostaje odmowę. */
  answer(name: string, reply: (window: BrowserWindow, ...values: unknown[]) => unknown): void;
  addScript(script: string): void;
  /**
   * Wysyła wszystko, co ma stać przed stroną. Strona, która czeka na start, odpowie dopiero po nim;
   * wynik to nazwa skryptu okna, potrzebna w `usePreload`.
   */
  prepare(session: Session, owner: Promise<BrowserWindow>): Promise<string>;
  /** Skrypt tego jednego okna; działa od następnej strony. */
  usePreload(session: Session, windowScript: string, path: string): Promise<void>;
}

export type OwnCalls = {
  [Name in keyof WindowCalls]: (
    window: BrowserWindow,
    ...values: Parameters<WindowCalls[Name]>
  ) => ReturnType<WindowCalls[Name]> | Promise<ReturnType<WindowCalls[Name]>>;
};

export function createCalls(windowSide: string, own: OwnCalls, log: (text: string) => void): Calls {
  const replies = new Map<string, Reply>(Object.entries(own));
  const scripts: string[] = [];

  async function answerCall(
    session: Session,
    owner: Promise<BrowserWindow>,
    payload: string,
    context: number,
  ) {
    const { id, name, values } = JSON.parse(payload) as Call;
    let reply: unknown[];
    try {
      const found = replies.get(name);
      const window = await owner;
      if (name === 'okno:file') reply = [id, await diskPath(session, context, values[0])];
      else if (found) reply = [id, (await found(window, ...(values as never[]))) ?? null];
      else throw new Error(`Nikt nie odpowiada na ${name}`);
    } catch (error) {
      reply = [id, null, (error as Error).message];
    }
    // Strony, która pytała, może już nie być.
    await session
      .send('Runtime.evaluate', {
        expression: `tramvelaWindow.answer(${reply.map((part) => JSON.stringify(part)).join(',')})`,
        contextId: context,
      })
      .catch(() => {});
  }

  return {
    answer: (name, reply) => void replies.set(name, reply as Reply),
    addScript: (script) => void scripts.push(script),
    async prepare(session, owner) {
      session.on('Runtime.bindingCalled', ({ payload, executionContextId }) => {
        answerCall(session, owner, payload, executionContextId).catch((error: Error) => {
          log(`⚠️ Wiadomość z okna: ${error.message}`);
        });
      });
      const [{ identifier }] = await Promise.all([
        addAhead(session, aheadOfPage(windowSide)),
        ...scripts.map((script) => addAhead(session, script)),
        session.send('Page.enable'),
        session.send('Runtime.enable'),
        session.send('Runtime.addBinding', { name: 'tramvelaCall' }),
      ]);
      return identifier;
    },
    async usePreload(session, windowScript, path) {
      await session.send('Page.removeScriptToEvaluateOnNewDocument', { identifier: windowScript });
      await addAhead(session, aheadOfPage(windowSide, readFileSync(path, 'utf8')));
    },
  };
}

const addAhead = (session: Session, source: string) =>
  session.send('Page.addScriptToEvaluateOnNewDocument', { source });

/** Skrypt okna rozmawia z programem; strona nie zobaczy nic poza tym, co z `shell` zrobi jej `preload`. */
const aheadOfPage = (windowSide: string, preload = '') => `
  (() => { ${windowSide} })();
  ((shell) => { ${preload} })(globalThis.tramvelaShell);
  delete globalThis.tramvelaShell;
`;

/** Ścieżkę pliku zna tylko przeglądarka. */
async function diskPath(session: Session, contextId: number, index: unknown): Promise<string> {
  const { result } = await session.send('Runtime.evaluate', {
    expression: `tramvelaWindow.file(${Number(index)})`,
    contextId,
  });
  if (!result.objectId || result.className !== 'File') return '';
  return (await session.send('DOM.getFileInfo', { objectId: result.objectId })).path;
}

/** Zmienia ustawienia otwartej strony; następna zapyta o nie sama. */
export const configurePage = (session: Session, config: WindowConfig) =>
  session.send('Runtime.evaluate', { expression: `tramvelaWindow.configure(${JSON.stringify(config)})` });
