/*
 * Runs a queue of jumps one after another and collects their results per team. advanceSeries steps
 * the current jumper until update returns a landing, stores it under that team, waits out the
 * pause and then takes the next team from the queue. The other functions read the stored landings
 * to produce scores and texts.
 */
import type { Chance } from '../../../../../core/common/chance.ts';
import type { RetroPadState } from '../../kit/pads.ts';
import { COLOR_OF, perTeam, type Team, type Teams } from '../../tournament/teams.ts';
import { oneDecimal } from '../slope.ts';
import { type Landing, makeJumper, type SkokiJumper, update } from './jumper.ts';

const LANDING_PAUSE = 2.35;

/** Dwie serie skoków; tak samo liczy je strona automatu i runda turnieju. */
export interface Series {
  /** Kto jeszcze skoczy. */
  waiting: Team[];
  who: Team;
  jumper: SkokiJumper;
  jumps: Teams<Landing[]>;
  prevFire: boolean;
  pause: number;
  finished: boolean;
}

/**
 * Replaces everything that belongs to a single jump, so the previous pause and key state cannot
 * leak into the next one.
 */
const jumpOf = (who: Team, chance: Chance) => ({
  who,
  jumper: makeJumper(COLOR_OF[who], chance),
  prevFire: false,
  pause: LANDING_PAUSE,
});

/**
 * The rest pattern makes a new array, so shifting the queue later leaves the caller's order
 * intact.
 */
export const newSeries = ([first, ...waiting]: readonly [Team, ...Team[]], chance: Chance): Series => ({
  ...jumpOf(first, chance),
  waiting,
  jumps: perTeam(() => []),
  finished: false,
});

export const seriesScores = ({ jumps }: Series): Teams<number> =>
  perTeam((team) => jumps[team].reduce((sum, { pts }) => sum + pts, 0));

/** Bez `fireRise` każdy skok zaczyna z puszczonym X, więc trzymany od razu rusza z belki. */
export function advanceSeries(
  series: Series,
  dt: number,
  chance: Chance,
  held: Partial<RetroPadState>,
  fireRise = held.fire && !series.prevFire,
): void {
  if (series.finished) return;
  if (series.jumper.phase !== 'land') {
    series.prevFire = Boolean(held.fire);
    const landing = update(series.jumper, dt, held, fireRise);
    if (landing) series.jumps[series.who].push(landing);
    // The pause starts to run on the call after the landing.
    return;
  }
  series.pause -= dt;
  if (series.pause > 0) return;
  // An empty queue yields undefined and ends the series, leaving the last jumper in place.
  const next = series.waiting.shift();
  if (next) Object.assign(series, jumpOf(next, chance));
  else series.finished = true;
}

export const jumpNumber = ({ jumps, who }: Series): string => `skok ${jumps[who].length + 1}/2`;

export const distancesText = ({ jumps }: Series, team: Team): string =>
  [jumps[team][0], jumps[team][1]].map((jump) => (jump ? `${oneDecimal(jump.dist)} m` : '—')).join(' + ');

function remarkOn({ dsq, crash, landKind }: Landing): string {
  // A disqualified jump is also stored as a crash, so this test has to come first.
  if (dsq) return 'DSQ';
  if (crash) return 'upadek';
  return landKind === 'tele' ? 'telemark' : '';
}

export function landingText(landing: Landing, dot: string): string {
  const result = `${oneDecimal(landing.dist)} m  ·  +${landing.pts} pkt`;
  // Dropping an empty remark avoids a separator with nothing after it.
  return [result, remarkOn(landing)].filter(Boolean).join(dot);
}
