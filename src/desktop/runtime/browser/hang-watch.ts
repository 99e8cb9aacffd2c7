import { setTimeout as wait } from 'node:timers/promises';
import type { Session } from './devtools.ts';

const PING_MS = 1000;
const PATIENCE_MS = 4500;

/** Strona, która przez chwilę nie odpowiada na puste pytanie, wisi; `changed` mówi o początku i końcu. */
export async function watchResponse(session: Session, open: () => boolean, changed: (hung: boolean) => void) {
  // Nie wisi strona, która czeka na odpowiedź człowieka, ani ta, która padła.
  let excused = false;
  for (const [event, excuses] of [
    ['Page.javascriptDialogOpening', true],
    ['Page.javascriptDialogClosed', false],
    ['Inspector.targetCrashed', true],
    ['Inspector.targetReloadedAfterCrash', false],
  ] as const) {
    session.on(event, () => {
      excused = excuses;
    });
  }

  while (open()) {
    let hung = false;
    const patience = setTimeout(() => {
      hung = !excused && open();
      if (hung) changed(true);
    }, PATIENCE_MS).unref();
    // O stronie, której już nie ma, mówią inne zdarzenia.
    await session.send('Runtime.evaluate', { expression: '0' }).catch(() => {});
    clearTimeout(patience);
    if (hung && open()) changed(false);
    await wait(PING_MS, undefined, { ref: false });
  }
}
