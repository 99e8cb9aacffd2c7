import { withoutJson } from '../../../core/common/json.ts';
import type { UnknownRecord } from '../../../core/common/read.ts';

export interface EditorDocumentOptions<Content> {
  /** To, co poszłoby teraz do pliku; po tym poznaje się niezapisane zmiany. */
  content(): Content;
  /** Stawia na stronie treść pliku. */
  show(content: Content): void;
  /** Odrzuca z komunikatem dla człowieka. */
  load(name: string): Promise<Content>;
  /** Odrzuca z komunikatem dla człowieka. Może zwrócić nazwę, którą plik naprawdę dostał. */
  save(name: string, content: Content): Promise<string | undefined> | Promise<void>;
  /** Nazwy plików, które już są. */
  names(): readonly string[];
  dropQuestion?: string;
  overwriteQuestion?(name: string): string;
}

/** Plik otwarty w edytorze. Nic nie znika i nic się nie nadpisuje bez pytania; błędy pokazuje wołający. */
export interface EditorDocument<Content> {
  /** Plik, z którego jest treść na stronie; nowa treść go nie ma. */
  readonly name: string | undefined;
  readonly unsaved: boolean;
  /** Pyta, jeśli coś by przepadło. */
  mayDrop(): boolean;
  /** `false`: człowiek się rozmyślił albo otworzył już coś innego. Po błędzie strona zostaje, jaka była. */
  open(name: string): Promise<boolean>;
  /** Treść spoza folderu, bez pytania: pusta jest czysta, a zaimportowana (`unsaved`) czeka na zapis. */
  replace(content: Content, options?: { unsaved?: boolean }): void;
  /** `false`: człowiek nie chce zastąpić innego pliku. */
  save(name: string): Promise<boolean>;
  /** Plik usunięto: treść jest już tylko na stronie. */
  forget(): void;
}

const DROP = 'Masz niezapisane zmiany. Porzucić je?';
const overwrite = (name: string) => `Plik „${name}” już istnieje. Zastąpić go?`;
/** Serwer na Windowsie pomija w nazwie pliku te same znaki. */
const bare = (name: string) =>
  withoutJson(name)
    .replace(/[:*?"<>|]/g, '')
    .toLowerCase();

export function createEditorDocument<Content>(
  options: EditorDocumentOptions<Content>,
): EditorDocument<Content> {
  const { content, dropQuestion = DROP, overwriteQuestion = overwrite } = options;
  const fingerprint = () => JSON.stringify(content());
  let name: string | undefined;
  let saved: string | undefined = fingerprint();
  /** Rosną przy każdej wymianie treści i każdej prośbie o plik: spóźniona odpowiedź jest już o czym innym. */
  let shown = 0;
  let asked = 0;

  const unsaved = () => saved !== fingerprint();
  const mayDrop = () => !unsaved() || confirm(dropQuestion);

  function put(next: Content, from: string | undefined) {
    options.show(next);
    shown++;
    asked++;
    name = from;
    saved = fingerprint();
  }

  addEventListener('beforeunload', (event) => {
    if (unsaved()) event.preventDefault();
  });

  return {
    get name() {
      return name;
    },
    get unsaved() {
      return unsaved();
    },
    mayDrop,
    async open(wanted) {
      if (!mayDrop()) return false;
      const mine = ++asked;
      const loaded = await options.load(wanted);
      if (mine !== asked) return false;
      put(loaded, wanted);
      return true;
    },
    replace(next, { unsaved = false } = {}) {
      put(next, undefined);
      if (unsaved) saved = undefined;
    },
    async save(wanted) {
      // Plik, który się nie wczytał, nie jest otwarty, więc i jego nie da się zastąpić niechcący.
      const isOpen = name !== undefined && bare(name) === bare(wanted);
      const exists = options.names().some((other) => bare(other) === bare(wanted));
      if (!isOpen && exists && !confirm(overwriteQuestion(wanted))) return false;
      const mine = shown;
      const sent = fingerprint();
      const stored = await options.save(wanted, content());
      if (mine === shown) {
        name = stored || wanted;
        saved = sent;
      }
      return true;
    },
    forget() {
      name = undefined;
      saved = undefined;
    },
  };
}

/** Pola, których żadna karta nie pokazuje: edytor odkłada je przy wczytaniu i dopisuje przy zapisie. */
export const otherFields = (record: UnknownRecord, shown: readonly string[]): UnknownRecord =>
  Object.fromEntries(Object.entries(record).filter(([field]) => !shown.includes(field)));
