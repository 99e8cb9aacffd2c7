/*
 * Edits a solo board in place while keeping the flat reward list in step with the fleet. Each ship
 * owns a run of slots, in ship order: one for the whole ship in `per_ship`, one per mast in the
 * other list modes, none in the automatic ones. Removing ships, resizing and changing the mode all
 * rely on `rewardSlotCount` to find where those runs begin and end.
 */
import { isValidShip, type ShipPlacement } from '../../../ui/common/ships-board.ts';
import { type ShipsSoloConfig, totalMasts } from './solo.ts';

/** Układanie planszy solo. Pola nagród idą w kolejności statków, więc znikają razem z nimi. */
export type SoloLayout = Pick<ShipsSoloConfig, 'boardSize' | 'ships' | 'rewards' | 'rewardMode'>;

export const isAutomatic = (mode: string): boolean => mode === 'buciki' || mode === 'buciki_2';

export function rewardSlotCount({ ships, rewardMode }: Pick<SoloLayout, 'ships' | 'rewardMode'>): number {
  if (isAutomatic(rewardMode)) return 0;
  return rewardMode === 'per_ship' ? ships.length : totalMasts(ships);
}

/**
 * The ship must be the very object held in `layout.ships`, as `indexOf` does not match an equal
 * copy. With sizes 2, 2, 3 and a reward per hit, removing the middle one gives `first` 2 and cuts
 * slots 2 and 3.
 */
export function removeShip(layout: SoloLayout, ship: ShipPlacement): void {
  const { ships, rewardMode } = layout;
  const index = ships.indexOf(ship);
  const first = rewardSlotCount({ ships: ships.slice(0, index), rewardMode });
  layout.rewards.splice(first, rewardSlotCount({ ships: [ship], rewardMode }));
  ships.splice(index, 1);
}

/**
 * Only adds blanks; a list that is already too long stays as it is.
 */
export function fillRewards(layout: SoloLayout): void {
  while (layout.rewards.length < rewardSlotCount(layout)) layout.rewards.push('');
}

export function setSize(layout: SoloLayout, boardSize: number): void {
  layout.boardSize = boardSize;
  // `filter` makes a separate list, so removing ships inside the loop does not skip any.
  for (const ship of layout.ships.filter((each) => !isValidShip(each, boardSize))) removeShip(layout, ship);
}

export function setRewardMode(layout: SoloLayout, mode: string): void {
  layout.rewardMode = mode;
  // An automatic mode has no slots, and cutting to zero would lose the typed rewards; they wait
  // for a return to a list mode. Between list modes the surplus is dropped for good.
  if (!isAutomatic(mode)) layout.rewards.splice(rewardSlotCount(layout));
  fillRewards(layout);
}

export function rewardLabel(layout: SoloLayout, slot: number): string {
  const count = rewardSlotCount(layout);
  const what = layout.rewardMode === 'per_ship' ? 'odkrycie statku' : 'trafienie';
  // Slots count from zero, so slot 1 reads "2."; the cup marks the last slot, unless it is the
  // only one.
  return `${slot ? `${slot + 1}.` : 'Pierwsze'} ${what}${count > 1 && slot === count - 1 ? '  🏆' : ''}`;
}

/** Podpis każdego pola nagrody: z którym statkiem ono zniknie. */
export const rewardSubInfo = ({ ships, rewardMode }: SoloLayout): string[] =>
  ships.flatMap(({ size, vertical }) =>
    rewardMode === 'per_ship'
      ? [`${size}-masztowy · ${vertical ? 'pionowy' : 'poziomy'}`]
      : Array.from({ length: size }, (_, mast) => `Maszt ${mast + 1}/${size} statku ${size}-masztowego`),
  );

/** Puste pole w środku znaczy „to trafienie nic nie wygrywa”; puste na końcu nie znaczą nic. */
export const rewardsToSave = ({ rewards }: SoloLayout): string[] =>
  rewards.slice(0, rewards.map(Boolean).lastIndexOf(true) + 1);
