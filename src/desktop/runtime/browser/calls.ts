import { readFileSync } from 'node:fs';
import type { WindowCalls } from './common/window-calls.ts';
import type { Session } from './devtools.ts';
import type { OwnWindow } from './window.ts';
import type { WindowsSetup } from './windows.ts';

type Reply = (window: OwnWindow, ...values: never[]) => unknown;

interface Call {
  id: number;
  name: string;
  values: unknown[];
}

/** Rozmowa skryptów z okien z programem. */
export interface Calls {
  /** Odpowiedź na wywołanie z okna; na nieznane okno dostaje odmowę. */
  answer(name: string, reply: (window: OwnWindow, ...values: unknown[]) => unknown): void;
  addScript(script: string): void;
  /**
   * Wysyła wszystko, co ma stać przed stroną. Strona, która czeka na start, odpowie dopiero po nim;
   * wynik to nazwa skryptu okna, potrzebna w `usePreload`.
   */
  prepare(session: Session, owner: Promise<OwnWindow>): Promise<string>;
  /** Skrypt tego jednego okna; działa od następnej strony. */
  usePreload(session: Session, windowScript: string, path: string): Promise<void>;
}

export type OwnCalls = {
  [Name in keyof WindowCalls]: (
    window: OwnWindow,
    ...values: Parameters<WindowCalls[Name]>
  ) => ReturnType<WindowCalls[Name]> | Promise<ReturnType<WindowCalls[Name]>>;
};

export function createCalls(
  own: OwnCalls,
  { windowSide, ownOrigin, log }: Pick<WindowsSetup, 'windowSide' | 'ownOrigin' | 'log'>,
): Calls {
  const replies = new Map<string, Reply>(Object.entries(own));
  const scripts: string[] = [];

  async function answerCall(
    session: Session,
    owner: Promise<OwnWindow>,
    payload: string,
    context: number,
    trusted: boolean,
  ) {
    const { id, name, values } = JSON.parse(payload) as Call;
    let reply: unknown[];
    try {
      if (!trusted) throw new Error('Program nie rozmawia z obcą stroną');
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
      // Skrypt okna działa w świecie strony, więc obca umie się pod niego podszyć. Czyja jest, wie przeglądarka.
      const ownContexts = new Set<number>();
      session.on('Runtime.executionContextCreated', ({ context: { id, origin } }) => {
        if (origin === ownOrigin) ownContexts.add(id);
        else ownContexts.delete(id);
      });
      session.on('Runtime.executionContextDestroyed', (gone) => ownContexts.delete(gone.executionContextId));
      session.on('Runtime.bindingCalled', ({ payload, executionContextId }) => {
        answerCall(session, owner, payload, executionContextId, ownContexts.has(executionContextId)).catch(
          (error: Error) => {
            log(`⚠️ Wiadomość z okna: ${error.message}`);
          },
        );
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
