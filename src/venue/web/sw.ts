/**
 * Zapamiętuje strony quizu na chwilę, w której przeglądarka traci laptop. Zawsze najpierw pyta sieć.
 * Telewizora i panelu telefonu nie dotyka: zapytanie, które tu utknęło, zostawiało czarną ramkę.
 */

interface WorkerEvent extends Event {
  waitUntil(work: Promise<unknown>): void;
}

interface RequestEvent extends WorkerEvent {
  readonly request: Request;
  respondWith(answer: Promise<Response>): void;
}

interface Worker {
  skipWaiting(): Promise<void>;
  clients: { claim(): Promise<void> };
  addEventListener(type: 'install' | 'activate', listener: (event: WorkerEvent) => void): void;
  addEventListener(type: 'fetch', listener: (event: RequestEvent) => void): void;
}

/** Skrypty i style tych stron; wstawia je budowa, bo ich nazwy zmieniają się z treścią. */
declare const PAGE_FILES: readonly string[];

export {};

const CACHE = 'ventorix-v9';
const REFRESHED = ['/Screen.html', '/admin.html', '/vote.html', '/editor.html', '/manifest.json'];
const BYPASS = [
  '/prezentacja-screen.html',
  '/screen-controller.html',
  '/dmx-show-screen.html',
  '/admin-pwa.html',
];

const worker = self as unknown as Worker;

worker.addEventListener('install', (event) => {
  void worker.skipWaiting();
  const store = caches.open(CACHE).then((cache) => cache.addAll([...REFRESHED, ...PAGE_FILES]));
  // Bez kopii strony otwierają się z sieci, tak jak zwykle.
  event.waitUntil(store.catch(() => {}));
});

worker.addEventListener('activate', (event) => {
  const dropOld = caches
    .keys()
    .then((names) => Promise.all(names.filter((name) => name !== CACHE).map((name) => caches.delete(name))));
  event.waitUntil(Promise.all([dropOld, worker.clients.claim()]));
});

worker.addEventListener('fetch', (event) => {
  const { request } = event;
  const { pathname } = new URL(request.url);
  if (request.method !== 'GET' || BYPASS.includes(pathname)) return;
  event.respondWith(REFRESHED.includes(pathname) ? refresh(event) : fetchOrRemembered(request));
});

const remembered = (request: Request | string) => caches.match(request).catch(() => undefined);

async function fetchOrRemembered(request: Request): Promise<Response> {
  try {
    return await fetch(request);
  } catch (error) {
    const copy = await remembered(request);
    if (copy) return copy;
    throw error;
  }
}

async function refresh(event: RequestEvent): Promise<Response> {
  const { request } = event;
  try {
    const answer = await fetch(request);
    const copy = answer.clone();
    event.waitUntil(
      caches
        .open(CACHE)
        .then((cache) => cache.put(request, copy))
        .catch(() => {}),
    );
    return answer;
  } catch (error) {
    const copy = (await remembered(request)) ?? (await remembered('/vote.html'));
    if (copy) return copy;
    throw error;
  }
}
