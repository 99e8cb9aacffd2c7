/*
 * Keeps the solo player's answer as a pending tap tied to the question number, and lays it over
 * the server state for display.
 */
import type { Connection } from '../../../../ui/web/connection.ts';
import { createPendingTap } from '../../../../ui/web/tablet/pending-tap.ts';
import { isAsking } from '../../common/solo.ts';
import type { MilionerzyPublicState as Solo } from '../../common/solo-view.ts';

/** Odpowiedź na fotelu, która świeci od razu i nie ginie w przerwie Wi‑Fi. */
export function createSoloPick(connection: Connection, redraw: () => void, tablet = () => ({})) {
  // Read when the answer is sent, so the message carries the number from the latest followed
  // state.
  let solo: Solo | undefined;
  const picked = createPendingTap<number>(connection, (index) =>
    connection.send('milionerzy_answer', { index, qNo: solo?.qNo, ...tablet() }),
  );
  return {
    pick(index: number) {
      picked.tap(index);
      redraw();
    },
    follow(state: Solo) {
      solo = state;
      const isHidden = state.question?.answers.some(({ index, hidden }) => hidden && index === picked.value);
      // The tap is awaited while answering is possible, the server shows another choice and the
      // tile is still there. With 2 tapped and `selectedAnswer` null this is true; once the server
      // reports 2 it turns false.
      const awaited = isAsking(state.phase) && state.selectedAnswer !== picked.value && !isHidden;
      picked.follow(state.qNo, awaited);
    },
    shown: (state: Solo): Solo => ({ ...state, selectedAnswer: picked.value ?? state.selectedAnswer }),
  };
}
