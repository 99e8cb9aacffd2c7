/*
 * Describes the question kind that asks for a number on a scale: its card, its remarks before
 * saving and its blank studio question. The card turns typed text into numbers on writing, and
 * both checks share `rangeOf`, so the editor and the studio judge the scale alike and differ in
 * wording and in the picture remark.
 */
import type { UnknownRecord } from '../../../../core/common/read.ts';
import type { Kind } from './kind.ts';
import { error, hasPicture, USUAL_CLOCK, warning } from './parts.ts';

const decimal = (value: unknown) => Number.parseFloat(String(value));
/**
 * The fallback replaces NaN alone, so a typed '0' stays 0; an empty `max` becomes 100.
 */
const or = (typed: string, otherwise: number) => {
  const number = decimal(typed);
  return Number.isNaN(number) ? otherwise : number;
};

/**
 * Comparisons with NaN are false, so a missing end or value raises no remark here. With 0 to 100
 * and a value of 120 `isMissed` is true; with 10 to 10 `isEmpty` is true, since equal ends leave
 * no scale.
 */
function rangeOf({ min, max, correctValue }: UnknownRecord) {
  const [low, high, value] = [decimal(min), decimal(max), decimal(correctValue)];
  return {
    isEmpty: low >= high,
    isMissed: !Number.isNaN(low) && !Number.isNaN(high) && (value < low || value > high),
  };
}

export const estimation: Kind = {
  name: 'Szacowanie',
  colour: '#4450c8',
  legend: 'gracze wpisują liczbę, wygrywa najbliższy',
  asksFor: 'number',
  clock: USUAL_CLOCK,
  card: {
    time: 30,
    rows: 0,
    boxes: true,
    media: 'image',
    mediaLabel: 'Obrazek (opcjonalnie) – np. zdjęcie do oszacowania',
    ownPoints: true,
    write: ({ correctValue, min, max }) => ({
      correctValue: or(correctValue, 0),
      min: or(min, 0),
      max: or(max, 100),
    }),
  },
  check(question) {
    const { isEmpty, isMissed } = rangeOf(question);
    return [
      error(isEmpty, 'Zakres: wartość Min musi być mniejsza od Max.'),
      warning(isMissed, 'Poprawna wartość powinna mieścić się w zakresie Min–Max.'),
      warning(!hasPicture(question), 'Brak obrazka do oszacowania (opcjonalnie).'),
    ];
  },
  studio: {
    label: 'Szacowanie',
    partyLabel: '🔢 Szacowanie',
    blank: (points) => ({ correctValue: 0, min: 0, max: 100, media: '', points }),
    check(question) {
      const { isEmpty, isMissed } = rangeOf(question);
      return [
        error(isEmpty, 'Min musi być mniejsze od Max.'),
        warning(isMissed, 'Poprawna wartość powinna być w zakresie Min–Max.'),
      ];
    },
  },
};
