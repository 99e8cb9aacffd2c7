/*
 * Draws the duel on a quiz player's phone and sends the vote with a single tap. The side shown as
 * chosen comes from this page's own tap or from the server's reminder, which is stored with a
 * match key so that it lapses when the match changes. The listener for the reminder has to be in
 * place before the page joins.
 */
import { html } from 'lit';
import type { Phone, PhoneView, QuizState } from '../../../quiz/web/vote/phone.ts';
import { playerLine } from '../../../quiz/web/vote/views/question-view.ts';
import { type HncSide, type HncState, hncMatchKey, shownMatch } from '../../common/hnc.ts';
import { championNotice, duelButtons, matchHeading, notice } from './phone-views.ts';

export function open(me: Phone): PhoneView['draw'] {
  const { connection } = me;
  /** Głos, który serwer przypomina stronie wczytanej od nowa. */
  let known: { match: string; side: HncSide } | undefined;
  const matchKey = ({ hncState }: QuizState) => (hncState ? hncMatchKey(hncState) : '');
  const vote = me.createTap(
    'hnc_vote',
    (side: HncSide) => ({ side, about: matchKey(me.currentGameState) }),
    matchKey,
    { late: 'Ostatni głos nie dotarł na czas.' },
  );

  // Przed zgłoszeniem strony, bo przypomnienie przychodzi od razu i tylko do tego, kto już słucha.
  connection.on('hnc_vote_ok', ({ side }) => {
    const { hncState } = me.currentGameState;
    // The side is all that is read from the message, so it is filed under the match current when
    // it arrives.
    if (hncState) known = { match: hncMatchKey(hncState), side };
    me.redraw();
  });

  connection.onConnect(() => {
    // What was remembered before a break may be out of date; joining again lets the server repeat
    // it.
    known = undefined;
    if (me.currentGameState.activeQuestion?.type === 'HNC') connection.send('hnc_join_phone');
  });

  function updateHncVoteScreen(state: HncState) {
    if (state.phase === 'champion') return championNotice(state);
    if (state.phase === 'round_complete')
      return notice(state.matchName || '✅ DALEJ', `Koniec: ${state.completedRoundName}`);
    const match = shownMatch(state);
    if (!match) {
      known = undefined;
      return notice('⏳', 'Oczekiwanie…');
    }
    // The page's own tap comes first. A reminder kept for another match is ignored, so it cannot
    // lock the buttons of a new pair.
    const chosen = vote.given ?? (known?.match === hncMatchKey(state) ? known.side : undefined);
    function hncVoteQuiz(side: HncSide) {
      if (chosen) return;
      vote.tap(side);
      me.redraw();
    }
    return html`${matchHeading(state)}${duelButtons(state, match, { chosen, sent: Boolean(chosen), tap: hncVoteQuiz })}`;
  }

  return ({ hncState }) => html`${playerLine(me)}${updateHncVoteScreen(hncState as HncState)}`;
}
