/*
 * Runs the host's tournament panel. The server owns the tournament: buttons send commands, and the
 * state that comes back goes through sync, which stores it and redraws the whole panel. Commands
 * that move the tournament on go through press, which asks for confirmation where something could
 * be lost and saves drawn fleets first. The current phase decides which deck buttons are active,
 * how they are labelled and which one is highlighted.
 */
import { html, nothing, render } from 'lit';
import { live } from 'lit/directives/live.js';
import { commandDeck, type DeckCommand } from '../../../../ui/web/command-deck.ts';
import type { Connection } from '../../../../ui/web/connection.ts';
import { byId } from '../../../../ui/web/dom.ts';
import { toast } from '../../../../ui/web/toast.ts';
import '../../common/events.ts';
import {
  gamesInfo,
  type PickBox,
  type PickMark,
  pickBox,
  statusLine,
} from '../../common/tournament/panel-texts.ts';
import {
  isFinished,
  isRoundOn,
  type Phase,
  type RetroTournamentPayload,
  takesGo,
  tourRoundAt,
} from '../../common/tournament/record.ts';
import './turniej.css';
import { createShipsBox } from './turniej-ships.ts';

const HELP =
  'Dwa pady: lewy niebieski, prawy czerwony. Każda gra jest warta tyle samo — 100 pkt turnieju do podziału: wygrany rundy bierze od 60 (minimalna przewaga) do 100 (rywal bez punktu), remis 50:50. Rundy mają limit czasu (ok. 1–3 min), a gdy jeden gracz odpadnie, drugi ma jeszcze kilkanaście sekund. Wszystkie gry to pojedynki na żywo — w Rakietach, Asteroidach, Cegłach i Najeźdźcach obie drużyny grają naraz. W Kółku, Statkach i Skoczni losujemy, kto zaczyna. Odznacz gry, których nie chcesz (np. Statki).';
const SIGNS: Record<PickMark, string> = { current: '▶ ', queued: '★ ', played: '✓ ', fresh: '' };
/** Złoto na etapach, na których nie czeka ono na następną rundę. */
const LIKELY: Partial<Record<Phase, string>> = {
  idle: 'rt-start',
  preview: 'rt-go',
  howto: 'rt-go',
  final: 'rt-start',
  invite: 'rt-start',
};

/**
 * roundIndex counts from zero: with 5 rounds, index 4 gives 5 >= 5, the last one.
 */
const isLastRound = ({ roundIndex, rounds }: RetroTournamentPayload) => roundIndex + 1 >= rounds;

const scoreBoard = ({ scores: { blue, red } }: RetroTournamentPayload) => html`
  <p id="rt-score">
    <span class="blue">Niebiescy <b class="figure">${blue}</b></span>
    <span class="red"><b class="figure">${red}</b> Czerwoni</span>
  </p>`;

/**
 * Supplies both the button label and the question go asks, so the two stay in step. A phase
 * without a question starts the round at once.
 */
function roundCommand(phase: Phase): { label: string; question?: string } {
  if (phase === 'round_score') {
    return { label: 'Powtórz tę rundę', question: 'Powtórzyć tę rundę? Punkty z niej zostaną odjęte.' };
  }
  if (isRoundOn(phase)) {
    return { label: 'Zacznij rundę od nowa', question: 'Runda trwa. Zacząć ją jeszcze raz od odliczania?' };
  }
  return { label: 'Start rundy' };
}

export function setupRetroTurniej(root: HTMLElement, connection: Connection): void {
  let state: RetroTournamentPayload | undefined;
  const redraw = () => render(view(), root);
  // Wraps the connection's send so that each failed command shows a toast, and passes the result
  // on for callers that must undo something.
  const send: Connection['send'] = (event, ...payload) => {
    const sent = connection.send(event, ...payload);
    if (!sent) toast('Brak połączenia z serwerem.');
    return sent;
  };
  const ships = createShipsBox(connection, redraw);
  // Before the first server message the panel behaves as if idle.
  const phase = () => state?.phase ?? 'idle';

  function press(question: string | undefined, act: () => void) {
    // Declining stops everything, including the saving of fleets.
    if (question && !confirm(question)) return;
    ships.saveDrawn();
    act();
  }

  function start() {
    // Set only for a tournament in progress. Index 2 with scores 150 and 50 reads as round 3,
    // 150:50.
    const lost =
      state?.active && !isFinished(state.phase)
        ? `Turniej trwa (runda ${state.roundIndex + 1}, wynik ${state.scores.blue}:${state.scores.red}).\n\nZacząć NOWY turniej od początku? Obecny wynik przepadnie.`
        : undefined;
    // In the final phase the warning is about results vanishing from the TV; with neither case the
    // start needs no confirmation.
    const question = phase() === 'final' ? 'Zacząć nowy turniej? Wyniki znikną z telewizora.' : lost;
    press(question, () => {
      // The screen must show the arcade first; if that message fails, no start is sent.
      if (send('screen_switch', { mode: 'retro' }))
        send('retro_tournament_start', { autoplay: state?.autoplayNext === true });
    });
  }

  const go = () => press(roundCommand(phase()).question, () => send('retro_tournament_go'));
  const next = () => press(undefined, () => send('retro_tournament_next'));
  const finish = () =>
    press('Zakończyć turniej i pokazać wyniki końcowe?', () => send('retro_tournament_finish'));

  function pick(id: string, title: string) {
    // A game already played needs a confirmation, a fresh one goes straight through.
    const repeated = state?.played.includes(id);
    const question = repeated ? `„${title}” już była w tym turnieju. Zagrać ją jeszcze raz?` : undefined;
    press(question, () => send('retro_tournament_pick', { id }));
  }

  function again() {
    const autoplay = state?.autoplayNext === true;
    if (isFinished(phase())) send('retro_tournament_again', { autoplay });
    else if (confirm('Na pewno chcesz przerwać turniej i zacząć od nowa?')) {
      // The interrupt flag goes out only when the host has agreed to break off an unfinished
      // tournament.
      send('retro_tournament_again', { autoplay, interrupt: true });
    }
  }

  /** Bez połączenia pole wraca do tego, co wie serwer. */
  function chooseGame({ target }: Event) {
    const { value: id, checked: on } = target as HTMLInputElement;
    // state still holds the list from before the click, so length 1 while unchecking means the
    // last game is being removed.
    const isLast = !on && state?.games.length === 1;
    // The browser has already flipped the box. Redrawing puts it back, because live compares with
    // the actual checkbox and not with the value rendered last.
    if (isLast || !send('retro_tournament_games', { id, on })) redraw();
    if (isLast) alert('Turniej musi mieć co najmniej jedną grę.');
  }

  function setAutoplay({ target }: Event) {
    if (!send('retro_tournament_autoplay', { on: (target as HTMLInputElement).checked })) redraw();
  }

  const gamesView = (shown: RetroTournamentPayload) => html`
    <div id="rt-games" @change=${chooseGame}>
      ${shown.allGames.map(
        ({ id, title }) =>
          html`<label><input type="checkbox" value=${id} .checked=${live(shown.games.includes(id))}>${title}</label>`,
      )}
    </div>
    <p id="rt-games-info" class="muted small">${gamesInfo(shown)}</p>`;

  const pickButton = ({ id, title, mark }: PickBox['games'][number]) => html`
    <button type="button" class="button ${mark}" ?disabled=${mark === 'current'} @click=${() => pick(id, title)}>
      ${SIGNS[mark]}${title}
    </button>`;

  const pickView = (box: PickBox | undefined) =>
    box
      ? html`
        <div id="rt-pick" class="rg-box">
          <b id="rt-pick-h">${box.heading}</b>
          <p id="rt-pick-sub" class="muted small">${box.hint}</p>
          <div id="rt-pick-list">${box.games.map(pickButton)}</div>
          <button id="rt-finish" type="button" class="button" ?hidden=${!box.afterRound || (state && isLastRound(state))} @click=${finish}>
            🏁 Zakończ turniej — pokaż wyniki
          </button>
        </div>`
      : nothing;

  /** Złote pole stoi także wtedy, gdy turniej idzie sam: inaczej pod kciuk wszedłby inny przycisk. */
  function nextStep(): DeckCommand {
    const step = { key: 'rt-next', press: next };
    // Outside the round score the button stays in place but is switched off.
    if (state?.phase !== 'round_score') return { ...step, label: 'Runda trwa', off: true };
    // After the round with index 1, round is 2 and the label says "Runda 3" with the title of the
    // game at index 2.
    const round = state.roundIndex + 1;
    const label = isLastRound(state)
      ? '🏁 Zakończ turniej'
      : `▶ Runda ${round + 1}: ${tourRoundAt(state, round).title}`;
    return { ...step, label };
  }

  // A phase listed in LIKELY highlights one of the two fixed commands and drops the next step; in
  // the other phases the next step is added and highlighted.
  const deckView = () =>
    commandDeck(
      LIKELY[phase()] ?? 'rt-next',
      [
        { key: 'rt-start', label: 'Start turnieju', press: start },
        {
          key: 'rt-go',
          label: roundCommand(phase()).label,
          press: go,
          off: !takesGo(phase()),
        },
      ],
      LIKELY[phase()] ? [] : [nextStep()],
    );

  const view = (): unknown => html`
    ${state?.active ? scoreBoard(state) : nothing}
    <p id="rt-status" role="status">${statusLine(state)}</p>
    ${pickView(state && pickBox(state))}
    <div class="rg-box"><b>Gry w turnieju</b>${state ? gamesView(state) : nothing}</div>
    <label><input id="rt-autoplay" type="checkbox" .checked=${live(state?.autoplayNext === true)} @change=${setAutoplay}>Autoplay (bez prowadzącego)</label>
    <details id="rt-help" class="fold"><summary>Zasady</summary><p class="muted small">${HELP}</p></details>
    <button id="rt-again" type="button" class="button" ?disabled=${!state?.active} @click=${again}>Kolejny turniej</button>
    ${state ? ships.view(state) : nothing}
    ${deckView()}`;

  function sync(next: RetroTournamentPayload | undefined) {
    // Compared before state is replaced, so it is true only on the change from inactive to active.
    const begins = next?.active && !state?.active;
    // A screen message without tournament data keeps the last known state.
    state = next ?? state;
    redraw();
    // Opens the part once, at the start of a tournament, so later updates do not unfold it again
    // after the host has closed it.
    if (begins) byId<HTMLDetailsElement>('setup-retro-turniej').open = true;
  }
  connection.on('retro_tournament', sync);
  connection.on('screen_state', ({ retroTournament }) => sync(retroTournament));
  // O turnieju przerwanym innym widokiem albo pojedynczą grą mówi tylko to zdarzenie.
  connection.on('screen_switch', ({ retroTournament }) => sync(retroTournament));
  // Draws the panel before any server data. It has to come after view is assigned, since redraw
  // calls it.
  redraw();
}
