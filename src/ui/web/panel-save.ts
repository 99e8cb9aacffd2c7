import type { PageToServer } from '../../core/common/events.ts';
import { NO_FILE, type SaveReply } from '../../core/common/file-marks.ts';
import type { Connection } from './connection.ts';
import { NO_CONNECTION, pageMark } from './requests.ts';
import { toast } from './toast.ts';

/** Wi-Fi umiera bez słowa, a gospodarz ma wiedzieć, na czym stoi. */
const PATIENCE_MS = 8000;
const OTHERS = 'Ktoś zapisał to tymczasem na innym urządzeniu. Zastąpić? Tamta wersja trafi do Kosza.';

type Payload<E extends keyof PageToServer> = Parameters<PageToServer[E]>[0] & object;

const send = <E extends keyof PageToServer>(connection: Connection, event: E, payload: Payload<E>) =>
  new Promise<SaveReply>((done) => {
    const giveUp = () => done({ error: NO_CONNECTION });
    if (!connection.connected) return giveUp();
    setTimeout(giveUp, PATIENCE_MS);
    connection.ask(event, payload, undefined, (reply) =>
      done((reply || { error: 'błąd programu' }) as SaveReply),
    );
  });

/**
 * Zapis z panelu na telefonie, który idzie zdarzeniem: mówi, czy się udał, a cudzy zastępuje dopiero po pytaniu.
 * `mark` to znak pliku, od którego gospodarz zaczął. Oddaje nowy; nic, gdy zapisu nie ma.
 */
export async function saveFromPanel<E extends keyof PageToServer>(
  connection: Connection,
  event: E,
  payload: Payload<E>,
  { mark, saved }: { mark: string; saved: string },
): Promise<string | undefined> {
  const started = { mark, opened: mark, by: pageMark };
  let reply = await send(connection, event, { ...payload, basis: started });
  while (reply.stored?.conflict && confirm(OTHERS)) {
    const basis = { ...started, mark: reply.stored.mark, replaces: true };
    reply = await send(connection, event, { ...payload, basis });
  }
  if (reply.stored?.conflict) return undefined;
  if (reply.error) alert(`Nie zapisano: ${reply.error}`);
  else toast(saved);
  return reply.error ? undefined : (reply.stored?.mark ?? NO_FILE);
}
