import type { ScreenMode, TvStake } from '../../core/common/views.ts';

/** Pyta gospodarza, zanim telewizor odejdzie od gry, która już nie wróci. */
export function createTvStake() {
  let stake: TvStake | null = null;
  let agreed: ScreenMode | undefined;

  return {
    heard(next: TvStake | null) {
      // Turniej idzie dalej także między zgodą a przejściem, na przykład gdy telefon włącza kamerę.
      if (next?.mode !== stake?.mode) agreed = undefined;
      stake = next;
    },
    /** Zgoda na `mode` starcza też na samo przejście, które nastąpi potem. Bez `mode` gra kończy się zawsze. */
    mayTakeTv(mode?: ScreenMode): boolean {
      if (!stake || (mode && (mode === stake.mode || mode === agreed))) return true;
      if (!confirm(stake.question)) return false;
      agreed = mode;
      return true;
    },
  };
}
