import type { Tv, TvState } from '../scene.ts';

/** Kod panelu znika, gdy gospodarz już nim steruje, i wraca dopiero po odświeżeniu strony. */
let adminQrHidden = false;
/** Gospodarz otworzył panel na tym komputerze: to jeszcze nie znaczy, że telefon ma swój. */
let _adminOpenedFromScreen = false;

export function followHostPanel({ showAdminQR }: TvState): void {
  if (showAdminQR !== false) return;
  if (_adminOpenedFromScreen) _adminOpenedFromScreen = false;
  else adminQrHidden = true;
}

export const adminCodeShows = (tv: Tv): boolean =>
  !adminQrHidden && !tv.inTvShell && !tv.party && !!tv.codes.admin;

export function panelOpenedHere(opened: boolean): void {
  _adminOpenedFromScreen = opened;
}
