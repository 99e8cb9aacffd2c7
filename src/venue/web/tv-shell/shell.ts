/*
 * Wires together the single page that stays on the TV. Server events name a mode, and showView
 * passes it to the desktop share, the views, the arcade relay and the corner code, which share
 * currentMode or the state of the views. Music runs beside this: its frames follow their own
 * events and only report whether a song is sounding, so that the views can mute their music. A
 * lost connection or a closing page stops all playback.
 */
import { MUSIC_AUDIO_MODES, type ScreenMode } from '../../../core/common/views.ts';
import { attempt } from '../../../ui/web/attempt.ts';
import type { Connection } from '../../../ui/web/connection.ts';
import { byId } from '../../../ui/web/dom.ts';
import type { MusicPage, TvPage } from '../../common/tv-pages.ts';
import { relayArcadeInput } from './arcade-input.ts';
import { receiveCamera } from './camera.ts';
import { showCornerQr } from './corner-qr.ts';
import { createDesktopShare } from './desktop-share.ts';
import { silence } from './frame.ts';
import { relayFullScreen } from './full-screen.ts';
import { log, logError } from './log.ts';
import { playMusic } from './music.ts';
import { createViews } from './views.ts';

declare global {
  interface Window {
    /** Program na laptopie woła ją, zanim zamknie okno telewizora. */
    stopTramvelaPlayback?: () => void;
  }
}

export interface TvRooms {
  pages: readonly TvPage[];
  music: readonly MusicPage[];
}

/** Jedyna strona na telewizorze przez cały wieczór; co pokazuje, decyduje serwer. */
export function openTvShell(connection: Connection, { pages, music }: TvRooms): void {
  let currentMode: ScreenMode = 'prezentacja';
  const mode = () => currentMode;

  const stage = byId('views');
  const views = createViews(stage, pages);
  const songs = playMusic(stage, connection, music, views.underMusic);
  const share = createDesktopShare(byId('desktop-share-video'), byId('desktop-share-hint'));
  const camera = receiveCamera(
    connection,
    { video: byId('camera-video'), picture: byId('camera-view'), streamPicture: byId('stream-view') },
    mode,
  );
  const arcade = relayArcadeInput(connection, () => views.arcade);
  const corner = showCornerQr(connection, byId('song-vote'), mode);
  relayFullScreen([...views.frames, ...songs.frames]);

  function showView(wanted: ScreenMode) {
    // A music game sent as a screen mode stops here, so the picture, the desktop share and
    // currentMode stay as they were.
    if (MUSIC_AUDIO_MODES.some((game) => game === (wanted as string))) return;
    // Party Quiz rysuje się na ekranie quizu.
    const next = wanted === 'party' ? 'quiz' : wanted;
    log('widok', next);
    if (next === 'desktop-share') void share.startDesktopShare();
    else share.stopDesktopShare();
    views.show(next);
    currentMode = next;
    // These two read the state just set: the relay asks views.arcade and the corner code asks
    // mode(). Called earlier, they would act on the previous view.
    arcade.syncRetroPadPump();
    corner.syncPhCornerQr();
  }

  function stopShellPlayback() {
    attempt(share.stopDesktopShare);
    // This query reaches only media in the shell's own document; pages inside iframes are stopped
    // by the two calls below.
    for (const media of document.querySelectorAll<HTMLMediaElement>('audio, video'))
      attempt(() => silence(media));
    views.clear();
    songs.forget();
  }

  connection.onConnect(() => {
    document.body.classList.remove('lost');
    connection.send('screen_join');
    camera.resume();
  });
  connection.onLost((reason) => {
    logError('brak połączenia', reason);
    document.body.classList.add('lost');
    stopShellPlayback();
    // Po zamknięciu przez serwer połączenie nie wraca samo.
    if (reason === 'io server disconnect') connection.reconnect();
  });
  connection.on('screen_state', (state) => {
    if (state.mode) showView(state.mode);
  });
  // A switch without a mode falls back to the welcome view, whereas a screen_state without one
  // changes nothing.
  connection.on('screen_switch', (to) => showView(to?.mode ?? 'welcome'));
  for (const type of ['prezentacja_fluid_bg', 'prezentacja_deruzede'] as const) {
    connection.on(type, (state: object) => {
      // The target origin makes the browser drop the message if the frame holds a page from
      // elsewhere.
      if (state)
        views.frameOf('prezentacja')?.element.contentWindow?.postMessage({ type, state }, location.origin);
    });
  }

  addEventListener('pagehide', stopShellPlayback);
  addEventListener('beforeunload', stopShellPlayback);
  window.stopTramvelaPlayback = stopShellPlayback;
  if (new URLSearchParams(location.search).get('mode') === 'prezentacja') showView('prezentacja');
}
