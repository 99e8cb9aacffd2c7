/*
 * Turns a quiz question into coloured label pills and builds the legend that explains them. The
 * speedrun and elimination flags come first, then the label of the question's kind. The legend is
 * drawn from the same badge data with the same pill template, so a colour changed in one place
 * changes in both.
 */
import { html } from 'lit';
import type { Kind } from '../../../games/quiz/common/kinds/kind.ts';
import { kindOf, LEGEND_ORDER } from '../../../games/quiz/common/question-kinds.ts';
import type { QuizQuestion } from '../../../games/quiz/common/quiz-file.ts';

interface TypeBadge {
  text: string;
  colour: string;
  legend?: string;
}

const SPEEDRUN: TypeBadge = {
  text: 'Speedrun',
  colour: '#b85400',
  legend: 'punkty tylko dla 10 pierwszych (1000→100)',
};
const ELIMINATION: TypeBadge = {
  text: 'Eliminacja',
  colour: '#9c1d1d',
  legend: 'zła odp. = odpadasz, wynik zerowany',
};

/**
 * A kind without a colour gives an empty list, so spreading or flat-mapping the result simply adds
 * no badge.
 */
const badgeOf = ({ name, colour, legend }: Kind): TypeBadge[] =>
  colour ? [{ text: name, colour, legend }] : [];

const pill = ({ text, colour }: TypeBadge) => html`
  <span class="badge" style="background: ${colour}">${text}</span>`;

export function getTypeBadges({ speedrun, elimination, type }: QuizQuestion): TypeBadge[] {
  const kind = kindOf(type);
  return [
    ...(speedrun ? [SPEEDRUN] : []),
    ...(elimination ? [ELIMINATION] : []),
    ...(kind ? badgeOf(kind) : []),
  ];
}

export const renderTypeBadges = (question: QuizQuestion) => getTypeBadges(question).map(pill);

export const legend = html`
  <section class="legend small">
    <h3>📋 Legenda typów pytań</h3>
    <ul>
      ${[SPEEDRUN, ELIMINATION, ...LEGEND_ORDER.flatMap(([, kind]) => badgeOf(kind))]
        .filter((badge) => badge.legend)
        .map((badge) => html`<li>${pill(badge)} – ${badge.legend}</li>`)}
    </ul>
  </section>`;
