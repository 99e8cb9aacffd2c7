import type { Connection } from '../../../../ui/web/connection.ts';
import { createPendingTap } from '../../../../ui/web/tablet/pending-tap.ts';
import { isAsking } from '../../common/solo.ts';
import { momentOf, type MilionerzyPublicState as Solo } from '../../common/solo-view.ts';

/** Odpowiedź i rezygnacja na fotelu: widać je od razu i nie giną w przerwie Wi‑Fi. */
export function createSoloMoves(connection: Connection, redraw: () => void, tablet = () => ({})) {
  let about: string | undefined;
  const picked = createPendingTap<number>(connection, (index) =>
    connection.send('milionerzy_answer', { index, about, ...tablet() }),
  );
  const leaving = createPendingTap<true>(connection, () =>
    connection.send('milionerzy_walk_away', { about, ...tablet() }),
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
      about = momentOf(state);
      const isHidden = state.question?.answers.some(({ index, hidden }) => hidden && index === picked.value);
      const awaited = isAsking(state.phase) && state.selectedAnswer !== picked.value && !isHidden;
      picked.follow(about, awaited);
      leaving.follow(about, isAsking(state.phase));
    },
    shown: (state: Solo): Solo => ({ ...state, selectedAnswer: picked.value ?? state.selectedAnswer }),
  };
}
