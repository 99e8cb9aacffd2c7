/*
 * Drives the tournament flow without a server, with fake time and a list of emitted payloads.
 * started() begins a tournament and gives access to the flow, the whole list and its last entry;
 * playRound() takes one round from preview to its score. The tests then compare stages, deadlines,
 * round order and points, both in autoplay and with a host who moves things on by hand.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { gamesInfo, pickBox, statusLine } from '../common/tournament/panel-texts.ts';
import {
  normalizeTourGames,
  type RetroTournamentPayload,
  tourRoundAward,
} from '../common/tournament/record.ts';
import { createStarterDraw } from '../common/tournament/starter.ts';
import { perTeam } from '../common/tournament/teams.ts';
import { createTournamentFlow } from './tournament-flow.ts';

// Fake timers replace Date as well, so a deadline can be compared exactly with Date.now().
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function started(games: string[], autoplay = false) {
  const sent: RetroTournamentPayload[] = [];
  const flow = createTournamentFlow({
    games,
    loadShips: () => perTeam(() => ({ boardSize: 8, ships: [] })),
    shipsMark: () => '',
    onStart() {},
    emit: (payload) => sent.push(payload),
  });
  flow.restartRetroTournament(autoplay);
  const last = () => sent.at(-1) as RetroTournamentPayload;
  function playRound(blue: number, red: number) {
    // Running the timers ends the preview in howto, go() starts the countdown, and the second run
    // ends it in play, the only stage where roundOver() counts. This order suits a tournament
    // without autoplay.
    vi.runAllTimers();
    flow.go();
    vi.runAllTimers();
    flow.roundOver({ blue, red });
  }
  return { flow, sent, last, playRound };
}

// Red gets what blue leaves, so a round hands out 100 points in total; 0:0 splits them evenly.
test.each([
  [1, 0, 100],
  [3, 1, 87],
  [2, 3, 27],
  [80, 79, 61],
  [100, 99, 60],
  [0, 0, 50],
])('wynik %i:%i daje niebieskim %i ze 100', (blue, red, share) => {
  expect(tourRoundAward(blue, red)).toEqual({ blue: share, red: 100 - share });
});

test('autoplay idzie sam aż do zaproszenia, a dwa X zaczynają następny turniej', () => {
  const { flow, sent, last } = started(['waz', 'klocki'], true);
  const begun = Date.now();
  vi.runAllTimers();
  // Preview 5 s, howto 10 s and countdown 5 s make 20 s; play has no deadline, so the timers run
  // out there.
  expect(Date.now() - begun).toBe(20_000);
  flow.roundOver({ blue: 3, red: 1 });
  // Picking is ignored in autoplay, so klocki still comes next.
  flow.pick('statki');
  // 5 s of score and 5 s of preview leave 3 s spent in howto, where both teams being ready cuts
  // the remaining 7 s short.
  vi.advanceTimersByTime(13_000);
  flow.ready('blue');
  flow.ready('red');
  expect(last()).toMatchObject({ phase: 'countdown', roundId: 'klocki', until: Date.now() + 5000 });
  vi.runAllTimers();
  expect(last()).toMatchObject({ phase: 'play', attempt: 2, until: 0 });
  flow.roundOver({ blue: 2, red: 2 });
  vi.runAllTimers();
  expect(sent.slice(-3).map(({ phase }) => phase)).toEqual(['round_score', 'final', 'invite']);
  // The first round gave 87:13 and the draw 50:50, which adds up to 137:63.
  expect(last()).toMatchObject({ scores: { blue: 137, red: 63 }, ready: { blue: false, red: false } });
  flow.ready('red');
  flow.ready('blue');
  expect(last()).toMatchObject({
    phase: 'preview',
    autoplay: true,
    roundIndex: 0,
    scores: { blue: 0, red: 0 },
  });
});

test('z prowadzącym gotowi gracze czekają, runda liczy się raz, a powtórka odbiera jej punkty', () => {
  const { flow, last, playRound } = started(['waz', 'klocki']);
  playRound(2, 3);
  flow.next();
  vi.runAllTimers();
  flow.ready('blue');
  flow.ready('red');
  expect(statusLine(last())).toBe('Runda 2/2 · Klocki · howto · 27:73 · gotowi: N C ');
  playRound(3, 1);
  // The round is already in round_score, so this second report changes nothing: 27 + 87 = 114 and
  // 73 + 13 = 86.
  flow.roundOver({ blue: 0, red: 9 });
  expect(last().scores).toEqual({ blue: 114, red: 86 });
  // The first go() takes back 87:13 and opens attempt 3. The second restarts the countdown as
  // attempt 4 without taking points again, and the report after it comes too early to count.
  flow.go();
  flow.go();
  flow.roundOver({ blue: 0, red: 9 });
  expect(last()).toMatchObject({ phase: 'countdown', attempt: 4, scores: { blue: 27, red: 73 } });
});

test('gospodarz podmienia grę, wybiera następną, powtarza rozegraną i kończy przed czasem', () => {
  const { flow, last, playRound } = started(['waz', 'klocki', 'statki', 'paletki']);
  const marks = () => pickBox(last())?.games.map(({ mark }) => mark);
  // With one second of preview left, the pick must bring back the full ten.
  vi.advanceTimersByTime(9000);
  flow.pick('statki');
  expect(last()).toMatchObject({
    roundIds: ['statki', 'waz', 'klocki', 'paletki'],
    until: Date.now() + 10_000,
  });
  expect(marks()).toEqual(['fresh', 'fresh', 'current', 'fresh']);
  playRound(1, 0);
  // The replaced waz moved to the following place, so it is now the queued one.
  expect(marks()).toEqual(['queued', 'fresh', 'played', 'fresh']);
  flow.pick('paletki');
  playRound(1, 0);
  // A played game can be picked again: it is inserted at index 2 and its earlier entry stays,
  // making five rounds.
  flow.pick('statki');
  expect(last()).toMatchObject({ roundIndex: 2, roundIds: ['statki', 'paletki', 'statki', 'waz', 'klocki'] });
  playRound(1, 0);
  flow.finish();
  vi.runAllTimers();
  // Finishing cuts the list to the three rounds reached, each won 1:0 for 100 points.
  expect(last()).toMatchObject({ phase: 'final', rounds: 3, scores: { blue: 300, red: 0 } });
});

test('przerwany turniej nie budzi się ze starego zegara', () => {
  const { flow, sent } = started(['waz'], true);
  flow.end();
  vi.runAllTimers();
  flow.go();
  flow.again(true, true);
  // Only the opening preview was sent: end() emits nothing, and neither go() nor again() wakes an
  // idle tournament.
  expect(sent).toHaveLength(1);
  expect(flow.payload()).toMatchObject({ active: false, phase: 'idle', until: 0 });
});

test('nowy wybór gier czeka na następny turniej', () => {
  const { flow, last } = started(['waz']);
  expect(gamesInfo(last())).toBe('Rund: 1 · maks. ok. 3 min · do zdobycia 100 pkt');
  flow.setGames(normalizeTourGames([]));
  expect(gamesInfo(last())).toBe(
    'Rund: 14 · maks. ok. 39 min · do zdobycia 1400 pkt · zmiana zadziała od następnego turnieju',
  );
  // Without the interrupt flag a running tournament is left alone; with it, the new list of 14
  // takes effect.
  flow.again(undefined, false);
  expect(last().rounds).toBe(1);
  flow.again(undefined, true);
  expect(last().rounds).toBe(14);
});

test('zapowiedź, odliczanie i gra mają tego samego zaczynającego; powtórka losuje od nowa', () => {
  const { flow, sent, playRound } = started(['kolko']);
  playRound(1, 0);
  flow.go();
  // The first draw, 0.9, serves the preview, countdown and play of one attempt; the second, 0.1,
  // is taken at the repeated countdown. A third draw would show up as NaN.
  const draws = [0.9, 0.1];
  const starters = sent.map(createStarterDraw(() => draws.shift() ?? Number.NaN));
  expect(starters).toEqual(['red', undefined, 'red', 'red', undefined, 'blue']);
});
