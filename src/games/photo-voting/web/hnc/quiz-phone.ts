import { html } from 'lit';
import { createPendingTap } from '../../../../ui/web/tablet/pending-tap.ts';
import type { Phone, PhoneView } from '../../../quiz/web/vote/phone.ts';
import { playerLine } from '../../../quiz/web/vote/views/question-view.ts';
import { type HncSide, type HncState, shownMatch } from '../../common/hnc.ts';
import { championNotice, duelButtons, hncMatchKey, matchHeading, notice } from './phone-views.ts';

export function open(me: Phone): PhoneView['draw'] {
  const { connection } = me;
  let vote: { match: string; side: HncSide } | undefined;
  const sending = createPendingTap<HncSide>(connection, (side) => {
    const match = me.currentGameState.hncState?.match;
    connection.send('hnc_vote', { side, photo: match?.[`photo${side}`]?.id });
  });

  connection.onConnect(() => {
    vote = undefined;
    if (me.currentGameState.activeQuestion?.type === 'HNC') connection.send('hnc_join_phone');
  });

  // Po powrocie do sieci serwer przypomina głos, który już ma.
  connection.on('hnc_vote_ok', ({ side }) => {
    const { hncState } = me.currentGameState;
    if (hncState) vote = { match: hncMatchKey(hncState), side };
    sending.drop();
    me.redraw();
  });

  function updateHncVoteScreen(state: HncState) {
    if (state.phase === 'champion') return championNotice(state);
    if (state.phase === 'round_complete')
      return notice(state.matchName || '✅ DALEJ', `Koniec: ${state.completedRoundName}`);
    const match = shownMatch(state);
    if (!match) {
      vote = undefined;
      return notice('⏳', 'Oczekiwanie…');
    }
    if (connection.connected && me.known) sending.follow(hncMatchKey(state), state.phase === 'voting');
    const chosen = sending.value ?? (vote?.match === hncMatchKey(state) ? vote.side : undefined);
    function hncVoteQuiz(side: HncSide) {
      if (chosen) return;
      sending.tap(side);
      me.redraw();
    }
    return html`${matchHeading(state)}${duelButtons(state, match, { chosen, sent: Boolean(chosen), tap: hncVoteQuiz })}`;
  }

  return ({ hncState }) => html`${playerLine(me)}${updateHncVoteScreen(hncState as HncState)}`;
}
