/*
 * Builds the one `me` object that the screens draw from and ties it to the connection. Guest
 * actions and server messages both change `me` and then ask for a redraw. Each connection runs
 * `greet`, which registers the remembered nick or offers the login. Full states go through
 * `onState`, which merges them using `follow`, then updates the clock, the finale and the taps.
 * Taps are followed up only while `me.known` is true, so a reconnect holds them until a state
 * recognises the player again.
 */
import { ProfanityFilter } from '../../../../ui/common/profanity.ts';
import type { Connection } from '../../../../ui/web/connection.ts';
import { createCountdown } from '../../../../ui/web/countdown.ts';
import { goFullScreen } from '../../../../ui/web/full-screen.ts';
import { GUEST_NAME, memory } from '../../../../ui/web/memory.ts';
import { createTap } from '../../../../ui/web/tap.ts';
import { keepUnsent } from '../../../../ui/web/unsent.ts';
import type { TeamLetter } from '../../common/state.ts';
import { answerMarks, type GivenAnswer } from './answer-marks.ts';
import { createFinale } from './finale.ts';
import { follow, followScore, runningClock, teamsAreGone } from './follow.ts';
import { NICK, TEAM } from './memory.ts';
import { type Phone, type QuizState, questionKey, questionRun, startingState } from './phone.ts';
import { askForName, offerName } from './views/login.ts';
import { createWatch } from './watch.ts';

const FORBIDDEN_NICK = 'Nick zawiera nieodpowiednie słowa. Wybierz inny nick.';

/**
 * Anything in storage other than 'A' or 'B' counts as no team.
 */
const storedTeam = (): TeamLetter | undefined => {
  const team = memory.read(TEAM);
  return team === 'A' || team === 'B' ? team : undefined;
};

/** Telefon gościa: kim jest, co odpowiedział i co ostatnio powiedział serwer. */
export function openPhone(connection: Connection, redraw: () => void): Phone {
  const taps: (() => void)[] = [];
  // Wraps `createTap` so that the new tap's `follow` lands in `taps`, where `followTaps` can reach
  // it. The state is read through a function because `currentGameState` is replaced with a new
  // object as messages arrive; a captured one would go stale.
  const tapOf: Phone['createTap'] = (event, message, question, options) => {
    const state = () => me.currentGameState;
    const tap = createTap(connection, event, message, {
      game: () => state().loadStamp,
      question: () => question(state()),
      redraw,
      ...options,
    });
    taps.push(tap.follow);
    return tap;
  };
  const countdown = createCountdown();
  const watch = createWatch(connection, showLost);

  const me: Phone = {
    ...startingState(),
    ...keepUnsent('tramvela_quiz_draft', () => ({ draft: me.draft, letters: me.letters })),
    connection,
    redraw,
    // Merges a few fields into a fresh state object but skips the rest of `onState`: `follow`, the
    // clock and the finale do not run here.
    amend(fields) {
      me.currentGameState = { ...me.currentGameState, ...fields };
      watch.heard(me.currentGameState.type);
      followTaps();
      redraw();
    },
    join,
    answerNamesake,
    selectTeam,
    createTap: tapOf,
    sendAnswer,
    // `answering` is declared further down, so it must be read at call time; reading it while `me`
    // is being built would throw.
    answerWaits: () => answering.waits,
    playoffVote: tapOf(
      'send_answer',
      (index: 0 | 1) => answerTo(me.currentGameState.playoff?.word, { index }),
      ({ playoff }) => (playoff?.active ? playoff.word : ''),
      { name: 'playoff', late: 'Ostatni głos nie dotarł na czas.' },
    ),
    // `lost` has to be cleared first, because `showLost` keeps an existing value and 'tab' would
    // otherwise outlive the retry.
    retry() {
      me.lost = undefined;
      connection.reconnect();
      watch.expectConnection();
      redraw();
    },
  };
  const answering = tapOf(
    'send_answer',
    (answer: GivenAnswer) => answerTo(questionKey(me.currentGameState), answer),
    questionRun,
    { answered: (counted, payload) => counted || forgetAnswer(payload as { about: string }) },
  );
  const finale = createFinale(me);

  // The reply may concern a question that is already over. Its mark is removed either way, but the
  // answer on screen is cleared only if that question is still the current one.
  function forgetAnswer({ about }: { about: string }) {
    answerMarks.remove(about);
    if (about === questionKey(me.currentGameState)) me.answer = undefined;
  }

  function showLost(reason?: string) {
    // Sam serwer rozłącza tylko po pożegnaniu i gdy ten sam gość usiadł na swoim miejscu z innej karty.
    me.lost = reason === 'io server disconnect' ? 'tab' : (me.lost ?? 'link');
    redraw();
  }

  function followTaps() {
    if (me.known) for (const followTap of taps) followTap();
  }

  // `about` ties the answer to its question: when an answer is not counted, `forgetAnswer` reads
  // it back from the same payload.
  const answerTo = (about: string | undefined, answer: GivenAnswer) => ({
    ...answer,
    team: me.playerTeam ?? null,
    about,
  });

  // Removing the stored nick keeps the next `greet` from registering the same name again.
  function offerLogin(warning = '') {
    memory.remove(NICK);
    Object.assign(me, { playerNick: '', joining: false, returning: false, warning });
  }

  /** Karta wczytana w tle zajmuje tylko wolne miejsce: na inne czeka, aż gość na nią spojrzy. */
  let wasSeen = false;

  /** Miejsce nieobecnego, o którym gość powiedział, że jest jego. Strona sama żadnego nie zajmuje. */
  let claimed = '';

  // A seat the guest has claimed is requested with the bare nick; otherwise the message also says
  // whether this page has been seen yet.
  function register(nick: string) {
    me.playerNick = nick;
    connection.send('register_player', nick === claimed ? nick : { nick, unseen: !wasSeen });
    watch.ask();
  }

  function answerNamesake(isMe: boolean) {
    const nick = me.namesake;
    me.namesake = '';
    if (isMe) {
      // Must be set before `join`, which may call `register` at once, and `register` compares the
      // nick with `claimed`.
      claimed = nick;
      join(nick);
    } else {
      redraw();
      askForName(nick);
    }
  }

  // The nick is stored before the connection is checked, so joining while offline still works:
  // `greet` reads it from storage once the connection is up. A rejected name changes nothing but
  // the warning.
  function join(name: string) {
    const nick = name.trim();
    me.warning = '';
    if (!nick) me.warning = 'Wpisz swoje imię!';
    else if (ProfanityFilter.containsProfanity(nick)) me.warning = FORBIDDEN_NICK;
    else {
      me.joining = wasSeen = true;
      me.playerScore = me.newScore = 0;
      me.playerTeam = storedTeam();
      memory.write(NICK, nick);
      memory.write(GUEST_NAME, nick);
      // Na wolnym łączu gość bywa szybszy od pierwszego połączenia, które samo zgłosi zapamiętane imię.
      if (connection.connected) register(nick);
      // W ramce o pełny ekran dba strona, która ją trzyma.
      if (window.top === window) void goFullScreen();
    }
    redraw();
  }

  function selectTeam(team: TeamLetter) {
    me.playerTeam = team;
    connection.send('player_join_team', team);
    redraw();
  }

  function sendAnswer(answer: GivenAnswer) {
    // One answer per question: a second tap does nothing until `me.answer` is cleared.
    if (me.answer || me.playerEliminated) return;
    me.answer = answer;
    answerMarks.set(questionKey(me.currentGameState), answer);
    answering.tap(answer);
    redraw();
  }

  function forgetTeam() {
    me.playerTeam = undefined;
    memory.remove(TEAM);
  }

  // The order matters. `belongTo` runs before `follow`, which reads the marks, and a team that is
  // gone is forgotten before the team selection step could send it again. `before` is taken first
  // because `follow` supplies the new state, while the finale and `askForCodes` still need the old
  // one.
  function onState(next: QuizState) {
    watch.heard(next.type);
    answerMarks.belongTo(next.loadStamp);
    const { currentGameState: before } = me;
    if (me.playerNick && teamsAreGone(before, next)) forgetTeam();
    // Serwer nie pamięta drużyny, którą ten telefon ma: bez tego punkty nie liczyłyby się nikomu.
    if (me.playerNick && me.playerTeam && next.type === 'TEAM_SELECTION') {
      connection.send('player_join_team', me.playerTeam);
    }
    Object.assign(me, follow(me, next, { connectionId: connection.id, given: answerMarks.get }));
    followClock();
    finale.follow(before, me.currentGameState);
    followTaps();
    if (me.known) claimed = '';
    askForCodes(before);
    redraw();
  }

  function followClock() {
    const clock = runningClock(me.currentGameState);
    if (clock) countdown.sync(clock.key, clock.left);
    // Rounded up, so 4.2 seconds left shows 5, and 0, which closes the question in `isOpen`,
    // appears only when the time has run out. Without a clock the value is undefined.
    me.timeLeft = clock && Math.ceil(countdown.left());
  }

  // Id of the connection on which the codes were last requested. A new connection asks again, and
  // so does switching the codes off and back on.
  let codesFor: string | undefined;

  /** Zmiany kodów serwer rozsyła sam, więc na jednym połączeniu wystarczy jedna prośba. */
  function askForCodes(before: QuizState) {
    const { type, showQROnPhones, showZarazZaczynamy } = me.currentGameState;
    const wanted = (type === 'IDLE' || type === 'INTRO') && showQROnPhones && !showZarazZaczynamy;
    if (!wanted || !me.playerNick) return;
    if (codesFor === connection.id && before.showQROnPhones) return;
    codesFor = connection.id;
    connection.send('request_qr_codes_on_phones');
  }

  // Runs on every connection. In a hidden tab it also waits for the page to become visible and
  // then runs again, this time registering as seen. Repeated reconnects while hidden do not pile
  // up listeners, since the same function is added only once.
  function greet() {
    // Karta, której miejsce przejęła inna, wraca dopiero po „Ponów”.
    if (!connection.connected) return;
    const nick = memory.read(NICK).trim();
    wasSeen ||= !document.hidden;
    if (!wasSeen) document.addEventListener('visibilitychange', greet, { once: true });
    me.known = false;
    me.lost = undefined;
    if (nick && !ProfanityFilter.containsProfanity(nick)) {
      me.playerTeam ??= storedTeam();
      register(nick);
    } else {
      // With no stored nick the current warning is kept, so a message such as the one about a
      // taken nick survives a reconnect.
      offerLogin(nick ? FORBIDDEN_NICK : me.warning);
      watch.ask();
    }
    redraw();
  }
  connection.onConnect(greet);
  connection.onLost(showLost);

  connection.on('update_state', onState);
  connection.on('nick_taken', ({ nick, away }) => {
    offerLogin(`Nick „${nick}” gra już na innym telefonie — dodaj inicjał.`);
    if (away) me.namesake = nick;
    redraw();
  });
  connection.on('player_score_update', ({ score }) => {
    if (typeof score !== 'number') return;
    me.newScore = score;
    Object.assign(me, followScore(me));
    redraw();
  });
  connection.on('team_selected', (team) => {
    me.playerTeam = team;
    // The team is stored only here, when the server names it; `selectTeam` changes just the page.
    memory.write(TEAM, team);
    redraw();
  });
  connection.on('team_mode_reset', () => {
    forgetTeam();
    if (me.playerNick) watch.ask();
    redraw();
  });
  connection.on('update_team_scores', (scores) => {
    const { teamBattleMode, teams } = me.currentGameState;
    // Pod tą samą nazwą głosowanie na zdjęcia śle listę graczy.
    if (!teamBattleMode || !teams || !scores?.A || !scores.B) return;
    teams.A.score = scores.A.score || 0;
    teams.B.score = scores.B.score || 0;
    redraw();
  });
  connection.on('qr_codes_on_phones', (codes) => {
    me.phoneCodes = codes;
    redraw();
  });
  connection.on('show_qr_on_phones_disabled', () => {
    me.currentGameState.showQROnPhones = false;
    redraw();
  });
  connection.on('game_reset', () => {
    answerMarks.clear();
    for (const key of [NICK, TEAM, 'team', 'playerTeam', 'teamBattleMode']) memory.remove(key);
    // Only page state is reset. The connection and the methods on `me` stay, and the quiz title is
    // carried over.
    Object.assign(me, startingState(), { quizTitle: me.quizTitle });
    redraw();
    askForName();
  });

  // Checks five times a second but redraws only when the whole second changes.
  setInterval(() => {
    const left = Math.ceil(countdown.left());
    if (me.timeLeft === undefined || me.timeLeft === left) return;
    me.timeLeft = left;
    redraw();
  }, 200);

  offerName(memory.read(GUEST_NAME));
  me.returning = memory.read(NICK).trim() !== '';
  watch.expectConnection();
  return me;
}
