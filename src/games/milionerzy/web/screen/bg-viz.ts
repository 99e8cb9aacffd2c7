/*
 * Connects the public state to the animated background by picking out its switch, theme and
 * opacity. The page element is looked up once, when create runs, so it must already exist by then.
 * If it is missing, apply and teardown quietly do nothing, and a page without a background needs
 * no special case.
 */
import { createMilkdropBackdrop } from '../../../../ui/web/milkdrop/backdrop.ts';
import type { MilionerzyPublicState } from '../../common/solo-view.ts';

interface Options {
  wrapId?: string;
  canvasId?: string;
  bodyClass?: string;
  shouldRun?(state: MilionerzyPublicState): boolean;
}

function create({
  wrapId = 'mil-bg-viz-wrap',
  canvasId = 'mil-bg-viz-canvas',
  bodyClass = 'mil-bg-viz-on',
  shouldRun = (state) => state.bgVizEnabled,
}: Options = {}) {
  const holder = document.getElementById(wrapId);
  const backdrop =
    holder && createMilkdropBackdrop(holder, { bodyClass, canvasId, warning: 'Milionerzy bg viz:' });
  return {
    apply: (state: MilionerzyPublicState) =>
      backdrop?.apply({
        enabled: shouldRun(state),
        presetIndex: state.bgVizPresetIndex,
        opacity: state.bgVizOpacity,
      }),
    teardown: () => backdrop?.teardown(),
  };
}

export const TramvelaMilionerzyBgViz = { create };
