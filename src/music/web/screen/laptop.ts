/*
 * Runs a game's page on a laptop, where the `view` variable decides whether the body holds the
 * editor or the phone codes. The editor and the intro share one `redraw`, and server events update
 * `active` and `title` before drawing again. The page also joins the game as a screen, so it can
 * make the sound itself.
 */
import { html, nothing, render } from 'lit';
import { connect, WEBSOCKET_FIRST } from '../../../ui/web/connection.ts';
import { keepPageOnDrop } from '../../../ui/web/editor/file-drop.ts';
import { alertOnFailure } from '../../../ui/web/requests.ts';
import { apiOf, type MusicGameInfo } from '../../common/games.ts';
import { ask } from '../ask.ts';
import { createListEditor } from '../editor/list-editor.ts';
import { createOrvessaEditor } from '../editor/orvessa-editor.ts';
import type { Editor, EditorPage } from '../editor/page.ts';
import { createSamplerEditor } from '../editor/sampler-editor.ts';
import { createIntro } from './intro.ts';
import { joinAsScreen } from './sound.ts';

function editorOf(game: MusicGameInfo, page: EditorPage): Editor {
  if (game.mode === 'sampler') return createSamplerEditor(page);
  return game.mode === 'orvessa' ? createOrvessaEditor(page) : createListEditor(game, page);
}

/**
 * Strona gry na laptopie: edytor i kod dla telefonu; gra sama, dopóki nie ma telewizora.
 * Przy `editorFirst` włączenie gry z telefonu nie zabiera gospodarzowi edytora.
 */
export function openOnLaptop(game: MusicGameInfo, editorFirst: boolean): void {
  const connection = connect(WEBSOCKET_FIRST);
  let view: 'editor' | 'codes' = 'editor';
  let active = false;
  let title: string | undefined;

  function show(next: typeof view) {
    view = next;
    // QR data is requested each time the codes are opened, and the view is drawn without waiting
    // for it.
    if (view === 'codes') void intro.loadQRData();
    redraw();
  }

  const edit = () => show('editor');

  const nowPlaying = () => html`
    <p class="now-playing" role="status">
      <b class=${title ? '' : 'muted'}>${title ?? '—'}</b>
      <small>Aktualnie odtwarzany utwór (ten sam tytuł na admin i telefonie). Zgaszenie ekranu telefonu nie przerywa muzyki.</small>
    </p>`;

  const status = () => html`
    <button type="button" class="button" @click=${() => show('codes')}>📱 Kod dla telefonu</button>
    ${active ? html`<span class="status ok">Gra włączona</span>` : nothing}
    ${active && game.mode === 'kolvator' ? nowPlaying() : nothing}`;

  function redraw() {
    render(html`${view === 'codes' ? intro.view(active) : editor.view()}`, document.body);
  }

  // `redraw` reads `editor`, so the factory may keep that callback but must not call it before it
  // returns.
  const editor = editorOf(game, { redraw, status, edit });
  const intro = createIntro(game, connection, {
    redraw,
    edit,
    start: editor.start,
    stop: () => alertOnFailure('Błąd: ', () => ask('POST', `${apiOf(game)}/stop`)),
  });

  connection.on(`${game.prefix}_state`, (state: { active: boolean }) => {
    // Only a change of `active` switches the view. A repeated `true` just redraws, so a host who
    // went back to the editor during a game is not thrown out of it again.
    const changed = active !== state.active;
    active = state.active;
    if (changed && !editorFirst) show(active ? 'codes' : 'editor');
    else redraw();
  });
  connection.on('kolvator_playing', ({ displayName }) => {
    title = displayName;
    redraw();
  });
  joinAsScreen(connection, game, false);
  keepPageOnDrop();
  redraw();
  void editor.load();
}
