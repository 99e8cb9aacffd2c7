/*
 * Keeps one audio element per board sound and drives them through the object returned by
 * createBoardSounds. Each volume is the shared games level times a per-sound gain, recomputed by
 * applyVolumes when the level changes or the gains have been measured. Each sound has a single end
 * callback, so start and whenDone overwrite one another's.
 */
import { isDesktopWindow } from '../../../../core/common/desktop-token.ts';
import { clamp01 } from '../../../../core/common/numbers.ts';
import { AudioNormalize, clampDigitalOutputLinear as cap } from '../../../../ui/web/audio-levels.ts';
import { SOUND_NAMES, type SoundName } from '../../common/events.ts';

const FAMILIADA_DEFAULT_GAINS: Record<SoundName, number> = {
  intro: 0.85,
  correct: 1,
  bad: 0.9,
  win_round: 0.8,
  jingle: 0.45,
  outro: 0.85,
};
const INTRO_VOL_FACTOR = 0.9;

const fileOf = (name: SoundName) => `/familiada/sounds/${name}.mp3`;

export interface BoardSounds {
  isPlaying(name: SoundName): boolean;
  /** Od początku; `ended` także wtedy, gdy przeglądarka nie pozwoli zagrać. */
  start(name: SoundName, ended?: () => void): void;
  /** Gdy tamten wybrzmi. */
  whenDone(playing: SoundName, act: () => void): void;
  stop(...names: readonly SoundName[]): void;
  setVolume(level: number): void;
}

export function createBoardSounds(logError: (...what: unknown[]) => void): BoardSounds {
  const players = Object.fromEntries(SOUND_NAMES.map((name) => [name, new Audio(fileOf(name))])) as Record<
    SoundName,
    HTMLAudioElement
  >;
  // W stronie, bo tam szuka dźwięków telewizor, gdy ucisza ramkę.
  document.body.append(...Object.values(players));
  const gains = { ...FAMILIADA_DEFAULT_GAINS };
  let gamesVolume = 1;

  // With a level of 0.5 the intro asks for 0.5 * 0.9 * 0.85 = 0.3825, while the jingle, with
  // factor 1, asks for 0.225.
  function applyVolumes() {
    for (const name of SOUND_NAMES) {
      const factor = name === 'intro' || name === 'outro' ? INTRO_VOL_FACTOR : 1;
      players[name].volume = cap(cap(gamesVolume) * factor * gains[name]);
    }
  }

  // Files are measured one after another, and the new gains are heard together after the last one.
  // Math.min keeps a quiet file from being raised above 1.
  async function initFamiliadaGains() {
    for (const name of SOUND_NAMES) {
      gains[name] = Math.min(1, gains[name] * (await AudioNormalize.getNormalizedGainForUrl(fileOf(name))));
    }
    applyVolumes();
  }

  applyVolumes();
  if (!isDesktopWindow(navigator.userAgent)) void initFamiliadaGains();

  function start(name: SoundName, ended?: () => void) {
    const player = players[name];
    player.currentTime = 0;
    player.onended = ended ?? null;
    player.play().catch((error: Error) => {
      // Zatrzymany, zanim ruszył.
      if (error.name === 'AbortError') return;
      logError('playSound fail', name, error);
      ended?.();
    });
  }

  return {
    isPlaying: (name) => !players[name].paused,
    start,
    // Call it after start, because start replaces the callback. Stopping the sound does not run
    // it, since a pause is not an end.
    whenDone(playing, act) {
      players[playing].onended = act;
    },
    stop(...names) {
      for (const name of names) {
        players[name].pause();
        players[name].currentTime = 0;
      }
    },
    setVolume(level) {
      gamesVolume = clamp01(level);
      applyVolumes();
    },
  };
}
