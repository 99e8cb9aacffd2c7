/*
 * Puts one game together: the bank, the saved state, the tablets, the automatic reveal and the
 * sending of state. Event handlers change game directly and then call changedBy, which rechecks
 * the awaited bets and passes the change on to be sent. Hosts get the version with live answers,
 * other watchers the shared one, and a tablet its own view.
 */
import '../common/events.ts';
import type { GameSocket } from '../../../core/server/core.ts';
import type { Frame } from '../../../core/server/room.ts';
import { openSavedGame } from '../../../core/server/storage/saved-game.ts';
import { createFreedSeats } from '../../../core/server/tablets/freed-seats.ts';
import { createTableNews } from '../../../core/server/tablets/table-news.ts';
import { createTabletTokens } from '../../../core/server/tablets/tablet-tokens.ts';
import { createTeamShares } from '../../../core/server/tablets/team-shares.ts';
import { ROLES, type Role } from '../common/answers.ts';
import { freshState } from '../common/game.ts';
import { defaultOrder } from '../common/questions.ts';
import { restore, toSaved } from '../common/saved.ts';
import { adminState, personal, publicState, tabletView } from '../common/views.ts';
import { createAutoReveal } from './auto-reveal.ts';
import { createBank } from './bank.ts';

export const WATCHERS = 'zgodnosc';
/** Ci z `WATCHERS`, którzy widzą odpowiedzi przed odkryciem. */
export const HOSTS = 'zgodnosc_hosts';
const SAVE_AFTER_MS = 600;

export type Table = ReturnType<typeof createTable>;

/** Gra, jej pytania i tablety oraz wszystkie drogi, którymi stan trafia do stron. */
export function createTable(frame: Frame) {
  const { io } = frame;
  const bank = createBank(frame.places);
  const tablets = createTabletTokens(() => {
    // game and auto are declared further down, so this callback must not run before they are set.
    if (game.phase === 'question') changedBy(undefined);
  });
  const file = openSavedGame(frame, 'zgodnosc-stan.json', SAVE_AFTER_MS);
  // The default order applies unless the saved state brings its own.
  const game = freshState(defaultOrder(bank.loaded.list));
  if (file.saved) restore(game, file.saved);
  // After a restart no tablet has connected yet, so the tokens of restored teams and players are
  // announced here.
  tablets.expect([
    ...game.teams.flatMap(({ tokens }) => tokens),
    ...ROLES.flatMap((role) => game.players[role]?.token ?? []),
  ]);

  // A function, because the time and the tablets' connection state must be read anew for each
  // sending.
  const sharedState = () => publicState({ game, bank: bank.loaded.list, now: Date.now(), tablets });

  const news = createTableNews({
    tablets,
    save: () => file.changed(() => toSaved(game)),
    sharedState,
    tellWatchers(shared) {
      io.to(HOSTS).emit('zg_state', adminState(game, shared));
      // Without except, a host in both rooms would get a second zg_state lacking the order and
      // live answers.
      io.to(WATCHERS).except(HOSTS).emit('zg_state', shared);
    },
    viewOf(socket, shared) {
      const full = personal(game, shared, tablets.tokenOf(socket) ?? '');
      return socket.data.page ? tabletView(full) : full;
    },
    tellTablet: (socket, view) => socket.emit('zg_me', view),
  });
  // Has to follow restore, because the phase is checked once on creation and a restored open
  // question starts on hold.
  const auto = createAutoReveal(game, tablets.isAwaited, news.broadcast);
  // Stops a pending reveal from firing after the table has closed.
  frame.onClose(auto.cancel);

  function changedBy(socket: GameSocket | undefined) {
    // Goes first because it may clear the bet deadline, and the state sent next should show that.
    auto.stopWaiting();
    news.changedBy(socket);
  }

  return {
    game,
    bank,
    tablets,
    freedSeats: createFreedSeats<Role>(),
    joinFairly: createTeamShares(() => game.teams, tablets).joinFairly,
    auto,
    broadcast: news.broadcast,
    changedBy,
    sendState(socket: GameSocket) {
      // The room decides the version here as well, so a single reply matches what later broadcasts
      // carry.
      socket.emit('zg_state', socket.rooms.has(HOSTS) ? adminState(game, sharedState()) : sharedState());
    },
  };
}
