/*
 * Draws the waiting screen with the join codes, title and, outside the TV program, buttons, and
 * plays the welcome theme. The page calls `playIntro` on entering the scene and on later states,
 * so it must not restart a theme that is already on or replace the host's choice. `hostRunsMusic`
 * carries that choice from the connection messages to `playIntro`. `followHostPanel` and
 * `adminCodeShows` govern whether the host's code and the matching buttons appear.
 */
import './waiting.css';
import { html, nothing } from 'lit';
import { readableTitle } from '../../../common/title.ts';
import { adminCodeShows, followHostPanel, panelOpenedHere } from '../codes/admin-code.ts';
import { introCodes, shortAddress } from '../codes/boxes.ts';
import { joinCodes } from '../codes/join-codes.ts';
import type { Scene, Tv, TvState } from '../scene.ts';
import { hushOnPause } from './pause.ts';
import { showZarazHere } from './zaraz.ts';

/** Gospodarz sam włączył albo wyłączył muzykę: gość, który dołącza, tego nie zmienia. */
let hostRunsMusic = false;

export const introScene: Scene = {
  name: 'intro',
  // Listens from page start, so a command that comes while another scene is shown counts too.
  start({ connection }) {
    const hostTakesOver = () => {
      hostRunsMusic = true;
    };
    connection.on('admin_play_intro_music', hostTakesOver);
    connection.on('admin_stop_music', hostTakesOver);
  },
  fits: ({ type }) => type === 'INTRO' || type === 'IDLE' || type === 'LOGIN',
  follow: followHostPanel,
  view: intro,
  enter: playIntro,
  update: playIntro,
};

function playIntro(state: TvState, tv: Tv, before: TvState | undefined): void {
  // Must come before the check below, because pauses are exactly the types that it sends back.
  hushOnPause(state, tv, before);
  if (state.type !== 'INTRO') return;
  // Only arriving at INTRO from another type gives the music back to the page. A guest joining
  // during INTRO brings a new state of the same type, so the host's choice stays.
  if (before?.type !== 'INTRO') hostRunsMusic = false;
  // Party Quiz oznacza stronę dopiero po tej wiadomości i ma własne powitanie.
  setTimeout(() => {
    // The delayed call may find another scene on the page, since `draw` writes the current name to
    // `data-scene`.
    const gone = document.body.dataset.scene !== introScene.name;
    // Asked inside the timeout, so that a host command or Party's mark that arrived in the
    // meantime is respected.
    if (gone || hostRunsMusic || tv.party || tv.sound.playingSFX === 'intro_loop') return;
    // `playSFX` replaces only the effect; other players, such as podium music, have to be silenced
    // here.
    tv.sound.stopAllAudio();
    tv.sound.playSFX('intro_loop');
  });
}

/**
 * An empty readable title falls through `||` to the default name, and a pause shows its own text
 * whatever the quiz is called.
 */
const title = ({ type, quizTitle }: TvState) =>
  type === 'IDLE' ? 'Zaraz zaczynamy' : readableTitle(quizTitle ?? '') || 'Tramvela Quiz';

function intro(state: TvState, tv: Tv) {
  const codes = introCodes(state, tv.codes);
  const address = shortAddress(state, codes);
  // Read once and shared by the code box and the buttons, so both show or hide together.
  const withoutPanel = adminCodeShows(tv);
  return html`
    <section class="scene intro ${codes.length ? 'with-codes' : ''}" id="intro-screen">
      <header>
        <img class="logo" src="/img/logo_tramvela.png" alt="Tramvela Quiz">
        <h1 id="intro-txt" class=${title(state).length > 60 ? 'long' : ''}>${title(state)}</h1>
      </header>
      ${codes.length ? joinCodes(codes) : nothing}
      <footer>
        ${withoutPanel ? adminCode(tv) : nothing}
        ${address && html`<p class="address" id="qr-tunnel-shorturl">Brak skanera? Wpisz w przeglądarce: <b>${address}</b></p>`}
      </footer>
      ${tv.inTvShell ? nothing : buttons(tv, withoutPanel)}
    </section>`;
}

const adminCode = ({ codes }: Tv) => html`
  <div class="admin-code" id="qr-box-admin-wrap">
    <img id="qr-admin" src=${codes.admin ?? ''} alt="Kod QR panelu">
    <div>
      <h2>PANEL ADMINA</h2>
      <p>Zeskanuj telefonem/tabletem – zniknie po wejściu</p>
      <p class="muted">Telefon i komputer w tej samej sieci WiFi.</p>
      <p class="muted" id="qr-admin-url">${codes.adminUrl}</p>
    </div>
  </div>`;

function buttons(tv: Tv, withoutPanel: boolean) {
  const start = () => {
    // The panel's state is set first, because `showZarazHere` redraws at once.
    panelOpenedHere(false);
    showZarazHere(tv);
  };
  return html`
    <nav>
      <a class="button" id="btn-editor-intro" href="/ai-editor.html" target="_blank">✎ Studio pytań</a>
      ${
        withoutPanel
          ? html`
            <a class="button" id="btn-admin-intro" href="/admin.html" target="_blank"
              @click=${() => panelOpenedHere(true)}>Admin na komputerze</a>
            <button type="button" class="button main" id="btn-rozpocznij-intro" @click=${start}>▶ Rozpocznij</button>`
          : nothing
      }
      <button type="button" class="button" id="btn-zakoncz-intro"
        @click=${() => tv.connection.send('admin_reset_game')}>Zakończ</button>
      <a class="button quiet" id="btn-cofnij-intro" href="/start.html">← Cofnij</a>
    </nav>`;
}
