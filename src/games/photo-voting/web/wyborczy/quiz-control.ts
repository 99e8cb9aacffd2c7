/*
 * Plugs the photo vote into the quiz host's panel as a question kind. `updateWybPanel` draws the
 * panel and `wybCommands` gives the main buttons; both switch on `hasResults`, showing voting
 * controls before the results and reveal steps after. `start` listens to the server's messages and
 * folds them into the game's `wyborczyState`, which the other functions read. `finishedPhoto` is
 * kept beside that state, at module level.
 */
import '../quiz-control.css';
import { html, nothing } from 'lit';
import type { Command, QuestionKind, QuestionView } from '../../../../host/web/admin/question-kinds.ts';
import {
  afterVote,
  hasResults,
  medal,
  photoNumber,
  revealKey,
  takesRatings,
  votesOfVoters,
  type WyborczyState,
} from '../../common/wyborczy.ts';
import { picture } from '../picture.ts';

/** Zdjęcie, o którym serwer powiedział, że ma komplet głosów albo koniec czasu. */
let finishedPhoto: number | undefined;

/**
 * Builds the reveal buttons for both `results` and `nextResultStep`, so the two agree on what has
 * been revealed. `top` runs towards place 1 and `all` starts from the last place; `podium` and
 * `tie` are empty lists when they don't apply, which lets callers spread them freely.
 */
function buildWybPodiumSteps(
  { commands: { send } }: QuestionView,
  { ranking, tiedIndices = [], revealed = [] }: WyborczyState,
) {
  function revealWybPlace(place: number, confetti: boolean, label: string): Command {
    const key = revealKey(place, confetti);
    const press = () => send('wyborczy_podium_reveal', { place, confetti });
    return { key, label, press, off: revealed.includes(key) };
  }
  const worstFirst = [...ranking].reverse();
  return {
    top: worstFirst
      .slice(-3)
      .map(({ place }) => revealWybPlace(place, true, `${medal(place)} Pokaż miejsce ${place}`)),
    all: worstFirst.map(({ place, label, url }) =>
      revealWybPlace(place, false, `📋 Pokaż miejsce ${place} (${label || url})`),
    ),
    podium: revealed.includes(revealKey(1, true))
      ? [
          {
            key: 'podium',
            label: '🏅 Pokaż pełne podium (słupki)',
            press: () => send('wyborczy_podium_full'),
          },
        ]
      : [],
    tie: tiedIndices.length
      ? [{ key: 'tie', label: '⚡ Rozpocznij dogrywkę', press: () => send('wyborczy_dogrywka_start') }]
      : [],
  };
}

const button = ({ label, press, off }: Command) =>
  html`<button class="button" ?disabled=${off} @click=${press}>${label}</button>`;

/**
 * Tied photos arrive as positions in `photos`, counted from zero, so index 4 without a label reads
 * "Zdjęcie 5".
 */
function results(view: QuestionView, state: WyborczyState) {
  const { top, all, podium, tie } = buildWybPodiumSteps(view, state);
  const tied = state.tiedIndices?.map((index) => state.photos[index]?.label || `Zdjęcie ${index + 1}`);
  return html`
    ${tie.length ? html`<b class="wait">⚡ Wykryto remis w TOP 3 – Dogrywka</b><p>Remis: ${tied?.join(', ')}</p>${tie.map(button)}` : nothing}
    <div class="tools">${[...top, ...podium].map(button)}</div>
    ${all.length ? html`<div class="places">${all.map(button)}</div>` : html`<p class="muted">Nikt nie ocenił żadnego zdjęcia.</p>`}`;
}

function status(state: WyborczyState) {
  const { photo, phase, photoTimeLeft } = state;
  const noPhoto = phase === 'idle' ? 'Kliknij "Następne zdjęcie" aby zacząć' : '—';
  return html`
    <p class="line">
      <b>Zdjęcie ${photoNumber(state)}</b>
      ${phase === 'dogrywka' ? html`<b class="wait">Dogrywka aktywna</b>` : nothing}
      ${takesRatings(phase) ? html`<span>Głosy: ${votesOfVoters(state)}</span>` : nothing}
      ${photoTimeLeft ? html`<b class="wait">⏱ ${photoTimeLeft}s</b>` : nothing}
    </p>
    <figure>${photo ? picture(photo.url) : nothing}<figcaption>${photo ? photo.label || '(brak opisu)' : noPhoto}</figcaption></figure>`;
}

function updateWybPanel(view: QuestionView) {
  const state = view.state.wyborczyState;
  if (!state) return nothing;
  return html`
    <div class="photo-control">
      <h2>👑 Głosowanie Wybiorcze</h2>
      ${hasResults(state.phase) ? results(view, state) : status(state)}
    </div>`;
}

/** Złote pole prowadzi przez wyniki: dogrywka, miejsca od trzeciego, słupki, następne pytanie. */
function nextResultStep(view: QuestionView, state: WyborczyState): Command {
  // The tie-break is offered first, but only while nothing has been revealed. With three untied
  // photos the button goes through places 3, 2 and 1, then the full podium. Revealed places drop
  // out through `off`, so pressing a button in the panel below moves this one on too.
  const { top, podium, tie } = buildWybPodiumSteps(view, state);
  const steps = [...(state.revealed?.length ? [] : tie), ...top.filter(({ off }) => !off), ...podium];
  const onward = { key: 'onward', label: 'Następne pytanie ▶', press: view.commands.nextQuestion };
  // Outside the `podium` phase, or when no step is left (as with an empty ranking), the button
  // goes to the next question.
  return (state.phase === 'podium' && steps[0]) || onward;
}

function wybCommands(view: QuestionView): Command[] {
  const state = view.state.wyborczyState;
  if (!state) return [];
  if (hasResults(state.phase)) return [nextResultStep(view, state)];
  const { send } = view.commands;
  const { phase, currentIndex, currentVotes = 0, voterCount = 0 } = state;
  // Either signal is enough: the server's message about this photo, or the counts, such as 5 votes
  // from 5 voters. Without the check for more than 0 voters, 0 of 0 would count as finished.
  const finished = finishedPhoto === currentIndex || (voterCount > 0 && currentVotes >= voterCount);
  const next =
    phase === 'dogrywka'
      ? { label: '▶ Następne zdjęcie dogrywki', press: () => send('wyborczy_dogrywka_next') }
      : {
          label: finished ? '✅ Następne ▶' : '▶ Następne zdjęcie',
          press: () => send('wyborczy_admin_next'),
        };
  const previous = { key: 'previous', label: '◀ Poprzednie', press: () => send('wyborczy_admin_prev') };
  // Każde zdjęcie to nowe znaczenie: drugie stuknięcie zabrałoby je sali, zanim je oceni.
  return [{ key: `${phase} ${currentIndex}`, ...next }, ...(currentIndex > 0 ? [previous] : [])];
}

export const wyborczyKind: Partial<QuestionKind> = {
  answers: updateWybPanel,
  commands: wybCommands,
  // The quiz's own `next` is hidden while idle or voting, when `wybCommands` offers the step to
  // the next photo. In other phases it stays available.
  hides({ state }) {
    const phase = state.wyborczyState?.phase;
    return phase === 'idle' || phase === 'voting' ? ['stats', 'answer', 'next'] : ['stats', 'answer'];
  },
  start(connection, game) {
    // Does nothing while the game has no `wyborczyState`, so a message that comes outside such a
    // question can't create a half-filled one.
    const amend = (next: (state: WyborczyState) => WyborczyState) => {
      const { wyborczyState } = game.state();
      if (wyborczyState) game.amend({ wyborczyState: next(wyborczyState) });
    };
    // Only `revealed` is taken from this message; the other fields keep the values the game
    // already has.
    connection.on('wyborczy_state', ({ revealed }) => {
      finishedPhoto = undefined;
      amend((state) => ({ ...state, revealed }));
    });
    connection.on('wyborczy_timer', ({ timeLeft }) =>
      amend((state) => ({ ...state, photoTimeLeft: timeLeft })),
    );
    connection.on('wyborczy_vote_update', (update) => amend((state) => afterVote(state, update)));
    // `finishedPhoto` is not part of the game state, so the amend carries no fields. It has to
    // come second, so that whatever it sets off already sees the new value.
    connection.on('wyborczy_all_voted', () => {
      finishedPhoto = game.state().wyborczyState?.currentIndex;
      game.amend({});
    });
    connection.on('wyborczy_bg_music', () => {
      finishedPhoto = undefined;
    });
  },
};
