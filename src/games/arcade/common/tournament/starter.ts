/*
 * Draws the starting team for rounds that need one and remembers it per attempt, so repeated state
 * messages get the same answer.
 */
import { type Chance, pick } from '../../../../core/common/chance.ts';
import { isFinished, isRoundOn, type RetroTournamentPayload } from './record.ts';
import { roundMeta } from './rounds.ts';
import { TEAMS, type Team } from './teams.ts';

/** Kto zaczyna rundę. Zapowiedź, odliczanie i gra słyszą to samo; powtórzona runda losuje od nowa. */
export function createStarterDraw(chance: Chance): (state: RetroTournamentPayload) => Team | undefined {
  const firstPick = new Map<string, Team>();
  return ({ phase, roundId, attempt }) => {
    // A new tournament must not inherit draws from the previous one.
    if (phase === 'idle' || isFinished(phase)) firstPick.clear();
    if (!roundMeta(roundId).drawnStarter || !(phase === 'preview' || isRoundOn(phase))) return undefined;
    // The countdown raises attempt, so the preview looks one ahead: preview at attempt 4 and play
    // at attempt 5 share the key ending in /5.
    const key = `${roundId}/${phase === 'preview' ? attempt + 1 : attempt}`;
    const team = firstPick.get(key) ?? pick(TEAMS, chance);
    firstPick.set(key, team);
    return team;
  };
}
