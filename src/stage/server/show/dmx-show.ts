/*
 * Joins the engine, the overlay and the saved scenes into one room. The overlay comes first, since
 * the engine needs its logo address and its merging function, and the scenes need both. Each
 * connection is offered to all three, and a one-second tick lets the bank play. Lighting settings
 * are also available over HTTP.
 */
import { Router } from 'express';
import { readRecord } from '../../../core/common/read.ts';
import { atMostEvery } from '../../../core/server/broadcast.ts';
import { guarded } from '../../../core/server/hub.ts';
import type { Frame, Room } from '../../../core/server/room.ts';
import type { Places } from '../../../core/server/storage/places.ts';
import { VIZ_CHANNEL_COUNT } from '../../common/show/lighting-config.ts';
import { type PresetReport, readPresetReport } from '../../common/show/preset-banks.ts';
import type { Presentations } from '../presentations.ts';
import { setVizStartAddress } from './config-file.ts';
import { createDmxTvEngine, type DmxTvEngine } from './dmx-engine.ts';
import { createScenes } from './scenes.ts';
import { createShowOverlay } from './show-overlay.ts';

const TICK_MS = 1000;
const REPORT_GAP_MS = 200;

/** Pokaz na parkiet: telewizor jako jedno z urządzeń konsoli świateł. */
export function createDmxShow(frame: Frame, presentations: Presentations): Room {
  const { io, places } = frame;
  const overlay = createShowOverlay(frame, presentations.logo);
  const engine = createDmxTvEngine({
    places,
    io,
    getLogoUrl: overlay.getDmxShowLogoUrl,
    mergeState: overlay.mergeDmxOverlay,
  });
  const scenes = createScenes(overlay, engine);
  // A new presentation logo is announced to the show pages even when no state is being sent.
  presentations.onLogoChange(overlay.broadcastDmxLogoUrl);

  let report: PresetReport | undefined;
  // The newest report is read when the send happens, so a burst of reports ends with the last one
  // going out.
  const reporting = atMostEvery(REPORT_GAP_MS, () => report && io.emit('dmx_show_info', report));

  return {
    routes: lightingRoutes(places, engine),
    views: [{ mode: 'dmx-show' }],
    greeting: overlay.greeting,
    events(connection) {
      engine.attachSocketHandlers(connection);
      overlay.events(connection);
      scenes.events(connection);
      for (const step of ['dmx_show_preset_next', 'dmx_show_preset_prev'] as const) {
        // The server keeps no preset number. It passes the step on to all pages, and they do the
        // stepping.
        connection.onHost(step, () => void io.emit(step));
      }
      connection.on('dmx_show_info_report', (sent) => {
        // Anything that is not a record is dropped and the previous report stays.
        if (!readRecord(sent)) return;
        report = readPresetReport(sent);
        reporting.request();
      });
    },
    start() {
      // Not awaited: a busy port ends in a warning, while the bank and the simulator keep working.
      engine.start().catch((error: Error) => console.warn('[dmx-tv] Start:', error.message));
      const tick = setInterval(() => guarded('banku scen', scenes.tickDmxBankPlayback), TICK_MS).unref();
      frame.onClose(() => {
        clearInterval(tick);
        // The promise is returned so that the frame can wait for the socket to close.
        return engine.stop();
      });
    },
  };
}

function lightingRoutes(places: Places, engine: DmxTvEngine): Router {
  const routes = Router();
  routes.get('/api/dmx-tv/config', (_req, res) => res.json(engine.getConfig()));
  routes.get('/api/dmx-tv/status', (_req, res) => res.json(engine.getStatus()));
  routes.post('/api/dmx-tv/start-address', (req, res) => {
    // Without a usable body both fields are undefined, and the clamp in setVizStartAddress decides
    // the address.
    const body = readRecord(req.body) ?? {};
    try {
      const config = setVizStartAddress(places, body.start ?? body.startAddress);
      // Without this the engine would go on reading the old channels. The socket can stay open, as
      // the start address matters only when a state is built.
      engine.reloadConfig();
      const { startAddress } = config;
      const lastChannel = startAddress + VIZ_CHANNEL_COUNT - 1;
      res.json({ ok: true, startAddress, lastChannel, channelCount: VIZ_CHANNEL_COUNT, config });
    } catch (error) {
      // The config is written synchronously, so a disk error lands here and becomes an answer.
      res.status(500).json({ error: (error as Error).message });
    }
  });
  return routes;
}
