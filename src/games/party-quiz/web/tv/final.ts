/*
 * Shows the closing result of the party game: both team cards, the score difference turned into a
 * winner or a draw, and a verdict line. It appears while the party state marks the final screen as
 * visible. Entering silences the competing sounds but spares the outro, which is paused on
 * leaving.
 */
import './scenes.css';
import { html } from 'lit';
import { plural } from '../../../../core/common/polish.ts';
import { tiedWords } from '../../../../ui/common/tied-words.ts';
import { withIcons } from '../../../../ui/web/icons/with-icons.ts';
import type { Scene } from '../../../quiz/web/screen/scene.ts';
import { type PartyTeam, partySides } from '../../common/state.ts';
import { partyLogo } from '../../common/welcome.ts';
import { partyNow } from './party.ts';
import { stopOutro, stopPartyCompetingAudioForFinal } from './sounds.ts';

function renderPartyFinalScreen() {
  const party = partyNow();
  const { teams } = party;
  const lead = teams.blue.score - teams.red.score;
  // Blue 30 against red 20 gives a lead of 10 and a blue win; equal scores leave winner undefined,
  // so neither card gets the wins class and the verdict is a draw.
  const winner = lead === 0 ? undefined : lead > 0 ? 'blue' : 'red';
  const card = (team: PartyTeam) => html`
    <article data-party-team=${team} class=${team === winner ? 'wins' : ''}>
      <h2><span class="fitted">${tiedWords(teams[team].name)}</span></h2>
      <b class="figure">${teams[team].score}</b>
      <p>${plural(teams[team].score, 'PUNKT', 'PUNKTY', 'PUNKTÓW')}</p>
    </article>`;
  // The screen order comes from partySides, while the winner is worked out by colour, so swapping
  // sides can't change the result.
  const [left, right] = partySides(party).map(card);
  const verdict = winner ? `🏆 Wygrywają: ${tiedWords(teams[winner].name)}` : '🤝 REMIS!';
  return html`
    <section class="scene" id="party-final-screen">
      <img class="logo" src=${partyLogo(party.welcome)} alt="Tramvela Quiz">
      <h1>WYNIKI KOŃCOWE</h1>
      <div class="party-rivals">${left}<i>VS</i>${right}</div>
      <p class="party-verdict" style="--length: ${verdict.length}">${withIcons(verdict)}</p>
    </section>`;
}

export const partyFinalScene: Scene = {
  name: 'party-final',
  fits: (_state, { party }) => party && partyNow().finalScreenVisible,
  view: renderPartyFinalScreen,
  enter: (_state, tv) => stopPartyCompetingAudioForFinal(tv),
  leave: stopOutro,
};
