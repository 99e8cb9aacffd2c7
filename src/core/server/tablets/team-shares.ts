import type { Untrusted } from '../../common/events.ts';
import {
  cleanText,
  LONGEST_TEAM_NAME,
  NO_ROOM_FOR_TEAM,
  type TableTeam,
  type TeamEntry,
  teamNamed,
  teamOfToken,
} from '../../common/teams.ts';
import { deviceOf } from '../access/device.ts';
import { ownAddress } from '../access/guest-address.ts';
import type { GameSocket } from '../core.ts';
import { askIfSame, isSameGuest } from '../same-guest.ts';
import type { TabletTokens } from './tablet-tokens.ts';

/** Za drugim routerem bywa cała sala stolików, ale jeden skrypt nie zajmie miejsc wszystkich. */
const TEAMS_AN_ADDRESS = 24;

export function createTeamShares(teams: () => readonly TableTeam[], { isOnline }: TabletTokens) {
  /** Skąd drużyna gra albo grała ostatnio. */
  const origins = new Map<string, { address: string; device: string }>();

  /** Po restarcie programu drużyny wracają z pliku, a ich tablety tylko się witają. */
  function greeted(socket: GameSocket, token: string) {
    const own = teamOfToken(teams(), token);
    if (own) origins.set(own.id, { address: ownAddress(socket.handshake.address), device: deviceOf(socket) });
  }

  /**
   * Stoi przed `join`, które dopisuje tablet do drużyny; oddaje powód odmowy. `join` może zapytać, czy drużyna,
   * której nazwę ktoś podał, wróciła w innej przeglądarce.
   */
  function joinFairly(
    socket: GameSocket,
    token: string,
    { name, isBack }: Untrusted<TeamEntry>,
    join: (isSame: (team: TableTeam) => boolean) => string | undefined,
  ) {
    const address = ownAddress(socket.handshake.address);
    const isNew = !teamOfToken(teams(), token) && !teamNamed(teams(), cleanText(name, LONGEST_TEAM_NAME));
    const founded = teams().filter(({ id }) => address !== '' && origins.get(id)?.address === address);
    if (isNew && founded.length >= TEAMS_AN_ADDRESS) return NO_ROOM_FOR_TEAM;
    const refusal = join((team) => {
      const seat = { device: origins.get(team.id)?.device, isOnline: team.tokens.some(isOnline) };
      const same = isSameGuest(socket, seat, isBack === true);
      if (same === 'ask') askIfSame(socket, team.name);
      return same === 'yes';
    });
    greeted(socket, token);
    return refusal;
  }

  return { greeted, joinFairly };
}
