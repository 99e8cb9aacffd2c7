/*
 * Passes camera frames and WebRTC messages from phones to the screen_controller room, and the
 * television's answers back to a single phone.
 */
import type { CameraFrame, CameraFromPhone, CameraFromTv } from '../common/camera.ts';
import type { GameIo } from './core.ts';
import type { EventFamily } from './hub.ts';

/** Przekazuje kamerę między telefonem a telewizorem; treści rozmowy przeglądarek nie czyta. */
export function createCameraRelay(io: GameIo): EventFamily {
  // Shared by all connections: the phone that spoke last gets the answers.
  let cameraWebrtcPhoneId: string | undefined;
  const tv = () => io.to('screen_controller');

  return ({ id, on }) => {
    on('camera_frame', ({ image }) => {
      if (image) tv().emit('camera_frame', { image } as CameraFrame);
    });
    on('camera_webrtc', (message) => {
      if (typeof message !== 'object') return;
      // A goodbye clears only its own sender: if B has taken over from A, a late bye from A leaves
      // B connected.
      if (message.type !== 'bye') cameraWebrtcPhoneId = id;
      else if (cameraWebrtcPhoneId === id) cameraWebrtcPhoneId = undefined;
      tv().emit('camera_webrtc', message as CameraFromPhone);
    });
    on('camera_webrtc_tv', (message) => {
      if (typeof message !== 'object' || !cameraWebrtcPhoneId) return;
      io.to(cameraWebrtcPhoneId).emit('camera_webrtc_tv', message as CameraFromTv);
    });
  };
}
