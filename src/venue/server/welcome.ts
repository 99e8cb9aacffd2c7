/*
 * Holds the welcome screen in two layers, in memory: the couple's own and a Party greeting that
 * covers it. Host changes go through changeWelcome and are then broadcast, with the upper layer
 * winning.
 */
import { readRecord } from '../../core/common/read.ts';
import type { Core } from '../../core/server/core.ts';
import type { EventFamily } from '../../core/server/hub.ts';
import type { TvView } from '../../core/server/views/tv-view.ts';
import { changeWelcome, emptyWelcome, type WelcomeScreenData } from '../common/welcome.ts';

export interface Welcome {
  view: TvView;
  pictures(): string[];
  events: EventFamily;
}

/** Ekran powitalny należy do jednej imprezy: po ponownym uruchomieniu programu jest znowu pusty. */
export function createWelcome({ io }: Core): Welcome {
  let welcomeScreenData = emptyWelcome;
  /** Party wita swoim, a ekran Pary Młodej czeka pod spodem. */
  let partyWelcome: WelcomeScreenData | undefined;
  const tell = (originId: string) =>
    void io.emit('welcome_update', { originId, ...(partyWelcome ?? welcomeScreenData) });

  return {
    view: {
      mode: 'welcome',
      stateFields: () => ({ welcome: welcomeScreenData, partyWelcome }),
      enter(resume) {
        // Only a fresh entry uncovers the couple's screen; a resumed one leaves the greeting up.
        if (resume || !partyWelcome) return;
        partyWelcome = undefined;
        tell('');
      },
    },
    // The covered picture is listed too, since it can return to the screen.
    pictures: () => [welcomeScreenData.imageUrl, partyWelcome?.imageUrl ?? ''],
    events({ onHost, id }) {
      onHost('welcome_update', (sent) => {
        const change = readRecord(sent);
        if (!change) return;
        // Changes build on the couple's screen even while Party covers it, so fields a Party
        // update omits come from there.
        const changed = changeWelcome(welcomeScreenData, change);
        partyWelcome = changed.partyMode ? changed : undefined;
        if (!partyWelcome) welcomeScreenData = changed;
        tell(id);
      });
    },
  };
}
