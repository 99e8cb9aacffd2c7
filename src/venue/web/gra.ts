import { GUEST_PAGE_META } from '../../core/common/guest-page.ts';
import type { GuestAppInfo } from '../../core/common/views.ts';
import { connect, WEBSOCKET_FIRST } from '../../ui/web/connection.ts';
import { DROPPED_AFTER_MS, dropDeadConnections } from '../../ui/web/dead-connections.ts';
import { byId } from '../../ui/web/dom.ts';
import { createKeepAwake, type KeepAwake } from '../../ui/web/keep-awake.ts';
import { memory } from '../../ui/web/memory.ts';
import { uploadingPage } from '../../ui/web/running-upload.ts';
import { watchFullScreen } from './gra-full-screen.ts';
import { createGuestName } from './gra-name.ts';
import { createPhotosAside } from './gra-photos.ts';

declare global {
  interface Window {
    /** Gra w ramce może zapytać, którą stronę `/gra` uważa za bieżącą. */
    __tramvelaGra?: { current(): string | null };
  }
}

const LOST_SLEEP_MS = 5 * 60 * 1000;
const RELOAD_AFTER_MS = 15 * 1000;
const LONG_HIDDEN_MS = 60_000;
const WATCH_MS = 5000;
/** Tyle gra w ramce ma na własny powrót, zanim wczyta się od nowa. */
const RETURN_MS = 10_000;
const TOAST_MS = 2600;

const LEAVE_OPEN = 'Zostaw tę stronę otwartą — gra pojawi się tu sama, kiedy prowadzący ją włączy.';
const SLEEP_TEXTS = {
  ended: [
    'Dziękujemy za wspólną zabawę! 🎉',
    'Ekran zgaśnie sam. Gdy zaczniemy kolejną grę, pojawi się tutaj.',
  ],
  lost: [
    'Brak połączenia z grą',
    'Program prowadzącego jest wyłączony albo tablet stracił sieć. Ekran zgaśnie sam — gra wróci tu, gdy program znowu ruszy.',
  ],
} as const;

let frame = byId<HTMLIFrameElement>('game');
const waiting = byId('waiting');
const offline = byId('offline');
const toast = byId('toast');

let current: string | null = null;
let lostAt = 0;
let hiddenAt = 0;
let asleep = false;
let awakeWanted = false;
let keepAwake: KeepAwake | undefined;
let toastTimer = 0;

const tablet = new URLSearchParams(location.search).get('tablet');
if (tablet === '1') memory.write('tramvela_tablet', '1');
if (tablet === '0') memory.remove('tramvela_tablet');

/** Strona błędu przeglądarki ma obcy adres i nie da się do niej zajrzeć. */
const framedPage = () => frame.contentDocument;
/**
 * W miejscu strony, która nie dojechała, przeglądarka ma własną albo pustą, a gdy zamilkło łącze, poprzednią grę.
 * Bywa tam też strona powitalna sieci.
 */
function hasGame() {
  const page = framedPage();
  const address = page?.querySelector<HTMLMetaElement>(`meta[name="${GUEST_PAGE_META}"]`)?.content;
  return address === current && Boolean(page?.body?.childElementCount);
}
const guestName = createGuestName(framedPage);
const setPhotosAside = createPhotosAside(byId<HTMLButtonElement>('photos'), showToast);
const autoFs = watchFullScreen(byId<HTMLButtonElement>('full-screen'), awakeOn, showToast);

const connection = connect({
  ...WEBSOCKET_FIRST,
  reconnectionDelay: 1000,
  reconnectionDelayMax: 5000,
});

function showToast(text: string) {
  toast.textContent = text;
  toast.classList.add('shown');
  clearTimeout(toastTimer);
  toastTimer = window.setTimeout(() => toast.classList.remove('shown'), TOAST_MS);
}

function showWaiting(title: string, text: string) {
  document.body.classList.remove('starting');
  byId('title').textContent = title;
  byId('text').textContent = text;
  waiting.classList.toggle('loading', !asleep);
  waiting.classList.toggle('offline', asleep);
  waiting.hidden = false;
}

function setFrameAside() {
  const busy = frame;
  frame = busy.cloneNode() as HTMLIFrameElement;
  frame.removeAttribute('src');
  busy.removeAttribute('id');
  busy.after(frame);
  frame.addEventListener('load', gameLoaded);
  void setPhotosAside(busy);
}

function load(address: string) {
  const uploading = uploadingPage(framedPage());
  // Gość długo wybierał zdjęcia w galerii telefonu; wczytana od nowa strona zgubiłaby ten wybór.
  if (uploading && framedPage()?.location.pathname === address) return;
  if (uploading?.hasFiles()) setFrameAside();
  // Bez wpisu w historii: „Wstecz” na telefonie nie może cofnąć gościa do poprzedniej gry.
  frame.contentWindow?.location.replace(address);
}

function open({ url, name, ended }: Partial<GuestAppInfo>) {
  if (ended) return goSleep('ended');
  wake();
  if (!url) return showWaiting('Za chwilę zaczynamy', LEAVE_OPEN);
  if (url !== current) {
    const wasBlank = current === null;
    guestName.prime(url);
    current = url;
    load(url);
    if (!wasBlank && name) showToast(`Teraz: ${name}`);
  }
  waiting.hidden = true;
}

function goSleep(why: keyof typeof SLEEP_TEXTS) {
  if (!asleep) {
    asleep = true;
    keepAwake?.off();
    // Sama gra też potrafi trzymać ekran włączony.
    load('about:blank');
    current = null;
  }
  const [title, text] = SLEEP_TEXTS[why];
  showWaiting(title, text);
}

function wake() {
  if (!asleep) return;
  asleep = false;
  if (awakeWanted) awakeOn();
}

function awakeOn() {
  awakeWanted = true;
  if (asleep) return;
  keepAwake ??= createKeepAwake();
  keepAwake.on();
}

/** Prosi o bieżącą grę i wczytuje ją od nowa, nawet jeśli to ta sama. */
function reopen() {
  current = null;
  connection.send('guest_hub_join');
}

connection.on('guest_app', open);

let returning = 0;

/** Po długiej przerwie: gra, która sama wróciła, ma w sobie zaznaczone piosenki i wpisane słowa gościa. */
function checkGame() {
  clearTimeout(returning);
  returning = window.setTimeout(() => {
    // Zapomniana karta w tle odebrałaby miejsce tej, w której gość gra.
    if (document.hidden) return document.addEventListener('visibilitychange', checkGame, { once: true });
    const game = framedPage()?.defaultView;
    if (connection.connected && current && game?.tramvelaConnection?.connected === false) reopen();
  }, RETURN_MS);
}

connection.onConnect(() => {
  offline.hidden = true;
  if (lostAt && Date.now() - lostAt > RELOAD_AFTER_MS) checkGame();
  lostAt = 0;
  connection.send('guest_hub_join');
});

/**
 * Strona gry zwykle sama mówi, że nie ma połączenia; dwa takie napisy nachodziłyby na siebie.
 * Pożegnana już nie szuka: napis zasłoniłby tylko drogę powrotną.
 */
const gameSaysSo = () => Boolean(framedPage()?.querySelector('.banner:not([hidden]), #way-back'));

connection.onLost(() => {
  offline.hidden = gameSaysSo();
  lostAt ||= Date.now();
});

// Gra zauważa przerwę po swojemu, bywa, że kilka sekund później.
setInterval(() => {
  if (!offline.hidden) offline.hidden = gameSaysSo();
}, 500);

let missing = 0;

setInterval(() => {
  if (connection.connected) {
    missing = current && !hasGame() ? missing + 1 : 0;
    if (missing > 2) gameFailed();
    return;
  }
  if (current) offline.hidden = gameSaysSo();
  lostAt ||= Date.now();
  if (!asleep && Date.now() - lostAt > LOST_SLEEP_MS) goSleep('lost');
}, WATCH_MS);

document.addEventListener('visibilitychange', () => {
  if (document.hidden) {
    hiddenAt = Date.now();
    return;
  }
  const wasLong = hiddenAt > 0 && Date.now() - hiddenAt > LONG_HIDDEN_MS;
  hiddenAt = 0;
  if (!connection.connected) connection.reconnect();
  else if (wasLong) checkGame();
});

/** Strona gry trafiła na chwilę bez sieci. */
function gameFailed() {
  missing = 0;
  dropDeadConnections();
  showWaiting('Łączę z grą…', LEAVE_OPEN);
  // Łącze, które nie dowiozło gry, mogło zamilknąć całe, a przeglądarka zauważy to dopiero po 45 s.
  setTimeout(() => {
    // Urwanej strony przeglądarka nie pobrałaby od nowa, tylko czekała na jej resztę.
    if (current) fetch(current, { cache: 'reload' }).catch(() => {});
    current = null;
    connection.reconnect();
  }, DROPPED_AFTER_MS);
}

/** Strona gry jest gotowa: dotknięcia w niej liczą się też tutaj. */
function gameLoaded() {
  if (!hasGame()) return void (current && gameFailed());
  waiting.hidden = true;
  document.body.classList.remove('starting');
  // Blokada ekranu rusza tylko w chwili dotknięcia, więc jej plik musi już tu być.
  keepAwake ??= createKeepAwake();
  const page = framedPage();
  // Pasek pod grą ma jej barwę.
  if (page)
    document.documentElement.style.background = getComputedStyle(page.body).getPropertyValue('--night');
  page?.addEventListener('click', autoFs, true);
  page?.addEventListener('touchend', autoFs, true);
  guestName.offer();
}

/** Serwer wpisał grę w ramkę, więc wczytuje się ona obok tej strony. */
function start(app: GuestAppInfo) {
  if (app.ended || guestName.prime(app.url)) return open(app);
  current = app.url;
  // Ramka, która skończyła przed tym skryptem, już się nie odezwie.
  const isDone = (page: Document | null) => page?.readyState === 'complete';
  if (isDone(document) || (hasGame() && isDone(framedPage()))) gameLoaded();
}

frame.addEventListener('load', gameLoaded);
const { app } = document.body.dataset;
if (app) start(JSON.parse(app));

window.__tramvelaGra = { current: () => current };
