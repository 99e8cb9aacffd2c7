/** Warstwa, która stoi chwilę, gaśnie i znika. Ma jeden zegar, więc koniec poprzedniej nie zgasi następnej. */
export interface PassingLayer {
  readonly phase: 'off' | 'on' | 'fading';
  show(): void;
  hide(): void;
}

export function passingLayer(onMs: number, fadeMs: number, redraw: () => void): PassingLayer {
  let phase: PassingLayer['phase'] = 'off';
  let timer = 0;

  function enter(next: PassingLayer['phase']) {
    clearTimeout(timer);
    phase = next;
    if (next === 'on') timer = window.setTimeout(() => enter('fading'), onMs);
    if (next === 'fading') timer = window.setTimeout(() => enter('off'), fadeMs);
    redraw();
  }

  return {
    get phase() {
      return phase;
    },
    show: () => enter('on'),
    hide: () => enter('off'),
  };
}
