/*
 * Supplies the default background settings and changes an existing settings object in place, field
 * by field, from a patch of unknown values.
 */
import { clamp } from '../../../core/common/numbers.ts';
import type { QuizBgViz } from './state.ts';

export const noBgViz = (): QuizBgViz => ({ enabled: false, name: '', visibility: 60 });

/** Przyjmuje z łaty tylko pola, które mają sens; reszta zostaje, jak była. */
export function applyBgVizPatch(
  target: QuizBgViz,
  patch: { readonly [K in keyof QuizBgViz]?: unknown },
): void {
  const { enabled, name, visibility } = patch;
  if (typeof enabled === 'boolean') target.enabled = enabled;
  if (typeof name === 'string') {
    // The ending goes first, then the slashes: 'a/b.json' becomes 'ab'.
    target.name = name
      .replace(/\.json$/i, '')
      .replace(/[/\\]/g, '')
      .slice(0, 180);
  }
  // NaN is also of type number, hence the finite check. 59.6 becomes 60 and 150 becomes 100.
  if (typeof visibility === 'number' && Number.isFinite(visibility)) {
    target.visibility = clamp(Math.round(visibility), 0, 100);
  }
}
