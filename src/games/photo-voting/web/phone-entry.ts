/*
 * Registers the two photo votings as phone views whose drawing code is imported on demand. Each
 * entry says when its screen fits the quiz state and what identifies the current turn. The
 * tournament's entry also listens from the start, so its state and pictures can arrive before the
 * screen is drawn.
 */
import { mediaAddress } from '../../../ui/common/media-address.ts';
import { isQuestionScene } from '../../quiz/common/state.ts';
import { lateView } from '../../quiz/web/vote/late-view.ts';
import { shownMatch } from '../common/hnc.ts';

/** Przeglądarka pamięta obrazek tylko dopóty, dopóki ktoś go trzyma. */
const preloaded: HTMLImageElement[] = [];

export const hncView = lateView(
  {
    id: 'hnc-vote-screen',
    start(me) {
      me.connection.on('hnc_state', (state) => {
        // A reset tournament is dropped unless an HNC question is on; there the `setup` state is
        // kept, so the screen can stay.
        const isOver = state.phase === 'setup' && me.currentGameState.activeQuestion?.type !== 'HNC';
        me.amend({ hncState: isOver ? null : state });
      });
      me.connection.on('hnc_preload', (addresses) => {
        // Slots are reused by position, so a new pair replaces the previous one and the list does
        // not grow with the tournament.
        for (const [side, address] of addresses.entries()) {
          preloaded[side] = Object.assign(new Image(), { src: mediaAddress(address) });
        }
      });
    },
    // Turniej z osobnego panelu też tu staje, ale nigdy na innym pytaniu; mistrz schodzi dla rankingu i podium.
    fits: ({ type, hncState, activeQuestion }) =>
      Boolean(hncState) && isQuestionScene(type) === (activeQuestion?.type === 'HNC'),
    turn: ({ hncState }) => hncState && shownMatch(hncState)?.photoA?.id,
  },
  () => import('./hnc/quiz-phone.ts'),
);

export const wyborczyView = lateView(
  {
    id: 'wyb-vote-screen',
    fits: ({ type, wyborczyState }) => isQuestionScene(type) && Boolean(wyborczyState),
    turn: ({ wyborczyState }) => wyborczyState?.currentIndex,
  },
  () => import('./wyborczy/quiz-phone.ts'),
);
