/*
 * Handles what a tablet sends: the greeting, taking or leaving a seat, joining a team, betting and
 * answering. After zg_hello the handlers use the token bound to the socket and ignore any in the
 * message, so a tablet can't act for another. A change to the game ends with changedBy, and a
 * refused one leaves the state as it was.
 */
import { leaveTeams, teamOfToken } from '../../../core/common/teams.ts';
import type { PageConnection } from '../../../core/server/hub.ts';
import { isRole, normalise, ROLE_NAME } from '../common/answers.ts';
import { isBet, joinTeam, roleOf, takeRole } from '../common/game.ts';
import { questionKey, questionNumber } from '../common/views.ts';
import type { Table } from './table.ts';

export function tabletEvents(
  { game, tablets, joinFairly, freedSeats, auto, changedBy }: Table,
  { on, onLeave, socket }: PageConnection,
): void {
  const myToken = () => tablets.tokenOf(socket);
  // A message without a key is accepted for whatever question is open. A key must match both id
  // and number, so a late answer to the previous question is dropped.
  const isOpen = (key: unknown) =>
    game.phase === 'question' &&
    (key === undefined || key === questionKey(game.current, questionNumber(game)));

  on('zg_hello', ({ token }) => {
    socket.join('zgodnosc_tablets');
    socket.emit('zg_token', { token: tablets.greet(socket, token) });
    changedBy(socket);
  });

  on('zg_join', ({ role }) => {
    const token = myToken();
    if (!token || !isRole(role)) return;
    const holder = game.players[role];
    // A seat is kept for its holder while that tablet is awaited, even if it is offline; the
    // holder itself may take the seat again.
    if (holder && holder.token !== token && tablets.isAwaited(holder.token)) {
      socket.emit('zg_error', `${ROLE_NAME[role]} gra już na innym tablecie. Prowadzący może go zwolnić.`);
      return;
    }
    const refusal = freedSeats.refusal(socket, role);
    if (refusal) return void socket.emit('zg_error', refusal);
    takeRole(game, role, token);
    changedBy(socket);
  });

  on('zg_leave', () => {
    const token = myToken();
    const role = roleOf(game, token);
    if (role) game.players[role] = null;
    else if (token && teamOfToken(game.teams, token)) leaveTeams(game.teams, token);
    else return;
    changedBy(socket);
  });

  on('zg_team_join', ({ name }) => {
    const token = myToken();
    if (!token) return false;
    // Joining runs as a callback, and a returned text means it was refused.
    const refusal = joinFairly(socket, token, { name }, () => joinTeam(game, token, name));
    if (refusal) socket.emit('zg_error', refusal);
    else changedBy(socket);
    return !refusal;
  });

  on('zg_bet', ({ value, key }) => {
    const team = teamOfToken(game.teams, myToken());
    // The first bet stands, whichever of the team's tablets sent it.
    if (!team || !isOpen(key) || game.bets[team.id] || !isBet(value)) return false;
    game.bets[team.id] = value;
    // Comes before changedBy so that a deadline set here is already in the state sent out.
    auto.maybeAuto();
    changedBy(socket);
    return true;
  });

  on('zg_answer', ({ value, key }) => {
    const role = roleOf(game, myToken());
    // Compared with null because 0 is a real answer, such as the first option of a choice.
    if (!role || !game.current || !isOpen(key) || game.answers[role] !== null) return false;
    const answer = normalise(game.current, role, value);
    if (answer === null) return false;
    game.answers[role] = answer;
    auto.maybeAuto();
    changedBy(socket);
    return true;
  });

  onLeave(() => {
    const token = tablets.unbind(socket);
    // The departure of a tablet with no role or team changes nothing for others, so it sends no
    // update.
    if (roleOf(game, token) || teamOfToken(game.teams, token)) changedBy(undefined);
  });
}
