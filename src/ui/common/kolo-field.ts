export const TAU = 2 * Math.PI;

/** Pole koła: numer widać cały czas, tekst dopiero po zatrzymaniu. */
export interface KoloField {
  n: string;
  text: string;
  color?: string;
  ink?: string;
  bust?: boolean;
}

/** Pole 0 zaczyna się u góry, następne idą jak wskazówki zegara, a strzałka stoi u góry. */
export function segmentAt(rotation: number, count: number): number {
  const fields = Math.max(1, count);
  const underPointer = ((-rotation % TAU) + TAU) % TAU;
  return Math.floor(underPointer / (TAU / fields)) % fields;
}
