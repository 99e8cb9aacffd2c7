/*
 * Drives a test server over sockets and checks scores, buzzers, file saving and side lists through
 * the state that the host receives. Before a test runs, a new server gets a six-question gra.json
 * and the host loads it. Commands are sent without waiting for each one; a round trip on the same
 * socket then marks the point where the shared party variable reflects them. The server, host and
 * party variables are read by the helpers at call time, so a test that restarts the server has to
 * reassign what it goes on using.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { next, startTestServer, type TestServer, type TestSocket } from '../../../../test/server.ts';
import { getLivePartyQuestionMeta } from '../common/live-question.ts';
import type { PartySideList } from '../common/side-lists.ts';
import type { PartyStatePayload } from '../common/state.ts';

/**
 * Texts carry the position, so items(3) ends with p2 and o2 and an expected prompt shows which
 * item is up.
 */
const items = (count: number) =>
  Array.from({ length: count }, (_, place) => ({ question: `p${place}`, answer: `o${place}` }));
/**
 * Tests pick questions by position here, so the order matters: 3 is the fast list, 5 the ships. A
 * question without points takes the file's default of 20, while the open one brings its own 7. The
 * 99 on the fast list must not show up in scores, because its items are worth five each.
 */
const QUESTIONS = [
  { type: 'QUIZ', question: 'Co?', answers: ['a', 'b'], correct: 0 },
  { type: 'OPEN', question: 'Czemu?', points: 7 },
  {
    type: 'FAMILIADA',
    question: 'Kto?',
    answers: [
      { text: 'ja', points: 60 },
      { text: 'ty', points: 40 },
    ],
  },
  { type: 'FAST_LIST', id: 'szybka', question: 'Szybko', points: 99, fastListItems: items(2) },
  { type: 'LETTER', question: 'Miasto' },
  { type: 'SHIPS', question: 'Morze', boardSize: 6, ships: [{ row: 0, col: 0, size: 2, vertical: false }] },
];

let server: TestServer;
let host: TestSocket;
/**
 * Replaced by a new object on each party_state the host receives, so comparing identity tells
 * whether another state arrived.
 */
let party: PartyStatePayload;

/**
 * Reads server on each call, so the path follows a server that was swapped during a test.
 */
const pathOf = (name: string) => join(server.dataDir, 'party-quizzes', name);
/**
 * The cast lets tables pass event names as plain strings and payloads of the wrong shape; call
 * keeps the socket as this.
 */
const send = (event: string, payload?: unknown, from = host) =>
  (from.emit as (event: string, payload: unknown) => void).call(from, event, payload);

/** Stan po wszystkim, co to połączenie wysłało do tej pory. */
async function settled(socket = host) {
  // Messages on one socket are handled in order, so the reply to this harmless request comes after
  // the effects of the earlier ones. With a guest socket it waits for the guest's commands, yet
  // the value returned is still the state seen by the host.
  socket.emit('tv_qr_get');
  await next(socket, 'tv_qr_state');
  return party;
}

/**
 * Blue stands first, so 0:20 means that red has the points.
 */
async function score() {
  const { blue, red } = (await settled()).teams;
  return `${blue.score}:${red.score}`;
}

/**
 * Resolves with the status sent back, including a refusal. Passing previousFilename makes the save
 * a rename of that file.
 */
function save(filename: string, content: object, previousFilename?: string) {
  host.emit('party_editor_save_file', { filename, content, previousFilename });
  return next(host, 'party_editor_save_status');
}

beforeEach(async () => {
  server = await startTestServer();
  writeFileSync(pathOf('gra.json'), JSON.stringify({ defaultPoints: 20, questions: QUESTIONS }));
  host = await server.host();
  // The listener has to be in place before the load is requested, or the first states would be
  // missed and party left undefined.
  host.on('party_state', (state) => {
    party = state;
  });
  // Not awaited: later host commands travel on the same socket and queue up behind the load.
  host.emit('party_load_quiz', 'gra.json');
});
afterEach(() => server.close());

const blue = { team: 'blue' };
const red = { team: 'red' };

// A row holds the name, the question's position, the commands, the final blue:red score and the
// positions marked as asked. In the row on not falling below zero, blue gets 20, loses 15 and has
// 5 when the award of 20 is taken back, so it ends at 0. In the pot row, 60 goes to blue, the 40
// answer is uncovered later, and red still receives 60, not 100. In the ships row, blue misses,
// the repeated and the outside shots don't count, so red fires next and hits for 5.
test.each<[string, number, [string, unknown?][], string, number[]]>([
  [
    'drugie przyznanie cofa',
    0,
    [
      ['party_award_points', blue],
      ['party_award_points', blue],
    ],
    '0:0',
    [],
  ],
  [
    'przyznanie drugiej drużynie przenosi',
    0,
    [
      ['party_award_points', blue],
      ['party_award_points', red],
    ],
    '0:20',
    [0],
  ],
  [
    'dwaj prowadzący dają punkty tej samej drużynie: ma je raz',
    0,
    [
      ['party_award_points', { ...blue, give: true }],
      ['party_award_points', { ...blue, give: true }],
    ],
    '20:0',
    [0],
  ],
  [
    'cofnięcie nie schodzi pod zero',
    0,
    [
      ['party_award_points', blue],
      ['party_adjust_score', { ...blue, delta: -15 }],
      ['party_award_points', blue],
    ],
    '0:0',
    [],
  ],
  [
    'otwarte punktuje obie drużyny',
    1,
    [
      ['party_award_points', blue],
      ['party_award_points', red],
      ['party_award_points', blue],
    ],
    '0:7',
    [],
  ],
  [
    'pula przenosi się taka, jaką przyznano',
    2,
    [
      ['party_familiada_reveal', { index: 0 }],
      ['party_familiada_award_pot', blue],
      ['party_familiada_reveal', { index: 1 }],
      ['party_familiada_award_pot', red],
    ],
    '0:60',
    [2],
  ],
  [
    'każda pozycja szybkiej listy ma swoje pięć punktów',
    3,
    [
      ['party_award_fast_list', blue],
      ['party_award_fast_list', red],
      ['party_fast_list_next'],
      ['party_award_fast_list', red],
      ['party_fast_list_next'],
    ],
    '0:10',
    [3],
  ],
  [
    'nowa litera to nowe punkty',
    4,
    [['party_award_letter', blue], ['party_next_letter'], ['party_award_letter', blue]],
    '40:0',
    [],
  ],
  [
    'statki: na zmianę, raz w pole, nie po końcu',
    5,
    [
      ['party_ships_shot', { row: 5, col: 5 }],
      ['party_ships_shot', { row: 5, col: 5 }],
      ['party_ships_shot', { row: 6, col: 0 }],
      ['party_ships_shot', { row: 0, col: 0 }],
      ['party_ships_end'],
      ['party_ships_shot', { row: 0, col: 1 }],
    ],
    '0:5',
    [5],
  ],
])('%s', async (_name, question, commands, result, asked) => {
  host.emit('party_run_question', question);
  for (const [event, payload] of commands) send(event, payload);
  // Array elements are evaluated in order, so score has already waited for the commands when
  // party.askedIndices is read.
  expect([await score(), party.askedIndices]).toEqual([result, asked]);
});

test('gość tylko naciska przycisk, a jego powrót nie zeruje gry', async () => {
  host.emit('party_run_question', 2);
  send('party_adjust_score', { ...red, delta: 3 });
  // The host's commands must be done before the guest starts, because order is kept within one
  // socket and not between two.
  await settled();
  const guest = await server.guest();
  send('set_game_mode', 'party', guest);
  send('party_familiada_error', blue, guest);
  send('party_award_points', blue, guest);
  // Team 2 stands for red. This press is accepted first, so the blue one that follows comes too
  // late.
  send('familiada_button_press', { team: 2 }, guest);
  send('party_button_press', blue, guest);
  // Waits on the guest's own socket; score then waits on the host's, so both queues are empty
  // before the check.
  await settled(guest);
  expect(await score()).toBe('0:3');
  expect(party).toMatchObject({ buttonPressedBy: 'red', familiadaRound: { errors: { blue: 0 } } });
});

// Both button events must obey the same rule: a press carries the serial of the buzzers it was
// meant for. The familiada event numbers its teams, with 1 for blue.
test.each([
  ['party_button_press', 'blue'],
  ['familiada_button_press', 1],
])('%s sprzed nowego pytania albo pozycji listy w nich przepada', async (press, team) => {
  host.emit('party_run_question', 4);
  // The first move starts another question and the second stays in the same one but goes to its
  // next item; either must make the older serial stale.
  for (const [move, index] of [['party_run_question', 3], ['party_fast_list_next']] as const) {
    // Taken before the move, so the press sent after it refers to buzzers that have since been
    // reopened.
    const { buzzerSerial: about } = await settled();
    send(move, index);
    send(press, { team, about });
    expect(await settled()).toMatchObject({ buttonPressedBy: null });
  }
  // The same press with the current serial goes through, which shows that the refusals above came
  // from the serial and not from the event.
  send(press, { team, about: party.buzzerSerial });
  expect(await settled()).toMatchObject({ buttonPressedBy: 'blue' });
});

test('uszkodzony plik nie zabiera miejsca temu, w który się gra', async () => {
  // Keeps the expected parse error out of the test output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  writeFileSync(pathOf('zepsuty.json'), '{"questions": [');
  host.emit('party_run_question', 1);
  const before = await settled();
  // Starts listening before the load is sent, so the refusal can't slip by.
  const refused = next(host, 'party_load_error');
  host.emit('party_load_quiz', 'zepsuty.json');
  expect(await refused).toEqual({ filename: 'zepsuty.json', message: 'Nie udało się wczytać pliku' });
  // Identity and not equality: a refused load must not even broadcast a state.
  expect(await settled()).toBe(before);
  vi.restoreAllMocks();
});

test('lista boczna ma swoje punkty, wydłuża szybką listę i nie wraca nad zwykły quiz', async () => {
  // The side list repeats the fast list with the same id but three items, which is where the third
  // item comes from below.
  const questions = [QUESTIONS[0], { ...QUESTIONS[3], fastListItems: items(3) }];
  // The colon and the question mark are dropped from the name and the side list prefix is added.
  expect(await save('Za: gadki?', { partySideList: true, defaultPoints: 3, questions })).toMatchObject({
    filename: 'SL - Za gadki.json',
  });
  host.emit('party_run_question', 3);
  // The main file has two items, so the first step reaches p1 and the second has to fetch p2 from
  // the side list.
  host.emit('party_fast_list_next');
  host.emit('party_fast_list_next');
  expect((await settled()).fastListRound).toMatchObject({ itemIndex: 2, total: 3, prompt: 'p2' });

  // The quiz question has no points of its own and takes 3 from the side list, not 20 from the
  // main file. Nothing is marked as asked, since the marks belong to the main list.
  host.emit('party_run_side_question', { listId: 'sl-za-gadki', index: 0 });
  send('party_award_points', blue);
  expect([await score(), party.askedIndices]).toEqual(['3:0', []]);

  host.emit('admin_load_quiz', 'Co to za melodia.json');
  const { questions: classic } = await next(host, 'quiz_loaded');
  // Ending the side question and leaving for the quiz must show the classic questions, not the
  // list Party had put in the scene.
  host.emit('party_end_question').emit('screen_switch', { mode: 'quiz' });
  expect((await next(host, 'update_state', ({ scene }) => scene === 'quiz')).questions).toEqual(classic);
});

test('plik zapisany w trakcie gry nie zmienia pytań, które dostaje panel, aż do ponownego wczytania', async () => {
  // Asks for the copy held in play, so the answer shows what the server remembers rather than what
  // is on disk.
  async function played() {
    host.emit('party_get_played_file');
    return (await next(host, 'party_played_file')).quiz.questions.map(({ question }) => question);
  }
  const { loadSerial } = await settled();
  await save('gra', { questions: [QUESTIONS[1]] }, 'gra');
  expect(await played()).toEqual(QUESTIONS.map(({ question }) => question));
  host.emit('party_load_quiz', 'gra.json');
  expect(await played()).toEqual(['Czemu?']);
  // The file name is the same after the reload, so the serial is what tells a panel that the
  // content was loaded anew.
  expect(party.loadSerial).not.toBe(loadSerial);
});

// In both rows the question on the TV is no longer in any list the panel can fetch. The first
// expects 10, because the list still exists and sets no default; in the second the list is gone
// and the loaded file's 20 applies.
test.each([
  [
    'zapisana z innym pytaniem',
    () => save('Bok', { partySideList: true, questions: [QUESTIONS[2]] }, 'SL - Bok'),
    10,
  ],
  ['przeniesiona na listę główną', () => save('Bok', { questions: [] }, 'SL - Bok'), 20],
])('lista boczna %s: panel dogrywa pytanie z telewizora', async (_name, change, points) => {
  await save('Bok', { partySideList: true, questions: [QUESTIONS[0]] });
  host.emit('party_run_side_question', { listId: 'sl-bok', index: 0 });
  await change();
  // Fetched after the change, so these lists no longer contain the question being played.
  const lists = await (await fetch(`${server.url}/api/party-quiz/side-lists`)).json();
  send('party_award_points', blue);
  expect(await score()).toBe(`${points}:0`);
  // The main list is passed empty, which leaves the party state as the source of the question's
  // text.
  expect(getLivePartyQuestionMeta(party, [], lists as PartySideList[])).toMatchObject({
    q: { question: 'Co?' },
    points,
  });
});

test('zmiana nazwy zabiera stary plik, ale nigdy złotą listę', async () => {
  const golden = readFileSync(pathOf('party-quiz-golden.json'), 'utf8');
  await save('nowa', { questions: [] }, 'gra');
  // Naming the golden list as the previous file must make a copy and leave the original in place.
  await save('kopia', { questions: [] }, 'party-quiz-golden.json');
  // The different letter case checks that the reserved name can't be taken by changing capitals.
  expect((await save('Party-Quiz-Golden', { questions: [] })).success).toBe(false);
  expect(existsSync(pathOf('gra.json'))).toBe(false);
  expect(readFileSync(pathOf('party-quiz-golden.json'), 'utf8')).toBe(golden);
});

test('plik z samą flagą dostaje przy starcie nazwę listy bocznej i znika z głównej', async () => {
  // Has the flag but lacks the prefix in its name, which is the case the start-up has to sort out.
  writeFileSync(pathOf('stara.json'), JSON.stringify({ partySideList: true, questions: QUESTIONS }));
  const { dataDir } = server;
  // The data directory has to outlive this server, because the next one starts on it.
  await server.close({ keepData: true });
  server = await startTestServer({ dataDir });
  const lists = await (await fetch(`${server.url}/api/party-quiz/side-lists`)).json();
  expect(lists).toContainEqual(expect.objectContaining({ file: 'SL - stara.json', label: 'stara' }));
  // The old socket belonged to the closed server. No party_state listener is attached here, so
  // settled and score would return old data.
  host = await server.host();
  host.emit('party_editor_get_files', { mainOnly: true });
  // The filter would let through stara.json as well as SL - stara.json, so the single name left
  // proves that neither is on the main list.
  expect((await next(host, 'party_editor_files_list')).filter((name) => /stara|^gra/.test(name))).toEqual([
    'gra.json',
  ]);
});
