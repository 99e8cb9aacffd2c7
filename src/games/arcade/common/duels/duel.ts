import type { Stage } from '../kit/game.ts';
import type { TeamPads, Teams } from '../tournament/teams.ts';

/** Reguły rundy, która toczy się na płótnie turnieju. Zwycięzcę ogłasza serwer, z samego wyniku. */
export interface Duel<State> {
  reset(stage: Stage): State;
  /** Ustawia świeżą grę do nieruchomego obrazka w zapowiedzi. */
  pose(state: State, stage: Stage): void;
  update(state: State, dt: number, pads: TeamPads, stage: Stage): void;
  done(state: State): boolean;
  scores(state: State): Teams<number>;
  /** Tylko tam, gdzie drużyna może odpaść przed końcem. */
  alive?(state: State): Teams<boolean>;
  bot?(state: State, dt: number, stage: Stage): TeamPads;
}
