import { wait } from './wait.ts';

const PAUSE_MS = 2000;
/** Żądanie, które przepadło razem z zasięgiem, samo potrafi wisieć minutami. */
const STUCK_MS = 8000;

/** Całe pliki czekają już w pamięci przeglądarki, więc sam `import()` nie ma się na czym urwać. */
async function fetchWhole(address: string): Promise<void> {
  // Na bardzo wolnym łączu plik idzie dłużej, więc każda próba ma dwa razy więcej czasu.
  for (let patience = STUCK_MS; ; patience *= 2) {
    const call = new AbortController();
    const stuck = setTimeout(() => call.abort(), patience);
    // Plik urwany w nagłówkach Chrome bierze za pusty i takim go zapamiętuje.
    const cache = patience === STUCK_MS ? 'default' : 'reload';
    const file = await fetch(address, { cache, signal: call.signal })
      .then((reply) => reply.arrayBuffer())
      .catch(() => undefined);
    clearTimeout(stuck);
    if (file?.byteLength) return;
    await wait(PAUSE_MS);
  }
}

async function addStyle(href: string): Promise<void> {
  if (document.querySelector(`link[href="${href}"]`)) return;
  const link = Object.assign(document.createElement('link'), { rel: 'stylesheet', href });
  const ready = new Promise((done, failed) => Object.assign(link, { onload: done, onerror: failed }));
  document.head.append(link);
  await ready;
}

/**
 * Budowa stron podstawia to pod każdy `import()` i podaje jego pliki. Modułu, który raz nie doszedł,
 * przeglądarka nie pobiera drugi raz: Chrome do odświeżenia strony, WebKit nawet po nim.
 */
export async function lateImport<Module>(
  load: () => Promise<Module>,
  files: readonly string[] = [],
): Promise<Module> {
  const addresses = files.map((file) => `/${file}`);
  await Promise.all(addresses.map(fetchWhole));
  await Promise.all(addresses.filter((address) => address.endsWith('.css')).map(addStyle));
  return load();
}
