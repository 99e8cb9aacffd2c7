import {
  cleanText,
  LONGEST_TEAM_NAME,
  NO_ROOM_FOR_TEAM,
  type TableTeam,
  teamNamed,
  teamOfToken,
} from '../../common/teams.ts';
import { ownAddress } from '../access/guest-address.ts';
import type { GameSocket } from '../core.ts';

/** Za drugim routerem bywa cała sala stolików, ale jeden skrypt nie zajmie miejsc wszystkich. */
const TEAMS_AN_ADDRESS = 24;

export function createTeamShares(teams: () => readonly TableTeam[]) {
  /** Skąd gra drużyna. */
  const addresses = new Map<string, string>();

  /** Po restarcie programu drużyny wracają z pliku, a ich tablety tylko się witają. */
  function greeted(socket: GameSocket, token: string) {
    const own = teamOfToken(teams(), token);
    if (own) addresses.set(own.id, ownAddress(socket.handshake.address));
  }

  /**
   * Stoi przed `join`, które dopisuje tablet do drużyny; oddaje powód odmowy. `join` może zapytać, czy drużyna gra
   * na tym samym tablecie.
   */
  function joinFairly(
    socket: GameSocket,
    token: string,
    name: unknown,
    join: (isHere: (team: TableTeam) => boolean) => string | undefined,
  ) {
    const address = ownAddress(socket.handshake.address);
    const isNew = !teamOfToken(teams(), token) && !teamNamed(teams(), cleanText(name, LONGEST_TEAM_NAME));
    const founded = teams().filter(({ id }) => address !== '' && addresses.get(id) === address);
    if (isNew && founded.length >= TEAMS_AN_ADDRESS) return NO_ROOM_FOR_TEAM;
    // Za drugim routerem ten sam adres ma wiele stolików, więc nie mówi on, że to ten sam tablet.
    const [known, ...others] = founded.filter(({ tokens }) => !tokens.includes(token));
    const refusal = join((team) => team === known && others.length === 0);
    greeted(socket, token);
    return refusal;
  }

  return { greeted, joinFairly };
}
