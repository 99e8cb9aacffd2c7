/*
 * Exercises the three games from the outside, through real sockets and HTTP requests against a
 * server started anew for each test. Every test begins with a registered host and a loaded set of
 * twelve questions, then adds guests who join, drop out and return. Messages travel
 * asynchronously, so the tests wait for a state that meets a condition before they act on it.
 * Where a missing effect is to be shown, a later reply marks the moment by which it would have
 * arrived.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { get } from 'node:http';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { sendJson } from '../../../../test/http.ts';
import { rightAt, twelve, wrongAt } from '../../../../test/milionerzy.ts';
import { caughtUp, watchTimers } from '../../../../test/quiz-party.ts';
import {
  counted,
  GUEST_HOST,
  next,
  startTestServer,
  type TestServer,
  type TestSocket,
} from '../../../../test/server.ts';
import type { GuestPageHello } from '../../../core/common/guest-page.ts';
import { BLINK_MS } from '../../../core/server/attendance.ts';
import { momentOf } from '../common/solo-view.ts';

let server: TestServer;
let host: TestSocket;

beforeEach(async () => {
  server = await startTestServer();
  host = await server.host();
  host.emit('register_milionerzy', { role: 'admin' });
  // Waiting for the confirmation matters: a test that starts a game at once would otherwise race
  // with the loading.
  await next(host.emit('milionerzy_load', { data: { questions: twelve() } }), 'milionerzy_load_ok');
});
afterEach(() => server.close());

/** Stan, o który pyta: wcześniejszy może być jeszcze w drodze. */
async function soloState(socket = host) {
  await caughtUp(socket);
  return next(socket.emit('milionerzy_request_state'), 'milionerzy_state');
}
/**
 * Skips earlier broadcasts and resolves with the first state in the given phase, so callers can
 * also use its contents.
 */
const inPhase = (phase: string) => next(host, 'milm_state', (state) => state.phase === phase);

/**
 * Joins the sign-up as a fresh guest and returns the socket together with the id and token from
 * the reply. The sign-up must already be open, or the reply never comes and the test hangs until
 * its time runs out.
 */
async function player(name: string, page?: GuestPageHello) {
  const socket = await server.guest(page);
  socket.emit('register_milionerzy', { role: 'player' });
  return { socket, ...(await next(socket.emit('milm_join', { name }), 'milm_you')) };
}

test('zapisany zestaw zasłania wbudowany, a gość go nie przeczyta', async () => {
  const api = `${server.url}/api/milionerzy`;
  const save = (filename: string, questions: unknown) =>
    sendJson(`${api}/save`, { filename, data: { title: 'Poprawiony', questions } }).then((reply) =>
      reply.json(),
    );
  expect(await save('../obok', twelve())).toEqual({ error: 'Nieprawidłowa nazwa pliku' });
  // Cutting one question from twelve leaves eleven, and the message must give that number.
  expect(await save('krótki', twelve().slice(1))).toEqual({
    error: 'Zestaw musi mieć dokładnie 12 pytań (jest 11)',
  });
  // The name is stored with a lower-case extension, and the read below uses different capitals, so
  // both ways must lead to the same file.
  expect(await save('milionerzy-demo.JSON', twelve())).toMatchObject({
    filename: 'milionerzy-demo.json',
    count: 12,
  });

  const address = `${api}/data?file=Milionerzy-Demo.json`;
  expect(await (await fetch(address)).json()).toMatchObject({ title: 'Poprawiony' });
  // Plain node get is used because the Host header decides who counts as a guest, and fetch does
  // not let it be set freely.
  const asGuest = await new Promise((done) =>
    get(address, { headers: { Host: GUEST_HOST } }, (reply) => done(reply.resume().statusCode)),
  );
  expect(asGuest).toBe(403);
  expect((await fetch(`${api}/data?file=../milionerzy-prefs.json`)).status).toBe(404);
  expect(await next(host.emit('milionerzy_load', { filename: 'brak.json' }), 'milionerzy_load_error')).toBe(
    'Plik nie istnieje',
  );
});

test('gość nie zostaje prowadzącym, a schowany pilot nie odbiera quizowi gości', async () => {
  host
    .emit('milionerzy_start', {})
    .emit('milionerzy_show_answers')
    .emit('milionerzy_set_wrong_mode', { mode: 'safe' });
  await next(host, 'milionerzy_state', ({ wrongMode }) => wrongMode === 'safe');
  const guest = await server.guest();
  // The role is an array holding the right word, so a loose comparison of text would let it
  // through. The answer from the same socket is allowed, because nobody from the sign-up sits in
  // the chair.
  guest
    .emit('register_milionerzy', { role: ['admin'] as never })
    .emit('milionerzy_answer', { index: 2, player: true });
  // None of the three may work for a guest: confirming would leave the confirm phase, the lifeline
  // would show up in lifelinesUsed, and opening the other game would end this one.
  guest.emit('milionerzy_confirm').emit('milionerzy_lifeline', { type: 'phone' }).emit('ono_open');
  await next(guest, 'milionerzy_state');
  expect(await soloState(guest)).toMatchObject({
    phase: 'confirm',
    selectedAnswer: 2,
    correctIndex: null,
    lifelinesUsed: [],
  });
  // The preference reaches the disk some time after the state is broadcast, so the file is polled
  // instead of read once.
  await expect
    .poll(() => readFileSync(join(server.dataDir, 'milionerzy-prefs.json'), 'utf8'))
    .toContain('safe');

  // The screen has gone over to the quiz, and a late mode command from the panel must not take it
  // back; the guest below still gets the quiz state.
  await next(host.emit('screen_switch', { mode: 'quiz' }).emit('milionerzy_set_mode'), 'screen_switch');
  await soloState();
  await next(guest.emit('request_state'), 'update_state');
});

test('gdy na fotelu gra tablet z zapisów, odpowiada i rezygnuje tylko on, a jego imię odchodzi z nim', async () => {
  host.emit('milm_open');
  await inPhase('lobby');
  const basia = await player('Basia');
  const other = (await server.guest()).emit('register_milionerzy', { role: 'player' });
  // The wait is set up before the host starts, so the state cannot slip past unheard.
  const asked = next(other, 'milionerzy_state', ({ phase }) => phase === 'answering');
  host.emit('milionerzy_start', { playerName: 'Basia' }).emit('milionerzy_show_answers');
  const earlier = await asked;
  expect(earlier.contestant).toBe(basia.id);
  // One message has no token and the other a false one. The phase must stay at answering after
  // both.
  other.emit('milionerzy_answer', { index: 3, player: true }).emit('milionerzy_walk_away', { token: 'x' });
  expect((await soloState(other)).phase).toBe('answering');

  basia.socket.disconnect();
  // A new connection that never registered or joined may answer, because the token alone proves it
  // is Basia's tablet.
  const woken = (await server.guest()).emit('milionerzy_answer', {
    index: 1,
    player: true,
    token: basia.token,
  });
  expect((await soloState(woken)).selectedAnswer).toBe(1);
  woken.emit('milionerzy_walk_away', { token: basia.token });
  expect((await soloState(woken)).phase).toBe('walkaway');

  host.emit('milionerzy_reset').emit('milionerzy_start', {});
  // This start names no player, so Basia's name from the previous game must be gone.
  expect((await next(host, 'milionerzy_state', ({ phase }) => phase === 'intro')).playerName).toBe('');
  // Odpowiedź z poprzedniej gry przeczekała przerwę Wi‑Fi, a nowa też zaczyna od pytania 1.
  await next(host.emit('milionerzy_show_answers'), 'milionerzy_state', ({ phase }) => phase === 'answering');
  other.emit('milionerzy_answer', { index: 1, about: momentOf(earlier) });
  expect((await soloState(other)).selectedAnswer).toBeNull();
});

test('cudza odpowiedź nie wysyła nic na nasz tablet, a powitanie wysyła to, co już miał', async () => {
  const page = { page: '/milionerzy/tablet.html', reads: ['milm_you', 'milm_me'] };
  host.emit('milm_open');
  await inPhase('lobby');
  const [ala, olek] = [await player('Ala', page), await player('Olek', page)];
  const asked = next(olek.socket, 'milm_me', ({ phase }) => phase === 'answers');
  host.emit('milm_start').emit('milm_show_question').emit('milm_show_answers');
  await asked;
  // Attached only after Olek has received the answers phase, so the count starts from a state he
  // already has.
  const heardByOlek = vi.fn();
  olek.socket.on('milm_me', heardByOlek);
  const picked = next(ala.socket, 'milm_me', ({ answer }) => answer === 1);
  expect(await counted(ala.socket, 'milm_answer', { index: 1, token: ala.token })).toBe(true);
  await picked;
  // The greeting makes the server forget what this socket was sent, so the unchanged state goes
  // out once more. Ala's answer has been broadcast by now, so a stray copy for Olek would make the
  // count two.
  olek.socket.emit('milm_hello', { token: olek.token });
  await next(olek.socket, 'milm_me');
  expect(heardByOlek).toHaveBeenCalledOnce();
});

test('zapisy: odmowy, drugi zapis z tego samego tabletu i powrót z żetonem', async () => {
  const late = await server.guest();
  const refusal = (name: string) => next(late.emit('milm_join', { name }), 'milm_error');
  expect(await refusal('Ola')).toBe('Zapisy są zamknięte — poczekaj na następną grę');
  // The game opens but has no players, so the start is refused and the sign-up stays open for the
  // joins below.
  expect(await next(host.emit('milm_open').emit('milm_start'), 'milm_error')).toBe(
    'Nikt jeszcze nie dołączył',
  );

  // Spaces at the ends are cut and those inside shrink to one, which gives the name expected
  // below. The second join from her tablet returns the first entry instead of adding Inna.
  const ala = await player('  Ala   Nowak ');
  expect(await next(ala.socket.emit('milm_join', { name: 'Inna' }), 'milm_you')).toMatchObject({
    id: ala.id,
    name: 'Ala Nowak',
  });
  // Names that differ only in the size of letters count as the same.
  expect(await refusal('ALA NOWAK')).toBe('To imię jest zajęte — dodaj inicjał');
  // Żeton nie dotarł, więc tablet powtarza to samo zgłoszenie już z nowego połączenia. Stary działa dalej.
  const tab = { page: '/milionerzy/tablet.html', reads: ['milm_you'], device: 'telefon Eli' };
  // Three connections from one device: the same name on the second must return the first ticket,
  // while another name on the third makes a separate player.
  const [first, second, third] = [await server.guest(tab), await server.guest(tab), await server.guest(tab)];
  const ela = await next(first.emit('milm_join', { name: 'Ela' }), 'milm_you');
  expect(await next(second.emit('milm_join', { name: 'Ela' }), 'milm_you')).toEqual(ela);
  // Na tym samym telefonie zapisuje się też kto inny.
  expect((await next(third.emit('milm_join', { name: 'Jan' }), 'milm_you')).name).toBe('Jan');
  // Ala, Ela and Jan are already in, so 21 more make 24 and the next person is refused.
  await Promise.all(Array.from({ length: 21 }, (_, number) => player(`Gość ${number}`)));
  expect(await refusal('Ola')).toBe('Komplet graczy');
  // A false token brings no error, just the lobby view that any newcomer gets.
  expect(await next(late.emit('milm_hello', { token: 'podrobiony' }), 'milm_lobby')).toMatchObject({
    open: true,
  });
  expect(await next(late.emit('milm_hello', { token: ala.token }), 'milm_you')).toMatchObject({ id: ala.id });
});

test('kto w trakcie gry zamknął kartę, wraca w innej przeglądarce, gdy powie, że to on', async () => {
  host.emit('milm_open');
  await inPhase('lobby');
  const join = async (isBack?: boolean) =>
    (await server.guest()).emit('milm_join', { name: 'ala', ...(isBack && { isBack }) });
  const tab = await join();
  const { id } = await next(tab, 'milm_you');
  // While the first tab is still connected, claiming to be the same person is not enough to take
  // over the name.
  expect(await next(await join(true), 'milm_error')).toMatch('zajęte');
  await next(host.emit('milm_start'), 'milm_state', ({ phase }) => phase !== 'lobby');
  tab.disconnect();
  // The takeover is possible only once the server itself sees the player as offline, so the test
  // waits for that.
  await next(host, 'milm_state', ({ players }) => players.every(({ online }) => !online));
  const other = await join();
  // Two messages answer a single join. Listening for this one starts before the error is awaited,
  // because it may arrive first.
  const asked = next(other, 'nick_taken');
  expect(await next(other, 'milm_error')).toMatch('Zapisy są zamknięte');
  expect(await asked).toEqual({ nick: 'ala', away: true });
  // The same id shows that the old player was taken over and no second one was added.
  expect(await next(await join(true), 'milm_you')).toMatchObject({ id });
});

test('komu zgasł ekran, gdy reszta odpowiadała, ten po powrocie odpowiada jeszcze przed wynikami', async () => {
  host.emit('milm_open');
  await inPhase('lobby');
  const [ala, celina] = [await player('Ala'), await player('Celina')];
  host.emit('milm_start').emit('milm_show_question').emit('milm_show_answers');
  await inPhase('answers');
  // Timers are watched so that the grace period for a lost connection can be ended by hand,
  // without waiting for real.
  const timers = watchTimers();
  celina.socket.disconnect();
  // The timer appears only after the server notices the disconnect; firing it earlier would do
  // nothing.
  await vi.waitFor(() => expect(timers.running(BLINK_MS)).toHaveLength(1));
  // Ala's answer alone does not lock the question, since Celina is still awaited. The empty token
  // is enough because her socket is already seated.
  await caughtUp(ala.socket.emit('milm_answer', { index: rightAt(1), token: '' }));
  // The server stops waiting for Celina, and with Ala's answer in, the question locks.
  timers.fire(BLINK_MS);
  await inPhase('locked');

  // The greeting with her token opens the locked question again. Her answer then completes it, and
  // both players end up correct.
  const awake = (await server.guest()).emit('milm_hello', { token: celina.token });
  await next(awake, 'milm_me', ({ phase }) => phase === 'answers');
  awake.emit('milm_answer', { index: rightAt(1), token: '' });
  await inPhase('locked');
  const { players } = await next(host.emit('milm_reveal'), 'milm_state', ({ phase }) => phase === 'reveal');
  expect(players).toMatchObject([{ result: 'correct' }, { result: 'correct' }]);
});

test('gra na tabletach trzyma swoją dwunastkę i nie wysyła telefonom pełnego stanu', async () => {
  host.emit('milm_open');
  await inPhase('lobby');
  const [ala, bolek, celina] = [await player('Ala'), await player('Bolek'), await player('Celina')];
  const heard = new Set<string>();
  // Records the name of every event Bolek's phone hears, for the check at the end.
  bolek.socket.onAny((event) => heard.add(event));
  host.emit('milm_start').emit('milm_show_question').emit('milm_show_answers');
  // A different set is loaded in the middle of the game. The running game must keep its own, which
  // the question text confirms after the reveal.
  host.emit('milionerzy_load', { data: { questions: twelve('Inna').reverse() } });
  await inPhase('answers');

  ala.socket.disconnect();
  // Ala's answer comes from a new connection and counts thanks to her token, although her first
  // socket is gone.
  (await server.guest()).emit('milm_answer', { index: rightAt(1), token: ala.token });
  // Rezygnacja, która przeczekała przerwę Wi‑Fi, nie należy już do tego pytania.
  bolek.socket.emit('milm_walk', { token: '', level: 0 });
  bolek.socket.emit('milm_answer', { index: wrongAt(1), token: '' });
  // Two of three have answered, so the phase holds, and the correct answer must not leak to the
  // screens yet.
  expect(await next(host, 'milm_state', ({ answered }) => answered === 2)).toMatchObject({
    phase: 'answers',
    correctIndex: null,
  });
  // Celina is the only one without an answer, so removing her leaves nobody to wait for and the
  // question locks.
  host.emit('milm_kick', { id: celina.id });
  await Promise.all([inPhase('locked'), next(celina.socket, 'milm_kicked')]);

  host.emit('milm_reveal');
  const [state] = await Promise.all([
    inPhase('reveal'),
    next(bolek.socket, 'milm_me', ({ phase }) => phase === 'reveal'),
  ]);
  expect(state.question?.text).toBe('Zagadka 1?');
  // Ala answered correctly and has 500, while Bolek picked a wrong answer and is out at the first
  // question.
  expect(state.players).toMatchObject([
    { prize: 500, result: 'correct' },
    { status: 'out', fellAt: 1 },
  ]);
  expect(heard).not.toContain('milm_state');
});

test('ON / ONA: jeden tablet ma jedną rolę, a gra kończy się z pytaniami', async () => {
  const list = join(server.dataDir, 'milionerzy', 'on-ona-pytania.json');
  // A broken file of the host's own must give no questions at all instead of falling back to the
  // built-in list.
  writeFileSync(list, '{');
  host.emit('milionerzy_start', {}).emit('ono_open').emit('ono_start');
  expect(await next(host, 'ono_error')).toBe('Brak pytań ON / ONA');
  // Opening the couple's game has ended the solo game started just before it.
  expect((await soloState()).phase).toBe('idle');

  writeFileSync(
    list,
    JSON.stringify({ questions: ['Kto chrapie?', { question: 'Kto gotuje?' }, { id: 'pusty' }] }),
  );
  // Three entries are given, but the last has no question text, so the pool holds two.
  await next(host.emit('ono_open'), 'ono_state', ({ poolSize }) => poolSize === 2);
  let hers = await server.guest();
  const other = await server.guest();
  await next(hers.emit('ono_join', { role: 'groom', name: '' }), 'ono_you');
  // The same tablet changes from groom to bride, which must free the groom; the lobby list below
  // shows only the bride taken.
  const { token } = await next(hers.emit('ono_join', { role: 'bride', name: 'Basia' }), 'ono_you');
  expect((await next(other.emit('ono_hello', {}), 'ono_lobby')).taken).toEqual({ groom: false, bride: true });
  expect(await next(other.emit('ono_join', { role: 'bride', name: '' }), 'ono_error')).toBe(
    'Pani młoda już gra na innym urządzeniu',
  );

  // Odpowiedź przepadła z połączeniem, o którym serwer myśli, że żyje; tablet zgłasza się jeszcze raz.
  const his = { role: 'groom', name: 'Jan' } as const;
  const hisTablet = { page: '/milionerzy/tablet.html', reads: ['ono_you'], device: 'tablet pana' };
  const ticket = await next((await server.guest(hisTablet)).emit('ono_join', his), 'ono_you');
  // The same device sends the same join on a second connection while the first still looks alive,
  // and must get an identical role and token. A different tablet is refused right after.
  expect(await next((await server.guest(hisTablet)).emit('ono_join', his), 'ono_you')).toEqual(ticket);
  expect(await next(other.emit('ono_join', his), 'ono_error')).toBe('Pan młody już gra na innym urządzeniu');

  // Tablet Pani Młodej traci sieć na chwilę i wraca do swojej roli.
  hers.disconnect();
  await next(host, 'ono_state', ({ players }) => players.bride?.online === false);
  // Being offline for a moment does not give the seat away.
  expect(await next(other.emit('ono_join', { role: 'bride', name: '' }), 'ono_error')).toMatch('już gra');
  hers = await server.guest();
  expect(await next(hers.emit('ono_hello', { token }), 'ono_you')).toMatchObject({ role: 'bride' });

  host.emit('ono_start');
  for (const pick of ['partner', 'me'] as const) {
    // Waits until the groom's pick is in and the bride's is not, which can only be the start of a
    // round, and takes the question text from that state.
    const { question } = await next(
      host.emit('ono_set_answer', { role: 'groom', pick: 'me' }),
      'ono_state',
      ({ picks }) => picks?.groom === 'me' && !picks.bride,
    );
    hers.emit('ono_answer', { pick, token, question });
    // This opposite pick carries the text of another question. If it were accepted, it would
    // replace the real one and turn the round's result around.
    hers.emit('ono_answer', { pick: pick === 'me' ? 'partner' : 'me', token, question: 'Kto śpiewa?' });
    await next(host, 'ono_state', ({ answered }) => answered.bride);
    host.emit('ono_reveal').emit('ono_next');
  }
  const { level, history } = await next(host, 'ono_state', ({ phase }) => phase === 'final');
  // The groom says me both times. The bride's partner points to him as well, so round one matches;
  // her me points to herself, so round two does not. The pool of two is then used up and the last
  // next leads to the final.
  expect([level, history.map(({ match }) => match)]).toEqual([1, [true, false]]);
});
