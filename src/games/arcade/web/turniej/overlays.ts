import { html, nothing, type TemplateResult } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { withComma } from '../../../../core/common/polish.ts';
import type { RetroTournamentPayload } from '../../common/tournament/record.ts';
import {
  CAPITALS_OF,
  NAME_OF,
  otherTeam,
  TEAMS,
  type Team,
  type Teams,
} from '../../common/tournament/teams.ts';

type State = RetroTournamentPayload;

export const roundNumber = ({ roundIndex, rounds }: State): string => `Runda ${roundIndex + 1} / ${rounds}`;

/** Każda liczba to nowy element, więc wskakuje na ekran od nowa. */
export const countView = (count: number): unknown =>
  count > 0 ? keyed(count, html`<p class="count figure">${count}</p>`) : nothing;

const starterView = (team: Team | undefined) =>
  team ? html`<p class="starter ${team}">Zaczynają ${CAPITALS_OF[team]}</p>` : nothing;

export function topBar(scores?: Teams<number>, clock?: { text: string; hurry: boolean }): TemplateResult {
  const figure = (team: Team) => html`<b class=${team}>${withComma(scores?.[team] ?? 0)}</b>`;
  const time = clock ? html`<small class=${clock.hurry ? 'hurry' : ''}>${clock.text}</small>` : nothing;
  return html`
    <header class="bar">
      <p class="tag blue">Niebiescy · pad</p>
      <p id="score" class="figure">${scores ? html`${figure('blue')} : ${figure('red')} ${time}` : nothing}</p>
      <p class="tag red">Czerwoni · pad</p>
    </header>`;
}

export const previewView = (state: State, count: number, starter: Team | undefined): TemplateResult => html`
  <section class="overlay preview">
    <div class="plate">
      <h1>${state.roundTitle}</h1>
      <div class="count-place">${countView(count)}</div>
      <p class="lead">${roundNumber(state)}</p>
      ${starterView(starter)}
    </div>
  </section>`;

export const countdownView = (count: number, starter: Team | undefined): TemplateResult => html`
  <section class="countdown"><div class="count-place">${countView(count)}</div>${starterView(starter)}</section>`;

const crown = html`<svg class="crown" viewBox="0 0 100 64" role="img" aria-label="Na czele">
  <path d="M12 60 4 16l26 18L50 4l20 30 26-18-8 44z" />
</svg>`;

/** Korona należy do liczby, nad którą stoi, a nie do wyniku rundy. */
function cards(totals: Teams<number>, draw = false) {
  const teamCard = (team: Team) => html`
    <p class="total ${team}">
      ${totals[team] > totals[otherTeam(team)] ? crown : nothing}
      ${CAPITALS_OF[team]}<b class="figure">${totals[team]}</b>
    </p>`;
  return html`<div class="totals">${TEAMS.map(teamCard)}${draw ? html`<p class="draw">REMIS</p>` : nothing}</div>`;
}

const readyMarks = ({ ready }: State) => html`
  <div class="marks">
    ${TEAMS.map((team) => html`<p class="mark ${ready[team] ? 'ready' : 'dim'}">${NAME_OF[team]} X</p>`)}
  </div>`;

export function roundScoreView({ roundTitle, lastRaw, lastRound, scores, autoplay }: State): TemplateResult {
  const result = `${roundTitle} · w grze ${withComma(lastRaw.blue)} : ${withComma(lastRaw.red)}`;
  const award = `do turnieju +${lastRound.blue} : +${lastRound.red}`;
  return html`
    <section class="overlay lamps">
      <h1>Koniec rundy</h1>
      <p class="lead">${`${result}  →  ${award}`}</p>
      ${cards(scores)}
      <p class="note">${autoplay ? 'Następna runda za chwilę' : 'Czekamy na następną rundę u DJ-a'}</p>
    </section>`;
}

export const finalView = (state: State): TemplateResult => html`
  <section class="overlay lamps final">
    <p class="lead">Turniej ZazovUvozi</p>
    <h1>Wynik końcowy</h1>
    ${cards(state.scores, state.scores.blue === state.scores.red)}
    <p class="note">KOLEJNY TURNIEJ: niebiescy X, czerwoni X</p>
    ${readyMarks(state)}
  </section>`;

export const inviteView = (state: State): TemplateResult => html`
  <section class="overlay lamps">
    <div class="invite">
      <h1>Zapraszamy kolejnych graczy</h1>
      <p class="note">Dwa pady · niebiescy i czerwoni</p>
      <p class="lead">Wciśnij X na obu padach — nowy turniej</p>
    </div>
    ${readyMarks(state)}
  </section>`;
