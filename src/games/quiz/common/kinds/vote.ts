/*
 * Defines the plain two-answer poll from shared parts; its picture label goes on a copy of
 * VOTE_CARD, so the other kind using that card is not affected.
 */
import type { Kind } from './kind.ts';
import { blankVote, studioVote, USUAL_CLOCK, VOTE_CARD, vote as voteRules } from './parts.ts';

export const vote: Kind = {
  name: 'Głosowanie',
  colour: '#946000',
  legend: 'wybór A lub B',
  editor: { legend: 'wybór A lub B (bez poprawnej odpowiedzi)' },
  asksFor: 'poll',
  clock: USUAL_CLOCK,
  card: { ...VOTE_CARD, mediaLabel: 'Obrazek (opcjonalnie) – wyświetlane przy głosowaniu' },
  check: voteRules,
  studio: {
    label: '📋 Ankieta A/B (100 pkt za udział)',
    partyLabel: '📋 Ankieta A/B (głosowanie)',
    blank: blankVote,
    check: studioVote,
  },
};
