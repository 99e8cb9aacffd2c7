import { getSlideDuration, type PresentationConfig, slidesOf } from './presentation.ts';

/** Miejsce w prezentacji. `since` to chwila, od której liczy się czas slajdu. */
export interface Playback {
  index: number;
  playing: boolean;
  loop: boolean;
  since: number;
}

export const STOPPED: Playback = { index: 0, playing: false, loop: true, since: 0 };

/**
 * Gdzie jest teraz telewizor, który sam zmienia slajdy i nikomu o tym nie mówi.
 * Długości filmu nikt poza nim nie zna, więc film stoi na swoim miejscu, aż ekran zgłosi jego koniec.
 */
export function playbackAt(playback: Playback, config: PresentationConfig | null, now: number): Playback {
  const slides = slidesOf(config);
  if (!config || !playback.playing || slides.length === 0) return playback;
  const durations = slides.map((slide) =>
    slide.type === 'video' ? Number.POSITIVE_INFINITY : getSlideDuration(config, slide),
  );
  let { index, since } = playback;
  const round = durations.reduce((sum, ms) => sum + ms);
  if (playback.loop && now - since >= round) since = now - ((now - since) % round);
  for (let ms = durations[index]; ms !== undefined && now - since >= ms; ms = durations[index]) {
    since += ms;
    if (index === slides.length - 1 && !playback.loop) return { ...playback, index, since, playing: false };
    index = (index + 1) % slides.length;
  }
  return { ...playback, index, since };
}

/** Krok gospodarza. Bez pętli „dalej” z ostatniego slajdu wraca na pierwszy i zatrzymuje pokaz. */
export function stepped(playback: Playback, count: number, delta: 1 | -1): Playback {
  const index = (playback.index + delta + count) % count;
  const ends = delta === 1 && index === 0 && !playback.loop;
  return { ...playback, index, playing: playback.playing && !ends };
}
