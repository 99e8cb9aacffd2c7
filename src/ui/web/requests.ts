import { FILE_HEADER, type FileTrip, NO_FILE, type StoredFile } from '../../core/common/file-marks.ts';

/** Pytania stron do serwera; odmowa też jest odpowiedzią, bo niesie zdanie dla gospodarza. */

interface Sent {
  method?: string;
  /** Formularz idzie taki, jaki jest; wszystko inne jako JSON. */
  body?: unknown;
  /** Tyle milisekund czeka na całą odpowiedź. Pytanie, które przepadło razem z zasięgiem, samo wisi minutami. */
  patience?: number;
}

/** Prośba edytora o plik, którą właśnie wysyła jego `load` albo `save`. */
let trip: FileTrip | undefined;

/** Pytania zadane, zanim `work` na coś zaczeka, niosą znak pliku i przynoszą nowy. */
export function onTrip<T>(started: FileTrip, work: () => T): T {
  trip = started;
  try {
    return work();
  } finally {
    trip = undefined;
  }
}

/** Inny w każdym oknie i po każdym odświeżeniu. */
export const pageMark = `${Math.random()}`;

/** Dla plików, które chodzą zdarzeniami. */
export const currentTrip = (): FileTrip => trip ?? {};

/** Kopia nie jest z żadnego pliku, więc serwer nie zastąpi nią bez pytania także tego, który jest otwarty. */
export function sendAsCopy(): void {
  const asked = currentTrip();
  if (asked.basis?.mark !== NO_FILE && !asked.basis?.replaces) asked.basis = { mark: NO_FILE };
}

async function send(address: string, { method, body, patience }: Sent): Promise<Response> {
  const asked = currentTrip();
  const headers = new Headers();
  if (asked.basis) headers.set(FILE_HEADER, JSON.stringify(asked.basis));
  const isForm = body === undefined || body instanceof FormData;
  if (!isForm) headers.set('Content-Type', 'application/json');
  const call = new AbortController();
  if (patience) setTimeout(() => call.abort(), patience);
  const response = await fetch(address, {
    method,
    cache: 'no-store',
    signal: call.signal,
    headers,
    body: isForm ? body : JSON.stringify(body),
  });
  const stored = response.headers.get(FILE_HEADER);
  if (stored) asked.stored = JSON.parse(stored) as StoredFile;
  return response;
}

/** Do wstawienia po dwukropku. */
export const NO_CONNECTION = 'brak połączenia z programem na laptopie';

/** O zerwanym połączeniu przeglądarka mówi po angielsku, więc błąd niesie zdanie `unreachable`. */
export const reach = (address: string, sent: Sent, unreachable = NO_CONNECTION): Promise<Response> =>
  send(address, sent).catch((cause) => {
    throw new Error(unreachable, { cause });
  });

export const getJson = async <T>(address: string, patience?: number): Promise<T> =>
  (await send(address, { patience })).json();

export const post = (address: string, body?: object, patience?: number): Promise<Response> =>
  send(address, { method: 'POST', body, patience });

/** Pola i pliki, które idą do serwera razem. */
export function formOf(fields: Readonly<Record<string, string | File>>): FormData {
  const form = new FormData();
  for (const [name, value] of Object.entries(fields)) form.append(name, value);
  return form;
}

export const postJson = async <T>(address: string, body?: object): Promise<T> =>
  (await post(address, body)).json();

/** Dla stron, które pokazują błąd: odmowa rzuca zdanie serwera, a bez niego `trouble`. */
export async function requestJson<T>(
  address: string,
  sent: Sent = {},
  trouble = 'Błąd połączenia',
  unreachable = 'Brak połączenia z programem',
): Promise<T> {
  const response = await reach(address, sent, unreachable);
  const reply = await response.json().catch(() => undefined);
  if (!response.ok || reply === undefined) throw new Error(reply?.error || trouble);
  return reply;
}

/** Polecenie, którego odpowiedź ma `ok`; odmowa staje się błędem ze zdaniem serwera albo z `fallback`. */
export async function postChecked<T>(
  address: string,
  body: object | undefined,
  fallback: string,
): Promise<T> {
  const reply = await requestJson<T & { ok?: boolean; error?: string }>(
    address,
    { method: 'POST', body },
    fallback,
  );
  if (reply.ok !== true) throw new Error(reply.error || fallback);
  return reply;
}

/** Niepowodzenie kończy się jedną wiadomością i daje `false`, tak jak rozmyślenie się gospodarza. */
export async function alertOnFailure(
  prefix: string,
  work: () => Promise<unknown>,
  tell: (text: string) => void = alert,
): Promise<boolean> {
  try {
    return (await work()) !== false;
  } catch (error) {
    tell(prefix + (error as Error).message);
    return false;
  }
}
