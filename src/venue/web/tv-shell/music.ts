/*
 * Plays music games from iframes, one per page on the given list, without touching the picture.
 * Server events change the list of playing modes and the sampler flag, and each change runs sync
 * on all players, which loads or blanks a frame to match. In the other direction, sound events
 * caught inside the frames reach soundChanged, which tells the caller through `heard` whether a
 * song is sounding now.
 */
import { type MusicAudioMode, withMusic } from '../../../core/common/views.ts';
import type { Connection } from '../../../ui/web/connection.ts';
import type { MusicPage } from '../../common/tv-pages.ts';
import { createFrame, type Frame } from './frame.ts';
import { isMusic } from './sound.ts';

export interface MusicFrames {
  readonly frames: readonly Frame[];
  /** Po przerwie serwer sam powie, co ma grać. */
  forget(): void;
}

/** Tyle odtwarzacz starej strony potrzebuje, żeby zniknąć, zanim ruszy następny. */
const MUSIC_IFRAME_SETTLE_MS = 120;

/** Gry muzyczne grają z ukrytych ramek, a obraz na telewizorze zostaje. `heard`: czy gra teraz utwór. */
export function playMusic(
  stage: HTMLElement,
  connection: Connection,
  pages: readonly MusicPage[],
  heard: (song: boolean) => void,
): MusicFrames {
  let playing: readonly MusicAudioMode[] = [];
  let samplerAudioOverlay = false;
  const isWanted = (mode: MusicAudioMode) =>
    playing.includes(mode) || (mode === 'sampler' && samplerAudioOverlay);
  let isSong = false;
  /** Następny utwór dopiero się wczytuje: w tej przerwie odezwałaby się muzyka telewizora. */
  const isNextSong = (audio: HTMLMediaElement) => (audio.readyState > 0 ? isMusic(audio) : isSong);
  function soundChanged() {
    // An unpaused audio element with readyState 0 has no duration yet, so it repeats the previous
    // answer until its metadata arrives.
    isSong = players.some(({ sounding }) => sounding().some(isNextSong));
    heard(isSong);
  }
  const players = pages.map((page) => createPlayer(stage, page, () => isWanted(page.mode), soundChanged));
  const sync = () => {
    for (const player of players) player.sync();
  };

  connection.on('music_audio_load', ({ mode }) => {
    if (!pages.some((page) => page.mode === mode)) return;
    playing = withMusic(playing, mode);
    sync();
  });
  connection.on('music_audio_unload', (ended) => {
    // An unload without a payload empties the list; with one, that mode alone goes. The sampler
    // flag stays as it was.
    playing = playing.filter((mode) => ended && mode !== ended.mode);
    sync();
  });
  connection.on('music_audio_overlay', ({ on }) => {
    samplerAudioOverlay = Boolean(on);
    sync();
  });

  return {
    frames: players.map(({ frame }) => frame),
    forget() {
      playing = [];
      samplerAudioOverlay = false;
      sync();
    },
  };
}

function createPlayer(
  stage: HTMLElement,
  { mode, address }: MusicPage,
  isWanted: () => boolean,
  soundChanged: () => void,
) {
  const frame = createFrame(`iframe-${mode}`, address, ({ document }) => {
    // Media events do not bubble, so they reach the document only in the capture phase.
    for (const event of ['playing', 'pause', 'ended']) document.addEventListener(event, soundChanged, true);
  });
  const view = document.createElement('section');
  view.id = `view-${mode}`;
  view.hidden = true;
  view.append(frame.element);
  stage.append(view);
  let blankedAt = Number.NEGATIVE_INFINITY;
  let settling = 0;

  function sync() {
    // Dropping the pending timer first means that after quick switching only the latest state
    // counts.
    clearTimeout(settling);
    const wanted = isWanted();
    view.hidden = !wanted;
    view.classList.toggle('music-audio-loading', wanted);
    if (wanted === frame.loaded) return;
    if (wanted) {
      // Blanked at 1000 and wanted again at 1050: 1000 + 120 - 1050 leaves 70 ms to wait. The
      // starting value of minus infinity lets the first load go at once.
      const wait = blankedAt + MUSIC_IFRAME_SETTLE_MS - performance.now();
      if (wait > 0) settling = window.setTimeout(sync, wait);
      else frame.load(address);
      return;
    }
    blankedAt = performance.now();
    frame.release();
    frame.blank();
    soundChanged();
  }
  const sounding = () =>
    [...(frame.element.contentDocument?.querySelectorAll('audio') ?? [])].filter(({ paused }) => !paused);
  return { frame, sync, sounding };
}
