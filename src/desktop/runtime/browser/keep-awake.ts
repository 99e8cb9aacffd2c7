import type { AppWindow, System, Windows } from '../runtime.ts';

/** Strona zgaszona i znów widoczna prosi jeszcze raz. */
const stayAwakeScript = (on: boolean) => `(() => {
  globalThis.tramvelaStayAwake?.stop();
  if (!${on}) return;
  let lock;
  const ask = async () => {
    if (document.visibilityState === 'visible') lock = await navigator.wakeLock?.request('screen').catch(() => null);
  };
  document.addEventListener('visibilitychange', ask);
  globalThis.tramvelaStayAwake = {
    stop() {
      document.removeEventListener('visibilitychange', ask);
      lock?.release();
    },
  };
  return ask();
})()`;

/** Ekran nie gaśnie, dopóki prosi o to widoczna strona, więc proszą wszystkie. */
export function createKeepAwake(windows: Windows): System['keepDisplayAwake'] {
  const holders = new Set<symbol>();
  // Strona, która się właśnie wczytuje, dostanie skrypt po wczytaniu.
  const tell = (window: AppWindow) => void window.page.run(stayAwakeScript(holders.size > 0)).catch(() => {});
  windows.on('opened', (window) => window.page.on('loaded', () => holders.size > 0 && tell(window)));

  return () => {
    const holder = Symbol();
    holders.add(holder);
    windows.all().forEach(tell);
    return () => {
      if (holders.delete(holder)) windows.all().forEach(tell);
    };
  };
}
