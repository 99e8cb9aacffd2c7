import type { TvState } from '../scene.ts';

/** Te ekrany zasłaniają wyniki tylko na chwilę: po nich to samo miejsce nie zaczyna świętować od nowa. */
export const coversResults = ({ type, showZarazZaczynamy, showPlayersWithQR }: TvState): boolean =>
  type === 'IDLE' || type === 'LOGIN' || type === 'INTRO' || !!showZarazZaczynamy || !!showPlayersWithQR;
