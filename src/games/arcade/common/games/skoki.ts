/*
 * Fits a ski-jumping series to the arcade game interface. Each update hands the pad of whoever is
 * jumping to advanceSeries and publishes both scores, while the banner and HUD texts are built
 * from the same Series, which keeps the turn, the phase and the finished flag.
 */
import { type RetroGameOptions, setScores } from '../kit/game.ts';
import {
  advanceSeries,
  distancesText,
  jumpNumber,
  landingText,
  newSeries,
  type Series,
  seriesScores,
} from '../ski/skoki/series.ts';
import { kmh, windText } from '../ski/slope.ts';

export function skokiBanner(series: Series, two: boolean): string {
  const { jumper, who } = series;
  // Returning early also narrows the phase, so hints needs no entry for land.
  if (jumper.phase === 'land') return landingText(jumper, ' · ');
  const hints = {
    gate: 'X start, gdy wiatr 1,5–3,5',
    inrun: `${kmh(jumper)} km/h · X na progu`,
    flight: '↑↓ balans · X lądowanie',
  };
  const name = two ? `Gracz ${who === 'blue' ? 1 : 2}` : 'Ty';
  return `${name} · ${jumpNumber(series)} · ${hints[jumper.phase]}`;
}

/** Prostsza skocznia spoza katalogu; otwiera się ją samym adresem. */
export const skoki: RetroGameOptions<Series> = {
  id: 'skoki',
  // Two players alternate for two jumps each; a single player takes both as blue.
  reset: ({ two, chance }) => newSeries(two ? ['blue', 'red', 'blue', 'red'] : ['blue', 'blue'], chance),

  update(series, dt, { held, rising }, api) {
    if (series.who === 'blue') advanceSeries(series, dt, api.chance, held[0], rising[0].fire);
    else advanceSeries(series, dt, api.chance, held[1]);
    // Scores go out before api.end, so points from the last jump are included.
    const { blue, red } = seriesScores(series);
    setScores(api, [blue, red]);
    if (series.finished) api.end();
  },

  idleHud: ({ two }) =>
    two
      ? 'Skocznia · X belka · X wybicie na krawędzi progu · ↑↓ lot'
      : 'Skocznia · X belka · X na krawędzi progu · ↑↓ balans · X lądowanie',

  hud(series, { two, score, theirs }) {
    const [blue, red] = [distancesText(series, 'blue'), distancesText(series, 'red')];
    const parts = two
      ? [`G1 ${score} pkt (${blue})`, `G2 ${theirs} pkt (${red})`]
      : [`${score} pkt`, blue, `${kmh(series.jumper)} km/h`];
    return [...parts, windText(series.jumper.windBase)].join('  ·  ');
  },
};
