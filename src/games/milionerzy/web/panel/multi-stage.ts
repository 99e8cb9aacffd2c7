/*
 * Renders the host's side of a game played on tablets: the status text, a preview of the question
 * with the spread of answers, the step commands and the ways to stop early. The phase in the
 * server state enables one step, a press sends a 'milm_' event, and the next state moves the page
 * on. Before results are revealed, the list of those who would drop out is worked out, so the
 * confirmation matches the rule for wrong answers.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { askFirst, askWhileAnswering } from '../../../../ui/web/ask-first.ts';
import { commandDeck } from '../../../../ui/web/command-deck.ts';
import { TOP_LEVEL } from '../../common/ladder.ts';
import { formatMoney } from '../../common/money.ts';
import { isPicking, type MilmPhase, playing } from '../../common/multi.ts';
import type { MilmPublicState as Multi } from '../../common/multi-view.ts';
import { letterOf } from '../../common/set.ts';
import { button, command, hint, type Panel } from './panel.ts';
import { lobbyCommand } from './setup.ts';
import { STARTED } from './solo-stage.ts';

const PHASE_LABELS: Record<MilmPhase, string> = {
  idle: 'wyłączona',
  lobby: 'zapisy otwarte',
  intro: 'intro',
  question: 'pytanie na TV',
  answers: 'gracze odpowiadają',
  locked: 'odpowiedzi zablokowane',
  reveal: 'wynik pytania',
  final: 'wyniki końcowe',
};

export function multiStatus(multi: Multi): string {
  const { phase, level } = multi;
  // Parts that come out false or 0 are filtered out below. At level 0 the question part and the
  // in-game count vanish; at level 3, with five players of whom four still play, the line holds
  // 'Pytanie 3/12' and 'Graczy: 5 (w grze 4)'.
  const facts = [
    `Faza: ${PHASE_LABELS[phase]}`,
    level && `Pytanie ${level}/12`,
    `Graczy: ${multi.players.length}${level ? ` (w grze ${playing(multi).length})` : ''}`,
    isPicking(phase) && `Odpowiedziało ${multi.answered}/${multi.activeCount}`,
  ];
  return facts.filter(Boolean).join(' · ');
}

export function multiStage(panel: Panel, multi: Multi): TemplateResult {
  const { send } = panel;
  const { phase } = multi;
  // Affects just the label. The press sends 'milm_next' either way.
  const last = phase === 'reveal' && (multi.level >= TOP_LEVEL || !playing(multi).length);
  if (phase === 'final') {
    // None of the steps apply after the end, so the deck offers a new sign-up or switching off.
    // earlyEndings hides its own row in this phase, which avoids a second switch-off button.
    return html`<h1>Koniec gry — wyniki na TV.</h1>${commandDeck('open', [lobbyCommand(panel), switchOff(panel)])}`;
  }
  const steps = [
    command('intro', 'Pokaż pytanie', phase === 'intro', () => send('milm_show_question')),
    command('question', 'Pokaż odpowiedzi', phase === 'question', () => send('milm_show_answers')),
    command(
      'answers',
      'Pokaż wyniki',
      isPicking(phase),
      revealing(multi, () => send('milm_reveal')),
    ),
    command('reveal', last ? '🏁 Wyniki' : 'Następne', phase === 'reveal', () => send('milm_next')),
  ];
  // 'locked' has no command of its own and borrows the key 'answers', the step that reveals the
  // results.
  return html`
    ${preview(multi)}
    ${commandDeck(phase === 'locked' ? 'answers' : phase, steps)}`;
}

/** Bez odpowiedzi odpada także ten, komu zgasł ekran i na kogo gra już nie czeka. */
function revealing(multi: Multi, reveal: () => unknown) {
  // Say three are playing, two have answered and the third tablet is asleep: the counts may read 2
  // of 2, yet this list still holds the third name. Under the other rules it stays empty and the
  // counts alone decide.
  const dropped = multi.wrongMode === 'end' ? playing(multi).filter(({ answered }) => !answered) : [];
  if (dropped.length === 0) return askWhileAnswering(multi.answered, multi.activeCount ?? 0, reveal);
  const names = dropped.map(({ name }) => name).join(', ');
  return askFirst(`Bez odpowiedzi: ${names}. Pokazać wyniki? Kto nie odpowiedział, odpada.`, reveal);
}

const switchOff = ({ send }: Panel) =>
  command(
    'final',
    'Wyłącz grę',
    true,
    askFirst('Zakończyć grę na tabletach?', () => send('milm_reset')),
  );

export function earlyEndings(panel: Panel, { phase }: Multi): TemplateResult {
  const end = askFirst('Zakończyć grę i pokazać wyniki?', () => panel.send('milm_end'));
  // In the final phase the row remains in the markup and is merely hidden.
  return html`
    <div class="tools" ?hidden=${phase === 'final'}>
      ${button(command('end', '🏁 Zakończ grę teraz (wyniki)', true, end))}${button(switchOff(panel))}
    </div>`;
}

function preview(multi: Multi) {
  const { question, level, answered, activeCount } = multi;
  // Before a question is available the started message stands in for the preview.
  if (!question) return html`<h1>${STARTED}</h1>`;
  // counts takes precedence over picks. Both are read by answer index, so their order must match
  // question.answers; with neither, the chips carry no figures.
  const spread = multi.counts ?? multi.picks;
  // The chips are disabled buttons because they display answers and take no presses. Without a
  // correctIndex no chip is marked.
  const chip = (text: string, index: number) => html`
    <button type="button" class="button chip ${index === multi.correctIndex ? 'correct' : ''}" disabled>
      <b>${letterOf(index)}:</b> ${text}${spread ? ` · ${spread[index]}\u00a0👤` : nothing}
    </button>`;
  // When a wrong answer ends the game, those still in share one rung, so level 3 shows ladder[2].
  // Under the other rules players may stand on different rungs and no single amount fits.
  const stake =
    multi.wrongMode === 'end'
      ? formatMoney(multi.ladder[level - 1], multi.currency)
      : 'każdy gra o swój szczebel';
  const locked = multi.phase === 'locked' ? ' · zatwierdzone' : '';
  return html`
    <h1>${question.text}</h1>
    <div class="chips">${question.answers?.map(chip)}</div>
    ${hint(`Pytanie ${level}/12 · ${stake} · wybrało ${answered}/${activeCount ?? playing(multi).length}${locked}`)}`;
}
