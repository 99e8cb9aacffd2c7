import type { Stop } from './listening.ts';

const AFTER_ERROR_MS = 1000;

/** Gra film do końca. Ten, który nie daje się odtworzyć, kończy się po sekundzie z `failed`. */
export function playPresentationVideo(video: HTMLVideoElement, ended: (failed: boolean) => void): Stop {
  const watching = new AbortController();
  const on = (event: string, handler: () => void) => video.addEventListener(event, handler, watching);
  let soundRefused = false;
  let timer: number | undefined;

  // Wyciszony film wolno zacząć bez kliknięcia. Odmowę zgłosi zdarzenie `error`.
  function playMuted() {
    video.muted = true;
    video.play().catch(() => undefined);
  }
  function fail() {
    timer ??= window.setTimeout(() => ended(true), AFTER_ERROR_MS);
  }

  on('playing', () => {
    video.muted = soundRefused;
  });
  // Zwykła przeglądarka wstrzymuje film, któremu włączono dźwięk bez kliknięcia: lepszy niemy niż żaden.
  on('pause', () => {
    if (video.ended || !video.paused || soundRefused) return;
    soundRefused = true;
    playMuted();
  });
  on('ended', () => ended(false));
  on('error', fail);
  if (video.error) fail();
  else playMuted();

  return () => {
    watching.abort();
    clearTimeout(timer);
    video.pause();
    video.currentTime = 0;
  };
}
