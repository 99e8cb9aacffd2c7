import { atMostEvery } from '../broadcast.ts';
import type { GameSocket } from '../core.ts';
import { createNews } from './news.ts';
import type { TabletTokens } from './tablet-tokens.ts';

/** Wysyłki do tabletów, które zbiegną się w tym czasie, idą jako jedna. */
const GATHER_MS = 50;

/** Czym różnią się gry drużyn przy stolikach: `Shared` widzi sala, `Own` jeden tablet. */
export interface TableGame<Shared, Own extends object> {
  tablets: TabletTokens;
  save(): void;
  sharedState(): Shared;
  tellWatchers(shared: Shared): void;
  viewOf(socket: GameSocket, shared: Shared): Own;
  tellTablet(socket: GameSocket, view: Own): void;
}

export interface TableNews {
  broadcast(): void;
  /** Zmiana od gościa: on dostaje odpowiedź od razu, a sala razem z następnymi zmianami. */
  changedBy(socket: GameSocket | undefined): void;
}

export function createTableNews<Shared, Own extends object>(game: TableGame<Shared, Own>): TableNews {
  const gathered = atMostEvery(GATHER_MS, broadcast);
  const { isNews } = createNews();

  function tell(socket: GameSocket, shared: Shared, asked: boolean) {
    const view = game.viewOf(socket, shared);
    if (isNews(socket, view) || asked) game.tellTablet(socket, view);
  }

  function broadcast() {
    gathered.cancel();
    game.save();
    const shared = game.sharedState();
    game.tellWatchers(shared);
    for (const [socket] of game.tablets.all()) tell(socket, shared, false);
  }

  return {
    broadcast,
    changedBy(socket) {
      // Choćby ten sam widok już miał.
      if (socket) tell(socket, game.sharedState(), true);
      game.save();
      gathered.request();
    },
  };
}
