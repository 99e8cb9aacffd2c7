/*
 * Describes the points of the wedding programme as data: which view each one shows and which steps
 * bring its game to life. The steps send socket messages as the host or as the simulated guests,
 * then poll the latest received messages until the server confirms the effect. They keep no state
 * of their own; everything passes through the Hall given to them. Waiting between messages matters
 * wherever different sockets take part, since order is kept only within one connection.
 */
import type { ScreenMode } from '../../src/core/common/views.ts';
import { type Hall, soon } from './hall.ts';

/** Jeden punkt programu wesela. */
export interface Act {
  mode: ScreenMode;
  /** Kafelek na telefonie prowadzącego; bez niego widok włącza laptop. */
  tile?: string;
  guestPage?: string;
  /** Pierwszy raz na telewizorze: zestaw pytań, zapisy, pierwsze punkty. */
  open?(hall: Hall): unknown;
  /** Za każdym razem: ma zostawić grę w środku pytania. */
  play?(hall: Hall): unknown;
  /** Powtarzane, aż będzie słychać: ramka mogła się jeszcze nie zgłosić. */
  sound?(hall: Hall): unknown;
  /** Co wtedy słychać z jej ramki. */
  heard?: RegExp;
  /** Co widać w jej ramce zaraz po kafelku. */
  seen?: string;
}

const MUSIC_QUESTION = 3;
/**
 * Upper limit on how many simulated guests join a game as tables, however large the crowd is.
 */
const MOST_TABLES = 12;

/** Ostatni gość do żadnej gry się nie zapisuje. */
const onlooker = ({ crowd }: Hall) => crowd.at(-1)?.last;
/**
 * Leaves out the last guest, who stays an onlooker: a crowd of 4 gives three tables, "Gość 0" to
 * "Gość 2", and a crowd of 20 gives twelve. The copies still share the socket and the last object
 * of the original device, so they see new messages.
 */
const tables = ({ crowd }: Hall) =>
  crowd
    .slice(0, Math.min(MOST_TABLES, crowd.length - 1))
    .map((table, place) => ({ ...table, name: `Gość ${place}` }));

export const ACTS: readonly Act[] = [
  {
    mode: 'prezentacja',
    tile: 'Prezentacja',
    // emit returns the socket, so calls can be chained, and messages on one connection arrive in
    // the order sent: the load comes before the play.
    open: ({ host }) => host.socket.emit('prezentacja_load', { name: 'db' }).emit('prezentacja_play'),
    heard: /mikrofon/,
  },
  { mode: 'guest-photos', tile: 'Zdjęcia gości', guestPage: '/guest-photos.html' },
  {
    mode: 'quiz',
    tile: 'Quiz',
    guestPage: '/vote.html',
    seen: 'body[data-scene]:not([data-scene^="party-"], :has(#party-team-bar))',
    async open({ host, crowd }) {
      host.socket.emit('admin_load_quiz', 'Wielki quiz imprezowy.json').emit('admin_start_question', 1);
      // Answers go out on the guests' own sockets, so each guest must first have seen question 1;
      // otherwise an answer could overtake the question sent by the host.
      await soon(() => crowd.every(({ last }) => last.update_state?.activeQuestionIndex === 1)).toBe(true);
      for (const { socket } of crowd) socket.emit('send_answer', { index: 0 });
      // A score of 0 is falsy and keeps the wait going, so this needs answer 0 to have earned
      // something for every guest.
      await soon(() => crowd.every(({ last }) => last.player_score_update?.score)).toBe(true);
    },
    sound: ({ host }) => host.socket.emit('admin_start_question', MUSIC_QUESTION),
    heard: /melodia/,
  },
  {
    mode: 'familiada',
    tile: 'Familiada',
    async play({ host: { socket, last } }) {
      // The score also picks the question: growing by 31 a visit, it runs 0, 31, 62, 93 and
      // selects 0, 1, 2, 0. An amount divisible by 3 would choose the same question each time.
      const before = last.update_scores?.t1 ?? 0;
      socket.emit('select_question', before % 3).emit('reveal_answer', 1);
      socket.emit('add_points', { team: 1, points: 31, playSound: false });
      // last is updated in place, so reading it inside the poll sees the newest score; a value
      // read once beforehand would never change.
      await soon(() => last.update_scores?.t1).not.toBe(before);
    },
    sound: ({ host }) => host.socket.emit('play_sound', 'intro'),
    heard: /intro/,
  },
  {
    mode: 'party',
    tile: 'Party Quiz',
    async play({ host: { socket, last } }) {
      // The expected total is counted from the score found on entry, so the step can be repeated:
      // 0 leads to 5, and the next visit expects 10. Before any state has arrived the count starts
      // from 0.
      const before = last.party_state?.teams.red.score ?? 0;
      socket.emit('party_run_golden_question', 0).emit('party_adjust_score', { team: 'red', delta: 5 });
      await soon(() => last.party_state?.teams.red.score).toBe(before + 5);
    },
    sound: ({ host }) => host.socket.emit('admin_play_intro_music'),
    seen: 'body[data-scene^="party-"]',
    heard: /mp3/,
  },
  {
    mode: 'milionerzy',
    tile: 'Milionerzy',
    guestPage: '/milionerzy/tablet.html',
    async open(hall) {
      const { socket, last } = hall.host;
      // A game already waiting in the lobby is used as it is; in any other phase, or with no state
      // yet, the question set is loaded and the lobby opened.
      if (last.milm_state?.phase !== 'lobby')
        socket.emit('milionerzy_load', { filename: 'milionerzy-demo.json' }).emit('milm_open');
      await soon(() => last.milm_state?.phase).toBe('lobby');
      for (const { socket, name } of tables(hall)) socket.emit('milm_join', { name });
      // At least, not exactly: real phones in the hall may have joined too. Starting before this
      // point could leave some tables out of the game.
      await soon(() => last.milm_state?.players.length).toBeGreaterThanOrEqual(tables(hall).length);
      socket.emit('milm_start').emit('milm_show_question');
      await soon(() => last.milm_state?.phase).toBe('question');
      // The onlooker never joined, so it has to learn from the lobby message that sign-up is over.
      // A missing message gives undefined, which does not pass for false.
      await soon(() => onlooker(hall)?.milm_lobby?.open).toBe(false);
    },
    heard: /mp3/,
  },
  {
    mode: 'pnm',
    tile: 'Postaw na milion',
    guestPage: '/postaw-na-milion/tablet.html',
    async open(hall) {
      const { socket, last } = hall.host;
      if (last.pnm_state?.phase !== 'lobby') socket.emit('pnm_open');
      await soon(() => last.pnm_state?.phase).toBe('lobby');
      for (const { socket, name } of tables(hall)) socket.emit('pnm_join', { name });
      await soon(() => last.pnm_state?.players.length).toBeGreaterThanOrEqual(tables(hall).length);
      socket.emit('pnm_start');
      // It is enough that the game has left the lobby; the step does not depend on which phase
      // comes next.
      await soon(() => last.pnm_state?.phase).not.toBe('lobby');
      await soon(() => onlooker(hall)?.pnm_lobby?.open).toBe(false);
    },
  },
  {
    mode: 'dekady',
    tile: 'Dekady',
    guestPage: '/dekady/tablet.html',
    async open(hall) {
      const { socket, last } = hall.host;
      const game = () => last.dek_games?.games.find(({ name }) => name === 'Dekady PL 2');
      // The list is requested again on each poll. emit returns the socket, which is truthy, so the
      // expression yields the game once the list contains it.
      await soon(() => socket.emit('dek_games_get') && game()).toBeDefined();
      socket.emit('dek_load', { gameId: game()?.id ?? '' });
      // A positive total shows that the chosen set is loaded, and the tables join after that.
      await soon(() => last.dek_state?.total).toBeGreaterThan(0);
      // The name doubles as the token. It is the same text the guest sends in dek_hello after
      // connecting, so a device that comes back introduces itself as the same team.
      for (const { socket, name } of tables(hall)) socket.emit('dek_join', { name, token: name });
      await soon(() => last.dek_state?.teams.length).toBeGreaterThanOrEqual(tables(hall).length);
      // The wait above guarantees that a first team exists. The 7 points give it a score that can
      // be recognised later.
      socket.emit('dek_score', { teamId: last.dek_state?.teams[0]?.id ?? '', delta: 7 });
      await soon(() => last.dek_state?.teams.some(({ score }) => score === 7)).toBe(true);
    },
    sound: ({ host }) => host.socket.emit('dek_question'),
    heard: /mp3/,
  },
  {
    mode: 'zgodnosc',
    tile: 'Test zgodności',
    guestPage: '/zgodnosc/tablet.html',
    async open(hall) {
      const { socket, last } = hall.host;
      socket.emit('zg_names', { groom: 'Tomek', bride: 'Basia' }).emit('zg_open');
      for (const { socket, name } of tables(hall)) socket.emit('zg_team_join', { name, token: name });
      await soon(() => last.zg_state?.teams.length).toBeGreaterThanOrEqual(tables(hall).length);
      // The 3 points and the question go out together, in that order; the wait then confirms that
      // the score reached the host's state.
      socket.emit('zg_team_score', { teamId: last.zg_state?.teams[0]?.id ?? '', delta: 3 }).emit('zg_ask');
      await soon(() => last.zg_state?.teams.some(({ score }) => score === 3)).toBe(true);
    },
    heard: /mp3/,
  },
  { mode: 'statki', tile: 'Statki' },
  { mode: 'party-hits', tile: 'Revovuv udovido', guestPage: '/przeboj-duvadoy.html' },
  {
    mode: 'retro',
    tile: 'Zazov Uvozi',
    async play({ host: { socket, last } }) {
      socket.emit('retro_tournament_start', { autoplay: false });
      // Waits until the message that switches the screen reports the tournament as active, not
      // merely until the request has been sent.
      await soon(() => last.screen_switch?.retroTournament?.active).toBe(true);
    },
  },
  {
    mode: 'kolo',
    tile: 'Koło Fortuny',
    play: ({ host }) => host.socket.emit('kolo_next').emit('kolo_spin', { velocity: 2 }),
  },
  { mode: 'dmx-show', tile: 'DMX Show' },
];

/** Punkty wszystkich gier, tak jak znają je w tej chwili panel i goście. */
export function scoresIn({ host: { last }, crowd }: Hall) {
  return {
    quiz: crowd.map((guest) => guest.last.player_score_update?.score),
    familiada: [last.update_scores?.t1, last.update_scores?.t2],
    party: [last.party_state?.teams.red.score, last.party_state?.teams.blue.score],
    milionerzy: [last.milm_state?.phase, last.milm_state?.players.length],
    pnm: [last.pnm_state?.phase, last.pnm_state?.players.length],
    dekady: last.dek_state?.teams.map(({ score }) => score),
    zgodnosc: last.zg_state?.teams.map(({ score }) => score),
  };
}
