/*
 * Moves a shared game state from idle through question and closed to reveal, and back to idle for
 * the next pair. A single clock carries the pending step, so starting a new wait drops the
 * previous one. Within the question phase the music flag separates the fragment from the
 * countdown, and deadline is 0 whenever no countdown is running. Sound addresses are looked up
 * asynchronously, and the lastSound counter discards those that arrive too late.
 */
import { guarded } from '../../../core/server/hub.ts';
import { createGameClock } from '../../../core/server/views/game-clock.ts';
import type { MusicTrack } from '../../../music/common/tracks.ts';
import type { MusicStudio } from '../../../music/server/studio.ts';
import {
  currentPair,
  type DekadyState,
  everyTabletAnswered,
  isAnswering,
  openQuestion,
  scoreRound,
  takePairs,
  waitAt,
} from '../common/game.ts';
import type { DekadyAudioPayload } from '../common/views.ts';

/**
 * Upper limit for a fragment a screen did accept, in case its end isn't reported.
 */
const MUSIC_MAX_MS = 120_000;
/** Bez telewizora albo pliku nikt nie zgłosi końca fragmentu. */
const UNHEARD_MS = 10_000;
/**
 * Closing comes this much after the announced deadline: with 5 s set, deadline is at 5000 ms and
 * the phase changes at 5250 ms.
 */
const CLOSE_LATE_MS = 250;
const REVEAL_AFTER_MS = { all: 900, time: 400 };
const ANSWER_SOUND_MS = 350;

/** Telewizor jako głośnik gry. */
export interface Speaker {
  /** Fałsz, gdy żaden ekran nie słucha. */
  play(sound: DekadyAudioPayload): boolean;
  fadeOut(): void;
}

type Studio = Pick<MusicStudio, 'loadGames' | 'playUrl'>;

/** Przebieg pytania: muzyka, odliczanie, zamknięcie, odkrycie. Każdy krok kończy się wysyłką stanu. */
export function createRounds(
  game: DekadyState,
  studio: Studio,
  speaker: Speaker,
  isAwaited: (token: string) => boolean,
  broadcast: () => void,
) {
  const clock = createGameClock();
  let lastSound = 0;

  // Raising the counter also cancels a sound whose address is still being looked up.
  function silence() {
    lastSound++;
    speaker.fadeOut();
  }

  function play(track: MusicTrack, kind: DekadyAudioPayload['kind']) {
    const mine = ++lastSound;
    guarded('dźwięku Dekad', async () => {
      const url = await studio.playUrl(track);
      // Zanim znalazł się adres, prowadzący mógł pójść dalej.
      if (!url || mine !== lastSound) return;
      const heard = speaker.play({ url, kind, title: track.displayName ?? '', round: game.round });
      // Replaces the short unheard wait with the long limit. An answer sound leaves the clock
      // alone, because music is already false by then.
      if (heard && game.music) clock.start(MUSIC_MAX_MS, startCountdown);
    });
  }

  function rebuildPairs() {
    if (game.gameId !== null)
      takePairs(
        game,
        studio.loadGames().find(({ id }) => id === game.gameId),
      );
  }

  function playCurrent() {
    const pair = currentPair(game);
    if (!pair) return;
    // A question already open isn't opened again, so playing the fragment once more keeps the
    // answers and restarts the wait.
    if (game.phase === 'idle') openQuestion(game, pair);
    if (game.phase === 'question') {
      Object.assign(game, { music: true, deadline: 0 });
      clock.start(UNHEARD_MS, startCountdown);
    }
    // Powtórka po odkryciu ma pierwszeństwo przed lektorem, który jeszcze nie ruszył.
    if (game.phase === 'reveal') clock.stop();
    if (!clock.isHeld) play(pair.q, 'question');
    broadcast();
  }

  function startCountdown() {
    // Both a timer and an outside call can end the music. The guard keeps a second one from
    // restarting a countdown in progress.
    if (game.phase !== 'question' || !game.music) return;
    game.music = false;
    countDown();
  }

  function countDown() {
    const ms = game.after * 1000;
    clock.start(ms + CLOSE_LATE_MS, () => close('time'));
    // With the clock held there is no moment to announce; seen() starts the full time again.
    game.deadline = clock.isHeld ? 0 : Date.now() + ms;
    broadcast();
  }

  function close(reason: 'all' | 'time') {
    clock.stop();
    Object.assign(game, { phase: 'closed', music: false });
    // Without auto the phase stays closed until reveal() is called.
    if (game.auto) clock.start(REVEAL_AFTER_MS[reason], reveal);
    broadcast();
  }

  function reveal() {
    const { open } = game;
    // After the first call the phase is reveal, so points can't be counted twice.
    if (!open || !isAnswering(game)) return;
    Object.assign(game, { phase: 'reveal', music: false });
    scoreRound(game);
    silence();
    clock.start(ANSWER_SOUND_MS, () => play(open.pair.a, 'answer'));
    broadcast();
  }

  function pauseAt(index: number) {
    clock.stop();
    waitAt(game, index);
    silence();
    broadcast();
  }

  return {
    rebuildPairs,
    startCountdown,
    reveal,
    pauseAt,
    close: clock.stop,
    question() {
      // Rebuilding first picks up studio changes before an index is chosen.
      rebuildPairs();
      if (game.index === -1 && game.pairs.length > 0) game.index = 0;
      playCurrent();
    },
    next() {
      rebuildPairs();
      // The open question remembers where to go on, which holds even if its own pair has left the
      // list; index + 1 serves when nothing is open.
      const index = game.open?.nextIndex ?? game.index + 1;
      if (index >= game.pairs.length) return pauseAt(game.pairs.length);
      // waitAt has to come first, since playCurrent opens a question just from idle.
      waitAt(game, index);
      playCurrent();
    },
    stopAudio() {
      silence();
      startCountdown();
    },
    /** Po powrocie fragment zagra od początku, a odpowiedzi zostają. */
    unseen() {
      clock.unseen();
      silence();
      // Setting music again even during a countdown makes seen() replay the fragment.
      if (game.phase === 'question') Object.assign(game, { music: true, deadline: 0 });
      broadcast();
    },
    seen() {
      clock.seen();
      if (game.phase !== 'question') return;
      if (game.music) playCurrent();
      else countDown();
    },
    closeIfAllAnswered() {
      if (game.phase === 'question' && everyTabletAnswered(game, isAwaited)) close('all');
    },
  };
}
