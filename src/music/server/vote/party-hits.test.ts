/*
 * Checks the guests' song voting through a running server, once with votes sent straight to it and
 * once with ballots arriving through a relay. The tests look at replies and totals from outside,
 * over HTTP and sockets. Within each test the order matters, because later totals build on the
 * votes cast before.
 */
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../../test/folder.ts';
import { AS_GUEST, openParty, tokenOf } from '../../../../test/photos.ts';
import { startRelay } from '../../../../test/relay.ts';
import { next } from '../../../../test/server.ts';
import { writeJsonSync } from '../../../core/server/storage/json-file.ts';

const IDS = ['s001', 's002', 's003'];

test('40 gości głosuje raz, z restartem w połowie; tokeny widzi tylko gospodarz', async () => {
  const party = await openParty();
  const voteAll = (from: number) =>
    Promise.all(Array.from({ length: 20 }, (_, guest) => party.vote(from + guest, IDS)));
  // Cast before the restart, so the guest's own song has to survive it too.
  await party.vote(99, IDS, { proposal: { title: 'Własna' } });
  await voteAll(0);
  await party.restart();
  await voteAll(20);
  // Guest 3 voted before the restart, so a refusal here shows that the memory of who has voted was
  // kept.
  expect(await party.vote(3, IDS)).toMatchObject({ status: 409, voted: true });
  expect(await party.post('party-hits/vote', { ids: IDS }, AS_GUEST)).toMatchObject({ status: 400 });
  expect(await party.get(`party-hits/catalog?guestToken=${tokenOf(3)}`, AS_GUEST)).toMatchObject({
    voted: true,
  });

  const full = await party.get('party-hits/status');
  // The 40 guests and guest 99 make 41 voters. Three songs each give 123 votes, and the one
  // proposal brings the total to 124.
  expect(full).toMatchObject({ voters: 41, ballots: 124, customCount: 1, totalSongs: 21 });
  // The proposal has one vote against 41 for each of the three songs, so it stands fourth, at
  // index 3.
  expect(full.top[3].guestId).toBe(tokenOf(99));
  expect(full.voteUrl).toMatch(/:\d+\/przeboj$/);
  const onTv = await next((await party.server.guest()).emit('party_hits_join'), 'party_hits_state');
  const onPhone = await party.get('party-hits/status', AS_GUEST);
  // The pattern demands the proposal's title and forbids `gosc0` anywhere in the text, both on the
  // TV and on a phone.
  for (const seen of [onTv, onPhone]) expect(JSON.stringify(seen)).toMatch(/^(?!.*gosc0).*Własna/);

  const blocked = await party.post('party-hits/block-sender', { guestId: tokenOf(99) });
  // Blocking the sender removes the proposal from view but leaves the votes already counted.
  expect(blocked).toMatchObject({ voters: 41, ballots: 124, customCount: 0 });
  expect(await party.post('party-hits/catalog', { id: 'inna' })).toMatchObject({ status: 400 });
  expect(await party.post('party-hits/clear', {}, AS_GUEST)).toMatchObject({ status: 403 });
  expect(await party.post('party-hits/clear')).toMatchObject({ voters: 0 });
  // Clearing resets the votes but not the block, so guest 99 is still turned away.
  expect(await party.vote(99, IDS)).toMatchObject({ error: 'Ten telefon jest zablokowany.' });
});

test('przekaźnik: jeden głos na telefon, a wyzerowane nie wracają', async () => {
  const relay = await startRelay();
  // Program bez listy weselnej: po wyzerowaniu bierze zapasową.
  const app = temporaryFolder();
  writeJsonSync(
    join(app, 'public', 'party-hits', 'party-hits-seed.json'),
    IDS.map((title) => ({ title })),
  );
  const party = await openParty({ env: { PARTY_HITS_WORKER_URL: relay.url, TRAMVELA_APP_PATH: app } });
  const voters = async () => (await party.get('party-hits/status')).voters;
  // The token is sent in upper case, and guest 1 also votes directly, so the total shows whether
  // both count as one phone.
  const ballot = (guest: number, at: number) => ({ token: tokenOf(guest).toUpperCase(), at, ids: IDS });
  await party.vote(1, IDS);
  // The queue mixes an empty entry, a second vote by guest 1, two ballots from guest 2 and one
  // with a rude proposal.
  relay.ballots.push(null, ballot(1, 5), ballot(2, 0), ballot(2, 7), {
    ...ballot(3, 9),
    proposal: { title: 'kurwa' },
  });
  await party.post('party-hits/start');
  // Guests 1, 2 and 3 count once each. The relay's ballots arrive in the background, hence the
  // polling.
  await expect.poll(voters).toBe(3);
  // Three voters with three songs each make 9, so guest 3's songs count while the proposal does
  // not.
  await expect.poll(() => relay.asked('/host').at(-1)?.body).toMatchObject({ ballots: 9, customCount: 0 });

  await party.post('party-hits/stop');
  // Dated a second before the clearing, so it must not count although it is still waiting at the
  // relay. The ballot of guest 5 is dated a second after and must.
  relay.ballots.push(ballot(4, Date.now() - 1000));
  await party.post('party-hits/clear');
  relay.ballots.push(ballot(5, Date.now() + 1000));
  expect(await party.get('party-hits/status?watch=1&ping=1')).toEqual({ status: 200, ok: true });
  await expect.poll(voters).toBe(1);
  // Guest 5 already has a vote through the relay, so a direct one is refused.
  expect(await party.vote(5, IDS)).toMatchObject({ status: 409 });
});
