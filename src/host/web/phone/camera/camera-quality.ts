/** Obraz na telewizorze: sala w ruchu albo ostre szczegóły. */
export type CameraQuality = 'motion' | 'detail';

/**
 * The capture part goes to getUserMedia, the degradation and limits to the WebRTC sender, and
 * pictures to the JPEG loop.
 */
interface Profile {
  /** Kolejne próby; telefon, który nie umie pierwszej, dostaje skromniejszą. */
  capture: readonly [MediaTrackConstraints, MediaTrackConstraints];
  degradation: 'maintain-framerate' | 'maintain-resolution';
  maxBitrate: number;
  maxFramerate: number;
  /**
   * perSecond turns into a timer interval: 12 gives 1000 / 12, about 83 ms.
   */
  pictures: { perSecond: number; maxWidth: number; jpegQuality: number };
}

/**
 * With ideal a camera lacking this size offers a near one, where exact would make it refuse.
 */
const size = (width: number, height: number) => ({ width: { ideal: width }, height: { ideal: height } });

/**
 * The keys also serve as contentHint values of the video track, so renaming them would lose the
 * hint.
 */
export const PROFILES: Readonly<Record<CameraQuality, Profile>> = {
  motion: {
    capture: [{ ...size(1280, 720), frameRate: { ideal: 24, max: 30 } }, size(640, 480)],
    degradation: 'maintain-framerate',
    maxBitrate: 1_800_000,
    maxFramerate: 24,
    pictures: { perSecond: 12, maxWidth: 640, jpegQuality: 0.5 },
  },
  detail: {
    capture: [
      { ...size(1920, 1080), frameRate: { ideal: 10, max: 12 } },
      { ...size(1280, 720), frameRate: { ideal: 10, max: 12 } },
    ],
    degradation: 'maintain-resolution',
    maxBitrate: 4_500_000,
    maxFramerate: 10,
    pictures: { perSecond: 6, maxWidth: 1280, jpegQuality: 0.82 },
  },
};
