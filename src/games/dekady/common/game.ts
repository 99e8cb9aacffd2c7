/*
 * Holds the rules of the game as functions that change one shared `DekadyState`. A host's game is
 * turned into pairs, a question is opened, answers are collected while the phase is `question`,
 * and scoring hands out points from them. An open question lives in `open` with its own pair and
 * buttons, apart from the list that `index` points into, so the list can be replaced during play.
 * No timers run here: the caller passes the current time in. Saving and restoring keep teams,
 * points and place, but not the answers.
 */
import { inRound } from '../../../core/common/in-round.ts';
import { readInteger, readNumber, textOf, type UnknownRecord } from '../../../core/common/read.ts';
import {
  cleanText,
  LONGEST_TEAM_NAME,
  leaveTeams,
  MOST_TEAMS,
  NO_ROOM_FOR_TEAM,
  readTeams,
  type TableTeam,
  teamNamed,
  teamOfToken,
} from '../../../core/common/teams.ts';
import type { MusicGame } from '../../../music/common/studio.ts';
import { buildPairs, type DekadyPair, optionsFor } from './pairs.ts';

/**
 * A closed list of answer times in seconds. `configure` accepts 8, while 7 matches nothing and
 * leaves the previous setting.
 */
export const AFTER = [3, 5, 8, 10, 15];
export const POINTS_OK = 10;
const POINTS_FAST = 1;
const COLORS = [
  ...['#e74c3c', '#3498db', '#2ecc71', '#f1c40f', '#9b59b6', '#e67e22'],
  ...['#1abc9c', '#ff6fb5', '#8bc34a', '#00bcd4', '#ff9800', '#b388ff'],
];
/** Tyle po czasie może jeszcze iść przez Wi-Fi odpowiedź dana w porę. */
const GRACE_MS = 300;

export type DekadyPhase = 'idle' | 'question' | 'closed' | 'reveal';
export type DekadyTeam = TableTeam;

export interface DekadyState {
  gameId: string | null;
  gameName: string;
  pairs: DekadyPair[];
  options: string[];
  /** −1 przed pierwszym pytaniem, liczba par po ostatnim. */
  index: number;
  /** Zadane pytanie trzyma swoją parę i przyciski, choćby w studiu zmieniono grę. */
  open: { pair: DekadyPair; options: string[]; nextIndex: number } | null;
  phase: DekadyPhase;
  after: number;
  auto: boolean;
  fastBonus: boolean;
  music: boolean;
  /**
   * Server time in milliseconds; 0 means that no countdown is running, so no answer counts as
   * late.
   */
  deadline: number;
  teams: DekadyTeam[];
  /** W kolejności nadejścia. */
  answers: Map<string, { label: string; at: number }>;
  lastGain: Map<string, number>;
  fastId: string | null;
  /**
   * Grows with each opened question and is saved, so a message carrying an older number can be
   * recognised as stale.
   */
  round: number;
  /**
   * Does not drop when a team is removed, so `t3` is not given to a second team while this counter
   * is kept.
   */
  nextTeam: number;
}

/**
 * Everything that a new question or a pause wipes. It is a function because each round needs new
 * Maps; one shared constant would carry answers over into the next round.
 */
const blankRound = () => ({
  answers: new Map(),
  lastGain: new Map(),
  fastId: null,
  music: false,
  deadline: 0,
});

export const freshState = (): DekadyState => ({
  ...blankRound(),
  gameId: null,
  gameName: '',
  pairs: [],
  options: [],
  index: -1,
  open: null,
  phase: 'idle',
  after: 5,
  auto: true,
  fastBonus: true,
  teams: [],
  round: 0,
  nextTeam: 1,
});

export const cleanName = (name: unknown): string => cleanText(name, LONGEST_TEAM_NAME);
/**
 * With nothing open, index −1 and an index past the end both give undefined, so callers must
 * handle a missing pair.
 */
export const currentPair = ({ open, pairs, index }: DekadyState): DekadyPair | undefined =>
  open?.pair ?? pairs[index];
export const isAnswering = ({ phase }: { phase: DekadyPhase }): boolean =>
  phase === 'question' || phase === 'closed';

/**
 * Takes both the host's message and the saved file. Each field is checked on its own, and a
 * missing or wrong one keeps its present value.
 */
export function configure(game: DekadyState, { after, auto, fastBonus }: UnknownRecord): void {
  game.after = AFTER.find((seconds) => seconds === readNumber(after)) ?? game.after;
  if (typeof auto === 'boolean') game.auto = auto;
  if (typeof fastBonus === 'boolean') game.fastBonus = fastBonus;
}

/** Kafelki z ręcznie pisanego pliku dostają nowe `id` przy każdym odczycie, więc zostaje plik i miejsce. */
function placeOf(pairs: readonly DekadyPair[], { q }: DekadyPair, oldPlace: number): number {
  // A matching `id` wins. Failing that, the old place counts only if it still holds the same audio
  // file; −1 means the tile is gone.
  const place = pairs.findIndex((pair) => pair.q.id === q.id);
  return place < 0 && pairs[oldPlace]?.q.audio === q.audio ? oldPlace : place;
}

/** Gdy zadany utwór zniknął ze studia, gra idzie dalej od miejsca za ostatnim z poprzednich. */
function followOpenPair(game: DekadyState, open: NonNullable<DekadyState['open']>, pairs: DekadyPair[]) {
  const moved = placeOf(pairs, open.pair, game.index);
  // Finds where the pairs up to and including the open one are now. Say the open pair stood at 2
  // and vanished while the earlier two stayed: `passed` is [0, 1, −1], the highest is 1, and
  // `nextIndex` becomes 2, the pair that used to follow.
  const passed = game.pairs.slice(0, open.nextIndex).map((pair, place) => placeOf(pairs, pair, place));
  open.nextIndex = (moved >= 0 ? moved : Math.max(-1, ...passed)) + 1;
  // Capped at the last pair, because an index equal to the list length would read as a finished
  // game while a question is still open.
  game.index = moved >= 0 ? moved : Math.min(open.nextIndex, pairs.length - 1);
}

/** Bierze pary z gry ze studia; gra bez par niczego nie zmienia. */
export function takePairs(game: DekadyState, source: MusicGame | undefined): boolean {
  const pairs = buildPairs(source?.tracks ?? []);
  if (!source || pairs.length === 0) return false;
  // Has to run before the assignment below, since it compares the new list with the old
  // `game.pairs`. With no open question the index may equal the new length, so a finished game
  // stays finished when the list shrinks.
  if (game.open) followOpenPair(game, game.open, pairs);
  else game.index = Math.min(game.index, pairs.length);
  Object.assign(game, { gameId: source.id, gameName: source.name, pairs, options: optionsFor(pairs) });
  return true;
}

/**
 * Drops the open question with its answers but keeps points and `round`. The index is not checked,
 * so the caller must keep it between −1 and the number of pairs.
 */
export function waitAt(game: DekadyState, index: number): void {
  Object.assign(game, blankRound(), { phase: 'idle', open: null, index });
}

/**
 * Holds on to the present `options` array. `takePairs` puts a new array in the game instead of
 * editing this one, so the buttons of an open question stay as they were.
 */
const asOpen = ({ options, index }: DekadyState, pair: DekadyPair) => ({
  pair,
  options,
  nextIndex: index + 1,
});

export function openQuestion(game: DekadyState, pair: DekadyPair): void {
  Object.assign(game, blankRound(), { phase: 'question', open: asOpen(game, pair) });
  game.round++;
}

/**
 * The first valid answer of a team stands and later ones return false. The label must equal one of
 * the open question's buttons, which also turns the unknown input into a known string.
 */
export function takeAnswer(
  game: DekadyState,
  token: string | undefined,
  label: unknown,
  now: number,
): boolean {
  const team = teamOfToken(game.teams, token);
  const option = game.open?.options.find((each) => each === label);
  // With a deadline of 10000, an answer at 10300 still counts and one at 10301 is late.
  const late = game.deadline > 0 && now > game.deadline + GRACE_MS;
  if (game.phase !== 'question' || !team || game.answers.has(team.id) || !option || late) return false;
  game.answers.set(team.id, { label: option, at: now });
  return true;
}

/** Drużyny z tabletem, które liczy bieżące pytanie. */
export function teamsInRound(
  { teams, answers }: DekadyState,
  isAwaited: (token: string) => boolean,
): readonly DekadyTeam[] {
  // A team added by the host has no tokens until a tablet joins it, so it cannot hold up the
  // round.
  return inRound(
    teams.filter(({ tokens }) => tokens.length > 0),
    ({ id }) => answers.has(id),
    ({ tokens }) => tokens.some(isAwaited),
  );
}

/**
 * The length check matters: `every` is true for an empty list, so without it a round with no
 * tablets would count as fully answered.
 */
export function everyTabletAnswered(game: DekadyState, isAwaited: (token: string) => boolean): boolean {
  const playing = teamsInRound(game, isAwaited);
  return playing.length > 0 && playing.every(({ id }) => game.answers.has(id));
}

/**
 * Adds to the scores, so it must run once per round. The Map keeps arrival order: if A is wrong,
 * then B and C are right, B gets 11 points with the bonus on and C gets 10.
 */
export function scoreRound(game: DekadyState): void {
  // An answer from a team removed during the question finds no team and drops out, so the bonus
  // passes to the next right one.
  const right = [...game.answers]
    .filter(([, { label }]) => label === game.open?.pair.label)
    .flatMap(([id]) => game.teams.find((team) => team.id === id) ?? []);
  game.fastId = (game.fastBonus && right[0]?.id) || null;
  for (const team of right) {
    const gain = POINTS_OK + (team.id === game.fastId ? POINTS_FAST : 0);
    team.score += gain;
    game.lastGain.set(team.id, gain);
  }
}

/**
 * After the twelve fixed colours the hue is computed: place 12 gives 1644 % 360, which is 204.
 */
const colorAt = (place: number) => COLORS[place] ?? `hsl(${(place * 137) % 360},70%,55%)`;

function makeTeam(game: DekadyState, name: string, tokens: string[]) {
  game.teams.push({ id: `t${game.nextTeam++}`, name, color: colorAt(game.teams.length), score: 0, tokens });
}

/** Oddaje powód odmowy. Tablet może przejąć drużynę, którą prowadzący dodał bez tabletu, i własną (`isBack`). */
export function joinTeam(
  game: DekadyState,
  token: string,
  givenName: unknown,
  isBack: (team: DekadyState['teams'][number]) => boolean = () => false,
): string | undefined {
  const name = cleanName(givenName);
  if (!name) return 'Wpisz nazwę drużyny';
  const own = teamOfToken(game.teams, token);
  const named = teamNamed(game.teams, name);
  // The name belongs to another team. The tablet leaves its old team first, so it does not play
  // for two, and then replaces the tokens of the new one, which keeps its id, points and spelling.
  if (named && named !== own) {
    if (named.tokens.length > 0 && !isBack(named)) return 'Ta nazwa jest zajęta — dodaj coś od siebie';
    leaveTeams(game.teams, token);
    named.tokens = [token];
  } else if (own) {
    // Renaming keeps the id and points. Sending one's own name again also ends up here.
    own.name = name;
  } else {
    if (game.teams.length >= MOST_TEAMS) return NO_ROOM_FOR_TEAM;
    makeTeam(game, name, [token]);
  }
  return undefined;
}

/** Oddaje powód odmowy. */
export function addTeam(game: DekadyState, givenName: unknown): string | undefined {
  // Finds a free default name. With one team called „Drużyna 2” the count suggests 2, which is
  // taken, so the new team becomes „Drużyna 3”.
  let number = game.teams.length + 1;
  while (teamNamed(game.teams, `Drużyna ${number}`)) number++;
  const name = cleanName(givenName) || `Drużyna ${number}`;
  if (teamNamed(game.teams, name)) return 'Taka drużyna już jest';
  makeTeam(game, name, []);
  return undefined;
}

export type DekadyStateFile = ReturnType<typeof toSaved>;

export function toSaved(game: DekadyState) {
  const { gameId, gameName, index, after, auto, fastBonus, round, nextTeam } = game;
  // `resume` is not a phase of the running game. `restore` treats everything except `reveal` as
  // waiting, so an interrupted question comes back as `idle` at its index.
  const phase = isAnswering(game) ? 'resume' : game.phase;
  const teams = game.teams.map((team) => ({ ...team, tokens: team.tokens.slice(0, 20) }));
  return { gameId, gameName, index, after, auto, fastBonus, round, nextTeam, phase, teams };
}

/** Przerwane pytanie czeka na ponowne zagranie; odkryte wraca jako odkryte, bez nowych punktów. */
export function restore(game: DekadyState, saved: UnknownRecord, studioGames: readonly MusicGame[]): void {
  // Without a list of teams the file is ignored as a whole and the fresh state stays.
  if (!Array.isArray(saved.teams)) return;
  game.gameId = textOf(saved.gameId) || null;
  game.gameName = textOf(saved.gameName);
  game.round = readNumber(saved.round) ?? 0;
  game.teams = readTeams(saved.teams, colorAt(0));
  game.nextTeam = readNumber(saved.nextTeam) || game.teams.length + 1;
  game.index = Math.max(-1, readInteger(saved.index) ?? -1);
  configure(game, saved);
  // Runs after the index is read because it also caps it to the list. If the game has left the
  // studio, the pairs stay empty.
  takePairs(
    game,
    studioGames.find(({ id }) => id === game.gameId),
  );
  if (saved.phase !== 'reveal' || game.index < 0) return;
  const pair = currentPair(game);
  game.phase = 'reveal';
  game.open = pair ? asOpen(game, pair) : null;
}
