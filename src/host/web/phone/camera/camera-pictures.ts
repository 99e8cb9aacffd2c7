/*
 * Draws the current video frame on a canvas at a fixed pace and sends it as a JPEG. The underWay
 * flag is raised at a tick and lowered by the server's confirmation, a failed send or a lost
 * connection. Ticks that find it raised are skipped, so a slow network lowers the rate and does
 * not build a queue.
 */
import type { Connection } from '../../../../ui/web/connection.ts';
import { type CameraQuality, PROFILES } from './camera-quality.ts';

export interface CameraPictures {
  startCameraJpegFallback(quality: CameraQuality): void;
  stop(): void;
}

/** Obraz po obrazie, gdy sieć nie przepuszcza filmu. Następny rusza, kiedy serwer ma poprzedni. */
export function sendPictures(connection: Connection, video: HTMLVideoElement): CameraPictures {
  const canvas = document.createElement('canvas');
  let loop = 0;
  let underWay = false;
  // Obraz, który zginął razem z połączeniem, nikt już nie potwierdzi.
  connection.onLost(() => {
    underWay = false;
  });

  async function send(maxWidth: number, jpegQuality: number) {
    canvas.width = Math.min(maxWidth, video.videoWidth);
    // Keeps the proportions: a 1280 by 720 video with maxWidth 640 gives 640 * 720 / 1280 = 360.
    canvas.height = Math.round((canvas.width * video.videoHeight) / video.videoWidth);
    canvas.getContext('2d')?.drawImage(video, 0, 0, canvas.width, canvas.height);
    const jpeg = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg', jpegQuality));
    const image = await jpeg?.arrayBuffer();
    // The loop may have been stopped while the JPEG was being made; returning false also frees the
    // next tick.
    if (!loop || !image) return false;
    return connection.send('camera_frame', { image }, () => {
      underWay = false;
    });
  }

  return {
    startCameraJpegFallback(quality) {
      if (loop) return;
      const { perSecond, maxWidth, jpegQuality } = PROFILES[quality].pictures;
      underWay = false;
      loop = window.setInterval(async () => {
        // videoWidth is 0 until the video knows its size, and the height calculation divides by
        // it.
        if (underWay || !video.videoWidth) return;
        underWay = true;
        underWay = await send(maxWidth, jpegQuality).catch(() => false);
      }, 1000 / perSecond);
    },
    stop() {
      clearInterval(loop);
      loop = 0;
    },
  };
}
