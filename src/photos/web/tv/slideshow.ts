import { html, render, type TemplateResult } from 'lit';
import { markDrawn, onceGone } from '../../../ui/web/on-tv.ts';
import type { Transition } from '../../common/settings.ts';

/**
 * Nie kończy się nigdy, gdy pokaz w tym czasie stanie albo ruszy od nowa, a na zdejmowanym z telewizora,
 * dopóki nie narysuje się następny widok: po slajdzie sala widziałaby czerń.
 */
export type Wait = (ms: number) => Promise<void>;

/** To samo zdjęcie pod spodem: przy pionowym większość telewizora byłaby czarna. */
export const backdrop = (src = ''): TemplateResult =>
  html`<i class="backdrop" style="background-image: url(${JSON.stringify(src)})"></i>`;

export interface SlideKind<Item> {
  /** `broken`: obrazu nie da się wczytać i slajd ma wypaść z pokazu. */
  picture(item: Item, broken: () => void): TemplateResult;
  /** Czas slajdu na ekranie; kończy się przejściem do następnego. */
  play(item: Item, frame: HTMLElement, wait: Wait): Promise<Transition>;
  /** Tyle trwa czerń między slajdami. */
  gapMs(): number;
  /** Pokaz, któremu przybyło naraz wiele zdjęć, zaczyna od najnowszego. */
  startsWithNewest?: boolean;
  /** Zmieniła się lista albo miejsce na niej. */
  moved(): void;
}

/** `frozen`: stoi na bieżącym slajdzie; `still`: na najnowszym. */
export type Pace = 'playing' | 'frozen' | 'still';

/** Pokaz w kółko. Ramki mają tylko slajd bieżący i następny: setki zdjęć naraz zapchałyby pamięć telewizora. */
export function createSlideshow<Item extends { id: string }>(area: HTMLElement, kind: SlideKind<Item>) {
  const frames = new Map<string, HTMLElement>();
  const timers = new Set<number>();
  let items: readonly Item[] = [];
  let index = 0;
  let pace: Pace = 'still';
  let looping = false;

  const wait: Wait = (ms) =>
    new Promise((done) => {
      const timer = window.setTimeout(() => onceGone(() => timers.delete(timer) && done()), ms);
      timers.add(timer);
    });

  const itemAt = (place: number) => items[place % items.length] as Item;

  function frameOf(item: Item): HTMLElement {
    const known = frames.get(item.id);
    if (known) return known;
    const frame = area.appendChild(document.createElement('div'));
    frame.className = 'frame';
    frames.set(item.id, frame);
    const broken = () => frames.get(item.id) === frame && drop(item);
    render(kind.picture(item, broken), frame);
    return frame;
  }

  function release(id: string) {
    const frame = frames.get(id);
    frames.delete(id);
    frame?.remove();
    // Sam odłączony film trzyma dekoder i połączenie aż do sprzątania pamięci.
    const video = frame?.querySelector('video');
    video?.removeAttribute('src');
    video?.load();
  }

  /** Slajd, który właśnie gaśnie, zostaje do następnego kroku, o ile jest jeszcze na liście. */
  function keepFrames(fading?: string) {
    const near = items.length > 0 ? [itemAt(index), itemAt(index + 1)] : [];
    const kept = [...near, ...items.filter(({ id }) => id === fading)];
    for (const id of [...frames.keys()]) if (!kept.some((item) => item.id === id)) release(id);
    for (const item of near) frameOf(item);
    kind.moved();
  }

  function reveal(frame: HTMLElement, from = '') {
    frame.className = `frame ${from}`;
    // Bez przeliczenia stylu przeglądarka nie miałaby od czego zacząć przejścia.
    frame.getBoundingClientRect();
    frame.className = 'frame visible';
  }

  function showOnly() {
    const shown = [...frames].find(([, frame]) => frame.classList.contains('visible'));
    keepFrames(shown?.[0]);
    const current = items.length > 0 ? frameOf(itemAt(index)) : undefined;
    for (const frame of frames.values()) if (frame !== current) frame.className = 'frame';
    if (current && current !== shown?.[1]) reveal(current);
  }

  async function tellWhenSeen() {
    await area
      .querySelector<HTMLImageElement>('.visible img')
      ?.decode()
      .catch(() => undefined);
    area.getBoundingClientRect();
    markDrawn();
  }

  async function playLoop() {
    for (;;) {
      const frame = frameOf(itemAt(index));
      const transition = await kind.play(itemAt(index), frame, wait);
      frame.className = `frame exit-${transition}`;
      await wait(kind.gapMs());
      index = (index + 1) % items.length;
      keepFrames();
      reveal(frameOf(itemAt(index)), `enter-${transition}`);
    }
  }

  function restart(at: number) {
    for (const timer of timers) clearTimeout(timer);
    timers.clear();
    for (const video of area.querySelectorAll('video')) video.pause();
    index = Math.max(0, Math.min(at, items.length - 1));
    looping = pace === 'playing' && items.length >= 2;
    showOnly();
    if (looping) void playLoop();
  }

  /** Bieżący slajd gra dalej, choć lista wokół niego jest inna. */
  function goOn(current: Item | undefined): boolean {
    const place = items.findIndex(({ id }) => id === current?.id);
    if (!looping || pace !== 'playing' || place < 0 || items.length < 2) return false;
    index = place;
    keepFrames();
    return true;
  }

  function drop(broken: Item) {
    const current = items[index];
    items = items.filter(({ id }) => id !== broken.id);
    if (!goOn(current)) restart(index);
  }

  function update(next: readonly Item[], nextPace: Pace) {
    const [before, current] = [items, items[index]];
    [items, pace] = [next, nextPace];
    const grew = next.length > before.length;
    const same = next.length === before.length && next.every(({ id }, place) => id === before[place]?.id);
    if ((grew || same) && goOn(current)) return;
    const toNewest = pace === 'still' || (kind.startsWithNewest && grew && before.length !== 1);
    restart(toNewest ? next.length - 1 : index);
    void tellWhenSeen();
  }

  return {
    update,
    append(item: Item) {
      if (!items.some(({ id }) => id === item.id)) update([...items, item], pace);
    },
    get count() {
      return items.length;
    },
    get counter() {
      return items.length > 0 ? `${index + 1} / ${items.length}` : '';
    },
  };
}
