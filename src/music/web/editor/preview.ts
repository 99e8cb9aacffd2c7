/** Odsłuch na tym komputerze, poza grą: bez jej głośności i bez ograniczenia. */
export function createPreview(changed: () => void) {
  const audio = document.body.appendChild(
    Object.assign(document.createElement('audio'), { id: 'preview-audio' }),
  );
  /** To, czego dotyczy odsłuch: kafelek, utwór albo ścieżka. */
  let playing: unknown;

  function stop() {
    audio.pause();
    playing = undefined;
    changed();
  }

  function play(what: unknown, url: string, volume: number, failed: (error: Error) => void) {
    playing = what;
    audio.src = url;
    audio.volume = volume;
    audio.play().catch((error: Error) => {
      // Tak kończy się odsłuch, który wyprzedził następny.
      if (error.name === 'AbortError') return;
      stop();
      failed(error);
    });
    changed();
  }

  audio.addEventListener('ended', stop);
  return { play, stop, isPlaying: (what: unknown) => playing === what };
}
