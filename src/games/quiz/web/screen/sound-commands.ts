/*
 * Turns the host's sound messages into calls on the sound desk, which decides whether anything
 * really plays.
 */
import type { Connection } from '../../../../ui/web/connection.ts';
import type { TvSoundDesk } from './sound.ts';

/** Dźwięk, którym gospodarz steruje wprost: głośność, motyw wstępu, powtórka utworu. */
export function obeySoundCommands(connection: Connection, sound: TvSoundDesk): void {
  // A message without a volume passes `undefined`, which the desk reads as full volume, not as
  // silence.
  const level = (message?: { volume?: number } | null) => sound.setGamesVolumeFromServer(message?.volume);
  connection.on('games_volume', level);
  connection.on('master_volume', level);
  connection.on('quiz_volume', level);
  connection.on('admin_master_volume', (percent) => {
    // Accepts a number or text: "45" becomes 0.45. Input that is not a number leaves the volume as
    // it was.
    const whole = Number.parseInt(String(percent), 10);
    if (!Number.isNaN(whole)) sound.setGamesVolumeFromServer(whole / 100);
  });

  connection.on('admin_play_intro_music', (intro) => {
    // The call itself starts the theme; the outer program is told only if it did start and the
    // page is in a frame.
    if (!sound.playIntroMusic(intro?.url) || window.parent === window) return;
    // Program na telewizorze gra własny motyw powitania.
    window.parent.postMessage({ type: 'tramvela-stop-welcome-intro' }, location.origin);
  });
  connection.on('admin_stop_music', sound.stopEffectsAndMusic);
  connection.on('admin_repeat_music', (url) => {
    if (url) sound.playMusic(url);
  });
}
