// Budowa wkłada to na początek stron gości i paneli na telefonie. Wi‑Fi urywa się akurat wtedy, gdy wszyscy skanują kod,
// a bez skryptu strony nikt inny nie spróbuje jeszcze raz.

const NOTICE_MS = 1000;
/** Po urwaniu się samej strony Chrome zostawia jej kawałek i nikomu o tym nie mówi. */
const TORN_MS = 5000;
const PAUSE_MS = 1500;
const PING_MS = 8000;
/** Żądanie, które przepadło razem z zasięgiem, samo potrafi wisieć minutami. */
const STUCK_MS = 8000;
const LONGEST_STUCK_MS = 60_000;
/** Skrypt, który stanął na własnym błędzie, wczytany od nowa byłby taki sam. */
const MOST_EMPTY = 5;

const notice = document.createElement('p');
notice.textContent = 'Łączę z grą…';
notice.setAttribute('role', 'status');
notice.style.margin = '0';
let started = false;
let empty = 0;
let stuck = 0;

const isPageScript = (target: EventTarget | null): target is HTMLScriptElement =>
  target instanceof HTMLScriptElement && target.type === 'module';

function showNotice() {
  if (started || document.querySelector('.loading:not([hidden])')) return;
  notice.className = document.querySelector('main') ? 'banner' : 'state loading';
  (document.body ?? document.documentElement).append(notice);
}

/** Android bez internetu w Wi‑Fi lubi przejść na dane komórkowe i sam już nie wraca. */
function hint() {
  (document.querySelector('.loading > .muted') ?? notice).textContent =
    'Sprawdź, czy telefon jest w tej samej sieci Wi‑Fi co komputer prowadzącego.';
}

/** Pytania zachodzą na siebie: przeglądarka ma jeszcze połączenia sprzed przerwy i każde kolejne trafia w takie. */
function serverAnswers(): Promise<void> {
  return new Promise((done) => {
    let asked = 0;
    const asking = setInterval(async () => {
      if (++asked === 8) hint();
      const call = new AbortController();
      setTimeout(() => call.abort(), PING_MS);
      const reply = await fetch('/api/ping', { cache: 'no-store', signal: call.signal }).catch(
        () => undefined,
      );
      if (!reply?.ok) return;
      clearInterval(asking);
      done();
    }, PAUSE_MS);
  });
}

const filesHere = () =>
  performance.getEntriesByType('resource').filter(({ name }) => name.includes('/assets/')).length;

function watch() {
  clearTimeout(stuck);
  const before = filesHere();
  // Gdy cała sala wczytuje grę naraz, jeden plik też idzie długo. Strona, która czeka dłużej, daje mu więcej czasu:
  // inaczej zaczynałaby od nowa bez końca.
  const patience = Math.min(Math.max(STUCK_MS, performance.now()), LONGEST_STUCK_MS);
  stuck = window.setTimeout(() => {
    const script = document.querySelector<HTMLScriptElement>('script[type=module]');
    if (started || !script) return;
    // Wolne łącze to jeszcze nie martwe.
    if (filesHere() > before) return watch();
    // Przeglądarka otwiera do jednego adresu kilka połączeń naraz i każde z nich potrafi wisieć.
    stop();
    void loadAgain(script);
  }, patience);
}

/** Bez odświeżania strony: gość mógł już wpisać imię, a w ramce `/gra` nawet grać. */
async function loadAgain(failed: HTMLScriptElement) {
  // Poza stroną nie zgłosi już drugiego błędu.
  failed.remove();
  showNotice();
  await serverAnswers();
  const script = document.createElement('script');
  script.type = 'module';
  // Nieudany moduł przeglądarka pamięta pod jego adresem, WebKit nawet po odświeżeniu strony.
  script.src = failed.src.replace(/\/assets\/(~\w+\/)?/, `/assets/~${Date.now().toString(36)}/`);
  document.head.append(script);
  watch();
}

async function reload() {
  showNotice();
  stop();
  await serverAnswers();
  // Sam adres Chrome wczytałby z pamięci: z początku urwanej strony, który czeka na resztę z martwego łącza.
  const call = new AbortController();
  setTimeout(() => call.abort(), PING_MS);
  await fetch(location.href, { cache: 'reload', signal: call.signal })
    .then((page) => page.text())
    .catch(() => undefined);
  location.reload();
}

document.addEventListener(
  'load',
  ({ target }) => {
    if (!isPageScript(target)) return;
    // Plik urwany w nagłówkach Chrome bierze za pusty: zgłasza wczytanie, a strona stoi.
    if (!window.TramvelaAdminKey && ++empty < MOST_EMPTY) return void loadAgain(target);
    started = true;
    notice.remove();
  },
  true,
);
document.addEventListener(
  'error',
  ({ target }) => {
    if (isPageScript(target)) void loadAgain(target);
  },
  true,
);
document.addEventListener('readystatechange', () => {
  if (document.readyState !== 'interactive') return;
  const end = document.getElementById('page-end');
  if (end) end.remove();
  else void reload();
});
let arrived = 0;
const reading = setInterval(() => {
  const before = arrived;
  arrived = document.documentElement.outerHTML.length;
  if (document.readyState === 'loading' && arrived > before) return;
  clearInterval(reading);
  if (document.readyState === 'loading') void reload();
}, TORN_MS);
// `/gra` pokazuje ramkę, dopiero gdy jest w niej gra, a nie błąd przeglądarki.
frameElement?.classList.add('arrived');
setTimeout(showNotice, NOTICE_MS);
watch();
