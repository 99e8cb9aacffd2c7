/*
 * Draws the Familiada question on the TV as a lamp board, using the kept party round and each
 * team's error count. The scene's view builds the board, while enter, update, a window resize and
 * a finished font load all run the same fitting of the heading.
 */
import { html } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { lampBoard } from '../../../familiada/web/lamp-board/board.ts';
import { fitQuestionText } from '../../../familiada/web/lamp-board/fit-text.ts';
import { isQuestionScene } from '../../../quiz/common/state.ts';
import type { Scene, TvState } from '../../../quiz/web/screen/scene.ts';
import type { PartyQuestion } from '../../common/party-file.ts';
import { familiadaRound, newPartyRound, type PartyTeam, partySides } from '../../common/state.ts';
import { showsCentreX } from './overlay.ts';
import { hush, partyNow } from './party.ts';

function renderPartyFamiliadaBoard({ activeQuestion }: TvState) {
  const { teams, swapped, familiadaRound: kept } = partyNow();
  const [left, right] = partySides({ swapped });
  // The errors are split off because each side turns them into hasMark, and the rest is spread
  // into the board. With no kept round, a new one is built from the active question; the cast
  // relies on fits, which accepts only a FAMILIADA question.
  const { errors, ...round } = kept ?? familiadaRound(newPartyRound(), activeQuestion as PartyQuestion);
  // With two errors, hasMark is true for 1 and 2 and false for 3.
  const side = (team: PartyTeam) => ({ ...teams[team], hasMark: (count: number) => count <= errors[team] });
  const board = lampBoard({
    ...round,
    left: side(left),
    right: side(right),
    swapped,
    centreX: showsCentreX(),
  });
  // A changed question gives a new key, so Lit builds a new board instead of patching the old one.
  return html`${keyed(round.question, board)}`;
}

function fitPartyFamTvQuestion() {
  const question = document.querySelector<HTMLElement>('.hall h1');
  if (question) fitQuestionText(question);
}

export const partyFamiliadaScene: Scene = {
  name: 'party-familiada',
  start() {
    addEventListener('resize', fitPartyFamTvQuestion);
    document.fonts.addEventListener('loadingdone', fitPartyFamTvQuestion);
  },
  fits: ({ type, activeQuestion }) => isQuestionScene(type) && activeQuestion?.type === 'FAMILIADA',
  view: renderPartyFamiliadaBoard,
  enter(_state, tv) {
    hush(tv);
    fitPartyFamTvQuestion();
  },
  update: fitPartyFamTvQuestion,
};
