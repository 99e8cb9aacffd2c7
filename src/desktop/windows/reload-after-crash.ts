import type { AppWindow } from '../runtime/runtime.ts';

/** Każda kolejna próba czeka dłużej; strona, która pada raz za razem, nie zajmie całego komputera. */
const PAUSES_MS = [300, 1000, 2000, 5000, 10_000];
/** Strona, która wytrzymała tyle, ma znów wszystkie próby. */
const CALM_MS = 60_000;

/** Strona, której proces padł, wraca sama: pod `address`, a bez niego tam, gdzie była. */
export function reloadAfterCrash(window: AppWindow, log: (text: string) => void, address?: string) {
  const { page } = window;
  let attempts = 0;
  let lastFailure = 0;
  /** Dokąd strona wraca; pusty, gdy działa. */
  let returningTo = '';
  let timer: NodeJS.Timeout | undefined;

  function retry() {
    clearTimeout(timer);
    if (Date.now() - lastFailure > CALM_MS) attempts = 0;
    lastFailure = Date.now();
    const pause = PAUSES_MS[attempts++];
    const where = returningTo;
    if (pause === undefined) return log(`❌ Strona ${where} nie wstaje po awarii`);
    log(`🔄 Wczytuję po awarii (${attempts}/${PAUSES_MS.length}): ${where}`);
    timer = setTimeout(() => page.load(where), pause);
  }

  page.on('gone', () => {
    returningTo = address ?? page.address;
    retry();
  });
  page.on('load-failed', ({ aborted }) => {
    if (returningTo && !aborted) retry();
  });
  page.on('loaded', () => {
    if (address && !page.address.startsWith(address)) return;
    returningTo = '';
    clearTimeout(timer);
  });
  window.on('closed', () => clearTimeout(timer));
}
