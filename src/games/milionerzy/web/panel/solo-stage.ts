/*
 * Renders the host's view of a solo game: the current question with its answers, the row of
 * commands that drives the phases, and the resign tool. Everything is derived from the public
 * state passed in, so nothing is remembered here between renders. A press sends a command through
 * the panel, and the view changes once a new state is rendered. While the game runs, the deck
 * offers the next step for the current phase; once it is over, the deck switches to lobby, start
 * and new game.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { askFirst } from '../../../../ui/web/ask-first.ts';
import { commandDeck } from '../../../../ui/web/command-deck.ts';
import { TOP_LEVEL } from '../../common/ladder.ts';
import { type Lifeline, MILIONERZY_LIFELINE_TYPES } from '../../common/lifelines.ts';
import { formatMoney } from '../../common/money.ts';
import { letterOf } from '../../common/set.ts';
import { answersAreOpen, goesOn, isAsking, isOver } from '../../common/solo.ts';
import type { MilionerzyPublicState as Solo, SoloAnswer } from '../../common/solo-view.ts';
import { button, command, fold, hint, type Panel } from './panel.ts';
import { lobbyCommand, newGameCommand, startCommand } from './setup.ts';

const SHOW_QUESTION = 'Pokaż pytanie';
export const STARTED = `Gra wystartowała — naciśnij „${SHOW_QUESTION}”.`;

const LIFELINE_LABELS = { fiftyFifty: '½ 50:50', phone: '📞 Telefon (30 s)', audience: '👥 Publiczność' };
const LIFELINES_HINT =
  'Jak w TV: każde koło raz na grę, dostępne dopiero po pokazaniu odpowiedzi. Telefon uruchamia na TV 30-sekundowe odliczanie (możesz naprawdę zadzwonić do kogoś z sali, a na TV pojawi się też podpowiedź „przyjaciela”). Przy 2+ tabletach gracze mają koła na swoich tabletach.';

export function soloStage(panel: Panel, solo: Solo): TemplateResult {
  return html`
    ${solo.phase === 'intro' ? html`<h1>${STARTED}</h1>` : preview(panel, solo)}
    ${isOver(solo.phase) ? afterTheGame(panel, solo) : controls(panel, solo)}`;
}

function preview({ send }: Panel, solo: Solo) {
  if (!solo.question) return nothing;
  // A hidden answer keeps its letter and its place but shows a dash and cannot be pressed, so the
  // remaining chips do not shift. Presses send the index, not the letter.
  const chip = ({ index, text, hidden }: SoloAnswer) => html`
    <button type="button" class="button chip ${index === solo.correctIndex ? 'correct' : ''}"
      data-answer=${letterOf(index)} aria-pressed=${index === solo.selectedAnswer} ?disabled=${hidden || !isAsking(solo.phase)}
      @click=${() => send('milionerzy_answer', { index })}><b>${letterOf(index)}:</b> ${hidden ? '—' : text}</button>`;
  return html`
    <h1>${solo.question.question}</h1>
    <div class="chips">${solo.question.answers.map(chip)}</div>
    ${hint(stakeLine(solo))}`;
}

/**
 * Levels count from 1 and the ladder array from 0, so level 1 reads ladder[0]. What a mistake
 * costs is added only on the reveal of a wrong answer in a game that goes on: 'safe' names the
 * amount fallen to, and another mode that is not 'end' says the money stays.
 */
function stakeLine({ qNo, ladder, currentLevel, currencyLabel, phase, lastResult, wrongMode, prize }: Solo) {
  const stake = `Pytanie ${qNo}/12 · gra o ${formatMoney(ladder[currentLevel - 1], currencyLabel)}`;
  if (phase !== 'reveal' || lastResult !== 'wrong' || wrongMode === 'end') return stake;
  return `${stake} · ${wrongMode === 'safe' ? `spadek do ${formatMoney(prize, currencyLabel)}` : 'kwota zostaje'}`;
}

function controls({ send }: Panel, solo: Solo) {
  const { phase, lifelinesUsed } = solo;
  // The null check matters because answer 0 is a valid choice; a plain truth test would lose
  // answer A.
  const picked = phase === 'confirm' && solo.selectedAnswer !== null;
  const last = phase === 'reveal' && solo.qNo >= TOP_LEVEL;
  // Used lifelines are disabled and also marked spent. The two flags differ: before the answers
  // are open, a lifeline is disabled without being spent.
  const lifeline = (type: Lifeline) => {
    const used = lifelinesUsed.includes(type);
    const use = () => send('milionerzy_lifeline', { type });
    return { ...command(type, LIFELINE_LABELS[type], answersAreOpen(phase) && !used, use), spent: used };
  };
  const extra = [
    ...MILIONERZY_LIFELINE_TYPES.map(lifeline),
    command('sure', 'Ostateczna?', picked, () => send('milionerzy_confirm')),
  ];
  // Each step's first argument is the phase in which it is the next move, and commandDeck receives
  // the current phase to match against these names. Renaming one side alone breaks the pairing.
  const steps = [
    command('intro', SHOW_QUESTION, phase === 'intro', () => send('milionerzy_show_question')),
    command('question', 'Pokaż odpowiedzi', phase === 'question', () => send('milionerzy_show_answers')),
    command('answering', 'Pokaż wynik', picked, () => send('milionerzy_reveal')),
    command('reveal', last ? '🏁 Koniec' : 'Następne', goesOn(solo, solo.wrongMode), () =>
      send('milionerzy_next'),
    ),
  ];
  // No step is called 'confirm', so that phase borrows 'answering', whose command reveals the
  // result. The same condition, picked, enables both that step and 'Ostateczna?'.
  return commandDeck(phase === 'confirm' ? 'answering' : phase, steps, extra);
}

/** Bez tabletu rezygnuje za zawodnika każdy telefon gościa, a to nie może być koniec jego gry. */
function afterTheGame(panel: Panel, { phase }: Solo) {
  const resigned = phase === 'walkaway';
  // The way back after a resignation reuses the message that shows a question, so the game
  // continues without a new start. After any other ending this command is left out of the deck.
  const goOn = command('intro', SHOW_QUESTION, resigned, () => panel.send('milionerzy_show_question'));
  return html`
    <p class="wait">${resigned ? `Zawodnik zrezygnował. „${SHOW_QUESTION}” wraca do gry.` : 'Gra skończona. Start będzie możliwy po naciśnięciu „Nowa gra”.'}</p>
    ${commandDeck('reset', [lobbyCommand(panel), startCommand(panel), newGameCommand(panel)], resigned ? [goOn] : [])}`;
}

export function lifelinesSection({ solo, send }: Panel): TemplateResult {
  const walk = askFirst('Na pewno rezygnujesz z gry z aktualną nagrodą?', () =>
    send('milionerzy_walk_away', {}),
  );
  // Resigning passes through askFirst because it ends the player's run. The command depends on
  // isAsking, while the wrapper below hides the whole tool when there is no game or it is idle.
  const walkAway = command(
    'walk',
    '🏳 Rezygnuję — zawodnik bierze wygraną',
    solo && isAsking(solo.phase),
    walk,
  );
  return html`
    <div class="tools" ?hidden=${!solo || solo.phase === 'idle'}>${button(walkAway)}</div>
    ${fold('🆘 Koła ratunkowe', hint(LIFELINES_HINT))}`;
}
