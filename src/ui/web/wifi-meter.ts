/*
 * Measures the link to the server by timing plain HTTP requests one after another, then draws the
 * result. runHttpPing collects times and losses from pingOnce and hands them to summarizePing; the
 * resulting summary feeds both the full card and the one-line text.
 */
import './wifi-meter.css';
import { html, render, type TemplateResult } from 'lit';
import { type PingSummary, summarizePing, wholeStars } from '../common/wifi-quality.ts';

const PING_TIMEOUT_MS = 2500;

/** Ile trwa jedno pytanie do serwera; odrzuca, gdy odpowiedź nie przyszła na czas. */
export async function pingOnce(address: string, timeoutMs = PING_TIMEOUT_MS): Promise<number> {
  const start = performance.now();
  const stop = new AbortController();
  const timer = setTimeout(() => stop.abort(), timeoutMs);
  try {
    // The changing n keeps addresses distinct and joins a query that is already there: /x?a=1 gets
    // &n=, /x gets ?n=.
    const mark = `${address.includes('?') ? '&' : '?'}n=${Math.round(start)}`;
    const response = await fetch(address + mark, { cache: 'no-store', signal: stop.signal });
    if (!response.ok) throw new Error(`http ${response.status}`);
    // fetch settles once the headers arrive, so the time to download the body is not counted.
    return performance.now() - start;
  } finally {
    // Runs after success, a bad status and an abort alike, so no timer outlives its request.
    clearTimeout(timer);
  }
}

/** Seria pytań, jedno po drugim. Pierwsze tylko otwiera połączenie i się nie liczy. */
export async function runHttpPing(address: string, rounds = 7): Promise<PingSummary> {
  const samples: number[] = [];
  let lost = 0;
  for (let round = 0; round < rounds; round++) {
    // A timeout, a network error and a bad status all become undefined and count the same, as one
    // lost round.
    const ms = await pingOnce(address).catch(() => undefined);
    if (round === 0) continue;
    if (ms === undefined) lost++;
    else samples.push(ms);
  }
  // The warm-up round is left out of the attempts: 7 rounds give 6, and 0 rounds give 0 instead of
  // -1.
  return summarizePing(samples, lost, Math.max(0, rounds - 1));
}

export function starsHtml(stars: number, className = ''): TemplateResult {
  const lit = wholeStars(stars);
  return html`<span class="wifi-stars wifi-stars-${lit} ${className}" role="img" aria-label="${lit} z 5">${[
    1, 2, 3, 4, 5,
  ].map(
    (star) => html`<span class="wifi-star ${star <= lit ? 'is-on' : ''}" aria-hidden="true">★</span>`,
  )}</span>`;
}

function statistics({ medianMs, minMs, maxMs, jitterMs, lost, attempted }: PingSummary): string {
  const times =
    medianMs === null
      ? 'brak odpowiedzi'
      : `mediana ${medianMs} ms · min ${minMs} · max ${maxMs} · rozrzut ${jitterMs} ms`;
  // Losses are named only when there are some, so a full series shows just its times.
  return lost ? `${times} · zgubione ${lost}/${attempted}` : times;
}

export function renderPing(target: HTMLElement | null, summary: PingSummary | undefined): void {
  if (!target || !summary) return;
  render(
    html`
      <section class="card wifi-health-card wifi-health-${summary.level}">
        <p class="kicker">Siła sygnału · telefon → komputer</p>
        ${starsHtml(summary.stars, 'wifi-stars-card')}
        <h3>${summary.title || 'Ping'}</h3>
        <p class="small muted">${statistics(summary)}</p>
        <p>${summary.message}</p>
      </section>`,
    target,
  );
}

export function summaryPing(summary?: PingSummary): string {
  if (!summary) return 'Siła sygnału — naciśnij Test sieci';
  if (summary.stars === 0) return 'Siła sygnału: brak odpowiedzi';
  return `Siła ${'★'.repeat(summary.stars)}${'☆'.repeat(5 - summary.stars)}`;
}
