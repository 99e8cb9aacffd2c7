/*
 * Connects the shared photo-game controls to the quiz state kept by this panel. `followPhotoGames`
 * subscribes to state updates and starts the shared kinds, while `photoGame` turns the commands
 * and answers of the current kind into a `KindPanel`. Both rely on `remote.state` being one object
 * that `set` changes in place.
 */
import { html, nothing } from 'lit';
import { kindOf, type LiveGame, startKinds } from '../../../../host/web/admin/question-kinds.ts';
import { button, pair } from './controls.ts';
import type { Controls, KindPanel } from './kind-panel.ts';
import { goldFor } from './next-step.ts';
import type { Remote } from './remote.ts';

/** Gry ze zdjęciami żyją w stanie quizu, a prowadzi się je tak samo jak z jego panelu. */
export function followPhotoGames({ connection, state, set }: Remote): void {
  // `state` is a function so that later calls read the newest `quizState`; passing the value
  // itself would freeze the one present at start.
  const game: LiveGame = {
    state: () => state.quizState,
    amend: (fields) => set({ quizState: { ...state.quizState, ...fields } }),
  };
  // Updates from other scenes are dropped, so they cannot overwrite the photo game shown here.
  connection.on('update_state', (quizState) => quizState.scene === 'party' && set({ quizState }));
  startKinds(connection, game);
}

export function photoGame({ remote, gate, live }: Controls): KindPanel {
  const { state, send, set } = remote;
  // Side questions have no following main question, and neither does the last one: index 4 of 5
  // gives 5 < 5, so `nextQuestion` sends nothing.
  const hasNext = !live.sideList && live.idx + 1 < state.quiz.questions.length;
  const nextQuestion = () =>
    gate.requestPartyNavigate(() => hasNext && send('party_run_question', live.idx + 1));
  // `change` sets no fields; it is there for the redraw that `set` triggers.
  const view = {
    question: live.q,
    state: state.quizState,
    commands: { send, nextQuestion, change: () => set({}) },
  };
  const kind = kindOf(live.q);
  // Only the first command can be highlighted, so the order in which the kind lists its commands
  // matters.
  const steps = kind
    .commands(view)
    .map(({ label, press, off }, place) =>
      button(label, press, { off, look: place === 0 ? goldFor(remote, 'photos') : '' }),
    );
  return { body: html`${kind.answers(view)}`, steps: steps.length > 0 ? pair(...steps) : nothing };
}
