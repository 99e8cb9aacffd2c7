import { expect, test } from 'vitest';
import { applyBallot, type Ballot, type BallotBox, makeSong, TOO_MANY_BALLOTS } from './ballots.ts';
import { ranked, shownPlace } from './chart.ts';
import { containsProfanity } from './words.ts';

function cast(ballot: Partial<Ballot>) {
  const titles = ['Miłość', 'Łódka', 'Lato', 'Żono moja', 'Ukryta'];
  const songs = titles.map((title, id) =>
    makeSong({ id, title, artist: 'Kapela', hidden: id === 4 }, String),
  );
  const box: BallotBox = { catalogId: 'wedding', songs, ballots: {}, blockedGuestIds: ['zly'] };
  const result = applyBallot(box, { token: 'gosc', ids: ['0', '1', '2'], at: 1, ...ballot }, () => 'nowy');
  const chart = ranked(box).filter(({ votes }) => votes > 0);
  return {
    result,
    chart: chart.map(({ title, votes, custom }) => `${title} ${votes}${custom ? '+' : ''}`).join(', '),
  };
}

test.each<[Partial<Ballot>, string]>([
  [{ ids: ['0', '1', '2', '4', 'brak'] }, 'Lato 1, Łódka 1, Miłość 1'],
  [{ proposal: { title: 'LATO' } }, 'Lato 1+, Łódka 1, Miłość 1'],
  [{ proposal: { title: 'zono moja', artist: 'kapela' } }, 'Lato 1, Łódka 1, Miłość 1, Żono moja 1+'],
  [{ proposal: { title: 'Ukryta' } }, 'Lato 1, Łódka 1, Miłość 1, Ukryta 1+'],
  [{ proposal: { title: 'kurwa' }, keepVotesIfDirtyProposal: true }, 'Lato 1, Łódka 1, Miłość 1'],
])('przyjęty głos %j', (ballot, chart) => {
  expect(cast(ballot)).toEqual({ result: { ok: true }, chart });
});

test.each<[Partial<Ballot>, string]>([
  [{ token: 'zly' }, 'zablokowany'],
  [{ ids: ['0', '0', '0'] }, 'dokładnie 3'],
  [{ ids: ['0', '1', '2', '3'] }, 'dokładnie 3'],
  [{ proposal: { artist: 'Ktoś' } }, 'wpisz tytuł'],
  [{ proposal: { title: 'Hit', artist: 'Wkurwieni' } }, 'niedozwolone'],
  [{ listStamp: 'birthday18' }, 'zmienił listę'],
])('odrzucony głos %j', (ballot, error) => {
  expect(cast(ballot)).toMatchObject({
    result: { ok: false, error: expect.stringContaining(error) },
    chart: '',
  });
});

test('równi głosami mają wspólne miejsce, a utwory bez głosów kolejność listy', () => {
  const rows = [5, 5, 3, 0, 0].map((votes) => ({ votes }));
  expect(rows.map((_, index) => shownPlace(rows, index))).toEqual([0, 0, 2, 3, 4]);
});

test('skrypt nie dopisze utworów bez końca: głosy się liczą, a gość wie, co z propozycją', () => {
  const songs = ['A', 'B', 'C'].map((title, id) => makeSong({ id, title }, String));
  const box: BallotBox = { catalogId: 'wedding', songs, ballots: {}, blockedGuestIds: [] };
  const vote = (title: string, token = title) =>
    applyBallot(box, { token, ids: ['0', '1', '2'], at: 1, proposal: { title } }, () => title);
  for (let guest = 0; guest < 400; guest++) vote(`Nowy ${guest}`);
  expect([box.songs.length, box.songs[0]?.votes]).toEqual([303, 400]);
  expect(vote('Kolejny')).toMatchObject({ ok: true, notice: expect.stringContaining('głosy się liczą') });
  expect(vote('Nowy 7', 'inny')).toEqual({ ok: true });
});

test('głosów jest granica, bo każdy liczy wszystkie od nowa', () => {
  const songs = ['A', 'B', 'C'].map((title, id) => makeSong({ id, title }, String));
  const ballots = Object.fromEntries(
    Array.from({ length: 3000 }, (_, at) => [`g:${at}`, { ids: [], at, token: `g${at}`, proposalId: '' }]),
  );
  const box: BallotBox = { catalogId: 'wedding', songs, ballots, blockedGuestIds: [] };
  const vote = (token: string) => applyBallot(box, { token, ids: ['0', '1', '2'], at: 1 }, String);
  expect([vote('g7'), vote('nowy')]).toMatchObject([{ voted: true }, { error: TOO_MANY_BALLOTS }]);
});

test.each([
  ['Lola', false],
  ['no lol', true],
  ['Niech ja zatańczę pod parasolem', false],
  ['Ch*j z tym', true],
])('słowa w „%s”', (text, dirty) => {
  expect(containsProfanity(text)).toBe(dirty);
});
