/*
 * Shows the seat question while the phone holds a namesake, and hands the answer back to the
 * phone.
 */
import { seatQuestion } from '../../../../../ui/web/seat-question.ts';
import type { PhoneView } from '../phone.ts';

export const namesakeView: PhoneView = {
  id: 'namesake-screen',
  fits: (_state, me) => me.namesake !== '',
  draw: (_state, me) => seatQuestion({ name: me.namesake, answer: me.answerNamesake }),
};
