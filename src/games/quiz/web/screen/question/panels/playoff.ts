/*
 * Shows the yes-or-no vote of a playoff as two cards that share the row in proportion to their
 * votes. The counts come from the playoff's own stats, with A standing for yes and B for no.
 */
import { countedVotes } from '../../../../../../core/common/polish.ts';
import { percent } from '../../../../common/figures.ts';
import './playoff.css';
import { html } from 'lit';
import { inPlayoff, type Moment } from '../moment.ts';
import type { AnswerPanel } from '../panels.ts';

/** Dogrywka: sala głosuje, a szerokość kart pokazuje, kto wygrywa. */
export const playoffVote: AnswerPanel = {
  fits: ({ state }) => inPlayoff(state),
  layout: () => 'playoff-vote',
  low: () => true,
  view({ state }: Moment) {
    const { A: yes = 0, B: no = 0 } = state.playoff?.stats ?? {};
    const total = yes + no;
    // Before the first vote both cards take half.
    const yesWidth = total ? percent(yes, total) : 50;
    const side = (label: string, answer: 'A' | 'B', votes: number, width: number) => html`
      <div data-answer=${answer} style="flex-grow: ${width}">
        <b>${label}</b>
        <strong class="figure">${percent(votes, total)}%</strong>
        <span>${countedVotes(votes)}</span>
      </div>`;
    // Taking the second width from 100 keeps the sum exact: 3 votes to 1 gives 75 and 25.
    return html`${side('TAK', 'A', yes, yesWidth)}${side('NIE', 'B', no, 100 - yesWidth)}`;
  },
};
