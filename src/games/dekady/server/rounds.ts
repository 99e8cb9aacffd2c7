import { guarded } from '../../../core/server/hub.ts';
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

const MUSIC_MAX_MS = 120_000;
/** Bez telewizora albo pliku nikt nie zgłosi końca fragmentu. */
const UNHEARD_MS = 10_000;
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
export function createRounds(game: DekadyState, studio: Studio, speaker: Speaker, broadcast: () => void) {
  /** Runda czeka zawsze tylko na jeden następny krok. */
  let timer: NodeJS.Timeout | undefined;
  let lastSound = 0;
  /** Telewizor jest gdzie indziej, więc po powrocie fragment zagra od początku. */
  let interrupted = false;
  /** Telewizor odszedł w środku pytania: czas rusza dopiero, gdy wróci albo każe prowadzący. */
  let clockWaits = false;

  const stopTimer = () => clearTimeout(timer);
  function later(ms: number, step: () => void) {
    stopTimer();
    timer = setTimeout(() => guarded('kroku Dekad', step), ms);
  }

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
      if (heard && game.music) later(MUSIC_MAX_MS, startCountdown);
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
    clockWaits = false;
    if (game.phase === 'idle') openQuestion(game, pair);
    if (game.phase === 'question') {
      Object.assign(game, { music: true, deadline: 0 });
      later(UNHEARD_MS, startCountdown);
    }
    // Powtórka po odkryciu ma pierwszeństwo przed lektorem, który jeszcze nie ruszył.
    if (game.phase === 'reveal') stopTimer();
    play(pair.q, 'question');
    broadcast();
  }

  function startCountdown() {
    // Pod zdjęciami gości telewizor gra fragment dalej, tylko bez dźwięku, i zgłasza jego koniec.
    if (clockWaits || game.phase !== 'question' || !game.music) return;
    Object.assign(game, { music: false, deadline: Date.now() + game.after * 1000 });
    later(game.after * 1000 + CLOSE_LATE_MS, () => close('time'));
    broadcast();
  }

  function close(reason: 'all' | 'time') {
    stopTimer();
    Object.assign(game, { phase: 'closed', music: false });
    if (game.auto) later(REVEAL_AFTER_MS[reason], reveal);
    broadcast();
  }

  function reveal() {
    const { open } = game;
    if (!open || !isAnswering(game)) return;
    Object.assign(game, { phase: 'reveal', music: false });
    scoreRound(game);
    silence();
    later(ANSWER_SOUND_MS, () => play(open.pair.a, 'answer'));
    broadcast();
  }

  function pauseAt(index: number) {
    stopTimer();
    waitAt(game, index);
    silence();
    broadcast();
  }

  return {
    rebuildPairs,
    startCountdown,
    reveal,
    pauseAt,
    stopTimer,
    question() {
      rebuildPairs();
      if (game.index === -1 && game.pairs.length > 0) game.index = 0;
      playCurrent();
    },
    next() {
      rebuildPairs();
      const index = game.open?.nextIndex ?? game.index + 1;
      if (index >= game.pairs.length) return pauseAt(game.pairs.length);
      waitAt(game, index);
      playCurrent();
    },
    stopAudio() {
      clockWaits = false;
      silence();
      startCountdown();
    },
    interrupt() {
      interrupted = true;
      if (game.phase !== 'question') return;
      clockWaits = true;
      stopTimer();
      Object.assign(game, { music: true, deadline: 0 });
      broadcast();
    },
    /** Fragment gra od początku, a odpowiedzi zostają. */
    resume() {
      if (interrupted && game.phase === 'question') playCurrent();
      interrupted = false;
    },
    closeIfAllAnswered() {
      if (game.phase === 'question' && everyTabletAnswered(game)) close('all');
    },
  };
}
