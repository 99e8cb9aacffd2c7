import type NoSleep from 'nosleep.js';

/** Ekran nie gaśnie, dopóki `on`; po powrocie na stronę blokada wraca sama. */
export interface KeepAwake {
  /** Bez HTTPS działa dopiero po pierwszym dotknięciu: wołaj też z jego obsługi. */
  on(): void;
  off(): void;
}

export function createKeepAwake(): KeepAwake {
  const native = 'wakeLock' in navigator;
  // Wczytany z góry, bo przeglądarka pozwala go włączyć tylko w chwili dotknięcia.
  const loading = native ? undefined : import('nosleep.js').then((module) => new module.default());
  let video: NoSleep | undefined;
  loading?.then((loaded) => {
    video = loaded;
  }, console.warn);
  let wanted = false;
  let lock: WakeLockSentinel | undefined;

  async function hold() {
    if (!wanted || document.visibilityState !== 'visible') return;
    try {
      if (!native) {
        if (video && !video.isEnabled) await video.enable();
      } else if (!lock || lock.released) {
        lock = await navigator.wakeLock.request('screen');
        if (!wanted) await lock.release();
      }
    } catch {
      // Urządzenie oszczędza baterię albo czeka na dotknięcie; następna próba przy następnej okazji.
    }
  }

  document.addEventListener('visibilitychange', hold);
  return {
    on() {
      wanted = true;
      void hold();
    },
    off() {
      wanted = false;
      void lock?.release();
      lock = undefined;
      video?.disable();
    },
  };
}
