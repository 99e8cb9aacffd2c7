import { AudioNormalize, clampDigitalOutputLinear } from './audio-levels.ts';

export const SILENT_CLIP =
  'data:audio/wav;base64,UklGRjIAAABXQVZFZm10IBIAAAABAAEAQB8AAEAfAAABAAgAAABmYWN0BAAAAAAAAABkYXRhAAAAAA==';
const FADE_STEPS = 10;

interface Playing {
  file: string;
}

/** Jeden odtwarzacz strony: gra naraz jeden plik. */
export interface Player {
  readonly audio: HTMLAudioElement;
  /** To, co gra albo czeka na pomiar głośności; każde granie to nowy obiekt. */
  readonly now: Playing | undefined;
  /** Ostatni plik nie zagrał; zapomina o tym przy `stop` i `play`. */
  readonly failed: boolean;
  /** `trouble`: początek wpisu w konsoli, gdy plik nie zagra. */
  play(file: string, loop: boolean, trouble?: string): void;
  stop(): void;
  /** Wycisza to, co gra, i zatrzymuje; nowe `play` przerywa wyciszanie. */
  fadeOut(ms: number): void;
  /** Wołane w geście człowieka: potem przeglądarka pozwala temu odtwarzaczowi grać bez niego. */
  unlock(): void;
}

export function createPlayer(id: string, volume: () => number, usualTrouble: string): Player {
  const audio = document.createElement('audio');
  audio.id = id;
  document.body.append(audio);
  let now: Playing | undefined;
  let failed = false;

  async function play(file: string, loop: boolean, trouble = usualTrouble) {
    const mine = { file };
    now = mine;
    failed = false;
    const gain = await AudioNormalize.getNormalizedGainForUrl(file);
    // W czasie pomiaru ktoś zatrzymał odtwarzacz albo poprosił o inny plik.
    if (now !== mine) return;
    const fail = (error: unknown) => {
      if (now !== mine) return;
      now = undefined;
      failed = true;
      console.error(trouble, file, error);
    };
    // Przewinięta cisza z odblokowania też się „kończy”, więc liczy się tylko koniec tego pliku.
    audio.onended = () => {
      if (now === mine) now = undefined;
    };
    // Plik może się też urwać w połowie.
    audio.onerror = () => fail(audio.error);
    audio.loop = loop;
    audio.src = file;
    audio.volume = clampDigitalOutputLinear(volume() * gain);
    audio.play().catch(fail);
  }

  function stop() {
    now = undefined;
    failed = false;
    audio.pause();
    audio.currentTime = 0;
  }

  function fadeOut(ms: number) {
    const fading = now;
    const full = audio.volume;
    let step = 0;
    const fade = setInterval(() => {
      step++;
      if (now !== fading) clearInterval(fade);
      else if (step < FADE_STEPS) audio.volume = full * (1 - step / FADE_STEPS);
      else {
        clearInterval(fade);
        stop();
        audio.volume = full;
      }
    }, ms / FADE_STEPS);
  }

  function unlock() {
    audio.src = SILENT_CLIP;
    // Nieudana próba znaczy tyle, że prawdziwy dźwięk ruszył przed ciszą.
    audio.play().then(
      () => audio.src === SILENT_CLIP && audio.pause(),
      () => {},
    );
  }

  return {
    audio,
    get now() {
      return now;
    },
    get failed() {
      return failed;
    },
    play,
    stop,
    fadeOut,
    unlock,
  };
}
