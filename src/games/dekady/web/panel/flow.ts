/*
 * Builds the upper part of the panel from the current state: the status line, the box with the
 * current pair, and the command buttons. The functions keep no state of their own; they return
 * templates or commands, and presses go out through the send function they are given. The phase
 * decides which command is put forward, which are disabled and which ask for confirmation first.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { askFirst, askWhileAnswering } from '../../../../ui/web/ask-first.ts';
import { commandDeck, type DeckCommand } from '../../../../ui/web/command-deck.ts';
import type { Connection } from '../../../../ui/web/connection.ts';
import { type DekadyPhase, isAnswering } from '../../common/game.ts';
import { isFinished, type PanelState, secondsLeft } from '../../common/views.ts';

/**
 * The likely value must match the key of a command built in deck, since it picks the button to put
 * forward in that phase.
 */
const PHASES: Record<DekadyPhase, { name: string; likely: string }> = {
  idle: { name: 'czeka', likely: 'question' },
  question: { name: 'odpowiadają', likely: 'reveal' },
  closed: { name: 'zamknięte', likely: 'reveal' },
  reveal: { name: 'odpowiedź', likely: 'next' },
};
const SKIP = 'Drużyny jeszcze odpowiadają. Przejść do następnego utworu bez odkrycia?';

/**
 * Shared with the settings section, so both places ask the same question and send the same
 * command.
 */
export const againCommand = (send: Connection['send']): DeckCommand => ({
  key: 'again',
  label: '↺ Od początku (zeruj punkty)',
  press: askFirst('Wyzerować punkty i zacząć od pierwszego utworu?', () => send('dek_reset_scores')),
});

/**
 * The place is capped at total: of 30 pairs, index 29 shows 30 / 30, and so does the finished game
 * at index 30. Before the start, -1 gives 0 / 30.
 */
export const statusBar = ({ phase, index, total, teams }: PanelState): TemplateResult => html`
  <p class="muted small">
    Faza: <b class="badge">${PHASES[phase].name}</b> · Utwór: <b>${total > 0 ? `${Math.min(index + 1, total)} / ${total}` : 'brak gry'}</b>
    · Tablety: <b>${teams.reduce((sum, { tablets }) => sum + tablets, 0)}</b>
  </p>`;

/**
 * No game, not started and finished are handled first, so the last template deals with a pair in
 * play. Seconds are rounded up: with 3.2 s left it shows 4.
 */
export function nowBox(state: PanelState, serverNow: number): TemplateResult {
  const { total, index, current, phase, music, deadline } = state;
  if (total === 0) return html`<p class="now">Wybierz grę niżej i kliknij <b>Wczytaj grę</b>.</p>`;
  if (index < 0) return html`<p class="now">Gotowe. <b>▶ Pytanie</b> zagra pierwszy fragment.</p>`;
  if (isFinished(state)) return html`<p class="now">🏆 Koniec utworów. „Od początku” zeruje punkty.</p>`;
  // Po „Wycisz” pod zdjęciami gości odliczanie czeka na telewizor.
  const clock = music ? '♪' : deadline ? Math.ceil(secondsLeft(state, serverNow)) : '⏸';
  return html`
    <p class="now">
      <output class="figure">${phase === 'question' ? clock : nothing}</output>
      ♪ <b>${current?.q}</b><br>Odpowiedź: <b class="wait">${current?.label}</b>
    </p>`;
}

/**
 * Pulses when the host is expected to act. Teams outside the round are left out, and the length
 * check matters because every() is true for an empty list.
 */
export function isPulsing({ phase, teams }: PanelState): boolean {
  const playing = teams.filter(({ inRound }) => inRound);
  return (
    phase === 'closed' ||
    (phase === 'question' && playing.length > 0 && playing.every(({ answered }) => answered))
  );
}

/**
 * With 3 pairs, index 2 is the last, so going on from there ends the game and the label says so.
 */
function nextLabel({ index, total }: PanelState) {
  if (index < 0) return '▶ Start';
  return index === total - 1 ? '🏁 Zakończ' : '⏭ Następne';
}

/** Bez gry w złotym polu stoi `load`. */
export function deck(state: PanelState, send: Connection['send'], load: DeckCommand): TemplateResult {
  // Nothing can be played without a game or after its end, so the question and next buttons are
  // disabled.
  const off = state.total === 0 || isFinished(state);
  const next = () => send('dek_next', {});
  const reveal = () => send('dek_reveal');
  const playing = state.teams.filter(({ inRound }) => inRound);
  // Counted among teams in the round; both numbers go to the confirmation asked when the answer is
  // revealed early.
  const answered = playing.filter((team) => team.answered).length;
  const fixed: DeckCommand[] = [
    {
      key: 'question',
      label: '▶ Pytanie',
      hint: 'gra fragment, start czasu',
      off,
      press: () => send('dek_question'),
    },
    {
      key: 'reveal',
      label: '✅ Odpowiedź',
      hint: 'dekada + lektor',
      off: !isAnswering(state),
      press: state.phase === 'question' ? askWhileAnswering(answered, playing.length, reveal) : reveal,
    },
    {
      key: 'next',
      label: nextLabel(state),
      hint: state.index < 0 ? 'pierwszy fragment' : 'od razu kolejny fragment',
      off,
      press: state.phase === 'question' ? askFirst(SKIP, next) : next,
    },
    { key: 'stop', label: '⏹ Wycisz (start odliczania)', press: () => send('dek_stop_audio') },
  ];
  // Ends the game ahead of the last pair by the same dek_next message, told apart by the finish
  // flag.
  const finish: DeckCommand = {
    key: 'finish',
    label: '🏁 Zakończ',
    hint: 'podium na TV',
    press: askFirst('Zakończyć grę i pokazać zwycięzców?', () => send('dek_next', { finish: true })),
  };
  // Offered after a reveal while pairs remain. On the last one the ordinary next button already
  // finishes, so a second such button would be redundant.
  const mayFinish = state.phase === 'reveal' && state.index < state.total - 1;
  if (state.total === 0) return commandDeck(load.key, fixed, [load]);
  // A finished game puts the restart forward instead of following the phase table.
  return isFinished(state)
    ? commandDeck('again', fixed, [againCommand(send)])
    : commandDeck(PHASES[state.phase].likely, fixed, mayFinish ? [finish] : []);
}
