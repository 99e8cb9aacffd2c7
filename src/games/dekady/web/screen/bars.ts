/*
 * Turns the public game state into one of two views: a bar for each team during play, or the
 * podium at the end. `bars` works out the best score and the grid once and hands them to `column`,
 * which asks `chip` for the answer label. `podium` ranks the teams itself, so it does not depend
 * on the order in which they arrive. Both are pure functions of the state and can be called on
 * each redraw.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { repeat } from 'lit/directives/repeat.js';
import { onPodium, stepsFromLeft } from '../../../../core/common/places.ts';
import { longestWord, tiedWords } from '../../../../ui/common/tied-words.ts';
import { withIcons } from '../../../../ui/web/icons/with-icons.ts';
import { paperRain } from '../../../../ui/web/paper-rain.ts';
import type { DekadyPhase } from '../../common/game.ts';
import type { DekadyPublicState, TeamRow } from '../../common/views.ts';

/** Pierwsze punkty nie mogą od razu wystrzelić słupka pod sufit. */
const SMALLEST_SCALE = 30;
const MEDALS = ['🥇', '🥈', '🥉'];

/**
 * Gives the label under a bar. The answer itself appears only in the reveal phase; before that the
 * chip says no more than that an answer was given. Teams without a tablet get an empty chip
 * outside reveal, because no answer is awaited from them.
 */
function chip(phase: DekadyPhase, { answer, ok, answered, tablets, inRound }: TeamRow) {
  if (phase === 'reveal') {
    if (!answer) return { text: 'brak odpowiedzi', look: 'bad' };
    return ok ? { mark: '✓ ', text: answer, look: 'good' } : { mark: '✗ ', text: answer, look: 'bad' };
  }
  if (phase === 'idle' || tablets === 0) return { text: '', look: 'none' };
  if (answered) return { mark: '✓ ', text: 'odpowiedź', look: 'good' };
  return { text: inRound ? 'myśli…' : 'offline', look: '' };
}

function column(phase: DekadyPhase, team: TeamRow, best: number) {
  const { name, color, score, gain, fast, tablets } = team;
  const { mark, text, look } = chip(phase, team);
  // Requiring a best score above zero keeps the crown off everyone at the start, when all scores
  // equal the best. Teams tied at the top all get it.
  const leads = best > 0 && score === best;
  // The height is a base of 1.4 plus up to 46 in proportion to the scale. With a best score of 10
  // the scale stays 30, so that bar is about 16.7 high; with a best of 60 the leader reaches 47.4
  // and a team with 30 gets 24.4.
  return html`
    <li class=${leads ? 'leads' : ''} style="--team: ${color}; --height: ${1.4 + (46 * score) / Math.max(SMALLEST_SCALE, best)}">
      <p class="gain figure ${gain > 0 ? 'shown' : ''}">${gain > 0 ? withIcons(`+${gain}${fast ? ' ⚡' : ''}`) : nothing}</p>
      <p class="score figure">${leads ? html`<small>${withIcons('👑 ')}</small>` : nothing}${score}</p>
      <div class="bar"></div>
      <p class="name">${tiedWords(name)}</p>
      <p class="chip ${look}">${mark}<span>${text}</span></p>
      <p class="no-tablet">${tablets === 0 ? 'bez tabletu' : nothing}</p>
    </li>`;
}

export function bars({ teams, phase }: DekadyPublicState): TemplateResult {
  // Returning here also keeps `Math.max` below from running on an empty list, where it would give
  // -Infinity.
  if (teams.length === 0)
    return html`<div class="empty"><div class="record"></div><p>${withIcons('Wpiszcie nazwę drużyny na tabletach 📱')}</p></div>`;
  const best = Math.max(...teams.map(({ score }) => score));
  // Fifteen teams give 3 columns and 5 rows, twenty-five give 4 columns and 7 rows. Up to fourteen
  // teams stay in 2 columns, and there the size class alone tells 7–8 teams from 9–14.
  const columns = teams.length > 24 ? 4 : teams.length > 14 ? 3 : 2;
  const size = columns > 2 ? 'crowd dense' : teams.length > 8 ? 'crowd' : teams.length > 6 ? 'many' : '';
  // Keying by team id lets lit move an existing element when the order changes instead of
  // rewriting it with another team's data.
  return html`<ul class="bars ${size}" style="--columns: ${columns}; --rows: ${Math.ceil(teams.length / columns)}">${repeat(
    teams,
    ({ id }) => id,
    (team) => column(phase, team, best),
  )}</ul>`;
}

export function podium({ teams }: DekadyPublicState): TemplateResult {
  // The copy is needed because `sort` works in place and would reorder the teams in the shared
  // state. Equal scores are ordered by name under Polish rules, so the result is stable between
  // redraws.
  const ranked = [...teams].sort((a, b) => b.score - a.score || a.name.localeCompare(b.name, 'pl'));
  const { steps, shared, draw } = onPodium(ranked, ({ score }) => score);
  const step = (names: string[], score: number, place: number) => html`
    <li class="place-${place} ${names.length > 1 ? 'shared' : ''}">
      <p class="medal">${withIcons(MEDALS[place - 1] ?? '')}</p><h2 style="--names: ${names.length}">${tiedWords(names.join(', '))}</h2><p class="figure">${score} pkt</p>
      <b class="step figure">${place}</b>
    </li>`;
  // The first shared entry supplies the score and place for the whole group, which is drawn as one
  // step. With a score of zero or less the group gets no step.
  const [equal] = shared;
  // Non-breaking spaces hold a name of several words together, so the joined list can wrap between
  // teams but not at a space within a name.
  const names = shared.map(({ entry }) => entry.name.replaceAll(' ', '\u00a0'));
  const sharedStep = equal && equal.entry.score > 0 ? step(names, equal.entry.score, equal.place) : nothing;
  // Jedno pismo dla wszystkich: zwycięzca o długiej nazwie nie może być mniejszy od drugiego.
  const letters = longestWord(steps.map(({ entry }) => entry.name).join(' '));
  const count = steps.length + (sharedStep === nothing ? 0 : 1);
  // `count` includes the shared step, which has no entry in `steps`, so an index may point past
  // the end; it then draws nothing, and the shared step is appended after the list.
  const single = (index: number) => {
    const placed = steps[index];
    return placed ? step([placed.entry.name], placed.entry.score, placed.place) : nothing;
  };
  return html`
    ${paperRain}
    <section class="podium">
      <h1>${withIcons('🏆 MISTRZOWIE DEKAD 🏆')}</h1>
      ${draw ? html`<p class="draw">REMIS</p>` : nothing}
      <ol class=${count === 2 && shared.length ? 'pair' : ''} style="--letters: ${letters}">${(draw ? steps.map((_, index) => index) : stepsFromLeft(count)).map(single)}${sharedStep}</ol>
    </section>`;
}
