/*
 * Runs the closing results show: podium steps light up in turn, amounts count up and the remaining
 * players appear as chips. `follow` takes the ranking, restarts the clock, schedules one tone per
 * filled step and starts an animation-frame loop that calls `redraw`. `renderPodium` is then
 * called on those redraws and works out from the elapsed time how much of each amount to show.
 * Both share the ranking, its key and the start time, so `follow` must receive a ranking before
 * `renderPodium` has results to draw.
 */
import { html, nothing } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { clamp01 } from '../../../../core/common/numbers.ts';
import { onPodium, type Placed } from '../../../../core/common/places.ts';
import { countedQuestions, withComma } from '../../../../core/common/polish.ts';
import { longestWord, tiedWords } from '../../../../ui/common/tied-words.ts';
import { withIcons } from '../../../../ui/web/icons/with-icons.ts';
import { showMoney } from '../../common/money.ts';
import { type MilmRankingEntry, milmResult } from '../../common/multi.ts';
import { WINNER_SHOWN_MS } from '../pieces.ts';
import type { Audio2 } from './audio.ts';
import type { Scene } from './scene.ts';

/** Od lewej do prawej; czasy w milisekundach od początku pokazu. */
const PODS = [
  { step: 2, grows: 2200, shown: 2850, tone: 'lock' },
  { step: 1, grows: 3900, shown: WINNER_SHOWN_MS, tone: 'answers' },
  { step: 3, grows: 600, shown: 1250, tone: 'lock' },
] as const;
/**
 * Delay of the chips' animation and the earliest moment the scene reports confetti.
 */
const CONFETTI_AT = 4700;
/**
 * How long one amount counts up, measured from the `shown` time of its step.
 */
const COUNT_MS = 1400;
/**
 * End of the count on step 1; after this the frame loop stops asking for new frames.
 */
const LAST_COUNT_ENDS = WINNER_SHOWN_MS + COUNT_MS;

export interface Podium {
  /** Ten sam ranking nie zaczyna pokazu od nowa; bez rankingu pokaz się kończy. */
  follow(ranking: MilmRankingEntry[] | null): void;
  renderPodium(title: string, currency: string): Scene;
}

export function createPodium(audio: Audio2, redraw: () => void): Podium {
  let ranking: MilmRankingEntry[] = [];
  // Undefined means no show. An empty ranking gives an empty string instead, so it still counts as
  // a ranking.
  let key: string | undefined;
  let startedAt = 0;
  let tones: number[] = [];
  let frame = 0;
  const elapsed = () => performance.now() - startedAt;

  // The time is checked before redrawing, so the frame that finds the count over still redraws
  // once. That last redraw shows the full amount on step 1, not a value just short of it.
  function countOn() {
    if (elapsed() < LAST_COUNT_ENDS) frame = requestAnimationFrame(countOn);
    redraw();
  }

  function follow(next: MilmRankingEntry[] | null) {
    // The key holds id, prize and order. A change in another field alone, such as the name, keeps
    // the running show and the entries stored at its start.
    const nextKey = next?.map(({ id, prize }) => `${id}:${prize}`).join();
    if (nextKey === key) return;
    key = nextKey;
    ranking = next ?? [];
    // Pending tones and the frame are cancelled before the null exit below, so a show that has
    // ended leaves no late sounds or redraws.
    tones.forEach(clearTimeout);
    cancelAnimationFrame(frame);
    if (!next) return;
    startedAt = performance.now();
    // Steps are numbered from 1 and the array from 0. A step nobody stands on is filtered out and
    // gets no tone, though its empty block is still drawn.
    const { steps } = onPodium(ranking, milmResult);
    tones = PODS.filter(({ step }) => steps[step - 1]).map(({ shown, tone }) =>
      window.setTimeout(() => audio.synth(tone), shown),
    );
    frame = requestAnimationFrame(countOn);
  }

  /** Przy równych kwotach sala widzi, co rozstrzygnęło. */
  function decider({ id, prize, levelReached, totalTime }: MilmRankingEntry) {
    if (!ranking.some((other) => other.prize === prize && other.id !== id)) return '';
    return `${countedQuestions(levelReached)} · ${withComma(totalTime / 1000, 2)}\u00a0s`;
  }

  // The place comes from the ranking, not from the step, so the crown follows place 1. The initial
  // is taken by code point, which keeps an emoji whole; a blank name gives a question mark.
  function winner({ entry, place }: Placed<MilmRankingEntry>, shown: number, currency: string) {
    const { name, prize } = entry;
    // Clamped to 0–1, so the amount stays at zero before its step is shown and at the full prize
    // afterwards. The cubic easing is fast at first: on step 2 at 3550 ms this is (3550 − 2850) /
    // 1400 = 0.5, and a prize of 40 000 shows as 35 000.
    const grown = clamp01((elapsed() - shown) / COUNT_MS);
    return html`
      <div class="beam"></div>
      <div class="winner">
        ${place === 1 ? html`<span class="crown">${withIcons('👑')}</span>` : nothing}
        <span class="initial">${[...name.trim()][0]?.toUpperCase() ?? '?'}</span>
        <h2 style="--letters: ${longestWord(name)}">${tiedWords(name)}</h2>
        <output class="figure">${showMoney(prize * (1 - (1 - grown) ** 3), currency)}</output>
        <small>${decider(entry)}</small>
      </div>`;
  }

  /** Korona nad zerem wyglądałaby jak wygrana. */
  const nobodyWon = () => html`
    <section class="podium">
      <header><h1 class="shine">Koniec gry</h1><p class="draw">Tym razem nikt nic nie wygrał</p></header>
      <ol class="chips">${ranking.map(({ name }) => html`<li>${name}</li>`)}</ol>
    </section>`;

  function renderPodium(title: string, currency: string): Scene {
    // An empty ranking also passes this test, so it gets the same screen, without confetti.
    if (ranking.every(({ prize }) => prize === 0)) return { main: nobodyWon() };
    const { steps, shared, others, draw } = onPodium(ranking, milmResult);
    const pods = PODS.map(({ step, grows, shown }) => {
      const placed = steps[step - 1];
      // An empty step falls back to its own number; a filled one may carry a different place.
      const place = placed?.place ?? step;
      return html`
        <div class="pod place-${place} ${placed ? '' : 'empty'}" style="--grows: ${grows}ms; --shown: ${shown}ms">
          ${placed ? winner(placed, shown, currency) : nothing}
          <div class="block figure">${place}</div>
        </div>`;
    });
    // Entries from both lists that did not get a step go into the chips under the pods.
    const rest = [...shared, ...others];
    const chips = rest.map(
      ({ entry, place }) =>
        html`<li>${place}. ${entry.name} — <b>${showMoney(entry.prize, currency)}</b></li>`,
    );
    const heading = ranking.some(({ status }) => status === 'millionaire') ? 'Mamy milionera!' : 'Wyniki';
    const show = html`
      <section class="podium ${rest.length > 3 && steps.length > 0 ? 'crowded' : ''}">
        <header><h1 class="shine">${heading}</h1>${draw ? html`<p class="draw">REMIS</p>` : html`<p>${title}</p>`}</header>
        ${steps.length > 0 ? html`<div class="pods">${pods}</div>` : nothing}
        <ol class="chips" style="animation-delay: ${CONFETTI_AT}ms">${chips}</ol>
      </section>`;
    // The same key keeps the DOM across the per-frame redraws, so CSS animations run on; a new key
    // rebuilds it and they start again. Confetti depends on the time of this draw, so it begins
    // with the first draw at or after 4700 ms.
    return { main: html`${keyed(key, show)}`, confetti: elapsed() >= CONFETTI_AT };
  }

  return { follow, renderPodium };
}
