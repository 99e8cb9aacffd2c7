/*
 * Keeps a working copy of a settings object and renders select fields that write into it. Nothing
 * is sent from here: the caller reads `draft` when it wants to apply it. `fill` replaces the copy
 * outright and remembers its JSON, while `follow` compares incoming settings with that JSON first.
 */
import { html } from 'lit';
import { live } from 'lit/directives/live.js';
import { fieldValue } from '../../../ui/web/dom.ts';
import type { Transition } from '../../common/settings.ts';

const LONGEST_SEC = 60;

export const TRANSITION_NAMES: Record<Transition, string> = {
  fade: 'Fade',
  'slide-left': 'Przesunięcie',
  'slide-up': 'W górę',
};

/** Ustawienia w rękach gospodarza, aż do „Zastosuj”. */
export function createSettingsForm<Settings extends object>(defaults: Settings) {
  type Field = keyof Settings;
  let draft = structuredClone(defaults);
  let received = '';

  function list(label: string, field: Field, options: [value: string | number, name: string][]) {
    function choose(event: Event) {
      // The DOM hands back text, so options are matched as strings but stored with their own type:
      // picking "3" writes the number 3.
      const chosen = options.find(([value]) => String(value) === fieldValue(event));
      if (chosen) Object.assign(draft, { [field]: chosen[0] });
    }
    return html`
      <label class="field">${label}
        <select @change=${choose}>
          ${options.map(([value, name]) => html`<option value=${value} .selected=${live(value === draft[field])}>${name}</option>`)}
        </select>
      </label>`;
  }

  function fill(settings: Settings) {
    draft = structuredClone(settings);
    received = JSON.stringify(settings);
  }

  return {
    get draft() {
      return draft;
    },
    fill,
    /** Stan przychodzi z każdym zdjęciem; te same ustawienia nie cofają tego, co gospodarz właśnie wybrał. */
    follow(settings: Settings) {
      if (JSON.stringify(settings) !== received) fill(settings);
    },
    choice: (label: string, field: Field, names: Record<string, string>) =>
      list(label, field, Object.entries(names)),
    seconds(label: string, field: Field, least = 1) {
      const usual = Array.from({ length: LONGEST_SEC - least + 1 }, (_, step) => least + step);
      // With `least` 1 the list runs from 1 to 60; a draft of 90 is added at the end, or the
      // select would have no option for it.
      const values = [...new Set([...usual, Number(draft[field])])];
      return list(
        label,
        field,
        values.map((value) => [value, `${value} s`]),
      );
    },
  };
}
