/*
 * Keeps one frame per slide in the stage and moves the active class between them. A reveal first
 * loads the medium, then switches the classes, fetches the neighbours and empties the frames
 * further off. build has to come first, as reveal expects its frame to exist.
 */
import { render } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { markDrawn } from '../../../ui/web/on-tv.ts';
import { wait } from '../../../ui/web/wait.ts';
import { type PresentationSlide, serverPath } from '../../common/presentation.ts';
import { emptyStage, type LogoUrl, renderSlide } from './frames.ts';
import { unload } from './sounds.ts';

/** Stos ramek, po jednej na slajd, z których widać jedną. */
export interface Deck {
  /**
   * Raises the key, so lit makes all frames anew; refreshLogos keeps the key and updates them in
   * place.
   */
  build(slides: readonly PresentationSlide[], transition: string): void;
  refreshLogos(): void;
  /** Oddaje ramkę od razu, choć zdjęcie pokaże się dopiero rozpakowane. */
  reveal(index: number): Element;
  unloadVideos(): void;
}

/** Dłużej sala nie czeka na zdjęcie, które się nie wczytuje. */
const LONGEST_DECODE_MS = 2000;

export function createDeck(stage: HTMLElement, logoUrl: LogoUrl): Deck {
  let slides: readonly PresentationSlide[] = [];
  let builds = 0;
  // Raised by each reveal and each unloading. A load that ends under an older number no longer
  // switches the slide.
  let turns = 0;
  stage.replaceChildren();

  const frameAt = (index: number) => stage.children[index] as Element;
  const mediumOf = (frame: Element) => frame.querySelector<HTMLImageElement | HTMLVideoElement>('.medium');

  function draw() {
    const frames = slides.map((slide, index) => renderSlide(slide, index, logoUrl));
    render(keyed(builds, frames.length ? frames : emptyStage()), stage);
  }

  async function load(index: number) {
    const medium = mediumOf(frameAt(index));
    if (!medium) return;
    if (!medium.hasAttribute('src')) medium.src = serverPath(slides[index]?.src);
    // Slajd z brakującym plikiem zostaje bez zdjęcia.
    if (medium instanceof HTMLImageElement) await medium.decode().catch(() => undefined);
  }

  /** Sto pięćdziesiąt zdjęć z aparatu naraz zatkałoby i sieć, i pamięć. */
  function keepOnlyNear(index: number) {
    // Adding the length before the remainder avoids -1: for index 0 of 150 it gives 0, 1 and 149.
    const near = [index, index + 1, index + slides.length - 1].map((each) => each % slides.length);
    for (const [at, frame] of [...stage.children].entries()) {
      const medium = mediumOf(frame);
      if (near.includes(at)) void load(at);
      else if (!medium?.hasAttribute('src') || frame.classList.contains('leaving')) continue;
      else if (medium instanceof HTMLVideoElement) unload(medium);
      else medium.removeAttribute('src');
    }
  }

  function activate(index: number) {
    for (const [at, { classList }] of [...stage.children].entries()) {
      // Must come before the next line, which takes away the active class it reads.
      classList.toggle('leaving', at !== index && classList.contains('active'));
      classList.toggle('active', at === index);
    }
    keepOnlyNear(index);
    // Bez przeliczenia stylu pierwszy slajd wyłaniałby się z czerni.
    stage.getBoundingClientRect();
    markDrawn();
  }

  function unloadVideos() {
    turns++;
    stage.querySelectorAll('video').forEach(unload);
  }

  return {
    build(given, transition) {
      // Goes before draw, while the old videos are still in the stage to be found.
      unloadVideos();
      slides = given;
      builds++;
      stage.dataset.transition = transition;
      draw();
    },
    refreshLogos: draw,
    reveal(index) {
      const turn = ++turns;
      const tooLong = wait(LONGEST_DECODE_MS);
      // Whichever comes first, the decoded photo or two seconds, lets the slide in.
      void Promise.race([load(index), tooLong]).then(() => turn === turns && activate(index));
      return frameAt(index);
    },
    unloadVideos,
  };
}
