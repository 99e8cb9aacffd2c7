import { attempt } from './attempt.ts';

declare global {
  interface Window {
    tramvelaUnsaved?: Map<string, string>;
  }
}

/** Strona, którą gość trzyma otwartą; gry zmieniają się w jej ramce. */
const page = attempt(() => window.top?.document && window.top) || window;
/** Czego urządzenie nie przyjęło, zostaje tu do zamknięcia strony. */
const unsaved = page.tramvelaUnsaved ?? new Map<string, string>();
page.tramvelaUnsaved = unsaved;

/** Pod tym wpisem imię gościa znają wszystkie gry. */
export const GUEST_NAME = 'tramvela_guest_name';

/** Pamięć urządzenia. Bywa zablokowana albo pełna; strona działa wtedy bez niej. */
export const memory = {
  read: (key: string): string => unsaved.get(key) ?? attempt(() => localStorage.getItem(key)) ?? '',
  write(key: string, value: string): void {
    try {
      localStorage.setItem(key, value);
      unsaved.delete(key);
    } catch {
      unsaved.set(key, value);
    }
  },
  /**
   * Co powiedzieć gościowi, zanim się zapisze; zwykle nic. Ciasteczka bywają odrzucone,
   * a przeglądarka w skanerze kodów zapomina wszystko.
   */
  warning(): string {
    const probe = 'tramvela_probe';
    memory.write(probe, '1');
    const kept = !unsaved.has(probe);
    memory.remove(probe);
    if (kept) return '';
    return `Ta przeglądarka nie zapamięta imienia. Lepiej otwórz ${location.host}/gra w Chrome albo Safari.`;
  },
  /** `undefined`, gdy wpisu nie ma albo jest uszkodzony. */
  readJson: (key: string): unknown => attempt(() => JSON.parse(memory.read(key))),
  writeJson: (key: string, value: unknown): void => memory.write(key, JSON.stringify(value)),
  remove(key: string): void {
    unsaved.delete(key);
    attempt(() => localStorage.removeItem(key));
  },
  keys: (): string[] => [...unsaved.keys(), ...(attempt(() => Object.keys(localStorage)) ?? [])],
};
