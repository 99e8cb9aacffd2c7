import { noChange } from 'lit';
import { type AttributePart, Directive, directive } from 'lit/directive.js';

let dragged: EventTarget | null = null;
addEventListener(
  'pointerdown',
  ({ target }) => {
    dragged = target;
  },
  true,
);
for (const end of ['pointerup', 'pointercancel'])
  addEventListener(
    end,
    () => {
      dragged = null;
    },
    true,
  );

/** Pole, w którym gospodarz właśnie pisze albo które przeciąga. */
export function isInHand(field: Element): boolean {
  // Suwak zostaje z fokusem na długo po puszczeniu, a wtedy ma już iść za serwerem.
  if (field instanceof HTMLInputElement && field.type === 'range') return field === dragged;
  return field === document.activeElement;
}

class UnlessInHand extends Directive {
  render(value: string | number) {
    return value;
  }

  override update({ element }: AttributePart, [value]: [string | number]) {
    const field = element as HTMLInputElement;
    // Wprost, bo lit pominąłby wartość taką jak poprzednio, choć w polu stoi już co innego.
    if (!isInHand(field) && field.value !== String(value)) field.value = String(value);
    return noChange;
  }
}

/** Dla `.value`: stan z serwera trafia do pola tylko wtedy, gdy nikt go nie trzyma. */
export const unlessInHand = directive(UnlessInHand);
