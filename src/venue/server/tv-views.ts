import type { TvView } from '../../core/server/views/tv-view.ts';

/** Widoki, które tylko pokazują obraz: nic nie zaczynają i niczego nie kończą. */
export const plainViews: readonly TvView[] = [
  { mode: 'prezentacja' },
  { mode: 'desktop-share' },
  { mode: 'stream' },
];
