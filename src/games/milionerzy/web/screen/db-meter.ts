/*
 * Measures how loud the room is through a microphone. start opens the input and builds an audio
 * graph on it, read returns the current level, and stop releases both. Reading is allowed at any
 * moment and gives undefined while no live stream exists. Whether the meter works is judged from
 * the stream itself, so a microphone that dies is noticed without a separate flag.
 */
import { createLevelMeter } from '../../../../ui/common/sound-level.ts';
import { createMicrophone, isLive, type MicrophoneTaste } from '../../../../ui/web/microphone.ts';

const MICROPHONE_NOISE_DB = 30;

const WINDOW = 2048;

/** Tłu wystarczy muzyka z pętli zwrotnej; miernik musi słyszeć salę. */
const ROOM_INPUTS: MicrophoneTaste = {
  refused: /blackhole|rane|system one|wolfmix|zespolone|złożone|aggregate|loopback|soundflower|virtual/i,
  preferred: /built-in|internal|wbudowany|macbook|mikrofon|microphone/i,
  defaultIfNone: true,
};

export interface DbMeter {
  /** Wolno wołać często; po niepowodzeniu próbuje od nowa. */
  start(): Promise<void>;
  stop(): void;
  read(): number | undefined;
  readonly ok: boolean;
  readonly starting: boolean;
}

export function createDbMeter(): DbMeter {
  const microphone = createMicrophone(ROOM_INPUTS);
  let running: ReturnType<typeof listen> | undefined;
  let starting: Promise<void> | undefined;
  const works = () => isLive(running?.stream);

  async function open() {
    const share = await microphone.acquire();
    // The former context is closed before its reference is replaced; otherwise it would stay open
    // with nobody able to close it.
    void running?.context.close();
    running = share && listen(share.stream);
  }

  return {
    async start() {
      if (works()) return;
      // Calls made while the microphone is opening share one promise, so it is not requested
      // twice. Clearing it in finally, also after an error, is what lets a later call try again.
      starting ??= open()
        .catch((error) => console.warn('Głos sali: brak mikrofonu', error))
        .finally(() => {
          starting = undefined;
        });
      await starting;
    },
    stop() {
      microphone.stopAll();
      void running?.context.close();
      running = undefined;
    },
    read: () => (works() ? running?.read() : undefined),
    get ok() {
      return works();
    },
    get starting() {
      return starting !== undefined;
    },
  };
}

function listen(stream: MediaStream) {
  const context = new AudioContext();
  const analyser = new AnalyserNode(context, { fftSize: WINDOW, smoothingTimeConstant: 0 });
  // The analyser is not connected to the speakers, so the room is measured without being played
  // back into itself.
  context.createMediaStreamSource(stream).connect(analyser);
  const samples = new Float32Array(WINDOW);
  const levelAfter = createLevelMeter(context.sampleRate, MICROPHONE_NOISE_DB);
  function read() {
    // Browsers may hold a context suspended until the page is used; a suspended one delivers no
    // new sound, so each reading tries to wake it.
    if (context.state === 'suspended') void context.resume();
    analyser.getFloatTimeDomainData(samples);
    return levelAfter(samples);
  }
  return { stream, context, read };
}
