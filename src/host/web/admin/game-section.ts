/*
 * Draws the play view: the TV switch, quiz choice and music, then the tools, standings and
 * question list once a quiz is loaded. It keeps no state of its own; templates are built from the
 * panel, and presses go out through the commands. The question control is created at the top and
 * handed down until the list places it as a row. When neither a question nor the podium has
 * control, the deck for the time between questions is drawn instead. `step` names the likeliest
 * command and is passed to the parts that may highlight it.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { live } from 'lit/directives/live.js';
import { repeat } from 'lit/directives/repeat.js';
import { withoutJson } from '../../../core/common/json.ts';
import { countedPlayers } from '../../../core/common/polish.ts';
import { fieldValue } from '../../../ui/web/dom.ts';
import { settles } from '../../../ui/web/settles.ts';
import { legend, renderTypeBadges } from './badges.ts';
import type { Commands } from './commands.ts';
import { controlsPodium, controlsQuestion } from './game-state.ts';
import { deckBetweenQuestions } from './next-step.ts';
import { type GameState, isOffTv, type Panel } from './panel.ts';
import { questionControl } from './question-control.ts';
import { listedQuestions, nameOf, placeIn } from './quiz-list.ts';
import { podiumOf, renderPodium, renderRanking } from './ranking.ts';

export function gameSection(
  panel: Panel,
  commands: Commands,
  secondsLeft: number,
  backgroundCard: TemplateResult,
  step: string,
) {
  const state = panel.currentGameState ?? {};
  // A missing `questions` and an empty array both count as not loaded, since their lengths,
  // undefined and 0, turn into false.
  const loaded = Boolean(state.questions?.length);
  // This one value picks the `playing` class, decides whether the question control is built and
  // keeps the in-between deck away, so the two desks cannot appear together.
  const playing = controlsQuestion(state);
  return html`
    <main id="rozgrywka-section" class=${!loaded ? 'empty' : playing ? 'playing' : ''} ?hidden=${panel.section !== 'rozgrywka'}>
      <div class="tv-row tools">
        <span>Ekran TV:</span>
        <button type="button" class="button" @click=${() => commands.send('screen_switch', { mode: 'welcome' })}>👋 Powitanie</button>
        <button type="button" class="button ${isOffTv(panel) ? 'main to-tv' : ''}" @click=${() => commands.send('screen_switch', { mode: 'quiz', keep: true })}>🎮 Quiz</button>
      </div>
      ${quizChoice(panel, commands, step === 'load')}
      <section class="music tools">
        <h2>🔊 Muzyka</h2>
        <button type="button" id="btn-music-toggle" class="button ${panel.introMusicActive ? 'stop' : ''}" ${settles(panel.introMusicActive)} @click=${commands.toggleIntroMusic}>
          ${panel.introMusicActive ? '⏹ Stop muzyka' : '▶️ Start muzyka'}
        </button>
      </section>
      <div id="controls" ?hidden=${!loaded}>
        ${loaded ? controls(panel, commands, playing ? questionControl(panel, commands, secondsLeft, step) : undefined) : nothing}
        ${loaded && !playing && !controlsPodium(panel) ? deckBetweenQuestions(panel, commands, step) : nothing}
      </div>
      <footer class="endings">
        ${backgroundCard}
        <button type="button" class="button danger" @click=${commands.resetGame}>🔴 RESET GRY</button>
        <button type="button" class="button danger" @click=${commands.endGame}>⛔ KONIEC GRY</button>
        <p class="small muted">Koniec gry: wyłącza muzykę, zatrzymuje tunel i rozłącza telefony graczy.</p>
      </footer>
    </main>`;
}

/**
 * The load button wraps `loadQuiz` in an arrow function. Passed directly, it would receive the
 * click event as its `file` argument and the default choice would not apply.
 */
const quizChoice = (panel: Panel, { change, loadQuiz }: Commands, mustLoad: boolean) => {
  // `files` has three states: null shows the loading option, an empty array shows the placeholder
  // and a note that there are no quizzes, and a filled array shows the placeholder followed by the
  // names.
  const { files, chosenFile, quizError, lostGame } = panel;
  // The browser changes `selected` by itself when someone picks an option. `live` compares with
  // the element's real value instead of the last rendered one, so a choice reset in the panel
  // still reaches the list.
  return html`
  <section class="quiz-choice">
    <h2><label for="quiz-select">📂 Wybierz Quiz</label></h2>
    <div class="field">
      <select id="quiz-select" @change=${(event: Event) => change({ chosenFile: fieldValue(event) })}>
        ${
          files
            ? ['', ...files].map(
                (file) => html`
                  <option value=${file} .selected=${live(file === chosenFile)}>${file ? withoutJson(file) : '-- Wybierz --'}</option>`,
              )
            : html`<option value="">-- Ładowanie --</option>`
        }
      </select>
    </div>
    <button type="button" class="button ${mustLoad ? 'main' : ''}" @click=${() => loadQuiz()}>Załaduj</button>
    ${quizError ? html`<p class="alarm" role="alert">Nie udało się wczytać quizu: ${quizError}. Jeśli miał pytania, jest uszkodzony — wybierz inny.</p>` : nothing}
    ${lostGame ? afterRestart(nameOf(panel, lostGame), placeIn(lostGame)) : nothing}
    ${files?.length === 0 ? html`<p class="muted">Nie ma jeszcze żadnego quizu.</p>` : nothing}
  </section>`;
};

/**
 * `last` counts from zero: 4 is shown as question 5, and 0 still gives question 1. A negative
 * value leaves that sentence out.
 */
const afterRestart = (name: string, last: number) => html`
  <p class="wait" role="alert">
    Gra ruszyła od nowa: punkty i drużyny przepadły, goście wrócą sami. Daj quiz na TV, włącz kody QR
    i załaduj „${name}” jeszcze raz.${last >= 0 ? ` Ostatnio było pytanie ${last + 1}.` : ''}
  </p>`;

/** Stan quizu pamięta ten ekran także pod inną grą. */
const joiningOnTv = ({ onTv = 'quiz', currentGameState: state }: Panel) =>
  onTv === 'quiz' && state?.showPlayersWithQR === true;

function controls(panel: Panel, commands: Commands, control: TemplateResult | undefined) {
  const state = panel.currentGameState ?? {};
  const { send } = commands;
  // The button follows what the TV shows, not the flag alone. If `showPlayersWithQR` is true while
  // `onTv` is another mode, `joining` is false and the label offers to show the codes, yet the
  // code card below stays visible because it reads the flag directly.
  const joining = joiningOnTv(panel);
  // One press sends one of two messages. Under another mode it asks for the quiz screen and leaves
  // the flag alone; with the quiz on TV, or before the mode is known, it flips the flag.
  const toggleJoining = () =>
    panel.onTv && panel.onTv !== 'quiz'
      ? send('screen_switch', { mode: 'quiz' })
      : send('admin_toggle_show_players_with_qr', !joining);
  return html`
    <div class="game-buttons tools">
      <button
        type="button" id="btn-players-qr-screen" class="button ${joining ? 'on' : ''}" ${settles(joining)}
        @click=${toggleJoining}
      >${joining ? '👥 Ukryj QR + nicki z ekranu' : '👥 QR + nicki na ekranie'}</button>
      <button type="button" class="button" @click=${commands.pause}>⏸️ Pauza muzyka</button>
      <button type="button" class="button" @click=${commands.choosePodium}>🏆 Podium</button>
      <button
        type="button" id="btn-zaraz-zaczynamy" class="button ${state.showZarazZaczynamy ? 'on' : ''}" ${settles(state.showZarazZaczynamy)}
        @click=${() => send('admin_toggle_zaraz', !state.showZarazZaczynamy)}
      >${state.showZarazZaczynamy ? '🎬 Ukryj ekran startowy' : '🎬 Ekran startowy'}</button>
    </div>
    ${state.showPlayersWithQR ? joinCodes(panel) : nothing}
    ${standings(panel)}
    <section class="questions">
      <h2>Pytania (<span id="questions-count">${state.questions?.length}</span>) - <span id="loaded-quiz-name">${nameOf(panel, state)}</span></h2>
      ${renderQuestionsList(state, commands, control)}
      ${legend}
    </section>`;
}

const nickChips = (nicks: readonly string[]) =>
  nicks.length
    ? html`<p class="nicks">${nicks.map((nick) => html`<span class="badge">${nick}</span> `)}</p>`
    : html`<p class="muted">Czekam na graczy…</p>`;

/**
 * `phoneCodes` is null until codes arrive, so each lookup is optional and a block without an image
 * draws nothing. The heading and the nicks appear regardless.
 */
function joinCodes({ phoneCodes: codes, currentGameState }: Panel) {
  const nicks = currentGameState?.playerNicks ?? [];
  const block = (title: string, description: string, image: string | undefined, under = '') =>
    image
      ? html`
        <figure>
          <figcaption>${title}</figcaption>
          <img src=${image} alt=${description}>
          <small>${under}</small>
        </figure>`
      : nothing;
  // The head count prefers `playersCount` and uses the number of nicks only when that field is
  // absent. The line itself depends on there being at least one nick.
  return html`
    <section id="admin-qr-panel" class="card">
      <h2>📱 Przekaż dalej dostęp do gry</h2>
      <div class="code-images">
        ${block('📶 WiFi', 'QR WiFi', codes?.wifiQR?.qrCode, codes?.wifiSSID ?? '')}
        ${block('🎮 Gra (Wi‑Fi)', 'QR Gra', codes?.localGameQR?.qrCode)}
        ${block('🌐 Gra (LTE)', 'QR Tunel', codes?.tunnelQR?.qrCode)}
      </div>
      ${codes && !codes.gameQR ? html`<p class="muted">Kod gry włączysz w Ustawieniach, w karcie „Kody QR na TV”.</p>` : nothing}
      ${nicks.length ? html`<p><b>👥 ${countedPlayers(currentGameState?.playersCount ?? nicks.length)}</b></p>` : nothing}
      ${nickChips(nicks)}
    </section>`;
}

function standings({ ranking, currentGameState: state }: Panel) {
  // An empty podium hides its box with an attribute, so the element and its id remain in the page.
  const winners = podiumOf(state ?? {});
  return html`
    <section class="standings">
      <h2>📊 Ranking (jak na TV)</h2>
      <ol id="admin-ranking-list" class="list ranking">${renderRanking(ranking)}</ol>
      <div id="admin-podium-box" ?hidden=${winners.length === 0}>
        <h2>🏆 Podium – kto na którym miejscu</h2>
        <ol class="list ranking">${renderPodium(winners)}</ol>
      </div>
    </section>`;
}

/** Sterowanie pytaniem jest wierszem tej listy, zaraz pod swoim pytaniem. */
function renderQuestionsList(state: GameState, commands: Commands, control: TemplateResult | undefined) {
  // The control goes right after the current question: with questions 0, 1, 2 listed and place 1,
  // the rows are 0, 1, 'control', 2. If the current place is not among the listed questions, the
  // control has no row to follow and is not drawn.
  const rows = listedQuestions(state).flatMap((index) =>
    control && index === placeIn(state) ? [index, 'control' as const] : [index],
  );
  // Each row is its own key, so the indexes must not repeat. The constant 'control' key lets
  // `repeat` move the existing element to another question instead of creating a new one.
  return html`
    <ol id="questions-list" class="list">
      ${repeat(
        rows,
        (row) => row,
        (row) =>
          row === 'control' ? html`<li class="control">${control}</li>` : questionRow(state, commands, row),
      )}
    </ol>`;
}

function questionRow(state: GameState, { chooseQuestion }: Commands, index: number) {
  const question = state.questions?.[index];
  // An index with no question behind it draws no row, which also lets the code below use
  // `question` without further checks.
  if (!question) return nothing;
  // Two markers are set separately: the `now` class follows `placeIn`, while `aria-current`
  // follows the active index and is written as the text true or false. A press passes the
  // zero-based index; only the label adds one.
  return html`
    <li data-index=${index}>
      <button
        type="button" class=${index === placeIn(state) ? 'now' : ''}
        aria-current=${index === state.activeQuestionIndex} @click=${() => chooseQuestion(index)}
      >
        <span class="badges">${renderTypeBadges(question)}</span>
        <span class="text"><b>${index + 1}.</b> ${question.question}</span>
      </button>
    </li>`;
}
