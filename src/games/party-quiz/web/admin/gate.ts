/*
 * Holds back a move to another question until the running one is closed. requestPartyNavigate()
 * either acts at once or stores the action in held; the dialog then sends the host's choice, and
 * the action runs when a party_state confirms the closing.
 */
import { html, nothing } from 'lit';
import {
  holdsPoints,
  type LiveQuestion,
  partyNeedsAwardGate,
  positionOf,
} from '../../common/live-question.ts';
import type { PartyTeam } from '../../common/state.ts';
import { award, pass, teamButtons } from './awards.ts';
import type { Remote } from './remote.ts';
import { mayLeaveShips } from './ships-kind.ts';

/** Zanim na telewizor wejdzie inne pytanie, to, które trwa, musi się skończyć. */
export interface Gate {
  requestPartyNavigate(action: () => void): void;
  view(): unknown;
}

export function createGate(remote: Remote, redraw: () => void): Gate {
  /** Należy do pytania, przy którym powstało, i razem z nim przepada. */
  let held: { action(): void; position: string; asking: boolean } | undefined;

  function requestPartyNavigate(action: () => void) {
    const live = remote.live();
    const closesItself = live?.type === 'FAST_LIST' && !live.awarded;
    // A new request replaces the one still waiting, even if it is then refused.
    held = undefined;
    if (live?.type === 'SHIPS' && !mayLeaveShips(remote, live)) return;
    if (!closesItself && !partyNeedsAwardGate(live)) return action();
    // An unfinished fast list is closed without asking. If the command cannot be sent, nothing is
    // held, so no move happens later by surprise.
    if (closesItself && !remote.send('party_pass_question')) return;
    held = { action, position: positionOf(remote.state.server), asking: !closesItself };
    redraw();
  }

  function cancel() {
    held = undefined;
    redraw();
  }

  function emitPartyResolveChoice(live: LiveQuestion, choice: PartyTeam | 'pass') {
    if (!held || !remote.connection.connected) return;
    // The dialog goes away but the action stays held until the server answers.
    held.asking = false;
    redraw();
    // A team that already holds the points needs no second award, so the question is just closed.
    if (choice === 'pass' || holdsPoints(live, remote.state.server, choice)) return pass(remote);
    award(remote, live, choice);
    // A letter award is followed by an explicit pass, so that the closing the held action waits
    // for can come.
    if (live.type === 'LETTER') remote.send('party_pass_question');
  }

  remote.connection.on('party_state', (party) => {
    const waiting = held;
    const same = waiting?.position === positionOf(party);
    // Same question, still open: keep waiting. Same question, closed: run the action. Another
    // question: drop the action, since it was meant for the old one.
    if (!waiting || (same && !party.questionAwarded)) return;
    // Cleared before the action runs, so the action starts with nothing held.
    cancel();
    if (same) waiting.action();
  });

  function view() {
    const live = remote.live();
    if (!held?.asking || !live) return nothing;
    // Familiada pays the pot, not the question's own points; with no round or an empty pot the
    // label reads (pula 0).
    const points = live.type === 'FAMILIADA' ? (remote.state.server.familiadaRound?.pot ?? 0) : live.points;
    const label = live.type === 'FAMILIADA' && points === 0 ? '(pula 0)' : `+${points} pkt`;
    return html`
      <div class="veil" role="dialog" aria-modal="true" aria-labelledby="gate-title"
        @click=${(event: Event) => event.target === event.currentTarget && cancel()}>
        <section class="card gate">
          <h2 id="gate-title">Jak kończymy to pytanie?</h2>
          <p class="muted">Pytanie jest na TV. Wybierz wynik, zanim przejdziesz do innego pytania.</p>
          ${teamButtons(remote, live, { label, on: false, press: (team) => emitPartyResolveChoice(live, team) })}
          <div class="pair">
            <button type="button" class="button" @click=${() => emitPartyResolveChoice(live, 'pass')}>Bez punktów</button>
            <button type="button" class="button quiet" @click=${cancel}>Anuluj</button>
          </div>
        </section>
      </div>`;
  }

  return { requestPartyNavigate, view };
}
