/*
 * Builds the solo game screen for a tablet, in two variants from one template. With `moves` it is
 * the contestant's screen, with open tiles and a walk-away button; without them it is a
 * spectator's view with its own wording. Each phase either has a prompt or falls through to an
 * outcome with the prize.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { askHere } from '../../../../ui/web/tablet/ask-here.ts';
import { showMoney } from '../../common/money.ts';
import { answersAreOpen, isAsking, isOver, isRevealed, type SoloPhase } from '../../common/solo.ts';
import type { MilionerzyPublicState as Solo, SoloAnswer } from '../../common/solo-view.ts';
import type { Moves } from './multi-tablet.ts';
import {
  answerTile,
  headLine,
  type Message,
  messageBox,
  money,
  questionBox,
  say,
  walkLabel,
} from './parts.ts';

/**
 * A phase with no entry here is treated as a moment for an outcome, so a new phase without a
 * prompt would show a result and a sum.
 */
const PROMPTS: Partial<Record<SoloPhase, Message>> = {
  intro: say('Witaj w grze! 🎉', 'Patrz na ekran — za chwilę pierwsze pytanie.'),
  question: say('Przeczytaj pytanie — odpowiedzi za chwilę…'),
  answering: say('Wybierz odpowiedź.'),
  confirm: say('Czy to Twoja ostateczna odpowiedź? Prowadzący zaraz zapyta…'),
};

/** Bez `moves` telefon tylko patrzy, jak gra ktoś inny. */
export function renderSolo(
  solo: Solo,
  moves?: Omit<Moves, 'lifeline'> & { leaving: boolean },
): TemplateResult {
  const { phase, currencyLabel } = solo;
  // In the intro the question is held back even if the state already carries one.
  const question = phase === 'intro' ? null : solo.question;
  const tile = ({ index, text, hidden }: SoloAnswer) => {
    const selected = index === solo.selectedAnswer;
    // Only the chosen tile can be `locked` or `wrong`, while `correct` goes by `correctIndex`, so
    // a missed question marks two tiles.
    const marks = {
      blank: phase === 'question',
      gone: hidden,
      selected,
      locked: selected && isRevealed(phase),
      wrong: selected && solo.lastResult === 'wrong',
      correct: index === solo.correctIndex,
    };
    // For a spectator the tiles are never open, whatever the phase.
    return answerTile(index, text, marks, moves !== undefined && answersAreOpen(phase), (picked) =>
      moves?.pick(picked),
    );
  };
  // A spectator gets the cheering line only in phases that have a prompt; in the others it stays
  // undefined and the outcome shows.
  const prompt = moves ? PROMPTS[phase] : PROMPTS[phase] && say('Patrz na ekran i kibicuj!');
  const outcome = moves ? outcomeOf(solo) : seenOutcome(solo);
  // Levels count from 1 and the ladder from 0, so level 5 reads `ladder[4]`. The header counts by
  // `qNo` instead, so the two must not be swapped.
  const stake = money(
    moves ? 'Grasz o' : 'Pytanie za',
    showMoney(solo.ladder[solo.currentLevel - 1], currencyLabel),
  );
  return html`
    <main class="screen">
      ${headLine(solo.playerName || 'Zawodnik', `Pytanie ${solo.qNo} / 12`)}
      <p class="stake">${isOver(phase) ? nothing : stake}</p>
      ${question ? questionBox(question.question) : nothing}
      ${messageBox(prompt ?? { ...outcome, amount: showMoney(solo.prize, currencyLabel) })}
      ${question ? html`<div class="tiles">${question.answers.map(tile)}</div>` : nothing}
      <button type="button" class="button quiet walk" ?hidden=${!moves || !isAsking(phase)} ?disabled=${moves?.leaving}
        @click=${askHere('Na pewno rezygnujesz i bierzesz wygraną?', () => moves?.walk())}>${walkLabel(moves?.leaving === true)}</button>
    </main>`;
}

/**
 * A spectator's version, without the details of what happens to the sum after a miss.
 */
function seenOutcome({ phase, lastResult }: Solo): Message {
  if (phase === 'victory') return { lines: ['MILION! 🏆'], look: 'success' };
  if (lastResult === 'correct') return { lines: ['Dobra odpowiedź! 🎉'], look: 'success' };
  if (lastResult === 'wrong') return { lines: ['Zła odpowiedź.'], look: 'failure' };
  return { lines: ['Koniec gry. Wygrana:'], look: 'information' };
}

/**
 * The order decides: `victory` and `walkaway` come before `lastResult`, so that an earlier result
 * cannot hide how the game ended. `finished` comes before `gameover` to keep its success look.
 */
function outcomeOf({ phase, lastResult, wrongMode }: Solo): Message {
  if (phase === 'victory') return { lines: ['MILION! 🏆'], look: 'success' };
  if (phase === 'walkaway') return { lines: ['Rezygnacja z wygraną:'], look: 'information' };
  if (lastResult === 'correct') return { lines: ['Dobrze! 🎉'], look: 'success' };
  if (lastResult === 'finished')
    return { lines: ['Koniec gry — 12 pytań za Tobą! 🎉', 'Wygrywasz:'], look: 'success' };
  if (phase === 'gameover') return { lines: ['Niestety…', 'Wygrywasz:'], look: 'failure' };
  // What remains is a miss that does not end the game. `safe` means a drop to the guaranteed sum;
  // any other mode leaves the sum as it was.
  const line =
    wrongMode === 'safe'
      ? 'Źle — spadasz do kwoty gwarantowanej, ale grasz dalej!'
      : 'Źle — ale grasz dalej, kwota zostaje!';
  return { lines: [line], look: 'failure' };
}
