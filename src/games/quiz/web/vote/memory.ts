export const NICK = 'venTorix_nick';
export const TEAM = 'venTorix_team';
/** Wspólne dla wszystkich stron gościa. */
export const GUEST_NAME = 'tramvela_guest_name';
