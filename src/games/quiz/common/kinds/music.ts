/*
 * Describes a choice question built around a sound file. The editor card has five answer rows and
 * saves them through `marked`; both checks add a missing-audio error after the remarks on the
 * answers.
 */
import type { Kind } from './kind.ts';
import { choice, choiceOf, error, isBlank, marked, USUAL_CLOCK } from './parts.ts';

const NO_SONG = 'Brak pliku muzycznego (audio).';

export const music: Kind = {
  name: 'Muzyka',
  colour: '#8d3bb5',
  legend: 'pytanie z dźwiękiem',
  asksFor: 'choice',
  clock: USUAL_CLOCK,
  card: {
    time: 30,
    rows: 5,
    boxes: true,
    media: 'audio',
    mediaLabel: 'Plik Muzyczny (Media)',
    ownPoints: true,
    write: marked,
  },
  // The 5 matches the card's `rows`; change the two together.
  check: (question, answers) => [...choiceOf(5)(question, answers), error(isBlank(question.audio), NO_SONG)],
  studio: {
    label: 'Muzyka',
    partyLabel: '🎵 Muzyka',
    // Five empty answers with the first one, index 0, already marked as right.
    blank: (points) => ({ answers: ['', '', '', '', ''], correct: 0, audio: '', points }),
    check: (question, answers) => [...choice(question, answers), error(isBlank(question.audio), NO_SONG)],
  },
};
