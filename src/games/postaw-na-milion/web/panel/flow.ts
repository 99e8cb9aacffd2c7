/*
 * Turns the current phase into the one main button that moves the game on, plus the buttons that
 * finish or switch it off. flowButtons takes the label and handler from nextStep, adds a key and
 * passes them to commandDeck, unless a chosen set has to be loaded first. The handlers only send
 * events, so the buttons change when a new state is drawn, not when they are pressed. Steps that
 * could cost the teams something ask for confirmation.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { countedPlayers } from '../../../../core/common/polish.ts';
import { askFirst, askWhileAnswering } from '../../../../ui/web/ask-first.ts';
import { commandDeck, type DeckCommand } from '../../../../ui/web/command-deck.ts';
import { isUnderWay } from '../../common/game.ts';
import type { PnmAdminState } from '../../common/views.ts';
import type { Panel } from './panel.ts';

/** Drużyny, którym otwarcie zapadni zabrałoby całą grę. */
const withoutBets = ({ players }: PnmAdminState) =>
  players.filter(({ status, placed }) => status === 'playing' && placed === 0).map(({ name }) => name);

/**
 * There is no default branch: under strict null checks a phase added to PnmPhase makes this fail
 * to compile until it gets its own step.
 */
function nextStep({ state, send }: Panel): Omit<DeckCommand, 'key'> {
  const { phase, round, rounds, players } = state;
  switch (phase) {
    case 'idle':
      return { label: '📲 Zapisy — pokaż kody QR na TV', press: () => send('pnm_open') };
    case 'lobby':
      return {
        label: `▶ Start gry (${countedPlayers(players.length)})`,
        off: players.length === 0,
        press: () => send('pnm_start'),
      };
    case 'category':
    case 'question': {
      // A team counts as done when it is ready or has placed every bundle it holds. With three
      // teams in the round, one ready and one with 20 of 20 placed, askWhileAnswering gets 2 and
      // 3.
      const playing = players.filter(({ inRound }) => inRound);
      const placed = playing.filter((player) => player.ready || player.placed >= player.bundles);
      return {
        label: '⏹ Zamknij zakłady teraz',
        press: askWhileAnswering(placed.length, playing.length, () => send('pnm_lock')),
      };
    }
    case 'locked': {
      const open = () => send('pnm_reveal');
      // An empty list joins to an empty string, which is falsy, so the doors then open without a
      // question.
      const losers = withoutBets(state).join(', ');
      return {
        label: '💥 Otwórz zapadnie',
        press: losers
          ? askFirst(`Nic nie położyli: ${losers}. Otworzyć zapadnie? Stracą wszystko.`, open)
          : open,
      };
    }
    case 'reveal':
      // Both labels send the same pnm_next. Round 3 of 8 with somebody still playing offers
      // question 4; the last round, or nobody left playing, offers the results.
      return {
        label:
          round < rounds && players.some(({ status }) => status === 'playing')
            ? `➡ Następne pytanie (${round + 1} z ${rounds})`
            : '🏁 Pokaż wyniki',
        press: () => send('pnm_next'),
      };
    case 'final':
      return {
        label: '🔁 Nowa gra — zapisy',
        press: askFirst('Zacząć nową grę? Wyniki znikną z telewizora.', () => send('pnm_open')),
      };
  }
}

export function flowButtons(panel: Panel): unknown {
  const { state, chosenFile, send } = panel;
  // Przy wyborze kategorii następnym krokiem są jej dwa przyciski.
  if (state.phase === 'category') return nothing;
  // Zestaw wybrany na liście, ale nie wczytany: złoto zaczęłoby grę poprzednim.
  const mustLoad = ['idle', 'lobby'].includes(state.phase) && chosenFile && chosenFile !== state.setFile;
  // When the chosen file becomes the loaded one, mustLoad turns false and the ordinary step for
  // the phase comes back. An empty choice does not block it either.
  const step = mustLoad
    ? { key: 'load', label: '📂 Załaduj wybrany zestaw', press: () => send('pnm_load', { file: chosenFile }) }
    : { key: state.phase, ...nextStep(panel) };
  // The way back to betting is offered only with bets locked and a playing team that has placed
  // nothing.
  const again = { key: 'again', label: '↩ Wróć do zakładów', press: () => send('pnm_go') };
  return commandDeck(
    step.key,
    [step],
    state.phase === 'locked' && withoutBets(state).length > 0 ? [again] : [],
  );
}

/**
 * A refused confirm returns false, and && then skips the send. Finishing is offered only while a
 * game is under way, switching off whenever the game is active.
 */
export function endButtons({ state, send }: Panel): TemplateResult {
  const end = () => confirm('Zakończyć grę teraz i pokazać wyniki?') && send('pnm_end');
  const switchOff = () => confirm('Wyłączyć grę? Tablety zostaną rozłączone.') && send('pnm_reset');
  return html`
    <div class="tools" ?hidden=${!state.active}>
      <button type="button" class="button" ?hidden=${!isUnderWay(state.phase)} @click=${end}>🏁 Zakończ grę teraz (wyniki)</button>
      <button type="button" class="button danger" @click=${switchOff}>✖ Wyłącz grę (rozłącza tablety)</button>
    </div>`;
}
