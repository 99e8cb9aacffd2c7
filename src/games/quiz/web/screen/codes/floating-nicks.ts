import './floating-nicks.css';

/** Nicki na ekranie, w kolejności dołączania. */
const shown = new Map<string, HTMLElement>();

/** Wysokości liter w `vh`; najmniejszą widać jeszcze z końca sali. */
const SIZES = [6.4, 5.4, 4.6, 4, 3.4, 2.9, 2.4];
const NEW_MS = 5000;
/** Gdy naraz wraca cała sala, nie ma kogo wyróżniać. */
const FEW = 10;

let onScreen: HTMLElement | undefined;
const refit = () => onScreen && makeRoom(onScreen);
/** Kody i krój pisma dochodzą później niż nicki i zabierają im miejsce. */
const room = new ResizeObserver(refit);
document.fonts.addEventListener('loadingdone', refit);

/** Każdy nick ma własne miejsce obok kodów. Dochodzą i znikają tylko ci, którzy doszli albo wyszli. */
export function updateFloatingNicks(layer: HTMLElement | null, playerNicks: readonly string[] = []): void {
  if (!layer) return;
  const nicks = new Set(playerNicks.map((nick) => String(nick).trim()).filter(Boolean));
  for (const nick of shown.keys()) if (!nicks.has(nick)) remove(nick);
  const joining = [...nicks].filter((nick) => !shown.has(nick));
  const highlight = joining.length <= FEW && shown.size > 0;
  for (const nick of joining) {
    const element = Object.assign(document.createElement('span'), {
      className: highlight ? 'float-nick joins' : 'float-nick',
      textContent: nick,
    });
    layer.append(element);
    shown.set(nick, element);
    if (highlight) setTimeout(() => element.classList.remove('joins'), NEW_MS);
  }
  makeRoom(layer);
  if (layer === onScreen) return;
  room.disconnect();
  room.observe(layer);
  onScreen = layer;
}

export function stopFloatingNicks(): void {
  room.disconnect();
  onScreen = undefined;
  for (const nick of shown.keys()) remove(nick);
}

function remove(nick: string): void {
  shown.get(nick)?.remove();
  shown.delete(nick);
}

/** Tłum najpierw maleje, a potem ustępują ci, którzy już się na ekranie widzieli. */
function makeRoom(layer: HTMLElement): void {
  const elements = [...shown.values()];
  const overflowing = () =>
    elements.filter((nick) => !nick.hidden && nick.offsetTop + nick.offsetHeight > layer.clientHeight).length;
  for (const element of elements) element.hidden = false;
  for (const size of SIZES) {
    layer.style.fontSize = `${size}vh`;
    if (overflowing() === 0) return;
  }
  let gone = 0;
  for (let extra = overflowing(); extra > 0; extra = overflowing()) {
    for (const element of elements.slice(gone, gone + extra)) element.hidden = true;
    gone += extra;
  }
}
