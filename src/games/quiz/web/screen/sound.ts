/*
 * Runs the TV page's sound through six players: music, effects, clock, podium, ships and
 * background. Nothing starts until `unlockAudioElements` has run; earlier requests are dropped,
 * not queued. Music, effects, ships and background follow the games' volume, while clock and
 * podium keep fixed levels. The flag `window.__partyIntroMusicPlaying` marks that the host's theme
 * is on, and the methods that stop or fade music use it to decide whether the host must be told.
 */
import { clamp01 } from '../../../../core/common/numbers.ts';
import { mediaAddress } from '../../../../ui/common/media-address.ts';
import { clampDigitalOutputLinear } from '../../../../ui/web/audio-levels.ts';
import { createPlayer, type Player } from '../../../../ui/web/sound-player.ts';
import type { TvSound } from './scene.ts';

const SAME_EFFECT_MS = 1500;
const INTRO_FADE_MS = 600;

const sfx = (name: string) => `/uploads/sfx/${name}.mp3`;
const INTRO = sfx('intro_loop');

/** To, czym dźwiękiem steruje sama strona, a nie jej sceny. */
export interface TvSoundDesk extends TvSound {
  unlockAudioElements(): void;
  /** Głośność gier od 0 do 1; brak znaczy pełną. */
  setGamesVolumeFromServer(volume: unknown): void;
  /** Fałsz, gdy nic się nie zmieniło: dźwięk jest zablokowany albo ten motyw już gra. */
  playIntroMusic(url?: string): boolean;
  /** Motyw gospodarza cichnie pod pierwszym pytaniem. */
  fadeIntroMusic(): void;
  stopEffectsAndMusic(): void;
}

/** `introStopped`: motyw gospodarza umilkł sam, więc jego panel ma zgasić przycisk. */
export function createTvSound(introStopped: () => void): TvSoundDesk {
  let gamesVolume = 1;
  let backgroundLevel = 1;
  let unlocked = false;
  let lastEffect = { name: '', at: 0 };
  // Listeners are only added, so each one stays for the life of the page.
  const volumeListeners: (() => void)[] = [];

  const getQuizEffectiveVolume = () => clampDigitalOutputLinear(gamesVolume);
  const music = createPlayer('audio-music', getQuizEffectiveVolume, '❌ Błąd odtwarzania muzyki:');
  const effects = createPlayer('audio-sfx', getQuizEffectiveVolume, 'SFX Error:');
  const clock = createPlayer('audio-clock', () => 0.2, 'Clock Error:');
  const podium = createPlayer('audio-podium', () => 0.8, 'Podium Error:');
  const ships = createPlayer('audio-ships-bg', getQuizEffectiveVolume, 'Ships BG Error:');
  // The background's own level scales the limited volume: with the games at 0.5 and a level of 0.4
  // it plays at 0.2.
  const backgroundVolume = () => getQuizEffectiveVolume() * backgroundLevel;
  const background = createPlayer('audio-background', backgroundVolume, 'Podkład:');

  const playLoop = (player: Player, name: string) => {
    // A loop that is already on is left alone, so repeated requests do not send it back to its
    // beginning.
    if (unlocked && !player.now) player.play(sfx(name), true);
  };

  function applyQuizVolumeToPlayers() {
    // Clock and podium are missing here because their levels do not depend on the games' volume.
    for (const { audio } of [music, effects, ships]) audio.volume = getQuizEffectiveVolume();
    background.audio.volume = backgroundVolume();
    for (const changed of volumeListeners) changed();
  }

  function introEnds() {
    // The flag is cleared before the callback, so one theme is reported at most once, however many
    // stops follow.
    if (!window.__partyIntroMusicPlaying) return;
    window.__partyIntroMusicPlaying = false;
    introStopped();
  }

  /** Morze gra dalej pod efektami pytania o statki; milknie tylko od `stopShipsBG`. */
  function stopAllAudio() {
    for (const player of [music, effects, clock, podium, background]) player.stop();
    introEnds();
  }

  return {
    get unlocked() {
      return unlocked;
    },
    get gamesVolume() {
      return gamesVolume || 0;
    },
    onVolume: (changed) => void volumeListeners.push(changed),
    get playingSFX() {
      // Falsy when no effect is on; the name alone would not do, as `lastEffect` outlives its
      // sound.
      return effects.now && lastEffect.name;
    },

    playSFX(name) {
      const at = performance.now();
      // The same effect is dropped within 1500 ms of its last accepted start: after one at 1000, a
      // call at 2000 is ignored and one at 2500 plays. Ignored calls do not extend the wait, and
      // another effect in between lifts it.
      if (!unlocked || (name === lastEffect.name && at - lastEffect.at < SAME_EFFECT_MS)) return;
      lastEffect = { name, at };
      effects.play(sfx(name), false);
    },
    playMusic(url) {
      if (!unlocked) return;
      const file = mediaAddress(url);
      // Asking for the file that is already on works as a switch and turns it off, leaving the
      // other players alone.
      if (music.now?.file === file) return music.stop();
      stopAllAudio();
      music.play(file, false);
    },
    playClock() {
      // Odliczanie prosi o zegar dwadzieścia razy na sekundę: zepsuty czeka do następnego pytania.
      if (!unlocked || clock.now || clock.failed) return;
      // The clock takes over from an effect still sounding, such as the one that opens a question.
      effects.stop();
      playLoop(clock, 'clock_loop');
    },
    stopClock: clock.stop,
    playPodiumMusic: () => playLoop(podium, 'podjum'),
    stopPodiumMusic: podium.stop,
    startShipsBG: () => playLoop(ships, 'seabattle'),
    stopShipsBG: ships.stop,
    playBackground(url, level = 1) {
      // Stored before `play`, because `backgroundVolume` reads it when the player asks for its
      // volume.
      backgroundLevel = level;
      const file = mediaAddress(url);
      if (unlocked && background.now?.file !== file) background.play(file, true);
    },
    stopBackground: background.stop,
    stopAllAudio,

    unlockAudioElements() {
      if (unlocked) return;
      unlocked = true;
      for (const player of [music, effects, clock, podium, ships, background]) player.unlock();
    },
    setGamesVolumeFromServer(volume) {
      // `null` and `undefined` mean full volume, while 0 stays silence; text such as "0.45" is
      // converted first.
      gamesVolume = volume == null ? 1 : clamp01(Number(volume));
      applyQuizVolumeToPlayers();
    },
    playIntroMusic(url) {
      const file = url ? mediaAddress(url) : INTRO;
      // Refuses when the music player holds the default theme or the very file requested. A
      // different theme of the host's gives way to the new one.
      if (!unlocked || (music.now && [INTRO, file].includes(music.now.file))) return false;
      stopAllAudio();
      // Must follow `stopAllAudio`, which clears this flag and reports the end of any earlier
      // theme.
      window.__partyIntroMusicPlaying = true;
      music.play(file, true, 'Intro muzyka:');
      return true;
    },
    fadeIntroMusic() {
      // Each state with an open question leads here; without this check a later one would fade
      // that question's own music.
      if (!window.__partyIntroMusicPlaying) return;
      introEnds();
      music.fadeOut(INTRO_FADE_MS);
    },
    stopEffectsAndMusic() {
      effects.stop();
      music.stop();
      background.stop();
      // Cleared directly, without `introEnds`, so `introStopped` is not called when the host stops
      // the music.
      window.__partyIntroMusicPlaying = false;
    },
  };
}

declare global {
  interface Window {
    __partyIntroMusicPlaying?: boolean;
  }
}
