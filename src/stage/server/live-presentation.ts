/*
 * Holds the state of the presentation being shown: its config, playback position, overlay and
 * photo. Nothing ticks here: `place()` works out the current slide from the stored playback and
 * the time passed, and each command stores a new starting point through `restart`. Socket commands
 * and the routes' `refresh` and `patch` change this state and then emit the result. A client that
 * joins later receives the whole state at once, with times given as elapsed milliseconds.
 */
import { join } from 'node:path';
import { clamp } from '../../core/common/numbers.ts';
import { readRecord, textOf, type UnknownRecord } from '../../core/common/read.ts';
import { addressed, hasHost } from '../../core/server/broadcast.ts';
import type { EventFamily } from '../../core/server/hub.ts';
import type { Frame } from '../../core/server/room.ts';
import { readJson, writeJson } from '../../core/server/storage/json-file.ts';
import { NO_OVERLAY, NO_PHOTO, patchOverlay, patchPhoto } from '../common/live-overlay.ts';
import { type Playback, playbackAt, STOPPED, stepped } from '../common/playback.ts';
import {
  isVisualizationCyclingSlide,
  type PresentationConfig,
  type PresentationSlide,
  slidesOf,
} from '../common/presentation.ts';
import '../common/presentation-events.ts';
import type { Backgrounds } from './backgrounds.ts';
import type { PresentationStore } from './presentation-store.ts';

export interface LivePresentation {
  readonly config: PresentationConfig | null;
  /** Logo i zdjęcie z panelu nie stoją w żadnym pliku. */
  panelPictures(): string[];
  isNamed(name: string): boolean;
  /** Gospodarz sam ją pokazał; ta z poprzedniego razu tylko zajmuje pusty telewizor. */
  isUnderWay(): boolean;
  /** Po zapisie jej pliku. */
  refresh(saved: PresentationConfig): void;
  /** Logo zmieniane w edytorze, jeszcze przed zapisem. */
  patch(fields: UnknownRecord): void;
  loadLastPrezentacjaFromDisk(): void;
  events: EventFamily;
}

interface Parts {
  store: PresentationStore;
  backgrounds: Backgrounds;
  applyCaptionStyle(style: object): void;
  logoChanged(): void;
}

const isMilkdrop = (slide?: PresentationSlide) => textOf(slide?.preset).toLowerCase() === 'milkdrop';

/** Jedna prezentacja na żywo dla wszystkich ekranów i paneli. */
export function createLivePresentation(
  { io, places, volumes }: Frame,
  { store, backgrounds, applyCaptionStyle, logoChanged }: Parts,
): LivePresentation {
  const lastFile = join(places.dataDir, 'prezentacje-last.json');
  let config: PresentationConfig | null = null;
  let playback = STOPPED;
  // Set only by `load`, so a presentation restored from disk does not count as under way until it
  // plays.
  let chosen = false;
  let liveOverlay = NO_OVERLAY;
  // Moment of the last overlay change on the `performance.now()` clock, used to tell joining
  // clients how long the overlay has run.
  let overlaySince = 0;
  let photo = NO_PHOTO;

  const place = () => playbackAt(playback, config, performance.now());
  /** Po każdym poleceniu ekran liczy czas slajdu od nowa, więc serwer też. */
  function restart(change: Partial<Playback>) {
    // `place()` must be read while the old `since` still stands, or slides that advanced by
    // themselves would be lost. With 100-second slides, a start at slide 0 and 230 seconds of
    // play, the stored index becomes 2 and its time starts again from zero.
    playback = { ...place(), ...change, since: performance.now() };
  }

  // Shared by loading and restoring. Playback starts stopped, and a config without a `loop` field
  // loops, because only an explicit `false` turns it off.
  function begin(loaded: PresentationConfig) {
    config = loaded;
    playback = { ...STOPPED, loop: loaded.loop !== false };
    if (loaded.napis2) applyCaptionStyle(loaded.napis2);
    backgrounds.applyVizSettingsFromPrezentacjaConfig(loaded);
  }

  // Gives `undefined` for a missing presentation as well as a damaged one, but warns only about
  // the damaged one.
  function readOrWarn(name: string, warning: string) {
    try {
      return store.read(name);
    } catch (error) {
      console.warn(warning, (error as Error).message);
      return undefined;
    }
  }

  function load(name: string) {
    const loaded = name && readOrWarn(name, `⚠️ Prezentacja „${name}” nie daje się wczytać:`);
    // Leaving before any state changes keeps the current show intact when the wanted one cannot be
    // read.
    if (!loaded) return;
    const slides = slidesOf(loaded);
    // Changes the loaded object in memory; the presentation's own file is not written here.
    for (const slide of slides.filter(isMilkdrop)) slide.vizOverlayClock = false;
    if (isMilkdrop(slides[0]) && liveOverlay.type === 'clock') liveOverlay = { ...liveOverlay, type: 'none' };
    photo = { ...photo, visible: false };
    // Not awaited, so the show starts without waiting for the disk. A failed write costs only the
    // restore after the next start.
    writeJson(lastFile, { name }, { indent: 0 }).catch((error: Error) =>
      console.warn('Prezentacja last:', error.message),
    );
    // Has to run before the emit below, which sends the `loop` value and the backgrounds read
    // after it.
    begin(loaded);
    chosen = true;
    const { loop } = playback;
    io.emit('prezentacja_loaded', {
      config: loaded,
      index: 0,
      loop,
      liveOverlay,
      photo,
      ...backgrounds.current,
    });
    io.emit('prezentacja_loop', { loop });
    logoChanged();
  }

  // Restores without emitting and without setting `chosen`. An empty or unreadable name leaves the
  // state as it was.
  function loadLastPrezentacjaFromDisk() {
    const name = textOf(readJson(lastFile, readRecord)?.name).trim();
    const last = name && readOrWarn(name, 'Prezentacja last:');
    if (!last) return;
    begin(last);
    console.log(`✅ Prezentacja: przywrócono „${name}”`);
  }

  function replaceConfig(updated: PresentationConfig, loop: boolean) {
    // The position is computed against the old config, so this must come before `config` is
    // replaced. The index is cut to the new last slide: slide 3 of five becomes slide 1 when only
    // two remain, and an empty list gives 0.
    restart({
      loop,
      index: clamp(slidesOf(updated).length - 1, 0, place().index),
      playing: place().playing,
    });
    config = updated;
    io.emit('prezentacja_config_updated', { config, preserveIndex: true, loop, liveOverlay });
  }

  function refresh(saved: PresentationConfig) {
    replaceConfig(saved, saved.loop !== false);
    io.emit('prezentacja_loop', { loop: playback.loop });
    logoChanged();
  }

  // Takes only `logo` from the fields and leaves the saved file alone. The playback position
  // survives, but the slide's time restarts.
  function patch(fields: UnknownRecord) {
    const hasLogo = 'logo' in fields;
    replaceConfig({ ...config, ...(hasLogo && { logo: textOf(fields.logo) }) }, playback.loop);
    if (hasLogo) logoChanged();
  }

  function show(change: Partial<Playback>) {
    restart(change);
    io.emit('prezentacja_slide', { index: playback.index, playing: playback.playing });
  }

  function step(delta: 1 | -1) {
    const slides = slidesOf(config);
    if (slides.length === 0) return;
    const now = place();
    const next = stepped(now, slides.length, delta);
    // On such a slide the command changes the visualization, in the direction given by `delta`,
    // and the slide stays.
    if (isVisualizationCyclingSlide(slides[now.index])) io.emit('prezentacja_winamp_mode', { delta });
    // Jedyny slajd ruszyłby od początku, a z nim odliczanie do północy.
    else if (next.index !== now.index) show(next);
  }

  function setPlaying(playing: boolean) {
    restart({ playing });
    io.emit('prezentacja_playing', { playing });
  }

  function videoEnded(ended: unknown) {
    const { index, playing, loop } = place();
    const slides = slidesOf(config);
    // A report counts only for the slide now playing. In a longer show, a second report for slide
    // 1 is ignored once the first has moved playback to slide 2.
    if (!playing || index !== ended || slides[index]?.type !== 'video') return;
    // On the last of three slides with looping on, (2 + 1) % 3 leads back to 0. Without looping,
    // playback stops on the last slide.
    if (index < slides.length - 1 || loop) show({ index: (index + 1) % slides.length });
    else show({ playing: false });
  }

  const events: EventFamily = ({ id: originId, isOperator, on, onHost, onMove, socket }) => {
    on('prezentacja_join', () => {
      const { deruzede, fluidBg, milkdrop } = backgrounds.current;
      // `since` is taken out because it belongs to this process's clock and would mean nothing on
      // another computer.
      const { since, ...now } = place();
      const playedSince = (start: number) => (now.playing ? Math.round(performance.now() - start) : 0);
      // The overlay counts from the later of the slide's start and its own change. With the slide
      // started at 10 000, the overlay changed at 25 000 and the time now 40 000, the values are
      // 30 000 and 15 000. Both are 0 while paused.
      const played = {
        elapsed: playedSince(since),
        overlayElapsed: playedSince(Math.max(since, overlaySince)),
      };
      socket.emit('prezentacja_volume', { volume: volumes.levels.games });
      socket.emit('games_volume', { volume: volumes.levels.games });
      socket.emit('prezentacja_state', { config, ...now, ...played, liveOverlay, photo, deruzede, fluidBg });
      socket.emit('prezentacja_photo', photo);
      socket.emit('prezentacja_deruzede', deruzede);
      socket.emit('prezentacja_fluid_bg', fluidBg);
      socket.emit('prezentacja_milkdrop', milkdrop);
    });
    on('prezentacja_video_ended', ({ index }) => {
      if (isOperator || !hasHost(io, addressed(io, new Set(['screen_controller'])))) videoEnded(index);
    });
    onMove('prezentacja_load', ({ name }) => load(textOf(name)));
    onMove('prezentacja_next', () => step(1));
    onMove('prezentacja_prev', () => step(-1));
    onHost('prezentacja_go', (wanted) => {
      const index = Number.parseInt(textOf(wanted.index), 10);
      // Text that is not a number parses to NaN, which fails both comparisons, so the command is
      // ignored.
      if (index >= 0 && index < slidesOf(config).length) show({ index });
    });
    onHost('prezentacja_play', () => setPlaying(true));
    onHost('prezentacja_pause', () => setPlaying(false));
    onHost('prezentacja_loop', ({ loop }) => {
      restart({ loop: Boolean(loop) });
      io.emit('prezentacja_loop', { loop: playback.loop });
    });
    onHost('prezentacja_overlay', (change) => {
      const patched = patchOverlay(liveOverlay, change);
      const slide = slidesOf(config)[place().index];
      if (config && slide?.type === 'countdown' && change.type === 'countdown') {
        // Nakładka leży tylko na wizualizacji, a gospodarz widzi na ekranie to odliczanie.
        slide.minutes = patched.countdownMinutes;
        replaceConfig(config, playback.loop);
        // The overlay keeps its previous type, so adjusting the slide's countdown does not switch
        // on a countdown overlay as well.
        liveOverlay = { ...patched, type: liveOverlay.type };
      } else {
        liveOverlay = patched;
        overlaySince = performance.now();
      }
      io.emit('prezentacja_overlay', { originId, ...liveOverlay });
    });
    onHost('prezentacja_photo', (change) => {
      photo = patchPhoto(photo, change);
      io.emit('prezentacja_photo', { originId, ...photo });
    });
  };

  return {
    get config() {
      return config;
    },
    panelPictures: () => [liveOverlay.logoUrl, photo.url],
    isUnderWay: () => chosen || place().playing,
    // The comparison ignores outer spaces but not letter case, and an empty name never matches.
    isNamed: (name) => name.trim() !== '' && name.trim() === textOf(config?.name).trim(),
    refresh,
    patch,
    loadLastPrezentacjaFromDisk,
    events,
  };
}
