/*
 * Draws the section for the question now on the television. The type picks a function from KINDS,
 * which returns the body, the steps and, if it needs them, its own team buttons or closing row.
 * Around these go the shared parts: buzzers, title, undo banner and, after closing, the way to the
 * next question. Navigation goes through the gate, which decides whether the move may happen at
 * once.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { type LiveQuestion, titleOf } from '../../common/live-question.ts';
import { passButton, revertBanner, teamButtons } from './awards.ts';
import { buzzerStatus } from './buzzers.ts';
import { button, note, pair } from './controls.ts';
import type { Controls, KindPanel } from './kind-panel.ts';
import { afterQuestion, goldFor } from './next-step.ts';
import { photoGame } from './photo-kinds.ts';
import { estimation, letter, open, otherKind, tiles } from './plain-kinds.ts';
import { familiada, fastList } from './round-kinds.ts';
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
  // A fast list gets no shared header. Familiada gets one without the badge, as its award is the
  // pot gathered in the round, and for ships the points are per hit.
  if (type === 'FAST_LIST') return nothing;
  const worth = html`<span class="badge">${points} pkt${type === 'SHIPS' ? ' / trafienie' : ''}</span>`;
  return html`<h1>${sideList ? '' : `Pytanie ${idx + 1}: `}${titleOf(q)} ${type === 'FAMILIADA' ? nothing : worth}</h1>`;
}

function afterClosing({ remote, gate, live }: Controls) {
  const { idx, sideList } = live;
  const { state, send } = remote;
  const { teamLeaderboardVisible: shown } = state.server;
  // With 10 questions, idx 9 gives 10 < 10, so there is no next one: the next button is greyed out
  // and a second one offers the step that afterQuestion() found. A side list has no next question
  // at all.
  const hasNext = !sideList && idx + 1 < state.quiz.questions.length;
  const step = afterQuestion(remote, live);
  // Both buttons run the same step; they differ in label, look and whether they can be pressed.
  const goOn = (label: string, off = false) =>
    button(label, () => gate.requestPartyNavigate(step.press), {
      look: off ? '' : goldFor(remote, step.key),
      off,
      hint: off && sideList ? 'Lista boczna — użyj listy głównej żeby przejść dalej' : undefined,
    });
  return pair(
    button(shown ? '📺 Ukryj wyniki na TV' : '📊 Pokaż wyniki', () =>
      send(shown ? 'party_hide_team_results' : 'party_show_team_results'),
    ),
    goOn('Następne pytanie ⟶', !hasNext),
    // Karta zakończenia leży pod wszystkimi listami. Osobny wiersz przesunąłby drużyny spod palca.
    hasNext ? nothing : goOn(step.label),
  );
}

const CLOSED =
  '✅ Pytanie zamknięte. Przejdź do kolejnego po kliknięciu „Następne". Możesz też pokazać widowni bieżącą tablicę punktów (jak w Rarididu Quiz — drużyny + muzyka).';

/** Drużyny stoją zawsze w tym samym miejscu pulpitu, także po zamknięciu, dopóki da się coś cofnąć. */
export function renderCurrentQuestion(controls: Controls): TemplateResult {
  const { remote, live } = controls;
  // A type without an entry falls back to otherKind, so an unfamiliar question still gets a panel.
  const kind = (KINDS[live.type] ?? otherKind)(controls);
  // After closing, the team buttons stay only while the server still holds an award that can be
  // reverted.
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
