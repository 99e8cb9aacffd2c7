/*
 * Keeps the two moves of the solo player, answering and walking away, as taps laid over the server
 * state. The caller has to pass each new state to `follow` and draw what `shown` returns.
 */
import type { Connection } from '../../../../ui/web/connection.ts';
import { createTap } from '../../../../ui/web/tap.ts';
import { momentOf, type MilionerzyPublicState as Solo } from '../../common/solo-view.ts';

/** Odpowiedź i rezygnacja na fotelu: widać je od razu i nie giną w przerwie Wi‑Fi. */
export function createSoloMoves(connection: Connection, redraw: () => void, tablet = () => ({})) {
  // The moment of the last followed state. It is sent with each move, so the server can tell what
  // the move was about.
  let about: string | undefined;
  const question = () => about;
  const picked = createTap(
    connection,
    'milionerzy_answer',
    (index: number) => ({ index, about, ...tablet() }),
    { question, redraw },
  );
  const leaving = createTap(connection, 'milionerzy_walk_away', (_: true) => ({ about, ...tablet() }), {
    question,
    redraw,
    late: 'Rezygnacja nie dotarła na czas.',
  });
  return {
    pick(index: number) {
      picked.tap(index);
      redraw();
    },
    walk() {
      leaving.tap(true);
      redraw();
    },
    // A getter, so that each render reads the current value; a copy of the object would freeze it.
    get leaving() {
      return leaving.value === true;
    },
    // `about` is updated first, because the taps read it through `question`. A choice that has
    // just been hidden is dropped before the taps follow the new state.
    follow(state: Solo) {
      about = momentOf(state);
      if (state.question?.answers.some(({ index, hidden }) => hidden && index === picked.value))
        picked.drop();
      for (const tap of [picked, leaving]) tap.follow();
    },
    // Returns a copy with the local choice on top. `??` keeps index 0 as a real choice.
    shown: (state: Solo): Solo => ({ ...state, selectedAnswer: picked.value ?? state.selectedAnswer }),
  };
}
