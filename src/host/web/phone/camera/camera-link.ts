/*
 * Sends the camera stream to the TV over WebRTC, with the offer, answer and candidates travelling
 * as connection messages. A start closes the previous link, sends an offer and then the candidates
 * held back for it; the TV's replies come in through the listener near the end. Connection state
 * and a frame counter both lead to restarts, and when these run out the JPEG pictures take over.
 * The variable pc marks the current link, and asynchronous steps compare their own link with it so
 * that work for a replaced one is dropped.
 */
import { type CameraCandidate, cameraRtcConfig, plainCandidate } from '../../../../core/common/camera.ts';
import type { Connection } from '../../../../ui/web/connection.ts';
import type { CameraPictures } from './camera-pictures.ts';
import { type CameraQuality, PROFILES } from './camera-quality.ts';

export interface CameraLink {
  /** Film próbuje iść, ale nie idzie; same obrazy to nie awaria. */
  readonly down: boolean;
  startCameraWebrtc(stream: MediaStream): Promise<void>;
  cameraRestartWebrtc(): Promise<void>;
  stop(): void;
}

const WATCH_MS = 3000;
const GRACE_MS = 4000;
/**
 * Pictures start if the link is not connected this long after the offer, while the attempt itself
 * goes on.
 */
const GUARD_MS = 2500;
const RETRY_MS = 1500;
/**
 * Looks are 3000 ms apart, so the third one in a row without new frames comes 9 s after the last
 * look that saw progress.
 */
const FROZEN_LOOKS = 3;
/**
 * Four restarts fit in any 60 s and the next request gives up. Counting the first start, that
 * makes five offers.
 */
const RESTARTS = { most: 4, within: 60_000 };

/** Film prosto z telefonu na telewizor. Łącze pilnuje się samo, a gdy nie może działać, idą obrazy. */
export function createCameraLink(
  connection: Connection,
  pictures: CameraPictures,
  quality: () => CameraQuality,
): CameraLink {
  let stun: string | undefined;
  let pc: RTCPeerConnection | undefined;
  let stream: MediaStream | undefined;
  /** Adresy telewizora, które wyprzedziły jego odpowiedź. */
  let early: CameraCandidate[] = [];
  // Survives closeCameraPc on purpose of the limit: each restart closes the old link, and clearing
  // the times there would make the count start over.
  let restarts: number[] = [];
  let watch = 0;
  let grace = 0;
  let guard = 0;

  const startPictures = () => pictures.startCameraJpegFallback(quality());

  function closeCameraPc() {
    clearInterval(watch);
    clearTimeout(grace);
    clearTimeout(guard);
    // Zero means that no wait is running; follow relies on it when it sets the timer with ||=.
    grace = 0;
    early = [];
    if (pc) {
      pc.onicecandidate = null;
      pc.onconnectionstatechange = null;
      pc.close();
    }
    pc = undefined;
  }

  async function startCameraWebrtc(fresh: MediaStream) {
    closeCameraPc();
    stream = fresh;
    // Here pc stays undefined, so down reads false and callers do not ask for restarts that could
    // not help.
    if (!('RTCPeerConnection' in window)) return startPictures();
    const link = new RTCPeerConnection(cameraRtcConfig(stun));
    pc = link;
    for (const track of fresh.getTracks()) {
      track.contentHint = quality();
      link.addTrack(track, fresh);
    }
    // Telewizor musi najpierw dostać ofertę, bo adresy bez niej do niczego nie należą.
    let waiting: CameraCandidate[] | undefined = [];
    const sendCandidate = (candidate: CameraCandidate) =>
      connection.send('camera_webrtc', { type: 'ice', candidate });
    // Attached before setLocalDescription, because that call starts the gathering of candidates.
    link.onicecandidate = ({ candidate }) => {
      if (!candidate) return;
      if (waiting) waiting.push(plainCandidate(candidate));
      else sendCandidate(plainCandidate(candidate));
    };
    link.onconnectionstatechange = () => pc === link && follow(link);
    await link.setLocalDescription(await link.createOffer());
    await applyCameraSenderParams(link, quality());
    // During the awaits above a stop or a newer start may have replaced pc, and an offer from the
    // old link must not go out.
    if (pc !== link) return;
    // The description exposes its values through prototype getters, so they are copied into a
    // plain object for sending.
    const { type, sdp } = link.localDescription as RTCSessionDescription;
    connection.send('camera_webrtc', { type: 'offer', sdp: { type, sdp } });
    waiting.forEach(sendCandidate);
    waiting = undefined;
    guard = window.setTimeout(startPictures, GUARD_MS);
  }

  function follow(link: RTCPeerConnection) {
    // The state is checked again when the timer fires: a link that recovered by itself or was
    // replaced is left alone.
    const retryIfDown = () => {
      grace = 0;
      if (pc === link && link.connectionState !== 'connected') void cameraRestartWebrtc();
    };
    if (link.connectionState === 'connected') {
      clearTimeout(grace);
      clearTimeout(guard);
      grace = 0;
      startCameraWatch(link);
      void applyCameraSenderParams(link, quality());
      pictures.stop();
    } else if (link.connectionState === 'disconnected') {
      // Keeps the first timer, so a link that keeps wavering does not push its own restart further
      // away.
      grace ||= window.setTimeout(retryIfDown, GRACE_MS);
    } else if (link.connectionState === 'failed') {
      // A failed link gets pictures at once, and the shorter wait replaces one begun by an earlier
      // disconnect.
      startPictures();
      clearTimeout(grace);
      grace = window.setTimeout(retryIfDown, RETRY_MS);
    }
  }

  /** Łącze bywa „połączone”, a obraz stoi. */
  function startCameraWatch(link: RTCPeerConnection) {
    let last: number | undefined;
    let unchanged = 0;
    clearInterval(watch);
    watch = window.setInterval(async () => {
      if (link.connectionState !== 'connected') return;
      const frames = await sentFrames(link).catch(() => undefined);
      // A look without a reading neither counts as frozen nor clears the count.
      if (frames === undefined || pc !== link) return;
      unchanged = frames === last ? unchanged + 1 : 0;
      last = frames;
      if (unchanged < FROZEN_LOOKS) return;
      unchanged = 0;
      void cameraRestartWebrtc();
    }, WATCH_MS);
  }

  async function cameraRestartWebrtc() {
    if (!stream) return;
    const now = performance.now();
    restarts = restarts.filter((at) => now - at < RESTARTS.within);
    if (restarts.length >= RESTARTS.most) {
      closeCameraPc();
      connection.send('camera_webrtc', { type: 'bye' });
      startPictures();
      return;
    }
    restarts.push(now);
    // A running picture loop keeps the quality it started with; stopping it lets the next start
    // use the current one.
    pictures.stop();
    await startCameraWebrtc(stream).catch(startPictures);
  }

  connection.on('screen_state', ({ cameraStun }) => {
    // Used when the next link is built; an existing one keeps its configuration.
    stun = cameraStun;
  });
  connection.on('camera_webrtc_tv', async (message) => {
    // Held in a constant so that the awaits below stay with the link this message found, even if
    // pc changes meanwhile.
    const link = pc;
    if (!link) return;
    try {
      if (message.type === 'answer') {
        await link.setRemoteDescription(message.sdp as RTCSessionDescriptionInit);
        // The splice empties the list as it hands it over, and one refused candidate does not hold
        // back the rest.
        for (const candidate of early.splice(0)) await link.addIceCandidate(candidate).catch(() => {});
      } else if (message.type === 'ice' && message.candidate?.candidate) {
        if (link.remoteDescription) await link.addIceCandidate(message.candidate);
        else early.push(message.candidate);
      }
    } catch {
      // Odpowiedź na poprzednią próbę; tę uratują obrazy albo następna.
    }
  });

  return {
    get down() {
      return pc !== undefined && pc.connectionState !== 'connected';
    },
    startCameraWebrtc,
    cameraRestartWebrtc,
    stop() {
      // Without a stream cameraRestartWebrtc returns at once, so a late call cannot bring the
      // camera back.
      stream = undefined;
      pictures.stop();
      closeCameraPc();
      connection.send('camera_webrtc', { type: 'bye' });
    },
  };
}

async function applyCameraSenderParams(link: RTCPeerConnection, quality: CameraQuality) {
  const sender = link.getSenders().find(({ track }) => track?.kind === 'video');
  if (!sender?.track) return;
  const { degradation, maxBitrate, maxFramerate } = PROFILES[quality];
  sender.track.contentHint = quality;
  try {
    const parameters = sender.getParameters();
    if (!parameters.encodings?.length) parameters.encodings = [{}];
    parameters.degradationPreference = degradation;
    Object.assign(parameters.encodings[0] as object, { maxBitrate, maxFramerate, scaleResolutionDownBy: 1 });
    await sender.setParameters(parameters);
  } catch {
    // Starszy telefon wybiera sam.
  }
}

/**
 * Returns the highest count among outgoing video reports, or undefined when there is none, which
 * the watch must tell apart from a real 0.
 */
async function sentFrames(link: RTCPeerConnection): Promise<number | undefined> {
  const counts: number[] = [];
  (await link.getStats()).forEach((report) => {
    if (report.type !== 'outbound-rtp' || (report.kind ?? report.mediaType) !== 'video') return;
    counts.push(report.framesEncoded ?? report.framesSent ?? 0);
  });
  return counts.length ? Math.max(...counts) : undefined;
}
