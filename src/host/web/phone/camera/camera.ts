import { stopTracks } from '../../../../ui/web/media-stream.ts';
import './camera.css';
import { render } from 'lit';
import type { ScreenMode } from '../../../../core/common/views.ts';
import type { Connection } from '../../../../ui/web/connection.ts';
import { createKeepAwake } from '../../../../ui/web/keep-awake.ts';
import { memory } from '../../../../ui/web/memory.ts';
import { type CameraSettings, cameraCard } from './camera-card.ts';
import { type Facing, lensesFor } from './camera-lenses.ts';
import { createCameraLink } from './camera-link.ts';
import { sendPictures } from './camera-pictures.ts';
import { PROFILES } from './camera-quality.ts';

/** Kamera telefonu na telewizorze. Te same funkcje stoją na `window`, bo wołają je panele w ramkach. */
export interface PhoneCamera {
  /** Czy to ten telefon nadaje teraz cały widok kamery. */
  readonly live: boolean;
  /** Kafelek, przycisk i gest: od nowa, na cały telewizor, także gdy kamera już działa. */
  showOnTv(): Promise<void>;
  startCameraMode(options?: { keepTv?: boolean }): Promise<void>;
  stopCameraStream(): void;
  /** `probe` prosi na chwilę o kamerę, bo bez zgody telefon nie podaje nazw obiektywów. */
  refreshCameraDevices(options?: { probe?: boolean }): Promise<void>;
  /** Kamera w studiu gry: telewizor zostaje na grze i sam wstawia obraz. */
  pwaCameraStudio(on: boolean): Promise<void>;
}

declare global {
  interface Window extends Partial<Omit<PhoneCamera, 'live' | 'showOnTv'>> {}
}

export interface CameraPanel {
  /** Puste miejsce na kartę ustawień. */
  card: HTMLElement;
  /** Telewizor przechodzi na kamerę: panel zaznacza jej kafelek, zanim wróci odpowiedź serwera. */
  tookTv(): void;
}

const RECOVER_MS = 300;
const OTHER: Readonly<Record<Facing, Facing>> = { environment: 'user', user: 'environment' };

export function mountCamera(connection: Connection, { card, tookTv }: CameraPanel): PhoneCamera {
  const settings: CameraSettings = {
    facing: memory.read('camera_facing') === 'user' ? 'user' : 'environment',
    quality: memory.read('camera_quality') === 'detail' ? 'detail' : 'motion',
    lens: memory.read('camera_device_id'),
    lenses: [],
  };
  const video = document.createElement('video');
  video.muted = true;
  video.playsInline = true;
  const awake = createKeepAwake();
  const link = createCameraLink(connection, sendPictures(connection, video), () => settings.quality);
  let stream: MediaStream | undefined;
  let inStudio = false;
  let onTv: ScreenMode | undefined;
  /** Zgoda na kamerę może przyjść, gdy telewizor pokazuje już co innego. */
  let attempt = 0;

  const isLive = () => stream !== undefined && !inStudio;

  async function capture(): Promise<MediaStream> {
    // Bez HTTPS przeglądarka nie daje kamery wcale.
    if (!navigator.mediaDevices) throw new Error();
    const { facing, quality, lens } = settings;
    const [best, modest] = PROFILES[quality].capture;
    const side = { facingMode: { ideal: facing } };
    const ask = (wanted: MediaTrackConstraints) =>
      navigator.mediaDevices.getUserMedia({ audio: false, video: wanted });
    return ask({ ...best, ...(lens ? { deviceId: { exact: lens } } : side) })
      .catch(() => ask({ ...modest, ...side }))
      .catch(() => ask({ facingMode: OTHER[facing] }));
  }

  async function startCameraMode({ keepTv = false } = {}) {
    if (stream) return;
    const mine = ++attempt;
    const leavesTv = keepTv || inStudio;
    try {
      const captured = await capture();
      const tvLeft = keepTv && !inStudio && onTv !== 'camera';
      if (mine !== attempt || tvLeft) return stopTracks(captured);
      stream = captured;
      awake.on();
      for (const track of captured.getVideoTracks()) {
        // Inna aplikacja albo blokada ekranu zabrała kamerę.
        track.addEventListener('ended', () => stream === captured && recover());
      }
      video.srcObject = captured;
      await video.play();
      if (mine !== attempt) return;
      if (!leavesTv) {
        if (!connection.send('screen_switch', { mode: 'camera' })) return stopCameraStream();
        tookTv();
      }
      await link.startCameraWebrtc(captured);
      void refreshCameraDevices();
    } catch (error) {
      if (mine === attempt) alert(`Błąd kamery: ${(error as Error).message || 'Brak dostępu'}`);
    }
  }

  function stopCameraStream() {
    attempt++;
    link.stop();
    stopTracks(stream);
    stream = undefined;
    video.srcObject = null;
    awake.off();
  }

  /** Kamera wraca tam, gdzie sala na nią czeka; telewizora, który poszedł dalej, nie zabiera nikomu. */
  function recover() {
    if (!stream) return;
    stopCameraStream();
    const mine = attempt;
    setTimeout(() => mine === attempt && startCameraMode({ keepTv: true }), RECOVER_MS);
  }

  async function refreshCameraDevices({ probe = false } = {}) {
    const devices = navigator.mediaDevices;
    if (!devices?.enumerateDevices) return;
    const list = async () => (await devices.enumerateDevices()).filter(({ kind }) => kind === 'videoinput');
    try {
      let cameras = await list();
      if (probe && cameras.every(({ label }) => !label)) {
        await devices.getUserMedia({ video: true }).then(stopTracks, () => {});
        cameras = await list();
      }
      settings.lenses = lensesFor(settings.facing, cameras);
    } catch {
      return;
    }
    // Przed zgodą na kamerę obiektywy są bezimienne, a wybrany wraca, gdy telefon je poda.
    const named = settings.lenses.some(({ deviceId }) => deviceId);
    if (named && !settings.lenses.some(({ deviceId }) => deviceId === settings.lens)) chooseLens('');
    draw();
  }

  function chooseLens(id: string) {
    settings.lens = id;
    if (id) memory.write('camera_device_id', id);
    else memory.remove('camera_device_id');
  }

  function changed() {
    draw();
    if (isLive()) void showOnTv();
  }

  async function showOnTv() {
    stopCameraStream();
    inStudio = false;
    await startCameraMode();
  }

  function draw() {
    render(
      cameraCard(settings, {
        setFacing(facing) {
          settings.facing = facing;
          memory.write('camera_facing', facing);
          chooseLens('');
          void refreshCameraDevices();
          changed();
        },
        setQuality(quality) {
          settings.quality = quality;
          memory.write('camera_quality', quality);
          changed();
        },
        setLens(id) {
          chooseLens(id);
          changed();
        },
      }),
      card,
    );
  }

  document.addEventListener('visibilitychange', () => {
    if (!stream || document.visibilityState !== 'visible') return;
    if (stream.getVideoTracks().some(({ readyState }) => readyState === 'ended')) recover();
    else if (link.down) void link.cameraRestartWebrtc();
  });
  connection.on('screen_switch', ({ mode }) => {
    onTv = mode;
    if (mode && mode !== 'camera') stopCameraStream();
  });
  connection.on('screen_state', ({ mode }) => {
    onTv = mode;
    // Telewizor przeszedł na coś innego, gdy telefon był poza zasięgiem.
    if (isLive() && mode !== 'camera') stopCameraStream();
    // Oferta złożona bez zasięgu nie doszła i nikt na nią nie odpowie.
    else if (link.down) void link.cameraRestartWebrtc();
  });
  connection.on('camera_webrtc_tv', ({ type }) => {
    if (type === 'bye') stopCameraStream();
  });

  const camera: PhoneCamera = {
    get live() {
      return isLive();
    },
    showOnTv,
    startCameraMode,
    stopCameraStream,
    refreshCameraDevices,
    async pwaCameraStudio(on) {
      inStudio = on;
      stopCameraStream();
      if (on) await startCameraMode({ keepTv: true });
    },
  };
  Object.assign(window, {
    startCameraMode,
    stopCameraStream,
    refreshCameraDevices,
    pwaCameraStudio: camera.pwaCameraStudio,
  });
  card.classList.add('camera-card');
  draw();
  void refreshCameraDevices();
  return camera;
}
