import { html, nothing, render } from 'lit';
import { clampIndex } from '../../common/tracks.ts';
import { watchTouches } from '../swipe.ts';

export interface BankSwitcher {
  readonly element: HTMLElement;
  readonly index: number;
  /** Bez `names` zostają te same banki. */
  show(index: unknown, names?: readonly string[]): void;
}

/** Jeden wiersz w miejsce rzędu zakładek; bank zmieniają strzałki albo przesunięcie palcem. */
export function createBankSwitcher(leastSwipe: number, pick: (index: number) => void): BankSwitcher {
  const element = Object.assign(document.createElement('div'), { className: 'bank-switcher' });
  let banks: readonly string[] = [];
  let current = 0;

  function step(by: number) {
    if (banks[current + by] === undefined) return;
    show(current + by);
    pick(current);
  }

  const arrow = (by: number, sign: string, label: string) => html`
    <button type="button" class="button" aria-label=${label} ?disabled=${banks[current + by] === undefined} @click=${() => step(by)}>
      ${sign}
    </button>`;

  function show(index: unknown, names = banks) {
    banks = names;
    current = clampIndex(index, banks.length);
    const many = banks.length > 1;
    render(
      html`
        ${many ? arrow(-1, '‹', 'Poprzedni panel') : nothing}
        <p><b>${banks[current]}</b> ${many ? html`<small>${current + 1} z ${banks.length}</small>` : nothing}</p>
        ${many ? arrow(1, '›', 'Następny panel') : nothing}`,
      element,
    );
  }

  watchTouches(element, { least: leastSwipe, swipe: step });
  return {
    element,
    get index() {
      return current;
    },
    show,
  };
}
