/*
 * Receives the phone camera over WebRTC and falls back to single JPEG pictures sent through the
 * server connection. Signalling messages go one at a time through `hear`, and an offer leads to
 * `answer`, which builds the peer connection and sends the reply. Incoming film goes to `play`,
 * whose timer notes when frames last moved. `isLive` uses that time to decide whether an arriving
 * picture is ignored or takes the film's place.
 */
import { type CameraFromPhone, cameraRtcConfig, plainCandidate } from '../../../core/common/camera.ts';
import type { ScreenMode } from '../../../core/common/views.ts';
import type { Connection } from '../../../ui/web/connection.ts';

export interface TvCamera {
  /** Po przerwie w połączeniu z serwerem: telefon mógł nadawać przez cały czas. */
  resume(): void;
}

export interface CameraElements {
  video: HTMLVideoElement;
  picture: HTMLImageElement;
  /** Widok `stream` pokazuje tylko pojedyncze obrazy. */
  streamPicture: HTMLImageElement;
}

const FRESH_MS = 2500;
const LOOK_MS = 400;
const GRACE_MS = 5000;

/** Kamera z telefonu gospodarza: film, a gdy sieć go nie przepuszcza, obraz po obrazie. */
export function receiveCamera(
  connection: Connection,
  { video, picture, streamPicture }: CameraElements,
  mode: () => ScreenMode,
): TvCamera {
  let stun: string | undefined;
  let link: RTCPeerConnection | undefined;
  let stream: MediaStream | undefined;
  // Each message waits for the previous one, so a candidate sent after an offer is handled once
  // that offer has been answered.
  let chain: Promise<unknown> = Promise.resolve();
  let lastFrameAt = 0;
  let watch = 0;

  // Exactly one of the two elements is visible after this call.
  function showVideo(shown: boolean) {
    video.hidden = !shown;
    picture.hidden = shown;
    // Gdy film się urwie, sala ma czytać, że telewizor czeka, a nie oglądać obraz sprzed filmu.
    if (shown) forgetPicture(picture);
  }

  /** Film wchodzi dopiero z pierwszą klatką: pusty byłby czarnym ekranem, a bywa, że nie dojdzie wcale. */
  function watchTvCameraFrames() {
    clearInterval(watch);
    lastFrameAt = performance.now();
    let seen = video.currentTime;
    watch = window.setInterval(() => {
      // closeTvCameraRtc clears `srcObject`, and the timer then stops itself at its next look.
      if (!video.srcObject) return clearInterval(watch);
      // An unchanged play position means no new frame, so lastFrameAt keeps ageing until `isLive`
      // turns false.
      if (video.currentTime === seen) return;
      seen = video.currentTime;
      lastFrameAt = performance.now();
      if (video.hidden) showVideo(true);
    }, LOOK_MS);
  }

  function play(received: MediaStream) {
    stream = received;
    video.srcObject = received;
    // Browsers generally refuse to start film with sound without a user gesture; muted film may
    // start.
    video.muted = true;
    video.play().catch(() => {});
    watchTvCameraFrames();
  }

  function closeTvCameraRtc() {
    if (link) {
      link.onicecandidate = null;
      link.ontrack = null;
      link.close();
    }
    link = undefined;
    stream = undefined;
    video.srcObject = null;
    showVideo(false);
  }

  async function answer(offer: RTCSessionDescriptionInit) {
    // A new offer replaces the old connection entirely.
    closeTvCameraRtc();
    const fresh = new RTCPeerConnection(cameraRtcConfig(stun));
    link = fresh;
    // A track may arrive without a stream, and then gets one of its own.
    fresh.ontrack = ({ streams: [first], track }) => play(first ?? new MediaStream([track]));
    fresh.onicecandidate = ({ candidate }) => {
      if (candidate)
        connection.send('camera_webrtc_tv', { type: 'ice', candidate: plainCandidate(candidate) });
    };
    fresh.onconnectionstatechange = () => {
      // Events from a connection that has since been replaced must not close the new one.
      if (link !== fresh) return;
      if (['failed', 'closed'].includes(fresh.connectionState)) closeTvCameraRtc();
      if (fresh.connectionState !== 'disconnected') return;
      // A 'disconnected' link can recover by itself, so it gets five seconds. The check afterwards
      // covers both recovery and replacement by a newer offer.
      setTimeout(() => {
        if (link === fresh && fresh.connectionState !== 'connected') closeTvCameraRtc();
      }, GRACE_MS);
    };
    // The order is fixed by WebRTC: the offer must be set before an answer can be created.
    await fresh.setRemoteDescription(offer);
    await fresh.setLocalDescription(await fresh.createAnswer());
    const { type, sdp } = fresh.localDescription as RTCSessionDescription;
    connection.send('camera_webrtc_tv', { type: 'answer', sdp: { type, sdp } });
  }

  async function hear(message: CameraFromPhone) {
    if (message.type === 'bye') {
      closeTvCameraRtc();
    } else if (message.type === 'offer' && message.sdp) {
      await answer(message.sdp as RTCSessionDescriptionInit);
    } else if (message.type === 'ice' && message.candidate?.candidate) {
      // `addIceCandidate` fails without a remote description, so a candidate with no accepted
      // offer is skipped.
      if (link?.remoteDescription) await link.addIceCandidate(message.candidate);
    }
  }

  const isLive = () =>
    !video.hidden &&
    video.srcObject !== null &&
    link?.connectionState === 'connected' &&
    performance.now() - lastFrameAt < FRESH_MS;

  connection.on('screen_state', ({ cameraStun }) => {
    stun = cameraStun;
  });
  connection.on('camera_webrtc', (message) => {
    // Po kolei; na nieudany krok telefon odpowie obrazami albo nową próbą.
    chain = chain.then(() => hear(message)).catch(() => {});
  });
  connection.on('camera_frame', ({ image }) => {
    if (!image) return;
    const alone = mode() === 'stream';
    // While film runs, pictures are ignored. With the last frame 2600 ms old the 2500 ms limit is
    // passed, so the film is hidden and the picture drawn.
    if (!alone && isLive()) return;
    if (!alone && !video.hidden) showVideo(false);
    drawPicture(alone ? streamPicture : picture, image);
  });

  return {
    resume() {
      // Attaches the same stream again and restarts the frame clock, without a new offer.
      if (stream && link) play(stream);
    },
  };
}

function drawPicture(target: HTMLImageElement, image: ArrayBuffer | string) {
  const previous = target.src;
  target.src =
    typeof image === 'string' ? image : URL.createObjectURL(new Blob([image], { type: 'image/jpeg' }));
  // The old blob address is released only after the new one is in place; otherwise each frame
  // would stay in memory.
  release(previous);
}

function forgetPicture(target: HTMLImageElement) {
  release(target.src);
  target.removeAttribute('src');
}

function release(address: string) {
  if (address.startsWith('blob:')) URL.revokeObjectURL(address);
}
