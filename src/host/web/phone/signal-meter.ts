/*
 * Measures the link to the server with pings, draws the result as stars and reports each reading
 * over the connection. Pings run in one of two modes: a slow timer while the page is visible, or a
 * quick loop during the walk test, which pauses the timer. Both share one tracker and one
 * in-flight flag, and each result goes through the same apply step. Losing the connection ends the
 * walk and replaces the reading with an empty summary.
 */
import { html, render } from 'lit';
import { wait } from '../../../ui/web/wait.ts';
import '../../../core/common/wifi-signal.ts';
import { createSignalTracker, type PingSummary, summarizePing } from '../../../ui/common/wifi-quality.ts';
import type { Connection } from '../../../ui/web/connection.ts';
import { pingOnce, starsHtml } from '../../../ui/web/wifi-meter.ts';

const IDLE_MS = 60_000;
const WALK_PAUSE_MS = 500;

/** Gwiazdki na górnym pasku i test chodzenia z telefonem po sali; serwer dostaje każdy odczyt. */
export interface SignalMeter {
  startWifiWalkTest(): void;
}

export function mountSignalMeter(
  connection: Connection,
  { stars, walk }: { stars: HTMLElement; walk: HTMLElement },
): SignalMeter {
  const tracker = createSignalTracker();
  let reading: Pick<PingSummary, 'stars' | 'medianMs'> | undefined;
  let walking = false;
  // Allows one ping at a time, so a probe that overlaps another returns without adding a sample.
  let inFlight = false;
  let idle = 0;

  const report = () => {
    if (reading) connection.send('wifi_signal', { stars: reading.stars, medianMs: reading.medianMs });
  };

  function apply(next: PingSummary) {
    reading = next;
    render(starsHtml(next.stars), stars);
    report();
    if (walking) drawWalk(next);
  }

  async function probe() {
    if (inFlight) return;
    inFlight = true;
    // A failed ping becomes null and is still pushed, so the tracker learns of failures as well as
    // times.
    const ms = await pingOnce('/api/ping').catch(() => null);
    inFlight = false;
    // Odpowiedź sprzed zerwania nie mówi nic o tym, co jest teraz.
    if (connection.connected || walking) apply(tracker.push(ms));
  }

  function startIdle() {
    // Clearing first keeps a single timer however often this is called; with no connection none is
    // started.
    clearInterval(idle);
    if (!connection.connected) return;
    idle = window.setInterval(() => document.visibilityState === 'visible' && probe(), IDLE_MS);
  }

  async function probeNow(count = 3) {
    if (walking) return;
    clearInterval(idle);
    // walking is checked again after each ping because the test can start during the await. If it
    // starts after the first of 3 pings, the burst ends there and the timer is left off for the
    // walk loop.
    for (let done = 0; done < count && !walking; done++) await probe();
    if (!walking) startIdle();
  }

  async function startWifiWalkTest() {
    if (walking) return;
    walking = true;
    clearInterval(idle);
    tracker.reset();
    drawWalk({
      stars: 0,
      title: 'Sprawdzam…',
      message: 'Chodź z telefonem. Gwiazdki uśredniają się — nie skaczą przy każdym ping.',
    });
    walk.hidden = false;
    walk.querySelector('button')?.focus();
    // Runs until stopWalk clears the flag. The second check skips the pause when that happened
    // during the ping.
    while (walking) {
      await probe();
      if (walking) await wait(WALK_PAUSE_MS);
    }
  }

  function stopWalk() {
    // The lost-connection handler calls this even when no test is on, hence the early return.
    if (!walking) return;
    walking = false;
    walk.hidden = true;
    startIdle();
  }

  const drawWalk = ({ stars, title, message }: Pick<PingSummary, 'stars' | 'title' | 'message'>) =>
    render(
      html`
        <section class="card">
          <p class="kicker">Test sieci na sali</p>
          ${starsHtml(stars, 'large')}
          <h2 id="wifi-walk-title">${title}</h2>
          <p id="wifi-walk-msg">${message}</p>
          <p class="muted small">Im więcej gwiazdek, tym lepszy zasięg do komputera w tym miejscu. Stań 2–3 s w jednym miejscu.</p>
          <button type="button" class="button main" id="wifi-walk-done" @click=${stopWalk}>Gotowe</button>
        </section>`,
      walk,
    );

  render(starsHtml(0), stars);
  walk.addEventListener('click', ({ target }) => target === walk && stopWalk());
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'visible' && connection.connected) void probeNow(2);
  });
  connection.onConnect(() => {
    // Najpierw to, co było bez zasięgu: gospodarz przy laptopie widzi, że telefon go zgubił.
    report();
    void probeNow();
  });
  connection.onLost(() => {
    tracker.reset();
    // Stopping the walk before apply keeps the empty summary from being drawn on the overlay being
    // closed. The report inside apply may not get through, but reading keeps the value for the
    // next connect.
    stopWalk();
    clearInterval(idle);
    apply(summarizePing([], 1, 1));
  });
  return { startWifiWalkTest };
}
