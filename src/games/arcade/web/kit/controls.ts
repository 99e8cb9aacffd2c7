import type { Controls } from '../../common/kit/cabinet.ts';
import { KIT_KEYS, keyName } from '../../common/kit/keyboard.ts';
import type { RelayedPad } from '../../common/kit/pads.ts';
import { onMessage } from './messages.ts';

const STEERING = new Set(Object.values(KIT_KEYS).flat());

/** Klawisze i pady: własne oraz podane przez ramkę wyżej. Litery w `raw` są zawsze małe. */
export function watchControls(): Controls {
  const raw = new Set<string>();
  let relayed: readonly (RelayedPad | null)[] | undefined;

  // Powtórzenia się nie liczą: trzymany „Enter”, który zaczął grę, strzelałby w niej od pierwszej sekundy.
  const press = (key: string, repeat?: boolean) => repeat || raw.add(keyName(key));

  addEventListener('keydown', (event) => {
    if (STEERING.has(keyName(event.key))) event.preventDefault();
    press(event.key, event.repeat);
  });
  addEventListener('keyup', ({ key }) => raw.delete(keyName(key)));
  // O klawiszu puszczonym w innym oknie nikt nam nie powie.
  addEventListener('blur', () => raw.clear());
  onMessage('retro-input', (input) => {
    if (input.kind === 'pads') relayed = input.pads ?? [];
    else if (input.kind === 'down') press(input.key, input.repeat);
    else raw.delete(keyName(input.key));
  });

  return {
    raw,
    get pads() {
      return [...(relayed ?? navigator.getGamepads?.() ?? [])].filter((pad) => pad != null);
    },
  };
}
