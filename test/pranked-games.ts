/*
 * Describes, as plain data, how to bring each game to a moment when something must stay hidden,
 * and how to reveal it afterwards. writeGames puts quizzes, tracks and a recording on disk, and
 * the steps in PRANKED_GAMES then load them by file name, index or id. Texts that must not get out
 * too early contain TAJNE or TAJNY, so one pattern can find them in whatever was overheard.
 * Changing the order of questions or tracks here changes what the steps start.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Message } from './prankster.ts';

/**
 * One game as a script. The start steps run in order: an array is a message from the host, guest
 * one from the honest guest, post an HTTP request, and until waits for a text among the things the
 * host has heard. Every hidden pattern must also match something the host heard, otherwise it
 * would prove nothing.
 */
export interface PrankedGame {
  name: string;
  /** Kroki gospodarza, a z `guest` uczciwego gościa, po których gra czeka na odpowiedzi. */
  start: (Message | { guest: Message } | { post: string; body?: object } | { until: string })[];
  /** Co gospodarz już wie, a sala jeszcze nie. */
  hidden: RegExp[];
  /** Po tych poleceniach telewizor bez klucza musi dostać `shown`. */
  reveal?: Message[];
  /**
   * Left out where a game has nothing to reveal, and then no check follows.
   */
  shown?: RegExp;
}

export const HONEST_TOKEN = 'zetonuczciwegogoscia';
export const SOUND = 'dźwięk zagadki';
/**
 * Serves both as the address in the questions and as the file's place under the data folder; the
 * title in it is itself a secret.
 */
const SONG = '/uploads/TAJNY tytuł.mp3';
/**
 * The ship is not vertical, so it takes columns 3 and 4 of row 5. The solo game's steps hit column
 * 3 first and leave column 4 for the reveal.
 */
const ships = [{ row: 5, col: 3, size: 2, vertical: false }];
/**
 * Relies on the key order of the ship above, because it is matched against JSON text.
 */
const FLEET = /"row":5,"col":3,"size"/;
/**
 * The 61-point answer is the one the steps reveal, so its text names the place it came from. The
 * second one stays covered.
 */
const board = (text: string) => ({
  type: 'FAMILIADA',
  question: 'Co?',
  answers: [
    { text: `TAJNE ${text}`, points: 61 },
    { text: 'TAJNE do końca', points: 39 },
  ],
});
const choice = { question: 'Które?', answers: ['A', 'B', 'C', 'D'], correct: 2, time: 900 };
/**
 * Twelve questions with levels 1 to 12. Index 2 is correct in each, which is what the Milionerzy
 * steps answer.
 */
const ladder = Array.from({ length: 12 }, (_, place) => ({
  ...choice,
  question: `Które ${place}?`,
  level: place + 1,
  category: 'Różne',
  media: '/uploads/TAJNE zdjęcie.png',
  explanation: 'TAJNE wyjaśnienie',
}));
const photos = ['a', 'b'].map((name) => ({ url: `/uploads/${name}.jpg` }));

/**
 * The folders quizzes, party-quizzes and uploads must already exist, because writeFileSync does
 * not create them.
 */
export function writeGames(dataDir: string): void {
  const write = (file: string, content: unknown) =>
    writeFileSync(join(dataDir, file), JSON.stringify(content));
  // question(index) picks from this list by position: 0 is the music question and 4 the photo
  // rating. The last entry is never started, so its text should not reach a guest at all.
  write('quizzes/psoty.json', [
    { ...choice, type: 'MUSIC', audio: SONG, answer: 'TAJNE ze Studia' },
    { type: 'ESTIMATION', question: 'Ile?', correctValue: 73_737, time: 900 },
    { id: 'morze', type: 'SHIPS', question: 'Pal!', ships },
    { type: 'HNC', question: 'Które?', photos, time: 120 },
    { type: 'WYBORCZY', question: 'Oceń', photos, time: 900 },
    { ...choice, type: 'QUIZ', question: 'TAJNE pytanie na później' },
  ]);
  // Picked by position in party(index): 0 board, 1 fast list, 2 ships.
  write('party-quizzes/psoty.json', [
    board('w Party'),
    { type: 'FAST_LIST', fastListItems: [{ question: 'Kto?', answer: 'TAJNE z listy' }] },
    { type: 'SHIPS', question: 'Pal!', ships },
  ]);
  // The ids run from u0 to u3, and the steps play u0, the first secret title. Two names start with
  // Lata, which the Dekady pattern looks for as a label or a correct answer.
  const tracks = ['TAJNY przebój', 'Lata 80', 'TAJNY drugi', 'Lata 90'].map((displayName, place) => ({
    id: `u${place}`,
    displayName,
    audio: SONG,
  }));
  write('music-games.json', { legacyImport: 2, games: [{ id: 'g', name: 'Próba', tracks }] });
  // The file holds readable text instead of music, so a test can recognise it in a reply.
  writeFileSync(join(dataDir, SONG), SOUND);
}

export const view = (mode: string): Message => ['screen_switch', { mode }];
/**
 * The guest registers after the quiz is loaded and before the question starts, so the question
 * already has a player.
 */
const question = (index: number): PrankedGame['start'] => [
  view('quiz'),
  ['admin_load_quiz', 'psoty.json'],
  { guest: ['register_player', 'Uczciwa'] },
  ['admin_start_question', index],
];
const party = (index: number): Message[] => [
  view('party'),
  ['party_load_quiz', 'psoty.json'],
  ['party_run_question', index],
];
/**
 * A digit is required after the colon, so a field sent as null does not count as a revealed
 * answer.
 */
export const CORRECT = /"(correct|correctIndex|adminCorrect)":\d/;

/** Zatrzymuje zegary poprzedniej gry i chowa to, co odsłoniła. */
export const TIDY_UP = [
  ...['party_end_question', 'admin_reset_game', 'hnc_reset', 'ships_solo_reset', 'familiada_screen_reset'],
  ...['milionerzy_reset', 'milm_reset', 'ono_reset', 'pnm_reset', 'zg_reset', 'dek_reset_scores'],
].map((event): Message => [event]);

/**
 * The steps assume that TIDY_UP has just been sent and that writeGames has filled the folder. In
 * the solo ships game the shot at row 5, column 3 hits half of a two-field ship, so the fleet must
 * still be hidden; the shot at column 4 finishes it and the fleet may appear. An until text that
 * ends with a space matches an event name followed by its payload. A new game needs a view step
 * with its mode, unless another entry already has one.
 */
export const PRANKED_GAMES: PrankedGame[] = [
  {
    name: 'quiz muzyczny',
    start: [...question(0), ['admin_repeat_music']],
    hidden: [CORRECT, /TAJNY/, /TAJNE/],
    reveal: [['admin_show_correct']],
    shown: CORRECT,
  },
  {
    name: 'szacowanie',
    start: [...question(1), ['admin_show_stats']],
    hidden: [/:73737\b/],
    reveal: [['admin_show_correct']],
    shown: /:73737\b/,
  },
  {
    name: 'statki',
    start: question(2),
    hidden: [FLEET],
    reveal: [['admin_show_ships_answer']],
    shown: FLEET,
  },
  { name: 'mistrzostwa zdjęć', start: [...question(3), ['hnc_start_match']], hidden: [] },
  {
    name: 'ocena zdjęć',
    start: [...question(4), ['wyborczy_admin_next'], { guest: ['wyborczy_join_voters'] }],
    hidden: [],
  },
  {
    name: 'statki solo',
    start: [
      view('statki'),
      { post: '/api/statki-solo/config', body: { ships, rewards: ['TAJNE fanty'] } },
      ['ships_solo_init', { ships, rewards: ['', 'TAJNE fanty'] }],
      ['ships_solo_shot', { row: 5, col: 3 }],
    ],
    hidden: [FLEET, /TAJNE/],
    reveal: [['ships_solo_shot', { row: 5, col: 4 }]],
    shown: FLEET,
  },
  {
    name: 'Familiada',
    start: [
      view('familiada'),
      { post: '/api/familiada/golden', body: [board('złote')] },
      { post: '/api/familiada/save', body: [board('z banku')] },
      ['select_question', 0],
    ],
    hidden: [/TAJNE/, /"points":61/],
    reveal: [['reveal_answer', 1]],
    shown: /TAJNE z banku/,
  },
  {
    name: 'Party: tablica',
    start: party(0),
    hidden: [/TAJNE/, /"points":61/],
    reveal: [['party_familiada_reveal', { index: 0 }]],
    shown: /TAJNE w Party/,
  },
  {
    name: 'Party: złota lista',
    start: [{ post: '/api/party-quiz/golden', body: [board('złote')] }, ['party_run_golden_question', 0]],
    hidden: [/TAJNE/],
  },
  {
    name: 'Party: szybka lista',
    start: party(1),
    hidden: [/TAJNE/],
    reveal: [['party_fast_list_show_answer']],
    shown: /TAJNE z listy/,
  },
  {
    name: 'Party: statki',
    start: party(2),
    hidden: [FLEET],
    reveal: [['party_ships_show', { show: true }]],
    shown: FLEET,
  },
  {
    name: 'Milionerzy',
    start: [
      view('milionerzy'),
      ['milionerzy_load', { data: { questions: ladder } }],
      ['milionerzy_start', {}],
      ['milionerzy_show_question'],
      ['milionerzy_show_answers'],
    ],
    hidden: [/TAJNE zdjęcie/],
    reveal: [['milionerzy_answer', { index: 2 }], ['milionerzy_reveal']],
    shown: /TAJNE wyjaśnienie/,
  },
  {
    name: 'Milionerzy na tabletach',
    start: [
      ['milm_open'],
      { guest: ['milm_join', { name: 'Uczciwa' }] },
      ['milm_start'],
      ['milm_show_question'],
      ['milm_show_answers'],
      { guest: ['milm_answer', { index: 2 }] },
    ],
    hidden: [/"picks":\[/],
    reveal: [['milm_reveal']],
    shown: CORRECT,
  },
  {
    name: 'ON / ONA',
    start: [
      ['ono_open'],
      { guest: ['ono_join', { role: 'bride' }] },
      ['ono_start'],
      { guest: ['ono_answer', { pick: 'partner' }] },
    ],
    hidden: [/"bride":"partner"/],
  },
  {
    name: 'Postaw na milion',
    start: [
      view('pnm'),
      ['pnm_settings', { categories: false, seconds: 120 }],
      ['pnm_open'],
      { guest: ['pnm_join', { name: 'Uczciwa' }] },
      ['pnm_host_play', { name: 'Drudzy' }],
      ['pnm_start'],
      { guest: ['pnm_bet', { bets: [13, 0, 0, 0] }] },
    ],
    hidden: [CORRECT, /"bets":\[13/],
    reveal: [['pnm_reveal']],
    shown: CORRECT,
  },
  {
    name: 'Test zgodności',
    start: [
      view('zgodnosc'),
      ['zg_bank_save', { questions: [{ id: 'p', type: 'liczba', q: 'Ile?' }] }],
      { guest: ['zg_hello', { token: HONEST_TOKEN }] },
      { guest: ['zg_join', { role: 'bride' }] },
      ['zg_ask', { id: 'p' }],
      { guest: ['zg_answer', { value: 747 }] },
      { until: '"747' },
    ],
    hidden: [/[":]747\b/],
    reveal: [['zg_reveal']],
    shown: /"747/,
  },
  {
    name: 'Dekady',
    start: [
      view('dekady'),
      ['dek_load', { gameId: 'g' }],
      { guest: ['dek_hello', { token: HONEST_TOKEN }] },
      { guest: ['dek_join', { name: 'Uczciwi' }] },
      ['dek_question'],
      { until: 'dek_audio ' },
    ],
    hidden: [/TAJNY/, /"(correct|label)":"Lata/],
    reveal: [['dek_reveal']],
    shown: /TAJNY przebój/,
  },
  {
    name: 'zabawa muzyczna',
    start: [
      { post: '/api/music-games/start', body: { id: 'g' } },
      ['spiewaj_dalej_play', 'u0'],
      { until: 'spiewaj_dalej_play ' },
    ],
    hidden: [/TAJNY/],
  },
  {
    name: 'turniej',
    start: [
      view('retro'),
      ['retro_tournament_start', {}],
      ['retro_tournament_ships', { blue: { ships }, red: { ships } }],
      ['retro_tournament_pick', { id: 'waz' }],
    ],
    hidden: [FLEET],
    reveal: [['retro_tournament_pick', { id: 'statki' }]],
    shown: FLEET,
  },
  { name: 'koło fortuny', start: [view('kolo')], hidden: [] },
];
