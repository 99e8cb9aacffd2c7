import type { SaveBasis, StoredFile } from '../../../../../core/common/file-marks.ts';
import type { Connection } from '../../../../../ui/web/connection.ts';
import { showEditorStatus as showStatus } from '../../../../../ui/web/editor/status.ts';
import { currentTrip } from '../../../../../ui/web/requests.ts';

/** Serwer zrywa połączenie, które przysłało więcej. */
const MESSAGE_LIMIT = 2_000_000;
const ANSWER_MS = 10_000;
const NOT_CONFIRMED = 'Program nie potwierdził zapisu. Zapisz jeszcze raz albo pobierz plik.';

export interface SaveStatus {
  success: boolean;
  message: string;
  filename?: string;
  stored?: StoredFile;
}

/** Pliki, które chodzą zdarzeniami; na zapisy serwer odpowiada po kolei. */
export interface SocketFiles {
  load(name: string, emit: () => boolean): Promise<unknown>;
  /** Bez `content`: pliku nie ma albo jest uszkodzony. */
  takeContent(name: string, content: object | undefined, stored?: StoredFile): void;
  /** Udany zapis ogłasza sam, nieudany odrzuca ze zdaniem dla człowieka. */
  save(file: { filename: string }, emit: (basis?: SaveBasis) => boolean): Promise<SaveStatus>;
  takeStatus(status: SaveStatus): void;
}

export function createSocketFiles(connection: Connection): SocketFiles {
  let awaited: { name: string; take(content: object | undefined, stored?: StoredFile): void } | undefined;
  const unanswered: ((status: SaveStatus) => void)[] = [];
  let waiting: ReturnType<typeof setTimeout> | undefined;

  connection.onLost(() => {
    clearTimeout(waiting);
    for (const answer of unanswered.splice(0)) answer({ success: false, message: NOT_CONFIRMED });
  });

  return {
    async load(name, emit) {
      if (!emit()) throw new Error('Brak połączenia z programem – nie wczytano quizu.');
      const trip = currentTrip();
      return new Promise((done) => {
        const take = (content: object | undefined, stored?: StoredFile) => {
          trip.stored = stored;
          done(content);
        };
        awaited = { name, take };
      });
    },
    takeContent(name, content, stored) {
      if (name === awaited?.name) awaited.take(content, stored);
    },
    async save(file, emit) {
      const trip = currentTrip();
      if (new TextEncoder().encode(JSON.stringify(file)).length > MESSAGE_LIMIT - 1000) {
        throw new Error('Nie zapisano: quiz jest za duży (ponad 2 MB tekstu). Pobierz go jako plik .json.');
      }
      if (!emit(trip.basis))
        throw new Error('Nie zapisano: brak połączenia z programem. Spróbuj za chwilę albo pobierz plik.');
      clearTimeout(waiting);
      waiting = setTimeout(() => showStatus(NOT_CONFIRMED, 'error'), ANSWER_MS);
      const status = await new Promise<SaveStatus>((answer) => unanswered.push(answer));
      trip.stored = status.stored;
      if (!status.success) throw new Error(status.message);
      showStatus(status.message, 'success');
      return status;
    },
    takeStatus(status) {
      unanswered.shift()?.(status);
      if (unanswered.length === 0) clearTimeout(waiting);
    },
  };
}
