import { readRecord } from '../../core/common/read.ts';
import type { Core } from '../../core/server/core.ts';
import type { EventFamily } from '../../core/server/hub.ts';
import type { TvView } from '../../core/server/views/tv-view.ts';
import { changeWelcome, emptyWelcome } from '../common/welcome.ts';

export interface Welcome {
  view: TvView;
  picture(): string;
  events: EventFamily;
}

/** Ekran powitalny należy do jednej imprezy: po ponownym uruchomieniu programu jest znowu pusty. */
export function createWelcome({ io }: Core): Welcome {
  let welcomeScreenData = emptyWelcome;
  return {
    view: { mode: 'welcome', stateFields: () => ({ welcome: welcomeScreenData }) },
    picture: () => welcomeScreenData.imageUrl,
    events({ onHost, id }) {
      onHost('welcome_update', (sent) => {
        const change = readRecord(sent);
        if (!change) return;
        welcomeScreenData = changeWelcome(welcomeScreenData, change);
        io.emit('welcome_update', { originId: id, ...welcomeScreenData });
      });
    },
  };
}
