/*
 * Shows the yes-or-no playoff about one word, first as two buttons and then as a bar with the
 * result. A tap goes into the phone's playoffVote and triggers a redraw; the bar takes its counts
 * from the playoff stats in the state.
 */
import { html } from 'lit';
import { countedVotes } from '../../../../../core/common/polish.ts';
import { percent } from '../../../common/figures.ts';
import type { QuizPlayoff } from '../../../common/state.ts';
import { isQuestionScene } from '../../../common/state.ts';
import type { PhoneView } from '../phone.ts';
import { playerLine } from './question-view.ts';

function resultsBar({ stats }: QuizPlayoff) {
  // Missing stats, or a letter nobody has voted for, count as zero votes.
  const { A = 0, B = 0 } = stats ?? {};
  const yes = percent(A, A + B);
  const side = (answer: string, label: string, votes: number, share: number, weight: number) => html`
    <div data-answer=${answer} style="flex-grow: ${weight}">
      <b>${label}</b><strong class="figure">${share}%</strong><small>${countedVotes(votes)}</small>
    </div>`;
  // Without votes both halves get equal width. With 3 votes to 1 the weights are 75 and 25; the
  // second is taken from 100, so the widths fill the bar whatever the printed shares add up to.
  const weight = A + B === 0 ? 50 : yes;
  return html`
    <div class="playoff-bar">
      ${side('A', 'TAK', A, yes, weight)}${side('B', 'NIE', B, percent(B, A + B), 100 - weight)}
    </div>`;
}

/** Dogrywka jest dla każdego, także dla wyeliminowanych. */
export const playoffView: PhoneView = {
  id: 'playoff-screen',
  fits: ({ type, playoff }, me) => Boolean(me.playerNick && playoff?.active) && isQuestionScene(type),
  turn: ({ playoff }) => playoff?.word,
  draw(state, me) {
    const playoff = state.playoff as QuizPlayoff;
    const { given, value } = me.playoffVote;
    // TAK is stored as 0, so the test has to be against undefined, not for truthiness.
    const voted = given !== undefined;
    function vote(index: 0 | 1) {
      // Only the first tap is recorded; later ones just redraw.
      if (!voted) me.playoffVote.tap(index);
      me.redraw();
    }
    const button = (answer: string, index: 0 | 1, label: string) => html`
      <button class="answer ${given === index ? 'chosen' : ''}" data-answer=${answer}
        id="playoff-${label.toLowerCase()}" @click=${() => vote(index)}>${label}</button>`;
    return html`
      ${playerLine(me)}
      <h1 class="playoff-word">${playoff.word}<em>🎤 DOGRYWKA</em></h1>
      ${
        // Dopiero w następnym stanie pasek ma w sobie ten głos.
        voted && value === undefined
          ? resultsBar(playoff)
          : html`<div class="answers playoff-ui ${voted ? 'closed' : ''}">${button('A', 0, 'TAK')}${button('B', 1, 'NIE')}</div>`
      }`;
  },
};
