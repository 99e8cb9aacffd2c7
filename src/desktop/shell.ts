import type { AppWindow, Rect, Runtime } from './runtime/runtime.ts';

/** Z czego korzystają wszystkie części programu okienkowego; powstaje raz, w `program.ts`. */
export interface Shell {
  runtime: Runtime;
  /** Jeden wiersz w dzienniku programu i w konsoli; nigdy nie rzuca. */
  logToFile(message: unknown): void;
  readonly logFile: string;
  /** Folder programu: `package.json`, `public/`, `build/`. */
  readonly appRoot: string;
}

/** Okna i rzutnik, jak widzą je mostek, menu i okienka z pytaniami. */
export interface ShellWindows {
  /** Okno na laptopie, przy którym stają okienka; nigdy okno TV, bo na rzutniku nikt nie kliknie. */
  hostWindowForDialogs(): AppWindow | null;
  focusPrimaryHostWindow(): boolean;
  /** Okienko „Uruchamianie…", dopóki jest otwarte. */
  loadingWindow(): AppWindow | null;
  /** Okno TV albo ukryty gospodarz dźwięku. */
  screenWindow(): AppWindow | null;
  isScreenHidden(): boolean;
  setScreenEnabled(enabled: boolean): ScreenToggleStatus;
  getScreenToggleStatus(): ScreenToggleStatus;
  loadWindowsConfig(): WindowsConfig;
  saveWindowsConfig(config: WindowsConfig): void;
}

export interface ScreenToggleStatus {
  ok: true;
  /** Po tym strona poznaje, że działa w programie, a nie w zwykłej przeglądarce. */
  deskhost: true;
  enabled: boolean;
  hiddenHost: boolean;
  open: boolean;
}

export interface WindowsConfig {
  screenDisplayIndex: number;
  adminDisplayIndex: number;
  adminBounds: Rect | null;
  autoMoveScreenOnDisplayAdded: boolean;
  screenEnabled: boolean;
}

export interface Projector {
  moveScreenToProjector(): ProjectorMove;
  prepareDesktopSharePermission(): Promise<Record<string, unknown>>;
}

export type ProjectorMove =
  { ok: true; displayIndex: number; displayCount: number } | { ok: false; error: string };

/** To, co start programu bierze z pozostałych plików; składa je `program.ts`. */
export interface StartUpParts {
  resolvePortConflict(): Promise<'free' | 'attach' | 'quit'>;
  startServer(): Promise<void>;
  /** Wszystko, o co serwer poprosi program, zanim ruszy. */
  setupAutoUpdater(): void;
  /** Woła go każde wczytanie wyboru trybu. */
  maybeShowReleaseNews(parent: AppWindow): void;
}
