import type { CameraFrame, CameraFromPhone, CameraFromTv } from '../../common/camera.ts';
import { addressed, hasHost } from '../broadcast.ts';
import type { Core, GameIo } from '../core.ts';
import type { EventFamily } from '../hub.ts';
import type { TvView } from './tv-view.ts';

const SCREENS = 'screen_controller';
const PUBLIC_STUN = 'stun:stun.l.google.com:19302';

/** Telewizor i telefon dostają ten sam serwer STUN; puste `TRAMVELA_STUN_SERVER` znaczy: żadnego. */
export const cameraView = ({ env }: Pick<Core, 'env'>): TvView => ({
  mode: 'camera',
  stateFields: () => ({ cameraStun: env.TRAMVELA_STUN_SERVER ?? PUBLIC_STUN }),
});

/** Przekazuje kamerę między telefonem a telewizorem; treści rozmowy przeglądarek nie czyta. */
export function createCameraRelay(io: GameIo): EventFamily {
  let cameraWebrtcPhoneId: string | undefined;
  /** Obok ekranu gospodarza gość zabrałby sali kamerę i oglądał ją u siebie. */
  function strangers(): string[] {
    const screens = addressed(io, new Set([SCREENS]));
    return hasHost(io, screens) ? screens.filter((screen) => !hasHost(io, [screen])) : [];
  }
  const tv = () => io.to(SCREENS).except(strangers());

  return ({ id, on, onHost, onLeave, socket }) => {
    onHost('camera_frame', ({ image }) => {
      // Telewizor w wolnym Wi-Fi, który nie odebrał poprzedniego obrazu, oglądałby kolejne coraz później.
      if (image) tv().volatile.emit('camera_frame', { image } as CameraFrame);
    });
    if (socket.data.isOperator) {
      socket.on('camera_frame', (_frame, taken) => {
        if (typeof taken === 'function') taken();
      });
    }
    onHost('camera_webrtc', (message) => {
      if (typeof message !== 'object') return;
      if (message.type === 'bye') {
        // Panel żegna się przy każdym kafelku, także gdy nadaje inny telefon.
        if (cameraWebrtcPhoneId && cameraWebrtcPhoneId !== id) return;
        cameraWebrtcPhoneId = undefined;
      } else {
        cameraWebrtcPhoneId = id;
      }
      // Dwa telefony wyrywałyby sobie telewizor bez końca: nadaje ten, który zaczął ostatni.
      if (message.type === 'offer') socket.to('admin_room').emit('camera_webrtc_tv', { type: 'bye' });
      tv().emit('camera_webrtc', message as CameraFromPhone);
    });
    on('camera_webrtc_tv', (message) => {
      if (typeof message !== 'object' || !cameraWebrtcPhoneId || !socket.rooms.has(SCREENS)) return;
      if (strangers().includes(id)) return;
      io.to(cameraWebrtcPhoneId).emit('camera_webrtc_tv', message as CameraFromTv);
    });
    // Telefon, który spał, gdy kamerę przejął drugi, nie słyszał pożegnania i po przebudzeniu zabrałby ją z powrotem.
    onHost('admin_join', () => {
      if (cameraWebrtcPhoneId && cameraWebrtcPhoneId !== id) socket.emit('camera_webrtc_tv', { type: 'bye' });
    });
    onLeave(() => {
      if (cameraWebrtcPhoneId === id) cameraWebrtcPhoneId = undefined;
    });
  };
}
