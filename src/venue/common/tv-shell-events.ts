import '../../core/common/events.ts';

/** Zdarzenia pokoi, które telewizor podaje dalej swoim ramkom. */

export interface PadSnapshot {
  index: number;
  id: string;
  axes: number[];
  buttons: { pressed: boolean }[];
}

declare module '../../core/common/events.ts' {
  interface ServerToPage {
    retro_os_pads: (system: { pads?: PadSnapshot[] }) => void;
  }
}
