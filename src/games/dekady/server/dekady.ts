/*
 * Connects the game rules to sockets, storage and the music studio, and returns them as a room.
 * All connections share one `game` object: handlers change it through the rule functions or
 * `rounds`, then pass the news on with `broadcast` or `changedBy`. Hosts, other watchers and
 * tablets each get a different view of the same snapshot. Sound goes only to pages registered as
 * screens, and their report that a fragment has ended can start the countdown.
 */
import { addressed, hasHost } from '../../../core/server/broadcast.ts';
import '../common/events.ts';
import { readInteger, readNumber, textOf } from '../../../core/common/read.ts';
import { type EventFamily, onlyWhen } from '../../../core/server/hub.ts';
import type { Frame, Room } from '../../../core/server/room.ts';
import { openSavedGame } from '../../../core/server/storage/saved-game.ts';
import { createTableNews } from '../../../core/server/tablets/table-news.ts';
import { createTabletTokens } from '../../../core/server/tablets/tablet-tokens.ts';
import { createTeamShares } from '../../../core/server/tablets/team-shares.ts';
import type { Music } from '../../../music/server/music.ts';
import {
  addTeam,
  configure,
  freshState,
  joinTeam,
  restore,
  takeAnswer,
  takePairs,
  toSaved,
} from '../common/game.ts';
import { adminState, gamesList, personal, publicState } from '../common/views.ts';
import { createRounds, type Speaker } from './rounds.ts';

const WATCHERS = 'dekady';
const SCREENS = 'dekady_screen';
/** Ci z `WATCHERS`, którzy znają odpowiedź przed odkryciem. */
const HOSTS = 'dekady_hosts';
const SAVE_AFTER_MS = 800;
/**
 * The most points that one manual correction may add or take away.
 */
const LARGEST_STEP = 100;

export function createDekady(frame: Frame, { studio, silence }: Pick<Music, 'studio' | 'silence'>): Room {
  const { io } = frame;
  // The callback uses `game` and `rounds`, which are declared further down, so it must not fire
  // before this function has reached them.
  const tablets = createTabletTokens(() => {
    if (game.phase !== 'question') return;
    changedBy(undefined);
    rounds.closeIfAllAnswered();
  });
  const file = openSavedGame(frame, 'dekady-stan.json', SAVE_AFTER_MS);
  const game = freshState();
  // Studio games are read only if the saved state names a game; otherwise there are no pairs to
  // rebuild.
  if (file.saved) restore(game, file.saved, file.saved.gameId ? studio.loadGames() : []);
  // Has to follow `restore`, which fills in the teams whose tokens are passed on here.
  tablets.expect(game.teams.flatMap(({ tokens }) => tokens));
  // Teams are passed as a function because removing or clearing them puts a new array in
  // `game.teams`; a stored reference would go stale.
  const { greeted, joinFairly } = createTeamShares(() => game.teams, tablets);

  const sharedState = () => publicState(game, Date.now(), tablets.isAwaited);
  const { broadcast, changedBy } = createTableNews({
    tablets,
    save: () => file.changed(() => toSaved(game)),
    sharedState,
    tellWatchers(shared) {
      io.to(HOSTS).emit('dek_state', adminState(game, shared));
      // Leaving out `HOSTS` matters because a host sits in both rooms and would otherwise have the
      // full state overwritten by the public one.
      io.to(WATCHERS).except(HOSTS).emit('dek_state', shared);
    },
    viewOf(socket, shared) {
      const full = personal(game, shared, tablets.tokenOf(socket));
      // Without a team, `full.me?.id` is undefined and matches no row, so the page gets an empty
      // list.
      return socket.data.page ? { ...full, teams: full.teams.filter(({ id }) => id === full.me?.id) } : full;
    },
    tellTablet: (socket, view) => socket.emit('dek_me', view),
  });

  const speaker: Speaker = {
    play(sound) {
      silence();
      io.to(SCREENS).emit('dek_audio', sound);
      // Socket.IO drops a room when its last socket leaves, so this tells the rounds whether a
      // screen page is there to play the sound.
      return io.sockets.adapter.rooms.has(SCREENS);
    },
    fadeOut: () => io.to(SCREENS).emit('dek_audio_stop', { fade: true }),
  };
  const rounds = createRounds(game, studio, speaker, tablets.isAwaited, broadcast);
  frame.onClose(rounds.close);
  studio.onGamesChanged(() => {
    rounds.rebuildPairs();
    broadcast();
  });

  // Keeps the teams and their tablets, sets their points to zero and goes back to before the first
  // pair.
  function startOver() {
    for (const team of game.teams) team.score = 0;
    rounds.pauseAt(-1);
  }

  const watcherEvents: EventFamily = ({ on, socket, isOperator }) => {
    const sendGames = () => void socket.emit('dek_games', gamesList(game, studio.loadGames()));
    on('dek_register', ({ role }) => {
      // Asking for the admin role is not enough: without operator rights the page becomes a plain
      // watcher and gets the public state.
      const isHost = role === 'admin' && isOperator;
      socket.join(WATCHERS);
      if (isHost) socket.join(HOSTS);
      else socket.leave(HOSTS);
      // A page may register again with another role, so the rooms of its former role have to be
      // left.
      if (role === 'screen') socket.join(SCREENS);
      else socket.leave(SCREENS);
      socket.emit('dek_state', isHost ? adminState(game, sharedState()) : sharedState());
      if (isHost) sendGames();
    });
    on('dek_games_get', sendGames);
    on('dek_audio_ended', ({ kind, round }) => {
      if (!isOperator && hasHost(io, addressed(io, new Set([SCREENS])))) return;
      // A report counts only from a screen, for a question fragment and for the current round. One
      // about round 3 that arrives in round 4 starts nothing.
      if (socket.rooms.has(SCREENS) && kind === 'question' && readNumber(round) === game.round)
        rounds.startCountdown();
    });
  };

  const tabletEvents: EventFamily = ({ on, socket }) => {
    on('dek_hello', ({ token }) => {
      socket.join('dekady_tablets');
      const own = tablets.greet(socket, token);
      greeted(socket, own);
      // Tells the page which token its tablet goes by from now on.
      socket.emit('dek_token', { token: own });
      changedBy(socket);
    });
    on('dek_join', (entry) => {
      // `dek_hello` has to come first; without it the socket has no token and the join is refused.
      const token = tablets.tokenOf(socket);
      if (!token) return false;
      const refusal = joinFairly(socket, token, entry, (isSame) => joinTeam(game, token, entry.name, isSame));
      if (refusal) socket.emit('dek_error', refusal);
      else changedBy(socket);
      return !refusal;
    });
    on('dek_answer', ({ label, token, round }) => {
      // An answer meant for an earlier question is dropped instead of counting for the current
      // one.
      if (round !== undefined && round !== game.round) return false;
      // The token tied to the socket wins over the one in the message, which serves only a socket
      // that has none. Lateness is judged by the server's clock on arrival.
      if (!takeAnswer(game, tablets.tokenOf(socket) ?? textOf(token), label, Date.now())) return false;
      changedBy(tablets.tokenOf(socket) ? socket : undefined);
      rounds.closeIfAllAnswered();
      return true;
    });
  };

  const hostEvents: EventFamily = ({ onHost, onMove, socket }) => {
    // Host rights alone do not move the game: the socket must also have registered as an admin
    // panel.
    const isPanel = () => socket.rooms.has(HOSTS);
    const [command, move] = [onlyWhen(isPanel, onHost), onlyWhen(isPanel, onMove)];
    const refuse = (text: string) => void socket.emit('dek_error', text);

    move('dek_load', ({ gameId }) => {
      const source = studio.loadGames().find(({ id }) => id === gameId);
      if (!source) return refuse('Nie ma takiej gry w Studiu gier muzycznych');
      // `startOver` comes after both refusals, so a failed load leaves the current game and its
      // points alone.
      if (!takePairs(game, source)) return refuse('W tej grze nie ma par „pytanie → odpowiedź”');
      startOver();
    });
    // Clearing the points also ends the current question and returns the game to its start.
    move('dek_reset_scores', startOver);
    move('dek_question', rounds.question);
    move('dek_reveal', rounds.reveal);
    move('dek_next', ({ finish }) => {
      if (finish === true) rounds.pauseAt(game.pairs.length);
      else rounds.next();
    });
    move('dek_stop_audio', rounds.stopAudio);
    move('dek_goto', ({ index }) => {
      // Refreshes the pairs first, so that the index is checked against the list as it is now.
      rounds.rebuildPairs();
      const wanted = readInteger(index);
      // Null, fractions, −1 and places past the end leave the game where it is.
      if (wanted !== undefined && game.pairs[wanted]) rounds.pauseAt(wanted);
    });
    command('dek_settings', (settings) => {
      configure(game, settings);
      broadcast();
    });
    command('dek_add_team', ({ name }) => {
      const refusal = addTeam(game, name);
      if (refusal) refuse(refusal);
      else broadcast();
    });
    command('dek_remove_team', ({ teamId }) => {
      game.teams = game.teams.filter(({ id }) => id !== teamId);
      broadcast();
      // The removed team may have been the last one still to answer, so the round has to be
      // checked again.
      rounds.closeIfAllAnswered();
    });
    command('dek_clear_teams', () => {
      game.teams = [];
      // Answers and gains are keyed by team id, so they go together with the teams.
      game.answers.clear();
      game.lastGain.clear();
      broadcast();
    });
    command('dek_score', ({ teamId, delta }) => {
      const team = game.teams.find(({ id }) => id === teamId);
      const points = readNumber(delta);
      if (!team || points === undefined || Math.abs(points) > LARGEST_STEP) return;
      // Points do not fall below zero: 5 with a change of −10 gives 0. A change of 101 was already
      // dropped above.
      team.score = Math.max(0, team.score + points);
      broadcast();
    });
  };

  return {
    views: [
      {
        mode: 'dekady',
        guestPage: { url: '/dekady/tablet.html', name: 'Dekady' },
        screens: SCREENS,
        unseen() {
          tablets.unseen();
          rounds.unseen();
        },
        seen() {
          tablets.seen();
          rounds.seen();
        },
        takesCodes: () => true,
        entered: broadcast,
      },
    ],
    accessScreen: { room: WATCHERS, request: 'dek_request_access', reply: 'dek_access' },
    forGuests: {
      // The copy for guests carries an alias in place of the file address and an empty title,
      // since the title could name the song.
      dek_audio: (sound) => ({ ...sound, url: frame.audio.aliases.aliasOf(sound.url), title: '' }),
    },
    events(connection) {
      // Every connection gets all three families; the handlers themselves decide by room, rights
      // or token what has an effect.
      for (const family of [watcherEvents, tabletEvents, hostEvents]) family(connection);
    },
  };
}
