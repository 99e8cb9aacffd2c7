/*
 * Passes keyboard and gamepad input from the TV window to the game page through `postMessage`.
 * Keys are sent as they happen, while pads are sent on every animation frame as long as the pump
 * runs. The caller has to call syncRetroPadPump after each view change, since that is what starts
 * and stops the pump.
 */
import type { Connection } from '../../../ui/web/connection.ts';
import type { PadSnapshot } from '../../common/tv-shell-events.ts';

const RETRO_KEYS = new Set(
  ['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight', ' ', 'Enter'].concat([...'xwasdXWASD']),
);

const AXES = [0, 1, 2, 3];

export interface ArcadeInput {
  /** Po każdej zmianie widoku. */
  syncRetroPadPump(): void;
}

/** Klawiaturę i pady dostaje tylko okno telewizora, więc podaje je grze w ramce. */
export function relayArcadeInput(connection: Connection, arcade: () => Window | undefined): ArcadeInput {
  // Pads reported over the connection; while this list is not empty it replaces what the browser
  // sees.
  let systemPads: PadSnapshot[] = [];
  let pump = 0;
  const held = new Set<string>();

  const post = (input: object) => arcade()?.postMessage({ type: 'retro-input', ...input }, location.origin);

  // The browser's list may hold null for empty slots, and these are left out.
  const retroPadSnapshot = (): PadSnapshot[] =>
    systemPads.length
      ? systemPads
      : [...(navigator.getGamepads?.() ?? [])].flatMap((pad) => (pad ? read(pad) : []));

  const postPads = () => post({ kind: 'pads', pads: retroPadSnapshot() });

  function turn() {
    postPads();
    pump = requestAnimationFrame(turn);
  }

  addEventListener('keydown', (event) => {
    // With no game open the keys keep their normal effect in this window.
    if (!arcade() || !RETRO_KEYS.has(event.key)) return;
    event.preventDefault();
    held.add(event.key);
    post({ kind: 'down', key: event.key, repeat: event.repeat });
  });
  addEventListener('keyup', ({ key }) => {
    held.delete(key);
    if (RETRO_KEYS.has(key)) post({ kind: 'up', key });
  });
  // Klawisz puszczony w innym oknie zostałby w grze wciśnięty na zawsze.
  addEventListener('blur', () => {
    for (const key of held) post({ kind: 'up', key });
    held.clear();
  });
  connection.on('retro_os_pads', ({ pads }) => {
    if (!arcade()) return;
    systemPads = pads ?? [];
    postPads();
  });

  return {
    syncRetroPadPump() {
      if (arcade()) {
        // A non-zero `pump` means the loop already runs; starting another would double the
        // messages, and only one could be cancelled.
        if (!pump) turn();
        return;
      }
      cancelAnimationFrame(pump);
      pump = 0;
      systemPads = [];
    },
  };
}

/**
 * Copies plain fields, because `postMessage` cannot clone a Gamepad. There are always four axes:
 * [0.5, -1] becomes [0.5, -1, 0, 0].
 */
const read = ({ index, id, axes, buttons }: Gamepad): PadSnapshot => ({
  index,
  id,
  axes: AXES.map((axis) => axes[axis] ?? 0),
  buttons: buttons.map(({ pressed }) => ({ pressed })),
});
