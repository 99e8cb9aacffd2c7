/*
 * Draws the open question for the host: answer rows to uncover, a column for each team with X
 * marks and award buttons, and a deck with the buzzer reset and closing. `jingleGate` is a
 * separate dialog that asks who gets the pot, with ways to go on without points or to cancel.
 * Marks, pot and award are read from the round and the remote's state, so a click shows only after
 * those change.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { commandDeck, type DeckCommand } from '../../../../ui/web/command-deck.ts';
import { settles } from '../../../../ui/web/settles.ts';
import type { FamiliadaAnswer } from '../../common/bank.ts';
import { hasMark, MAX_ROWS, type Round, shownColor, type Team } from '../../common/round.ts';
import type { Remote, RemoteState } from './remote.ts';

/**
 * On the server this starts the round again under a new buzzer serial, so a press tied to the old
 * one no longer counts. Points already given stay.
 */
export const resetButtons = ({ send }: Remote): DeckCommand => ({
  key: 'buzzers',
  label: '🔄 RESET PRZYCISKÓW',
  hint: 'Jeśli ktoś przez przypadek nacisnął – pozwala jeszcze raz użyć przycisków dla danego pytania',
  press: () => send('familiada_reset_buttons'),
});

/** Otwarte pytanie: odpowiedzi do odsłaniania, a pod nimi obie drużyny. */
export function questionPanel(
  remote: Remote,
  { golden, index, round }: NonNullable<RemoteState['game']['open']>,
): TemplateResult {
  const { question, answers } = round.question;
  // `place` counts from 0, while `revealed` and the reveal command count from 1, so the top answer
  // is row 1.
  const row = ({ text, points }: FamiliadaAnswer, place: number) => html`
    <button type="button" class="button row" aria-pressed=${round.revealed.includes(place + 1)}
      @click=${() => remote.reveal(place + 1)}>
      <span>${place + 1}. ${text}</span><b class="figure">${points}</b>
    </button>`;
  return html`
    <section class="stage">
      <p class="facts">
        <span>${golden ? '⭐' : 'Pytanie'} ${index + 1}</span>
        <span>${remote.state.game.awarded ? 'Przyznane' : 'Pula'}: <b class="figure">${round.pot}</b> pkt</span>
      </p>
      <h1>${question}</h1>
      <div class="rows">${answers.slice(0, MAX_ROWS).map(row)}</div>
      <div class="teams">${teamColumn(remote, round, 1)}${teamColumn(remote, round, 2)}</div>
      ${commandDeck(
        'close',
        [
          { key: 'x', label: 'X (ŚRODEK)', press: () => remote.send('send_error', { team: 0, count: 1 }) },
          resetButtons(remote),
        ],
        [{ key: 'close', label: '← ZAMKNIJ / DZINGIEL', press: remote.closeQuestion }],
      )}
    </section>`;
}

function teamColumn({ state, send, addPoints }: Remote, round: Round, team: Team) {
  const [name, score] =
    team === 1 ? [state.names.team1, state.scores.t1] : [state.names.team2, state.scores.t2];
  const mark = (count: number) => html`
    <button type="button" class="button" aria-pressed=${hasMark(round, team, count)}
      @click=${() => send('send_error', { team, count })}>${'X'.repeat(count)}</button>`;
  // `awarded` names only the team, not the multiplier, so the three award buttons switch together:
  // once the team holds the award, pressing any of them asks to take it back.
  const holds = state.game.awarded === team;
  // Without a `verb` the button has no `title`, as `nothing` makes lit drop the attribute.
  const award = (label: string, multiplier: number, verb?: string) => html`
    <button type="button" class="button award" title=${verb ? `${verb} punkty z odkrytych odpowiedzi w tej rundzie` : nothing}
      ${settles(holds)} @click=${() => addPoints(team, multiplier, !holds)}>${label}</button>`;
  return html`
    <section class="team ${shownColor(team, state.swapped)}" aria-label=${name}>
      <h2><span>${name}</span><b class="figure">${score}</b></h2>
      <div class="marks">${[1, 2, 3].map(mark)}</div>
      <div class="awards">
        ${award('💰 PRZEKAŻ', 1)}${award('×2', 2, 'Podwaja')}${award('×3', 3, 'Potraja')}
      </div>
    </section>`;
}

/**
 * The optional chaining covers a gate still up when no question is open; the pot is then drawn
 * blank.
 */
export const jingleGate = (remote: Remote): TemplateResult => html`
  <div class="veil" role="dialog" aria-modal="true" aria-labelledby="gate-title">
    <section class="card gate">
      <h2 id="gate-title">⚠️ Najpierw rozstrzygnij pytanie</h2>
      <p>Pula: ${remote.state.game.open?.round.pot} pkt</p>
      <div class="tools">
        <button type="button" class="button award blue" @click=${() => remote.awardFromJingleGate(1)}>💰 Niebiescy</button>
        <button type="button" class="button award red" @click=${() => remote.awardFromJingleGate(2)}>💰 Czerwoni</button>
        <button type="button" class="button" @click=${remote.confirmJingleWithoutPoints}>Bez punktów</button>
        <button type="button" class="button quiet" @click=${remote.dismissPointsWarning}>Anuluj</button>
      </div>
    </section>
  </div>`;
