/*
 * Shows the ranking between questions, either as a list of players or, in a team battle, as team
 * scores. The scene keeps the order the room last saw, so that a new list can be drawn with climb
 * arrows and its rows moved from their former places. Sound is tracked separately, so returning to
 * the list during one showing does not replay it.
 */
import './leaderboard.css';
import { html, nothing } from 'lit';
import { repeat } from 'lit/directives/repeat.js';
import { sharedPlaces } from '../../../../../core/common/places.ts';
import { rightAnswers } from '../../../common/figures.ts';
import type { LeaderboardEntry, QuizTeams } from '../../../common/state.ts';
import type { Scene, Tv, TvState } from '../scene.ts';
import { climb, climbText, type Places, placesOf } from './ranking.ts';
import { moveRows } from './row-moves.ts';
import { coversResults } from './showing.ts';
import { teamScores } from './team-scores.ts';

/** Lista, którą sala widziała ostatnio: od niej ruszają wiersze i z nią równają się strzałki. */
let lbPrevOrder: Places | null = null;
/** To, co teraz widać; ta sama lista w kolejnym stanie nie przerywa ruchu. */
let shown: { list: string; before: Places | null } = { list: '', before: null };

const isSingle = (state: TvState) => !state.teamBattleMode;

/** Dźwięk tego pokazu listy już zagrał. */
let played = false;

const isLeaderboard = (state: TvState) => state.type === 'LEADERBOARD' || !!state.partyTeamLeaderboardActive;

/** Punkty drużyn przychodzą też same, między stanami. */
let freshTeams: QuizTeams | undefined;

export const leaderboardScene: Scene = {
  name: 'leaderboard',
  start(tv) {
    tv.connection.on('update_team_scores', (teams) => {
      // An update without both teams is ignored, and the scores already on screen stay.
      if (!teams?.A || !teams.B) return;
      freshTeams = teams;
      tv.redraw();
    });
  },
  follow(state) {
    freshTeams = undefined;
    // The fanfare is armed again only when the state is neither a leaderboard nor one that covers
    // the results.
    if (!isLeaderboard(state) && !coversResults(state)) played = false;
  },
  fits: isLeaderboard,
  // Team scores received between states take part here until the next state clears them.
  view: (state) => (isSingle(state) ? topTen(state.leaderboard ?? []) : teamScores(state, freshTeams)),
  enter(state, tv) {
    if (!played) announce(tv);
    played = true;
    if (isSingle(state)) renderLbAnimated(state.leaderboard ?? [], tv);
  },
  update(state, tv, before) {
    // W Party Quiz każda zmiana wyniku drużyn ma swoją fanfarę.
    if (tv.party && !isSingle(state)) announce(tv);
    // Coming back from team mode starts the movement even if the list is the same, because the
    // player rows were not on screen. Otherwise an unchanged list is left alone and its motion can
    // finish.
    if (isSingle(state) && (before.teamBattleMode || JSON.stringify(state.leaderboard) !== shown.list))
      renderLbAnimated(state.leaderboard ?? [], tv);
  },
};

function announce(tv: Tv): void {
  tv.sound.stopAllAudio();
  tv.sound.playSFX('leaderboard');
}

function renderLbAnimated(leaderboard: readonly LeaderboardEntry[], tv: Tv): void {
  const now = placesOf(leaderboard);
  // The former order has to be saved here before the next line replaces it. The arrows go on
  // comparing with it through later redraws of the same list.
  shown = { list: JSON.stringify(leaderboard), before: lbPrevOrder };
  lbPrevOrder = now;
  // Rows must already stand in their new order when moveRows gets the list element, so the redraw
  // comes first.
  tv.redraw();
  moveRows(document.getElementById('lb-list'), shown.before, now);
}

function topTen(leaderboard: readonly LeaderboardEntry[]) {
  // Places are worked out from the score, not from the row's position in the list.
  const places = sharedPlaces(leaderboard, ({ score }) => score);
  return html`
  <section id="leaderboard" class="scene leaderboard ${leaderboard.length ? '' : 'empty'}" style="--players: ${leaderboard.length || 1}">
    <h1>TOP 10 GRACZY</h1>
    <ol class="ranking" id="lb-list">
      ${repeat(
        leaderboard,
        ({ nick }) => nick,
        (entry, index) =>
          row(entry, index, places[index], climb(entry.nick, shown.before, placesOf(leaderboard))),
      )}
    </ol>
  </section>`;
}

/**
 * Higher rows lie above lower ones while they move: the first has z-index 20, the tenth 11. A
 * climb of 0 gets text but no direction class, and an undefined one leaves the cell empty.
 */
const row = (entry: LeaderboardEntry, index: number, place?: number, up?: number) => html`
  <li data-nick=${entry.nick} data-place=${place} style="z-index: ${20 - index}">
    <b class="place figure">${place}.</b>
    <span class="nick fitted">${entry.nick}</span>
    <span class="climb figure ${up ? (up > 0 ? 'up' : 'down') : ''}">${up === undefined ? nothing : climbText(up)}</span>
    <span class="correct figure">${rightAnswers(entry)}</span>
    <b class="score figure">${entry.score}</b>
  </li>`;
