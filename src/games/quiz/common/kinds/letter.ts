/*
 * Describes the kind where guests type words for a letter. Nothing is marked as right, so the card
 * writes -1, and the 45-second clock waits for the host to start it but closes the question when
 * it runs out.
 */
import type { Kind } from './kind.ts';
import { noRemarks } from './parts.ts';

export const letter: Kind = {
  name: 'Pytanie z literą',
  colour: '#7b3fc4',
  legend: 'gracze wpisują wyraz na przypisaną literę, chmura słów, dogrywka TAK/NIE',
  editor: { button: '🔤 Pytanie z literą' },
  asksFor: 'words',
  clock: { seconds: 45, startsAtOnce: false, endsByTimer: true },
  card: { time: 45, rows: 0, boxes: false, ownPoints: true, write: () => ({ correct: -1 }) },
  check: noRemarks,
  studio: {
    label: 'Litera',
    partyLabel: '🔤 Litera',
    blank: (points) => ({ answer: '', time: 45, points }),
    check: noRemarks,
  },
};
