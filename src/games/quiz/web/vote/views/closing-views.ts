/*
 * Draws the phone's closing screens: the ranking, the podium and the thanks. Each view matches one
 * state type and mixes server data with what the phone keeps itself, such as `me.ranking` and
 * `me.podium`. Team games take separate branches, with two team cards instead of a ranking and two
 * podium stands instead of three.
 */
import { html, nothing } from 'lit';
import { isDraw, sharedPlaces } from '../../../../../core/common/places.ts';
import { points } from '../../../common/figures.ts';
import type { QuizTeam, TeamLetter } from '../../../common/state.ts';
import type { PhoneView, RankingRow } from '../phone.ts';
import { pictureAddress } from '../pictures.ts';
import { logo } from './logo.ts';
import { ownCard } from './own-card.ts';

const MEDALS = ['🥇', '🥈', '🥉'];

/**
 * A positive `rise` means places gained. The sign is flipped for a drop, so -2 prints as ▼2.
 */
const change = (rise: number) => {
  if (rise === 0) return nothing;
  return rise > 0 ? html`<small class="ok">▲${rise}</small>` : html`<small class="alarm">▼${-rise}</small>`;
};

/**
 * Places count from 1: place 2 takes the medal at index 1, while place 4 has none and prints "4.".
 */
const row = ({ nick, score, rise }: RankingRow, place = 0) => html`
  <li class=${place <= 3 ? `place-${place}` : ''}>
    <span class="num">${MEDALS[place - 1] ?? `${place}.`}</span>
    <b class="grow">${nick}</b>${change(rise)}<b class="kicker figure">${Math.round(score)}</b>
  </li>`;

const teamCard = (team: TeamLetter, { name, score }: Partial<QuizTeam> = {}) => html`
  <div class="team" data-answer=${team}><b>${name?.trim() || `Team ${team}`}</b>
    <strong class="figure">${Math.round(score || 0)}</strong></div>`;

export const leaderboardView: PhoneView = {
  id: 'leaderboard-screen',
  fits: ({ type }) => type === 'LEADERBOARD',
  draw({ teamBattleMode, teams, leaderboard }, me) {
    if (teamBattleMode && teams) {
      return html`
        <h1>🏆 WYNIK DRUŻYN</h1>
        <div class="team-scores">${teamCard('A', teams.A)}${teamCard('B', teams.B)}</div>
        ${ownCard('Twój wynik:', me)}`;
    }
    // Equal scores can share a place, so the number shown comes from `places` and not from the row
    // index. The list itself is `me.ranking`; while that is undefined but the server's leaderboard
    // has entries, a loading row stands in.
    const places = sharedPlaces(me.ranking ?? [], ({ score }) => score);
    return html`
      <h1>🏆 TOP 10</h1>
      ${
        leaderboard?.length
          ? html`<ol class="list ranking">${me.ranking?.map((entry, index) => row(entry, places[index])) ?? html`<li class="state loading"></li>`}</ol>`
          : html`<p class="state muted">Brak wyników</p>`
      }
      ${ownCard('Twój wynik:', me)}`;
  },
};

const TITLES = ['🥇 1. MIEJSCE', '🥈 2. MIEJSCE', '🥉 3. MIEJSCE'];

const nameOf = (winner: { nick: string } | { name: string } | undefined) =>
  (winner && ('nick' in winner ? winner.nick : winner.name)) || '---';

export const podiumView: PhoneView = {
  id: 'podium-screen',
  fits: ({ type }) => type === 'PODIUM',
  draw({ winners = [], teamBattleMode }, me) {
    // Scores are rounded before comparing, so 99.6 and 100.2 both count as 100 and tie.
    const places = sharedPlaces<{ score?: number }>(winners, ({ score = 0 }) => Math.round(score));
    const draw = teamBattleMode && isDraw(places);
    const { revealed } = me.podium;
    // Stands are listed from the lowest up to the first. In a team draw both appear as soon as
    // anything is revealed, so neither team is shown ahead of the other.
    const shown = (teamBattleMode ? [2, 1] : [3, 2, 1]).filter((stand) =>
      draw ? revealed.length > 0 : revealed.includes(stand),
    );
    return html`
      ${logo}
      <h1>🏆 PODIUM</h1>
      ${me.podium.waiting ? html`<p class="breathe muted">Obserwuj ekran główny...</p>` : nothing}
      ${ownCard('Twój wynik końcowy:', me)}
      <ol class="podium ${teamBattleMode ? 'of-teams' : ''}">
        ${shown.map((stand) => {
          const winner = winners[stand - 1];
          const place = places[stand - 1] ?? stand;
          return html`<li class="place-${place}"><small>${draw ? '🤝 REMIS' : TITLES[place - 1]}</small><b>${nameOf(winner)}</b>
            <span class="figure">${points(winner?.score ?? 0)}</span></li>`;
        })}
      </ol>`;
  },
};

export const thanksView: PhoneView = {
  id: 'thanks-screen',
  fits: ({ type }) => type === 'THANKS',
  draw({ thanksScreen }, me) {
    const text = thanksScreen?.text?.trim();
    // `image` may be null, which `pictureAddress` does not accept, hence the `?? undefined`. The
    // default thanks appear only when there is neither text nor picture; a picture alone stands
    // without a caption.
    const picture = pictureAddress(thanksScreen?.image ?? undefined);
    return html`
      <div class="thanks">
        ${logo}
        <h1>${me.quizTitle}</h1>
        ${text || !picture ? html`<p>${text || 'Dziękuję za udział w zabawie'}</p>` : nothing}
        ${picture ? html`<img src=${picture} alt="">` : nothing}
      </div>`;
  },
};
