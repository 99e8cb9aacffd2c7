/*
 * Plays a presentation: it holds the slides, the current position and the playing flag, and keeps
 * engines, video, music, countdowns and the advance timer in step with them. Changes of slide go
 * through goToSlide, which leaves the old slide before revealing the next. After that, syncMedia,
 * syncCountdowns and startAutoAdvance run in this order to match the new state. The timer and a
 * finished video both end in advance, which closes the circle.
 */
import { clamp } from '../../../core/common/numbers.ts';
import { clampDigitalOutputLinear } from '../../../core/common/output-cap.ts';
import { textOf } from '../../../core/common/read.ts';
import { byId } from '../../../ui/web/dom.ts';
import { microphone } from '../../../ui/web/microphone.ts';
import type { LiveOverlayState } from '../../common/live-overlay.ts';
import {
  getSlideDuration,
  type PresentationConfig,
  type PresentationSlide,
  resolveLogoUrl,
  slidesOf,
} from '../../common/presentation.ts';
import { EVENT_LOGO } from '../../common/show/lighting-config.ts';
import { createCountdown } from './countdown.ts';
import { createDeck } from './deck.ts';
import { runClock, runDbmeter, runLogoBouncer } from './gauges.ts';
import type { Stop } from './listening.ts';
import { createLiveOverlay } from './overlays.ts';
import { dropMusic, updateBackgroundMusic } from './sounds.ts';
import { playPresentationVideo } from './video.ts';
import type { Visualisations } from './visualisation.ts';

export interface Show {
  config: PresentationConfig | null;
  loop: boolean;
  /** Bez tych dwóch pokaz zostaje tam, gdzie był. */
  index?: number;
  playing?: boolean;
  /**
   * Milliseconds the slide has already been running; overlayElapsed is the same for the overlay's
   * countdown.
   */
  elapsed?: number;
  overlayElapsed?: number;
  /**
   * When absent, the overlay state taken earlier stays in force.
   */
  liveOverlay?: LiveOverlayState;
}

export interface Player {
  /** Buduje scenę od nowa. */
  show(show: Show): void;
  goTo(index: number, playing: boolean): void;
  setPlaying(playing: boolean): void;
  setLoop(loop: boolean): void;
  setOverlay(state: LiveOverlayState): void;
  /**
   * Takes a linear level from 0 to 1; anything else is ignored.
   */
  setPrezentacjaGamesVolume(level: number): void;
  /** Logo pokazu zastępuje logo prezentacji; slajdy z własnym zostają przy swoim. */
  setShowLogo(url: string): void;
  forgetCountdownZero(): void;
  releaseTramvelaStage(): void;
}

/** Dłuższy licznik przeglądarka odpala od razu. */
const LONGEST_TIMER_MS = 2 ** 31 - 1;

/** Bez `videoEnded` to tło za quizem: gra bez muzyki i dźwięku filmów. */
export function createPlayer(visualisations: Visualisations, videoEnded?: (index: number) => void): Player {
  const silent = !videoEnded;
  let config: PresentationConfig | null = null;
  let slides: PresentationSlide[] = [];
  let currentIndex = 0;
  let playing = false;
  let loop = true;
  let gamesVolume = silent ? 0 : 1;
  let logoCacheVersion = Date.now();
  /** Przychodzi też przed pierwszą prezentacją, zaraz po połączeniu. */
  let showLogo = '';
  let autoAdvanceTimer: number | undefined;
  /** Slajd, który teraz żyje, i to, co na nim pracuje. */
  let current: { slide: PresentationSlide; frame: Element; engines: Stop[] } | undefined;
  // Set while a video is being played, so it also tells syncMedia that playback has already begun.
  let stopVideo: Stop | undefined;

  // The first non-empty address wins: the slide's own, then the show's, then the presentation's.
  // The version changes with each new show or show logo, so the resolved address can change even
  // if the file name does not.
  const logoUrl = (own?: string) =>
    resolveLogoUrl(textOf(own).trim() || showLogo || config?.logo, logoCacheVersion);
  const deck = createDeck(byId('stage'), logoUrl);
  const countdown = createCountdown();
  const overlay = createLiveOverlay(byId('live-overlay'), countdown, logoUrl);

  function startEngines(slide: PresentationSlide, frame: Element): Stop[] {
    if (slide.type === 'clock') return [runClock(frame, slide.showSeconds !== false)];
    if (slide.type === 'dbmeter') return [runDbmeter(frame)];
    if (slide.type === 'logo-bouncer') return [runLogoBouncer(frame)];
    if (slide.type !== 'visualization') return [];
    const engines = [visualisations.initVisualization(frame, slide)];
    if (slide.vizOverlayClock) engines.push(runClock(frame, slide.vizOverlayClockSeconds !== false));
    if (slide.vizOverlayDbmeter) engines.push(runDbmeter(frame));
    if (slide.vizOverlayLogoBouncer) engines.push(runLogoBouncer(frame));
    return engines;
  }

  // Has to run while the old slide's elements still exist, so goToSlide calls it before the reveal
  // and show calls it before the deck is rebuilt. Clearing current also lets the same index be
  // entered again.
  function leaveSlide() {
    if (current?.slide.type === 'countdown') countdown.forgetZero();
    for (const stop of current?.engines ?? []) stop();
    current = undefined;
    overlay.hide();
    countdown.stopAll();
    haltVideo();
  }

  function goToSlide(index: number) {
    const slide = slides[index];
    // A missing slide changes nothing, and asking for the slide already on screen keeps its
    // engines running instead of restarting them.
    if (!slide || (current && index === currentIndex)) return;
    leaveSlide();
    currentIndex = index;
    const frame = deck.reveal(index);
    current = { slide, frame, engines: startEngines(slide, frame) };
  }

  function haltVideo() {
    stopVideo?.();
    stopVideo = undefined;
  }

  function syncMedia() {
    const video = current?.frame.querySelector('video');
    if (video) video.volume = clampDigitalOutputLinear(gamesVolume);
    // The ??= keeps a running video from starting over when only the volume changes. Pausing takes
    // the other branch, whose stop also rewinds the video to its beginning.
    if (video && playing) stopVideo ??= playPresentationVideo(video, onPresentationVideoEnded);
    else haltVideo();
    updateBackgroundMusic(silent ? null : config, playing, Boolean(video));
  }

  function onPresentationVideoEnded(failed: boolean) {
    // A lone video that cannot be played would otherwise fail, advance to itself and be tried
    // again about every second.
    if (failed && slides.length === 1) return;
    // Saved before advance moves currentIndex, so the report names the video that ended and not
    // the slide after it.
    const index = currentIndex;
    // Clears stopVideo, so a single looped video can be started again by the syncMedia call inside
    // advance.
    haltVideo();
    advance(performance.now());
    videoEnded?.(index);
  }

  function applyLiveOverlay(elapsed = 0) {
    if (current?.slide.type === 'visualization') overlay.applyLiveOverlay(playing, currentIndex, elapsed);
  }

  function syncCountdowns(elapsed = 0, overlayElapsed = 0) {
    const face = current?.frame.querySelector('.countdown');
    const minutes =
      current?.slide[current.slide.type === 'countdown' ? 'minutes' : 'vizOverlayCountdownMinutes'];
    if (face && playing) countdown.run(face, minutes, true, currentIndex, elapsed);
    else if (face) countdown.reset(face, minutes);
    applyLiveOverlay(overlayElapsed);
  }

  /** Termin liczy się od poprzedniego terminu, nie od spóźnionego licznika: inaczej rozjechałby się z serwerem. */
  function startAutoAdvance(since = performance.now()) {
    clearTimeout(autoAdvanceTimer);
    if (!playing || !config || !current) return;
    // For a 10 s slide begun at 0, a timer that fires 40 ms late still passes on 10 000, so the
    // next 10 s slide is due at 20 000 and not at 20 040.
    const due = since + getSlideDuration(config, current.slide);
    autoAdvanceTimer = window.setTimeout(
      () => advance(due),
      clamp(due - performance.now(), 0, LONGEST_TIMER_MS),
    );
  }

  function advance(since: number) {
    const before = currentIndex;
    const next = (before + 1) % slides.length;
    // Without a loop the show halts on its last slide. A looped deck of one slide stays where it
    // is and only gets a new timer.
    if (next === 0 && !loop) playing = false;
    else goToSlide(next);
    // Najpierw muzyka: odliczanie, które ją słyszy, nie gra swojej.
    syncMedia();
    // A single looped slide keeps its index, so its countdown is not started again on each round.
    if (currentIndex !== before) syncCountdowns();
    startAutoAdvance(since);
  }

  function setPlaying(wanted: boolean, elapsed = 0, overlayElapsed = 0) {
    playing = wanted;
    syncMedia();
    syncCountdowns(elapsed, overlayElapsed);
    // Moves the start into the past: a 10 s slide with 4000 ms elapsed has 6 s left.
    startAutoAdvance(performance.now() - elapsed);
  }

  function show(next: Show) {
    leaveSlide();
    ({ config, loop } = next);
    slides = slidesOf(config);
    logoCacheVersion = Date.now();
    // The new state must be stored before setPlaying below, which applies the overlay.
    if (next.liveOverlay) overlay.take(next.liveOverlay);
    deck.build(slides, textOf(config?.transition) || 'fade');
    // The last index is capped by the wanted one, so the smaller wins: index 7 in a deck of 5
    // gives 4, and index 2 stays 2. An empty deck gives 0, where goToSlide finds no slide and
    // returns.
    goToSlide(clamp(slides.length - 1, 0, next.index ?? currentIndex));
    setPlaying(next.playing ?? playing, next.elapsed, next.overlayElapsed);
  }

  return {
    show,
    setPlaying,
    goTo(index, wanted) {
      // Wraps past the end: index 5 of 5 slides is 0. With no slides the remainder is NaN, which
      // matches no slide.
      goToSlide(index % slides.length);
      setPlaying(wanted);
    },
    setLoop(wanted) {
      loop = wanted;
      startAutoAdvance();
    },
    setOverlay(state) {
      // Nowe odliczanie na tym samym slajdzie ma ruszyć, choć poprzednie doszło do zera.
      if (state.type === 'countdown') countdown.forgetZero();
      overlay.take(state);
      applyLiveOverlay();
    },
    setPrezentacjaGamesVolume(level) {
      // Written as a negated range so that NaN, which fails both comparisons, is rejected too.
      if (!(level >= 0 && level <= 1)) return;
      gamesVolume = level;
      syncMedia();
    },
    setShowLogo(url) {
      // Domyślna grafika pokazu to obrączki, a impreza nie musi być weselem.
      showLogo = url.startsWith(EVENT_LOGO) ? '' : url;
      logoCacheVersion = Date.now();
      deck.refreshLogos();
      overlay.refreshLogo();
    },
    forgetCountdownZero: countdown.forgetZero,
    // Can be called repeatedly: with no current slide there are no engines left to stop. The timer
    // is cleared so that nothing advances afterwards, and a later show builds the stage again.
    releaseTramvelaStage() {
      playing = false;
      clearTimeout(autoAdvanceTimer);
      leaveSlide();
      deck.unloadVideos();
      dropMusic();
      microphone.stopAll();
    },
  };
}
