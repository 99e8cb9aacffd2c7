/*
 * Keeps the latest Wi-Fi reading sent by a phone, saves it to disk and shares it with connected
 * clients. An incoming event replaces the reading in memory, starts the file write and requests a
 * rate-limited broadcast; new sockets and the HTTP route read the same variable. The saved file
 * restores the reading after a restart.
 */
import { join } from 'node:path';
import { Router } from 'express';
import { clamp } from '../../common/numbers.ts';
import { readNumber, readRecord } from '../../common/read.ts';
import type { PhoneWifiSignal } from '../../common/wifi-signal.ts';
import { atMostEvery } from '../broadcast.ts';
import type { Core } from '../core.ts';
import type { EventFamily } from '../hub.ts';
import { readJson, writeJson } from '../storage/json-file.ts';

const STALE_MS = 150_000;
/** Pomiar może przysłać każdy i dowolnie często, a idzie on do wszystkich. */
const SIGNAL_GAP_MS = 1000;
export const NEVER_STORED = 'no-store, no-cache, must-revalidate';

/**
 * `at` is in epoch milliseconds, with 0 meaning that nothing was measured; clients see that as
 * null.
 */
interface LastPhoneWifi {
  stars: number;
  medianMs?: number | null;
  at: number;
}

/**
 * Applied to saved data as well as to events, so stars stay between 0 and 5: 9 becomes 5, and an
 * unreadable value 0.
 */
const toStars = (value: unknown) => clamp(readNumber(value) ?? 0, 0, 5);
/**
 * Text, NaN and infinity become null.
 */
const toMs = (value: unknown) => (typeof value === 'number' && Number.isFinite(value) ? value : null);

/** Ostatni pomiar sieci z telefonu gospodarza. */
export function createWifiSignal({ io, places }: Core): { events: EventFamily; routes: Router } {
  const file = join(places.dataDir, 'last-wifi-signal.json');
  const saved = readJson(file, readRecord);
  let lastPhoneWifi: LastPhoneWifi = saved
    ? { stars: toStars(saved.stars), medianMs: toMs(saved.medianMs), at: toMs(saved.at) ?? 0 }
    : { stars: 0, at: 0 };

  const publicWifiSignal = (reading = lastPhoneWifi): PhoneWifiSignal => ({
    ...reading,
    at: reading.at || null,
    stale: Date.now() - reading.at > STALE_MS,
  });

  /** Telefon po powrocie zgłasza zero i zaraz nowy pomiar; zebrane w jedno ukryłyby utratę zasięgu. */
  let outOfRange: LastPhoneWifi | undefined;
  // If 0 and then 4 stars arrive within one gap, clients get the 0 first and the 4 after it. When
  // the latest reading is itself 0, it goes out once.
  const broadcast = atMostEvery(SIGNAL_GAP_MS, () => {
    if (outOfRange && lastPhoneWifi.stars > 0) io.emit('wifi_signal', publicWifiSignal(outOfRange));
    outOfRange = undefined;
    io.emit('wifi_signal', publicWifiSignal());
  });

  const events: EventFamily = ({ on, socket }) => {
    socket.emit('wifi_signal', publicWifiSignal());
    on('wifi_signal', ({ stars, medianMs }) => {
      // Stamped with the server's clock, the same one the staleness check uses.
      lastPhoneWifi = { stars: toStars(stars), medianMs: toMs(medianMs), at: Date.now() };
      if (lastPhoneWifi.stars === 0) outOfRange = lastPhoneWifi;
      // Not awaited: a failed write costs only the copy for the next start, and the broadcast goes
      // out regardless.
      writeJson(file, lastPhoneWifi).catch((error: Error) =>
        console.warn('⚠️ last-wifi-signal.json:', error.message),
      );
      broadcast.request();
    });
  };

  const routes = Router().get('/api/wifi-signal', (_req, res) => {
    res.set('Cache-Control', NEVER_STORED).json(publicWifiSignal());
  });

  return { events, routes };
}
