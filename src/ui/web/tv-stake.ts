import type { ScreenMode, TvStake } from '../../core/common/views.ts';

/** Tyle włącza się najwyżej kamera. Gdy się nie włączy, późniejsze dotknięcie pyta znowu. */
const AGREED_MS = 30_000;

/** Pyta gospodarza, zanim telewizor odejdzie od gry, która już nie wróci. */
export function createTvStake() {
  let stake: TvStake | null = null;
  let agreed: ScreenMode | undefined;
  let agreedAt = 0;

  return {
    heard(next: TvStake | null) {
      // Turniej idzie dalej także między zgodą a przejściem, na przykład gdy telefon włącza kamerę.
      if (next?.mode !== stake?.mode) agreed = undefined;
      stake = next;
    },
    /** Zgoda na `mode` starcza też na samo przejście, które nastąpi potem. Bez `mode` gra kończy się zawsze. */
    mayTakeTv(mode?: ScreenMode): boolean {
      if (Date.now() - agreedAt > AGREED_MS) agreed = undefined;
      if (!stake || (mode && (mode === stake.mode || mode === agreed))) return true;
      if (!confirm(stake.question)) return false;
      agreed = mode;
      agreedAt = Date.now();
      return true;
    },
  };
}
