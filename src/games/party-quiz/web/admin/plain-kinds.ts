/*
 * Builds the controls for question kinds that need no round of their own: answer tiles, open
 * questions, letters, number estimates and a fallback for other types. Each builder takes
 * `Controls` and returns a `KindPanel`, leaving out the parts it does not change. Choices and
 * submitted numbers go to the server and are drawn from its state, while a number still being
 * typed lives in `state.estimate`. `answerText` reduces an answer to plain text and is used by the
 * question preview as well.
 */
import { html, nothing } from 'lit';
import { withComma } from '../../../../core/common/polish.ts';
import { listOf, readRecord } from '../../../../core/common/read.ts';
import { fieldValue } from '../../../../ui/web/dom.ts';
import { unlessInHand } from '../../../../ui/web/field-in-hand.ts';
import { settles } from '../../../../ui/web/settles.ts';
import { correctAnswers } from '../../../quiz/common/correct-answers.ts';
import { proximity, undoableAward } from '../../common/live-question.ts';
import type { PartyQuestion } from '../../common/party-file.ts';
import { button, hintRow, note, pair } from './controls.ts';
import type { Controls, KindPanel } from './kind-panel.ts';
import { goldFor } from './next-step.ts';
import type { Remote } from './remote.ts';

/**
 * For a record, `label` is used only when `text` is null or undefined; an empty `text` stays
 * empty. A missing answer becomes an empty string, not the word "undefined".
 */
export function answerText(answer: unknown): string {
  const record = readRecord(answer);
  return String((record ? (record.text ?? record.label) : answer) ?? '');
}

const showCorrect = ({ send }: Remote) =>
  button('✅ Pokaż prawidłową odpowiedź', () => send('admin_show_correct'));

export function tiles({ remote, live: { q, type, awarded } }: Controls): KindPanel {
  const { state, send } = remote;
  function tile(answer: unknown, index: number) {
    // Letters follow the position in the original answers: index 0 is A and index 2 is C. A blank
    // answer is skipped without shifting the later ones, so the index sent to the server still
    // fits.
    const letter = String.fromCharCode(65 + index);
    const text = answerText(answer).trim() || (type === 'HOT_OR_NOT' ? `Opcja ${letter}` : '');
    if (!text) return nothing;
    const chosen = index === state.server.selectedAnswerIndex;
    // Clicking the chosen tile again sends `null`, which withdraws the choice; any other tile
    // sends its own index. Once the question is awarded, the tiles are disabled.
    return html`
      <button type="button" class="button tile ${correctAnswers(q).includes(index) ? 'correct' : ''}" data-answer=${letter}
        title="Kliknij — pokaż na TV że gracz wybrał tę odpowiedź" aria-pressed=${chosen} ${settles(chosen, chosen)} ?disabled=${awarded} @click=${() => send('party_quiz_select_answer', { index: chosen ? null : index })}>
        <b>${letter}</b><span>${text}${chosen ? ' · GRACZ' : ''}</span>
      </button>`;
  }
  const repeat = button('🔁 Powtórz / zatrzymaj dźwięk', () => send('admin_repeat_music'), {
    hint: 'Drugie kliknięcie zatrzymuje odtwarzanie na ekranie TV',
  });
  // The repeat button needs both the MUSIC type and an audio entry, so other kinds get just the
  // reveal button.
  return {
    body: html`<div class="tiles">${listOf(q.answers).map(tile)}</div>`,
    steps: pair(showCorrect(remote), type === 'MUSIC' && q.audio ? repeat : nothing),
  };
}

export const otherKind = ({ live }: Controls): KindPanel => ({
  body: hintRow('?', html`<i>Typ „${live.type}"</i>`),
});

export const open = (): KindPanel => ({
  body: hintRow(
    '💬',
    html`<i>Puste na TV. Punkty możesz dać obu drużynom. „Bez punktów” zamyka pytanie.</i>`,
  ),
});

/**
 * The reminder about points per click disappears once the question is closed or an award can be
 * undone.
 */
export const letter = ({ remote, live: { points, awarded } }: Controls): KindPanel => ({
  body: html`
    <p class="drawn"><span class="muted">Aktualna litera</span> <b>${remote.state.server.currentLetter ?? '—'}</b></p>
    ${hintRow(
      '🔤',
      html`<i>Gracze <b>podają</b> ustnie słowo na aktualnie wyświetloną literę. Admin losuje kolejne litery,
        przyznaje 10 pkt za każdą trafioną odpowiedź. Pytanie może trwać dowolnie długo.</i>`,
      'correct',
    )}
    ${awarded || undoableAward(remote.state.server) ? nothing : note(html`🔤 Każde kliknięcie „Przyznaj" = <b>+${points} pkt</b>. Losuj kolejne litery dopóki trzeba.`)}`,
  steps: pair(
    button('🎲 Następna litera', () => remote.send('party_next_letter'), {
      look: goldFor(remote, 'letter'),
      step: true,
    }),
  ),
});

/**
 * The loose comparison catches both null and undefined, while 0 is still printed as a number.
 */
const figure = (value: number | null | undefined) => (value == null ? '—' : withComma(value));

function renderProximity(question: PartyQuestion, value: number | undefined) {
  const correct = html`Poprawna: <b>${figure(question.correctValue)}</b>`;
  // Without a typed number or a correct value there is nothing to compare, so only the correct
  // value, or a dash, is shown.
  if (value === undefined || question.correctValue == null) return correct;
  const { apart, percent } = proximity(question, value);
  return html`Podano: <b>${withComma(value)}</b> · ${correct} · Różnica: ${apart}${percent === undefined ? '' : ` · Bliskość: ${percent}%`}`;
}

export function estimation({ remote, live: { q } }: Controls): KindPanel {
  const { state, send, set } = remote;
  // The host's draft comes before the server's answer. A field cleared by hand holds an empty
  // string, which `??` keeps, so the old server value does not jump back in.
  const text = () => state.estimate ?? String(state.server.estimationAnswer?.value ?? '');
  // `Number('')` is 0, so blank text is ruled out first; otherwise an empty field would count as
  // an answer of zero. "12.5" gives 12.5, and text that is no finite number gives `undefined`.
  const typed = () => (text().trim() !== '' && Number.isFinite(Number(text())) ? Number(text()) : undefined);
  // The button complains about a missing number, but Enter stays silent. When the question has no
  // correct value, nothing is sent and no alert appears either way.
  function submit(complain: boolean) {
    const value = typed();
    if (q.correctValue == null) return;
    if (value !== undefined) send('party_estimation_submit', { value });
    else if (complain) alert('Wpisz prawidłową liczbę.');
  }
  return {
    body: html`
      <label class="field">Odpowiedź gracza:
        <input type="number" step="any" placeholder="wpisz wartość podaną przez gracza" .value=${unlessInHand(text())}
          @input=${(event: Event) => set({ estimate: fieldValue(event) })}
          @keydown=${({ key }: KeyboardEvent) => key === 'Enter' && submit(false)}>
      </label>
      ${button('✅ Zatwierdź', () => submit(true))}
      <p class="small" role="status">${renderProximity(q, typed())}</p>
      ${hintRow('✓', `Poprawna wartość: ${figure(q.correctValue)}`, 'correct')}
      ${hintRow('—', `Zakres: ${figure(q.min)} – ${figure(q.max)}`)}`,
    steps: pair(showCorrect(remote)),
  };
}
