import { html } from 'lit';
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

/** W kolejności legendy. */
const TYPES: Readonly<Record<string, TypeBadge>> = {
  ESTIMATION: { text: 'Szacowanie', colour: '#4450c8', legend: 'gracze wpisują liczbę, wygrywa najbliższy' },
  HOT_OR_NOT: { text: 'Hot or Not', colour: '#c2267a', legend: 'dwa obrazki, wybór A/B' },
  QUIZ: { text: 'QUIZ', colour: '#2563d9', legend: 'pytanie z poprawną odpowiedzią' },
  VOTE: { text: 'Głosowanie', colour: '#946000', legend: 'wybór A lub B' },
  VOTE_IMG: { text: 'Foto Głos', colour: '#0a7a8f', legend: 'głosowanie z obrazkiem' },
  OPEN: { text: 'Pytanie otwarte', colour: '#1a7f45', legend: 'chmura słów, dogrywka TAK/NIE (bez punktów)' },
  LETTER: {
    text: 'Pytanie z literą',
    colour: '#7b3fc4',
    legend: 'gracze wpisują wyraz na przypisaną literę, chmura słów, dogrywka TAK/NIE',
  },
  MUSIC: { text: 'Muzyka', colour: '#8d3bb5', legend: 'pytanie z dźwiękiem' },
  SHIPS: { text: 'Statki', colour: '#1d4d8f', legend: 'gra w statki, strzały po kolei, trafienie = 100 pkt' },
  WYBORCZY: { text: '👑 Wyborczy', colour: 'linear-gradient(90deg, #8f6400, #b5830a)' },
};

const pill = ({ text, colour }: TypeBadge) => html`
  <span class="badge" style="background: ${colour}">${text}</span>`;

export function getTypeBadges({ speedrun, elimination, type }: QuizQuestion): TypeBadge[] {
  const kind = TYPES[type];
  return [...(speedrun ? [SPEEDRUN] : []), ...(elimination ? [ELIMINATION] : []), ...(kind ? [kind] : [])];
}

export const renderTypeBadges = (question: QuizQuestion) => getTypeBadges(question).map(pill);

export const legend = html`
  <section class="legend small">
    <h3>📋 Legenda typów pytań</h3>
    <ul>
      ${[SPEEDRUN, ELIMINATION, ...Object.values(TYPES)]
        .filter((badge) => badge.legend)
        .map((badge) => html`<li>${pill(badge)} – ${badge.legend}</li>`)}
    </ul>
  </section>`;
