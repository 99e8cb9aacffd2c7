import type { TvView } from '../../../core/server/views/tv-view.ts';

export const quizView = (): TvView => ({
  mode: 'quiz',
  gameMode: 'quiz',
  guestPage: { url: '/vote.html', name: 'Tramvela Quiz' },
});
