import { html, nothing, type TemplateResult } from 'lit';
import { type LiveQuestion, titleOf } from '../../common/live-question.ts';
import type { PartySideList } from '../../common/side-lists.ts';
import { passButton, revertBanner, teamButtons } from './awards.ts';
import { buzzerStatus } from './buzzers.ts';
import { button, note, pair } from './controls.ts';
import type { Controls, KindPanel } from './kind-panel.ts';
import { photoGame } from './photo-kinds.ts';
import { estimation, letter, open, otherKind, tiles } from './plain-kinds.ts';
import { familiada, fastList } from './round-kinds.ts';
import { newGame, showFinal } from './setup.ts';
import { ships } from './ships-kind.ts';

const KINDS: Readonly<Record<string, (controls: Controls) => KindPanel>> = {
  QUIZ: tiles,
  MUSIC: tiles,
  HOT_OR_NOT: tiles,
  OPEN: open,
  ESTIMATION: estimation,
  LETTER: letter,
  FAST_LIST: fastList,
  FAMILIADA: familiada,
  SHIPS: ships,
  HNC: photoGame,
  WYBORCZY: photoGame,
};

function header({ q, type, idx, points, sideList }: LiveQuestion) {
  if (type === 'FAST_LIST') return nothing;
  const worth = html`<span class="badge">${points} pkt${type === 'SHIPS' ? ' / trafienie' : ''}</span>`;
  return html`<h1>${sideList ? '' : `Pytanie ${idx + 1}: `}${titleOf(q)} ${type === 'FAMILIADA' ? nothing : worth}</h1>`;
}

function afterClosing({ remote, gate, live: { idx, sideList } }: Controls) {
  const { state, send } = remote;
  const { questions } = state.quiz;
  const wasLast = sideList === undefined && idx + 1 >= questions.length;
  const { teamLeaderboardVisible: shown, finalScreenVisible, askedIndices } = state.server;
  const gold = (label: string, press: () => void) => button(label, press, { look: 'main' });
  const goOn = (label: string, run: () => void) => gold(label, () => gate.requestPartyNavigate(run));

  function ending() {
    if (finalScreenVisible) return gold('↺ Od nowa', () => newGame(remote));
    return gold('🏁 Wyniki końcowe', () => showFinal(remote));
  }

  /** Pytanie z boku jest przerywnikiem głównej listy, a bez niej całą grą. */
  function afterSideQuestion(list: PartySideList) {
    const unasked = questions.findIndex((_, place) => !askedIndices.includes(place));
    if (finalScreenVisible) return ending();
    if (unasked >= 0) return goOn(`▶ Pytanie ${unasked + 1}`, () => send('party_run_question', unasked));
    if (questions.length > 0 || !list.questions[idx + 1]) return ending();
    return goOn('▶ Następne z listy', () =>
      send('party_run_side_question', { listId: list.id, index: idx + 1 }),
    );
  }

  return pair(
    button(shown ? '📺 Ukryj wyniki na TV' : '📊 Pokaż wyniki', () =>
      send(shown ? 'party_hide_team_results' : 'party_show_team_results'),
    ),
    button('Następne pytanie ⟶', () => gate.requestPartyNavigate(() => send('party_run_question', idx + 1)), {
      look: wasLast || sideList ? '' : 'main',
      off: sideList !== undefined || wasLast,
      hint: sideList && 'Lista boczna — użyj listy głównej żeby przejść dalej',
    }),
    // Karta zakończenia leży pod wszystkimi listami. Osobny wiersz przesunąłby drużyny spod palca.
    sideList ? afterSideQuestion(sideList) : wasLast ? ending() : nothing,
  );
}

const CLOSED =
  '✅ Pytanie zamknięte. Przejdź do kolejnego po kliknięciu „Następne". Możesz też pokazać widowni bieżącą tablicę punktów (jak w Rarididu Quiz — drużyny + muzyka).';

/** Drużyny stoją zawsze w tym samym miejscu pulpitu, także po zamknięciu, dopóki da się coś cofnąć. */
export function renderCurrentQuestion(controls: Controls): TemplateResult {
  const { remote, live } = controls;
  const kind = (KINDS[live.type] ?? otherKind)(controls);
  const canAward = !live.awarded || remote.state.server.revertAward !== null;
  return html`
    <section class="live" aria-label="Pytanie na TV">
      ${buzzerStatus(remote)}${header(live)}${kind.body}
      ${revertBanner(remote)}
      ${live.awarded ? note(CLOSED) : nothing}
      <div class="deck">
        ${kind.steps}
        ${kind.teams ?? (canAward ? teamButtons(remote, live) : nothing)}
        ${live.awarded ? afterClosing(controls) : (kind.closing ?? pair(passButton(remote)))}
      </div>
    </section>`;
}
