/*
 * Plays the sounds the server asks for through one reusable player, plus a separate element for
 * the finale. `level`, `current` and `fade` are shared by all the handlers: the wanted volume, the
 * sound whose end still matters, and the running fade-out, if there is one.
 */
import { clamp01 } from '../../../../core/common/numbers.ts';
import type { Connection } from '../../../../ui/web/connection.ts';
import type { DekadyAudioPayload } from '../../common/views.ts';

const FADE_STEP = 0.08;
const FADE_STEP_MS = 40;

/** Telewizor jest jedynym głośnikiem gry. Oddaje funkcję, która gra fanfarę finału. */
export function playGameSounds(connection: Connection): () => void {
  const player = Object.assign(new Audio(), { preload: 'auto' });
  const finale = new Audio('/uploads/sfx/podjum.mp3');
  // W stronie, bo tam szuka dźwięków telewizor, gdy ucisza ramkę.
  document.body.append(player, finale);
  let level = 1;
  let current: DekadyAudioPayload | undefined;
  let fade: ReturnType<typeof setInterval> | undefined;

  // Puts the volume back after pausing, so the next sound does not start at the level where a fade
  // stopped.
  function silence() {
    clearInterval(fade);
    fade = undefined;
    player.pause();
    player.volume = level;
  }

  /** Plik, który nie zagrał, też się skończył: gra nie może na niego czekać. */
  function ended() {
    // Clearing `current` afterwards means one sound is reported at most once, even if both an
    // error event and a rejected `play` lead here.
    if (current?.kind === 'question')
      connection.send('dek_audio_ended', { kind: current.kind, round: current.round });
    current = undefined;
  }
  player.addEventListener('ended', ended);
  player.addEventListener('error', ended);

  connection.on('dek_audio', (sound) => {
    silence();
    finale.pause();
    current = sound;
    player.src = sound.url;
    // A newer sound or a stop can make an earlier `play` reject; the comparison ignores that
    // rejection, so it cannot end the new sound.
    player.play().catch(() => current === sound && ended());
  });
  connection.on('dek_audio_stop', (how) => {
    finale.pause();
    // Cleared before the player stops, so a stopped question is not reported as ended.
    current = undefined;
    if (!how?.fade || player.paused) return silence();
    clearInterval(fade);
    fade = setInterval(() => {
      // From full volume twelve ticks bring it to about 0.04 and the thirteenth silences it, after
      // roughly half a second. The check comes before the subtraction because a volume below zero
      // would throw.
      if (player.volume - FADE_STEP <= 0.02) silence();
      else player.volume -= FADE_STEP;
    }, FADE_STEP_MS);
  });
  connection.on('games_volume', ({ volume }) => {
    level = Number.isFinite(volume) ? clamp01(volume) : 1;
    finale.volume = level;
    // During a fade the player is left alone; `silence` applies the new level when the fade
    // finishes.
    if (!fade) player.volume = level;
  });

  return () => {
    finale.currentTime = 0;
    finale.play().catch(console.warn);
  };
}
