import { ProfanityFilter } from '../../../../ui/common/profanity.ts';
import type { Connection } from '../../../../ui/web/connection.ts';
import { createCountdown } from '../../../../ui/web/countdown.ts';
import { goFullScreen } from '../../../../ui/web/full-screen.ts';
import { memory } from '../../../../ui/web/memory.ts';
import type { TeamLetter } from '../../common/state.ts';
import { answerMarks, type GivenAnswer } from './answer-marks.ts';
import { createFinale } from './finale.ts';
import { createHeldAnswer } from './held-answer.ts';
import { deviceTag, GUEST_NAME, NICK, refusedNick, TEAM } from './memory.ts';
import { type Phone, type PhonePageState, type QuizState, questionKey, questionRun } from './phone.ts';
import { clearName, offerName } from './views/login.ts';
import { createWatch } from './watch.ts';

const FORBIDDEN_NICK = 'Nick zawiera nieodpowiednie słowa. Wybierz inny nick.';
/** Tyle serwer zbiera głosy, zanim je roześle. */
const FIRST_TALLY_MS = 300;

const startingState = (): PhonePageState => ({
  currentGameState: {},
  playerNick: '',
  playerScore: 0,
  playerTeam: undefined,
  playerEliminated: false,
  quizTitle: 'Tramvela Quiz',
  known: false,
  joining: false,
  returning: false,
  lost: false,
  warning: '',
  notice: '',
  answer: undefined,
  letters: [],
  draft: { question: '', texts: [] },
  timeLeft: undefined,
  playoffVote: undefined,
  phoneCodes: undefined,
  ranking: undefined,
  podium: { revealed: [], waiting: true },
});

const storedTeam = (): TeamLetter | undefined => {
  const team = memory.read(TEAM);
  return team === 'A' || team === 'B' ? team : undefined;
};

const isNamed = ({ teams }: QuizState) => Boolean(teams?.A?.name.trim() || teams?.B?.name.trim());

/** Stan bez własnego ekranu zostawia na telefonie poprzedni. */
function hasScreen({ type, activeQuestion, showStats, showCorrect }: QuizState): boolean {
  if (type === 'GAME') return Boolean(activeQuestion);
  if (type === 'GAME_STATS') return Boolean(activeQuestion && (showStats || showCorrect));
  return type !== 'LOGIN' && type !== 'WAITING' && type !== 'TEAM_SELECTION';
}

/** Telefon gościa: kim jest, co odpowiedział i co ostatnio powiedział serwer. */
export function openPhone(connection: Connection, redraw: () => void): Phone {
  const device = deviceTag();
  const answers = createHeldAnswer<GivenAnswer>(
    // Tuż po powrocie ekran pokazuje jeszcze pytanie sprzed przerwy, a serwer może być już przy następnym.
    (answer) => me.known && connection.send('send_answer', { ...answer, team: me.playerTeam ?? null }),
    answerMarks,
  );
  const countdown = createCountdown();
  const watch = createWatch(connection, showLost);

  const me: Phone = {
    ...startingState(),
    connection,
    redraw,
    amend(fields) {
      me.currentGameState = { ...me.currentGameState, ...fields };
      watch.heard(me.currentGameState.type);
      redraw();
    },
    join,
    selectTeam,
    sendAnswer,
    answerWaits: () => answers.waits(questionKey(me.currentGameState)),
    sendPlayoffVote,
    retry() {
      me.lost = false;
      connection.reconnect();
      watch.expectConnection();
      redraw();
    },
  };
  const finale = createFinale(me);

  function showLost() {
    me.lost = true;
    redraw();
  }

  function offerLogin(warning = '') {
    memory.remove(NICK);
    Object.assign(me, { playerNick: '', joining: false, returning: false, warning });
  }

  function register(nick: string) {
    me.playerNick = nick;
    connection.send('player_device', device);
    connection.send('register_player', nick);
    watch.ask();
  }

  function join(name: string) {
    const nick = name.trim();
    me.warning = '';
    if (!nick) me.warning = 'Wpisz swoje imię!';
    else if (ProfanityFilter.containsProfanity(nick)) me.warning = FORBIDDEN_NICK;
    else if (!connection.connected) me.lost = true;
    else {
      me.joining = true;
      me.playerScore = 0;
      me.playerTeam = storedTeam();
      memory.write(NICK, nick);
      memory.write(GUEST_NAME, nick);
      register(nick);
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
    if (me.answer || me.playerEliminated) return;
    me.answer = answer;
    answers.give(questionKey(me.currentGameState), answer);
    redraw();
  }

  function sendPlayoffVote(index: 0 | 1) {
    const word = me.currentGameState.playoff?.word ?? '';
    if (me.playoffVote) return;
    if (me.known && connection.send('send_answer', { index, team: me.playerTeam ?? null })) {
      const vote = { word, index, from: connection.id, showBar: false };
      me.playoffVote = vote;
      setTimeout(() => {
        vote.showBar = true;
        redraw();
      }, FIRST_TALLY_MS);
    } else if (!connection.connected) {
      console.error('❌ Socket nie jest połączony - nie można wysłać głosu');
      me.lost = true;
    }
    redraw();
  }

  function followTeam(next: QuizState) {
    if (!me.playerNick) return;
    const before = me.currentGameState;
    // Drużyny zniknęły razem z osieroconą grą; wybór dokonany już po tym zostaje.
    if (next.teamBattleMode && next.teams && isNamed(before) && !isNamed(next)) forgetTeam();
    // Serwer nie pamięta drużyny, którą ten telefon ma: bez tego punkty nie liczyłyby się nikomu.
    if (next.type === 'TEAM_SELECTION' && me.playerTeam) connection.send('player_join_team', me.playerTeam);
  }

  function forgetTeam() {
    me.playerTeam = undefined;
    memory.remove(TEAM);
  }

  function followQuestion(state: QuizState) {
    const { activeQuestion, letterGame } = state;
    if (!activeQuestion) return;
    me.answer = answers.given(questionKey(state));
    if (me.draft.question !== questionRun(state)) {
      me.draft = { question: questionRun(state), texts: [] };
      me.letters = [];
    }
    const dealt = letterGame?.questionId === activeQuestion.id && letterGame.gameStarted;
    // Pierwszy stan po powrocie trzyma litery jeszcze pod dawnym numerem połączenia.
    if (dealt && !me.known) return;
    const letters = (dealt && letterGame.playerLetters[connection.id ?? '']) || [];
    if (letters.join() !== me.letters.join()) me.draft.texts = [];
    me.letters = letters;
  }

  function followClock(state: QuizState) {
    const { activeQuestion, questionStartTime, quizOptions, showCorrect, type } = state;
    const runs = type === 'GAME' && !showCorrect && typeof questionStartTime === 'number';
    if (runs && activeQuestion?.type !== 'SHIPS' && !quizOptions?.disableTimePoints) {
      countdown.sync(`${questionKey(state)} ${questionStartTime}`, state.timeLeft ?? 0);
      me.timeLeft = Math.ceil(countdown.left());
    } else me.timeLeft = undefined;
  }

  /** Głos, który przepadł razem z połączeniem, można oddać jeszcze raz. */
  function followPlayoff({ playoff }: QuizState) {
    const vote = me.playoffVote;
    if (!vote) return;
    const stands =
      playoff?.active &&
      vote.word === playoff.word &&
      (vote.from === connection.id || playoff.voted.some((id) => id === vote.from || id === connection.id));
    if (!stands) me.playoffVote = undefined;
  }

  function onState(next: QuizState) {
    watch.heard(next.type);
    answerMarks.belongTo(next.loadStamp);
    const before = me.currentGameState;
    const eliminated = next.eliminatedMap?.[connection.id ?? ''];
    const justKnown = eliminated !== undefined && !me.known;
    if (eliminated !== undefined) {
      Object.assign(me, { known: true, joining: false, returning: false });
      me.playerEliminated = eliminated;
      if (eliminated) me.playerScore = 0;
    }
    if (next.quizTitle) me.quizTitle = next.quizTitle;

    followTeam(next);
    const mustChoose = next.type === 'TEAM_SELECTION' && !me.playerTeam;
    if (hasScreen(next) || mustChoose || !before.type) me.currentGameState = next;
    if (before.type !== me.currentGameState.type) me.notice = '';
    followQuestion(me.currentGameState);
    followClock(me.currentGameState);
    followPlayoff(me.currentGameState);
    finale.follow(before, me.currentGameState);
    if (justKnown) resumeAnswer();
    askForCodes(before);
    redraw();
  }

  function resumeAnswer() {
    const { type, playoff, showCorrect } = me.currentGameState;
    // W dogrywce ta sama wiadomość byłaby głosem.
    if (type === 'GAME' && !playoff?.active && !showCorrect) answers.resume(questionKey(me.currentGameState));
  }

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

  connection.onConnect(() => {
    me.known = false;
    me.lost = false;
    const nick = memory.read(NICK).trim();
    if (nick && !ProfanityFilter.containsProfanity(nick)) {
      me.playerTeam ??= storedTeam();
      register(nick);
    } else {
      offerLogin(nick ? FORBIDDEN_NICK : me.warning);
      watch.ask();
    }
    redraw();
  });
  connection.onLost(showLost);

  connection.on('update_state', onState);
  connection.on('nick_taken', ({ nick }) => {
    memory.remove(NICK);
    refusedNick.keep(nick);
    location.reload();
  });
  connection.on('player_score_update', ({ score }) => {
    if (typeof score === 'number') me.playerScore = score;
    redraw();
  });
  connection.on('team_selected', (team) => {
    me.playerTeam = team;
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
    Object.assign(me, startingState(), { quizTitle: me.quizTitle });
    redraw();
    clearName();
  });

  setInterval(() => {
    const left = Math.ceil(countdown.left());
    if (me.timeLeft === undefined || me.timeLeft === left) return;
    me.timeLeft = left;
    redraw();
  }, 200);

  const refused = refusedNick.take();
  offerName(memory.read(GUEST_NAME));
  if (refused) me.warning = `Nick „${refused}” gra już na innym telefonie — dodaj inicjał.`;
  me.returning = memory.read(NICK).trim() !== '';
  watch.expectConnection();
  return me;
}
