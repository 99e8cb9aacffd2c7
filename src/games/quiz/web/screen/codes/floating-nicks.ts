import './floating-nicks.css';

/** Nicki, które już płyną. */
const floatingNicksData = new Map<string, HTMLElement>();

/** Tylu mieści się obok siebie; większy tłum maleje, żeby dało się go czytać. */
const ROOMY = 60;
const NEW_MS = 5000;

/**
 * Dokłada i zabiera tylko tych, którzy doszli albo wyszli: reszta płynie dalej. Ruch to animacje CSS,
 * więc dwieście nicków nie kosztuje strony ani jednej klatki.
 */
export function updateFloatingNicks(layer: HTMLElement | null, playerNicks: readonly string[] = []): void {
  if (!layer) return;
  const nicks = new Set(playerNicks.map((nick) => String(nick).trim()).filter(Boolean));
  for (const [nick, element] of floatingNicksData) {
    if (nicks.has(nick) && element.parentNode === layer) continue;
    element.remove();
    floatingNicksData.delete(nick);
  }
  const othersFloat = floatingNicksData.size > 0;
  const joining = [...nicks].filter((nick) => !floatingNicksData.has(nick)).map(createNick);
  layer.append(...joining);
  // Najpierw wszystkie pomiary, potem zmiany: inaczej każdy nick układałby stronę od nowa.
  const places = joining.map((element) => [element, freePlace(element.offsetWidth)] as const);
  for (const [element, place] of places) launch(element, place);
  // Zmiana rozmiaru przelicza wszystkie animacje, więc tłum maleje skokami co dziesiątą część.
  layer.style.setProperty('--crowd', Math.min(1, Math.sqrt(ROOMY / nicks.size)).toFixed(1));
  if (!othersFloat) return;
  for (const element of joining) element.classList.add('joins');
  setTimeout(() => {
    for (const element of joining) element.classList.remove('joins');
  }, NEW_MS);
}

function createNick(nick: string): HTMLElement {
  const element = document.createElement('span');
  element.className = 'float-nick';
  element.append(Object.assign(document.createElement('span'), { textContent: nick }));
  floatingNicksData.set(nick, element);
  return element;
}

interface Place {
  width: number;
  /** Części drogi od lewego i górnego brzegu. */
  x: number;
  y: number;
}

/** Kto dołączył, szuka siebie na ekranie: nie zaczyna schowany za kodami. */
function freePlace(width: number): Place {
  const place = { width, x: 0, y: 0 };
  for (let tries = 0; tries < 6; tries++) {
    Object.assign(place, { x: Math.random(), y: Math.random() });
    const under = document.elementFromPoint(place.x * (innerWidth - width / 2), place.y * innerHeight * 0.95);
    if (!under?.closest('.join-code')) break;
  }
  return place;
}

/** Animacje zaczynają się w połowie drogi, stąd ujemne opóźnienia. */
function launch(element: HTMLElement, { width, x, y }: Place): void {
  const style = {
    '--width': `${width}px`,
    ...drift('x', x, (innerWidth / innerHeight) * 720),
    ...drift('y', y, 720),
    '--grow-delay': `${-Math.random() * 9}s`,
  };
  for (const [name, value] of Object.entries(style)) element.style.setProperty(name, value);
}

/** Najwyżej 0,6 punktu na klatkę, na ekranie o wysokości 720 punktów. */
function drift(axis: 'x' | 'y', place: number, distance: number) {
  const seconds = distance / (60 * Math.max(0.05, Math.random() * 0.6));
  const done = Math.random() < 0.5 ? place : 2 - place;
  return { [`--${axis}-time`]: `${seconds}s`, [`--${axis}-delay`]: `${-done * seconds}s` };
}
