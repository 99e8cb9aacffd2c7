import { clamp } from '../../../core/common/numbers.ts';
import type { PartyScreenPrefs } from './state.ts';

export const DEFAULT_PREFS: PartyScreenPrefs = {
  hideTeamScoresOnTv: true,
  bgVizEnabled: false,
  bgVizPresetIndex: 0,
  bgVizOpacity: 25,
  fastBgName: '',
  fastBgDim: 45,
};

export const finite = (value: unknown): number | undefined =>
  typeof value === 'number' && Number.isFinite(value) ? value : undefined;

/** Z łaty wchodzą tylko pola, które mają sens. */
export function withPrefs(
  prefs: PartyScreenPrefs,
  patch: { readonly [K in keyof PartyScreenPrefs]?: unknown },
): PartyScreenPrefs {
  const flag = (field: 'hideTeamScoresOnTv' | 'bgVizEnabled') =>
    typeof patch[field] === 'boolean' ? patch[field] : prefs[field];
  const percent = (field: 'bgVizOpacity' | 'fastBgDim') =>
    clamp(Math.round(finite(patch[field]) ?? prefs[field]), 0, 100);
  const name = typeof patch.fastBgName === 'string' ? patch.fastBgName : undefined;
  return {
    hideTeamScoresOnTv: flag('hideTeamScoresOnTv'),
    bgVizEnabled: flag('bgVizEnabled'),
    bgVizPresetIndex: Math.max(0, Math.floor(finite(patch.bgVizPresetIndex) ?? prefs.bgVizPresetIndex)),
    bgVizOpacity: percent('bgVizOpacity'),
    fastBgName:
      name
        ?.replace(/\.json$/i, '')
        .replace(/[/\\]/g, '')
        .slice(0, 180) ?? prefs.fastBgName,
    fastBgDim: percent('fastBgDim'),
  };
}
