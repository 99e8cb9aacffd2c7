/*
 * Describes a question answered in free words, so its card has no answer rows, its writer adds no
 * fields, and both checks accept whatever they are given without a remark.
 */
import type { Kind } from './kind.ts';
import { noRemarks, USUAL_CLOCK } from './parts.ts';

export const open: Kind = {
  name: 'Pytanie otwarte',
  colour: '#1a7f45',
  legend: 'chmura słów, dogrywka TAK/NIE (bez punktów)',
  asksFor: 'words',
  clock: USUAL_CLOCK,
  card: {
    time: 30,
    rows: 0,
    boxes: true,
    media: 'image',
    mediaLabel: 'Obrazek (opcjonalnie) – nie przeszkadza w chmurze odpowiedzi',
    ownPoints: true,
    write: () => ({}),
  },
  check: noRemarks,
  studio: {
    label: 'Otwarte',
    partyLabel: '💬 Otwarte',
    blank: (points) => ({ answer: '', media: '', points }),
    check: noRemarks,
  },
};
