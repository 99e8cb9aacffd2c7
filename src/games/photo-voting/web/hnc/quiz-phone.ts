import { html } from 'lit';
import { createPendingTap } from '../../../../ui/web/tablet/pending-tap.ts';
import type { Phone, PhoneView } from '../../../quiz/web/vote/phone.ts';
import { playerLine } from '../../../quiz/web/vote/views/question-view.ts';
import { type HncSide, type HncState, shownMatch } from '../../common/hnc.ts';
import { championNotice, duelButtons, hncMatchKey, matchHeading, notice } from './phone-views.ts';

export function open(me: Phone): PhoneView['draw'] {
  const { connection } = me;
  let vote: { match: string; side: HncSide } | undefined;
  const photoOn = (side: HncSide) => me.currentGameState.hncState?.match?.[`photo${side}`]?.id;
  const sending = createPendingTap<HncSide>(connection, (side) =>
    connection.send('hnc_vote', { side, photo: photoOn(side) }),
  );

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

  connection.on('answer_heard', ({ about }) => {
    if (sending.value && about === String(photoOn(sending.value))) sending.drop();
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
    // Także po głosowaniu, bo serwer odpowie, czy głos z przerwy Wi‑Fi zdążył.
    if (connection.connected && me.known) sending.follow(hncMatchKey(state), true);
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
