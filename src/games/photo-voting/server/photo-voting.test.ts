/*
 * Plays championships and star ratings through a started quiz server, with the host and phones as
 * separate socket clients. The tests send events, wait for the state that should follow and then
 * compare winners, counts and scores. Because sockets run independently, a step that depends on an
 * earlier one from another client first waits for it with caughtUp or next. Match clocks and
 * delays are fired by hand or given more time than a test needs.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { caughtUp, scores, startQuizParty, watchTimers } from '../../../../test/quiz-party.ts';
import { counted, next } from '../../../../test/server.ts';
import { BLINK_MS } from '../../../core/server/attendance.ts';
import type { HncPhase, HncState } from '../common/hnc.ts';
import { COIN_MS } from './championship.ts';

/**
 * Carries both desc and label, because the championship reads the first and the star rating the
 * second.
 */
const photos = ['a', 'b', 'c', 'd'].map((name) => ({ url: `/uploads/${name}.jpg`, desc: name, label: name }));
const inPhase =
  (wanted: HncPhase) =>
  ({ phase }: HncState) =>
    phase === wanted;

test('mecz kończy komplet głosów, remis moneta, a nieobecny nie każe na siebie czekać', async () => {
  const { server, host, play, open, phone, hostSees } = await startQuizParty();
  // 200 seconds is far more than the test needs, so votes and not the clock end the matches.
  await play('mistrz', { questions: [{ type: 'HNC', question: 'Mistrz', time: 200, photos }] });
  const [ala, bob] = [await phone('Ala'), await phone('Bob')];
  const page = await server.guest({ page: '/vote.html', reads: ['hnc_state', 'kolvator_volume_sync'] });
  const onPhone: HncState[] = [];
  page.on('hnc_state', (state) => onPhone.push(state));
  await open(0);
  const timers = watchTimers();

  await next(host.emit('hnc_start_match'), 'hnc_state');
  // The second vote must be ignored; if it counted, the result would be 2 to 1 and there would be
  // no tie.
  await caughtUp(ala.socket.emit('hnc_vote', { side: 'A' }).emit('hnc_vote', { side: 'A' }));
  bob.socket.emit('hnc_vote', { side: 'B' });
  await next(host, 'hnc_state', inPhase('tiebreak'));
  // The first hnc_advance arrives during the tiebreak and is refused for lack of a winner, so only
  // the coin moves the match on.
  const { winner } = await next(host.emit('hnc_advance').emit('hnc_coin_flip'), 'hnc_coin_result');
  // Runs the delayed state that flipCoin holds back while the coin spins.
  timers.fire(COIN_MS);
  const { bracket } = await next(host.emit('hnc_advance'), 'hnc_state', inPhase('ready'));
  // Four photos make two semi-finals and a final, and the winner of match 0 takes side A there.
  expect(bracket[1]?.[0]?.photoA).toEqual(winner);
  // Each was paid once for one counted vote, whichever side the coin chose.
  expect(await scores([ala, bob])).toEqual([10, 10]);

  await next(host.emit('hnc_start_match'), 'hnc_state');
  await caughtUp(ala.socket.emit('hnc_vote', { side: 'B' }));
  await bob.leaves();
  // Once Bob's absence is final, Ala is the only awaited voter, and the vote she has already given
  // completes the match.
  timers.fire(BLINK_MS);
  const { match } = await next(host, 'hnc_state', inPhase('match_result'));
  expect(match?.winner).toEqual(match?.photoB);

  await caughtUp(page);
  // One state for each change of the match: single votes and passing seconds must not add entries
  // to this list.
  expect(onPhone.map(({ phase }) => phase).join(' ')).toBe(
    'voting tiebreak match_result ready voting match_result',
  );
  expect(onPhone.flatMap((state) => state.bracket)).toEqual([]);

  await next(host.emit('hnc_advance'), 'hnc_state', inPhase('round_complete'));
  await next(host.emit('hnc_next_round').emit('hnc_start_match'), 'hnc_state', inPhase('voting'));
  // W finale to samo zdjęcie stoi po tej samej stronie, a głos z półfinału nie jest głosem w nim.
  expect(await counted(ala.socket, 'hnc_vote', { side: 'A', about: `0-0 ${winner.id}` })).toBe(false);
  // The key now names round 1, so the vote counts, and as Ala is the only one awaited it also ends
  // the final.
  expect(await counted(ala.socket, 'hnc_vote', { side: 'A', about: `1-0 ${winner.id}` })).toBe(true);
  await next(host, 'hnc_state', inPhase('match_result'));
  host.emit('hnc_advance');
  // The decided flag travels in the quiz state, which is broadcast separately once the champion is
  // known.
  await hostSees(({ questionDecided }) => questionDecided === true);
});

test('mecz czeka na głosy, gdy telewizor pokazuje co innego, i na telefony, które za nim wracają', async () => {
  // Only intervals are faked, so the match clock can be moved by hand while timeouts keep running
  // normally.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const { host, play, open, phone } = await startQuizParty();
  await next(host.emit('screen_switch', { mode: 'quiz' }), 'screen_switch');
  await play('mistrz', { questions: [{ type: 'HNC', question: 'Mistrz', time: 15, photos }] });
  const [ala, bob, celina] = [await phone('Ala'), await phone('Bob'), await phone('Celina')];
  await open(0);
  const begun = next(host, 'hnc_state', inPhase('voting'));
  host.emit('hnc_start_match');
  await begun;

  await next(host.emit('screen_switch', { mode: 'guest-photos' }), 'screen_switch');
  // Twice the match time of 15 seconds, enough to end the match if its clock ran while the screen
  // shows something else.
  vi.advanceTimersByTime(30_000);
  await caughtUp(ala.socket.emit('hnc_vote', { side: 'A' }));
  for (const one of [ala, bob, celina]) await one.leaves();
  await next(host.emit('screen_switch', { mode: 'quiz', keep: true }), 'screen_switch');
  // Ala's vote is already in and Celina now adds hers, but Bob has not come back yet, so the match
  // must stay open.
  await caughtUp((await phone('Celina')).socket.emit('hnc_vote', { side: 'B' }));
  // A full 15 seconds shows that no tick was counted while the screen was away.
  expect(await next(host.emit('hnc_join_admin'), 'hnc_state')).toMatchObject({
    phase: 'voting',
    timeLeft: 15,
  });
});

test('panel quizu, który wraca do zasięgu, nie przerywa osobnego turnieju', async () => {
  const { server, host } = await startQuizParty();
  const guest = await server.guest();
  await next(
    host.emit('hnc_setup', { photos, time: 200, questionText: '' }).emit('hnc_start_match'),
    'hnc_state',
    inPhase('voting'),
  );
  // The guest's vote is the only one awaited and ends the match, while the reset, a host command,
  // must have no effect.
  await caughtUp(guest.emit('hnc_vote', { side: 'A' }).emit('hnc_reset'));
  await caughtUp(host);
  // A tournament left over from a quiz question would drop to setup when the panel logs in; this
  // one has no question behind it and stays.
  expect((await next(host.emit('admin_login').emit('hnc_join_admin'), 'hnc_state')).phase).toBe(
    'match_result',
  );
});

test('ocena liczy się raz i tylko jako liczba, a dogrywka układa remis od nowa', async () => {
  const { host, play, open, phone, hostSees } = await startQuizParty();
  await play('ocena', {
    questions: [{ type: 'WYBORCZY', question: 'Oceń', photos: photos.slice(0, 2) }, { question: 'Dalej' }],
  });
  const ala = await phone('Ala');
  await open(0);
  async function rate(step: 'wyborczy_admin_next' | 'wyborczy_dogrywka_next', ...ratings: unknown[]) {
    await caughtUp(host.emit(step));
    for (const rating of ratings) ala.socket.emit('wyborczy_vote', { rating: rating as number });
    await caughtUp(ala.socket);
  }
  // The text and the object are not numbers and are skipped, 99 is cut down to 10 and counts, and
  // the 1 comes too late as a second rating.
  await rate('wyborczy_admin_next', 'dużo', {}, 99, 1);
  await rate('wyborczy_admin_next', 10);
  // There are only two photos, so this step leads to the podium and the 3 has nothing to rate.
  // Both averages are 10, hence the tie.
  await rate('wyborczy_admin_next', 3);
  expect(
    (await hostSees((state) => state.wyborczyState?.phase === 'podium')).wyborczyState?.tiedIndices,
  ).toEqual([0, 1]);

  host.emit('wyborczy_dogrywka_start');
  // Raised to 1, the lowest rating, so photo b wins the second round with its 6.
  await rate('wyborczy_dogrywka_next', -4);
  await rate('wyborczy_dogrywka_next', 6);
  await rate('wyborczy_dogrywka_next');
  const reveal = await next(
    host.emit('wyborczy_podium_reveal', { place: 1, confetti: true }),
    'wyborczy_podium_reveal',
  );
  // The second round replaces the first ratings: adding to them would give an average of 8 from
  // two votes.
  expect(reveal).toMatchObject({ label: 'b', avg: 6, count: 1 });
  // Drugi panel nie ogłosi tego miejsca jeszcze raz.
  expect((await next(host.emit('wyborczy_get_state'), 'wyborczy_state')).revealed).toEqual(['top-1']);
  // Four ratings counted, two in each round, at 10 points apiece.
  expect(await ala.score()).toBe(40);
  expect((await open(1)).wyborczyState).toBeNull();
});

test('komplet ocen ogłasza dopiero ostatni telefon, który wrócił za telewizorem', async () => {
  const { host, play, open, phone } = await startQuizParty();
  await next(host.emit('screen_switch', { mode: 'quiz' }), 'screen_switch');
  await play('ocena', { questions: [{ type: 'WYBORCZY', question: 'Oceń', photos }] });
  const arrive = async (nick: string) => {
    const one = await phone(nick);
    await caughtUp(one.socket.emit('wyborczy_join_voters'));
    return one;
  };
  const left = [await arrive('Ala'), await arrive('Bob')];
  await open(0);
  const complete = vi.fn();
  // The listener is attached before the first photo appears, so an announcement that comes too
  // early would be caught as well.
  await caughtUp(host.on('wyborczy_all_voted', complete).emit('wyborczy_admin_next'));
  await next(host.emit('screen_switch', { mode: 'guest-photos' }), 'screen_switch');
  for (const one of left) await one.leaves();
  await next(host.emit('screen_switch', { mode: 'quiz', keep: true }), 'screen_switch');
  // Ala's rating alone must not announce anything, since Bob is still expected; his makes the set
  // complete.
  for (const [nick, announced] of [
    ['Ala', 0],
    ['Bob', 1],
  ] as const) {
    await caughtUp((await arrive(nick)).socket.emit('wyborczy_vote', { stars: 7 }));
    await caughtUp(host);
    expect(complete).toHaveBeenCalledTimes(announced);
  }
});

test('ocena, która minęła się z następnym zdjęciem, liczy się swojemu, a po ostatnim telefon słyszy, że przepadła', async () => {
  const { host, play, open, phone, hostSees } = await startQuizParty();
  await play('ocena', { questions: [{ id: 'o', type: 'WYBORCZY', question: 'Oceń', photos }] });
  const ala = await phone('Ala');
  await open(0);
  await caughtUp(host.emit('wyborczy_admin_next').emit('wyborczy_admin_next'));
  // The label joins the question id and the phase, the same way ratingRound builds it.
  const late = { rating: 9, photoIndex: 0, about: 'o voting' };
  // Photo 1 is already showing, yet during voting a rating for an earlier photo still reaches that
  // photo.
  expect(await next(ala.socket.emit('wyborczy_vote', late), 'wyborczy_vote_ok')).toMatchObject({ stars: 9 });
  // Photo 2 has not been shown yet, so this rating must be dropped.
  ala.socket.emit('wyborczy_vote', { rating: 1, photoIndex: 2 });
  await caughtUp(ala.socket);

  await caughtUp(host.emit('wyborczy_admin_podium'));
  // After voting has closed, even a rating for a photo that was shown is refused.
  expect(await counted(ala.socket, 'wyborczy_vote', { ...late, photoIndex: 1 })).toBe(false);
  const { wyborczyState } = await hostSees((state) => state.wyborczyState?.phase === 'podium');
  // Only photo 0 ends up with a vote, which gives 1, 0, 0, 0.
  expect(wyborczyState?.voteSummary.map(({ count }) => count)).toEqual(
    photos.map((_, place) => +(place === 0)),
  );
});

test('polecenie pytania wraca z nim spod rankingu, ale osobny panel nie zasłania innego pytania', async () => {
  const { host, play, open, phone, hostSees } = await startQuizParty();
  const vote = { question: 'Zdjęcia', photos };
  await play('zdjęcia', { questions: [{ ...vote, type: 'WYBORCZY' }, { ...vote, type: 'HNC' }, {}] });
  const ala = await phone('Ala');
  // Covers the question with the ranking, runs the command and returns the scene that is on screen
  // afterwards.
  async function afterRanking(command: () => void) {
    host.emit('admin_show_leaderboard');
    await hostSees(({ type }) => type === 'LEADERBOARD');
    command();
    await caughtUp(host);
    return (await hostSees(() => true)).type;
  }

  await open(0);
  expect(await afterRanking(() => host.emit('wyborczy_admin_next'))).toBe('GAME');
  await caughtUp(ala.socket.emit('wyborczy_vote', { rating: 7 }));
  expect(await afterRanking(() => host.emit('wyborczy_podium_reveal', { place: 1, confetti: false }))).toBe(
    'GAME',
  );
  await ala.sleeps();
  // A phone that comes back learns the rating it gave earlier.
  expect((await next(ala.socket.emit('wyborczy_join_voters'), 'wyborczy_vote_ok')).stars).toBe(7);
  await open(1);
  expect(await afterRanking(() => host.emit('hnc_start_match'))).toBe('GAME');
  await open(2);
  // The open question is now an ordinary one, so commands for a separate rating must leave the
  // ranking in place.
  expect(
    await afterRanking(() => host.emit('wyborczy_admin_start', { photos }).emit('wyborczy_admin_next')),
  ).toBe('LEADERBOARD');
  expect(await afterRanking(() => host.emit('admin_show_correct'))).toBe('GAME');
});

test('telefon, który wraca do sieci, nie głosuje drugi raz', async () => {
  const { server, host, phone } = await startQuizParty();
  const [ala, bob] = [await phone('Ala'), await phone('Bob')];
  // The fixed device name makes each new connection the same guest, as when a phone reloads the
  // page.
  const ownPage = () =>
    server.guest({
      page: '/wyborczy-demo/vote.html',
      reads: ['kolvator_volume_sync'],
      device: 'telefon Celiny',
    });
  host.emit('hnc_setup', { photos, time: 200, questionText: '' }).emit('hnc_start_match');
  await caughtUp(host.emit('wyborczy_admin_start', { photos }).emit('wyborczy_admin_next'));

  // Both phones vote in both rounds, four attempts each for the match and the photo, of which two
  // each may count.
  for (const _connection of [1, 2]) {
    for (const socket of [ala.socket, await ownPage()]) {
      await caughtUp(socket.emit('hnc_vote', { side: 'A' }).emit('wyborczy_vote', { stars: 10 }));
    }
    await ala.sleeps();
  }

  // Bob never votes, so the match is still in voting, the only phase in which a returning phone is
  // told its side.
  expect(await next(ala.socket.emit('hnc_join_phone'), 'hnc_vote_ok')).toEqual({ side: 'A' });
  expect((await next(host.emit('hnc_join_screen'), 'hnc_state')).match?.votesA).toBe(2);
  expect((await next(host.emit('wyborczy_get_state'), 'wyborczy_state')).currentVotes).toBe(2);
  // Ala gets 10 for the match and 10 for the photo; the second attempts add nothing.
  expect(await scores([ala, bob])).toEqual([20, 0]);
});
