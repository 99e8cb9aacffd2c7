/*
 * Turns DMX frames or simulator sliders into the state shown on the TV and broadcasts it. Both
 * sources, as well as bank scenes, go through send, which adds the overlay, remembers the result
 * as lastState and emits it. Pages in the screen room get each sent state at once, the others a
 * thinned-out stream. A timer notices when the console falls silent and marks the last state as no
 * longer live.
 */
import { readList } from '../../../core/common/read.ts';
import { atMostEvery } from '../../../core/server/broadcast.ts';
import type { GameIo } from '../../../core/server/core.ts';
import { guarded, type PageConnection } from '../../../core/server/hub.ts';
import type { Places } from '../../../core/server/storage/places.ts';
import '../../common/show/events.ts';
import { slidersToDmxBuffer } from '../../common/show/lighting-config.ts';
import { buildTvState, type DmxTvState, type StageLook } from '../../common/show/tv-state.ts';
import { createArtNetReceiver } from './art-net.ts';
import { loadDmxTvConfig } from './config-file.ts';

const LIVE_TIMEOUT_MS = 2000;
/**
 * 1000 / 25 gives at most 40 console states a second.
 */
const BROADCAST_MIN_INTERVAL_MS = 25;
/**
 * With this step the end of a live show is noticed about 2 to 2.5 seconds after the last packet.
 */
const STALE_CHECK_MS = 500;
/** Gospodarze i ekrany pokazu; czterdziestu stanów na sekundę dla całej sali Wi-Fi by nie uniosło. */
const EVERY_STATE = 'dmx_tv';
const OTHERS_EVERY_MS = 1000;

export interface EngineOptions {
  places: Places;
  io: GameIo;
  getLogoUrl(): string;
  mergeState(look: StageLook): DmxTvState;
}

export type DmxTvEngine = ReturnType<typeof createDmxTvEngine>;

export function createDmxTvEngine({ places, io, getLogoUrl, mergeState }: EngineOptions) {
  let config = loadDmxTvConfig(places);
  let receiver: ReturnType<typeof createArtNetReceiver> | undefined;
  let staleCheck: NodeJS.Timeout | undefined;
  let lastState: DmxTvState | null = null;
  let lastPacketAt = 0;
  // Makes the elapsed time infinite for the first frame, so it is not held back.
  let frameSentAt = Number.NEGATIVE_INFINITY;

  const build = (dmx: ArrayLike<number>) => buildTvState(dmx, config.blocks.viz, Date.now());
  const isLive = () => lastPacketAt > 0 && Date.now() - lastPacketAt < LIVE_TIMEOUT_MS;
  const toOthers = atMostEvery(OTHERS_EVERY_MS, () => {
    // Reads lastState when the send happens, not when it was requested, so these pages get the
    // newest state.
    if (lastState) io.except(EVERY_STATE).emit('dmx_tv_state', lastState);
  });

  function send(look: StageLook) {
    lastState = mergeState(look);
    io.to(EVERY_STATE).emit('dmx_tv_state', lastState);
    toOthers.request();
  }

  function takeFrame(dmx: Uint8Array) {
    if (!config.enabled) return;
    // Set before the throttle below, so frames that are not broadcast still keep the show live.
    lastPacketAt = Date.now();
    // Zegar systemowy potrafi się cofnąć, a pokaz stałby wtedy w miejscu.
    if (performance.now() - frameSentAt < BROADCAST_MIN_INTERVAL_MS) return;
    frameSentAt = performance.now();
    send(build(dmx));
  }

  const rebroadcast = (change?: Partial<StageLook>) =>
    send({ ...(lastState ?? build([])), ...change, ts: Date.now() });

  function checkStale() {
    // Needs at least one earlier packet. Once the state says live: false the condition fails, so
    // one silence causes one broadcast and the picture stays as it was.
    if (lastPacketAt && !isLive() && lastState?.live !== false) rebroadcast({ live: false });
  }

  async function stop() {
    clearInterval(staleCheck);
    await receiver?.stop();
    // A closed receiver cannot be opened again, so the next start has to create a new one.
    receiver = undefined;
  }

  function reloadConfig() {
    config = loadDmxTvConfig(places);
    return config;
  }

  return {
    async start() {
      if (receiver) await stop();
      if (!config.enabled) return console.log('[dmx-tv] Wyłączone w config (enabled: false)');
      // Assigned before the wait for the port, so after a failed bind getStatus still has its
      // counters and stop still has a socket to close.
      receiver = createArtNetReceiver({
        ...config.artnet,
        onFrame: (_, dmx) => guarded('ramki Art-Net', () => takeFrame(dmx)),
      });
      await receiver.start();
      // Reached only when the port is open. The unref keeps this timer from holding the process
      // alive.
      staleCheck = setInterval(checkStale, STALE_CHECK_MS).unref();
    },
    stop,
    isLive,
    reloadConfig,
    getConfig: () => config,
    getStatus: () => ({
      enabled: config.enabled,
      config,
      receiver: receiver?.getStats() ?? { listening: false, packets: 0, lastPacketAt: 0 },
      lastPacketAt,
      lastState,
    }),
    patchLastState(patch: Partial<StageLook>) {
      // Stores the merged state without sending it; callers follow with rebroadcast when the
      // screens should see it.
      lastState = mergeState({ ...(lastState ?? build([])), ...patch });
    },
    rebroadcast,
    attachSocketHandlers({ on, onHost, socket, isOperator }: PageConnection) {
      if (isOperator) socket.join(EVERY_STATE);
      on('dmx_tv_join', () => {
        socket.join(EVERY_STATE);
        // The file is read again here, so a joining screen also refreshes the settings the engine
        // itself uses.
        socket.emit('dmx_tv_config', { ...reloadConfig(), bankLogoUrl: getLogoUrl() });
        // Logo mogło się zmienić po ostatnim stanie, a stary zapis cofnąłby je na świeżo otwartym ekranie.
        if (lastState) socket.emit('dmx_tv_state', mergeState(lastState));
      });
      onHost('dmx_tv_simulate', ({ channels }) => {
        const sliders = readList(channels);
        // While the console is live the sliders are ignored, otherwise two sources would fight
        // over the picture.
        if (!sliders || isLive()) return;
        send({ ...build(slidersToDmxBuffer(sliders, config.blocks.viz)), simulated: true });
      });
    },
  };
}
