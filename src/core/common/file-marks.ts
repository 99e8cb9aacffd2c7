import { parseRecord } from './json.ts';
import { readRecord } from './read.ts';

/** Na czym stoi zapis: znak pliku, z którego jest treść na stronie. */
export interface SaveBasis {
  mark: string;
  /** Gospodarz zgodził się zastąpić właśnie ten plik, więc idzie on do Kosza. */
  replaces?: true;
  /** Znak pliku otwartego na stronie, gdy `mark` nazywa już ten, który ma być zastąpiony. */
  opened?: string;
  /** Treść na stronie: po tym serwer poznaje jej własny zapis, którego potwierdzenie przepadło. */
  by?: string;
}

/** Plik, który leży na dysku; z `conflict` zapisu nie było, bo strona zaczęła od czego innego. */
export interface StoredFile {
  mark: string;
  conflict?: 'taken' | 'outdated';
}

/** Jedna prośba strony o plik i to, co serwer o nim odpowiedział. */
export interface FileTrip {
  basis?: SaveBasis;
  stored?: StoredFile;
}

/** Odpowiedź na zapis, który idzie zdarzeniem; z `error` na dysku leży dalej to, co przedtem. */
export interface SaveReply {
  stored?: StoredFile;
  error?: string;
}

/** Znak treści, która nie jest z żadnego pliku. */
export const NO_FILE = 'none';

/** Tym nagłówkiem `basis` jedzie na serwer, a `stored` wraca; w zdarzeniach są to zwykłe pola. */
export const FILE_HEADER = 'X-Tramvela-File';

export function readBasis(sent: unknown): SaveBasis | undefined {
  const { mark, replaces, opened, by } =
    (typeof sent === 'string' ? parseRecord(sent) : readRecord(sent)) ?? {};
  if (typeof mark !== 'string') return undefined;
  return {
    mark,
    ...(replaces === true && { replaces }),
    ...(typeof opened === 'string' && { opened }),
    ...(typeof by === 'string' && { by }),
  };
}
