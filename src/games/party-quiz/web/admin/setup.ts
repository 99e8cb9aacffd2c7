/*
 * Builds the lit templates for choosing a quiz file, naming the teams and closing a game in the
 * admin panel. The cards read the Remote's state while drawing and pass what the user does back
 * through its set and send, so drawing itself changes nothing on the server. Most of them are
 * plain functions, called anew for each draw. The teams card is made once by a factory instead,
 * because its timers for names still being typed have to outlive single draws. Actions that wipe
 * points or take over the TV ask for confirmation before they send.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { byId, fieldValue } from '../../../../ui/web/dom.ts';
import { unlessInHand } from '../../../../ui/web/field-in-hand.ts';
import type { KeepAwake } from '../../../../ui/web/keep-awake.ts';
import type { PartyWelcome } from '../../common/party-file.ts';
import { PARTY_NAMES, type PartyTeam, partySides } from '../../common/state.ts';
import { absoluteAddress, USUAL_TITLE } from '../../common/welcome.ts';
import { button, note, pair } from './controls.ts';
import { log } from './diagnostics.ts';
import type { Remote } from './remote.ts';

export const LOAD_FILE = '📥 Wczytaj plik';

/**
 * Each keystroke starts this wait again, so a name typed without longer breaks goes out as one
 * message, 400 ms after the last key.
 */
const NAME_PAUSE_MS = 400;
const TEAMS = ['blue', 'red'] as const;

/**
 * The error handler hides the logo when its address fails to load. lit keeps the same img element
 * when only src changes, so the load handler has to show it again, or a good logo after a broken
 * one would stay hidden.
 */
function renderWelcomePreview({ logoUrl, title, subtitle, introMusicUrl }: PartyWelcome) {
  const logo = absoluteAddress(logoUrl);
  const hideIf = (hidden: boolean) => (event: Event) => {
    (event.target as HTMLElement).hidden = hidden;
  };
  return html`
    <div class="welcome">
      ${logo ? html`<img src=${logo} alt="" @error=${hideIf(true)} @load=${hideIf(false)}>` : nothing}
      <div>
        <b>${title || USUAL_TITLE}</b>
        ${note(subtitle)}${introMusicUrl ? note(`🎵 ${introMusicUrl}`) : nothing}
      </div>
    </div>`;
}

export function fileCard({ state, set, send, loadFile }: Remote): TemplateResult {
  const { files, chosenFile, currentFile, quiz } = state;
  // The label falls back to the name, so file entries need one argument. The placeholder entry
  // uses the empty name and is selected while chosenFile is an empty string.
  const option = (name: string, label = name) =>
    html`<option value=${name} .selected=${name === chosenFile}>${label}</option>`;
  return html`
    <h2>📂 Wybór pliku</h2>
    <div class="line">
      <span class="field">
        <select aria-label="Plik Party Quiz" @change=${(event: Event) => set({ chosenFile: fieldValue(event) })}>
          ${option('', '-- wybierz plik Party Quiz --')}${files.map((name) => option(name))}
        </select>
      </span>
      ${button('🔄', () => send('party_editor_get_files', { mainOnly: true }), { hint: 'Odśwież listę plików' })}
    </div>
    ${button(LOAD_FILE, loadFile)}
    ${currentFile ? nothing : note('Lista główna jest opcjonalna. Możesz od razu grać ze złotej listy — punkty zliczają się normalnie.')}
    ${quiz.meta.welcome ? renderWelcomePreview(quiz.meta.welcome) : nothing}`;
}

/**
 * Keyed by the value of keepAwake.held, with 'none' used when that value is null or undefined.
 */
const AWAKE_HINTS = {
  lock: 'Ekran: blokada uśpienia aktywna (Wake Lock).',
  video: 'Ekran: tryb bez usypiania (fallback).',
  none: 'Po pierwszym dotknięciu ekranu włączy się blokada uśpienia. Na LAN bez HTTPS część przeglądarek wymaga „Pełnego ekranu".',
};

export function createTeamsCard(remote: Remote, keepAwake: KeepAwake): () => TemplateResult {
  const { state, send } = remote;
  /** Wpisana nazwa stoi w polu, dopóki nie pójdzie do serwera. */
  const unsent: Partial<Record<PartyTeam, number>> = {};
  const field = (team: PartyTeam) => byId<HTMLInputElement>(`name-${team}`);

  function sendTeamName(team: PartyTeam) {
    // Both the timer and the apply button end up here. Stopping the timer keeps the button from
    // causing a second send of the same name a moment later, and forgetting its id lets the next
    // draw show the server's name again.
    clearTimeout(unsent[team]);
    unsent[team] = undefined;
    // The text is read from the input at the moment of sending, not when the timer started, so the
    // latest typing counts.
    send('party_set_team_name', { team, name: field(team).value });
  }

  // Sends both names, also the one nobody touched, and drops any timers that are still waiting.
  function applyNames() {
    TEAMS.forEach(sendTeamName);
    log('sys', 'Zastosowano nazwy drużyn');
  }

  function nameField(team: PartyTeam) {
    function typed() {
      clearTimeout(unsent[team]);
      unsent[team] = window.setTimeout(sendTeamName, NAME_PAUSE_MS, team);
    }
    // While a timer waits, a redraw takes the text back from the field itself. Without this, a
    // state update arriving within those 400 ms would put the old server name over the new one.
    const name = unsent[team] ? field(team).value : state.server.teams[team].name;
    return html`
      <span class="field ${team}">
        <input id="name-${team}" maxlength="40" aria-label="Nazwa drużyny: ${PARTY_NAMES[team]}"
          placeholder=${PARTY_NAMES[team]} .value=${unlessInHand(name)} @input=${typed}>
      </span>`;
  }

  const hideScores = ({ target }: Event) =>
    send('party_set_hide_team_scores', { hide: (target as HTMLInputElement).checked });

  // A click changes the checkbox before the server has answered. The live directive compares the
  // wanted value with the real state of the box rather than with the last drawn one, so the box
  // still falls back to the server's value on a redraw.
  return () => html`
    <details class="fold" @toggle=${() => remote.set({})}>
      <summary>👥 Nazwy drużyn (TV + buzzery)</summary>
      ${pair(...TEAMS.map(nameField))}
      ${pair(
        button('✅ Zastosuj nazwy', applyNames),
        button('🔄 Zamień strony', () => send('party_swap_teams', { swapped: !state.server.swapped })),
      )}
      ${note(html`Zapis na serwer: przycisk <b>Zastosuj nazwy</b> lub automatycznie po wpisaniu (krótka pauza). Puste pole = domyślna nazwa (Niebiescy / Czerwoni).`)}
      <label class="switch">
        <input type="checkbox" .checked=${live(state.server.hideTeamScoresOnTv)} @change=${hideScores}>
        Ukrywaj punkty na TV — pokazuj tylko ~5 s po zmianie punktów
      </label>
      ${note(AWAKE_HINTS[keepAwake.held ?? 'none'])}${corrections(remote)}
    </details>`;
}

/** Punkty daje się tylko za pytania, więc korekta jest schowana. */
function corrections({ state: { server }, send }: Remote) {
  // The sign is part of the label and a negative delta is turned positive behind it: -10 gives
  // "−10" and 1 gives "+1". The message carries the signed number.
  const step = (team: PartyTeam, delta: number) =>
    button(delta < 0 ? `−${-delta}` : `+${delta}`, () => send('party_adjust_score', { team, delta }), {
      hint: delta === -10 ? 'Odejmij 10 (korekta)' : undefined,
      step: true,
    });
  // These boxes follow the order given by partySides, while the name fields above keep the fixed
  // order of blue, then red.
  const box = (team: PartyTeam) => html`
    <div>
      <p>${PARTY_NAMES[team]} — punkty <b id="score-${team}">${server.teams[team].score}</b></p>
      Korekta ręczna ${[-10, -1, 1, 10].map((delta) => step(team, delta))}
    </div>`;
  return html`
    <div hidden>
      ${pair(...partySides(server).map(box))}
      ${button('♻️ Zeruj punkty', () => confirm('Na pewno zerujemy punkty obu drużyn?') && send('party_reset_scores'))}
    </div>`;
}

const FINAL_QUESTION =
  'Pokazać na TV pełny ekran wyników końcowych?\n\nSpowoduje to jednocześnie zakończenie bieżącej rozgrywki Party Quiz na tablicy (widok końcowy).';

/** Sala mogła właśnie oglądać co innego, a zgoda dotyczy telewizora. */
export const showFinal = ({ send }: Remote): unknown =>
  confirm(FINAL_QUESTION) && send('screen_switch', { mode: 'party', keep: true }) && send('party_show_final');

const NEW_GAME = 'Zacząć Party Quiz od nowa?\n\nPunkty obu drużyn i znaczniki zagranych pytań znikną.';

export function newGame({ state: { server }, send }: Remote): void {
  // Nothing more happens if the user declines or if send reports failure, so a quiz is not
  // reloaded when the reset of points did not go out.
  if (!confirm(NEW_GAME) || !send('party_reset_scores', { newGame: true })) return;
  // With an active file the same quiz is loaded again. Without one there is nothing to reload, so
  // only the current question is ended.
  if (server.activeFile) send('party_load_quiz', server.activeFile);
  else send('party_end_question');
}

/**
 * Both buttons lead to functions that ask first, so a stray tap alone sends nothing.
 */
export const finalCard = (remote: Remote): TemplateResult => html`
  <h2>🏁 Zakończenie na tablicy</h2>
  ${note('Opcje kończące widok dla widowni. Przycisk pokazuje pełny ekran wyników na TV.')}
  ${pair(
    button('🏁 Pokaż wyniki końcowe', () => showFinal(remote), { look: 'danger' }),
    button('↺ Od nowa', () => newGame(remote), { look: 'danger' }),
  )}`;
