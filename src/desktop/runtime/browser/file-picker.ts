import type { AppWindow, ChooseOptions, Windows } from '../runtime.ts';
import type { Session } from './devtools.ts';

/** Okienko plików otwiera sama strona, a ścieżkę wybranego zna przeglądarka. */
export async function chooseFile(
  windows: Windows,
  sessionOf: (window: AppWindow) => Session | null,
  { title = 'Wybierz plik', filter, window }: ChooseOptions,
): Promise<string[]> {
  const free = window && !window.destroyed ? null : windows.open({ title, width: 420, height: 160 });
  const host = free ?? (window as AppWindow);
  const closed = new Promise<null>((done) => host.once('closed', () => done(null)));
  free?.page.loadHtml(`<title>${title}</title><body style="background:#1c1434">`);
  try {
    await Promise.race([host.page.run('0'), closed]);
    const session = sessionOf(host);
    if (!session) return [];
    const accept = (filter?.extensions ?? []).map((extension) => `.${extension}`).join();
    const picked = await Promise.race([
      session.send('Runtime.evaluate', {
        expression: `new Promise((done) => {
          const input = document.createElement('input');
          input.type = 'file';
          input.accept = ${JSON.stringify(accept)};
          input.onchange = () => done(input.files[0]);
          input.oncancel = () => done(null);
          input.click();
        })`,
        userGesture: true,
        awaitPromise: true,
      }),
      closed,
    ]);
    const objectId = picked?.result.objectId;
    return objectId ? [(await session.send('DOM.getFileInfo', { objectId })).path] : [];
  } finally {
    free?.destroy();
  }
}
