import { memory } from '../../../../ui/web/memory.ts';

export const NICK = 'venTorix_nick';
export const TEAM = 'venTorix_team';
/** Wspólne dla wszystkich stron gościa. */
export const GUEST_NAME = 'tramvela_guest_name';

const DEVICE = 'tramvela_device';

/** Po tym serwer poznaje, że ten sam telefon wrócił po swój nick, a nie że ktoś go zajął. */
export function deviceTag(): string {
  const stored = memory.read(DEVICE);
  if (stored) return stored;
  const tag = Math.random().toString(36).slice(2) + Date.now().toString(36);
  memory.write(DEVICE, tag);
  return tag;
}

const REFUSED = 'tramvela_nick_taken';

/** Nick zajęty na innym telefonie; pamiętany tylko przez odświeżenie strony. */
export const refusedNick = {
  keep(nick: string) {
    try {
      sessionStorage.setItem(REFUSED, nick);
    } catch {
      // Gość nie zobaczy powodu, ale pole na imię tak.
    }
  },
  take(): string {
    try {
      const nick = sessionStorage.getItem(REFUSED) ?? '';
      sessionStorage.removeItem(REFUSED);
      return nick;
    } catch {
      return '';
    }
  },
};
