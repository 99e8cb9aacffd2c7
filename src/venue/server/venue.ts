import type { Frame, Room } from '../../core/server/room.ts';
import { cameraView, createCameraRelay } from '../../core/server/views/camera-relay.ts';
import { createWelcome } from './welcome.ts';

/** Widoki, które tylko pokazują obraz: nic nie zaczynają i niczego nie kończą. */
export function createVenue(frame: Frame): Room {
  const welcome = createWelcome(frame);
  const camera = createCameraRelay(frame.io);
  return {
    views: [welcome.view, { mode: 'desktop-share' }, { mode: 'stream' }, cameraView(frame)],
    liveContent: welcome.pictures,
    events(connection) {
      welcome.events(connection);
      camera(connection);
    },
  };
}
