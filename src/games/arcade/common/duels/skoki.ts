/*
 * Lets two teams share one series of ski jumps as a duel. `advanceSeries` carries the series
 * forward; the code here chooses whose input it gets, turns phase changes into sounds and words
 * the banner for the current phase.
 */
import { landingSound, skiSound } from '../ski/ski-sound.ts';
import { hillY } from '../ski/skoki/hill.ts';
import { autoInput } from '../ski/skoki/jumper.ts';
import {
  advanceSeries,
  jumpNumber,
  landingText,
  newSeries,
  type Series,
  seriesScores,
} from '../ski/skoki/series.ts';
import { kmh, windText } from '../ski/slope.ts';
import { CAPITALS_OF } from '../tournament/teams.ts';
import type { Duel } from './duel.ts';

export function skiDuelBanner(series: Series): string {
  const { jumper, who } = series;
  const wind = windText(jumper.wind);
  if (jumper.phase === 'land') return landingText(jumper, '  ·  ');
  if (jumper.phase === 'inrun') return `Rozbieg  ${kmh(jumper)} km/h  ·  X na krawędzi progu`;
  if (jumper.phase === 'flight') return `Lot  ·  ↑↓ balans  ·  X lądowanie  ·  ${wind}`;
  // Reached in whatever phase is left after the three above, so a new phase would show this text
  // too.
  return `${CAPITALS_OF[who]} · ${jumpNumber(series)} · ${wind} · X gdy wiatr 1,5–3,5`;
}

/** Skoki na płótnie turnieju; grają tylko wtedy, gdy wiersz rundy nie podaje strony. */
export const skiDuel = ({ auto }: { auto?: boolean }): Duel<Series> => ({
  // Red opens and the teams alternate, with two entries each.
  reset: ({ chance }) => newSeries(['red', 'blue', 'red', 'blue'], chance),

  pose({ jumper }) {
    Object.assign(jumper, { phase: 'flight', x: 52, y: hillY(52) + 10, vx: 24, vy: -5 });
  },

  update(series, dt, pads, { chance, sfx }) {
    const { jumper, who } = series;
    // Read before the series advances; comparing afterwards makes the start and landing sounds
    // play once per change rather than on each frame.
    const before = jumper.phase;
    // With `auto` both teams are steered by `autoInput` and their pads are ignored.
    advanceSeries(series, dt, chance, auto ? autoInput(jumper) : pads[who]);
    skiSound(sfx, jumper.phase, jumper.speed);
    if (jumper.phase === before) return;
    if (jumper.phase === 'land') landingSound(sfx, jumper.crash, jumper.dist);
    else sfx.play(jumper.phase === 'inrun' ? 'select' : 'jump');
  },

  done: ({ finished }) => finished,
  scores: seriesScores,
});
