/*
 * Slides ranking rows from their old places to the new ones and reports progress in
 * list.dataset.moves. The running animations and the closing timer are module state, so each call
 * first cancels those of the call before.
 */
import { ANIM_MS, movesEnd, type Places, rowMoves } from './ranking.ts';

const EASING = 'cubic-bezier(0.4, 0, 0.2, 1)';
let running: Animation[] = [];
let lbAnimCleanupTimer: ReturnType<typeof setTimeout> | undefined;

/** Przesuwa wiersze z dawnych miejsc na nowe, a na końcu odsłania strzałki. */
export function moveRows(list: HTMLElement | null, before: Places | null, now: Places): void {
  // A leftover timer would mark the list as done in the middle of the new run.
  clearTimeout(lbAnimCleanupTimer);
  for (const animation of running) animation.cancel();
  running = [];
  if (!list) return;
  if (!before) {
    list.dataset.moves = 'done';
    return;
  }
  list.dataset.moves = 'running';
  const moves = rowMoves(before, now);
  const rows = new Map([...list.children].map((row) => [(row as HTMLElement).dataset.nick, row]));
  for (const { nick, from, startsAt } of moves) {
    const row = rows.get(nick);
    if (!row) continue;
    // The rows already stand in the new order, so one that rose 4 places starts 4 rows lower. The
    // backwards fill holds it there through its delay; without it the row would show in its new
    // place and then jump.
    const start = `translateY(calc(${from} * var(--row)))`;
    const timing = { delay: startsAt, duration: ANIM_MS };
    running.push(
      row.animate([{ transform: start }, { transform: 'none' }], {
        ...timing,
        easing: EASING,
        fill: 'backwards',
      }),
      row.animate(
        [{}, { filter: 'brightness(1.5)', offset: 0.15 }, { filter: 'brightness(1.5)', offset: 0.85 }, {}],
        timing,
      ),
    );
  }
  lbAnimCleanupTimer = setTimeout(() => {
    list.dataset.moves = 'done';
  }, movesEnd(moves));
}
