import type { Connection } from '../../../../ui/web/connection.ts';
import type { SceneType } from '../../common/state.ts';
import { isQuestionScene } from '../../common/state.ts';

const QUIET_MS = 3000;
/** Stan gry dochodzi do całej sali naraz, a dwieście telefonów nie może też naraz o niego dopytywać. */
const SPREAD_MS = 1000;
/** Po tylu sekundach bez odpowiedzi połączenie jest martwe, choć przeglądarka jeszcze o tym nie wie. */
const DEAD_MS = 6000;
const CONNECT_MS = 4000;

/** Pilnuje, żeby telefon nie został ze starym ekranem. */
export function createWatch(connection: Connection, onLost: () => void) {
  let quiet: ReturnType<typeof setTimeout> | undefined;
  let dead: ReturnType<typeof setTimeout> | undefined;

  function ask() {
    if (!connection.send('request_state') || dead) return;
    dead = setTimeout(() => {
      dead = undefined;
      if (document.visibilityState === 'visible' && connection.connected) connection.reconnect();
    }, DEAD_MS);
  }

  function scheduleStateRefresh() {
    quiet = setTimeout(ask, QUIET_MS + SPREAD_MS * Math.random());
  }

  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'visible') ask();
  });

  return {
    ask,
    heard(scene: SceneType | undefined) {
      clearTimeout(dead);
      dead = undefined;
      clearTimeout(quiet);
      if (isQuestionScene(scene)) scheduleStateRefresh();
    },
    expectConnection() {
      setTimeout(() => connection.connected || onLost(), CONNECT_MS);
    },
  };
}
