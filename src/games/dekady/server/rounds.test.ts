/*
 * Exercises the question flow on fake time, with a real game state and a stubbed studio and
 * speaker. The play helper builds a two-pair game, seats three teams and asks the first question,
 * so each test that calls it starts with A already open. Tests then submit answers, advance the
 * clock and read phases, scores or the list of sounds. Later tests swap source.tracks in place to
 * imitate studio edits, which the rounds pick up at their next rebuild.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { addTeam, freshState, joinTeam, restore, takeAnswer, takePairs, toSaved } from '../common/game.ts';
import { adminState, publicState } from '../common/views.ts';
import { createRounds } from './rounds.ts';

afterEach(() => vi.useRealTimers());

/**
 * One name serves as id, title and audio address, so sounds can be compared with plain names, and
 * a name such as 80 makes the tile an answer.
 */
const tiles = (...names: string[]) => names.map((id) => ({ id, displayName: id, audio: id }));

function play({ hasTv = true } = {}) {
  vi.useFakeTimers();
  const source = { id: 'g', name: 'Gra', icon: '', screenGraphic: '', tracks: tiles('A', '80', 'B', '90') };
  const game = freshState();
  const sounds: string[] = [];
  const rounds = createRounds(
    game,
    { loadGames: () => [source], playUrl: async ({ audio }) => audio },
    { play: ({ url }) => sounds.push(url) > 0 && hasTv, fadeOut: vi.fn() },
    () => true,
    vi.fn(),
  );
  takePairs(game, source);
  // Teams x and y have a token and can answer; the third has none and must not hold up closing.
  for (const token of ['x', 'y']) joinTeam(game, token, token);
  addTeam(game, 'Bez tabletu');
  rounds.question();
  return {
    ...{ source, game, sounds, rounds },
    answer(token: string, label: string) {
      if (takeAnswer(game, token, label, Date.now())) rounds.closeIfAllAnswered();
    },
    // Advancing by 0 ms still lets pending promises settle, which is how a test gets the first
    // sound past the asynchronous playUrl.
    async phaseAfter(ms: number) {
      await vi.advanceTimersByTimeAsync(ms);
      return game.music ? 'music' : game.phase;
    },
    scores: () => game.teams.map(({ score }) => score),
  };
}

test.each([
  [true, 120_000],
  [false, 10_000],
])('telewizor: %s; bez wieści o końcu muzyki czas rusza po %s ms', async (hasTv, ms) => {
  const { phaseAfter } = play({ hasTv });
  const phases = [];
  // The steps sit on both sides of each border: the music limit, then 5000 ms of countdown plus
  // 250 ms of grace (5249 + 1), then the 400 ms wait before the reveal.
  for (const step of [ms - 1, 1, 5249, 1, 400]) phases.push(await phaseAfter(step));
  expect(phases).toEqual(['music', 'question', 'question', 'closed', 'reveal']);
});

test('ostatni tablet zamyka odpowiedzi, bonus bierze pierwszy, punkty liczą się raz', async () => {
  const { answer, phaseAfter, rounds, scores, sounds } = play();
  await phaseAfter(0);
  answer('y', 'Lata 50');
  // Lata 50 is not among the options and doesn't use up the answer, while the later Lata 90 can't
  // replace Lata 80. So y gets 10 points plus 1 for being first.
  answer('y', 'Lata 80');
  answer('y', 'Lata 90');
  answer('x', 'Lata 80');
  // 899 ms is just short of the 900 ms wait. The next 351 ms reach 1250, which is 900 plus the 350
  // ms before the answer sound.
  expect([await phaseAfter(899), await phaseAfter(351)]).toEqual(['closed', 'reveal']);
  rounds.reveal();
  expect([scores(), sounds]).toEqual([
    [10, 11, 0],
    ['A', '80'],
  ]);
});

test('lektor poprzedniego pytania nie wchodzi na nowy fragment', async () => {
  const { phaseAfter, rounds, sounds } = play();
  await phaseAfter(0);
  rounds.reveal();
  // Going on within the 350 ms gap replaces the pending timer, so 80 is missing from the sounds.
  rounds.next();
  expect([await phaseAfter(1000), sounds]).toEqual(['music', ['A', 'B']]);
});

test('zmiana w studiu nie rusza zadanego pytania ani miejsca w grze', () => {
  const { source, game, answer, rounds, scores } = play();
  answer('x', 'Lata 80');
  source.tracks = tiles('Nowa', '60', 'A', '70', 'B', '90');
  // Asking again rebuilds the pairs, yet the open question keeps its own answer and options: still
  // Lata 80, although A now pairs with 70.
  rounds.question();
  rounds.reveal();
  expect(publicState(game, 0, () => true)).toMatchObject({
    correct: 'Lata 80',
    songTitle: 'A',
    options: ['Lata 80', 'Lata 90'],
  });
  expect(scores()).toEqual([11, 0, 0]);
  // An emptied game doesn't wipe the earlier pairs, so B can still be asked with the options of
  // the last full rebuild.
  source.tracks = [];
  rounds.next();
  expect(game.open).toMatchObject({ pair: { q: { id: 'B' } }, options: ['Lata 60', 'Lata 70', 'Lata 90'] });
});

test.each([
  ['pierwszy', 0, ['B', '90', 'C', '70'], 'B'],
  ['środkowy', 1, ['A', '80', 'C', '70'], 'C'],
  ['środkowy razem z poprzednim', 1, ['C', '70', 'D', '60'], 'C'],
  ['ostatni', 2, ['A', '80', 'B', '90'], undefined],
])(
  'zadany utwór (%s) znika ze studia: następny nie przepada i nic się nie powtarza',
  (_, steps, left, song) => {
    const { source, game, rounds } = play();
    source.tracks = tiles('A', '80', 'B', '90', 'C', '70');
    // The step count decides which pair is open when tiles vanish: 0 leaves A open, 1 leaves B, 2
    // leaves C.
    for (let step = 0; step < steps; step++) rounds.next();
    source.tracks = tiles(...left);
    rounds.rebuildPairs();
    expect(game.index).toBeLessThan(game.pairs.length);
    rounds.next();
    expect(game.open?.pair.q.id).toBe(song);
  },
);

test('gra idzie naprzód także wtedy, gdy kafelki mają za każdym odczytem inne id', () => {
  const { source, game, rounds } = play();
  // The audio stays the same while the ids change, so finding the place in the game can't depend
  // on ids alone.
  source.tracks = source.tracks.map((track) => ({ ...track, id: `nowe ${track.id}` }));
  rounds.next();
  expect(game.open?.pair.q.audio).toBe('B');
});

test('po restarcie pytanie czeka, odkrycie wraca, także gdy gry nie ma już w studiu', () => {
  const { source, game, answer, rounds } = play();
  function restarted(games: (typeof source)[]) {
    const back = freshState();
    // The JSON round trip keeps just what can be serialised, as a saved state would.
    restore(back, JSON.parse(JSON.stringify(toSaved(game))), games);
    return adminState(
      back,
      publicState(back, 0, () => true),
    );
  }
  answer('x', 'Lata 80');
  expect(restarted([source])).toMatchObject({ phase: 'idle', index: 0, round: 1, current: { q: 'A' } });
  rounds.reveal();
  expect(restarted([source])).toMatchObject({
    phase: 'reveal',
    correct: 'Lata 80',
    teams: [{ score: 11, gain: 0 }, {}, {}],
  });
  expect(restarted([])).toMatchObject({
    phase: 'reveal',
    total: 0,
    correct: null,
    songTitle: null,
    current: null,
  });
});
