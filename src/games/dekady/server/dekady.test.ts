/*
 * Runs the game through a real test server with host, tablet and television sockets. Each test
 * sends events and then waits for a state that proves they were handled, so the order of emits and
 * waits is part of the check. The scenarios cover a full round with many tablets, a team's return
 * after a restart, and sound that follows the television page.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { caughtUp } from '../../../../test/quiz-party.ts';
import { next, startTestServer, type TestSocket } from '../../../../test/server.ts';

test('runda z 60 drużynami kosztuje tablet mało, a `null` nie cofa gry do pierwszego utworu', async () => {
  const server = await startTestServer();
  onTestFinished(() => server.close());
  const tracks = ['A', '80', 'B', '90'].map((id) => ({ id, displayName: id, audio: '/uploads/x.mp3' }));
  const games = [{ id: 'g', name: 'Próba', tracks }];
  // The file must exist before `dek_load`, which looks for the game in the studio's list.
  writeFileSync(join(server.dataDir, 'music-games.json'), JSON.stringify({ legacyImport: 2, games }));
  const host = (await server.host())
    .emit('dek_register', { role: 'admin' })
    .emit('dek_load', { gameId: 'g' });
  const page = { page: '/dekady/tablet.html', reads: ['dek_me'] };
  const tablets = await Promise.all(Array.from({ length: 60 }, () => server.guest(page)));
  let bytes = 0;
  // Adds up what a single tablet receives from the first join to the reveal.
  tablets[0]?.on('dek_me', (view) => {
    bytes += Buffer.byteLength(JSON.stringify(view));
  });

  for (const [place, tablet] of tablets.entries()) {
    tablet.emit('dek_hello', { token: '' }).emit('dek_join', { name: `Stolik ${place}`, token: '' });
  }
  await next(host, 'dek_state', ({ teams }) => teams.length === 60);
  // The second event must be ignored. Converted with `Number`, null would become 0 and send the
  // game back to the first pair, and the expected „Lata 90” below would fail.
  host.emit('dek_goto', { index: 1 }).emit('dek_goto', { index: null as never });
  host.emit('dek_question').emit('dek_stop_audio');
  // No television is open to report the end of the fragment; here the deadline appears after the
  // sound is stopped.
  await next(host, 'dek_state', ({ deadline }) => deadline > 0);
  for (const tablet of tablets) tablet.emit('dek_answer', { label: 'Lata 90', token: '' });
  // No host command asks for the reveal: with automatic play on by default, the answers of all the
  // teams lead to it.
  const [first] = await Promise.all(
    tablets.map((tablet) => next(tablet, 'dek_me', ({ phase }) => phase === 'reveal')),
  );

  expect(first).toMatchObject({ index: 1, correct: 'Lata 90' });
  // The limit holds because a tablet page gets only its own team. With the whole list in each
  // message, the total would grow with every team that joins.
  expect(bytes).toBeLessThan(12_000);

  // Prowadzący może skończyć po każdym utworze.
  host.emit('dek_goto', { index: 0 }).emit('dek_next', { finish: true });
  await next(host, 'dek_state', ({ index, total }) => index === total);
});

test('drużyna wraca do swoich punktów w innej przeglądarce, gdy powie, że to ona, także po restarcie programu', async () => {
  // `let` matters, since the server is replaced halfway and the clean-up above closes whichever
  // one is current.
  let server = await startTestServer();
  onTestFinished(() => server.close());
  async function join(isBack = false) {
    const tablet = (await server.guest()).emit('dek_hello', { token: '' });
    return tablet.emit('dek_join', { name: 'kowalscy', token: '', isBack });
  }
  const seated = (tablet: TestSocket) => next(tablet, 'dek_me', ({ me }) => me?.name === 'Kowalscy');

  const host = (await server.host()).emit('dek_register', { role: 'admin' });
  // A team added by the host has no tablet yet, so the first tablet may take it without `isBack`.
  await next(host.emit('dek_add_team', { name: 'Kowalscy' }), 'dek_state', ({ teams }) => teams.length === 1);
  const tab = await join();
  await seated(tab);
  // The first tablet is still connected, so even a claim to be the same team is turned down.
  expect(await next(await join(true), 'dek_error')).toMatch('zajęta');
  tab.disconnect();

  await server.close({ keepData: true });
  // The same data directory brings the team back from the saved file, while all the old
  // connections are gone.
  server = await startTestServer({ dataDir: server.dataDir });
  const other = await join();
  // Listening starts before the wait for `nick_taken`, so the error is not missed if it arrives
  // first.
  const refused = next(other, 'dek_error');
  expect(await next(other, 'nick_taken')).toEqual({ nick: 'Kowalscy', away: true });
  expect(await refused).toMatch('zajęta');
  // Now the earlier tablet is away and the guest confirms being the same team, so the seat is
  // handed over.
  await seated(await join(true));
});

test('fragment gra, gdy stanie strona telewizora, a „Wycisz” pod zdjęciami gości zostaje w mocy', async () => {
  const server = await startTestServer();
  onTestFinished(() => server.close());
  // Two tiles make a single pair, so going to index 0 later plays the same song as a new round.
  const tracks = ['A', '80'].map((id) => ({ id, displayName: id, audio: '/uploads/x.mp3' }));
  const games = [{ id: 'g', name: 'Próba', tracks }];
  writeFileSync(join(server.dataDir, 'music-games.json'), JSON.stringify({ legacyImport: 2, games }));
  const openTv = async () => (await server.host()).emit('dek_register', { role: 'screen' });
  // Po awarii programu telewizor wraca chwilę po tym, jak prowadzący ruszył dalej.
  const host = (await server.host())
    .emit('dek_register', { role: 'admin' })
    .emit('dek_load', { gameId: 'g' })
    .emit('screen_switch', { mode: 'dekady' })
    .emit('dek_question');
  // The question counts as playing although no television page is open yet.
  await next(host, 'dek_state', ({ music }) => music);
  const first = await openTv();
  expect(await next(first, 'dek_audio')).toMatchObject({ kind: 'question', round: 1 });
  await caughtUp(host);
  first.disconnect();
  // Nowa strona nie wyprzedza końca poprzedniej.
  await next(host, 'dek_state');
  const tv = await openTv();
  // A reopened television gets the fragment again under the same round number, so the question was
  // not asked anew.
  expect(await next(tv, 'dek_audio')).toMatchObject({ kind: 'question', round: 1 });

  // Attached after the repeat above, so it counts only sounds that follow.
  const heard = vi.fn();
  tv.on('dek_audio', heard);
  host.emit('screen_switch', { mode: 'guest-photos' }).emit('dek_stop_audio');
  await next(host, 'dek_state', ({ music }) => !music);
  host.emit('screen_switch', { mode: 'dekady' });
  // Coming back to the game starts the countdown instead of the muted fragment.
  await next(host, 'dek_state', ({ deadline }) => deadline > 0);
  expect(heard).not.toHaveBeenCalled();

  // Pytanie zadane pod zdjęciami czeka z muzyką na powrót.
  host.emit('screen_switch', { mode: 'guest-photos' }).emit('dek_goto', { index: 0 }).emit('dek_question');
  // Round 2 has music in the state, yet the television stays quiet until its view returns.
  await next(host, 'dek_state', ({ round, music }) => round === 2 && music);
  expect(heard).not.toHaveBeenCalled();
  host.emit('screen_switch', { mode: 'dekady' });
  await next(tv, 'dek_audio', ({ round }) => round === 2);
});
