import type { Connection } from '../../../../ui/web/connection.ts';
import { createPendingTap } from '../../../../ui/web/tablet/pending-tap.ts';
import { isAsking } from '../../common/solo.ts';
import type { MilionerzyPublicState as Solo } from '../../common/solo-view.ts';

/** Odpowiedź i rezygnacja na fotelu: widać je od razu i nie giną w przerwie Wi‑Fi. */
export function createSoloMoves(connection: Connection, redraw: () => void, tablet = () => ({})) {
  let solo: Solo | undefined;
  const picked = createPendingTap<number>(connection, (index) =>
    connection.send('milionerzy_answer', { index, qNo: solo?.qNo, ...tablet() }),
  );
  const leaving = createPendingTap<true>(connection, () =>
    connection.send('milionerzy_walk_away', { qNo: solo?.qNo, ...tablet() }),
  );
  return {
    pick(index: number) {
      picked.tap(index);
      redraw();
    },
    walk() {
      leaving.tap(true);
      redraw();
    },
    get leaving() {
      return leaving.value === true;
    },
    follow(state: Solo) {
      solo = state;
      const isHidden = state.question?.answers.some(({ index, hidden }) => hidden && index === picked.value);
      const awaited = isAsking(state.phase) && state.selectedAnswer !== picked.value && !isHidden;
      picked.follow(state.qNo, awaited);
      leaving.follow(state.qNo, isAsking(state.phase));
    },
    shown: (state: Solo): Solo => ({ ...state, selectedAnswer: picked.value ?? state.selectedAnswer }),
  };
}
