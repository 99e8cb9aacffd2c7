/** Kamera z telefonu gospodarza na telewizor: rozmowa przeglądarek albo obraz po obrazie. */

export type CameraFromPhone =
  | { type: 'offer'; sdp: { type: string; sdp: string } }
  | { type: 'ice'; candidate: CameraCandidate }
  | { type: 'bye' };

export type CameraFromTv =
  | { type: 'answer'; sdp: { type: string; sdp: string } }
  | { type: 'ice'; candidate: CameraCandidate }
  /** Od serwera: na telewizor nadaje już inny telefon. */
  | { type: 'bye' };

export interface CameraCandidate {
  candidate: string;
  sdpMid: string | null;
  sdpMLineIndex: number | null;
}

/** Kandydat przeglądarki bez pól, których druga strona nie potrzebuje. */
export const plainCandidate = ({ candidate, sdpMid, sdpMLineIndex }: CameraCandidate): CameraCandidate => ({
  candidate,
  sdpMid,
  sdpMLineIndex,
});

/** JPEG jako bajty albo jako adres `data:`. */
export interface CameraFrame {
  image: ArrayBuffer | string;
}

/** Serwer STUN pomaga tylko między sieciami; w jednym Wi-Fi telefon i telewizor znajdą się bez niego. */
export const cameraRtcConfig = (stun: string | undefined) => ({ iceServers: stun ? [{ urls: stun }] : [] });

declare module './views.ts' {
  interface ScreenStatePayload {
    cameraStun?: string;
  }
}

declare module './events.ts' {
  interface PageToServer {
    /** `taken` wraca, gdy serwer ma obraz: następny wcześniej tylko rósłby w kolejce. */
    camera_frame: (frame: CameraFrame, taken?: () => void) => void;
    camera_webrtc: (message: CameraFromPhone) => void;
    camera_webrtc_tv: (message: CameraFromTv) => void;
  }
  interface ServerToPage {
    camera_frame: (frame: CameraFrame) => void;
    camera_webrtc: (message: CameraFromPhone) => void;
    camera_webrtc_tv: (message: CameraFromTv) => void;
  }
}
