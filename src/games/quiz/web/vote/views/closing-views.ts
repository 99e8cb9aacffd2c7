import { html, nothing } from 'lit';
import { points } from '../../../common/figures.ts';
import type { QuizTeam, TeamLetter } from '../../../common/state.ts';
import { ownPoints, type Phone, type PhoneView, type RankingRow } from '../phone.ts';
import { pictureAddress } from '../pictures.ts';
import { logo } from './logo.ts';

const MEDALS = ['🥇', '🥈', '🥉'];

const ownScore = (title: string, me: Phone) => html`
  <div class="card me">
    <span class="muted">${title}</span><b>${me.playerNick || '---'}</b>
    <span class="kicker figure">${ownPoints(me)}</span>
  </div>`;

const change = (rise: number) => {
  if (rise === 0) return nothing;
  return rise > 0 ? html`<small class="ok">▲${rise}</small>` : html`<small class="alarm">▼${-rise}</small>`;
};

const row = ({ nick, score, rise }: RankingRow, place: number) => html`
  <li class=${place < 3 ? `place-${place + 1}` : ''}>
    <span class="num">${MEDALS[place] ?? `${place + 1}.`}</span>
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
        ${ownScore('Twój wynik:', me)}`;
    }
    return html`
      <h1>🏆 TOP 10</h1>
      ${
        leaderboard?.length
          ? html`<ol class="list ranking">${me.ranking?.map(row) ?? html`<li class="state loading"></li>`}</ol>`
          : html`<p class="state muted">Brak wyników</p>`
      }
      ${ownScore('Twój wynik:', me)}`;
  },
};

const PLACES = [
  { place: 3, title: '🥉 3. MIEJSCE' },
  { place: 2, title: '🥈 2. MIEJSCE' },
  { place: 1, title: '🥇 1. MIEJSCE' },
];

const nameOf = (winner: { nick: string } | { name: string } | undefined) =>
  (winner && ('nick' in winner ? winner.nick : winner.name)) || '---';

export const podiumView: PhoneView = {
  id: 'podium-screen',
  fits: ({ type }) => type === 'PODIUM',
  draw({ winners = [], teamBattleMode }, me) {
    const places = PLACES.filter(
      ({ place }) => me.podium.revealed.includes(place) && !(teamBattleMode && place === 3),
    );
    return html`
      ${logo}
      <h1>🏆 PODIUM</h1>
      ${me.podium.waiting ? html`<p class="breathe muted">Obserwuj ekran główny...</p>` : nothing}
      ${ownScore('Twój wynik końcowy:', me)}
      <ol class="podium">
        ${places.map(({ place, title }) => {
          const winner = winners[place - 1];
          return html`<li class="place-${place}"><small>${title}</small><b>${nameOf(winner)}</b>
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
