/*
 * Renders the rounds as columns of matches, for any page that supplies its own round titles. It
 * keeps no state: winners, the current match and the size all come from the state passed in.
 */
import './bracket.css';
import { html, type TemplateResult } from 'lit';
import { tiedWords } from '../../../../ui/common/tied-words.ts';
import type { HncMatch, HncPhoto, HncState } from '../../common/hnc.ts';
import { picture } from '../picture.ts';

/**
 * Marks the bracket once it is scrolled away from its left edge, and unmarks it on return.
 */
const markMoved = ({ currentTarget }: Event) => {
  const scrolled = currentTarget as HTMLElement;
  scrolled.classList.toggle('moved', scrolled.scrollLeft > 0);
};

/** Drabinka rośnie z `font-size`. `title` dostaje liczbę rund po tej; `unnamed` stoi za pusty podpis. */
export function bracket(state: HncState, title: (left: number) => string, unnamed = ''): TemplateResult {
  const row = (photo: HncPhoto | null, { winner }: HncMatch) => html`
    <p class=${photo && photo.id === winner?.id ? 'won' : ''}>
      ${picture(photo?.url)}<span class=${photo ? '' : 'muted'}>${photo ? tiedWords(photo.desc) || unnamed : 'TBD'}</span>
    </p>`;
  // The winner is checked first, so a match just decided loses its 'current' look even while the
  // state still points at it.
  function look(match: HncMatch, round: number, place: number) {
    if (match.winner) return 'decided';
    return round === state.currentRound && place === state.currentMatch ? `current ${state.phase}` : '';
  }
  // The first round is the longest, so it sets `--matches`. With 3 rounds, `title` gets 2, 1 and
  // 0.
  return html`
    <div class="bracket" style="--matches: ${state.bracket[0]?.length || 1}" @scroll=${markMoved}>
      ${state.bracket.map(
        (matches, round) => html`
          <section>
            <h3>${title(state.totalRounds - 1 - round)}</h3>
            <ol>
              ${matches.map((match, place) => html`<li class=${look(match, round, place)}>${row(match.photoA, match)}${row(match.photoB, match)}</li>`)}
            </ol>
          </section>`,
      )}
    </div>`;
}
