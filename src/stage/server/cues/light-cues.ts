/*
 * Joins the cue controller to the MIDI helper and exposes both to the rest of the server. Games
 * use the returned `lights`, while the mapping page lists effects and sends notes through socket
 * events. Both routes share one controller, so its record of what is lit covers them both.
 */
import type { Lights } from '../../../core/server/lights.ts';
import type { Frame, Room } from '../../../core/server/room.ts';
import { midiMapPublicList } from '../../common/light-cues.ts';
import { createCueController } from './cue-controller.ts';
import { createWolfmixMidi, helperOnThisComputer } from './wolfmix-midi.ts';

/** Sygnały gier dla konsoli świateł i strona, na której konsola się ich uczy. */
export function createLightCues({ places, tv, onClose }: Frame): Room & { lights: Lights } {
  const midi = createWolfmixMidi(helperOnThisComputer(places.appDir));
  // The function is passed on its own, detached from `midi`, so noteOn must not rely on `this`.
  const cues = createCueController(midi.noteOn);
  // Nothing waits for the helper, so the room is ready even while it is still being prepared.
  void midi.ensure();
  // Te dwie gry same ustawiają swoje światło.
  tv.onSwitch((shown) => {
    if (shown !== 'familiada' && shown !== 'party') cues.lightsOut();
  });
  onClose(() => {
    // The pending return is cancelled before the helper closes, so it cannot send notes
    // afterwards.
    cues.wolfmixStopReturn();
    midi.close();
  });

  return {
    lights: cues,
    events({ on, onHost, socket }) {
      on('midi_map_list', () => void socket.emit('midi_map_list', midiMapPublicList()));
      onHost('midi_map_send', ({ id, mode }) => {
        const sent = cues.midiMapSend(id, mode);
        // An unknown effect or mode sends no note and gets no reply.
        if (sent) socket.emit('midi_map_sent', sent);
      });
    },
  };
}
