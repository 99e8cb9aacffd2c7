import { noChange } from 'lit';
import { Directive, directive, type ElementPart } from 'lit/directive.js';

const SETTLES_MS = 1000;

/** Tyle strona dostaje swój pierwszy stan; nikt jeszcze nie celował w to, co było przed nim. */
const LOADS_MS = 1000;

let aimed = false;
function aim() {
  aimed = true;
}
addEventListener('click', aim, { capture: true, once: true });
setTimeout(aim, LOADS_MS);

/**
 * Przycisk, który właśnie zmienił znaczenie, przez chwilę nie działa: palec mógł być w drodze do poprzedniego,
 * choćby zmienił je drugi prowadzący.
 * Nie gaśnie przez `disabled`, bo zgubiłby fokus.
 */
class Settles extends Directive {
  private meaning: unknown;
  private element: Element | undefined;
  private timer: ReturnType<typeof setTimeout> | undefined;

  render(_meaning: unknown, _gold = true) {
    return noChange;
  }

  override update({ element }: ElementPart, [meaning, gold = true]: [unknown, boolean?]) {
    if (!this.element) {
      this.element = element;
      element.addEventListener('click', (event) => this.timer && event.stopImmediatePropagation(), true);
    }
    if (meaning !== this.meaning) {
      this.settle(element);
      if (gold && aimed) this.wait(element);
    }
    this.meaning = meaning;
    return noChange;
  }

  private wait(element: Element) {
    element.setAttribute('aria-disabled', 'true');
    this.timer = setTimeout(() => this.settle(element), SETTLES_MS);
  }

  private settle(element: Element) {
    clearTimeout(this.timer);
    this.timer = undefined;
    element.removeAttribute('aria-disabled');
  }
}

export const settles = directive(Settles);
