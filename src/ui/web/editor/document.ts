import { withoutJson } from '../../../core/common/json.ts';
import type { UnknownRecord } from '../../../core/common/read.ts';
import { agreesTo } from './ask.ts';

/**
 * Odrzuca z komunikatem dla człowieka. Może zwrócić nazwę, którą plik naprawdę dostał.
 * `replaces`: pod tą nazwą leży inny plik i ma pójść do Kosza.
 */
type Write<Content> = (
  name: string,
  content: Content,
  replaces: boolean,
) => Promise<string | undefined> | Promise<void>;

export interface EditorDocumentOptions<Content> {
  /** To, co poszłoby teraz do pliku; po tym poznaje się niezapisane zmiany. */
  content(): Content;
  /** Stawia na stronie treść pliku. */
  show(content: Content): void;
  /** Odrzuca z komunikatem dla człowieka. */
  load(name: string): Promise<Content>;
  save?: Write<Content>;
  /** Czy na serwerze jest już co innego, niż ta strona czytała: tę treść zmienia też panel na telefonie. */
  isStale?(): Promise<boolean>;
  /** Nazwy plików, które już są; edytor jednego pliku ich nie ma. */
  names?(): readonly string[];
  /** Nazwy o tym samym kluczu to dla serwera jeden plik. */
  keyOf?(name: string): string;
  dropQuestion?: string;
  /** Edytor, do którego należy folder; zwykle ta strona. */
  home?(): string;
}

/** Plik otwarty w edytorze. Nic nie znika i nic się nie nadpisuje bez pytania; błędy pokazuje wołający. */
export interface EditorDocument<Content> {
  /** Plik, z którego jest treść na stronie; nowa treść go nie ma. */
  readonly name: string | undefined;
  readonly unsaved: boolean;
  /** Pyta, jeśli coś by przepadło. */
  mayDrop(): Promise<boolean>;
  /** `false`: człowiek się rozmyślił albo otworzył już coś innego. Po błędzie strona zostaje, jaka była. */
  open(name: string): Promise<boolean>;
  /** Treść spoza folderu, bez pytania: pusta jest czysta, a zaimportowana (`unsaved`) czeka na zapis.
   * `from` to plik, który strona wczytała sama. */
  replace(content: Content, options?: { unsaved?: boolean; from?: string }): void;
  /** `false`: człowiek nie chce zastąpić innego pliku. `write` zapisuje inaczej niż zwykle. */
  save(name: string, write?: Write<Content>): Promise<boolean>;
  renamed(name: string): void;
  /** Treść jest już tylko na stronie: plik usunięto albo weszło do niej co innego. */
  forget(): void;
}

const DROP = 'Masz niezapisane zmiany. Porzucić je?';
const mayLose = (question: string) => agreesTo('Porzuć zmiany', question);
const taken = (name: string) => `„${withoutJson(name)}” już istnieje. Zastąpić? Stary plik trafi do Kosza.`;
const OUTDATED = 'Ten plik zapisano tymczasem gdzie indziej. Zastąpić tamtą wersję?';
/** Serwer na Windowsie pomija w nazwie pliku te same znaki. */
const bare = (name: string) =>
  withoutJson(name)
    .replace(/[:*?"<>|]/g, '')
    .toLowerCase();

/** Okna mówią sobie, który plik zapisały; studio pisze do folderów trzech innych edytorów. */
const otherWindows = new BroadcastChannel('edytory');

/** Strona pyta przy wyjściu raz, także gdy edytuje dwa pliki naraz. */
const documents: { readonly unsaved: boolean }[] = [];
const isAnyUnsaved = () => documents.some(({ unsaved }) => unsaved);
/** Gospodarz już się zgodził, więc przeglądarka nie pyta drugi raz. */
let leaving = false;

addEventListener('beforeunload', (event) => {
  if (isAnyUnsaved() && !leaving) event.preventDefault();
});
addEventListener('pageshow', () => {
  leaving = false;
});
addEventListener('click', async (event) => {
  const link = (event.target as Element).closest('a');
  const staysHere = !link || link.target || link.download || event.ctrlKey || event.metaKey || event.shiftKey;
  if (staysHere || event.defaultPrevented || !isAnyUnsaved()) return;
  event.preventDefault();
  leaving = await mayLose(DROP);
  if (leaving) location.href = link.href;
});

export function createEditorDocument<Content>(
  options: EditorDocumentOptions<Content>,
): EditorDocument<Content> {
  const {
    content,
    names = () => [],
    keyOf = bare,
    dropQuestion = DROP,
    home = () => location.pathname,
  } = options;
  const fileOf = (wanted: string) => `${home()} ${keyOf(wanted)}`;
  const fingerprint = () => JSON.stringify(content());
  let name: string | undefined;
  let saved: string | undefined = fingerprint();
  /** Rosną przy każdej wymianie treści i każdej prośbie o plik: spóźniona odpowiedź jest już o czym innym. */
  let shown = 0;
  let asked = 0;
  /** Inne okno zapisało ten plik, więc na stronie jest starszy. */
  let isOutdated = false;

  const unsaved = () => saved !== fingerprint();
  const mayDrop = async () => !unsaved() || mayLose(dropQuestion);

  function put(next: Content, from: string | undefined) {
    options.show(next);
    shown++;
    asked++;
    name = from;
    saved = fingerprint();
    isOutdated = false;
  }

  otherWindows.addEventListener('message', ({ data }) => {
    isOutdated ||= name !== undefined && fileOf(name) === data;
  });

  const opened: EditorDocument<Content> = {
    get name() {
      return name;
    },
    get unsaved() {
      return unsaved();
    },
    mayDrop,
    async open(wanted) {
      if (!(await mayDrop())) return false;
      const mine = ++asked;
      const loaded = await options.load(wanted);
      if (mine !== asked) return false;
      put(loaded, wanted);
      return true;
    },
    replace(next, { unsaved = false, from } = {}) {
      put(next, from);
      if (unsaved) saved = undefined;
    },
    async save(wanted, write = options.save) {
      // Plik, który się nie wczytał, nie jest otwarty, więc i jego nie da się zastąpić niechcący.
      const isOpen = name !== undefined && keyOf(name) === keyOf(wanted);
      const other = isOpen ? undefined : names().find((each) => keyOf(each) === keyOf(wanted));
      const isOld = isOpen && (isOutdated || (await options.isStale?.()));
      const question = other !== undefined ? taken(other) : isOld && OUTDATED;
      if (question && !(await agreesTo('Zastąp', question))) return false;
      const mine = shown;
      const sent = fingerprint();
      const stored = await write?.(wanted, content(), Boolean(question));
      otherWindows.postMessage(fileOf(stored || wanted));
      if (mine === shown) {
        name = stored || wanted;
        saved = sent;
        isOutdated = false;
      }
      return true;
    },
    renamed(now) {
      name = now;
    },
    forget() {
      shown++;
      name = undefined;
      saved = undefined;
    },
  };
  documents.push(opened);
  return opened;
}

/** Pola, których żadna karta nie pokazuje: edytor odkłada je przy wczytaniu i dopisuje przy zapisie. */
export const otherFields = (record: UnknownRecord, shown: readonly string[]): UnknownRecord =>
  Object.fromEntries(Object.entries(record).filter(([field]) => !shown.includes(field)));
