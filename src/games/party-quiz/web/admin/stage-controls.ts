/*
 * Provides two parts of the admin panel that steer the TV: the welcome screen with its music, and
 * the animated or presentation background. Each factory is called once, keeps a little local state
 * in its closure and returns a function that draws from it and from the server's state. User
 * actions go out through send, and the local state of the first part is also corrected by incoming
 * messages, since other devices can change the same screen. Changes to local state that should be
 * visible are followed by the redraw callback.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { prezGpuLabel } from '../../../../stage/common/presentation-names.ts';
import { fieldValue } from '../../../../ui/web/dom.ts';
import { unlessInHand } from '../../../../ui/web/field-in-hand.ts';
import { canGoFullScreen, toggleFullScreen } from '../../../../ui/web/full-screen.ts';
import { getJson } from '../../../../ui/web/requests.ts';
import { settles } from '../../../../ui/web/settles.ts';
import { TramvelaGamesVolume } from '../../../../ui/web/volume-bar.ts';
import '../../../../venue/common/welcome.ts';
import { partyIntroMusic, partyLogo, welcomeText } from '../../common/welcome.ts';
import { button, note } from './controls.ts';
import type { Remote } from './remote.ts';

/**
 * Scales the volume sent with the intro music: a getVolume result of 0.5 gives Math.round(0.5 *
 * 70) = 35.
 */
const INTRO_LEVEL = 70;

/** Powitanie i muzyka na wejście. Które powitanie jest z Party, pamięta tylko ta strona. */
export function createTvControls(
  { state, send, connection }: Remote,
  redraw: () => void,
): () => TemplateResult {
  // Mounted here, outside the drawing function, so redraws do not mount a second volume bar.
  const volume = TramvelaGamesVolume.mount(connection);
  let partyWelcomeTvActive = false;
  let musicPlays = false;

  const showParty = () => send('screen_switch', { mode: 'party', keep: true });

  // The screen is switched first and the content follows. If the switch cannot be sent, the
  // content is held back and false is returned, which keeps the caller from marking the welcome as
  // shown.
  function showWelcome() {
    const { welcome } = state.quiz.meta;
    if (!send('screen_switch', { mode: 'welcome' })) return false;
    return send('welcome_update', {
      partyMode: true,
      text: welcomeText(state.currentFile ?? state.server.activeFile, welcome),
      imageUrl: partyLogo(welcome),
      logoVisible: false,
      textPosition: 'bottom',
      fontSize: 'medium',
      textColor: '#ffffff',
    });
  }

  // The flag flips only when the matching send succeeded, so a failed tap leaves the button
  // offering the same action as before.
  function togglePartyWelcomeScreen() {
    if (partyWelcomeTvActive ? showParty() : showWelcome()) partyWelcomeTvActive = !partyWelcomeTvActive;
    redraw();
  }

  // Works like the welcome toggle: musicPlays changes only after a successful send. The volume is
  // read at the moment of the tap.
  function toggleMusic() {
    const intro = {
      volume: Math.round(volume.getVolume() * INTRO_LEVEL),
      url: partyIntroMusic(state.quiz.meta.welcome),
    };
    if (musicPlays ? send('admin_stop_music') : send('admin_play_intro_music', intro))
      musicPlays = !musicPlays;
    redraw();
  }

  // Powitanie mógł zdjąć kafelek gry albo drugi telefon.
  connection.on('screen_switch', ({ mode }) => {
    // This can only clear the flag. A switch to 'welcome' leaves it as it was, because that
    // message alone does not tell whose welcome is shown; any other mode sets it to false.
    partyWelcomeTvActive &&= mode === 'welcome';
    redraw();
  });
  // Na tym samym widoku quiz pokazuje ekran Pary Młodej.
  connection.on('welcome_update', ({ partyMode, originId }) => {
    // Stays true only for a Party welcome that came from this very connection. One sent by another
    // device or by another part of the program turns the button back to "show".
    partyWelcomeTvActive = partyMode && originId === connection.id;
    redraw();
  });
  // Called once with the wanted value at registration; the inner function is the actual listener.
  // One helper thus serves the start, stop and automatic stop messages.
  const followMusic = (plays: boolean) => () => {
    musicPlays = plays;
    redraw();
  };
  connection.on('admin_play_intro_music', followMusic(true));
  connection.on('admin_stop_music', followMusic(false));
  connection.on('party_intro_music_auto_stopped', followMusic(false));

  return () => html`
    <div class="tools" role="group" aria-label="🎛️ Sterowanie TV">
      ${button(partyWelcomeTvActive ? '👋 Ukryj powitanie' : '👋 Pokaż powitanie', togglePartyWelcomeScreen, {
        hint: partyWelcomeTvActive
          ? 'Wraca do widoku gry Party Quiz na tablicy (ukrywa pełnoekranowe powitanie).'
          : 'Pokazuje powitanie Party na TV (screen-controller: widok welcome).',
      })}
      <button type="button" class="button" aria-pressed=${musicPlays} ${settles(musicPlays)} @click=${toggleMusic}>${musicPlays ? '⏹ Stop muzyka' : '▶️ Start muzyka'}</button>
      ${button('📺 Włącz Party Quiz na ekranie TV', showParty, {
        look: 'own-window',
        hint: 'Jak kafelek Party Quiz w admin PWA: tryb gry + widok ekranu (Screen)',
      })}
      ${canGoFullScreen() ? button('⛶ Pełny ekran', toggleFullScreen, { look: 'own-window', hint: 'Pełny ekran' }) : nothing}
    </div>`;
}

export function createBackgroundControls({ state, send }: Remote, redraw: () => void): () => TemplateResult {
  let presentations: string[] = [];
  /** Liczba przy suwaku idzie za palcem, a serwer dostaje dopiero tę, przy której go puszczono. */
  let dragged: { label: string; value: number } | undefined;

  // Asked for once, when the controls are created. On failure the list stays empty and the panel
  // still works, offering no background and the one currently set. A reply without a list counts
  // as empty.
  getJson<{ list?: string[] }>('/api/prezentacje/list').then(
    ({ list = [] }) => {
      presentations = list;
      redraw();
    },
    (error) => console.warn('Lista prezentacji:', error),
  );

  // The label doubles as the key that tells which slider is being dragged, so two sliders in this
  // panel must not share one.
  function slider(label: string, value: number, released: (value: number) => void) {
    function move(event: Event) {
      // Only the local number changes during the drag. Nothing is sent until the change event
      // comes on release.
      dragged = { label, value: Number(fieldValue(event)) };
      redraw();
    }
    function release(event: Event) {
      // Cleared before sending, so from the next draw on the number comes from the server's state
      // again.
      dragged = undefined;
      released(Number(fieldValue(event)));
    }
    const shown = dragged?.label === label ? dragged.value : value;
    return html`
      <label class="slider no-swipe">${label} ${shown}%
        <input type="range" min="0" max="100" .value=${unlessInHand(shown)} @input=${move} @change=${release}>
      </label>`;
  }

  // Sends the whole setting, with the patch spread last so that it wins. For { opacity: 40 } the
  // enabled flag and the preset index are filled in from the current state and only the opacity
  // differs.
  function emitPartyBgVizPatch(patch: { enabled?: boolean; opacity?: number }) {
    const { bgVizEnabled: enabled, bgVizPresetIndex: presetIndex, bgVizOpacity: opacity } = state.server;
    send('party_set_bg_viz', { enabled, presetIndex, opacity, ...patch });
  }

  // The index counts from zero and is shown from one, so index 0 reads "#1". The arrows send only
  // a step of -1 or 1; the range of themes is not checked here.
  const milkdropLook = () => html`
    <div class="line theme">
      ${button('←', () => send('party_set_bg_viz', { presetDelta: -1 }), { hint: 'Poprzedni motyw', step: true })}
      <b>Motyw #${state.server.bgVizPresetIndex + 1}</b>
      ${button('→', () => send('party_set_bg_viz', { presetDelta: 1 }), { hint: 'Następny motyw', step: true })}
    </div>
    ${slider('Widoczność', state.server.bgVizOpacity, (opacity) => emitPartyBgVizPatch({ opacity }))}`;

  // The empty name comes first as the choice of no background. The Set removes repeats: with
  // presentations a and b and b in use, the entries are '', a, b. A background in use that is
  // missing from the list still gets an entry, so the select can show it.
  return () => {
    const { bgVizEnabled, fastBgName, fastBgDim } = state.server;
    const option = (name: string) =>
      html`<option value=${name} .selected=${name === fastBgName}>${name ? prezGpuLabel(name) : 'Bez tła prezentacji'}</option>`;
    return html`
      <details class="fold">
        <summary>🌈 Tło TV</summary>
        <label class="switch">
          <input type="checkbox" .checked=${live(bgVizEnabled)}
            @change=${({ target }: Event) => emitPartyBgVizPatch({ enabled: (target as HTMLInputElement).checked })}>
          🌈 Animowane tło TV (Milkdrop)
        </label>
        ${note(html`Delikatna animacja za pytaniami — nie dominuje treści. Wyłączone automatycznie w pytaniach typu <b>Familiada</b>. Wybór zapamiętywany między sesjami.`)}
        ${bgVizEnabled ? milkdropLook() : nothing}
        <label class="field">Tło szybkiej listy
          <select @change=${(event: Event) => send('party_set_fast_bg', { name: fieldValue(event) })}>
            ${[...new Set(['', ...presentations, fastBgName])].map(option)}
          </select>
        </label>
        ${slider('Przyciemnienie', fastBgDim, (dim) => send('party_set_fast_bg', { dim }))}
      </details>`;
  };
}
