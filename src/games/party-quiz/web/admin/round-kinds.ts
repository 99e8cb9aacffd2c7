/*
 * Builds the controls for the two kinds that progress through a round: the fast list and
 * Familiada. Both read the round from `state.server` and, if none is there yet, derive a fresh one
 * from the question so the panel can still be drawn. Buttons only send events; the display changes
 * when a new server state arrives. Which controls remain after the award differs: the fast list
 * keeps its steps, while Familiada still lets hidden answers be revealed.
 */
import { html, nothing } from 'lit';
import { counted } from '../../../../core/common/polish.ts';
import { fastItems } from '../../common/party-file.ts';
import {
  familiadaRound,
  fastListRound,
  newPartyRound,
  type PartyTeam,
  partySides,
} from '../../common/state.ts';
import { passButton, teamButtons } from './awards.ts';
import { button, note, pair } from './controls.ts';
import type { Controls, KindPanel } from './kind-panel.ts';
import { goldFor } from './next-step.ts';

export function fastList({ remote, live }: Controls): KindPanel {
  const { state, send } = remote;
  // A function, not a stored value, so a click reads the round as it is then and not as it was
  // when the button was drawn.
  const round = () => state.server.fastListRound ?? fastListRound(newPartyRound(), live.q);
  const { itemIndex, total, showAnswer, prompt, answer } = round();
  // Item index 4 of 5 is the last, since 4 + 1 >= 5. A total of 0 never counts as last, so an
  // empty round offers the next-item command and not the closing one.
  const isLast = () => round().total > 0 && round().itemIndex + 1 >= round().total;
  // One button both advances and finishes: on the last item it sends `party_pass_question`. The
  // reveal button is disabled once the answer is shown.
  const steps = pair(
    button('POKAŻ ODP.', () => send('party_fast_list_show_answer'), {
      off: showAnswer,
      look: goldFor(remote, 'item-answer'),
    }),
    button(
      isLast() ? 'ZAKOŃCZ' : 'NASTĘPNE',
      () => send(isLast() ? 'party_pass_question' : 'party_fast_list_next'),
      {
        look: goldFor(remote, 'next-item'),
        step: !isLast(),
        hint: isLast() ? 'Zamknij szybką listę — potem złota lista / kolejne pytania' : undefined,
      },
    ),
  );
  // The current item is disabled, so jumping cannot restart it. The label counts from 1, but the
  // event carries the zero-based index.
  const jump = ({ question }: { question: string }, index: number) =>
    button(
      `${index + 1}. ${question || `Pytanie ${index + 1}`}`,
      () => send('party_fast_list_goto', { index }),
      {
        look: `row ${index === itemIndex ? 'current' : ''}`,
        off: index === itemIndex,
      },
    );
  // The same buttons sit in `closing` while the question is open and move to `steps` after the
  // award, because `closing` is not shown for a closed question.
  return {
    body: html`
      <div class="fast-item">
        <p class="kicker figure">${itemIndex + 1}${total > 0 ? ` / ${total}` : ''}</p>
        <h1>${prompt}</h1>
        <p class=${showAnswer ? 'ok' : 'muted'}>${showAnswer ? answer.trim() || '(brak zapisanej odpowiedzi — na żywo)' : 'Odpowiedź?'}</p>
      </div>
      <div class="jumps">${fastItems(live.q).map(jump)}</div>
      ${live.awarded ? nothing : passButton(remote, 'Zakończ listę')}`,
    steps: live.awarded ? steps : nothing,
    teams: teamButtons(remote, live),
    closing: steps,
  };
}

/**
 * The length of this array sets both the number of lamps and the number of error buttons in each
 * column.
 */
const ERRORS = ['1 błąd', '2 błędy', '3 błędy'];
const SWAP_QUESTION =
  'Czy na pewno zamienić strony? Kolumna Niebieskich i Czerwonych zamieni się miejscami (tak samo jak przy „Zamień strony” w sekcji drużyn).';

/**
 * Each button sends its own count from 1 to 3, so the second one, "XX", sends 2. With two errors
 * the first two lamps are lit. After the award the whole column is disabled.
 */
function errorColumn(
  { remote: { state, send }, live: { awarded: off } }: Controls,
  team: PartyTeam,
  errors: number,
) {
  const { name } = state.server.teams[team];
  const give = (hint: string, place: number) =>
    button('X'.repeat(place + 1), () => send('party_familiada_error', { team, count: place + 1 }), {
      hint,
      off,
    });
  return html`
    <section class="errors ${team}" aria-label=${name}>
      <h2><span>${name}</span>${ERRORS.map((_, place) => html`<i class=${place < errors ? 'lit' : ''}>X</i>`)}</h2>
      ${ERRORS.map(give)}
      ${button('↺', () => send('party_familiada_reset_errors', { team }), { hint: 'Wyzeruj X', off })}
    </section>`;
}

export function familiada(controls: Controls): KindPanel {
  const { remote, gate, live } = controls;
  const { state, send } = remote;
  const { awarded } = live;
  // `pot` is the running pool for the award buttons, and `errors` is keyed by team, so swapping
  // the columns does not mix up whose errors are shown.
  const { answers, errors, pot } = state.server.familiadaRound ?? familiadaRound(newPartyRound(), live.q);
  // Used only after the award, to remind the host about answers the audience has not yet seen.
  const hidden = answers.filter(({ revealed }) => !revealed).length;
  function row({ text, revealed }: (typeof answers)[number], index: number) {
    const afterwards = revealed
      ? 'Odkryte na ekranie'
      : 'Klik — pokaż tę odpowiedź na TV (punkty już przekazane; nie zmienia wyniku)';
    // A row is disabled only when the question is awarded and the answer is already revealed.
    // Hidden answers therefore stay clickable after the award.
    return button(`${index + 1}. ${text}`, () => send('party_familiada_reveal', { index }), {
      look: `row ${revealed ? 'revealed' : ''}`,
      hint: awarded ? afterwards : 'Klik — odkryj na TV',
      off: awarded && revealed,
    });
  }
  const stillHidden = html`🎤 <b>Familiada:</b> Jeszcze ${counted(hidden, 'odpowiedź niepokazana', 'odpowiedzi niepokazane', 'odpowiedzi niepokazanych')} na ekranie — kliknij wiersz powyżej,
    aby ujawnić widowni (jak w telewizyjnej Familiadzie po przekazaniu punktów). Bez zmiany wyniku.`;
  // The error columns follow the order given by `partySides`. The middle X sends no count, and the
  // jingle is the one button here that passes through the gate. Team buttons vanish after the
  // award unless there is one to revert, whose points then replace the pool. While the question is
  // open, a pool of 0 disables them until an answer brings points in.
  return {
    body: html`
      <div class="tiles">${answers.map(row)}</div>
      ${pair(...partySides(state.server).map((team) => errorColumn(controls, team, errors[team])))}
      ${pair(
        button(
          html`<span><big>X</big> (ŚRODEK)</span>`,
          () => send('party_familiada_error', { team: 'center' }),
          {
            hint: 'X (ŚRODEK) — tylko dźwięk',
            off: awarded,
          },
        ),
        button('🔔 DŻINGIEL', () => gate.requestPartyNavigate(() => send('party_fam_jingle')), {
          hint: 'Dżingiel Familiady — dźwięk + wyniki drużyn na TV',
        }),
      )}
      ${button(
        '🔄 Zamień strony kolumn (Niebiescy ↔ Czerwoni)',
        () => confirm(SWAP_QUESTION) && send('party_swap_teams', { swapped: !state.server.swapped }),
        {
          look: 'quiet slim',
          hint: 'Zamień miejscami lewą i prawą kolumnę błędów',
          off: awarded,
        },
      )}
      ${awarded && hidden > 0 ? note(stillHidden) : nothing}`,
    teams:
      awarded && !state.server.revertAward
        ? nothing
        : teamButtons(remote, live, potLook(state.server.revertAward?.points ?? pot, awarded)),
  };
}

/** Po zamknięciu przenosi się przyznane punkty, choćby pula potem urosła. */
const potLook = (pot: number, awarded: boolean) =>
  pot > 0
    ? { label: `+${pot} pkt (pula)` }
    : { label: '(pula: 0)', off: !awarded, hint: 'Najpierw odkryj odpowiedzi' };
