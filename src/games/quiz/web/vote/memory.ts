/**
 * Storage keys for the nick and the team this phone remembers.
 */
export const NICK = 'venTorix_nick';
export const TEAM = 'venTorix_team';
