/** Kamera z telefonu gospodarza na telewizor: rozmowa przeglądarek albo obraz po obrazie. */

export type CameraFromPhone =
  | { type: 'offer'; sdp: { type: string; sdp: string } }
  | { type: 'ice'; candidate: CameraCandidate }
  | { type: 'bye' };

export type CameraFromTv =
  { type: 'answer'; sdp: { type: string; sdp: string } } | { type: 'ice'; candidate: CameraCandidate };

export interface CameraCandidate {
  candidate: string;
  sdpMid: string | null;
  sdpMLineIndex: number | null;
}

/** JPEG jako bajty albo jako adres `data:`. */
export interface CameraFrame {
  image: ArrayBuffer | string;
}

declare module './events.ts' {
  interface PageToServer {
    camera_frame: (frame: CameraFrame) => void;
    camera_webrtc: (message: CameraFromPhone) => void;
    camera_webrtc_tv: (message: CameraFromTv) => void;
  }
  interface ServerToPage {
    camera_frame: (frame: CameraFrame) => void;
    camera_webrtc: (message: CameraFromPhone) => void;
    camera_webrtc_tv: (message: CameraFromTv) => void;
  }
}
