/*
 * Builds the buttons with which the host gives, moves, takes back or skips points. Buttons are
 * drawn from the server state, and a press sends a command without changing anything locally; the
 * new look comes with the next state. The gate uses the same award(), pass() and teamButtons() for
 * its dialog.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { holdsPoints, type LiveQuestion, positionOf, undoableAward } from '../../common/live-question.ts';
import { type PartyTeam, partySides, TEAM_MARKS } from '../../common/state.ts';
import { type ButtonLook, button, note, pair } from './controls.ts';
import type { Remote } from './remote.ts';

export function award(
  { send, state: { server } }: Remote,
  { type }: LiveQuestion,
  team: PartyTeam,
  give = true,
): void {
  // The wanted result travels with the command, so the server can ignore a tap that would change
  // nothing. For a fast list the item's index goes along too, which ties the points to the item
  // the panel knew of.
  const to = { team, give };
  if (type === 'LETTER') send('party_award_letter', to);
  else if (type === 'FAMILIADA') send('party_familiada_award_pot', to);
  else if (type === 'FAST_LIST')
    send('party_award_fast_list', { ...to, itemIndex: server.fastListRound?.itemIndex });
  else send('party_award_points', to);
}

export function pass({ send }: Remote): void {
  send('admin_stop_music');
  send('party_pass_question');
}

export const passButton = (remote: Remote, label = 'Bez punktów'): TemplateResult =>
  button(
    label,
    () => {
      // Once the question has brought points there is nothing to lose, so the confirmation is
      // skipped.
      const scored = remote.state.server.questionPoints > 0;
      if (scored || confirm('Pominąć pytanie bez przyznawania punktów?')) pass(remote);
    },
    { ends: positionOf(remote.state.server) },
  );

interface TeamButtons extends ButtonLook {
  label?: string;
  press?(team: PartyTeam): void;
}

/** Drużyna, która ma już te punkty, świeci: drugie stuknięcie je odbierze. */
export function teamButtons(remote: Remote, live: LiveQuestion, options: TeamButtons = {}): TemplateResult {
  const { server } = remote.state;
  const { label = `+${live.points} pkt`, press } = options;
  function one(team: PartyTeam) {
    const holds = holdsPoints(live, server, team);
    // Options come after on, so the gate can force on: false; look comes last and cannot be
    // replaced. If red holds the points, its button sends give: false and the other one give:
    // true.
    return button(
      html`<span>${TEAM_MARKS[team]} ${server.teams[team].name}</span> <b>${label}</b>`,
      // Liczy się to, co było na przycisku, choćby nowszy stan czekał już na narysowanie.
      () => (press ? press(team) : award(remote, live, team, !holds)),
      { on: holds, ...options, look: `award ${team} ${holds ? 'holds' : ''}` },
    );
  }
  return pair(...partySides(server).map(one));
}

export function revertBanner({ state: { server } }: Remote): unknown {
  const last = undoableAward(server);
  // An award worth zero has nothing to subtract, so it gets no banner.
  if (!last || last.points <= 0) return nothing;
  return note(html`↩ <b>Cofanie / zmiana nagrody:</b> przyznaj ponownie dla <b>${server.teams[last.team].name}</b>, aby odjąć
    ${last.points} pkt i cofnąć zamknięcie pytania (QUIZ/Familiada). Lub przyznaj <b>drugiej drużynie</b>, aby przenieść te punkty.`);
}
