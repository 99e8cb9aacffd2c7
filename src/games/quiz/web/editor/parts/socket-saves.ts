import type { Connection } from '../../../../../ui/web/connection.ts';
import type { ShowStatus } from '../../../../../ui/web/editor/status.ts';

/** Serwer zrywa połączenie, które przysłało więcej. */
const MESSAGE_LIMIT = 2_000_000;
const ANSWER_MS = 10_000;
const NOT_CONFIRMED = 'Program nie potwierdził zapisu. Zapisz jeszcze raz albo pobierz plik.';

export interface SaveStatus {
  success: boolean;
  message: string;
  filename?: string;
}

/** Zapisy wysyłane zdarzeniem; serwer odpowiada na nie po kolei. */
export interface SocketSaves {
  /** Udany zapis ogłasza sam, nieudany odrzuca ze zdaniem dla człowieka. */
  send(file: { filename: string }, emit: () => boolean, isCopy: boolean): Promise<SaveStatus>;
  takeStatus(status: SaveStatus): void;
}

export function createSocketSaves(connection: Connection, showStatus: ShowStatus): SocketSaves {
  const unanswered: ((status: SaveStatus) => void)[] = [];
  let waiting: ReturnType<typeof setTimeout> | undefined;

  connection.onLost(() => {
    clearTimeout(waiting);
    for (const answer of unanswered.splice(0)) answer({ success: false, message: NOT_CONFIRMED });
  });

  return {
    async send(file, emit, isCopy) {
      if (new TextEncoder().encode(JSON.stringify(file)).length > MESSAGE_LIMIT - 1000) {
        throw new Error('Nie zapisano: quiz jest za duży (ponad 2 MB tekstu). Pobierz go jako plik .json.');
      }
      if (!emit())
        throw new Error('Nie zapisano: brak połączenia z programem. Spróbuj za chwilę albo pobierz plik.');
      if (isCopy) showStatus(`✅ Zapisano jako: ${file.filename}`, 'success');
      clearTimeout(waiting);
      waiting = setTimeout(() => showStatus(NOT_CONFIRMED, 'error'), ANSWER_MS);
      const status = await new Promise<SaveStatus>((answer) => unanswered.push(answer));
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
