export const DEFAULT_NAME = 'domyslna';

/** Kropki i ukośniki nie przechodzą, więc nazwa zawsze wskazuje plik wprost w folderze. */
export const cleanConfigName = (name: unknown): string =>
  String(name ?? '')
    .normalize('NFC')
    .trim()
    .replace(/[^\w\s\-ąćęłńóśźżĄĆĘŁŃÓŚŹŻ]/g, '')
    .replace(/\s+/g, '_');

export const safeConfigName = (name: unknown): string => cleanConfigName(name) || DEFAULT_NAME;

export const isNumberedBank = (name: string): boolean => /^bank\s*\d+$/i.test(name);

export const bankName = (bank: { name?: string } | undefined, index: number): string =>
  bank?.name?.trim() || `Bank ${index + 1}`;

export const fileNameOf = (audio: string): string => audio.split(/[\\/]/).pop() ?? '';

export const withoutExtension = (name: string): string => name.replace(/\.[^.]*$/, '');

export const displayNameFromAudioPath = (audio: string): string =>
  withoutExtension(fileNameOf(audio)) || 'Utwór';

export const AUDIO_EXTENSIONS = 'mp3|wav|m4a|ogg|aac|flac|vdjsample';
const AUDIO_FILE = new RegExp(`\\.(${AUDIO_EXTENSIONS})$`, 'i');

export const isAudioFileName = (name: string): boolean => AUDIO_FILE.test(name);

export const randomLetters = (count: number): string =>
  Math.random().toString(36).slice(2).padEnd(count, '0').slice(0, count);

/** Numer banku, utworu albo gry zrobionej w edytorze. */
export const uid = (): string => `t${Date.now()}_${randomLetters(7)}`;
