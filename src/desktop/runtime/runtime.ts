/**
 * Wszystko, czego program okienkowy chce od komputera. Kto otwiera okna (dziś: przeglądarka z tego
 * komputera), wie tylko folder `runtime/`; reszta programu zna te typy.
 *
 * Polecenia niczego nie oddają i nie rzucają błędami: wykonują się po kolei, w tle. Okno jest gotowe
 * do użycia od razu po otwarciu, także zanim pojawi się na ekranie.
 */
export interface Runtime {
  readonly program: Program;
  readonly windows: Windows;
  readonly pages: WebProfile;
  readonly system: System;
}

export type CreateRuntime = (setup: RuntimeSetup) => Runtime;

export interface RuntimeSetup {
  packaged: boolean;
  name: string;
  version: string;
  mainScript: string;
  userDataDir: string;
  /** Zbudowane skrypty, które działają przed stroną. */
  pageScriptsDir: string;
  /** Tylko strony spod tego adresu mogą o coś prosić program i komputer. */
  ownOrigin: string;
  log(text: string): void;
}

/** Odpina słuchacza. */
export type Unlisten = () => void;

/** Słuchacze zdarzeń o nazwach i danych z `Events`. */
export interface Emits<Events extends object> {
  on<Name extends keyof Events>(event: Name, listener: (data: Events[Name]) => void): Unlisten;
  once<Name extends keyof Events>(event: Name, listener: (data: Events[Name]) => void): Unlisten;
}

// ---------------------------------------------------------------- program

export interface Program extends Emits<ProgramEvents> {
  /** Zbudowany program, jak u gospodarza; fałsz: praca nad źródłami. */
  readonly packaged: boolean;
  readonly name: string;
  readonly version: string;
  /** Plik, od którego zaczyna się ten program; inna kopia programu ma inny. */
  readonly executable: string;
  /** Folder głównego skryptu okienkowego. */
  readonly scriptDir: string;
  /** Folder z plikami obok programu; brak, gdy takiego nie ma. */
  readonly resourcesDir: string | null;
  readonly downloadsDir: string;
  readonly userDataDir: string;
  /** Nazwa i wersja tego, co otwiera okna, do dziennika. */
  readonly runtimeVersion: string;
  /** Uruchamia zwykły skrypt bez okien: `spawn(scriptHost.command, [plik], { env: { ...scriptHost.env } })`. */
  readonly scriptHost: { readonly command: string; readonly env: Readonly<Record<string, string>> };

  /** Spełnia się, gdy można otwierać okna. */
  ready(): Promise<void>;
  /** Po `before-quit` zamyka okna i kończy proces. */
  quit(): void;
  /** `quit` wykona to po zamknięciu okien i chwilę na to poczeka. */
  finishAtQuit(work: () => Promise<void>): void;
  /** Kończy proces od razu, z kodem; `before-quit` i tak się odbywa, bo ktoś musi zakończyć procesy potomne. */
  exit(code: number): void;
  /** Po zakończeniu tego procesu rusza program; z `executable`: inna kopia. */
  relaunchAfterExit(options?: { executable?: string; args?: string[] }): void;
  /** Zabiera innym programom klawiaturę (macOS). */
  takeFocus(): void;
  /** Fałsz: działa już inna kopia i właśnie dostała te dane zdarzeniem `second-instance`. */
  lockSingleInstance(data: InstanceData): Promise<boolean>;
}

export interface InstanceData {
  version: string;
  execPath: string;
}

export interface ProgramEvents {
  'second-instance': { data: Partial<InstanceData>; commandLine: string[] };
  /** Kliknięta ikona działającego programu (Dock). */
  activated: undefined;
  'before-quit': undefined;
  'all-windows-closed': undefined;
  /** Padł proces pomocniczy (dźwięk, grafika). */
  'helper-gone': Record<string, unknown>;
}

// ---------------------------------------------------------------- okna

export interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface Windows extends Emits<{ opened: AppWindow }> {
  open(options: WindowOptions): AppWindow;
  /** Wszystkie otwarte, także te, które otworzyły strony. */
  all(): AppWindow[];
  focused(): AppWindow | null;
  setMenu(menu: MenuItem[]): void;
  /** Menu przy wskaźniku, nad stroną tego okna. */
  popupMenu(window: AppWindow, items: MenuItem[], at: { x: number; y: number }): void;
}

export interface WindowOptions {
  title?: string;
  width: number;
  height: number;
  /** Bez `x` i `y` miejsce wybiera system. */
  x?: number;
  y?: number;
  minWidth?: number;
  minHeight?: number;
  frame?: boolean;
  shadow?: boolean;
  roundedCorners?: boolean;
  resizable?: boolean;
  minimizable?: boolean;
  focusable?: boolean;
  inTaskbar?: boolean;
  /** Strona działa, ale okna nigdy nie widać. */
  hidden?: boolean;
  backgroundColor?: string;
  /** Pasek menu programu w tym oknie (na macOS jest w pasku systemu, jeśli to możliwe). */
  menuBar?: boolean;
  parent?: AppWindow;
  modal?: boolean;
  /** Strona nie zwalnia, gdy okno jest pod innymi. */
  fullSpeedInBackground?: boolean;
  /** Plik skryptu, który działa przed skryptami strony i ma w zasięgu `shell` (`PageShell`). */
  preload?: string;
}

/** `closing` z oknem zamkniętym przez użytkownika może przyjść, gdy strony już nie ma: `preventDefault` wtedy nic nie zmienia. */
export interface WindowEvents {
  'ready-to-show': undefined;
  show: undefined;
  closing: { preventDefault(): void };
  closed: undefined;
  unresponsive: undefined;
  responsive: undefined;
}

export interface AppWindow extends Emits<WindowEvents> {
  readonly id: number;
  readonly page: Page;
  readonly destroyed: boolean;
  /** Pokazuje i wysuwa na wierzch, z klawiaturą. */
  focus(): void;
  blur(): void;
  show(): void;
  hide(): void;
  /** Ze zwinięcia; poza nim nic nie zmienia. */
  restore(): void;
  minimize(): void;
  /** Na wierzch, bez zabierania klawiatury. */
  raise(): void;
  /** Jak krzyżyk okna: najpierw `closing`. */
  close(): void;
  /** Od razu, bez `closing`; `closed` przychodzi. */
  destroy(): void;
  setShadow(shadow: boolean): void;
  setBounds(bounds: Partial<Rect>): void;
  /** Po zamknięciu okna: ostatnie znane. */
  getBounds(): Promise<Rect>;
  setContentBounds(bounds: Rect): void;
  getContentBounds(): Promise<Rect>;
  setFullScreen(on: boolean): void;
  isFullScreen(): boolean;
  /** Pełny ekran bez osobnej przestrzeni macOS; gdzie indziej zwykły. */
  setSimpleFullScreen(on: boolean): void;
  isSimpleFullScreen(): boolean;
}

// ---------------------------------------------------------------- strony

export interface Page extends Emits<PageEvents> {
  readonly address: string;
  load(address: string): void;
  /** Strona podana wprost, bez serwera. */
  loadHtml(html: string): void;
  /** Wynik skryptu (JSON); odrzuca, gdy skrypt się nie udał albo strony już nie ma. */
  run(script: string, options?: { asUser?: boolean }): Promise<unknown>;
  /** Zamyka okno ręką przeglądarki: strona z niezapisanym tekstem najpierw pyta. */
  close(): void;
  openDevTools(): void;
  edit(command: EditCommand): void;
  /**
   * Gdy strona chce otworzyć w nowym oknie pasujący adres, okno nie powstaje, a adres trafia tutaj.
   * Inne adresy otwierają się w zwykłych oknach. Wzorzec sprawdza sama strona, więc bez stanu (`g`, `y`).
   */
  catchOpened(address: RegExp, handle: (address: string) => void): void;
  /** Te skróty (zapis jak w `MenuItem`) nie trafiają do strony, tylko tutaj. */
  catchKeys(shortcuts: string[], handle: (shortcut: string) => void): void;
}

export type EditCommand =
  'undo' | 'redo' | 'cut' | 'copy' | 'paste' | 'pasteAsPlainText' | 'delete' | 'selectAll';

export interface PageEvents {
  /** Cała strona (główna ramka) wczytana. */
  loaded: undefined;
  /** Główna ramka się nie wczytała; `aborted`: zastąpiło ją inne wczytywanie. */
  'load-failed': { reason: string; aborted: boolean; address: string };
  /** Padł proces strony. */
  gone: Record<string, unknown>;
  console: { level: string; text: string };
  'context-menu': { x: number; y: number; editable: boolean; selection: string };
}

/** Wspólne dla wszystkich stron programu. Dźwięk rusza w nich bez kliknięcia, a obraz rysuje mocniejsza karta. */
export interface WebProfile {
  /** Skrypt przed skryptami każdej strony, w jej własnym świecie; także w ramkach. */
  addScript(script: string): void;
  /** Odpowiada na `shell.call(name, …)` ze skryptu sprzed strony; wie, z którego okna przyszło. */
  answer(name: string, reply: (window: AppWindow, ...values: unknown[]) => unknown): void;
  /** Pyta przy każdej prośbie strony o obraz ekranu; `null` odmawia. */
  onDisplayCapture(choose: () => Promise<ScreenSource | null>): void;
  /** Service workery i pamięć podręczna (`caches`) z poprzednich uruchomień. */
  clearWorkersAndCaches(): Promise<void>;
}

// ---------------------------------------------------------------- komputer

export interface Display {
  id: string;
  bounds: Rect;
  /** Bez pasków systemu. */
  workArea: Rect;
  primary: boolean;
}

export interface ScreenSource {
  id: string;
  name: string;
  /** Puste, gdy system nie mówi, czyj to obraz. */
  displayId: string;
}

export interface SystemEvents {
  'display-added': Display;
  'display-removed': Display;
}

export interface System extends Emits<SystemEvents> {
  /** Spełnia się, gdy okien nie ma czym otworzyć; kto na nie czeka, czeka wtedy bez końca. */
  readonly windowsMissing: Promise<void>;
  /** Spełnia się, gdy `displays()` zna już ekrany: chwilę po pierwszym oknie. */
  displaysKnown(): Promise<void>;
  displays(): Display[];
  /** Ekran, na którym leży największa część prostokąta. */
  displayMatching(bounds: Rect): Display | null;
  screenSources(): Promise<ScreenSource[]>;
  /** Nie zatrzymuje programu: serwer obok działa dalej. Zamknięcie okienka to `cancel`. */
  messageBox(options: MessageBox): Promise<number>;
  /** Pełne ścieżki; pusta lista: nic nie wybrano. */
  chooseFile(options: ChooseOptions): Promise<string[]>;
  chooseFolder(options: ChooseOptions): Promise<string[]>;
  openAddress(address: string): Promise<void>;
  /** Pokazuje plik zaznaczony w menedżerze plików. */
  showFile(path: string): void;
  /** Ekran nie gaśnie, dopóki nie wywoła się wyniku. */
  keepDisplayAwake(): () => void;
  /** Zgoda macOS na nagrywanie ekranu: "granted", "denied", "not-determined", …; gdzie indziej "granted". */
  screenCapturePermission(): Promise<string>;
}

export interface MessageBox {
  kind?: 'info' | 'warning' | 'error' | 'question';
  title: string;
  message: string;
  detail?: string;
  /** Wynikiem jest numer przycisku. Domyślnie samo „OK”. */
  buttons?: string[];
  defaultButton?: number;
  cancelButton?: number;
  /** Okno, do którego należy; bez niego okienko jest wolne. */
  window?: AppWindow | null;
}

export interface ChooseOptions {
  title?: string;
  filter?: { name: string; extensions: string[] };
  window?: AppWindow | null;
}

// ---------------------------------------------------------------- menu

export type MenuRole = EditCommand | 'minimize' | 'bringAllToFront';

/** `shortcut`: "Mod+Shift+P", "F12"; Mod to Command na macOS, a Ctrl gdzie indziej. */
export type MenuItem =
  | { separator: true }
  /** Polecenie systemu; bez `label` z jego zwykłą nazwą. */
  | { role: MenuRole; label?: string }
  | { label: string; submenu: MenuItem[] }
  | {
      label: string;
      shortcut?: string;
      /** Zaznaczenie: jedno z grupy sąsiadów (`radio`) albo samo dla siebie. */
      kind?: 'item' | 'radio' | 'checkbox';
      checked?: boolean;
      /** `checked` to stan po kliknięciu. */
      run(checked: boolean): void;
    };
