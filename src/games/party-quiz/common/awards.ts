import type { PartyAward, PartyState, PartyTeam } from './state.ts';

const FLASH_MS = 5000;

/** Każda zmiana wyniku na chwilę pokazuje ukryte punkty. Wynik nie schodzi poniżej zera. */
export function addPoints(state: PartyState, team: PartyTeam, points: number, now: number): void {
  state.teams[team].score = Math.max(0, state.teams[team].score + points);
  state.questionPoints += points;
  if (state.prefs.hideTeamScoresOnTv) state.teamScoresFlashUntil = now + FLASH_MS;
}

/** Pytania z list bocznych nie zostawiają śladu na liście głównej. */
export function setSettled(state: PartyState, settled: boolean): void {
  const { currentIndex, currentSideListId } = state;
  state.questionAwarded = settled;
  if (currentIndex < 0 || currentSideListId !== null) return;
  state.askedIndices = state.askedIndices.filter((index) => index !== currentIndex);
  if (settled) state.askedIndices.push(currentIndex);
}

/** Pytanie kończy się bez nowych punktów, a ostatniego przyznania nie da się już cofnąć. */
export function closeWithoutAward(state: PartyState): void {
  state.teamLeaderboardVisible = false;
  state.revertibleAward = null;
  setSettled(state, true);
}

const isSameAward = (last: PartyAward | null, wanted: PartyAward) =>
  last?.kind === wanted.kind && last.fastListItemIndex === wanted.fastListItemIndex;

/** Drużyna ma już te punkty, więc drugie przyznanie by je odebrało. */
export const holdsAward = ({ revertibleAward: last }: PartyState, wanted: PartyAward): boolean =>
  isSameAward(last, wanted) && last?.team === wanted.team;

/** To samo przyznanie drugi raz: tej samej drużynie cofa, drugiej przenosi, zawsze o zapamiętane punkty. */
export function award(state: PartyState, wanted: PartyAward, now: number): 'given' | 'moved' | 'undone' {
  const last = state.revertibleAward;
  const settles = wanted.kind === 'standard_points' || wanted.kind === 'fam_pot';
  if (!last || !isSameAward(last, wanted)) {
    addPoints(state, wanted.team, wanted.points, now);
    state.revertibleAward = wanted;
    if (settles) setSettled(state, true);
    return 'given';
  }
  addPoints(state, last.team, -last.points, now);
  if (last.team === wanted.team) {
    state.revertibleAward = null;
    if (settles) setSettled(state, false);
    return 'undone';
  }
  addPoints(state, wanted.team, last.points, now);
  state.revertibleAward = { ...last, team: wanted.team };
  return 'moved';
}

/** W pytaniu otwartym punkty mogą mieć obie drużyny naraz. */
export function toggleOpenAward(
  state: PartyState,
  team: PartyTeam,
  points: number,
  now: number,
): 'given' | 'undone' {
  const had = state.openAwarded[team];
  state.openAwarded[team] = !had;
  addPoints(state, team, had ? -points : points, now);
  return had ? 'undone' : 'given';
}
