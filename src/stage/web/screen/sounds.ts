import { textOf } from '../../../core/common/read.ts';
import { type PresentationConfig, serverPath } from '../../common/presentation.ts';

type PlayerId = 'bg-music' | 'countdown-alarm' | 'countdown-bell';

const existing = (id: PlayerId) => document.getElementById(id) as HTMLAudioElement | null;

/** Odtwarzacz powstaje, gdy jest potrzebny, więc wraca też po zerwanym połączeniu. */
const player = (id: PlayerId) =>
  existing(id) ?? document.body.appendChild(Object.assign(document.createElement('audio'), { id }));

export function playSound(id: PlayerId, address: string, loop: boolean): void {
  const audio = player(id);
  audio.loop = loop;
  if (audio.getAttribute('src') !== address) audio.src = address;
  // Brak pliku albo zgody na dźwięk to tylko cisza; pokaz idzie dalej.
  audio.play().catch(() => undefined);
}

export function unload(media: HTMLMediaElement): void {
  media.pause();
  media.removeAttribute('src');
  media.load();
}

export function dropSound(id: PlayerId): void {
  const audio = existing(id);
  if (!audio) return;
  unload(audio);
  audio.remove();
}

/** Wstrzymana muzyka pamięta, gdzie była. */
export function updateBackgroundMusic(
  config: PresentationConfig | null,
  playing: boolean,
  overVideo: boolean,
): void {
  const given = textOf(config?.backgroundMusic).trim();
  const address = given.startsWith('http') ? given : serverPath(given);
  const loop = config?.backgroundMusicLoop !== false;
  const audio = existing('bg-music');
  if (!given || (!playing && audio?.ended)) dropSound('bg-music');
  else if (!playing || overVideo) audio?.pause();
  // Utwór bez pętli, który wybrzmiał, rusza od nowa dopiero po pauzie, nie przy każdym slajdzie.
  else if (loop || !audio?.ended || audio.getAttribute('src') !== address)
    playSound('bg-music', address, loop);
}

export const musicPlays = (): boolean => existing('bg-music')?.paused === false;

export const dropMusic = (): void => dropSound('bg-music');
