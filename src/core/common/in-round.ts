/**
 * Kogo runda liczy: kto odpowiedział i na kogo jeszcze czeka. Gdy nie czeka już na nikogo, to padła sieć, a nie
 * skończyła się runda, więc liczy wszystkich.
 */
export function inRound<Player>(
  players: readonly Player[],
  hasAnswered: (player: Player) => boolean,
  isAwaited: (player: Player) => boolean,
): readonly Player[] {
  return players.some(isAwaited)
    ? players.filter((player) => hasAnswered(player) || isAwaited(player))
    : players;
}
