export const DIRECTIONS = ['left', 'right', 'up', 'down'] as const;
export type Direction = (typeof DIRECTIONS)[number];
export const BUTTONS = [...DIRECTIONS, 'fire'] as const;
export type Button = (typeof BUTTONS)[number];

export type RetroPadState = Readonly<Record<Button, boolean>>;

/** Pad w układzie standardowym: z przeglądarki, od programu na macOS albo udawany przez turniej. */
export interface RelayedPad {
  /** Miejsce pada w przeglądarce; udawany go nie ma. */
  index?: number;
  id: string;
  axes: readonly number[];
  buttons: readonly { pressed: boolean }[];
}

export const padWhere = (pressed: (button: Button) => boolean | undefined): RetroPadState => ({
  left: Boolean(pressed('left')),
  right: Boolean(pressed('right')),
  up: Boolean(pressed('up')),
  down: Boolean(pressed('down')),
  fire: Boolean(pressed('fire')),
});

export const hold = (key?: Button): RetroPadState => padWhere((button) => button === key);

export const RELEASED: RetroPadState = hold();

export const either = (one: RetroPadState, other: RetroPadState): RetroPadState =>
  padWhere((button) => one[button] || other[button]);

/** Co jest wciśnięte teraz, a nie było klatkę wcześniej. */
export const rising = (now: RetroPadState, before: RetroPadState): RetroPadState =>
  padWhere((button) => now[button] && !before[button]);

export const anyPressed = (pad: RetroPadState): boolean => BUTTONS.some((button) => pad[button]);

export const firstHeld = (pad: RetroPadState): Direction | undefined => DIRECTIONS.find((way) => pad[way]);

/** −1, 0 albo 1; przeciwne kierunki się znoszą. */
export const across = (pad: RetroPadState): number => Number(pad.right) - Number(pad.left);
export const downward = (pad: RetroPadState): number => Number(pad.down) - Number(pad.up);

export const isPressed = (pad: RelayedPad | undefined, button: number): boolean =>
  Boolean(pad?.buttons?.[button]?.pressed);

export function readPad(pad: RelayedPad | undefined, deadZone = 0.4, fire = [0, 5, 7]): RetroPadState {
  const x = pad?.axes?.[0] ?? 0;
  const y = pad?.axes?.[1] ?? 0;
  return {
    left: isPressed(pad, 14) || x < -deadZone,
    right: isPressed(pad, 15) || x > deadZone,
    up: isPressed(pad, 12) || y < -deadZone,
    down: isPressed(pad, 13) || y > deadZone,
    fire: fire.some((button) => isPressed(pad, button)),
  };
}

export type Tapper = (dt: number, key?: Button) => RetroPadState;

const TAP_SECONDS = 0.07;

/** Bot stuka jak człowiek, bo część gier liczy tylko nowe wciśnięcia. */
export function tapper(gap = 0.18): Tapper {
  let time = 0;
  let down = false;
  return (dt, key) => {
    time += dt;
    if (!key) down = false;
    else if (time > (down ? TAP_SECONDS : gap)) {
      down = !down;
      time = 0;
    }
    return hold(down ? key : undefined);
  };
}
