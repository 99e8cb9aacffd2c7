/*
 * Checks that the quiz and Party can share one television without disturbing each other's
 * question, clock or scores. Each test calls evening(), which starts a server with one host in the
 * quiz panel, a second in the Party panel and a third connection that stands for the television.
 * Commands go out through the first two, and onTv() reads what the room would see. Fixed scenarios
 * come first, then a long repeatable walk over mixed commands, and last the photo championship.
 */
import { expect, test, vi } from 'vitest';
import { caughtUp, scores, startQuizParty, watchTimers } from '../../../../test/quiz-party.ts';
import { next } from '../../../../test/server.ts';
import type { UpdateStatePayload } from '../../quiz/common/state.ts';

/**
 * The second test relies on these 77 seconds: it looks for a timer of 77_000 ms and for timeLeft
 * 77.
 */
const ask = (question: string) => ({ type: 'QUIZ', question, answers: ['Tak', 'Nie'], correct: 0, time: 77 });
const QUIZ = ['q0', 'q1', 'q2'].map(ask);

/** Dwaj prowadzący: jeden w panelu quizu (`host`), drugi w panelu Party; `onTv` to stan, który widzi sala. */
async function evening() {
  const party = await startQuizParty();
  const { server, host } = party;
  const partyHost = await server.host();
  // Resolves when the save status arrives, so a later load does not race the save.
  const save = (filename: string, content: object) =>
    next(partyHost.emit('party_editor_save_file', { filename, content }), 'party_editor_save_status');
  await save('party', { questions: ['p0', 'p1'].map(ask) });
  await save('bok', { partySideList: true, questions: [ask('bok')] });
  const tv = await server.host();
  let seen: Partial<UpdateStatePayload> = {};
  tv.on('update_state', (state) => {
    seen = state;
  });
  let quiz: Partial<UpdateStatePayload> = {};
  host.on('update_state', (state) => {
    // States of the other scene are dropped, so inPanel() still answers with the quiz's own state
    // while Party is on the television.
    if (state.scene === 'quiz') quiz = state;
  });
  async function onTv() {
    // Both hosts are waited for first: a request_state sent sooner could be answered before their
    // commands were handled.
    await Promise.all([caughtUp(host), caughtUp(partyHost)]);
    await caughtUp(tv.emit('request_state'));
    return seen;
  }
  await party.play('quiz', QUIZ);
  host.emit('screen_switch', { mode: 'quiz' });
  return { ...party, partyHost, onTv, inPanel: () => caughtUp(host).then(() => quiz) };
}

test('panel quizu i odpowiedzi gości nie ruszają Party, a Party punktów quizu', async () => {
  const { host, partyHost, onTv, open, phone, hostSees, inPanel } = await evening();
  const [ala, ola] = [await phone('Ala'), await phone('Ola')];
  host.emit('admin_set_teams', { teamA: 'A', teamB: 'B' });
  ala.socket.emit('player_join_team', 'A');
  ola.socket.emit('player_join_team', 'B');
  await Promise.all([caughtUp(ala.socket), caughtUp(ola.socket)]);
  await open(0);
  for (const one of [ala, ola]) one.answer({ index: 0 });
  // No command closes q0 here; the wait relies on both players having answered. The teams kept
  // from it are the yardstick for the checks after the Party question.
  const { teams } = await hostSees(({ type }) => type === 'GAME_STATS');

  partyHost.emit('party_load_quiz', 'party.json').emit('party_run_question', 0);
  expect((await onTv()).activeQuestion?.question).toBe('p0');
  for (const one of [ala, ola]) one.answer({ index: 0 });
  expect(await scores([ala, ola])).toEqual([200, 200]);
  // Sent while Party holds the television, so the panel must move to the leaderboard while the
  // room stays on p0.
  host.emit('admin_show_leaderboard');
  expect(await inPanel()).toMatchObject({ type: 'LEADERBOARD', teams });
  expect(await onTv()).toMatchObject({ type: 'GAME', activeQuestion: { question: 'p0' }, answeredCount: 2 });
  partyHost.emit('admin_show_correct');
  expect((await onTv()).showCorrect).toBe(true);

  // The leaderboard asked for under Party reaches the room now, with the teams as they were before
  // p0 was answered.
  host.emit('screen_switch', { mode: 'quiz', keep: true });
  expect(await onTv()).toMatchObject({ type: 'LEADERBOARD', activeQuestionIndex: 0, teams });
});

test('pytanie quizu czeka pod Party ze swoim zegarem i kończy się samo', async () => {
  const { host, partyHost, onTv, open, phone } = await evening();
  await phone('Ala');
  // The watch has to start before open(1), or the question's timer would be set unseen.
  const timers = watchTimers();
  // A frozen clock keeps timeLeft at exactly 77 after the return, however long the test itself
  // takes.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now());
  await open(1);
  await caughtUp(partyHost.emit('screen_switch', { mode: 'party' }));
  // Under Party the quiz question has no 77-second timer running. The return sets one going, and
  // as Ala does not answer, firing it is what brings GAME_STATS.
  expect(timers.running(77_000)).toHaveLength(0);
  host.emit('screen_switch', { mode: 'quiz', keep: true });
  expect(await onTv()).toMatchObject({ type: 'GAME', activeQuestionIndex: 1, timeLeft: 77 });
  timers.fire(77_000);
  expect((await onTv()).type).toBe('GAME_STATS');
});

test('każdą drogą przez kafelki, pliki, listy boczne i finały obie gry wracają tam, gdzie były', async () => {
  const { host, partyHost, onTv, play } = await evening();
  /** Co stanie na ekranie, gdy gra na niego wróci. */
  const at = { quiz: 'INTRO', party: 'INTRO' };
  let shown: 'quiz' | 'party' = 'quiz';
  let isElsewhere = false;
  const goTo = (mode: 'quiz' | 'party' | 'familiada' | 'prezentacja') => () => {
    host.emit('screen_switch', { mode, keep: true });
    // Familiada's screen is not checked, so the flag marks the steps to skip. Prezentacja leaves
    // it as it was: true after familiada, false after quiz or party.
    isElsewhere = mode === 'familiada' || (isElsewhere && mode === 'prezentacja');
    if (mode === 'quiz' || mode === 'party') shown = mode;
  };
  // A quiz command changes what the quiz will show but not which game is on the television; a
  // Party command also brings Party forward.
  const inQuiz = (scene: string, command: () => unknown) => () => {
    at.quiz = scene;
    return command();
  };
  const inParty = (scene: string, command: () => unknown) => () => {
    at.party = scene;
    shown = 'party';
    isElsewhere = false;
    return command();
  };
  const ask = (index: number) => inQuiz(`GAME q${index}`, () => host.emit('admin_start_question', index));
  const moves = [
    ...(['quiz', 'party', 'quiz', 'party', 'familiada', 'prezentacja'] as const).map(goTo),
    ask(0),
    ask(2),
    inQuiz('INTRO', () => play('quiz', QUIZ)),
    // Wczytany plik czeka, aż telewizor przejdzie na Party.
    () => {
      at.party = 'INTRO';
      partyHost.emit('party_load_quiz', 'party.json');
    },
    inParty('GAME p1', () =>
      partyHost.emit('party_load_quiz', 'party.json').emit('party_run_question', 1).emit('party_show_final'),
    ),
    inParty('GAME bok', () => partyHost.emit('party_run_side_question', { listId: 'sl-bok', index: 0 })),
  ];
  // A fixed seed repeats the same walk on every run. Step 0: 47 * 48_271 = 2_268_737, which modulo
  // the 12 moves is 5, prezentacja, so the quiz INTRO must still be there. The products stay far
  // below Number.MAX_SAFE_INTEGER, so no digits are lost.
  let seed = 47;
  for (let step = 0; step < 120; step++) {
    seed = (seed * 48_271) % 2_147_483_647;
    await moves[seed % moves.length]?.();
    const { type, activeQuestion, scene } = await onTv();
    if (isElsewhere) continue;
    // A missing question is filtered out, which leaves INTRO; a running one gives a text such as
    // GAME q2.
    const found = [scene, [type, activeQuestion?.question].filter(Boolean).join(' ')];
    expect(found, `krok ${step}`).toEqual([shown, at[shown]]);
  }
});

test('mistrzostwa z quizu, które zajęło Party, zaczynają się po powrocie od nowa, a nietknięte czekają', async () => {
  const { host, partyHost, onTv, play, open } = await evening();
  const photos = (name: string) => [1, 2].map((place) => ({ url: `/uploads/${name}${place}.jpg` }));
  const champions = (name: string) => ({ type: 'HNC', question: name, photos: photos(name) });
  // The prefix /uploads/ has nine characters, so slice(9, 11) of /uploads/q1.jpg gives q1. The
  // checks look at the letter alone, so either photo may come first.
  const first = async () => (await onTv()).hncState?.match?.photoA?.url?.slice(9, 11);
  const filename = 'mistrz';
  const saved = next(partyHost, 'party_editor_save_status');
  partyHost.emit('party_editor_save_file', { filename, content: { questions: [champions('p'), ask('p1')] } });
  await saved;
  await play('mistrz', [champions('q')]);
  await open(0);
  host.emit('hnc_start_match');
  await caughtUp(host);
  // Question 1 of the Party file is a plain quiz question, so the match in the quiz is left alone
  // and is still voting after the return.
  await caughtUp(partyHost.emit('party_load_quiz', 'mistrz.json').emit('party_run_question', 1));
  host.emit('screen_switch', { mode: 'quiz', keep: true });
  expect((await onTv()).hncState?.phase).toBe('voting');
  // Question 0 is a championship too and takes the match over. Back in the quiz its own photos
  // return, but the phase is ready again.
  partyHost.emit('party_run_question', 0);
  expect(await first()).toMatch(/^p/);
  host.emit('screen_switch', { mode: 'quiz', keep: true });
  expect(await first()).toMatch(/^q/);
  expect((await onTv()).hncState?.phase).toBe('ready');
});
