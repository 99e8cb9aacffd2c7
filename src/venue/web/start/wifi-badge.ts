/*
 * Keeps the last known phone Wi‑Fi reading and returns a function that renders it as stars.
 * Readings come from polling the server and from pushed `wifi_signal` messages; both end in
 * `paint`, which stores the value and redraws.
 */
import { html, type TemplateResult } from 'lit';
import type { PhoneWifiSignal } from '../../../core/common/wifi-signal.ts';
import type { Connection } from '../../../ui/web/connection.ts';
import { starsHtml } from '../../../ui/web/wifi-meter.ts';

const QUICK_PULLS = 15;
const QUICK_MS = 2000;
const SLOW_MS = 60_000;

const NOT_MEASURED = 'Siła sygnału Wi‑Fi — otwórz Admin PWA na telefonie, pomiar przy starcie panelu';

/** Jak dobrze telefon gospodarza słyszał sieć, gdy ostatnio mierzył. */
export function phoneWifiOnStart(connection: Connection, redraw: () => void): () => TemplateResult {
  let signal: Pick<PhoneWifiSignal, 'stars' | 'stale'> = { stars: 0, stale: true };

  function paint(next: PhoneWifiSignal) {
    signal = next;
    redraw();
  }

  async function pull() {
    try {
      // Without `no-store` the browser could answer a repeated pull from its own cache.
      const response = await fetch('/api/wifi-signal', { cache: 'no-store' });
      if (response.ok) paint(await response.json());
    } catch {
      // Zostaje ostatni pomiar.
    }
  }

  // Telefon mierzy, gdy otwiera się na nim panel, czyli zwykle w pierwszej chwili.
  let pulls = 0;
  const quick = setInterval(() => {
    // Fifteen pulls two seconds apart cover about the first 30 seconds; afterwards the one-minute
    // timer carries on alone.
    if (++pulls >= QUICK_PULLS) clearInterval(quick);
    void pull();
  }, QUICK_MS);
  setInterval(pull, SLOW_MS);
  connection.onConnect(pull);
  connection.on('wifi_signal', paint);
  void pull();

  return () => {
    // Zero stars means no measurement, so the hint changes; 3 stale stars give "3/5 (ostatni
    // odczyt)".
    const stars = signal.stars || 0;
    const hint = stars
      ? `Siła sygnału Wi‑Fi: ${stars}/5${signal.stale ? ' (ostatni odczyt)' : ''}`
      : NOT_MEASURED;
    return html`<p class="wifi" title=${hint}><span>Siła sygnału Wi‑Fi</span> ${starsHtml(stars)}</p>`;
  };
}
