import { type MicrophoneShare, microphone } from '../../../ui/web/microphone.ts';
import { whileSeen } from '../../../ui/web/on-tv.ts';

/** Każdy silnik slajdu oddaje to, czym się go zatrzymuje. */
export type Stop = () => void;

/**
 * Woła `start`, gdy mikrofon się otworzy, a `missing`, gdy nie (bez błędu: są same zakazane wejścia).
 * Po zatrzymaniu nie woła już nic, a spóźniony mikrofon oddaje.
 */
function listenOnce(start: (stream: MediaStream) => Stop, missing: (error?: Error) => void): Stop {
  let stopped = false;
  let share: MicrophoneShare | undefined;
  let stopEngine: Stop | undefined;
  microphone
    .acquire()
    .then((granted) => {
      share = granted;
      if (stopped) return share?.release();
      if (share) stopEngine = start(share.stream);
      else {
        console.warn(
          '[prezentacja] Pominięto Rane/BlackHole — wizualizacja bez mikrofonu, karta dźwiękowa zostaje zamknięta',
        );
        missing();
      }
    })
    .catch((error: Error) => stopped || missing(error));
  return () => {
    stopped = true;
    stopEngine?.();
    share?.release();
  };
}

/** Tło zasłoniętej gry oddaje mikrofon, a po powrocie bierze go i woła `start` jeszcze raz. */
export const withMicrophone: typeof listenOnce = (start, missing) =>
  whileSeen(() => listenOnce(start, missing));

/** To samo z własnym kontekstem dźwięku, zamykanym razem z silnikiem. */
export const withSound = (start: (source: AudioNode) => Stop, missing: (error?: Error) => void): Stop =>
  withMicrophone((stream) => {
    const context = new AudioContext();
    if (context.state === 'suspended') context.resume().catch(() => undefined);
    const stop = start(context.createMediaStreamSource(stream));
    return () => {
      stop();
      void context.close();
    };
  }, missing);

export function everyFrame(draw: (now: number) => void): Stop {
  let frame = requestAnimationFrame(function tick(now) {
    frame = requestAnimationFrame(tick);
    draw(now);
  });
  return () => cancelAnimationFrame(frame);
}
