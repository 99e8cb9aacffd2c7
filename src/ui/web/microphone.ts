import { stopTracks } from './media-stream.ts';

/** Których wejść nie otwierać i które brać najchętniej, po nazwie urządzenia. */
export interface MicrophoneTaste {
  refused: RegExp;
  preferred: RegExp;
  /** Gdy nie ma z czego wybrać, lepsze wejście domyślne niż żadne. */
  defaultIfNone?: boolean;
}

/** Otwarte wejście konsoli DJ-a albo urządzenia wirtualnego blokuje jej wyjście i muzyka staje. */
export const SAFE_INPUTS: MicrophoneTaste = {
  refused: /blackhole|rane|system one|wolfmix|zespolone|złożone|aggregate/i,
  preferred: /built-in|internal|macbook|mikrofon/i,
};

export const VIZ_AUDIO_CONSTRAINTS = {
  autoGainControl: false,
  echoCancellation: false,
  noiseSuppression: false,
};

const RETRY_MS = 5000;

export interface MicrophoneShare {
  stream: MediaStream;
  /** Wolno wołać wiele razy. Mikrofon zamyka się po ostatnim oddanym udziale. */
  release(): void;
}

export interface Microphone {
  /** `undefined`, gdy są same zakazane wejścia; odrzuca, gdy mikrofonu nie ma albo nie wolno go użyć. */
  acquire(): Promise<MicrophoneShare | undefined>;
  /** Zamyka mikrofon wszystkim, także tym, którzy jeszcze na niego czekają. */
  stopAll(): void;
}

type Device = Pick<MediaDeviceInfo, 'kind' | 'deviceId' | 'label'>;

export const canCapture = (): boolean => typeof navigator.mediaDevices?.getUserMedia === 'function';

export const isLive = (stream: MediaStream | undefined): stream is MediaStream =>
  stream?.getAudioTracks().some((track) => track.readyState === 'live') ?? false;

export function pickPreferredMicDeviceId(
  devices: readonly Device[],
  taste = SAFE_INPUTS,
): string | undefined {
  const inputs = devices.filter(
    ({ kind, deviceId, label }) =>
      kind === 'audioinput' &&
      !['', 'default', 'communications'].includes(deviceId) &&
      !taste.refused.test(label),
  );
  return (inputs.find(({ label }) => taste.preferred.test(label)) ?? inputs[0])?.deviceId;
}

const listDevices = () => navigator.mediaDevices.enumerateDevices().catch((): Device[] => []);
const hasLabels = (devices: Device[]) => devices.some(({ kind, label }) => kind === 'audioinput' && label);

const openInput = (id?: string) =>
  navigator.mediaDevices.getUserMedia({
    audio: id ? { ...VIZ_AUDIO_CONSTRAINTS, deviceId: { exact: id } } : VIZ_AUDIO_CONSTRAINTS,
  });

async function openBest(taste: MicrophoneTaste): Promise<MediaStream | undefined> {
  if (!canCapture()) throw new Error('Brak getUserMedia');
  const devices = await listDevices();
  if (!hasLabels(devices)) return openUnseen(taste);
  const id = pickPreferredMicDeviceId(devices, taste);
  return id || taste.defaultIfNone ? openInput(id) : undefined;
}

/** Przed pierwszą zgodą przeglądarka ukrywa nazwy, więc ten jeden raz trzeba otworzyć wejście domyślne. */
async function openUnseen(taste: MicrophoneTaste): Promise<MediaStream | undefined> {
  const first = await openInput();
  const [track] = first.getAudioTracks();
  const usable = taste.defaultIfNone || !taste.refused.test(track?.label ?? '');
  if (!usable) stopTracks(first);
  const kept = usable ? first : undefined;

  const id = pickPreferredMicDeviceId(await listDevices(), taste);
  if (!id || (kept && id === track?.getSettings().deviceId)) return kept;
  const chosen = await openInput(id).catch(() => undefined);
  if (chosen) stopTracks(first);
  return chosen ?? kept;
}

export function createMicrophone(taste = SAFE_INPUTS): Microphone {
  const shares = new Set<MicrophoneShare>();
  let sharedMicStream: MediaStream | undefined;
  let attempt: Promise<MediaStream | undefined> | undefined;
  let stops = 0;

  /** Nieudana próba odpowiada jeszcze przez chwilę za następne: każde otwarcie to trzask na konsoli. */
  function open() {
    const mine = openBest(taste);
    const forget = () => {
      if (attempt === mine) attempt = undefined;
    };
    const rest = () => void setTimeout(forget, RETRY_MS);
    mine.then((stream) => (stream ? forget() : rest()), rest);
    return mine;
  }

  function close() {
    stopTracks(sharedMicStream);
    sharedMicStream = undefined;
    shares.clear();
  }

  function shareOf(stream: MediaStream) {
    // Wyjęty z gniazda mikrofon zostawia udziały, których nikt nie musi już oddawać.
    if (stream !== sharedMicStream) close();
    sharedMicStream = stream;
    const share: MicrophoneShare = {
      stream,
      release() {
        if (shares.delete(share) && !shares.size) close();
      },
    };
    shares.add(share);
    return share;
  }

  async function acquire() {
    if (isLive(sharedMicStream)) return shareOf(sharedMicStream);
    const stopsBefore = stops;
    attempt ??= open();
    const stream = await attempt;
    if (stops === stopsBefore) return stream && shareOf(stream);
    // Spóźniony strumień zostaje tylko dla tego, kto poprosił o niego już po zatrzymaniu.
    setTimeout(() => {
      if (stream !== sharedMicStream) stopTracks(stream);
    });
    return undefined;
  }

  return {
    acquire,
    stopAll() {
      stops++;
      close();
    },
  };
}

/** Jeden mikrofon dla wszystkich wizualizacji na stronie. */
export const microphone = createMicrophone();
