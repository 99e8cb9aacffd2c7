import { html, nothing } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { clamp01 } from '../../../../core/common/numbers.ts';
import { withIcons } from '../../../../ui/web/icons/with-icons.ts';
import { showMoney } from '../../common/money.ts';
import type { MilmRankingEntry } from '../../common/multi.ts';
import type { Audio2 } from './audio.ts';
import type { Scene } from './scene.ts';

/** Od lewej do prawej; czasy w milisekundach od początku pokazu. */
const PODS = [
  { place: 2, grows: 2200, shown: 2850, tone: 'lock' },
  { place: 1, grows: 3900, shown: 4550, tone: 'answers' },
  { place: 3, grows: 600, shown: 1250, tone: 'lock' },
] as const;
const CONFETTI_AT = 4700;
const COUNT_MS = 1400;
const LAST_COUNT_ENDS = 4550 + COUNT_MS;

export interface Podium {
  /** Ten sam ranking nie zaczyna pokazu od nowa; bez rankingu pokaz się kończy. */
  follow(ranking: MilmRankingEntry[] | null): void;
  renderPodium(title: string, currency: string): Scene;
}

export function createPodium(audio: Audio2, redraw: () => void): Podium {
  let ranking: MilmRankingEntry[] = [];
  let key: string | undefined;
  let startedAt = 0;
  let tones: number[] = [];
  let frame = 0;
  const elapsed = () => performance.now() - startedAt;

  function countOn() {
    if (elapsed() < LAST_COUNT_ENDS) frame = requestAnimationFrame(countOn);
    redraw();
  }

  function follow(next: MilmRankingEntry[] | null) {
    const nextKey = next?.map(({ id, prize }) => `${id}:${prize}`).join();
    if (nextKey === key) return;
    key = nextKey;
    ranking = next ?? [];
    tones.forEach(clearTimeout);
    cancelAnimationFrame(frame);
    if (!next) return;
    startedAt = performance.now();
    tones = PODS.filter(({ place }) => ranking[place - 1]).map(({ shown, tone }) =>
      window.setTimeout(() => audio.synth(tone), shown),
    );
    frame = requestAnimationFrame(countOn);
  }

  function winner(
    { name, prize }: MilmRankingEntry,
    { place, shown }: (typeof PODS)[number],
    currency: string,
  ) {
    const counted = clamp01((elapsed() - shown) / COUNT_MS);
    return html`
      <div class="beam"></div>
      <div class="winner">
        ${place === 1 ? html`<span class="crown">${withIcons('👑')}</span>` : nothing}
        <span class="initial figure">${[...name.trim()][0]?.toUpperCase() ?? '?'}</span>
        <h2>${name}</h2>
        <output class="figure">${showMoney(prize * (1 - (1 - counted) ** 3), currency)}</output>
      </div>`;
  }

  function renderPodium(title: string, currency: string): Scene {
    const pods = PODS.map((pod) => {
      const entry = ranking[pod.place - 1];
      return html`
        <div class="pod place-${pod.place} ${entry ? '' : 'empty'}" style="--grows: ${pod.grows}ms; --shown: ${pod.shown}ms">
          ${entry ? winner(entry, pod, currency) : nothing}
          <div class="block figure">${pod.place}</div>
        </div>`;
    });
    const others = ranking
      .slice(3)
      .map(
        ({ name, prize }, index) =>
          html`<li>${index + 4}. ${name} — <b>${showMoney(prize, currency)}</b></li>`,
      );
    const heading = ranking.some(({ status }) => status === 'millionaire') ? 'Mamy milionera!' : 'Wyniki';
    const show = html`
      <section class="podium ${others.length > 3 ? 'crowded' : ''}">
        <header><h1 class="shine">${heading}</h1><p>${title}</p></header>
        <div class="pods">${pods}</div>
        <ol class="chips" style="animation-delay: ${CONFETTI_AT}ms">${others}</ol>
      </section>`;
    return { main: html`${keyed(key, show)}`, confetti: elapsed() >= CONFETTI_AT };
  }

  return { follow, renderPodium };
}
