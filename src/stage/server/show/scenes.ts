/*
 * Saves the current look as a scene and plays scenes back, by hand or on a timer. The bank belongs
 * to the overlay and is changed in place here, then persisted, which also sends it to the pages. A
 * played scene goes to the screens through the engine as a patch of the last state.
 */
import { randomInt } from 'node:crypto';
import { clamp } from '../../../core/common/numbers.ts';
import { textOf } from '../../../core/common/read.ts';
import type { PageConnection } from '../../../core/server/hub.ts';
import {
  dueScene,
  MAX_SCENES,
  sceneFromTvState,
  sceneToTvState,
  styleFromScene,
} from '../../common/show/scene-bank.ts';
import type { DmxTvEngine } from './dmx-engine.ts';
import type { ShowOverlay } from './show-overlay.ts';

const DAY_SECONDS = 86_400;

/** Zapisane sceny: grają same, gdy konsola milczy. */
export function createScenes(overlay: ShowOverlay, engine: DmxTvEngine) {
  const { bank, persistDmxShowBank } = overlay;
  let dmxBankLastRotateAt = 0;

  function emitBankSceneTvState(index: number | undefined) {
    const scene = bank.scenes[index ?? -1];
    // Covers both "nothing due" (undefined) and an unknown id, for which findIndex gives -1.
    if (index === undefined || !scene) return;
    bank.playback.index = index;
    dmxBankLastRotateAt = Date.now();
    // Only the text style comes from the scene; the logo settings stay. This must precede
    // patchLastState, which merges the live style into the state.
    bank.liveStyle = { ...bank.liveStyle, text: styleFromScene(scene) };
    void persistDmxShowBank();
    overlay.emitDmxShowStyle();
    engine.patchLastState(sceneToTvState(scene, Date.now()));
    engine.rebroadcast();
  }

  function events({ onHost, socket }: PageConnection) {
    onHost('dmx_show_bank_save', async ({ name }) => {
      // Zanim cokolwiek przyszło, ekran świeci pełnym obrazem, tak jak pusta scena.
      const state = overlay.mergeDmxOverlay(engine.getStatus().lastState ?? sceneToTvState({}, Date.now()));
      // Four base-36 characters; a small draw is padded, so 35 becomes 000z.
      const salt = randomInt(36 ** 4)
        .toString(36)
        .padStart(4, '0');
      const scene = sceneFromTvState(
        state,
        textOf(name) || `Scena ${bank.scenes.length + 1}`,
        Date.now(),
        salt,
      );
      // Once the bank is full, the oldest scenes fall out to make room.
      bank.scenes = [...bank.scenes, scene].slice(-MAX_SCENES);
      // The host gets ok: false when the write failed, though the scene is still in memory.
      socket.emit('dmx_show_bank_saved', { ok: await persistDmxShowBank(), scene });
    });
    onHost('dmx_show_bank_delete', ({ id }) => {
      if (!id) return;
      bank.scenes = bank.scenes.filter((scene) => scene.id !== id);
      // With index 2 and three scenes, deleting one leaves two, so playback returns to index 0.
      if (bank.playback.index >= bank.scenes.length) bank.playback.index = 0;
      void persistDmxShowBank();
    });
    onHost('dmx_show_bank_load', ({ id }) => {
      if (id) emitBankSceneTvState(bank.scenes.findIndex((scene) => scene.id === id));
    });
    onHost('dmx_show_bank_playback', ({ enabled, intervalSec }) => {
      if (typeof enabled === 'boolean') bank.playback.enabled = enabled;
      // Whole seconds between 5 and a day: 2 becomes 5 and 7.9 becomes 7.
      if (typeof intervalSec === 'number')
        bank.playback.intervalSec = clamp(Math.trunc(intervalSec), 5, DAY_SECONDS);
      // Makes the last change look long past, so the new settings need not wait out an interval
      // already running.
      dmxBankLastRotateAt = 0;
      void persistDmxShowBank();
    });
  }

  function tickDmxBankPlayback() {
    // A live console has priority, so scenes do not rotate until it has been silent long enough.
    if (!engine.isLive()) emitBankSceneTvState(dueScene(bank, dmxBankLastRotateAt, Date.now()));
  }

  return { events, tickDmxBankPlayback };
}
