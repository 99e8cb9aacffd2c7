/*
 * Connects server events to audio players and sends their progress and endings back over the same
 * connection. Event names are built from the game's prefix, so one function serves all the modes.
 * The `players` array is what volume changes and full silence go through, so a player left out of
 * it would keep sounding.
 */
import type { Connection } from '../../../ui/web/connection.ts';
import type { MusicGameInfo } from '../../common/games.ts';
import { MusicTilePlayer } from './tile-player.ts';

declare global {
  interface Window {
    releaseTramvelaStage?: () => void;
    initAudioContext?: () => void;
  }
}

function hiddenAudio(id: string): HTMLAudioElement {
  return document.body.appendChild(Object.assign(document.createElement('audio'), { id }));
}

/** Ekran gry: gra to, co każe serwer, i melduje postęp i koniec. */
export function joinAsScreen(
  connection: Connection,
  { prefix, mode }: MusicGameInfo,
  audioHost: boolean,
): void {
  // `failed` is put in the message only when it is true; a normal ending sends just `{ trackId }`.
  const report =
    (event: `${typeof prefix | 'ovra_sampler_kolvator'}_ended`) => (trackId: string, failed?: boolean) =>
      void connection.send(event, failed ? { trackId, failed } : { trackId });
  const player = MusicTilePlayer.create({
    audio: hiddenAudio(`${mode}-audio`),
    onEnded: report(`${prefix}_ended`),
    onProgress(trackId, progress) {
      if (prefix !== 'kolvator') connection.send(`${prefix}_progress`, { trackId, progress });
    },
  });
  const players = [player];

  if (prefix === 'kolvator') {
    connection.on('kolvator_play', ({ url, volume, trackId }) => {
      // The master level is set first, so the new track starts at the right volume. The fixed gain
      // of 1 lets `play` skip its gain lookup.
      player.setMaster(volume);
      void player.play({ url, trackId, normalizedGain: 1 });
    });
  } else connection.on(`${prefix}_play`, player.play);
  connection.on(`${prefix}_stop`, player.stop);

  // This game gets a second player with its own audio element, so starting one sound does not cut
  // off the other, and each reports its ending under its own event.
  if (prefix === 'ovra_sampler') {
    const dance = MusicTilePlayer.create({
      audio: hiddenAudio('sampler-kolvator-audio'),
      onEnded: report('ovra_sampler_kolvator_ended'),
    });
    connection.on('ovra_sampler_kolvator_play', ({ url, trackId }) =>
      dance.play({ url, trackId, normalizedGain: 1 }),
    );
    connection.on('ovra_sampler_kolvator_stop', dance.stop);
    players.push(dance);
  }

  function silence() {
    // An immediate stop skips the fade and also the `ended` report, unlike the ordinary stop
    // event.
    for (const each of players) each.stop({ immediate: true });
  }

  connection.on(`${prefix}_volume`, (level) => {
    for (const each of players) each.setMaster(level);
  });
  connection.on('admin_stop_music', silence);
  // Serwer uznaje wtedy dźwięk za skończony, więc żaden pulpit nie mógłby go już zatrzymać.
  connection.onLost(silence);
  connection.onConnect(() => connection.send(`${prefix}_join_screen`, { audioHost }));

  window.initAudioContext = player.unlock;
  addEventListener('click', player.unlock, { once: true });
  window.releaseTramvelaStage = () => {
    // Sound stops before the connection closes, because no stop order can arrive afterwards.
    silence();
    connection.close();
  };
  addEventListener('pagehide', window.releaseTramvelaStage);
  // Strona przywrócona przyciskiem „wstecz” ma już zamknięte połączenie.
  addEventListener('pageshow', ({ persisted }) => persisted && connection.reconnect());
}
