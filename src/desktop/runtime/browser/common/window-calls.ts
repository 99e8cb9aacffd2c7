/** O czym rozmawiają okno (skrypt w każdej stronie) i program. */

export interface MenuNode {
  label?: string;
  shortcut?: string;
  checked?: boolean;
  /** Numer polecenia; pozycja bez niego rozwija `children` albo jest kreską. */
  id?: number;
  children?: MenuNode[];
}

export interface WindowConfig {
  menuBar: MenuNode[] | null;
  /** Skróty, które okno oddaje programowi zamiast stronie. */
  keys: string[];
  /** Adresy, których otwarcie przejmuje program. */
  opens: { source: string; flags: string }[];
}

/** Wywołania, na które odpowiada samo okno, a nie reszta programu. */
export interface WindowCalls {
  'okno:config': () => WindowConfig;
  'okno:key': (shortcut: string) => void;
  'okno:menu': (id: number) => void;
  'okno:open': (address: string) => void;
  'okno:focus': (focused: boolean) => void;
  'okno:resized': () => void;
  'okno:leaving': (bounds: { x: number; y: number; width: number; height: number }) => void;
  'okno:context-menu': (menu: { x: number; y: number; editable: boolean; selection: string }) => void;
  'okno:capture': () => boolean;
}
