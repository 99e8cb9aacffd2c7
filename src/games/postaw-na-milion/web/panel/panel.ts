import type { Connection } from '../../../../ui/web/connection.ts';
import type { PnmFileEntry } from '../../common/set.ts';
import type { PnmAdminState } from '../../common/views.ts';

/** Co części pilota widzą i co mogą zrobić. */
export interface Panel {
  state: PnmAdminState;
  files: readonly PnmFileEntry[];
  chosenFile: string;
  /** Rozkład drużyny bez tabletu, zanim wróci z serwera. */
  hostLocal: number[] | undefined;
  send: Connection['send'];
  placeForHost(bets: number[]): void;
  chooseFile(file: string): void;
  complain(text: string): void;
}
