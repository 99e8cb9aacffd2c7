import './floating-nicks.css';

/** Nicki, które już płyną. */
const floatingNicksData = new Map<string, { element: HTMLElement; moves: Animation[] }>();

/** Tylu mieści się obok siebie; większy tłum maleje, żeby dało się go czytać. */
const ROOMY = 40;
const SMALLEST_CROWD = 0.6;
const NEW_MS = 5000;
/** Gdy naraz wraca cała sala, nie ma kogo wyróżniać ani gdzie omijać kodów. */
const FEW = 10;

/**
 * Dokłada i zabiera tylko tych, którzy doszli albo wyszli: reszta płynie dalej. Całą drogę nicka
 * przeglądarka dostaje z góry, więc dwieście nicków nie kosztuje strony ani jednej klatki.
 */
export function updateFloatingNicks(layer: HTMLElement | null, playerNicks: readonly string[] = []): void {
  if (!layer) return;
  const nicks = new Set(playerNicks.map((nick) => String(nick).trim()).filter(Boolean));
  for (const nick of floatingNicksData.keys()) if (!nicks.has(nick)) sink(nick);
  const joining = [...nicks].filter((nick) => !floatingNicksData.has(nick));
  const few = joining.length <= FEW;
  const highlight = few && floatingNicksData.size > 0;
  // Najpierw wszystkie pomiary, potem zmiany: inaczej każdy nick układałby stronę od nowa.
  const starts = joining.map((nick) => [nick, few ? freePlace() : anyPlace()] as const);
  for (const [nick, start] of starts) {
    const element = Object.assign(document.createElement('span'), {
      className: 'float-nick',
      textContent: nick,
    });
    layer.append(element);
    floatingNicksData.set(nick, { element, moves: launch(element, start) });
    if (!highlight) continue;
    element.classList.add('joins');
    setTimeout(() => element.classList.remove('joins'), NEW_MS);
  }
  // Zmiana rozmiaru rysuje od nowa wszystkie nicki, więc tłum maleje skokami co dziesiątą część.
  const crowd = Math.max(SMALLEST_CROWD, Math.min(1, Math.sqrt(ROOMY / nicks.size)));
  layer.style.setProperty('--crowd', crowd.toFixed(1));
}

export function stopFloatingNicks(): void {
  for (const nick of floatingNicksData.keys()) sink(nick);
}

/** Animacja bez końca żyłaby dalej, choć jej napis zszedł z ekranu. */
function sink(nick: string): void {
  const floating = floatingNicksData.get(nick);
  for (const move of floating?.moves ?? []) move.cancel();
  floating?.element.remove();
  floatingNicksData.delete(nick);
}

/** Części drogi od lewego i górnego brzegu. */
interface Place {
  x: number;
  y: number;
}

const anyPlace = (): Place => ({ x: Math.random(), y: Math.random() });

/** Kto dołączył, szuka siebie na ekranie: nie zaczyna schowany za kodami. */
function freePlace(): Place {
  const covers = [...document.querySelectorAll('.join-code, .players-qr header')].map((cover) =>
    cover.getBoundingClientRect(),
  );
  const free = ({ x, y }: Place) => {
    const [across, down] = [x * innerWidth, y * innerHeight];
    return covers.every(
      ({ left, right, top, bottom }) => across < left || across > right || down < top || down > bottom,
    );
  };
  return Array.from({ length: 12 }, anyPlace).find(free) ?? anyPlace();
}

/** Najszybszy nick przepływa ekran wszerz w tyle czasu. */
const CROSSING_MS = 36_000;
const MOST_TRIPS = 4;
const GROW_MS = 4500;

/** Nick odbija się od brzegów i po kilku kursach w obu osiach wraca tam, skąd ruszył. */
function launch(element: HTMLElement, start: Place): Animation[] {
  const [x, y] = [bouncing(start.x), bouncing(start.y)];
  const path = [0, ...x.bounces, ...y.bounces, 1]
    .sort((a, b) => a - b)
    .map((offset) => {
      const [across, down] = [x.at(offset), y.at(offset)];
      return { offset, translate: `calc((100vw - 100%) * ${across}) calc((100vh - 100%) * ${down})` };
    });
  const iterations = Number.POSITIVE_INFINITY;
  const drift = element.animate(path, {
    duration: 2 * MOST_TRIPS * CROSSING_MS * (1 + Math.random() / 2),
    iterations,
  });
  const grow = element.animate(
    { scale: [0.62, 1] },
    { duration: GROW_MS, iterations, direction: 'alternate', iterationStart: Math.random() * 2 },
  );
  return [drift, grow];
}

/** Ruch w jednej osi, w czasie od 0 do 1. */
function bouncing(start: number) {
  const crossings = 2 * (1 + Math.floor(Math.random() * MOST_TRIPS));
  const phase = Math.random() < 0.5 ? start : 2 - start;
  return {
    bounces: Array.from({ length: crossings }, (_, nth) => (nth + 1 - (phase % 1)) / crossings),
    at: (time: number) => 1 - Math.abs(((phase + crossings * time) % 2) - 1),
  };
}
