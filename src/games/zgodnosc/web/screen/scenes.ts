/*
 * Builds the big screen's views outside a question, the title and the final result, plus the
 * header shown above every scene. All of them are plain functions of the received state. Both
 * views also work without teams: the title leaves the team row out, and the final lists the asked
 * questions in place of a ranking.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { paperRain } from '../../../../ui/web/paper-rain.ts';
import { ROLES, type Role } from '../../common/answers.ts';
import { GAME_TITLE } from '../../common/game.ts';
import { verdictFinal, type ZgodnoscStatePayload } from '../../common/views.ts';
import { ZgIcon } from '../ikony.ts';
import { heart } from './hearts.ts';
import { ranking, teamsRow } from './teams.ts';

/**
 * The counter appears only after the first question has been asked, which avoids showing "0 / 0".
 */
export const head = ({ names, matches, asked }: ZgodnoscStatePayload): TemplateResult => html`
  <header class="head">
    <p class="brand"><b>${GAME_TITLE}</b><small>czy znacie się naprawdę?</small></p>
    <p class="couple">${ZgIcon('groom')}${names.groom}<span class="love">♥</span>${names.bride}${ZgIcon('bride')}</p>
    ${asked > 0 ? html`<p class="meter"><b>${matches} / ${asked}</b><small>zgodnych</small></p>` : nothing}
  </header>`;

export function titleScene(state: ZgodnoscStatePayload): TemplateResult {
  const { names, players, teams } = state;
  const portrait = (role: Role) =>
    html`<figure class=${role}>${ZgIcon(role)}<figcaption>${names[role]}</figcaption></figure>`;
  // A name gets the check mark once that person's tablet is online, so the room can see who is
  // still missing.
  const readiness = (role: Role) =>
    html`<li class="pill ${players[role].online ? 'right' : ''}">${players[role].online ? '✓ ' : ''}${names[role]}</li>`;
  return html`
    <main class="title">
      <h1>${GAME_TITLE}</h1>
      <div class="portraits">${portrait('groom')}<span class="love">♥</span>${portrait('bride')}</div>
      <ul class="teams">${ROLES.map(readiness)}</ul>
      ${teams.length > 0 ? teamsRow(state) : nothing}
    </main>`;
}

/**
 * The row count and the list are cut to the same limit and must stay in step. With 30 questions
 * both are 24 and the six oldest are dropped; with 5 both are 5.
 */
const historyChips = ({ history }: ZgodnoscStatePayload) => html`
  <ul class="teams chips" style="--rows: ${Math.min(history.length, 24)}">
    ${history.slice(-24).map(({ q, match }) => html`<li class="pill ${match ? 'right' : ''}"><span class="name">${match ? '♥ ' : ''}${q}</span></li>`)}
  </ul>`;

export function finalScene(state: ZgodnoscStatePayload): TemplateResult {
  const { percent, matches, asked, teams, history } = state;
  // The percentage alone selects the heading and the sentence under it.
  const [title, line] = verdictFinal(percent);
  // The extra class applies only when the question list is shown, meaning no teams, and is long: 9
  // entries do not set it, 10 do.
  return html`
    ${paperRain}
    <main class="final ${teams.length === 0 && history.length > 9 ? 'with-list' : ''}">
      <div class="result">${heart('whole')}<b class="figure">${percent}%</b></div>
      <h1>${title}</h1>
      <p class="hint">Zgodne odpowiedzi: ${matches} z&nbsp;${asked}<i> · </i>${line}</p>
      ${teams.length > 0 ? ranking(teams) : historyChips(state)}
    </main>`;
}
