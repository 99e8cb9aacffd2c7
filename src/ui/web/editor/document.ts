import { type FileTrip, NO_FILE, type SaveBasis } from '../../../core/common/file-marks.ts';
import { withoutJson } from '../../../core/common/json.ts';
import type { UnknownRecord } from '../../../core/common/read.ts';
import { onTrip, pageMark } from '../requests.ts';
import { agreesTo } from './ask.ts';

/** Odrzuca z komunikatem dla człowieka. Może zwrócić nazwę, którą plik naprawdę dostał. */
type Write<Content> = (name: string, content: Content) => Promise<string | undefined> | Promise<void>;

export interface EditorDocumentOptions<Content> {
  /** To, co poszłoby teraz do pliku; po tym poznaje się niezapisane zmiany. */
  content(): Content;
  /** Stawia na stronie treść pliku. */
  show(content: Content): void;
  /**
   * Odrzuca z komunikatem dla człowieka. Prośba do serwera, tu i w `save`, idzie przed pierwszym `await`:
   * `requests.ts` dokłada do niej znak pliku, a serwer po nim poznaje, czy zapis zastąpiłby cudzą pracę.
   */
  load(name: string): Promise<Content>;
  save?: Write<Content>;
  dropQuestion?: string;
  takenQuestion?: string;
  /** To, co strona wgrywa, nie trafia do tego pliku. */
  withoutUploads?: true;
  /** Czy wgrywa się coś, o czym edytor sam mówi przed zapisem. */
  isUploading?(): boolean;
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
   * `from` to plik, który strona wczytała sama, a `mark` jego znak. */
  replace(content: Content, options?: { unsaved?: boolean; from?: string; mark?: string }): void;
  /** `false`: człowiek nie chce zastąpić innego pliku. `write` zapisuje inaczej niż zwykle. */
  save(name: string, write?: Write<Content>): Promise<boolean>;
  /** `mark`, gdy przy tej okazji powstał nowy plik. */
  renamed(name: string, mark?: string): void;
  /** Treść jest już tylko na stronie: plik usunięto albo weszło do niej co innego. */
  forget(): void;
}

const DROP = 'Masz niezapisane zmiany. Porzucić je?';
const mayLose = (question: string) => agreesTo('Porzuć zmiany', question);
const taken = (name: string) => `„${withoutJson(name)}” już istnieje. Zastąpić? Stary plik trafi do Kosza.`;
const OUTDATED = 'Ten plik zapisano tymczasem gdzie indziej. Zastąpić tamtą wersję? Trafi do Kosza.';

/** Pliki, które się jeszcze wgrywają albo zamieniają na MP3. */
const uploads = new Set<object>();

/** Bez pliku w drodze zapisałoby się to, co było przedtem, więc zapis o nim mówi. */
export function followUpload<T>(work: Promise<T>): Promise<T> {
  uploads.add(work);
  return work.finally(() => uploads.delete(work));
}

export const hasUploads = () => uploads.size > 0;

export async function agreeWithoutUploads(): Promise<void> {
  const question = 'Plik jeszcze się wgrywa. Zapisać bez niego?';
  if (hasUploads() && !(await agreesTo('Zapisz bez niego', question)))
    throw new Error('Zapisz jeszcze raz, gdy plik się wgra.');
}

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
  const { content, dropQuestion = DROP } = options;
  const fingerprint = () => JSON.stringify(content());
  let name: string | undefined;
  let saved: string | undefined = fingerprint();
  /** Rosną przy każdej wymianie treści i każdej prośbie o plik: spóźniona odpowiedź jest już o czym innym. */
  let shown = 0;
  let asked = 0;
  /** Znak pliku, od którego zaczęła się treść na stronie. */
  let mark = NO_FILE;
  let lastSave: Promise<unknown> = Promise.resolve();

  const isUploading = () => (hasUploads() && !options.withoutUploads) || options.isUploading?.();
  const unsaved = () => isUploading() || saved !== fingerprint();
  const mayDrop = async () => !unsaved() || mayLose(dropQuestion);

  function put(next: Content, from: string | undefined, itsMark = NO_FILE) {
    options.show(next);
    shown++;
    asked++;
    name = from;
    saved = fingerprint();
    mark = itsMark;
  }

  async function write(wanted: string, how: Write<Content> | undefined, basis: SaveBasis): Promise<boolean> {
    const mine = shown;
    const sent = fingerprint();
    if (!options.withoutUploads && !basis.replaces) await agreeWithoutUploads();
    const trip: FileTrip = { basis };
    try {
      const stored = await onTrip(trip, () => how?.(wanted, content()));
      if (mine !== shown) return true;
      name = stored || wanted;
      saved = sent;
      mark = trip.stored?.mark ?? NO_FILE;
      return true;
    } catch (error) {
      const { stored } = trip;
      if (!stored?.conflict) throw error;
      const question = stored.conflict === 'taken' ? (options.takenQuestion ?? taken(wanted)) : OUTDATED;
      if (!(await agreesTo('Zastąp', question))) return false;
      const { opened = basis.mark } = basis;
      return write(wanted, how, { ...basis, mark: stored.mark, replaces: true, opened });
    }
  }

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
      const trip: FileTrip = {};
      const loaded = await onTrip(trip, () => options.load(wanted));
      if (mine !== asked) return false;
      opened.replace(loaded, { from: wanted, mark: trip.stored?.mark });
      return true;
    },
    replace(next, { unsaved = false, from, mark } = {}) {
      put(next, from, mark);
      if (unsaved) saved = undefined;
      // Pliki w drodze należały do treści, którą gospodarz porzucił.
      else if (!options.withoutUploads) uploads.clear();
    },
    save(wanted, how = options.save) {
      // Drugi zapis pod rząd zaczyna od tego, co zostawił pierwszy.
      const mine = shown;
      const turn = lastSave.then(
        () => mine === shown && write(wanted, how, { mark, by: `${pageMark} ${shown}` }),
      );
      lastSave = turn.catch(() => undefined);
      return turn;
    },
    renamed(now, itsMark = mark) {
      name = now;
      mark = itsMark;
    },
    forget() {
      shown++;
      name = undefined;
      saved = undefined;
      mark = NO_FILE;
    },
  };
  documents.push(opened);
  return opened;
}

/** Pola, których żadna karta nie pokazuje: edytor odkłada je przy wczytaniu i dopisuje przy zapisie. */
export const otherFields = (record: UnknownRecord, shown: readonly string[]): UnknownRecord =>
  Object.fromEntries(Object.entries(record).filter(([field]) => !shown.includes(field)));
