/*
 * Shows a two-way choice as a pair of image cards, A and B. Both cards come from the same
 * function, which reads the votes, the reveal and the party player's pick from the moment and
 * turns them into classes and captions. Image loading is followed separately through DOM events,
 * outside the template's own data.
 */
import { countedVotes } from '../../../../../../core/common/polish.ts';
import { tiedWords } from '../../../../../../ui/common/tied-words.ts';
import { withIcons } from '../../../../../../ui/web/icons/with-icons.ts';
import { percent } from '../../../../common/figures.ts';
import './hot-or-not.css';
import { html, nothing } from 'lit';
import { mediaAddress } from '../../../../../../ui/common/media-address.ts';
import { correctPlaces, duelFate, type Moment } from '../moment.ts';
import type { AnswerPanel } from '../panels.ts';

/** Dwa obrazy obok siebie. */
export const hotOrNot: AnswerPanel = {
  layout: () => 'grid-hot-or-not layout-horizontal',
  view: (moment) => html`${side(moment, 'A')}${side(moment, 'B')}`,
};

function side({ state, question, party, results }: Moment, letter: 'A' | 'B') {
  // The letters map to answer indexes 0 and 1, the form used by the correct places, the picked
  // answer and the captions.
  const place = letter === 'A' ? 0 : 1;
  const own = letter === 'A' ? question?.imageA : question?.imageB;
  // A blank or missing image of its own makes the card fall back to the question's shared media.
  // Trimming first means that spaces alone do not count as an address.
  const stored = own?.trim() || question?.media?.trim();
  const right = correctPlaces(question);
  // Without any correct place nothing is revealed, otherwise both cards would be marked wrong.
  const revealed = !!state.showCorrect && right.length > 0;
  const isCorrect = revealed && right.includes(place);
  const { A = 0, B = 0 } = state.stats ?? {};
  const votes = letter === 'A' ? A : B;
  // In party mode the vote figures disappear once the correct answer is shown.
  const counts = results && !(party && state.showCorrect);
  const picked = party && state.partyQuizSelected === place;
  // Each card compares its own votes with the other's: for 7 to 3, A passes 7 and 3, B passes 3
  // and 7.
  const fate = counts ? duelFate(votes, A + B - votes) : '';
  // A revealed answer outranks the vote, so a popular wrong card is still marked wrong.
  const verdict = isCorrect ? 'is-correct' : revealed ? 'is-wrong' : fate;
  return html`
    <div class="hot-image-card qc-${letter.toLowerCase()} ${verdict} ${picked ? 'picked' : ''}"
      data-answer=${letter}>
      <b>${letter}</b>
      ${picked ? html`<em class="badge">${withIcons('👤 GRACZ')}</em>` : nothing}
      <div class="hot-image ${stored ? '' : 'missing'}">
        ${stored ? picture(mediaAddress(stored), letter) : nothing}
        <p>Brak obrazka</p>
        ${counts ? html`<output class="figure">${percent(votes, A + B)}%</output>` : nothing}
      </div>
      <footer>
        <span>${tiedWords(question?.answers?.[place]) || `Opcja ${letter}`}</span>
        ${counts ? html`<small>${countedVotes(votes)}</small>` : nothing}
        ${party && isCorrect ? html`<strong>✓</strong>` : nothing}
      </footer>
    </div>`;
}

const picture = (address: string, letter: string) => {
  const loaded = (works: boolean) => (event: Event) => {
    // Toggled by hand on the parent. Lit rewrites the class only when its bound value changes, so
    // the mark survives redraws, and a later successful load takes it off again.
    (event.target as HTMLImageElement).parentElement?.classList.toggle('missing', !works);
    if (!works) console.error(`❌ Błąd ładowania obrazka ${letter}:`, address);
  };
  return html`<img src=${address} alt="Opcja ${letter}" @load=${loaded(true)} @error=${loaded(false)}>`;
};
