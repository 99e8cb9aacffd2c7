import type NoSleep from 'nosleep.js';

/** Ekran nie gaśnie, dopóki `on`; po powrocie na stronę blokada wraca sama. */
export interface KeepAwake {
  /** Bez HTTPS działa dopiero po pierwszym dotknięciu: wołaj też z jego obsługi. */
  on(): void;
  off(): void;
  /** Czym ekran jest teraz trzymany. */
  readonly held: 'lock' | 'video' | undefined;
}

/** Urządzenie oszczędza baterię albo czeka na dotknięcie; następna próba przy następnej okazji. */
function refused() {
  if (!isSecureContext) console.warn('Wake Lock: wymaga HTTPS lub localhost');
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
  let lock: Promise<WakeLockSentinel> | undefined;

  function hold() {
    if (!wanted || document.visibilityState !== 'visible') return;
    if (native) askForLock();
    // Także gdy już działał: telefon zatrzymuje film, kiedy strona znika z ekranu.
    else video?.enable().catch(refused);
  }

  /** Jedno dotknięcie prosi kilka razy, a druga blokada zostałaby włączona na zawsze. */
  function askForLock() {
    if (lock) return;
    const asked = navigator.wakeLock.request('screen');
    const forget = () => {
      if (lock === asked) lock = undefined;
    };
    asked.then((held) => held.addEventListener('release', forget), forget);
    lock = asked;
  }

  document.addEventListener('visibilitychange', hold);
  return {
    get held() {
      if (lock) return 'lock';
      return video?.isEnabled ? 'video' : undefined;
    },
    on() {
      wanted = true;
      hold();
    },
    off() {
      wanted = false;
      lock?.then((held) => held.release()).catch(refused);
      lock = undefined;
      video?.disable();
    },
  };
}
