export const NICK = 'venTorix_nick';
export const TEAM = 'venTorix_team';
/** Wspólne dla wszystkich stron gościa. */
export const GUEST_NAME = 'tramvela_guest_name';

/** Nick, którego serwer nie przyjął. Drugi raz może go wysłać tylko gość, więc `/gra` sama go nie zgłasza. */
export const REFUSED_NICK = 'tramvela_refused_nick';

const REFUSED = 'tramvela_nick_taken';
/** Z tego wpisu strona wypełnia pole na imię. */
const TYPED = 'venTorix_typed';

/** Dlaczego nick nie przeszedł; pamiętane tylko przez odświeżenie strony. */
export const refusal = {
  keep(nick: string, reason: string) {
    try {
      sessionStorage.setItem(TYPED, nick);
      sessionStorage.setItem(REFUSED, reason);
    } catch {
      // Gość nie zobaczy powodu, ale pole na imię tak.
    }
  },
  take(): string {
    try {
      const reason = sessionStorage.getItem(REFUSED) ?? '';
      sessionStorage.removeItem(REFUSED);
      return reason;
    } catch {
      return '';
    }
  },
};
