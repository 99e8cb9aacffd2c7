export const TABLET_PAGE = '/milionerzy/tablet.html';

/** Adres tabletu i jego kod; puste, dopóki nikt o nie nie poprosił. */
export interface JoinCode {
  joinUrl: string;
  qr: string;
}
