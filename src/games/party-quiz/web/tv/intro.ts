/*
 * Shows the party welcome screen with a logo, a line of text and an optional background image. It
 * covers the time before the first question and the idle quiz states, and it reads its content
 * from the latest party state.
 */
import './scenes.css';
import { html, nothing } from 'lit';
import { tiedWords } from '../../../../ui/common/tied-words.ts';
import type { Scene } from '../../../quiz/web/screen/scene.ts';
import { hushOnPause } from '../../../quiz/web/screen/waiting/pause.ts';
import { absoluteAddress, introLine, partyLogo } from '../../common/welcome.ts';
import { hush, partyNow } from './party.ts';

/**
 * A negative currentIndex fits with any type except WAITING, provided the team leaderboard is off.
 * At index 2 only INTRO, IDLE and LOGIN still fit.
 */
export const partyIntroScene: Scene = {
  name: 'party-intro',
  // Bez pytania Party telewizor pokazywałby dalej to, na czym stanął zwykły quiz.
  fits: ({ type = '', partyTeamLeaderboardActive }, { party }) =>
    party &&
    !partyTeamLeaderboardActive &&
    type !== 'WAITING' &&
    (partyNow().currentIndex < 0 || ['INTRO', 'IDLE', 'LOGIN'].includes(type)),
  view() {
    const { activeFile, welcome } = partyNow();
    const line = introLine(activeFile, welcome);
    const background = absoluteAddress(welcome?.backgroundUrl);
    // A line of 51 characters or more gets the long class; exactly 50 does not.
    return html`
      <section class="scene party-intro" id="intro-screen">
        ${background ? html`<img class="party-intro-bg" src=${background} alt="">` : nothing}
        <img class="logo" src=${partyLogo(welcome)} alt="Tramvela Quiz">
        <h1 id="intro-txt" class=${line.length > 50 ? 'long' : ''}>${tiedWords(line)}</h1>
      </section>`;
  },
  enter(_state, tv) {
    // Intro music that is already playing must survive the scene change, so silence is skipped
    // while the flag is set.
    if (!window.__partyIntroMusicPlaying) hush(tv);
  },
  update: hushOnPause,
};
